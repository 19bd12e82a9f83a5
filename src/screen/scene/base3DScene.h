#pragma once

#include <map>
#include <optional>
#include <unordered_map>
#include <vector>

#include "host/gui/sprites.h"
#include "host/scene/effect.h"
#include "host/scene/forceField.h"
#include "screen/scene/coreScene.h"
#include "screen/scene/sceneObj.h"
#include "screen/scene/sceneObjs.h"

class clsBaseTouchMgr;
class clsComp2DJoystick;
class clsComp2DPromptMgr;
class clsCompBaseUI;

// Base of the scenes that play in a 3-D world: the main city, the battle and the others. It builds
// the world of a scene id, owns the fighters in it and updates them 30 times a second, and leads
// the camera.
class clsBase3DScene : public clsCoreScene {
  GAME_CLASS(clsBase3DScene, clsCoreScene)
  GAME_EVENT(ObjBlock)            // a walk block pushed the hero back at {X, Z}
  GAME_EVENT(CameraSrcArgOffset)  // {x, y, z}
  GAME_EVENT(DRAMA_EVENT)         // an animation has reached the cue of this name
  // Uid, pid, buff id, count, life, and for a gauge its value and maximum.
  GAME_EVENT(BUFF_VIEW_EVENT_HEAD)

 public:
  clsBase3DScene();
  ~clsBase3DScene() override;

  using clsCoreScene::OnCreate;
  void OnCreate(const Args& params) override;
  void OnShow(const Args& params) override;  // scene id, x, y, 1 for local play
  void OnHide() override;                    // EventMgr() raises "SCENE_HIDE" before anything goes
  void OnDestroy() override;
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override;

  // The row of the scene table that holds for a scene id, with its id: stages may have one of their
  // own for the hero's job.
  struct SceneRow {
    Value id;
    Value row;
  };
  SceneRow GetSpecialScene(const Value& SceneId) const;

  // ---- Who is there

  using FighterMap = SceneObjs<clsBaseSceneObj>;
  FighterMap& GetFighterMap() { return m_FighterMap; }
  FighterMap& GetOtherObjMap() { return m_OtherObjMap; }  // drops and pickups
  Ref<clsBaseSceneObj> GetSceneObjByUid(const Value& Uid) const { return m_FighterMap.Find(Uid); }
  Ref<clsBaseSceneObj> GetMonsterByAlias(const Value& Alias);
  const Ref<clsBaseSceneObj>& GetHero() const { return m_Hero; }
  virtual Ref<clsBaseSceneObj> GetLockEnemy() const { return {}; }

  void AddSceneObj(const Ref<clsCoreObj>& UserData);  // a player in the city, from the record
  virtual void BindSceneObj(const Value& Uid);        // makes a fighter of the map the hero
  void DelSceneObjByUid(const Value& Uid) { m_FighterMap.DestroyByUid(Uid); }
  // All but the hero, or but the triggers that the server does not know.
  void CleanUpFigherMap(bool NoHero = false, bool NoLocalObj = false);
  PoolMap<ObjUid, ObjUid> endsWith;  // who with which owner, though he may have yet to come

  // ---- The frame

  void StartUpdate(bool StartFlag);
  virtual void OnUpdate();
  int GetTotalFrame() const { return m_TotalFrame; }  // updates since the scene was created

  // Reports of this frame to the game server: message -> list of records for "s_sub_hp", else lists
  // of fields by whom they are about.
  NameMap<Table>& GetSendPtoList() { return m_SendPtoList; }
  SceneObjs<clsBaseBullet>& GetBulletMap() { return m_BulletMap; }

  // ---- The world

  const Hold<ForceField>& GetForceField() const { return m_ForceField; }
  // Sets the walk blocks of a rectangle, or turns them over if Invert is 1, until the scene hides.
  void SetSceneBlock(double TopX, double TopZ, double BottomX, double BottomZ, int Block,
                     int Invert);
  void InitWorldItems(const Value& SceneId);
  void CleanUpWorldItems();
  void StopStageBgMusic();
  const Value& GetSceneCfg() const { return m_SceneCfg; }  // the row that holds
  struct PerfectPoint {
    double x, z, face;
  };
  const std::optional<PerfectPoint>& GetPerfectPoint() const { return m_PerfectPoint; }

  // ---- Touches

  Ref<clsBaseTouchMgr> GetTouchMgr() const;  // while the scene is shown
  Ref<clsComp2DJoystick> GetJoystick() const;
  void CancelCurTouch() override;
  bool IsEnableTouch() const override;
  void CheckShowGM(double X, double Y);  // three taps at a certain place open the developer view

  // ---- The camera. It circles the hero at a distance, a height and an angle.

  using Maybe = std::optional<double>;
  void SetCamera(Maybe Distance, Maybe Height, Maybe Radian);
  // From the hero to the camera.
  const Vec3& GetCameraSrcArgOffset() const { return m_CameraSrcArgOffset; }
  void SetCameraSrcArgOffset(const Vec3& Offset);
  // Between the free camera, which the player turns, and the fixed one. Only in battle.
  void SetCameraFree(bool IsFree, bool Force = false);

