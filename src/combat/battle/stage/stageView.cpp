#include "combat/battle/stage/stageView.h"

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <memory>
#include <optional>
#include <set>
#include <vector>

#include "base/eventMgr.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/chests.h"
#include "combat/battle/stage/radarMgr.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "record/item/reward.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/loading.h"
#include "screen/scene/mapResRow.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "world/object/clsSceneObj.h"

namespace {

// A page lists the stages of some chapters.
struct Page {
  std::string tab;
  std::vector<int> chapters;
};

std::vector<const StageRow*> StagesOf(const Page& page) {
  std::vector<const StageRow*> stages;
  for (const StageRow& row : StageRow::kTable) {
    if (std::ranges::count(page.chapters, row.ChapterID) > 0) stages.push_back(&row);
  }
  std::ranges::sort(stages, {},
                    [](const StageRow* row) { return std::pair(row->ChapterID, row->id); });
  return stages;
}

// A page with several chapters tells whose stars fill the chests that it shows.
std::string WhoseStarsCount(const std::vector<const StageRow*>& stages, const StageRow& chosen) {
  const ChapterRow* const chapter = ChapterRow::kTable.Find(chosen.ChapterID);
  std::vector<const StageRow*> own = stages;
  std::erase_if(own, [&](const StageRow* row) { return row->ChapterID != chosen.ChapterID; });
  if (own.size() == stages.size() || !chapter || !chapter->StarReward(1).id) return {};
  return text::Format("星数来自%s至%s", {NumberOf(*own.front()), NumberOf(*own.back())});
}

// The server lists those that are open.
const clsStageRecords::Stage* RecordOf(const StageRow& row) {
  const auto& records = StageRecords().stages;
  const auto found = records.find(row.id);
  return found == records.end() ? nullptr : &found->second;
}

bool IsTooHard(const StageRow& row) {
  constexpr int kReach = 6;  // levels above the hero's own, with a companion at its side
  return row.Level - kReach > UserMgr().Hero()->GetLevel();
}

bool IsNext(const StageRow* row) { return RecordOf(*row) && StageRecords().StarsOf(row->id) == 0; }

// The last stage that is open, of those that another city offers.
const StageRow* LastElsewhere() {
  const StageRow* last = nullptr;
  for (const StageRow& row : StageRow::kTable) {
    const bool isElsewhere = row.type == STAGE_NORMAL_TYPE && RadarMgr::OtherCityOf(row.ChapterID);
    if (!isElsewhere || !RecordOf(row)) continue;
    if (!last || std::pair(last->ChapterID, last->id) < std::pair(row.ChapterID, row.id)) {
      last = &row;
    }
  }
  return last;
}

// What keeps the hero out, or nothing.
std::string BarrierOf(const StageRow& row) {
  const clsStageRecords::Stage* const record = RecordOf(row);
  if (!record) return WayToOpen(row);
  return record->LeftTimes > 0 ? "" : "今日的挑战次数已用完";
}

// How many wins of today the hero has bought in that line.
int BoughtIn(const StageRow& row) {
  if (row.type == STAGE_STORY_EXPEND_TYPE) return StageRecords().told.FigureBuyTimes;
  const auto trial = StageRecords().trials.find(row.LineId());
  return trial == StageRecords().trials.end() ? 0 : trial->second.BuyTimes;
}

// Of one more, as soon as none is left.
std::optional<int> PriceFor(const StageRow& row) {
  const clsStageRecords::Stage* const record = RecordOf(row);
  if (!row.Line() || !record || record->LeftTimes > 0) return std::nullopt;
  return row.Line()->PriceOf(BoughtIn(row), UserMgr().Hero()->GetVipLevel());
}

// Of all wins of the day again.
std::optional<int> PriceOfReset(const StageRow& row) {
  const clsStageRecords::Stage* const record = RecordOf(row);
  if (!row.Line() || !record || record->LeftTimes > 0) return std::nullopt;
  return row.Line()->PriceOfReset(record->ResetTimes);
}

void ResetTries(const StageRow& row) {
  row.type == STAGE_STORY_EXPEND_TYPE
      ? networkMgr().SendPto("s_hero_story_reset"_n, {"c_hero_story_reset"_n})
      : networkMgr().SendPto("s_chapterstage_reset"_n, {"c_chapterstage_reset"_n}, {}, {row.id});
}

void BuyTry(const StageRow& row) {
  row.type == STAGE_TRIAL_TYPE
      ? networkMgr().SendPto("s_trialstage_buy"_n, {"c_trialstage_buy"_n}, {}, {row.ChapterID})
      : networkMgr().SendPto("s_buy_hero_story_times"_n, {"c_buy_hero_story_times"_n});
}

void ShowEarned(const clsCompBaseUI& view, int stage) {
  for (int star = 1; star <= StageRow::kStars; ++star) {
    view.Show(Numbered("Star", star), star <= StageRecords().StarsOf(stage));
  }
}

// What a win may bring beside money, the stage's own finds first; of a rule that chooses by chance,
// the first.
std::string FindsOf(const StageRow& row) {
  constexpr int kMost = 4;
  std::string names;
  int count = 0;
  bool hasMore = false;
  for (const auto* const drops : {&row.StagePassDrop, &row.BossDrop, &row.MonsterDrop}) {
    for (const StageDrop& drop : *drops) {
      const RewardRule* const rule = drop.Rule.Find();
      if (!rule || UserMgr().Hero()->GetLevel() < drop.Level) continue;
      for (const RewardRule::Entry& entry : rule->entries) {
        hasMore |= ++count > kMost || rule->OneOf;
        if (count > kMost) break;
        names += "  " + entry.GetItem()->name;
        if (rule->OneOf) break;
      }
    }
  }
  return names.empty() ? "" : "可能获得" + names + (hasMore ? "等" : "");
}

// The elements that hit its boss harder.
std::string FearsOf(const StageRow& row) {
  std::string elements;
  for (const Id<MonsterSheetRow>& boss : row.WinMonsters) {
    for (const auto& [place, element] : boss->fields["RestraintAttr"_n]) {
      elements += (elements.empty() ? "      惧怕：" : "、") + element.ToText();
    }
  }
  return elements;
}

// Trials do at weekends.
bool PaysDouble(const StageRow& row) {
  constexpr int kDoubleIncome = 8;
  return row.type == STAGE_TRIAL_TYPE &&
         Client::Current().Get<ActivityService>().IsCheckActivityStatusById(kDoubleIncome);
}

void ShowStage(clsCompBaseUI& view, const StageRow& row) {
  const std::string barrier = BarrierOf(row);
  const std::optional<int> price = PriceFor(row), reset = PriceOfReset(row);
  const bool isTired = barrier.empty() && UserMgr().Hero()->GetStrength() < row.EnterStrength;
  std::string limits;
  if (barrier.empty()) {
    if (row.EnterStrength) {
      limits = (isTired ? "体力不足，需要 " : "消耗 ") +
               AmountOf({ItemRow::kStamina, 1.0 * row.EnterStrength});
    }
    constexpr int kMany = 20;  // more than that hardly anybody needs
    const int left = RecordOf(row)->LeftTimes;
    if (left <= kMany) {
      if (!limits.empty()) limits += "      ";
      limits += text::Format("今日还可通关 %d 次", {left});
    }
  }
  Table shown{{"Name", row.name},
              {"Goal", row.WinEventStr},
              {"Fears", FearsOf(row)},
              {"Exp", row.RewardExp},
              {"Money", row.RewardMoney},
              {"Finds", FindsOf(row)},
              {"Limits", limits},
              {"Price", price.value_or(0)},
              {"Reset", reset.value_or(0)},
              {"Barrier", barrier},
              {"Start", isTired ? "补充体力" : "开始挑战"},
              {"Twice", PaysDouble(row) ? "（金币、物品周末双倍）" : ""}};
  for (int star = 1; star <= StageRow::kStars; ++star) {
    shown.Set(Numbered("Star", star), row.StarText(star));
    view.Show(Numbered("Row", star), !row.StarText(star).empty());
  }
  view.FillTexts(shown);
  ShowEarned(view, row.id);
  view.Comp<Button>("StartBtn"_n).SetEnabled(barrier.empty());
  view.OnClick("StartBtn"_n, [id = row.id] { UserMgr().DispatchEvent("StartStage"_n, {id}); });
  view.Show("BuyBtn"_n, price.has_value());
  view.OnClick("BuyBtn"_n, AsksFirst(Reward(ItemRow::kDiamonds, price.value_or(0)),
                                     "，今天再通关一次", [&row] { BuyTry(row); }));
  view.Show("ResetBtn"_n, reset.has_value());
  view.OnClick("ResetBtn"_n, AsksFirst(Reward(ItemRow::kDiamonds, reset.value_or(0)),
                                       "，重置今天的通关次数", [&row] { ResetTries(row); }));
  view.Show("SweepBtn"_n, StageRecords().CanSweep(row.id) && !reset);
  view.Comp<Button>("SweepBtn"_n).SetEnabled(barrier.empty());
  view.OnClick("SweepBtn"_n, [id = row.id] { UserMgr().DispatchEvent("SweepStage"_n, {id}); });
}

// Of these, each that is the first to show a full chest which the chosen one does not show, as seen
// from there.
std::set<int> StagesWithRewards(std::vector<const StageRow*> stages,
                                const StageRow* chosen = nullptr) {
  if (chosen) {
    std::ranges::stable_sort(
        stages, {}, [chosen](const StageRow* row) { return std::abs(row->id - chosen->id); });
  }
  std::vector<Chest> known = chosen ? ChestsOf(*chosen) : std::vector<Chest>();
  std::set<int> found;
  for (const StageRow* const row : stages) {
    for (const Chest& chest : ChestsOf(*row)) {
      const bool isKnown = std::ranges::any_of(known, [&](const Chest& other) {
        return other.request == chest.request && other.fields == chest.fields;
      });
      if (!chest.IsFull() || isKnown) continue;
      found.insert(row->id);
      known.push_back(chest);
    }
  }
  return found;
}

constexpr const char* kMainPage = "主线";

// Duels beside the line hold nobody back.
bool GoesOn(const Page& page) {
  return std::ranges::any_of(StagesOf(page),
                             [](const StageRow* row) { return row->Line() && IsNext(row); });
}

// For who comes back from a stage: that one again, or the one that its first win has opened, be it
// on another page.
int StageAfter(int StageId, const std::vector<Page>& pages) {
  if (StageRecords().StarsOf(StageId) == 0) return StageId;
  for (const Page& page : pages) {
    for (const StageRow* const stage : StagesOf(page)) {
      const StageRow* const before = stage->Before();
      if (!before || before->id != StageId) continue;
      return IsNext(stage) && !IsTooHard(*stage) ? stage->id : StageId;
    }
  }
  return StageId;
}

// The window: its pages as tabs, the stages of one of them, and the chosen stage.
class StageList : public std::enable_shared_from_this<StageList> {
 public:
  // It opens on the wanted stage, or on the next one of its page while that is closed; else on the
  // page of that name, else where the way goes on. The main line has a page for each of its lands.
  StageList(clsCompBaseUI& view, std::vector<Page> pages, int stage, std::string_view tab)
      : m_View(view), m_Pages(std::move(pages)) {
    const StageRow* const row = StageRow::kTable.Find(stage);
    if (row && RecordOf(*row)) m_Chosen = stage;
    const auto page = std::ranges::find_if(m_Pages, [&](const Page& each) {
      if (row) return std::ranges::count(each.chapters, row->ChapterID) > 0;
      return tab.empty() || tab == kMainPage ? GoesOn(each) : each.tab == tab;
    });
    if (page != m_Pages.end()) m_Page = page - m_Pages.begin();
  }

