#include "combat/buff/buffRow.h"

#include <algorithm>

#include "base/rule/ruleBook.h"
#include "combat/buff/buffContext.h"
#include "screen/render/effectRow.h"
#include "screen/widget/resRows.h"

const RowTable<BuffRow> BuffRow::kTable("setting/buff", "BuffInfo");

namespace {

std::uint32_t ReadEventFlags(RowReader& in) {
  static const auto kFlags = [] {
    std::vector<std::pair<Name, std::uint32_t>> flags{
        {"OnBeforeHpEvent", BitOf(BuffEvent::AttackDamage) | BitOf(BuffEvent::HitDamage)}};
    for (std::size_t i = 0; i < WordsOf(BuffEvent()).size(); ++i) {
      const auto event = static_cast<BuffEvent>(i);
      flags.emplace_back(event == BuffEvent::Update ? "OnUpdateEvent" : WordsOf(event)[i],
                         BitOf(event));
    }
    return flags;
  }();

  std::uint32_t events = 0;
  for (const auto& [flag, bits] : kFlags) {
    if (bool isOn = false; in.Field(flag, isOn) && isOn) events |= bits;
  }
  return events;
}

}  // namespace

void BuffLevelRow::Read(RowReader& in) {
  FIELDS(in, Desc, Life, Interval, CoolTime, Probability);
  in.CheckWithin({"Life", "Interval", "CoolTime"}, 0);
  FIELDS(in, EventOnCreate, EventOnUpdate, EventOnDestroy, EventOnClientCreate,
         EventOnClientDestroy, EventAfterDestroy, EventHaloEnter, EventHaloLeave, EventTrigger,
         EffectTrigger);
}

void BuffRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name);
  ShowName = name;
  FIELDS(in, ShowName, BuffType, SameCasterDo, MaxDoMerge, Category, BePrevent);
  in.CheckWithin({"MaxDoMerge"}, 1);
  FIELDS(in, DriveType, Priority, Probability);
  FIELDS(in, EffectId, EffectPlayPoint, IsPlayByOwnSelf, LineEffect, LineEffectPoint, ObjEffect,
         ObjEffectPoint);
  in.CheckAs<Id<PictureRow>>({"BuffIcon"});
  FIELDS(in, ViewMode, SpMid, BuffIcon, ViewModeParam, ViewPriority, ViewOverlay, UseFlashPanel,
         CombatTipsStr, CombatTipsNum);
  events = ReadEventFlags(in);
  for (int level = 1; in.Here()[level]; ++level) in.Field(level, levels.emplace_back());
}

int BuffRow::Name2Id(Name name) {
  int id = 0;
  for (const BuffRow& row : kTable) {
    if (row.name == name) id = std::max(id, row.id);
  }
  return id;
}

const BuffLevelRow& BuffRow::AtLevel(int level) const {
  static const BuffLevelRow kEmpty;
  if (levels.empty()) return kEmpty;
  return level >= 1 && level <= std::ssize(levels) ? levels[level - 1] : levels.front();
}

bool BuffRow::HasCategory(Name category) const {
  return std::ranges::count(Category, category) > 0;
}
