#pragma once

#include "host/scene/sceneNode.h"
#include "screen/widget/comp2D.h"

// What this room asks of rooms above it, one service for each neighbour. By itself a service does
// nothing; the neighbour installs its own with Client::Provide.

// The cut-scene player.
class DramaService : public Module {
 public:
  virtual bool IsPlaying() const { return false; }
  virtual void WaitDrama() {}      // what starts from now on waits
  virtual void RePlayerDrama() {}  // plays what was asked for while a scene was loading
  virtual void CleanUp() {}        // ends a playing one
  // Whom the camera follows, unless a cut-scene has it.
  virtual void SetFollowNode(const Ref<SceneNode>& node);
};

// The tutorial.
class GuideService : public Module {
 public:
  virtual void ResetAllGuides() {}
};

// The marks on buttons that lead to something new.
class RedDotService : public Module {
 public:
  virtual void SwitchMgr(bool /*isCity*/) {}
  virtual void OnCreateUI(Name /*layout*/, clsComp2D& /*view*/) {}
  virtual void OnDestroyUI(Name /*layout*/) {}
};

// The buttons that quests add to a scene. ClearData takes them away.
class ExBtnService : public Module {
 public:
  virtual void CheckTaskBtn() {}
};

class ActivityService : public Module {
 public:
  virtual void LoginPushHandle() {}  // shows what a player is to see once after login
};

// Statistics of the client.
class StatService : public Module {
 public:
  virtual void ClearFpsInfo() {}
  virtual void CountFpsInfo() {}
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
RedDotService& RedDotMgr();
ExBtnService& exbtnMgr();
ActivityService& activity();
StatService& StatMgr();
SceneVM& sceneVM();
