#pragma once

// Offers the view of the hero's bag. It may be given the number of the tab to open on.
void OfferItemView();

// And its older form, with wide rows and sorts of its own, to which no button leads.
void OfferBagView();
