#pragma once

#include <string>
#include <string_view>

class clsSceneObj;

// The time that a skill takes to be prepared, shown on the health bar.
class WindUp {
 public:
  explicit WindUp(clsSceneObj& owner) : m_Owner(owner) {}

  // Takes the place of one under way. SpellTime is in ms.
  void OnSkillSpell(double SpellTime, std::string_view SpellName, bool IsCanNotInterrupt);
  // The same by the server's word: the bar comes a little before DelayTime, and nothing is held.
  void OnPreread(double DelayTime, double ReadTime, std::string SkillName, bool NotInterrupt);
  void End();  // at its time or before; the bar is the caller's to hide
  bool IsPreparing() const { return m_bPrepare; }

 private:
  void ShowBar(double ms, std::string_view name, bool IsCanNotInterrupt);

  clsSceneObj& m_Owner;
  bool m_bPrepare = false;
  bool m_HoldsNoHitAct = false;
};
