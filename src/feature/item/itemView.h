#pragma once

// Offers the view of the hero's bag. It may be given the number of the tab to open on.
void OfferItemView();
