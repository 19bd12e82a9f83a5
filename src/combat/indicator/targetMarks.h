#pragma once

#include "world/component/baseComp.h"
#include "world/overhead/widgets.h"

// The reticle that closes in on the enemy that the hero has locked on to.
class clsLockComp : public Comp<CompType::LockComp> {
 public:
  explicit clsLockComp(clsSceneObj& owner);

  // Released and locked again within one frame, it goes on as it was.
  void ShowLock(bool isLocked);

  void OnUpdate() override;
  void OnDestroy() override;

 private:
  Ref<Sprite> m_LockIcon;
  bool m_LockFlag = false;
  int m_ReleaseFrame = -1;
};

// Marks the monster that the hero's attacks aim at: a frame around its bar, a flash on its body.
class clsRemindComp : public Comp<CompType::RemindComp> {
 public:
  explicit clsRemindComp(clsSceneObj& owner);

  void ShowRemind(bool isShown);
  void DoFollowNode();  // anew: the frame shows only with the health bar

  void OnModelChange() override { DoFollowNode(); }
  void OnDestroy() override;

 private:
  Ref<Node> m_RemindPanel;
  Ref<Flash> m_LockIcon;
  Name m_LockName;
  bool m_RemindValue = false;
};
