#include "combat/ai/aiTargets.h"

#include <algorithm>

#include "combat/ai/monsterAi.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/roster.h"
#include "core/math.h"

namespace {

// The least comes first.
double RankAsTarget(TargetSelect by, const clsBaseFighter& fighter) {
  switch (by) {
    case TargetSelect::LowestHp: return fighter.GetHp();
    case TargetSelect::HighestDefRate: return -fighter.GetDefRate();
    case TargetSelect::HighestAtk: return -(fighter.GetAtk() + fighter.GetMagAtk());
    case TargetSelect::LowestHpShare: return fighter.GetHp() / std::max(fighter.GetMaxHp(), 1.0);
    default: return 0;
  }
}

}  // namespace

const AiTargets::List& AiTargets::GetTargetList(const AiSkillRow* skill) {
  for (std::size_t i = 0; i < m_Known; ++i) {
    if (m_Lists[i].skill == skill) return m_Lists[i].targets;
  }
  if (m_Known == m_Lists.size()) m_Lists.emplace_back();
  Known& known = m_Lists[m_Known++];
  known.skill = skill;
  known.targets.clear();
  Select(skill, known.targets);
  return known.targets;
}

clsBaseFighter* AiTargets::GetFirst(const AiSkillRow* skill) {
  const List& list = GetTargetList(skill);
  return list.empty() ? nullptr : list.front().Get();
}

void AiTargets::Select(const AiSkillRow* skill, List& list) {
  const bool keeps = LockTargetUid == kKeepTarget;
  clsBaseFighter* const locked = keeps ? m_CurTarget.Get() : FindFighter(LockTargetUid);
  if (locked && locked->IsAlive()) {
    m_CurTarget = locked;
    return list.push_back(m_CurTarget);
  }

  if (skill && skill->TargetSelectType != TargetSelect::Threat) {
    SearchTargets(m_Context.self,
                  {skill->TargetSelectType, skill->CheckArea, skill->TargetType, skill->TargetNum},
                  list);
  } else {
    m_Context.ai.threat.GetTargetList(skill ? skill->TargetNum : 1, list);
  }
  if (keeps) m_CurTarget = list.empty() ? nullptr : list.front();
}

void SearchTargets(const clsBaseFighter& self, const TargetSearch& search, AiTargets::List& list) {
  const auto distanceTo = [&self](const clsBaseFighter& other) {
    return math::distance3(self.GetPosition(), other.GetPosition());
  };
  roster().ForNear(self.GetPosition(), search.radius, [&](clsBaseFighter& other) {
    if (self.IsAvailableTarget(search.type, &other) && distanceTo(other) <= search.radius) {
      list.emplace_back(&other);
    }
  });
  const auto count = std::clamp<std::ptrdiff_t>(search.count, 0, std::ssize(list));
  std::ranges::partial_sort(list, list.begin() + count, {}, [&](const Ref<clsBaseFighter>& other) {
    return std::pair(RankAsTarget(search.by, *other), distanceTo(*other));
  });
  list.resize(count);
}