  void Update() {
    ListPages();
    const std::vector<const StageRow*> stages = StagesOf(m_Pages.at(m_Page));
    m_View.Show("Details"_n, !stages.empty());
    if (stages.empty()) return;
    const StageRow& chosen = *stages[PlaceIn(stages)];
    m_Chosen = chosen.id;
    ShowStage(m_View, chosen);
    ShowChests(m_View, ChestsOf(chosen));
    m_View.SetText("ChestsLab"_n, WhoseStarsCount(stages, chosen));
    ListStages(stages);
  }

  // With the chosen one in the middle.
  void ScrollToChosen() {
    constexpr double kItemHeight = 80, kRowsAboveChosen = 2;
    const auto place = PlaceIn(StagesOf(m_Pages.at(m_Page)));
    List& list = m_View.Comp<List>("List"_n);
    list.Scroll(list.MaxScroll());  // to the start
    list.Scroll(kItemHeight * (kRowsAboveChosen - 1.0 * place));
  }

 private:
  // The place of the chosen stage, else of the first that is yet to be cleared, else of the first
  // with a full chest, else the last. A hero who is too weak for that one goes on with the one
  // before.
  std::size_t PlaceIn(const std::vector<const StageRow*>& stages) const {
    auto place = std::ranges::find(stages, m_Chosen, &StageRow::id);
    if (place == stages.end()) {
      place = std::ranges::find_if(
          stages, [](const StageRow* row) { return StageRecords().StarsOf(row->id) == 0; });
      if (place != stages.end() && place != stages.begin() && IsTooHard(**place)) --place;
      if (place == stages.end()) {
        const std::set<int> calling = StagesWithRewards(stages);
        if (!calling.empty()) place = std::ranges::find(stages, *calling.begin(), &StageRow::id);
      }
    }
    return std::min<std::size_t>(place - stages.begin(), stages.empty() ? 0 : stages.size() - 1);
  }

