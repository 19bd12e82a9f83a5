#include <cstdio>

#include "figures.h"

int main() { std::printf("figure: table_reading %.0f MB/s budget 150\n", MeasureTableReading()); }
