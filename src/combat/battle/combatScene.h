#pragma once

#include <memory>

#include "combat/battle/aiGate.h"
#include "combat/battle/combatReports.h"
#include "combat/battle/frameLoop.h"
#include "combat/battle/frameTimeouts.h"
#include "combat/battle/statistics/damageRecord.h"
#include "screen/scene/base3DScene.h"
#include "world/object/battleHooks.h"

class BattleHud;
class CameraAni;
class LockOn;
class StageFrames;

// The scene of every fight. Its concerns are parts, and are spoken to directly:
//
//   battle.timeouts.SetTimeOut(1, ...);   battle.loop.Pause(true); battle.frames().ShowPassFail();
//
// Bullets stand in GetBulletMap(), which owns them. Which stage is played, stage/stage.h tells.
class clsCombatScene : public clsBase3DScene, public BattleHooks {
  GAME_CLASS(clsCombatScene, clsBase3DScene)
  GAME_EVENT(FETTER_SKILL_EVENT)    // target uid or -1, skill id, frames to wait, the attacker
  GAME_EVENT(FETTER_SKILL_BTN)      // the partner's button shows
  GAME_EVENT(FETTER_DAMAGE_ST)      // {MId1, MId2}: a joint attack begins
  GAME_EVENT(FETTER_DAMAGE)         // {MId, Damage}: each of its hits
  GAME_EVENT(BUFF_VIEW_EVENT_INFO)  // a fighter's buffs have changed

 public:
  clsCombatScene();
  ~clsCombatScene() override;

  using clsBase3DScene::OnCreate;
  void OnShow(const Args& params) override;
  void OnHide() override;
  void OnUpdate() override { loop.OnUpdate(); }
  void ShowLoading(const Args& params, bool IsAsynArena, Name LastSceneName) override;
  void BindSceneObj(const Value& Uid) override;
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override;

  // ---- Parts. Those with a header of their own to include are functions.

  CombatReports reports{GetSendPtoList()};
  FrameLoop loop{*this};
  FrameTimeouts timeouts{*this};
  AiGate ai{*this};
  DamageRecord damageRecord;
  LockOn& lockOn() const { return *m_LockOn; }
  CameraAni& cameraAni() const { return *m_CameraAni; }
  BattleHud& hud() const { return *m_Hud; }
  StageFrames& frames() const { return *m_Frames; }

  // ---- Who is there

  // Grapple lines. The scene owns them, but their fighters update them.
  SceneObjs<clsBaseBullet>& GetThornMap() { return m_ThornMap; }
  void RemoveAll();
  // The frames of the bosses' bars, which put themselves in and take themselves out.
  std::vector<Ref<Node>>& GetBossHpStrand() { return m_BossHpStrand; }

  bool IsLoadingOver() const { return m_IsLoadingOver; }
  bool m_IsStartArenaFighting = false;  // the count before a duel is over

  // ---- For the rooms below, which do not know the parts

  Ref<clsBaseSceneObj> GetLockEnemy() const override;
  void SetLockEnemy(clsSceneObj* Enemy) override;
  void UpdateLockEnemy() override;
  void UpdateLockUI(bool isAutomatic) override;
  void UnlockEnemy(bool suspend) override;
  clsSceneObj* GetRemindEnemy() override;
  void SetRemindEnemy(clsSceneObj* Enemy) override;
  void UpdateLockOffset() override;
  bool OffersEnterFovChange() const override { return true; }
  void PlayEnterFovChange() override;
  void ShowHangFrame() override;
  void HideHangFrame() override;
  bool IsPause() const override { return loop.IsPause(); }
  void ChangeUpdateRateOfFree(const AnimEvent& cue) override;
  void OnFetterSkill(clsSceneObj& caster, clsSceneObj& partner) override;
  void RebornPlayer(const Value& Uid, bool IsCostGold) override;
  void ResumeAllAi() override { ai.ResumeAllAi(); }

  // It begins when the hero stands or walks.
  void WantGhostView(bool on) { m_WantsGhostView = on; }
  bool WantsGhostView() const { return m_WantsGhostView; }

  SAVE_VAR(int, StageId)  // from the stage's entry on

 private:
  friend class BattleHud;  // which builds the base's m_BaseUI
  friend class FrameLoop;  // which decides who is free in slow motion

  void Step();  // one frame
  bool IsStepping() const { return m_IsStepping; }
  void StepWorld();
  void OnStageStart();
  void ArenaCountDown();
  void ChangeWeapon();

  const std::unique_ptr<LockOn> m_LockOn;
  const std::unique_ptr<CameraAni> m_CameraAni;
  const std::unique_ptr<BattleHud> m_Hud;
  const std::unique_ptr<StageFrames> m_Frames;
  SceneObjs<clsBaseBullet> m_ThornMap;
  std::vector<Ref<Node>> m_BossHpStrand;
  bool m_IsLoadingOver = false;
  bool m_IsStepping = false;
  bool m_WantsGhostView = false;
};

// The current scene if it is the battle, or none.
clsCombatScene* CurBattle();
// The scene of an object if it is the battle, or none. It costs no search.
clsCombatScene* BattleOf(const clsSceneObj& object);
