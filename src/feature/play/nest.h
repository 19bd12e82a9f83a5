#pragma once

// The rune sanctuary: a fight in several strengths, for the runes that its guardian leaves behind.
void OfferNestView();

// How many visits are left while the last one needs so many seconds to come back.
int NestVisits(double untilFull);
double NestVisitPeriod();  // seconds that each needs
int MostNestVisits();
