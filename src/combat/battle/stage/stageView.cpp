#include "combat/battle/stage/stageView.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "base/eventMgr.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/chests.h"
#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "world/object/clsSceneObj.h"

namespace {

std::vector<const StageRow*> ListedStages() {
  const std::vector<int>& chapters = RadarMgr::GetChapterList();
  std::vector<const StageRow*> listed;
  for (const auto& [id, record] : StageRecords().stages) {
    const StageRow* const row = StageRow::kTable.Find(id);
    if (row && std::ranges::count(chapters, row->ChapterID) > 0) listed.push_back(row);
  }
  return listed;
}

// The place of the wanted stage, else of the first that is yet to be cleared, else the last. A hero
// who is too weak for that one goes on with the one before.
std::size_t PlaceOf(int wanted, const std::vector<const StageRow*>& listed) {
  auto place = std::ranges::find(listed, wanted, &StageRow::id);
  if (place == listed.end()) {
    place = std::ranges::find_if(listed, [](const StageRow* row) {
      return StageRecords().stages[row->id].status != clsStageRecords::STATUS_CLEAR;
    });
    constexpr int kReach = 5;  // levels above the hero's own, with a companion at its side
    const bool isTooHard =
        place != listed.end() && (*place)->Level - kReach > UserMgr().Hero()->GetLevel();
    if (isTooHard && place != listed.begin()) --place;
  }
  return std::min<std::size_t>(place - listed.begin(), listed.size() - 1);
}

void ShowEarned(clsCompBaseUI& view, int stage) {
  for (int star = 1; star <= StageRow::kStars; ++star) {
    view.Show(Numbered("Star", star), star <= StageRecords().stages[stage].Score);
  }
}

void ShowStage(clsCompBaseUI& view, const StageRow& row) {
  Table shown{{"Name", row.name},
              {"Goal", row.WinEventStr},
              {"Exp", row.RewardExp},
              {"Money", row.RewardMoney}};
  for (int star = 1; star <= StageRow::kStars; ++star) {
    shown.Set(Numbered("Star", star), row.StarText(star));
    view.Show(Numbered("Row", star), !row.StarText(star).empty());
  }
  view.FillTexts(shown);
  ShowEarned(view, row.id);
  view.OnClick("StartBtn"_n, [id = row.id] { UserMgr().DispatchEvent("StartStage"_n, {id}); });
  view.Show("SweepBtn"_n, StageRecords().CanSweep(row.id));
  view.OnClick("SweepBtn"_n, [id = row.id] { UserMgr().DispatchEvent("SweepStage"_n, {id}); });
}

void ListStages(clsCompBaseUI& view, const std::shared_ptr<int>& chosen) {
  const std::vector<const StageRow*> listed = ListedStages();
  view.Show("Details"_n, !listed.empty());
  if (!listed.empty()) {
    const StageRow& row = *listed[PlaceOf(*chosen, listed)];
    *chosen = row.id;
    ShowStage(view, row);
    ShowChests(view, ChestsOf(row));
  }
  Table records;
  for (const StageRow* const row : listed) {
    records.Push(Table{{"Id", row->id}, {"Name", row->name}, {"Level", row->Level}});
  }
  const auto fill = [=, &view](clsCompBaseUI& item, const Value& record) {
    const int id = record["Id"_n].Int();
    ShowEarned(item, id);
    item.Comp<CheckButton>("Btn"_n).SetCheck(id == *chosen);
    item.OnClick("Btn"_n, [=, &view] {
      *chosen = id;
      ListStages(view, chosen);
    });
  };
  view.FillList("List"_n, "stage/stageItem", records, fill);
}

bool IsInGate(const Value& SceneId, const Vec3& place) {
  constexpr int kGateArea = 990;
  const SceneFile* const file = SceneFile::kTable.Find(SceneId);
  return file && std::ranges::any_of(file->TriggerInfo, [&](const SceneFile::Trigger& trigger) {
           return trigger.AreaId == kGateArea && trigger.spot.Holds({place.x, place.z});
         });
}

}  // namespace

void OfferStageView() {
  uiMgr().Offer("StageView"_n, "stage/stageView", [](clsCompBaseUI& view, const Args& params) {
    const auto chosen = std::make_shared<int>(params[0].Int());
    view.Follow(EventMgr(), {"StageDataChange"_n}, [=, &view] { ListStages(view, chosen); });
    view.Follow({"c_chapterstage_Reward_list"_n, "c_chapterstage_boxreward_list"_n,
                 "c_chapterstage_Boss_Reward"_n},
                [=, &view] { ListStages(view, chosen); });
    // It opens with the chosen one in the middle.
    constexpr double kItemHeight = 80, kRowsAboveChosen = 3;
    const auto place = PlaceOf(*chosen, ListedStages());
    view.Comp<List>("List"_n).Scroll(kItemHeight * (kRowsAboveChosen - 1.0 * place));
  });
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
  if (!std::exchange(m_WasOutside, !isInside) || !isInside) return;
  // Whoever is led here has a stage in mind, or is only passing by.
  if (!SceneUnitMgr().IsInAutoMove() && !uiMgr().IsUiShow("StageView"_n)) uiMgr().ShowStageView();
}
