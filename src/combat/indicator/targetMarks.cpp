/*
 * Draws the two marks on an enemy. The reticle is moved and resized by its own OnUpdate, which
 * runs from the lock until the fade after the release has ended. The marker has no update: it
 * hands its panels the nodes to follow, and DoFollowNode has to run again when the model or the
 * state of the health bar changes.
 */
#include "combat/indicator/targetMarks.h"

#include <algorithm>

#include "base/const.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/hpStrandComp.h"

namespace {

constexpr double kReticleOpen = 450, kReticleClosed = 200, kReticleStep = 40;

const struct {
  Name bar, frame;
  Size size;
} kRemindFrames[] = {{"怪物_小血条", "战斗_锁定2", {90, 29}},
                     {"怪物_中血条", "战斗_锁定2", {136, 29}},
                     {"怪物_大血条", "战斗_锁定1", {182, 39}}};

}  // namespace

// ---- The reticle

clsLockComp::clsLockComp(clsSceneObj& owner) : Comp(owner) {
  m_LockIcon =
      overhead::AddBoard(overhead::Container(), "战斗锁定"_n, {kReticleOpen, kReticleOpen});
  m_LockIcon->SetAlpha(0);
  m_LockIcon->SetVisible(false);
  m_Stop = true;
}

void clsLockComp::OnDestroy() {
  overhead::Remove(m_LockIcon);
  clsBaseComp::OnDestroy();
}

void clsLockComp::ShowLock(bool isLocked) {
  constexpr double kFade = 5 * Const::FPS_TIME;
  if (std::exchange(m_LockFlag, isLocked) == isLocked) return;
  // Also cancels the call at the end of a running fade, which would otherwise hide and stop a
  // reticle that has just been locked again.
  m_LockIcon->StopActions();
  if (!isLocked) {
    m_ReleaseFrame = m_CtrlObj.GetSceneFrame();
    const auto rest = [this] {
      m_LockIcon->SetVisible(false);
      m_Stop = true;
    };
    // m_Stop stays false during the fade, so OnUpdate goes on widening the reticle until `rest`
    // ends it.
    return m_LockIcon->RunAction(
        action::Sequence({action::FadeTo(kFade, 0), action::Call(IfAlive(this, rest))}));
  }
  m_Stop = false;
  // After a release in this same frame, size and alpha are kept and the reticle does not jump
  // open.
  if (m_ReleaseFrame != m_CtrlObj.GetSceneFrame()) {
    m_LockIcon->SetSize(kReticleOpen, kReticleOpen);
    m_LockIcon->SetAlpha(0);
    // Places it before it starts to show, and takes the first step: 450 becomes 410, and six more
    // updates bring it to 200.
    OnUpdate();
  }
  m_LockIcon->RunAction(action::FadeTo(kFade, 255));
}

void clsLockComp::OnUpdate() {
  const Vec3 seen = m_CtrlObj.sockets.GetCenterScenePos();
  m_LockIcon->SetVisible(seen.z >= 0);
  // Behind the camera the size stands still as well.
  if (seen.z < 0) return;
  m_LockIcon->SetPosition(seen.x, seen.y);
  const double side =
      std::clamp(m_LockIcon->GetSize().w + (m_LockFlag ? -kReticleStep : kReticleStep),
                 kReticleClosed, kReticleOpen);
  m_LockIcon->SetSize(side, side);
}

// ---- The marker

clsRemindComp::clsRemindComp(clsSceneObj& owner) : Comp(owner) {
  constexpr int kBodyFlash = 30113;
  m_Stop = true;
  m_RemindPanel = overhead::AddPanel(overhead::Container());
  const Name own = owner.GetByName("HpStrandName"_n).AsName();
  for (const auto& [bar, frame, size] : kRemindFrames) {
    // The frame that fits the owner's kind of bar; with no match the panel stays empty.
    if (bar == own) overhead::AddBoard(m_RemindPanel, frame, size);
  }

  // What follows a node has its scale set for it: the flash has a panel of its own to be smaller
  // in.
  const auto [flash, clip] = resMgr().CreateGuiFlash(kBodyFlash);
  flash->SetScale(0.5);
  overhead::AddPanel(overhead::Container())->AddChild(flash);
  m_LockIcon = flash;
  m_LockName = clip;
  DoFollowNode();
}

void clsRemindComp::OnDestroy() {
  m_LockIcon->Stop();
  // The flash's panel is kept in no member, so it is reached through the flash.
  overhead::Remove(m_LockIcon->GetParent());
  overhead::Remove(m_RemindPanel);
  clsBaseComp::OnDestroy();
}

void clsRemindComp::ShowRemind(bool isShown) {
  // Plays only on the change to shown, so a repeated call does not start the loop over.
  if (isShown && !m_RemindValue) m_LockIcon->Play(m_LockName, true);
  if (!isShown) m_LockIcon->Stop();
  m_RemindValue = isShown;
  DoFollowNode();
}

void clsRemindComp::DoFollowNode() {
  const ObjSockets& sockets = m_CtrlObj.sockets;
  const auto* const bar = m_CtrlObj.GetCompObj<clsHpStrandComp>();
  const bool isFramed = m_RemindValue && bar && bar->IsShow();
  // Without the mark, both panels are given no node. The flash needs the mark alone, the frame
  // also a health bar that is showing.
  overhead::Follow(m_LockIcon->GetParent(), m_RemindValue ? sockets.GetCenterNode() : nullptr, 0);
  overhead::Follow(m_RemindPanel, isFramed ? sockets.GetBloodNode() : nullptr, 10,
                   overhead::BarShrink());
}
