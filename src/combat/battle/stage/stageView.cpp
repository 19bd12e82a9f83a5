#include "combat/battle/stage/stageView.h"

#include <algorithm>

#include "base/eventMgr.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

// Half a row shows at the end of the list, and tells that it goes on.
constexpr double kStageItemHeight = 80;

std::unique_ptr<clsCompBaseUI> NewStageItem(const StageRow& row, int Score) {
  auto item = std::make_unique<clsCompBaseUI>();
  item->OnCreate("stage/stageItem", false, true);
  item->SetSize(470, kStageItemHeight);
  item->SetText("NameLab"_n, row.name);
  item->Fill("LevelLab"_n, {row.Level});
  for (int star = 1; star <= StageRow::kStars; ++star) {
    item->Show(Numbered("Star", star), star <= Score);
  }
  return item;
}

// The first that is yet to be cleared, else the last; 0 = none.
int NextStageId() {
  int next = 0;
  for (const auto& [id, record] : StageRecords().stages) {
    if (!StageRow::kTable.Find(id)) continue;
    next = id;
    if (record.status != clsStageRecords::STATUS_CLEAR) break;
  }
  return next;
}

bool IsInGate(const Value& SceneId, const Vec3& place) {
  constexpr int kGateArea = 990;
  const SceneFile* const file = SceneFile::kTable.Find(SceneId);
  return file && std::ranges::any_of(file->TriggerInfo, [&](const SceneFile::Trigger& trigger) {
           return trigger.AreaId == kGateArea && trigger.spot.Holds({place.x, place.z});
         });
}

}  // namespace

void clsStageView::OnCreate(const Args& params) {
  clsCompBaseUI::OnCreate("stage/stageView", true);
  OnClick("CloseBtn"_n, [] { uiMgr().ReleaseStageView(); });
  OnClick("StartBtn"_n, [this] { Start(); });
  m_StageId = params[0].Int();
  ListStages();
  EventMgr().AddEvent("clsStageView"_n, {"StageDataChange"_n},
                      [this](const Raised&) { ListStages(); });
}

void clsStageView::OnDestroy() {
  EventMgr().RemoveEvent("clsStageView"_n);
  for (auto& [id, item] : std::exchange(m_Items, {})) Destroy(item);
  clsCompBaseUI::OnDestroy();
}

void clsStageView::ListStages() {
  for (auto& [id, item] : std::exchange(m_Items, {})) Destroy(item);
  for (const auto& [id, record] : StageRecords().stages) {
    const StageRow* const row = StageRow::kTable.Find(id);
    if (!row) continue;
    clsCompBaseUI& item = *(m_Items[id] = NewStageItem(*row, record.Score));
    item.OnClick("Btn"_n, [this, row] { Choose(row->id); });
    Comp<List>("List"_n).AddItem(item.GetUiParent());
  }
  Show("Details"_n, !m_Items.empty());
  if (m_Items.empty()) return;
  Choose(m_Items.contains(m_StageId) ? m_StageId : NextStageId());
  constexpr int kRowsAboveChosen = 4;
  const auto place = std::distance(m_Items.begin(), m_Items.find(m_StageId));
  Comp<List>("List"_n).Scroll(kStageItemHeight * static_cast<double>(kRowsAboveChosen - place));
}

void clsStageView::Choose(int StageId) {
  m_StageId = StageId;
  for (const auto& [id, item] : m_Items) item->Comp<CheckButton>("Btn"_n).SetCheck(id == StageId);
  const StageRow& row = StageRow::kTable.At(StageId);
  SetText("NameLab"_n, row.name);
  SetText("GoalLab"_n, row.WinEventStr);
  Fill("RewardLab"_n, {row.RewardExp, row.RewardMoney});
  for (int star = 1; star <= StageRow::kStars; ++star) {
    SetText(Numbered("StarLab", star), row.StarText(star));
    Show(Numbered("Row", star), !row.StarText(star).empty());
  }
}

void clsStageView::Start() const {
  networkMgr().SendPto("s_start_chapterstage"_n, {"c_enter_place"_n},
                       {[] { uiMgr().ReleaseStageView(); }}, {m_StageId, 0});
}

CityGate::CityGate() {
  constexpr double kWatchSeconds = 0.1;
  EventMgr().AddEvent("CityGate"_n, {"SCENE_SHOW"_n, "SCENE_HIDE"_n}, [this](const Raised& event) {
    m_Timers.ClearAll();
    m_WasOutside = false;
    if (event.name == "SCENE_HIDE"_n || !sceneMgr().IsMainScene()) return;
    m_Timers.Create("Watch"_n, kWatchSeconds, true, [this] { Watch(); });
  });
}

void CityGate::Watch() {
  const clsSceneObj* const hero = BoundHero();
  if (!hero || !Cur3DScene() || loading().IsLoading()) return;
  const bool isInside = IsInGate(Cur3DScene()->GetId(), hero->GetPosition());
  if (std::exchange(m_WasOutside, !isInside) && isInside) uiMgr().ShowStageView();
}
