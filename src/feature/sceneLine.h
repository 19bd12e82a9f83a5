#pragma once

// Offers the list of the city's lines, from which the player goes over to another.
void OfferScenelineView();
