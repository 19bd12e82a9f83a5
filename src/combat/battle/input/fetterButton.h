#pragma once

#include <deque>
#include <optional>

#include "base/keyedTimers.h"
#include "world/action/skillActions.h"

class clsBattleTouchMgr;
enum class SkillSlot;
struct Raised;
struct SkillInfo;

// Joint attacks: the button that shows for a moment when a companion offers the hero one, and the
// banners that announce those of the companions.
class FetterButton {
 public:
  explicit FetterButton(clsBattleTouchMgr& touches) : m_Touches(touches) {}

  void InitFetterSkillEvent();  // finds the hero's skill that takes a partner
  void OnUpdate();
  void OnDestroy();

  bool IsViewing() const { return m_FetterViewFrame.has_value(); }
  void SetFetterSkillView(bool show);
  void Press();

  void FetterHeadView(int SkillId);  // one banner after the other

 private:
  void OnOffer(const Raised& offer);
  void PlayFetterHeadView();

  clsBattleTouchMgr& m_Touches;
  const SkillInfo* m_FetterCurSkill = nullptr;
  SkillSlot m_FetterSkillName{};

  FetterSkillInfo m_Offer;
  int m_FetterWaitFrame = 0;
  std::optional<int> m_FetterViewFrame;  // the button goes in this frame

  std::deque<int> m_FetterHeadViewList;
  bool m_FetterHeadViewPlaying = false;
  KeyedTimers m_Timers;
};
