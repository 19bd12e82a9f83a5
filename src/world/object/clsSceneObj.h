#pragma once

#include "base/keyedTimers.h"
#include "screen/scene/sceneObj.h"
#include "world/action/actionLimit.h"
#include "world/action/reactions.h"
#include "world/camera/aniCamera.h"
#include "world/camera/bindCamera.h"
#include "world/camera/cameraEffects.h"
#include "world/component/baseComp.h"
#include "world/component/walkOrder.h"
#include "world/model/attachments.h"
#include "world/model/materialLooks.h"
#include "world/model/objBody.h"
#include "world/model/objEffects.h"
#include "world/model/objSockets.h"
#include "world/object/animEvent.h"
#include "world/object/animProgress.h"
#include "world/object/immunity.h"
#include "world/object/motion.h"
#include "world/object/objHooks.h"
#include "world/object/objSounds.h"
#include "world/object/targets.h"
#include "world/object/windUp.h"

class BattleHooks;
class clsActionComp;
class clsBase3DScene;
class HpBar;

enum class ObjKind : std::uint8_t {
  Plain,
  Player,
  ArenaPlayer,
  Monster,
  Mercenary,
  Shadow,
  Npc,
  Trigger,
  Item,
  Drop,
  kCount
};

// How a step is checked, besides against the wall that it would end in.
struct StepCheck {
  bool CheckPath = false;       // against walls on its way
  bool CheckCollision = false;  // the hero's, against the bodies of others
  bool NoCollisionFix = false;  // but not those that it already stands in
};

// Everything that stands in a 3-D scene: a model at a place, with a state machine and components.
// Each concern with state of its own is a part, and is spoken to directly:
//
//   object.immunity.OnNoHurt();   object.turning.FaceTo(enemy);   object.progress.InBackwave()
//
// It may be destroyed in any of its own callbacks. It then reads as gone through every Ref, takes
// no more orders, and is freed at the end of the frame.
class clsSceneObj : public clsBaseSceneObj, public ObjHooks {
  GAME_CLASS(clsSceneObj, clsBaseSceneObj)

 public:
  explicit clsSceneObj(ObjKind kind = ObjKind::Plain);
  ~clsSceneObj() override;

  // ---- Life: created, given its scene, entered into the world, updated, destroyed

  void OnCreate(const Value& Oci) override;  // sorts the components that are there by then
  void SetCurScene(const Value& scene);
  void EnterWorld(double X, double Y) override;
  virtual void LeaveWorld();  // and its scene
  void OnUpdate() override;
  void OnUpdateUI() override;
  void OnDestroy() override;  // a subclass calls the base last

  ObjKind GetObjKind() const { return m_Kind; }
  ObjUid GetObjUid() const { return ToObjUid(GetUid()); }
  bool IsHero() const;      // the bound one
  bool HasHeroUid() const;  // true before it is bound, too
  bool IsRanged() const { return GetWeaponType() == "远程"_n; }
  bool IsDead() const { return reactions.m_IsDead; }
  bool IsDestroyed() const { return m_IsDestroyed; }
  bool IsInWorld() const { return m_3DWorld.Alive(); }
  bool IsRunHere() const;  // its combat: in local play, or by SyncCombatCheck
  clsBase3DScene* GetCurScene() const { return m_CurScene; }  // or none
  BattleHooks* GetBattle() const { return m_Battle; }         // that scene, if it is a battle
  int GetObjFrame() const { return m_CurFrame; }              // updates since its creation
  int GetSceneFrame() const;                                  // 0 without a scene

  // These stand while the battle rests.
  void CreateTimer(const Value& Key, double Seconds, bool Loop, Closure<void()> Func);
  void RemoveTimer(const Value& Key) { m_AllTimer.Remove(Key); }
  bool HasTimer(const Value& Key) const { return m_AllTimer.Has(Key); }
  void ClearAllTimer() { m_AllTimer.ClearAll(); }

  // ---- Components

