#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "record/serverRule.h"

struct HonorFrameRow;

// How the titles of one quality are written.
struct HonorQualityRow {
  static const RowTable<HonorQualityRow> kTable;
  void Read(RowReader& in);

  Name SrcName;  // the background
  int FontColor = 0xFFFFFF;
};

// What titles add to the hero: { { "AddAtk", 500 }, ... }
using HonorAttrs = std::vector<std::pair<Name, double>>;

// An honour title. The server grants it: for what it measures after an event of `Type`, when that
// reaches `ToValue`, or of its own accord.
struct HonorRow {
  static const RowTable<HonorRow> kTable;
  static const Measures kMeasures;
  void Read(RowReader& in);

  const HonorFrameRow& Frame() const;

  static constexpr int kText = 1, kPicture = 2, kAnimation = 3;

  int id = 0;
  std::string name, Desc;
  std::string Cond;  // how it is earned, in words
  int ShowType = kText;
  Id<HonorQualityRow> Quality;
  Name Icon;                   // a picture, or the id of a flash
  std::vector<double> Offset;  // to the right and upwards
  HonorAttrs ExtraAttr;

  std::vector<Name> Type;
  ServerRule CurValue{kMeasures};
  double ToValue = 0;

  bool IsLimited = false;  // held for so many hours, or until the server takes it back
  int Delay = 0;
  bool IsSumTime = false;  // a second grant adds its hours
  Value Companion;         // whose ranking it is for, if any
  int Activity = 0;        // the kind of activity whose rewards have it, if any
  int ActivityID = 0;      // and its number
};

// A group of titles, and what having all of them adds.
struct HonorFrameRow {
  static const RowTable<HonorFrameRow> kTable;
  void Read(RowReader& in);

  int id = 0;
  std::string name;
  ::Name Icon, IconName;  // pictures named after it
  std::vector<Id<HonorRow>> HonorList;
  HonorAttrs ExtraAttr;
  int ExtraAttrType = 0;
};

// The groups of one tab.
struct HonorLabelRow {
  static const RowTable<HonorLabelRow> kTable;
  void Read(RowReader& in);

  std::string name;
  std::vector<Id<HonorFrameRow>> FrameList;
};

// The titles of a ranking's places.
struct HonorRankRow {
  static const RowTable<HonorRankRow> kTable;
  void Read(RowReader& in);

  Value Companion() const;  // whom it ranks, or none

  std::vector<Id<HonorRow>> places;
};