  // For a tap on the mark of the page that is open: its chest may be out of sight.
  void ChooseCalling() {
    const std::set<int> calling =
        StagesWithRewards(StagesOf(m_Pages.at(m_Page)), StageRow::kTable.Find(m_Chosen));
    if (!calling.empty()) m_Chosen = *calling.begin();
  }

  // Those with a stage that is open.
  void ListPages() {
    Table tabs;
    for (std::size_t i = 0; i < m_Pages.size(); ++i) {
      const bool isOpen = std::ranges::any_of(StagesOf(m_Pages[i]),
                                              [](const StageRow* row) { return RecordOf(*row); });
      if (isOpen) tabs.Push(Table{{"Name", m_Pages[i].tab}, {"Page", i}});
    }
    const StageRow* const elsewhere = m_Pages[0].tab == kMainPage ? LastElsewhere() : nullptr;
    if (elsewhere) {
      const Value& city =
          MapResRow::kTable.At(RadarMgr::OtherCityOf(elsewhere->ChapterID)).fields["Name"_n];
      tabs.Push(Table{{"Name", text::Format("去%s", {city})}, {"Stage", elsewhere->id}});
    }
    const auto fill = [self = shared_from_this()](clsCompBaseUI& tab, const Value& record) {
      if (const int stage = record["Stage"_n].Int()) {
        tab.Show("Mark"_n, false);
        return tab.OnClick("Btn"_n, [stage] { npcTalk().MoveToStagePoint(stage); });
      }
      const std::size_t page = record["Page"_n].Int();
      tab.Comp<CheckButton>("Btn"_n).SetCheck(page == self->m_Page);
      tab.Show("Mark"_n, !StagesWithRewards(StagesOf(self->m_Pages[page])).empty());
      tab.OnClick("Btn"_n, [self, page] {
        if (self->m_Page != page) {
          self->m_Chosen = 0;
        } else {
          self->ChooseCalling();
        }
        self->m_Page = page;
        self->Update();
        self->ScrollToChosen();
      });
    };
    m_View.FillList("Tabs"_n, "stage/page", tabs, fill);
  }

