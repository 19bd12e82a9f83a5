#include "combat/fighter/minions.h"

#include <algorithm>

#include "base/client.h"
#include "base/global.h"
#include "base/messages.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "link/wire.h"

std::optional<Vec3> RandomPos(const Vec3& TargetPos, double Radius) {
  constexpr int kTries = 20;
  const auto near = [Radius](double middle) -> double {
    return host().time.Random(static_cast<int>(std::max(middle - Radius, 0.0)),
                              static_cast<int>(std::max(middle + Radius, 0.0)));
  };
  for (int i = 0; i < kTries; ++i) {
    const Vec3 point{near(TargetPos.x), TargetPos.y, near(TargetPos.z)};
    if (!host().world.Blocked(point.x, point.z)) return point;
  }
  return {};
}

ObjUid AskForSummon(const clsBaseFighter& caster, const Summon& summon) {
  if (global().IsLocalMode) return simulation().CreateMonsterById(summon);
  for_caller().Send("s_client_create_monster"_n,
                    {caster.GetUid(), summon.Id, wire::Milli(summon.place.x),
                     wire::Milli(summon.place.y), std::max(caster.GetLevel(), 1), summon.MissionLv,
                     summon.Face, summon.IsOwnerDieDel ? 1 : 0});
  return 0;
}

// Online their uids are the server's to give: they are known by their owner.
int Minions::CountPresent() {
  std::erase_if(m_CurCallList, [](ObjUid uid) { return !FindFighter(uid); });
  int count = static_cast<int>(m_CurCallList.size());
  if (global().IsLocalMode) return count;
  roster().ForEach(
      [&](const clsBaseFighter& other) { count += other.GetOwner() == m_Owner.GetObjUid(); });
  return count;
}

std::optional<int> Minions::HasMonsterToCall() {
  if (m_Owner.GetByName("CallList"_n)[1].IsNothing()) return {};
  const int count = std::min(m_Owner.GetByName("CallNum"_n).Int() - CountPresent(),
                             m_Owner.GetByName("CallMaxNum"_n).Int() - m_TotCallNum);
  return count > 0 ? std::optional(count) : std::nullopt;
}

// Without a CallDist they come around its target.
void Minions::CallMonster() {
  constexpr double kUsualRadius = 500;
  const std::optional<int> count = m_Owner.IsDead() ? std::nullopt : HasMonsterToCall();
  if (!count) return;

  const Value CallDist = m_Owner.GetByName("CallDist"_n);
  const clsBaseFighter* const target = CallDist ? nullptr : m_Owner.GetAiMgr()->threat.GetTarget();
  const Vec3 from = target ? target->GetPosition() : m_Owner.GetPosition();
  const Vec3 centre = target ? from : m_Owner.PointAhead(std::max(CallDist.Number(), 0.0));
  const double radius = std::abs(m_Owner.GetByName("CallRadius"_n).Number(kUsualRadius));
  const Table CallList = m_Owner.GetByName("CallList"_n).AsTable();

  for (int i = 0; i < *count; ++i) {
    const int id = CallList[m_CurCallIdx++ % CallList.Count() + 1].Int();
    const std::optional<Vec3> free = RandomPos(centre, radius);
    if (!free) continue;
    const Vec3 point = host().world.CheckScenePath(from, *free);
    const ObjUid uid = AskForSummon(m_Owner, {.Id = id,
                                              .place = {point.x, point.z},
                                              .Face = host().time.Random() * 360,
                                              .MissionLv = m_Owner.GetMissionLv(),
                                              .StartAnim = "op"_n});
    if (uid != 0) m_CurCallList.push_back(uid);
    ++m_TotCallNum;
  }
}
