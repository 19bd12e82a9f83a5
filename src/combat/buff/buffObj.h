#pragma once

#include "combat/buff/buffRules.h"

// A buff on the deciding side. What it changes or holds through these operations is given back when
// it ends, whatever its hooks do.
class clsBuffObj : public clsBuffData {
 public:
  clsBuffObj(const BuffRow& config, int pid, BuffArgs values, clsBaseFighter& owner);

  std::optional<double> GetLife() const override;
  void Release();  // its end

  // ---- Attributes and holds. A reset without a hold of its own takes that of another.

  void AddCounterByName(clsBaseFighter& target, Name counter, const Args& values);
  void OnSetNoHurt();
  void OnResetNoHurt();
  void OnNoHitAct(clsBaseFighter& target);  // given while the buff ends, it stays
  void OnResetNoHitAct(clsBaseFighter& target);
  void StopObjectAi();
  void StartObjectAi();
  void NoticeAnimationSpeed(double rate);

  // ---- Other buffs

  // It keeps off so many percent of those that have one of the categories.
  void Immune(double percent, std::vector<Name> categories);
  bool WardsOff(const BuffRow& other) const;
  void NoteGrant(clsBuffObj& granted);
  void DelGrants(const clsBaseFighter& target, int BuffId, Name reason);

  // ---- Links

  void AddLinkedBuff(int BuffId);  // to a partner, for as long as this one lasts
  void LinkedBuffTargetDis();      // ends it if the partner is gone
  void DrawLinks(const std::vector<ObjUid>& targets);  // once to each
  clsBaseFighter* GetBuffTarget() const;  // the first of its list, else the caster; or none
  void SelfDel();

  BuffClock clock;
  bool isShown = false;  // the client has been told of it

  // What effect functions keep.
  std::optional<double> DotValue;
  double Temp = 0;
  std::optional<std::int64_t> m_LastTriggerTime;  // ms

 private:
  struct HeldCounter {
    Ref<clsBaseFighter> target;
    int id;
  };

  clsBaseFighter* ChoosePartner() const;
  void ReleaseCounters();

  clsBaseFighter& m_Owner;
  PoolVector<HeldCounter> m_Counters;
  PoolVector<Ref<clsBaseFighter>> m_Armoured;
  int m_NoHurtHolds = 0;
  bool m_HoldsAi = false;
  bool m_ChangesPace = false;
  double m_WardPercent = 0;
  std::vector<Name> m_Warded;
  PoolVector<std::weak_ptr<clsBuffData>> m_Grants;
  ObjUid m_Partner = 0;
  std::weak_ptr<clsBuffData> m_FarEnd;
};
