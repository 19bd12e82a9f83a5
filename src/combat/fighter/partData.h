#pragma once

#include <memory>
#include <vector>

#include "base/clsCoreObj.h"
#include "combat/hitInfo.h"

class clsMonster;

// A limb or a plate of a boss, with health, defences and volumes of its own. Of a hit on it the
// body takes a share, and it breaks when its health is gone.
class clsPartData : public clsCoreObj {
  GAME_CLASS(clsPartData, clsCoreObj)
  ATTRIBUTE_FILES({"setting/part_cfg", "Id"})

 public:
  explicit clsPartData(clsMonster& body) : m_Fighter(body) {}

  void OnCreate(const Value& Oci) override;  // { Id }
  void Take(HitInfo& hit);                   // so much damage
  // A hit that its own formula works out.
  void SubHp(clsBaseFighter& Attacker, HitInfo& hit);
  void DoDead(const HitInfo& hit);  // its children break with it

  SAVE_VAR(int, Id)
  SAVE_VAR(double, Hp)
  SAVE_VAR(bool, IsBroken)
  TMP_VAR(double, PartHp)
  // Elements of the body's model.
  TMP_VAR(Name, NormalModel)
  TMP_VAR(Name, DeadModel)
  TMP_VAR(Name, DeadHideModel)  // with it go the part's volumes

 private:
  void Break(const HitInfo& hit, std::vector<int>& broken);
  void ShowBroken();
  void PlayBreak();

  clsMonster& m_Fighter;
};

// The parts of one monster.
class BossParts {
 public:
  void OnCreate(clsMonster& body);
  clsPartData* GetPartById(int Id) const;  // or none
  bool Empty() const { return m_Parts.empty(); }

 private:
  std::vector<std::unique_ptr<clsPartData>> m_Parts;
};
