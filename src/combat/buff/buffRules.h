#pragma once

#include <cstdint>

#include "combat/buff/buffList.h"

// Stacking and life. They need no fighter and no scene, so a server can go by them too.

struct AddVerdict {
  enum class Kind { Add, Replace, Stack, Refuse };

  Kind kind;
  clsBuffData* standing = nullptr;  // to be replaced, or stacked on
};

AddVerdict JudgeAdd(const BuffList& held, const BuffRow& row, ObjUid caster);
// One more, up to its most. It takes the life and the gauge of the new add.
void StackOnce(clsBuffData& buff, const BuffArgs& added);

// When a buff updates and ends, in ms of any clock.
class BuffClock {
 public:
  static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::max();

  BuffClock(const clsBuffData& buff, std::int64_t now);

  void Renew(std::optional<double> Life, std::int64_t now);  // the updates keep their beat
  bool TakeUpdate(std::int64_t now);  // one that is due with the end still runs
  bool IsOver(std::int64_t now) const { return now >= m_End; }
  std::int64_t NextDue() const { return std::min(m_NextUpdate, m_End); }
  std::optional<double> SecondsLeft(std::int64_t now) const;

 private:
  std::int64_t m_Interval;
  std::int64_t m_NextUpdate = kNever;
  std::int64_t m_End = kNever;
};