  void ListStages(const std::vector<const StageRow*>& stages) {
    Table records;
    for (const StageRow* const row : stages) {
      records.Push(Table{
          {"Id", row->id},
          {"Name", row->name},
          {"State", RecordOf(*row) ? text::Format("敌人等级 %d", {row->Level}) : WayToOpen(*row)}});
    }
    const std::set<int> calling = StagesWithRewards(stages, StageRow::kTable.Find(m_Chosen));
    const auto fill = [self = shared_from_this(), calling](clsCompBaseUI& item,
                                                           const Value& record) {
      const int id = record["Id"_n].Int();
      ShowEarned(item, id);
      item.Show("Mark"_n, calling.contains(id));
      item.Comp<CheckButton>("Btn"_n).SetCheck(id == self->m_Chosen);
      item.OnClick("Btn"_n, [self, id] {
        self->m_Chosen = id;
        self->Update();
      });
    };
    m_View.FillList("List"_n, "stage/stageItem", records, fill);
  }

  clsCompBaseUI& m_View;
  const std::vector<Page> m_Pages;
  std::size_t m_Page = 0;
  int m_Chosen = 0;  // 0 = whichever is next
};

void Offer(Name key, const std::string& title, Closure<std::vector<Page>()> pages) {
  uiMgr().Offer(key, "stage/stageView", [=](clsCompBaseUI& view, const Args& params) {
    view.SetText("Title"_n, title);
    const int wanted = params[0].Int(), stage = params[2] ? StageAfter(wanted, pages()) : wanted;
    const auto list = std::make_shared<StageList>(view, pages(), stage, params[1].Text());
    view.FollowByFrame(
        {"c_chapterstage_list"_n, "c_chapterstage_Reward_list"_n, "c_chapterstage_boxreward_list"_n,
         "c_chapterstage_Boss_Reward"_n, "c_get_first_reward"_n, "c_hero_change_int"_n},
        [list] { list->Update(); });
    list->ScrollToChosen();
  });
}

// The window of a line, which has a page for each of its chapters.
void OfferLine(StageType type) {
  const Name key = TraitsOf(type).view;
  Offer(key, TraitsOf(type).name, [type] {
    std::vector<Page> pages;
    for (const Id<ChapterRow>& chapter : StageLineRow::kTable.At(+type).Chapters) {
      pages.push_back({chapter->name, {chapter->id}});
    }
    return pages;
  });
  // Nobody comes back to it from a stage. A new link leads to where the player is.
  UserMgr().RemoveEvent(key);
  UserMgr().AddEvent(key, {"c_enter_place"}, [key](const Raised& event) {
    const Ref<clsCoreScene>& scene = sceneMgr().GetCurScene();
    if (!scene || scene->GetId() != event[3]) uiMgr().Release(key, true);
  });
}

bool IsInGate(const Value& SceneId, const Vec3& place) {
  constexpr int kGateArea = 990;
  const SceneFile* const file = SceneFile::kTable.Find(SceneId);
  return file && std::ranges::any_of(file->TriggerInfo, [&](const SceneFile::Trigger& trigger) {
           return trigger.AreaId == kGateArea && trigger.spot.Holds({place.x, place.z});
         });
}

}  // namespace

