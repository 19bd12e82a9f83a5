#pragma once

#include <optional>
#include <vector>

#include "core/vec.h"
#include "screen/scene/sceneObj.h"
#include "world/model/hitData.h"

class clsBaseFighter;
class RowReader;

// A fighter that an attack volume has met.
struct TargetEntry {
  Ref<clsBaseFighter> Target;
  Vec3 Point;                        // where the two volumes meet
  Vec3 AtkBoxPos;                    // the centre of the striking one
  int PartId = 0;                    // of the struck one, if it belongs to a part of a boss
  const HitData* BoxData = nullptr;  // lives as long as the client
};
using TargetList = PoolVector<TargetEntry>;

// So much of an attribute, such as "Op" or "St".
struct ResourceAmount {
  void Read(RowReader& in);  // { "Op", 10 }

  Name resource;
  double amount = 0;
};

// One hit, heal or run of a skill phase, on its way from the attack test through the skill's
// effects and the damage formula to the number over the target. It begins as a copy of what the
// striking key says. Whoever makes it owns it, mostly on the stack.
struct HitInfo : HitData {
  HitInfo() = default;
  explicit HitInfo(const HitData& key) : HitData(key) {}

  // ---- Who and where

  Ref<clsBaseFighter> Attacker;  // who is credited with it; may be gone
  ObjUid AttackerId = 0;
  Ref<clsBaseFighter> Hitter;  // on a record made for a further target
  Vec3 HitPoint;
  std::optional<Vec3> AtkBoxPos;
  int PartId = 0;
  ::TargetList TargetList;  // for the skill's filter: the candidates of this frame

  // ---- The cast

  Value ValueCache;  // its variables, a table that all its hits share; or nothing
  int SkillId = 0;
  int SkillIdx = 0;
  Name HitReason;
  bool IsInReleaseStep = false;  // after the wind-up

  // ---- What effects tell the damage formula

  int HitDamageType = 0;
  int UpgradeSkillId = 0;
  std::optional<double> BoxFactor;  // percent
  double BaseAttackDamage = 0;
  double TargetHpPecDamage = 0;
  double CritPerc = 0;          // a fraction
  double PassiveDamageAdd = 0;  // percent

  // ---- And the formula the passive skills that it runs

  int ComboNum = 0;
  int OnDamageSkillLevel = 0;

  // ---- For the formula by elements

  double DamageRate = 100;        // percent
  double ArmourPiercingRate = 0;  // percent
  double SkillBaseDamage = 0, SkillAmendDamage = 0;
  double SkillHurtFactor = 1;
  int SkillLevel = 0;
  Name AttackAttr;  // the element of a shot
  bool noDamage = false;

  // ---- The outcome

  double Damage = 0;        // after shields
  double AbsorbDamage = 0;  // before them, if IsAbsorb
  double OriginDamage = 0;  // without the passive skills
  double OriDamage = 0;     // before defence, by elements
  double AttkRecover = 0;
  double Heal = 0;
  double AttackerRegain = 0, HitterRegain = 0;  // by buffs, once the damage is taken
  std::optional<double> HpAfter;  // the target's, not kept above 0; known only in local play
  bool IsRecover = false;
  bool IsMiss = false, IsCrit = false, IsParry = false, IsWeakPoint = false;
  bool IsBDefend = false;  // has broken a guard
  bool IsNoDamege = false;
  bool IsAbsorb = false;
  bool IsFly = false;       // has launched the target
  bool AttackFlag = false;  // the damage is that of an attack

  // ---- How it shows

  std::vector<int> Effects;
  int BrokenEff = 0;
  int EleEff = 0;
  double HitAniSpeed = 1;
  bool BloodEff = false, SladeEff = false, NeedEleEff = false;
  bool Silent = false;
  bool IsMoneyPick = false, IsExpPick = false;

  // ---- Online. Neither is reported to the server.

  bool IsNotSync = false;           // the server has told of it
  bool IsLocalPerformance = false;  // another client decides it; this is for the eye

  // ---- Of a missile

  int HitObjCount = 0;      // struck in this frame; at its end, over its life
  int CurHitTime = 0;       // how often it has struck this target
  bool IsBreakHit = false;  // among its first, while its extra speed fades
  bool IsMissileEnd = false;
  PoolVector<ResourceAmount> OpResume;  // for the shooter
};
