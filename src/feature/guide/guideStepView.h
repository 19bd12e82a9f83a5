#pragma once

#include <memory>

#include "feature/guide/guideRow.h"
#include "screen/widget/compBaseUI.h"

// All that a step of the tutorial shows: its lines of talk, and then a tip and a pointer at its
// target. A blocking guide lays itself over the screen and lets taps through to the target alone.
class clsGuideStepView : public clsComp2D {
  GAME_CLASS(clsGuideStepView, clsComp2D)

 public:
  clsGuideStepView(const GuideRow& guide, const GuideStepRow& step)
      : m_Guide(guide), m_Step(step) {}

  void OnCreate(Closure<void()> onFinished);
  void OnDestroy() override;
  bool IsLost() const { return m_IsLost; }  // its target is nowhere to be seen

 private:
  void ShowStepMsg(std::size_t MsgIdx);
  void ShowGuideStep();
  bool FindTarget();
  void CoverScreen();
  void ShowTips();
  void ShowPointer();
  void ShowWayBack(Vec2 touch);  // somebody has tapped elsewhere
  void AwaitFinish();

  Vec2 TargetCentre() const;  // in the design space, as the tap
  bool IsInside(const Touch& touch) const;

  const GuideRow& m_Guide;
  const GuideStepRow& m_Step;
  Closure<void()> m_OnFinished;
  std::unique_ptr<clsCompBaseUI> m_Talk;  // a line of it, or the tip
  Ref<Node> m_Target;
  Ref<Node> m_Cover, m_Pointer;
  bool m_IsLost = false;
};
