#pragma once

#include "combat/buff/buffContext.h"
#include "combat/buff/buffList.h"
#include "combat/buff/buffVisuals.h"

// The buffs of one fighter as the client has them: it shows them and runs their client hooks. It
// decides nothing, and hears of them from buffMgr.h alone.
//
// The battle's BUFF_VIEW_EVENT_INFO and BUFF_VIEW_EVENT_HEAD carry the owner's uid, pid, buff id,
// merge count and life, which is 0 at the end; for a gauge also its value and its most.
class clsBuffDataMgr {
 public:
  explicit clsBuffDataMgr(clsBaseFighter& owner) : visuals(owner), m_Owner(owner) {}

  void WatchHalo(clsBuffData& buff, const HaloRange& range);
  void CheckHalos();  // in every third frame of its owner
  void OnDestroy();   // halos end and all leaves the screen, but no destroy hook runs

  const BuffList& GetAllBuffData() const { return m_Buffs; }

  // ---- What has been decided

  void AddBuff(int BuffId, int Pid, const BuffArgs& args);  // ignored for a pid that stands
  void Restack(int Pid, const BuffArgs& args);
  void DelBuffByPid(Name reason, int Pid);
  void ReplaceBuffPid(int Pid, int NewPid);
  void PlayLink(int Pid, ObjUid target);
  void DelLink(int Pid, ObjUid target);

  // ---- Events

  void OnProcessSkill(int SkillId, int SkillIdx);
  bool OnProcessConsume();  // before the hero spends something: whether that is waived
  void Raise(const BuffOccasion& occasion);

  BuffVisuals visuals;

 private:
  void ShowToHero(const clsBuffData& buff) const;
  void RaiseViewEvents(const clsBuffData& buff) const;
  void TakeOffScreen(clsBuffData& buff);

  clsBaseFighter& m_Owner;
  BuffList m_Buffs;
  bool m_HasHalos = false;  // or had at the last check
};

// The client's buffs of both sides hear of a hit: before it is worked out, and once its raw damage
// is known.
void BuffProcess(clsBaseFighter& attacker, clsBaseFighter& target, HitInfo& hit);
void BuffDamageCalculate(clsBaseFighter& attacker, clsBaseFighter& target, HitInfo& hit);
