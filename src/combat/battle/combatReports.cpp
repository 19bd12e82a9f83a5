#include "combat/battle/combatReports.h"

#include "base/global.h"
#include "combat/wire.h"

void CombatReports::SubHp(const HpLoss& loss) {
  if (global().IsLocalMode) return;
  m_SendPtoList["s_sub_hp"_n].Push(Table{{"SubUid"_n, loss.SubUid},
                                         {"AttackerUid"_n, loss.AttackerUid},
                                         {"SubValue"_n, loss.SubValue},
                                         {"IsMiss"_n, +loss.IsMiss},
                                         {"IsCrit"_n, +loss.IsCrit},
                                         {"HitPointX"_n, wire::Milli(loss.HitPoint.x)},
                                         {"HitPointY"_n, wire::Milli(loss.HitPoint.y)},
                                         {"HitPointZ"_n, wire::Milli(loss.HitPoint.z)},
                                         {"SkillId"_n, loss.SkillId},
                                         {"DeadType"_n, loss.DeadType},
                                         {"IsNotShow"_n, +loss.IsNotShow}});
}

void CombatReports::HitFly(const Launch& launch) {
  if (global().IsLocalMode) return;
  m_SendPtoList["s_hit_fly"_n].Set(
      launch.target, Table::List({launch.target, launch.attacker, wire::Milli(launch.landing.x),
                                  wire::Milli(launch.landing.y), wire::Milli(launch.speedUp),
                                  launch.frames, launch.onlyShakes ? 3 : 0, launch.hitStop}));
}

void CombatReports::HitBack(const Stagger& stagger) {
  if (global().IsLocalMode) return;
  m_SendPtoList["s_hit_back"_n].Set(
      stagger.target, Table::List({stagger.target, stagger.attacker, wire::Milli(stagger.end.x),
                                   wire::Milli(stagger.end.y), stagger.frames, stagger.AnimIndex,
                                   stagger.hitStop, stagger.stiff}));
}

void CombatReports::ForgetKnocks(ObjUid target) {
  for (const Name report : {"s_hit_fly"_n, "s_hit_back"_n}) m_SendPtoList[report].Set(target, {});
}
