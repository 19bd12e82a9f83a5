#include "feature/growth/lineUp.h"

#include <algorithm>
#include <cmath>

#include "base/setting.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/services.h"
#include "core/text.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/figure.h"
#include "feature/home/missions.h"
#include "feature/quest/taskMgr.h"
#include "feature/shop/shop.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr int kCaptain = 1, kPlaces = 4;

// As the window is given it: a stage, a chapter, and the request that begins the fight, unless it
// is theirs.
struct Sortie {
  explicit Sortie(const Args& params) : StageId(params[0].Int()), ChapterId(params[1].Int()) {
    const Args rest = params.From(3);
    if (!params[2]) return;
    request = params[2].AsName();
    fields.assign(rest.begin(), rest.end());
  }

  int StageId, ChapterId;
  Name request = "s_start_chapterstage";
  std::vector<Value> fields{StageId, 0};
};

void SetOut(const Sortie& goal) {
  if (goal.ChapterId) {
    return networkMgr().SendPto("s_enter_mini_city"_n, {"c_enter_mini_city"_n}, {},
                                {goal.ChapterId});
  }
  networkMgr().SendPto(goal.request, {"c_enter_place"_n}, {[] { ReleaseStageView(true); }},
                       goal.fields);
}

void ChooseOrSetOut(const Args& goal) {
  const int from = CONST()["ARMING_CONST"_n]["SHOW_ARMING_ID"_n].Int();
  const clsTaskData* const quest = TaskMgr().GetMainTaskData();
  quest && quest->Id < from ? SetOut(Sortie(goal)) : uiMgr().Show("ArmingView"_n, goal);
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

// Why he cannot take part, in a word; empty = he can.
std::string BarrierOf(const clsMercenaryData& companion, StageType type) {
  if (missions().CheckMissionMercenary(companion.GetId())) return "任务中";
  if (missions().FindLeased(companion.GetId())) return "出租中";
  return wounds().LeftOf(type, companion.GetId()) > 0 ? "" : "已倒下";
}

std::string StateOf(const clsMercenaryData& companion, StageType type) {
  const std::string barrier = BarrierOf(companion, type);
  if (!barrier.empty()) return barrier;
  const double left = wounds().LeftOf(type, companion.GetId());
  const std::string wound = left < 100 ? text::Format("  生命%d%%", {std::ceil(left)}) : "";
  return text::Format("Lv.%d  战力%d", {companion.GetMLevel(), companion.GetFighting()}) + wound;
}

// Grey if he cannot take part.
void AddPortrait(Node& icon, const clsMercenaryData& companion, StageType type) {
  const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(companion.GetId()));
  if (!BarrierOf(companion, type).empty()) portrait->SetDrawFlag(DrawFlag::Grey);
  icon.AddChild(portrait);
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

void ListCandidates(clsCompBaseUI& view, int place, StageType type) {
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
    records.Push(Table{{"Id", companion->GetId()},
                       {"Name", NameOfCompanion(companion->GetId())},
                       {"State", StateOf(*companion, type)}});
  }
  frame.FillList("List"_n, "companion/row", records,
                 [&view, place, type](clsCompBaseUI& row, const Value& record) {
                   const int id = record["Id"_n].Int();
                   const clsMercenaryData& companion = *UserMgr().Hero()->FindMercenary(id);
                   const bool stands = WhoStandsAt(place) == &companion;
                   const bool isFit = BarrierOf(companion, type).empty();
                   AddPortrait(row.Comp("Icon"_n), companion, type);
                   row.Comp<CheckButton>("Btn"_n).SetCheck(stands);
                   row.Comp<Button>("Btn"_n).SetEnabled(isFit || stands);
                   row.OnClick("Btn"_n, [&view, place, id] {
                     const Ref<clsMercenaryData> chosen = UserMgr().Hero()->FindMercenary(id);
                     if (chosen) Choose(place, *chosen);
                     view.EndPart("Frame"_n);
                   });
                 });
}

void ShowPlaces(clsCompBaseUI& view, int StageId) {
  const StageRow* const stage = StageRow::kTable.Find(StageId);
  const StageType type = stage ? stage->type : STAGE_NO_TYPE;
  double power = 0;
  for (int place = kCaptain; place <= kPlaces; ++place) {
    const bool staysBehind = place != kCaptain && stage && stage->NoMercenary;
    view.Show(Numbered("PlaceBtn", place), !staysBehind);
    if (staysBehind) continue;
    const clsMercenaryData* const companion = WhoStandsAt(place);
    const Name figure = Numbered("Figure", place);
    ShowFigure(view, companion ? companion->GetId() : 0,
               companion ? companion->GetAttach() : Value(), figure);
    view.OnClick(Numbered("PlaceBtn", place), [&view, place, type] {
      view.Comp<CheckButton>(Numbered("PlaceBtn", place)).SetCheck(false);
      ListCandidates(view, place, type);
    });
    view.SetText(Numbered("PlaceLab", place), "点击选择伙伴");
    if (!companion) continue;
    const std::string barrier = BarrierOf(*companion, type);
    const std::string level = text::Format("Lv.%d", {companion->GetMLevel()});
    view.Comp<Sprite>(figure).SetDrawFlag(barrier.empty() ? DrawFlag::Normal : DrawFlag::Grey);
    view.SetText(Numbered("PlaceLab", place),
                 NameOfCompanion(companion->GetId()) + "  " + (barrier.empty() ? level : barrier));
    if (barrier.empty()) power += companion->GetFighting();
  }
  view.FillTexts(Table{{"Fighting", power}});
}

}  // namespace

void AddLineUp(Client&) {
  uiMgr().Offer("ArmingView"_n, "companion/lineUp", [](clsCompBaseUI& view, const Args& params) {
    const Sortie goal(params);
    view.Follow({"c_mercenary_fighting"_n, "c_mercenary_recycle"_n, "c_mercenary_switch"_n,
                 "c_change_shape_id"_n, "c_mercenary_attr_change"_n},
                [&view, stage = goal.StageId] { ShowPlaces(view, stage); });
    view.Show("StartBtn"_n, goal.StageId || goal.ChapterId);  // else only the line-up is changed
    view.OnClick("StartBtn"_n, [goal] { SetOut(goal); });
    view.OnClick("SquadsBtn"_n, [given = std::vector<Value>(params.begin(), params.end())] {
      uiMgr().Show("ArmingRecView"_n, Args(given));
    });
  });
  UserMgr().AddEvent("LineUp", {"StartStage"_n}, [](const Raised& event) {
    if (!IsTooTired(event[0].Int())) ChooseOrSetOut({event[0], 0});
  });
}

bool IsTooTired(int StageId) {
  constexpr int kTooTired = 912;  // in feedback_cfg
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (!row || UserMgr().Hero()->GetStrength() >= row->EnterStrength) return false;
  MessageMgr().AddMessageById(kTooTired);
  ShopDataMgr().OfferStamina();
  return true;
}

void BeginChapter(int ChapterId) { ChooseOrSetOut({0, ChapterId}); }

void ChooseLineUp(int StageId, Name request, const std::vector<Value>& fields) {
  if (IsTooTired(StageId)) return;
  std::vector<Value> goal{StageId, 0, request};
  goal.insert(goal.end(), fields.begin(), fields.end());
  uiMgr().Show("ArmingView"_n, Args(goal));
}
