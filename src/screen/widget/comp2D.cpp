/*
 * Binds a widget's life to one node. OnCreate makes it live, and until the node has a parent
 * m_Unjoined is what keeps it; JoinIn passes that duty to the tree and RemoveFromParent takes it
 * back. The forwarded operations go through Ui, which fails on a widget not yet created.
 */
#include "screen/widget/comp2D.h"

#include "base/const.h"
#include "screen/widget/resMgr.h"

// A node that stayed on the screen would call into what is freed.
clsComp2D::~clsComp2D() {
  if (m_Life == Life::Live) m_UiParent->RemoveFromParent();
}

void clsComp2D::OnCreate(const Ref<Node>& UiParent) {
  m_Unjoined = UiParent ? Hold<Node>(UiParent) : resMgr().CreatePanel();
  m_UiParent = m_Unjoined;
  m_Life = Life::Live;
}

void clsComp2D::OnCreate(const Args& /*params*/) { OnCreate(); }

void clsComp2D::OnDestroy() {
  // Set first, so that CreateTimer refuses whatever the steps below might still start.
  m_Life = Life::Destroyed;
  ClearAllTimer();
  m_UiParent->RemoveFromParent();
  m_Unjoined = nullptr;
  clsCoreObj::OnDestroy();
  // Moved out before the call, so it runs once and does not depend on the member while running.
  if (m_DestroyFunc) std::exchange(m_DestroyFunc, nullptr)();
}

Node& clsComp2D::Ui(const char* operation) const {
  if (m_Life == Life::New) Fail(GetType().Str() + ":" + operation + " self.m_UiParent is nil");
  return *m_UiParent;
}

void clsComp2D::JoinIn(const Ref<Node>& UiParent, bool lowest) {
  Ui();
  // The parent takes the node before the hold is dropped; the other way round it could be freed in
  // between.
  UiParent->AddChild(m_UiParent, lowest);
  m_Unjoined = nullptr;
}

void clsComp2D::JoinIn(clsComp2D& parent, bool lowest) {
  Ui();
  parent.AddChild(m_UiParent, lowest);
  m_Unjoined = nullptr;
}

void clsComp2D::RemoveFromParent() {
  Ui();
  // Held before it leaves the parent, which may be all that keeps it.
  m_Unjoined = Hold<Node>(m_UiParent);
  m_UiParent->RemoveFromParent();
}

void clsComp2D::CreateTimer(const Value& Key, double Time, bool Loop, Closure<void()> Func) {
  if (IsDestroyed()) return;  // what it waited for has come too late
  m_AllTimer.Create(Key, Time, Loop, std::move(Func));
}

Ref<Node> clsComp2D::CreateShade() {
  const Hold<Button> shade = resMgr().CreateButton("全透明按钮不缩小无音效版");
  shade->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  shade->SetSize(Const::SCREEN_W, Const::SCREEN_H);
  AddChild(shade);
  return shade;
}
