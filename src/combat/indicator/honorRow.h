#pragma once

#include <cstdint>
#include <string>

#include "base/row/rowTable.h"

// How the titles of one quality are written.
struct HonorQualityRow {
  static const RowTable<HonorQualityRow> kTable;
  void Read(RowReader& in);

  Name SrcName;  // the background
  int FontColor = 0xFFFFFF;
};

// An honour title.
struct HonorRow {
  static const RowTable<HonorRow> kTable;
  void Read(RowReader& in);

  static constexpr int kText = 1, kPicture = 2, kAnimation = 3;

  std::string name;
  int ShowType = kText;
  Id<HonorQualityRow> Quality;
  Name Icon;                   // a picture, or the id of a flash
  std::vector<double> Offset;  // to the right and upwards
};
