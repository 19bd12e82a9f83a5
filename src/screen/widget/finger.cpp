#include "screen/widget/finger.h"

#include "host/gui/actions.h"
#include "host/gui/sprites.h"
#include "screen/widget/resMgr.h"

void AddFinger(Node& mark) {
  constexpr double kNear = 26, kFar = 38, kSeconds = 0.4;
  const Hold<Sprite> finger = resMgr().CreateSprite("通用新_新手指引手指");
  finger->SetPosition(kFar, kFar);
  mark.AddChild(finger);
  finger->RunAction(action::Sequence({action::MoveTo(kSeconds, kNear, kNear),
                                      action::MoveTo(kSeconds, kFar, kFar)}),
                    true);
}
