#include "combat/buff/buffRules.h"

#include <algorithm>
#include <cmath>

namespace {

std::int64_t WholeMs(double seconds) { return std::llround(std::clamp(seconds, 0.0, 1e9) * 1000); }

std::int64_t IntervalOf(const clsBuffData& buff) {
  constexpr int kUsualMs = 500;
  const std::int64_t interval = WholeMs(buff.args.Interval.value_or(buff.level.Interval));
  return interval > 0 ? interval : kUsualMs;
}

}  // namespace

AddVerdict JudgeAdd(const BuffList& held, const BuffRow& row, ObjUid caster) {
  using enum AddVerdict::Kind;
  for (const Name immunity : row.BePrevent) {
    if (held.HasCategory(immunity)) return {Refuse};
  }
  if (row.SameCasterDo == Stacking::Coexist || !held.Has(row.id)) return {Add};

  clsBuffData* const standing = held.FindIf([&](const clsBuffData& buff) {
    return buff.GetId() == row.id && buff.args.CasterFid == caster;
  });
  if (!standing) return {Add};
  if (row.SameCasterDo == Stacking::Fail) return {Refuse};
  return {row.SameCasterDo == Stacking::Stack ? Stack : Replace, standing};
}

void StackOnce(clsBuffData& buff, const BuffArgs& added) {
  buff.args.Life = added.Life ? added.Life : buff.level.Life;
  buff.args.Param4 = added.Param4;
  buff.args.Param5 = added.Param5;
  if (!buff.row.MaxDoMerge || buff.args.MergeCount < buff.row.MaxDoMerge) ++buff.args.MergeCount;
}

BuffClock::BuffClock(const clsBuffData& buff, std::int64_t now) : m_Interval(IntervalOf(buff)) {
  if (buff.level.EventOnUpdate && !buff.row.IsEventDriven()) m_NextUpdate = now + m_Interval;
  Renew(buff.args.Life, now);
}

void BuffClock::Renew(std::optional<double> Life, std::int64_t now) {
  m_End = Life ? now + WholeMs(*Life) : kNever;
}

bool BuffClock::TakeUpdate(std::int64_t now) {
  if (m_NextUpdate > std::min(now, m_End)) return false;
  m_NextUpdate += m_Interval;
  return true;
}

std::optional<double> BuffClock::SecondsLeft(std::int64_t now) const {
  if (m_End == kNever) return {};
  return static_cast<double>(std::max<std::int64_t>(m_End - now, 0)) / 1000;
}
