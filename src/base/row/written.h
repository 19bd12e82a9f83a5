#pragma once

#include "core/name.h"

class RowReader;

// A required time by the local clock, as "2026-12-20 05:00:00", in seconds since 1970.
double WrittenTime(RowReader& in, Name field);

// For the table check: the narrowest place where players see that text has room for so many Chinese
// letters, or twice as many others.
void CheckRoom(RowReader& in, Name field, int letters);
// In the row's texts $NAME$ stands for the hero's name, and nothing else begins with that sign.
void CheckHeroName(RowReader& in);
