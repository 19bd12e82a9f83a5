#include "feature/growth/lineUp.h"

#include <algorithm>

#include "base/setting.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/quest/taskMgr.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kCaptain = 1, kPlaces = 4;

struct Goal {
  explicit Goal(const Args& params) : StageId(params[0].Int()), ChapterId(params[1].Int()) {}
  int StageId, ChapterId;
};

void SetOut(const Goal& goal) {
  if (goal.ChapterId) {
    return networkMgr().SendPto("s_enter_mini_city"_n, {"c_enter_mini_city"_n}, {},
                                {goal.ChapterId});
  }
  networkMgr().SendPto("s_start_chapterstage"_n, {"c_enter_place"_n},
                       {[] { uiMgr().ReleaseStageView(true); }}, {goal.StageId, 0});
}

void ChooseOrSetOut(const Args& goal) {
  const int from = CONST()["ARMING_CONST"_n]["SHOW_ARMING_ID"_n].Int();
  const clsTaskData* const quest = TaskMgr().GetMainTaskData();
  quest && quest->Id < from ? SetOut(Goal(goal)) : uiMgr().Show("ArmingView"_n, goal);
}

// ---- The window

bool IsCaptain(const clsMercenaryData& companion) {
  return companion.GetId() == UserMgr().Hero()->GetUseMid();
}

clsMercenaryData* WhoStandsAt(int place) {
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (place == kCaptain ? IsCaptain(*companion)
                          : !IsCaptain(*companion) && companion->GetFight() == 1 &&
                                companion->GetFightPos() == place) {
      return companion.get();
    }
  }
  return nullptr;
}

// A tap on whoever stands there takes him out, unless he is the captain; one who stands elsewhere
// changes places.
void Choose(int place, const clsMercenaryData& companion) {
  if (IsCaptain(companion)) return;
  const int id = companion.GetId();
  const auto ask = [](Name request, Name answer, std::vector<Value> fields) {
    networkMgr().SendPto(request, {answer}, {}, std::move(fields));
  };
  if (place == kCaptain) return ask("s_change_shape_id"_n, "c_change_shape_id"_n, {id});
  if (WhoStandsAt(place) == &companion) {
    return ask("s_mercenary_recycle"_n, "c_mercenary_recycle"_n, {id, place});
  }
  if (companion.GetFight() == 1) {
    return ask("s_mercenary_switch"_n, "c_mercenary_switch"_n, {companion.GetFightPos(), place});
  }
  ask("s_mercenary_fighting"_n, "c_mercenary_fighting"_n, {id, place});
}

void ListCandidates(clsCompBaseUI& view, int place) {
  clsCompBaseUI& frame = view.SetPart("Frame"_n, "companion/candidates");
  std::vector<clsMercenaryData*> candidates;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (place == kCaptain || !IsCaptain(*companion)) candidates.push_back(companion.get());
  }
  std::ranges::stable_sort(candidates, std::greater(), [](const clsMercenaryData* companion) {
    return std::tuple(IsCaptain(*companion), companion->GetFighting(), -companion->GetId());
  });
  Table records;
  for (const clsMercenaryData* const companion : candidates) {
    const bool isAway = MercenaryMgr().CheckMissionMercenary(companion->GetId());
    records.Push(Table{
        {"Id", companion->GetId()},
        {"Name", NameOfCompanion(companion->GetId())},
        {"State", isAway ? "任务中"
                         : text::Format("Lv.%d  战力%d",
                                        {companion->GetMLevel(), companion->GetFighting()})}});
  }
  frame.FillList("List"_n, "companion/row", records,
                 [&view, place](clsCompBaseUI& row, const Value& record) {
                   const int id = record["Id"_n].Int();
                   const clsMercenaryData& companion = *UserMgr().Hero()->FindMercenary(id);
                   row.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(id)));
                   row.Comp<CheckButton>("Btn"_n).SetCheck(WhoStandsAt(place) == &companion);
                   row.Comp<Button>("Btn"_n).SetEnabled(!MercenaryMgr().CheckMissionMercenary(id));
                   row.OnClick("Btn"_n, [&view, place, id] {
                     const Ref<clsMercenaryData> chosen = UserMgr().Hero()->FindMercenary(id);
                     if (chosen) Choose(place, *chosen);
                     view.EndPart("Frame"_n);
                   });
                 });
}

void ShowPlaces(clsCompBaseUI& view) {
  double power = 0;
  for (int place = kCaptain; place <= kPlaces; ++place) {
    const clsMercenaryData* const companion = WhoStandsAt(place);
    Node& icon = view.Comp(Numbered("Icon", place));
    icon.RemoveAllChild();
    if (companion) icon.AddChild(resMgr().CreateSprite(PortraitOf(companion->GetId())));
    view.SetText(Numbered("PlaceLab", place),
                 companion ? text::Format("%s  Lv.%d", {NameOfCompanion(companion->GetId()),
                                                        companion->GetMLevel()})
                           : "点击选择伙伴");
    view.OnClick(Numbered("PlaceBtn", place), [&view, place] {
      view.Comp<CheckButton>(Numbered("PlaceBtn", place)).SetCheck(false);
      ListCandidates(view, place);
    });
    if (companion) power += companion->GetFighting();
  }
  view.FillTexts(Table{{"Fighting", power}});
}

}  // namespace

void OfferLineUp() {
  uiMgr().Offer("ArmingView"_n, "companion/lineUp", [](clsCompBaseUI& view, const Args& params) {
    view.Follow({"c_mercenary_fighting"_n, "c_mercenary_recycle"_n, "c_mercenary_switch"_n,
                 "c_change_shape_id"_n, "c_mercenary_attr_change"_n},
                [&view] { ShowPlaces(view); });
    view.OnClick("StartBtn"_n, [goal = Goal(params)] { SetOut(goal); });
  });
  UserMgr().AddEvent("LineUp", {"StartStage"_n}, [](const Raised& event) {
    ChooseOrSetOut({event[0], 0});
  });
}

void BeginChapter(int ChapterId) { ChooseOrSetOut({0, ChapterId}); }
