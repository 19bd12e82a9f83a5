#include "app/stateLine.h"

#include "base/client.h"
#include "core/text.h"
#include "record/services.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneKinds.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"

std::string StateLine() {
  const Value none = "none";
  const Ref<clsCoreScene> scene = sceneMgr().GetCurScene();
  const Name view = uiMgr().GetCurUiName();
  const StageService& stages = Client::Current().Get<StageService>();
  const int stage = stages.RunningStageId();
  const std::optional<bool> isWon = stages.IsLastStageWon();
  const clsBase3DScene* const place = Cur3DScene();
  const bool hasHero = place && place->GetHero();
  const std::string story = drama().GetCurDramaName();
  const std::string state =
      text::Format("scene=%s view=%s stage=%s result=%s hp=%s",
                   {scene ? Value(scene->GetKind().key) : none, view.Empty() ? none : Value(view),
                    stage ? Value(stage) : none, isWon ? Value(*isWon ? "won" : "lost") : none,
                    hasHero ? Value(place->GetHero()->GetHp()) : none});
  return story.empty() ? state : state + " drama=" + story;
}
