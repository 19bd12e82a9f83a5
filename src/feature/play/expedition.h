#pragma once

// Offers the window of the war of civilisations: a page for each level that is open.
void OfferExpedition();
