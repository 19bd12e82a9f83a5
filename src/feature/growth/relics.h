#pragma once

// The gene pieces that the hero wears, which players call relics.
void OfferRelics();
