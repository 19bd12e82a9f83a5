/*
 * Reads the styles of floating numbers and turns their entries into key lists that can be sampled
 * by frame. NumberStyle::Read loads the row first and then lets NumberWay walk the entries in
 * order, each step adding keys to rise, scale or alpha and moving a shared time forward.
 */
#include "combat/hit/numberStyle.h"

#include "base/row/rowReader.h"

const RowTable<NumberStyle> NumberStyle::kTable("setting/damage_number_effect", "Effects");
const OneRow<NumberSpacing> NumberSpacing::kTable("setting/damage_number_effect", "Const");

namespace {

// Lays the entries of a style end to end. Each move goes on from where the last one has ended.
class NumberWay {
 public:
  using Motion = NumberStyle::Motion;

  // m_Now refers to style.frames itself, so where the walk stops is also the length of the whole
  // style.
  explicit NumberWay(NumberStyle& style) : m_Style(style), m_Now(style.frames) {}

  void Lay() {
    using enum NumberStyle::Entry;
    const auto& entries = m_Style.Effects;
    m_Style.scale.Set(0, ScaleOf(entries[kStart]));
    m_Now = entries[kStart].KeepTime;
    Swell(entries[kPop], entries[kRise]);
    Rise(entries[kRise]);
    Swell(entries[kLinger], entries[kFade]);
    // The fade must be laid before Rise moves the time on. Without a Time there are no alpha keys
    // at all.
    if (const auto frames = entries[kFade].Time) {
      m_Style.alpha.Set(m_Now, 255);
      m_Style.alpha.Set(m_Now + *frames, 0);
    }
    Rise(entries[kFade]);
  }

 private:
  static void Change(KeyList<double>& keys, double from, double frames, double to) {
    // Pins the value reached so far; otherwise the change would begin at the previous key instead
    // of at this moment.
    keys.Set(from, keys.Blend(from, 0));
    keys.Set(from + frames, to);
  }

  double ScaleOf(const Motion& entry) const {
    return entry.Scale.value_or(m_Style.Effects[NumberStyle::kStart].Scale.value_or(1));
  }

  void Lift(const Motion& entry, double from) {
    if (!entry.MovingDistance || m_Now <= from) return;
    Change(m_Style.rise, from, m_Now - from, m_Style.rise.Blend(from, 0) + *entry.MovingDistance);
  }

  void Rise(const Motion& entry) {
    // The exchange passes the old time and has already moved m_Now when Lift runs, so Lift sees
    // both ends of the stretch.
    Lift(entry, std::exchange(m_Now, m_Now + entry.Time.value_or(0)));
  }

  void Swell(const Motion& entry, const Motion& next) {
    // Starting at frame 10 with STime 4, KeepTime 6 and Time 5, the scale is reached at 14, held
    // until 20 and at that of the next entry by 25. The movement is spread over all of 10 to 25.
    const double from = m_Now;
    if (entry.STime) Change(m_Style.scale, m_Now, *entry.STime, ScaleOf(entry));
    m_Now += entry.STime.value_or(0) + entry.KeepTime;
    if (entry.Time) Change(m_Style.scale, m_Now, *entry.Time, ScaleOf(next));
    m_Now += entry.Time.value_or(0);
    Lift(entry, from);
  }

  NumberStyle& m_Style;
  double& m_Now;
};

}  // namespace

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
  // Has to come last, as it works on the Effects read above.
  NumberWay(*this).Lay();
}

void NumberSpacing::Read(RowReader& in) {
  FIELDS(in, SHOW_POS, SAME_TIME_OFFSET, VIEW_TIME_OFFSET, SAME_START_POS, SAME_POS_DIST,
         POS_OFFSET);
}
