// Effect functions for a skill's TargetFilter: they narrow, order or extend the list of those that
// an attack is about to strike.

#include <algorithm>

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/dealing.h"
#include "combat/skill/funcs/picking.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "core/math.h"

namespace SkillFuncs {
namespace {

// Those that have left the scene go in any case.
template <class Stays>
void KeepTargets(SkillContext& context, Stays stays) {
  std::erase_if(context.Hit.TargetList,
                [&](const TargetEntry& entry) { return !entry.Target || !stays(*entry.Target); });
}

void KeepFirst(TargetList& list, int count) {
  if (std::ssize(list) > count) list.resize(std::max(count, 0));
}

// 1 foes, 2 its own camp; any other, nobody.
bool IsOfCampKind(int CampType, const clsBaseFighter& centre, const clsBaseFighter& other) {
  return (CampType == 1 || CampType == 2) && CheckCamp(CampType, centre, other);
}

// `OnlyMainCamp` drops what can be struck but fights nobody, such as a crate.
void KeepCamp(SkillContext& context, int CampFilter, bool OnlyMainCamp) {
  KeepTargets(context, [&](const clsBaseFighter& target) {
    return IsOfCampKind(CampFilter, context.Attacker, target) &&
           (!OnlyMainCamp || context.Attacker.IsEnemyOf(target, true));
  });
}

void KeepRandom(SkillContext& context, int NeedNum) {
  TargetList& list = context.Hit.TargetList;
  if (std::ssize(list) > NeedNum) list = Drawn(std::move(list), NeedNum);
}

void KeepIds(SkillContext& context, const OneOrList<int>& FindIds) {
  KeepTargets(context, [&](const clsBaseFighter& target) {
    return std::ranges::count(FindIds, target.GetId()) > 0;
  });
}

void KeepByBuff(SkillContext& context, const OneOrList<int>& BuffIds, const Value& IsInclude) {
  KeepTargets(context, [&](const clsBaseFighter& target) {
    return IsInclude ==
           Value(std::ranges::any_of(BuffIds, [&](int id) { return target.HasBuff(id); }));
  });
}

void DropMechanisms(SkillContext& context) {
  KeepTargets(context, [](const clsBaseFighter& target) { return !target.IsTriggerObj(); });
}

// ---- Orders

template <class Measure>
void SortTargets(SkillContext& context, int SortType, int NeedNum, Measure measure) {
  constexpr int kLargestFirst = 2;
  TargetList& list = context.Hit.TargetList;
  if (list.size() <= 1) return;
  KeepTargets(context, [](const clsBaseFighter&) { return true; });
  std::ranges::stable_sort(list, {}, [&](const TargetEntry& entry) {
    return SortType == kLargestFirst ? -measure(*entry.Target) : measure(*entry.Target);
  });
  KeepFirst(list, NeedNum);
}

void SortByHp(SkillContext& context, int SortType, int NeedNum) {
  SortTargets(context, SortType, NeedNum,
              [](const clsBaseFighter& target) { return target.GetHp(); });
}

void SortByDistance(SkillContext& context, int SortType, int NeedNum) {
  SortTargets(context, SortType, NeedNum, [&](const clsBaseFighter& target) {
    return math::Dist2D(context.Attacker.GetPosition(), target.GetPosition());
  });
}

void PutPlayersFirst(SkillContext& context, std::optional<int> MaxNum) {
  std::ranges::stable_partition(context.Hit.TargetList, [](const TargetEntry& entry) {
    return entry.Target && entry.Target->IsPlayer();
  });
  if (MaxNum) KeepFirst(context.Hit.TargetList, std::max(1, *MaxNum));
}

Table ShuffleList(Table DataTable) {
  Table shuffled;
  while (DataTable.Count() > 0) {
    const int place = host().time.Random(1, static_cast<int>(DataTable.Count()));
    shuffled.Push(DataTable[place]);
    DataTable.RemoveAt(place);
  }
  return shuffled;
}

// ---- Further targets

void AddAroundFirst(SkillContext& context, const Value& /*PointType*/, double Range, int CampType,
                    bool IsIncludeSelf, int NeedNum) {
  TargetList& list = context.Hit.TargetList;
  if (list.empty() || !list.front().Target) return;
  const TargetEntry first = list.front();
  const clsBaseFighter& centre = *first.Target;
  int left = std::max(NeedNum, 1);
  roster().ForNear(centre.GetPosition(), Range, [&](clsBaseFighter& other) {
    if (&other == &context.Attacker || (&other == &centre && !IsIncludeSelf)) return;
    if (!IsOfCampKind(CampType, centre, other) || left-- <= 0) return;
    TargetEntry& added = list.emplace_back(first);
    added.Target = &other;
    added.Point = {other.GetPosition().x, first.Point.y, other.GetPosition().z};
  });
}

// ---- Targets that are remembered

void ClearLocks(SkillContext& context) {
  context.Attacker.effectMemory.m_CurLockTargetUid = std::vector<ObjUid>();
}

// A fighter, or places in the list.
void LockTargets(SkillContext& context, const Value& Target) {
  std::optional<std::vector<ObjUid>>& locks = context.Attacker.effectMemory.m_CurLockTargetUid;
  if (!locks) return;
  const auto lock = [&](const Ref<clsBaseFighter>& fighter) {
    if (fighter && !std::ranges::count(*locks, fighter->GetObjUid())) {
      locks->push_back(fighter->GetObjUid());
    }
  };
  const auto lockPlace = [&, &list = context.Hit.TargetList](int place) {
    if (place >= 1 && place <= std::ssize(list)) lock(list[place - 1].Target);
  };
  lock(Target.Object<clsBaseFighter>());
  lockPlace(Target.Int());
  for (const auto& [index, place] : Target) lockPlace(place.Int());
}

void KeepLocked(SkillContext& context) {
  const auto& locks = context.Attacker.effectMemory.m_CurLockTargetUid;
  KeepTargets(context, [&](const clsBaseFighter& target) {
    return locks && std::ranges::count(*locks, target.GetObjUid()) > 0;
  });
}

void FixTargets(SkillContext& context) {
  context.Attacker.casting.m_FixedTarget = context.Hit.TargetList;
}

void TakeFixedTargets(SkillContext& context) {
  context.Hit.TargetList = context.Attacker.casting.m_FixedTarget;
  KeepTargets(context, [](const clsBaseFighter&) { return true; });
}

}  // namespace

void AddTargetFuncs(RuleBook<SkillContext>& book) {
  book.Add<KeepCamp>("过滤阵营", {false});
  book.Add<KeepRandom>("随机目标");
  book.Add<KeepIds>("指定目标");
  book.Add<KeepByBuff>("拥有Buff的目标", {true});
  book.Add<DropMechanisms>("去除机关目标");
  book.Add<SortByHp>("生命排序");
  book.Add<SortByDistance>("距离排序");
  book.Add<PutPlayersFirst>("优先玩家目标");
  book.Add<ShuffleList>("表格随机排序");
  book.Add<AddAroundFirst>("范围内目标");
  book.Add<ClearLocks>("清除临时锁定目标");
  book.Add<LockTargets>("临时锁定目标");
  book.Add<KeepLocked>("只选择临时锁定目标");
  book.Add<FixTargets>("记录固定目标");
  book.Add<TakeFixedTargets>("返回固定目标");
}

}  // namespace SkillFuncs
