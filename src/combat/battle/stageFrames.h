#pragma once

#include <array>

#include "combat/battle/frame/frames.h"
#include "record/item/reward.h"

class clsCombatScene;

// Opens the frames that end a stage or interrupt it, and knows which of them closes or bars which.
class StageFrames {
 public:
  enum Slot {
    kOptimum,
    kEvaluate,
    kReborn,
    kPassFail,
    kExitConfirm,
    kBalance,
    kExit,
    kRoleIntroduce,
    kResult,
    kSlots
  };

  explicit StageFrames(clsCombatScene& scene) : m_Scene(scene) {}

  clsStageFrame* Get(Slot slot) const { return m_Frames[slot].get(); }  // while it is open
  // From then on no revival, failure or tips show.
  bool IsEvaluating() const { return Get(kOptimum) || Get(kEvaluate); }

  // ---- A stage is won: the highlight, then the stars

  void OnVictory();      // ends the clock and all that could still lose it, whatever shows next
  void StopForResult();  // the same, with enemies who still stand
  void ShowEvaluate(const StageResult& result);
  void ShowTrialEvaluate(const StageResult& result);
  void ShowNestReward(const Rewards& rewards);
  void ShowCampEvaluateFrame(bool IsPvP, bool isWon, const Table& ResultData);

  // ---- The hero has died

  static bool IsAnyPlayerUp();
  void OnHeroDead();  // whatever the stage's type and the revivals so far call for
  void ShowRebornFrame(bool IsTeam = false);
  void CloseRebornFrame() { Close(kReborn); }
  void ShowPassFail();
  void ShowExitConfirm(FrameCallback onConfirm, bool leavesTeam = true);
  void CloseExitConfirm() { Close(kExitConfirm); }

  // ---- A duel is over

  void ShowArenaBalance(bool isWon, bool IsGuildPvp = false);
  void ShowExploreFightBalance(bool isWon);

  void ShowResult(bool isWon);  // for developers, over any fight

  // ---- A local stage rests while one of these is open, and the keys everywhere

  bool IsInterrupted() const { return Get(kExit) || Get(kRoleIntroduce); }
  void ShowExitFrame();
  void HideExitFrame() { ClosePausing(kExit); }
  void ShowRoleIntroduceFrame();
  void CloseRoleIntroduceFrame() { ClosePausing(kRoleIntroduce); }

  void OnHide();

 private:
  void Open(Slot slot, StageFrame frame);
  void Open(Slot slot, StageFrame frame, const Ref<Node>& parent);
  void Close(Slot slot);
  void ShowStars(const StageResult& result);
  void ShowBalance(StageFrame frame, bool keepsShade);
  void PauseForFrame();
  void ClosePausing(Slot slot);

  clsCombatScene& m_Scene;
  std::array<StageFrame, kSlots> m_Frames;
  bool m_IsResting = false;  // for one of these frames
};