  template <class T, class... Arguments>
  T& AddCompObj(Arguments&&... arguments) {
    return static_cast<T&>(comps.Add(std::make_unique<T>(std::forward<Arguments>(arguments)...)));
  }
  template <class T>
  T* GetCompObj() const {  // or none
    return static_cast<T*>(comps.Get(T::kCompType));
  }
  clsActionComp& GetActionComp() const;  // every object has it
  HpBar* GetHpBar() const;               // or none
  HpBar* GetBossHpBar() const;

  // ---- Model and animation

  // Shape 0 keeps the body and changes only what it wears.
  virtual void RefreshModelShow(int ShapeId, const AttachList& Attach, const Rebuild& how = {});
  Ref<Model> GetEntity() const final { return body.Get(); }
  virtual void SetVisible(bool bShow);
  virtual bool IsVisible() const { return true; }
  Ref<Effect> PlayEffect(int EffectId, EffectPlay how = {}) {
    return effects.PlayEffect(EffectId, std::move(how));
  }

  // Binds the cues of a model that has just been built. A subclass calls the base, then adds or
  // replaces its own with BindModelEvent.
  virtual void RegisterModelEvent();
  void BindModelEvent(Name cue, Closure<void(const AnimEvent&)> handler);

  // The animation has ended or is left. It acts once for each: a subclass that extends it asks
  // IsActionComplete before it calls the base.
  virtual void ActionComplete();
  void ActionError();
  bool IsActionComplete() const { return progress.IsActionComplete(); }

  // "hideothers" hides the hero's camp until the skill ends, when the caster shows it again.
  void HideOthers();
  void ShowOthers();

  // ---- Place. The object looks along its yaw + pi.

  const Vec3& GetPosition() const { return m_Position; }
  const Vec3& GetPrePosition() const { return m_PrePosition; }  // when this frame began
  const Vec3& GetBornPos() const { return m_BornPos; }          // where it entered the world
  // OnGround: a new x or z brings the height of the ground there. IsSync: the server is told.
  void SetPosition(const Vec3& position, bool OnGround = true, bool IsSync = false);
  Vec3 FixPosition(const Vec3& to, StepCheck check = {});  // where a step from here really ends
  Vec3 PushedOut(const Vec3& to, bool NoCollisionFix = false) const;  // of the bodies of others
  double UpdateLandY(double X, double Z);      // the height of the ground there
  double GetLandY() const { return m_LandY; }  // the last one asked for
  bool IsInAir() const { return m_Position.y > m_LandY + 0.5; }

  const Vec3& GetRotation() const { return m_Rotation; }
  double GetRotationY() const final { return m_Rotation.y; }
  void SetRotation(Vec3 rotation);
  void SetRotationY(double radian) final { SetRotation({m_Rotation.x, radian, m_Rotation.z}); }
  void RotateTo(double direction) { turning.RotateTo(direction); }

  // These do nothing without a move component.
  void MoveToPos(const Vec3& target, WalkOrder order = {});
  void CancelMoveTo();
  bool IsMove() const;
  bool IsWalking() const;  // along a path

  virtual void SetSpeed(const Velocity& speed, bool /*IsNotSync*/ = false) {
    motion.m_Speed = speed;
  }
  void ClearSpeed() { motion.m_Speed.reset(); }
  const std::optional<Velocity>& GetSpeed() const { return motion.m_Speed; }

  // ---- State and commands. The action component has the rest.

  ActState GetState() const { return m_CurState; }
  bool IsIdle() const { return TraitsOf(m_CurState).isIdle; }  // also while it walks or runs
  bool IsCanAddState(ActState State) const;  // the limits of the present state allow it
  void CallState(ActState State, bool ForceReflesh = false, StateCallback CallBack = {});
  Name GetCurState() const final { return StateName(m_CurState); }
  void CallState(Name State, bool ForceReflesh = false) final;
  void ClearNextState() { m_NextState.reset(); }
  Name GetFightState() const;  // "倒地", "空中" or "近战"

  // The direction in which the joystick sends it, while it is held.
  const std::optional<double>& GetMoveCmd() const { return m_MoveCmd; }
  void SetMoveCmd(std::optional<double> Direction) { m_MoveCmd = Direction; }
  // Obeyed when the state ends, or cuts its recovery.
  const std::optional<Name>& GetNextCmd() const { return m_NextCmd; }
  void SetNextCmd(std::optional<Name> Cmd) { m_NextCmd = Cmd; }

