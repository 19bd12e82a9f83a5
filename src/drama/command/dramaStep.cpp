#include "drama/command/dramaStep.h"

#include "base/client.h"
#include "drama/dramaPlayer.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"

void DramaStep::Describe(RuleBook<DramaStep>& book) {
  AddFlowCommands(book);
  AddTalkCommands(book);
  AddActorCommands(book);
  AddWorldCommands(book);
  AddScreenCommands(book);
  AddSoundCommands(book);
  AddCameraCommands(book);
  AddControlCommands(book);
  AddLockCommands(book);
}

DramaStep::DramaStep(DramaPlayer& player, bool isAwaited, bool isSkipped)
    : isAwaited(isAwaited),
      isSkipped(isSkipped),
      done(IfAlive(this, [this] { this->player.Leave(*this); })),
      player(player) {}

void DramaStep::OnDestroy() {
  CutRefs();
  m_IsLeft = true;
  for (const int timer : m_Timers) host().time.Remove(timer);
  while (!m_Undo.empty()) {
    const Closure<void()> undo = std::move(m_Undo.back());
    m_Undo.pop_back();
    Guarded(undo);
  }
}

void DramaStep::After(double seconds, Closure<void()> func) {
  if (!m_IsLeft) m_Timers.push_back(host().time.Call(seconds, false, std::move(func)));
}

void DramaStep::Every(double seconds, Closure<void()> func) {
  if (!m_IsLeft) m_Timers.push_back(host().time.Call(seconds, true, std::move(func)));
}

void DramaStep::UndoWhenLeft(Closure<void()> undo) {
  m_IsLeft ? undo() : m_Undo.push_back(std::move(undo));
}

void DramaStep::AddView(std::unique_ptr<clsComp2D> view) {
  sceneMgr().AddView(*view, "DRAMA"_n);
  UndoWhenLeft([view = std::move(view)]() mutable { Destroy(view); });
}

clsCompBaseUI& DramaStep::ShowView(const std::string& layout) {
  auto view = std::make_unique<clsCompBaseUI>();
  clsCompBaseUI& shown = *view;
  shown.OnCreate(layout, false, true);
  AddView(std::move(view));
  return shown;
}
