#pragma once

// The god bodies that the hero wears.
void OfferGodBodies();
