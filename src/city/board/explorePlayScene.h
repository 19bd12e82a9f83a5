#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "city/board/rewardStrip.h"
#include "record/item/reward.h"
#include "screen/scene/base3DScene.h"

class clsMainNumberComp;

// A board of the midnight exploration: the hero walks from point to point, opens boxes and meets
// opponents. The server keeps how far he is; each step asks it.
class clsExplorePlayScene : public clsBase3DScene {
  GAME_CLASS(clsExplorePlayScene, clsBase3DScene)

 public:
  clsExplorePlayScene();
  ~clsExplorePlayScene() override;

  void OnShow(const Args& params) override;
  void OnHide() override;
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override;

 private:
  // What the explore button looks like follows from these: it can be pressed only while the board
  // waits.
  enum class Step {
    Waiting,
    Walking,
    Asking,    // the server
    Opening,   // a box, until its rewards have been seen
    Deciding,  // the player has an alert before him
  };
  void Enter(Step step);
  void EnterAgain() { Enter(Step::Waiting); }

  void InitUi();
  void InitCamera();
  void CreateRole();
  void CreateExploreNode();
  void UpdataRewardProgress();

  void DoExplore();
  void MoveToPonit(int Point);
  void EnterPonit();
  void EncounterTreasure();
  Rewards WonHere() const;  // at the point where the hero stands
  void PopupRewardsView();
  void EncounterEnemy();
  void Fight(const clsExploreData::Opponent& opponent, int Section, int Rank);
  void GiveUp();
  void FightResult(bool isWon);
  void Exithandle(const std::string& Msg = {});

  void Alert(const Table& texts, Closure<void()> onFight, Closure<void()> onPass);
  void RemoveObjAt(int Point);

  Step m_Step = Step::Waiting;
  int m_Index = 0;  // the point that the hero stands at; 0 before the first
  std::array<ObjUid, EXPLORE_MAPNODE_COUNT> m_NpcObjsUid{};  // by point
  std::optional<RewardStrip> m_Rewards;
  std::unique_ptr<clsMainNumberComp> m_VipLevel, m_Fighting;
  std::unique_ptr<clsCompBaseUI> m_Alert;
};