void OfferStageViews() {
  // A chapter with a name has a page of its own.
  Offer("StageView"_n, "选择关卡", [] {
    std::vector<Page> pages{{kMainPage, {}}};
    for (const int id : RadarMgr::GetChapterList()) {
      const ChapterRow* const chapter = ChapterRow::kTable.Find(id);
      const bool hasPage = chapter && !chapter->name.empty();
      hasPage ? pages.push_back({chapter->name, {id}}) : pages[0].chapters.push_back(id);
    }
    pages.push_back({"精英", RadarMgr::GetChapterList({}, "精英"_n)});
    return pages;
  });
  OfferLine(STAGE_STORY_EXPEND_TYPE);
  OfferLine(STAGE_TRIAL_TYPE);
}

std::string NumberOf(const StageRow& row) {
  const bool isNumbered = std::isdigit(static_cast<unsigned char>(row.name[0]));
  return isNumbered ? row.name.substr(0, row.name.find(' ')) : row.name;
}

std::string WayToOpen(const StageRow& row) {
  if (const StageLineRow* const line = row.Line()) {
    const Value &feature = line->Feature->fields, &level = feature["TeamLvRe"_n];
    if (level && !Client::Current().Get<FuncOpenService>().IsFuncOpen(line->Feature.Key())) {
      return text::Format("%d级开放%s", {level, feature["Name"_n]});
    }
  }
  if (!row.Before()) return "尚未开放";
  return text::Format("通关%s后开放", {NumberOf(*row.Before())});
}

void ShowStage(int StageId) {
  const StageRow* const row = StageRow::kTable.Find(StageId);
  if (row && RadarMgr::OtherCityOf(row->ChapterID)) return npcTalk().MoveToStagePoint(StageId);
  uiMgr().Show(TraitsOf(row && row->Line() ? row->type : STAGE_NORMAL_TYPE).view, {StageId});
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
  if (!SceneUnitMgr().IsInAutoMove() && !uiMgr().IsUiShow("StageView"_n)) ShowStageView();
}
