#pragma once

#include "combat/battle/frame/frames.h"
#include "screen/widget/comp2DProgress.h"

struct StageRow;

// The moment of a victory, before the stars.
class clsEvaluateOptimumFrame : public clsStageFrame {
  GAME_CLASS(clsEvaluateOptimumFrame, clsStageFrame)

 public:
  void OnCreate(FrameCallback onEnd);
};

// The stars of a cleared stage and its rewards, one after the other. Then it leaves the stage, on a
// tap or by itself.
class clsEvaluate : public clsStageFrame {
  GAME_CLASS(clsEvaluate, clsStageFrame)

 public:
  void OnCreate(const StageRow& stage, const StageResult& result);
  void OnDestroy() override;
  void ShowFrame() override { StarAction(); }

 private:
  void StarAction();
  void InitUi();
  bool IsMet(int star) const;
  void ShowLevel();
  void NextFlash(int star);
  void ShowBase(Name base, int EffectId);
  void StartCountdown();
  void StarLabAction();
  void UpdateNum();
  void ShowBoxes();
  void EnterExit();
  void ShowPopupFrame();

  const StageRow* m_Stage = nullptr;
  std::vector<int> m_ConditionList;
  std::unique_ptr<clsComp2DProgress> m_Progress;
  double m_MercenaryExp = 0;
  double m_Money = 0;
  int m_RollFrame = 0;
  int m_SecondsLeft = 6;
  bool m_TakesTaps = false;
};
