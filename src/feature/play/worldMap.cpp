#include <algorithm>

#include "base/row/rowReader.h"
#include "base/setting.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/chests.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/stage/stageView.h"
#include "core/text.h"
#include "feature/funcOpenRow.h"
#include "host/gui/buttons.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/mapResRow.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/layoutCheck.h"
#include "world/overhead/services.h"

namespace {

// A place around the town: a chapter of the gate, what a window leads to, a city, or else the
// story's.
struct PlaceRow {
  static const RowTable<PlaceRow> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, Name);
    FIELDS(in, Chapter, Opens, City, Level);
    in.CheckLater([number = in.Key().Int()] {
      return MissingWidget("main/worldMapView"_n, Numbered("Place", number));
    });
  }

  std::string Name;
  Id<ChapterRow> Chapter;
  ViewCall Opens;
  Id<MapResRow> City;
  int Level = 0;  // from which on the city may be seen
};

const RowTable<PlaceRow> PlaceRow::kTable("setting/city_cfg", "PLACES");

struct Place {
  std::string state;
  Closure<void()> go = {};  // none while it is closed
  bool isMarked = false;    // a full chest waits there
};

// It leads to a full chest, else to the first stage that has stars left.
Place StateOf(const ChapterRow& chapter) {
  std::vector<const StageRow*> stages;
  for (const StageRow& stage : StageRow::kTable) {
    if (stage.ChapterID == chapter.id) stages.push_back(&stage);
  }
  std::ranges::sort(stages, {}, &StageRow::id);
  const clsStageRecords& records = StageRecords();
  const auto starsOf = [&](int id) { return records.StarsOf(id); };
  const auto isOpen = [&](const StageRow* stage) { return records.stages.contains(stage->id); };
  const auto hasChest = [](const StageRow* stage) {
    return std::ranges::any_of(ChestsOf(*stage), &Chest::IsFull);
  };
  const auto hasStars = [&](const StageRow* stage) {
    return isOpen(stage) && starsOf(stage->id) < StageRow::kStars;
  };
  if (stages.empty()) return {"尚未开放"};
  if (std::ranges::none_of(stages, isOpen)) return {WayToOpen(*stages.front())};
  auto next = std::ranges::find_if(stages, hasChest);
  const bool isMarked = next != stages.end();
  if (!isMarked) next = std::ranges::find_if(stages, hasStars);
  const int stage = (next == stages.end() ? stages.front() : *next)->id;
  return {text::Format("%d/%d星", {chapter.ProgressWith(starsOf).stars,
                                   chapter.StarsFor(ChapterRow::kStarChests)}),
          [stage] { ShowStage(stage); }, isMarked};
}

Place StateOf(const ViewCall& window) {
  const FuncOpenRow* const feature = FuncOpenRow::OfView(window.key);
  if (feature && !Client::Current().Get<FuncOpenService>().IsFuncOpen(feature->id)) {
    return {text::Format("%d级开放", {feature->TeamLvRe})};
  }
  return {"进入", [window] { uiMgr().Show(window); }};
}

Place StateOfCity(int city, int level) {
  if (Cur3DScene()->GetId() == city) return {"你在这里"};
  if (UserMgr().Hero()->GetLevel() < level) return {text::Format("%d级开放", {level})};
  return {"前往", [city] { SceneUnitMgr().ShowSwitchSceneUnit(city); }};
}

// Who tells its next chapter has the mark of the story.
Place StateOfStory() {
  for (const auto& [order, city] : CONST()["MAIN_SCENES"_n]) {
    for (const SceneFile::Npc& npc : SceneFile::kTable.At(city).NpcInfo) {
      const int id = npc.id.Int();
      if (npcQuests().GetMark(id) != NpcQuestService::Mark::Story) continue;
      return {"新的篇章", [id] { npcTalk().Talk2Npc(id, false); }};
    }
  }
  return {"随主线任务继续"};
}

void ShowPlaces(clsCompBaseUI& view) {
  int number = 0;
  for (const PlaceRow& row : PlaceRow::kTable) {
    const Place place = row.Chapter             ? StateOf(*row.Chapter)
                        : row.City              ? StateOfCity(row.City.Int(), row.Level)
                        : row.Opens.key.Empty() ? StateOfStory()
                                                : StateOf(row.Opens);
    clsCompBaseUI& card = view.SetPart(Numbered("Place", ++number), "main/place");
    card.FillTexts(Table{{"Name", row.Name}, {"State", place.state}});
    card.Show("Mark"_n, place.isMarked);
    card.Comp<Button>("Btn"_n).SetEnabled(static_cast<bool>(place.go));
    card.OnClick("Btn"_n, [go = place.go] {
      ReleaseWorldMapView();
      go();
    });
  }
}

}  // namespace

// What lies around the town: where stars are missing, and from which level on one may go there.
void AddWorldMap(Client&) {
  uiMgr().Offer("WorldMapView"_n, "main/worldMapView", [](clsCompBaseUI& view, const Args&) {
    if (Cur3DScene()) ShowPlaces(view);
  });
}
