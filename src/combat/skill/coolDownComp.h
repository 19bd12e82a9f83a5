#pragma once

#include <variant>

#include "combat/fighter/fighter.h"
#include "core/pool.h"

class SkillButtons;

enum class CoolDownType { NORMAL_CD = 1, CHARGE_CD, LIMIT_CD };

// Times are seconds.
struct CoolDownRequest {
  CoolDownType CDType = CoolDownType::NORMAL_CD;
  double CDTime = 0;  // before the fighter's Cd is taken off
  int MaxCastCounts = 2;
  int RefreshTimes = 0;  // further casts within a window
  double LimitTime = 0;  // at most between two of them
};

// The cooldowns of a player's skills, on the battle clock. A chain has one, under the id of its
// first step. Those of the hero show on its buttons and, online, are told to the server.
class clsCoolDownComp : public Comp<CompType::CoolDownComp, clsBaseFighter> {
 public:
  using Comp::Comp;

  void OnUpdate() override;

  bool IsInCoolDown(int SkillId) const;
  void SkillCoolDown(int SkillId, const CoolDownRequest& request, Name button);
  void SubCoolDown(int SkillId, double seconds);
  void AddCharge(int SkillId, int count, bool IgnoreMaxLimit = false);
  void RemoveCoolDown(int SkillId);  // the skill is ready
  void ClearAllCD() { m_AllSkillCDInfo.clear(); }

  // The slot of `BaseSkillId` now holds another skill, last cast at that time, and is to show its
  // cooldown.
  void ReloadSkillCd(int SkillId, int BaseSkillId, double CastTime);
  // The list of c_sync_cool_down_info.
  void ResumeCoolDownInfo(const Table& entries);

 private:
  struct Normal {
    double SkillCastTime;
  };
  struct Charges {
    int RemainCastCounts = 0, MaxCastCounts = 0;
    double NowCastTime = 0;  // since when the next one is coming back
  };
  struct Window {
    int RefreshTimes = 0, NowRefreshTimes = 0;
    double LimitTime = 0;
    double StartCastTime = 0;  // the first cast
    double NowCastTime = 0;    // the last one, or when it closed
    bool IsStartCoolDown = false;
    double RealCDTime = 0;  // what was left of the cooldown then
  };
  struct SkillCDInfo {
    int SkillId = 0;
    Name SlotName;  // of the button
    double CDTime = 0;
    std::variant<Normal, Charges, Window> kind;  // in the order of CoolDownType
  };

  SkillCDInfo* Find(int SkillId);
  SkillButtons* Buttons() const;  // none but for the hero
  void Report(const SkillCDInfo& info, double time, double Args1 = 0, double Args2 = 0) const;

  void StartNormal(SkillCDInfo fresh);
  void SpendCharge(SkillCDInfo fresh, const CoolDownRequest& request);
  void CastInWindow(SkillCDInfo fresh, const CoolDownRequest& request);
  void CloseWindow(const SkillCDInfo& info, Window& window);

  // Each gives true when the cooldown is over and can be forgotten.
  bool Recharge(const SkillCDInfo& info, Charges& charges);
  bool AdvanceWindow(const SkillCDInfo& info, Window& window);
  bool ResumeWait(SkillCDInfo& info, CoolDownType type, double time);
  bool ResumeCharges(SkillCDInfo& info, Charges charges);

  PoolMap<int, SkillCDInfo> m_AllSkillCDInfo;
};
