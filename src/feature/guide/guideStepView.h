#pragma once

#include <memory>
#include <set>

#include "feature/guide/guideRow.h"
#include "screen/widget/compBaseUI.h"

// All that a step of the tutorial shows: its lines of talk, and then a tip and a pointer at its
// target. A blocking guide lays itself over the screen and lets taps through to the target alone,
// as long as that can be seen and a player gets on with it.
class clsGuideStepView : public clsComp2D {
  GAME_CLASS(clsGuideStepView, clsComp2D)

 public:
  // What is kept for the whole guide.
  struct Memory {
    static constexpr int kPatience = 6;
    bool IsRefused() const { return VainTaps >= kPatience; }

    int VainTaps = 0;
    bool isLeft = false;  // half way, by closing a window
    std::set<int> heard;  // steps whose tip has been heard
    std::set<int> read;   // steps whose talk has been read
  };
  clsGuideStepView(const GuideRow& guide, const GuideStepRow& step, Memory& memory)
      : m_Guide(guide), m_Step(step), m_Memory(memory) {}

  void OnCreate(Closure<void()> onFinished);
  void OnDestroy() override;
  bool IsGone() const { return m_IsGone; }                                 // its target is nowhere
  bool IsLost() const { return m_IsGone || IsCovered() || m_FramesGrey; }  // or is of no use now
  bool HasGivenWay() const;  // to a player who has tapped in vain too often
  bool HasEnded() const;     // what it waited for has come

 private:
  void ShowStepMsg(std::size_t MsgIdx);
  void ShowSpeaker(const GuideMsgRow& line);
  void ShowGuideStep();
  bool FindTarget();
  void CoverScreen();
  bool IsBlocking() const;  // taps beside the target
  void ShadeBlocked();      // lets the player see that
  void ShowTips();
  void ShowPointer();
  void ShowWayBack(Vec2 touch);  // somebody has tapped elsewhere
  void AwaitFinish();

  void FollowTarget();

  bool IsInSight() const;     // the target
  bool IsCovered() const;     // for longer than a request takes
  Vec2 TargetCentre() const;  // in the design space, as the tap
  Vec2 HitSize() const;
  bool IsInside(const Touch& touch) const;

  const GuideRow& m_Guide;
  const GuideStepRow& m_Step;
  Memory& m_Memory;
  Closure<void()> m_OnFinished;
  std::unique_ptr<clsCompBaseUI> m_Talk;  // a line of it, or the tip
  Ref<Node> m_Target, m_Highlight;
  Ref<Node> m_Cover, m_Pointer;
  Ref<Node> m_HitArea;  // which developers see
  bool m_IsGone = false;
  int m_FramesCovered = 0, m_FramesGrey = 0;
};
