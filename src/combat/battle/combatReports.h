#pragma once

#include "core/nameMap.h"
#include "core/table.h"
#include "core/vec.h"
#include "screen/scene/sceneObj.h"

// What this client tells the server of the hits of one frame. It leaves together, once the fighters
// have moved. In local play nothing is kept. Lengths are given in world units.
class CombatReports {
 public:
  struct HpLoss {
    ObjUid SubUid = 0, AttackerUid = 0;
    double SubValue = 0;
    bool IsMiss = false, IsCrit = false;
    Vec3 HitPoint;
    int SkillId = 0;
    int DeadType = 0;
    bool IsNotShow = false;
  };
  struct Launch {
    ObjUid target = 0, attacker = 0;
    Vec2 landing;  // x and z
    double speedUp = 0;
    int frames = 0;
    bool onlyShakes = false;  // the hit's NoHitAct is 3
    int hitStop = 0;          // ms
  };
  struct Stagger {
    ObjUid target = 0, attacker = 0;
    Vec2 end;  // x and z
    int frames = 0;
    int AnimIndex = 0;
    int hitStop = 0, stiff = 0;  // ms
  };

  explicit CombatReports(NameMap<Table>& SendPtoList) : m_SendPtoList(SendPtoList) {}

  void SubHp(const HpLoss& loss);
  // Of several for one target the last counts.
  void HitFly(const Launch& launch);
  void HitBack(const Stagger& stagger);
  void ForgetKnocks(ObjUid target);  // it has been caught since

 private:
  NameMap<Table>& m_SendPtoList;
};
