#pragma once

#include <memory>

#include "base/module.h"
#include "core/value.h"
#include "host/scene/sceneNode.h"

class clsBaseSceneObj;
class clsBaseTouchMgr;

// What scenes ask of rooms above this one, one service for each neighbour. By itself a service does
// as little as a scene can live with; the neighbour installs its own with Client::Provide.

// The cut-scene player.
class DramaService : public Module {
 public:
  virtual bool IsPlaying() const { return false; }
  virtual void WaitDrama() {}      // what starts from now on waits
  virtual void RePlayerDrama() {}  // plays what was asked for while a scene was loading
  virtual void CleanUp() {}        // ends a playing one
  // Whom the camera follows, unless a cut-scene has it.
  virtual void SetFollowNode(const Ref<SceneNode>& Node);
};

// The tutorial.
class GuideService : public Module {
 public:
  virtual void ResetAllGuides() {}
};

// The buttons that quests add to a scene. ClearData takes them away.
class ExBtnService : public Module {
 public:
  virtual void CheckTaskBtn() {}
};

// The frame rate, as the operator wants to know it.
class StatService : public Module {
 public:
  virtual void ClearFpsInfo() {}
  virtual void CountFpsInfo() {}
};

// The classes of fighters and of the touch input.
class SceneObjFactory : public Module {
 public:
  virtual std::unique_ptr<clsBaseSceneObj> NewPlayer();
  // None until the shape version has arrived from the server.
  virtual Value GetDynShapeId(const Value& /*ShapeVer*/) { return {}; }
  virtual std::unique_ptr<clsBaseTouchMgr> NewTouchMgr();
};

// The local simulation of the game server. Until there is one, a scene in local play gets a hero
// who can walk about.
class SceneVM : public Module {
 public:
  virtual void SetLocalMode(bool on) { m_LocalMode = on; }
  virtual void EnterScene(const Value& SceneId);
  virtual void LeaveScene() {}

 private:
  bool m_LocalMode = false;
};

DramaService& drama();
GuideService& guide();
ExBtnService& exbtnMgr();
StatService& StatMgr();
SceneObjFactory& sceneObjFactory();
SceneVM& sceneVM();