  void ResetHeroCamera();  // back behind the hero
  void LookAhead();        // the same for the player, who can do so where slides turn the camera
  void CancelResetHeroCamera() { RemoveTimer("ResetHeroCamera"_n); }
  // Turns towards the hero's facing: once, or one step a frame until DoCount. A step is smaller for
  // small and large turns if NeedRadPercent is set, and grows with FixCount.
  void AdjustHeroCamera(double StepRad, bool NeedRadPercent = false, Maybe FixCount = {},
                        int DoCount = 0, Maybe MaxRad = {});
  virtual void UpdateLockOffset() {}

  // What a stage or a kind of scene may set. What a stage has set ends with the next showing.
  struct CameraArgs {
    double distance;
    double height;
  };
  bool m_IsCameraFree = true;
  bool m_IsCameraFixed = false;  // slides do not move it
  bool m_StageCamera = false;    // the stage has placed it
  double m_CameraMeleeDistance = 0, m_CameraRangeDistance = 0;
  double m_CameraDefaultHeight = 0, m_CameraDefaultFov = 0;
  Maybe m_CameraDefaultRadian;
  CameraArgs m_Camera2DArgs{}, m_Camera3DArgs{};  // of the fixed and of the free camera
  double m_CurPercent = 1;                        // factor of the default distances and heights
  Value m_CameraEffId;                            // played around the hero

  // ---- The ghost view: fighters shine through walls, parts of bosses in the colour of their
  // health

  void OnChangeGhostView() { m_IsGhostView ? DisableGhostView() : EnableGhostView(); }
  void EnableGhostView();
  void DisableGhostView();
  bool IsInGhostView() const { return m_IsGhostView; }
  void CheckBossPart();
  void ChangeBossWeak();

  // Where health bars, marks and name plates hang, each above the one before.
  Ref<Node> m_HpStrandNode, m_OtherStrandNode, m_OwerStrandNode;

  SAVE_VAR(Value, SceneUid)  // the server's, while shown
  SAVE_VAR(bool, IsBodyBlock)
  SAVE_VAR(bool, ShowDebugBox)
  SAVE_VAR(double, CameraDistance)
  SAVE_VAR(double, CameraHeight)
  SAVE_VAR(double, CameraRadian)

 protected:
  // The steps of OnUpdate in their order, for a scene that has more in between. A fault in one
  // object or report stops neither the others nor the next step.
  void CountFrame();  // and clears the caches now and then
  void UpdateTouches();
  void UpdateFighters();
  void FlushSendPtoList();  // nothing in local play
  void UpdateBullets();     // ends a frame that is free for everybody
  void UpdateOtherObjs();
  void UpdateGhostView();

  // Slow motion that spares some: all others move only in frames that are free for everybody.
  bool m_ChangeUpdateFlag = false;
  bool m_AllFreeFlag = false;
  std::vector<Value> m_UpdateFreeUids;

  std::unique_ptr<clsCompBaseUI> m_BaseUI;  // the scene's own HUD

 private:
  struct Blink {
    int counter = 0;
    int step = 1;
  };

  // Showing and hiding, step by step.
  void AddStrandNodes();
  void ReadPerfectPoint(const Value& SceneId);
  void LoadWorld(const Value& SceneId);
  void StartStageBgMusic();
  void ApplyTerrain();
  void AddControls();
  void RemoveControls();
  void RestoreBlocks();

  bool MovesFreely(const Value& Uid) const;  // now, in spite of slow motion

  void ResetCameraArgs();
  void OnSlide(const Args& points);
  void SwitchGhostView(bool on);

  FighterMap m_FighterMap, m_OtherObjMap;
  SceneObjs<clsBaseBullet> m_BulletMap;
  NameMap<Table> m_SendPtoList;
  Ref<clsBaseSceneObj> m_Hero;
  int m_TotalFrame = 0;

  Vec3 m_CameraSrcArgOffset;

  Value m_SceneCfg;
  std::optional<PerfectPoint> m_PerfectPoint;
  Hold<ForceField> m_ForceField;
  std::map<std::pair<int, int>, int> m_OrgBlockInfo;  // cell -> block before the first change
  std::vector<Ref<Effect>> m_WorldEffectItems;

  std::unique_ptr<clsComp2DJoystick> m_Joystick;
  std::unique_ptr<clsBaseTouchMgr> m_TouchMgr;
  std::unique_ptr<clsComp2DPromptMgr> m_Prompt;
  int m_GMCount = 0;

  bool m_IsGhostView = false;
  Ref<Flash> m_GhostFlash;
  std::unordered_map<Value, NameMap<Blink>> m_GhostBossWeakParts;  // by boss and mesh element
};

// The current scene if it has a fighter map, and the object of a uid in it; or none.
clsBase3DScene* Cur3DScene();
Ref<clsBaseSceneObj> FindSceneObj(const Value& Uid);
