#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "world/action/actState.h"

class clsSceneObj;
struct StatusRow;

// The statuses of an object ("Faint", "Drama", "CombatScene" ...). While one is on it forbids the
// actions and replaces the animations that the status table lists for it.
class clsActionLimit {
 public:
  explicit clsActionLimit(clsSceneObj& owner) : m_Owner(owner) {}

  // Both give false for a status that the table does not list, and change nothing then.
  bool On(Name Status, std::string_view Desc = "NoDesc");
  bool Off(Name Status);
  // What a state has switched on with this description ends with it, unless another has asked for
  // the same status since.
  static constexpr std::string_view kForTheState = "ForTheState";
  void OnStateEnd();
  void ClearStatus();
  bool IsOn(Name Status) const;
  bool IsOff(Name Status) const { return !IsOn(Status); }

  // A command, "技能", "移动", "DoAniCamera", "AiUpdate", "AddFaintVal", or what a rule asks about.
  bool IsAllow(Name ActionName) const;
  bool GetSkillEnable() const { return m_SkillEnable; }  // IsAllow("技能")
  std::optional<Name> FixStatusAction(ActState ActStatus) const;

  void DumpStatus() const;

 private:
  struct Entry {
    Name name;
    const StatusRow* row;
    std::string desc;
  };

  void Recompute();

  clsSceneObj& m_Owner;
  std::vector<Entry> m_Status;  // by priority
  bool m_Replaces = false;      // some animation
  bool m_SkillEnable = true;
};
