#include "screen/widget/finger.h"

#include "host/gui/actions.h"
#include "host/gui/sprites.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr double kNear = 26, kFar = 38;

void Beckon(const Ref<Node>& finger) {
  constexpr double kSeconds = 0.4;
  finger->RunAction(action::Sequence({action::MoveTo(kSeconds, kNear, kNear),
                                      action::MoveTo(kSeconds, kFar, kFar),
                                      action::Call([finger] { Beckon(finger); })}));
}

}  // namespace

void AddFinger(Node& mark) {
  const Hold<Sprite> finger = resMgr().CreateSprite("通用新_新手指引手指");
  finger->SetPosition(kFar, kFar);
  mark.AddChild(finger);
  Beckon(Ref<Node>(finger));
}
