#include "combat/hit/numberStyle.h"

#include "base/row/rowReader.h"

const RowTable<NumberStyle> NumberStyle::kTable("setting/damage_number_effect", "Effects");
const OneRow<NumberSpacing> NumberSpacing::kTable("setting/damage_number_effect", "Const");

void NumberStyle::Motion::Read(RowReader& in) {
  FIELDS(in, Offset, Scale, STime, KeepTime, Time, MovingDistance);
}

void NumberStyle::Read(RowReader& in) {
  std::string Source, CNSource;
  int ShowFont = 0;
  REQUIRED_FIELDS(in, Source, Effects);
  FIELDS(in, CNSource, ShowFont, Color, Gray);

  word = Source + ".png";
  if (ShowFont > 0) label = Source + "/" + CNSource + ".png";
  for (std::size_t digit = 0; digit < digits.size(); ++digit) {
    digits[digit] = Source + "/" + std::to_string(digit) + ".png";
  }
}

void NumberSpacing::Read(RowReader& in) {
  FIELDS(in, SHOW_POS, SAME_TIME_OFFSET, VIEW_TIME_OFFSET, SAME_START_POS, SAME_POS_DIST,
         POS_OFFSET);
}
