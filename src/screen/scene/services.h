#pragma once

#include <memory>
#include <string>

#include "base/module.h"
#include "core/closure.h"
#include "core/value.h"
#include "host/scene/sceneNode.h"

class clsBaseSceneObj;
class clsBaseTouchMgr;
class clsComp2D;

// What scenes ask of rooms above this one, one service for each neighbour. By itself a service does
// as little as a scene can live with; the neighbour installs its own with Client::Provide.

// The cut-scene player.
class DramaService : public Module {
 public:
  virtual bool IsPlaying() const { return false; }
  virtual std::string GetCurDramaName() const { return {}; }  // empty = none
  virtual bool AllowsBindCamera() const { return true; }      // an animation may take the camera
  virtual void WaitDrama() {}                                 // what starts from now on waits
  virtual void ResumeDrama(bool /*Now*/ = false) {}           // else with the next timers
  virtual void PlayDrama(const std::string& /*DramaName*/, Closure<void()> /*Callback*/ = {}) {}
  virtual void RePlayerDrama() {}  // plays what was asked for while a scene was loading
  virtual void EndDrama() {}
  virtual void CleanUp() {}  // the scene goes: ends all that play or wait
  // The player has tapped one in the story's town.
  virtual void PlayNextnDramaByNpc(int /*NpcId*/) {}
  virtual void PlayNextnDramaByMonster(int /*MonsterId*/) {}
  // Created, to prepare the story's next step; none if there is no further one.
  virtual std::unique_ptr<clsComp2D> NewArmingReadyPanel();
  // Whom the camera follows, unless a cut-scene has it.
  virtual void SetFollowNode(const Ref<SceneNode>& Node);
  virtual void LookAt(const Vec3& SrcPos, const Vec3& DstPos);  // likewise, while it follows nobody
};

// The tutorial.
class GuideService : public Module {
 public:
  virtual void ResetAllGuides() {}
  virtual void CheckGuide(bool /*reset*/) {}
  virtual void LookAgain() {}  // something has ended that a step may have waited for
  virtual void UpdateGuideData(const Value& /*GuideIds*/, const Value& /*GuideCounts*/) {}
  virtual bool IsDoingBlockGuide() const { return false; }  // a step that lets nobody talk
  virtual bool HasLesson() { return false; }                // one that is about to show
};

// The buttons that quests add to a scene. ClearData takes them away.
class ExBtnService : public Module {
 public:
  virtual void CheckTaskBtn() {}
};

class NpcTalkService : public Module {
 public:
  // The hero walks to where stages begin, and their list opens on that one, or else on the page of
  // that name. By itself it only opens.
  virtual void MoveToStagePoint(int StageId = 0, Name page = {});
  // TaskType is that of the quest which leads there, if only one may be talked about.
  virtual void Talk2Npc(int /*NpcId*/, bool /*IsTapped*/, int /*TaskType*/ = 0) {}
};

// The frame rate and the tutorial's steps, as the operator wants to know them.
class StatService : public Module {
 public:
  virtual void ClearFpsInfo() {}
  virtual void CountFpsInfo() {}
  virtual void SendGuideStep(bool /*Finish*/, int /*GuideId*/, int /*StepId*/,
                             const std::string& /*UiViews*/, const std::string& /*PopViews*/) {}
};

// Who makes and ends the objects of a scene, and knows their looks.
class SceneObjFactory : public Module {
 public:
  virtual std::unique_ptr<clsBaseSceneObj> NewPlayer();
  virtual std::unique_ptr<clsBaseTouchMgr> NewTouchMgr();
  virtual void DelObj(const Value& Uid);

  // None until the shape version has arrived from the server.
  virtual Value GetDynShapeId(const Value& /*ShapeVer*/) { return {}; }
  virtual void UpdateDynShape(const Value& /*ShapeVer*/, const Value& /*ShapeId*/,
                              const Value& /*Attach*/) {}
};

// The local simulation of the game server. Its objects are tables: their full records.
class SceneVM : public Module {
 public:
  virtual void EnterScene(const Value& /*SceneId*/) {}
  virtual void LeaveScene() {}
  virtual void Answer(Name /*request*/, const Args& /*fields*/) {}

  virtual Value AllocSceneObjUid() { return {}; }
  virtual Table CreatePlayerByTypeId(int /*TypeId*/, const Table& Oci) { return Oci; }
  virtual void AddSceneObj(double /*X*/, double /*Y*/, const Table& /*object*/) {}
  virtual void SetReborn() {}  // the hero was revived in the running stage
};

DramaService& drama();
GuideService& guide();
ExBtnService& exbtnMgr();
NpcTalkService& npcTalk();
StatService& StatMgr();
SceneObjFactory& sceneObjFactory();
SceneVM& sceneVM();
