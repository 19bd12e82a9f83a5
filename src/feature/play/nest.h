#pragma once

// How many visits of the rune sanctuary are left while the last needs so many seconds to come back.
int NestVisits(double untilFull);
double NestVisitPeriod();  // seconds that each needs
int MostNestVisits();
