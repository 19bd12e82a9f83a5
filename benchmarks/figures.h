#pragma once

// What the speed budget measures. Each function runs its work several times and gives the median.

double MeasureTableReading();  // MB/s