  // Frames that are left; 0 = none.
  int GetHitStop() const { return FramesUntil(reactions.m_HitStop); }
  int GetStiff() const { return FramesUntil(reactions.m_Stiff); }

  std::optional<ActState> m_NextState;  // entered when this one ends, before any command
  bool m_IsFetterSkill = false;         // it casts together with a partner
  bool m_IsStartChangeWeapon = false;
  bool m_IsFinalCamera = false;  // its pose is held for the last shot of a stage
  int OldBulletCDTime = 0;       // frames; counts down by itself

  // ---- As the hero

  void OnBindUser() override { cameraEffects.CheckSceneCameraEffect(); }
  bool IsInAniCamera() const final { return cameraBlend.IsRunning(); }
  void OnCameraSlide() final;
  void ChangeCameraDistance(double Percent, std::optional<int> frames = {}) final;
  void ChangeCameraHeight(double Height, std::optional<int> frames = {}) final;
  void ChangeCameraFov(double StFov, double TgFov, std::optional<int> frames = {}) final;

  // ---- Parts

  Components comps;
  clsActionLimit limit{*this};
  ObjBody body{*this};
  ObjSockets sockets{*this};
  Attachments attachments{*this};
  ObjEffects effects{*this};
  MaterialLooks looks{*this};
  ObjSounds sounds{*this};
  AnimProgress progress{*this};
  Immunity immunity{*this};
  Reactions reactions;
  WindUp windUp{*this};
  Motion motion;
  Turning turning{*this};
  Burrow burrow{*this};
  Targets targets{*this};
  CameraBlend cameraBlend{*this};
  AniCamera aniCamera{*this};
  BindCamera bindCamera{*this};
  CameraEffects cameraEffects{*this};

  SAVE_VAR(int, Camp)
  SAVE_VAR(ObjUid, Owner)  // who has summoned it, or whose companion it is
  SAVE_VAR(int, ShapeId)
  SAVE_VAR(int, ShapeVer)
  SAVE_VAR(Value, Attach)  // the attach list last worn
  SAVE_VAR(Name, StartAnim)
  SAVE_VAR(double, Radius)       // of its body, from the description file
  SAVE_VAR(double, CurSpeed)     // units a frame
  SAVE_VAR(double, RotateSpeed)  // radians a frame; the creation record gives degrees
  SAVE_VAR(double, NAtkSpeed)
  SAVE_VAR(bool, BodyBlock)  // others cannot walk through it
  SAVE_VAR(bool, NoHurt)
  SAVE_VAR(bool, NoHitAct)
  SAVE_VAR(bool, DefaultNoHitAct)  // what NoHitAct falls back to without a hold
  SAVE_VAR(Value, FightStatus)
  GAME_SETTER(CurScene)

 private:
  friend class clsActionComp;  // which alone changes the state

  int FramesUntil(int frame) const { return frame == 0 ? 0 : std::max(frame - GetSceneFrame(), 0); }
  void WarnIfBuried(const Vec3& position) const;
  void ReportPosition(bool IsSync);

  const ObjKind m_Kind;
  ActState m_CurState = ActState::Idle;
  bool m_IsDestroyed = false;
  int m_CurFrame = 0;
  clsBase3DScene* m_CurScene = nullptr;  // scenes live as long as the client
  BattleHooks* m_Battle = nullptr;
  Ref<SceneNode> m_3DWorld;
  KeyedTimers m_AllTimer;

  Vec3 m_Position, m_PrePosition, m_BornPos, m_Rotation;
  double m_LandY = 0;

  std::optional<double> m_MoveCmd;
  std::optional<Name> m_NextCmd;
  std::vector<Ref<clsSceneObj>> m_HiddenOthers;
};

// Of the current scene, or none.
clsSceneObj* FindObj(ObjUid uid);
clsSceneObj* BoundHero();
clsSceneObj* GetNpcById(int Id);  // the first of that row
clsSceneObj* GetMonsterById(int Id);
// None for what is no scene object of this room.
inline clsSceneObj* AsSceneObj(clsBaseSceneObj* object) {
  return dynamic_cast<clsSceneObj*>(object);
}
