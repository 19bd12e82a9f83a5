#pragma once

// Offers the list of all ways to play. Each is a row of setting/method_cfg, and shows once its view
// can be opened and its feature is unlocked.
void OfferMethodView();
