// What the tutorial's rules may ask and do.

#include <algorithm>

#include "base/client.h"
#include "base/rule/ruleBook.h"
#include "base/setting.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/badge.h"
#include "feature/cityService.h"
#include "feature/friend/friend.h"
#include "feature/funcOpenRow.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/companionWindow.h"
#include "feature/growth/skillRows.h"
#include "feature/growth/skills.h"
#include "feature/guide/guideMgr.h"
#include "feature/quest/npcTalk.h"
#include "feature/quest/taskMgr.h"
#include "feature/worn/weaponWindow.h"
#include "host/gui/list.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "record/mercenaryData.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/viewCall.h"
#include "world/object/clsSceneObj.h"
#include "world/overhead/titleNpcComp.h"

namespace GuideApi {
namespace {

// ---- The hero and its quests

bool HasLevel(int lowest, int highest) {
  const int level = UserMgr().Hero()->GetLevel();
  return level >= lowest && level <= highest;
}
bool IsUnderWay(Id<QuestRow> quest) { return TaskMgr().IsCurTask(quest.Int()); }
bool IsDone(Id<QuestRow> quest) { return TaskMgr().IsDoneTask(quest.Int()); }
bool IsIn(int status, Id<QuestRow> quest) { return TaskMgr().JudgeTaskStatus(quest.Int(), status); }
bool IsOffered(Id<QuestRow> quest) { return IsIn(TASK_STATUS_ACC, quest); }
bool IsAccepted(Id<QuestRow> quest) { return IsIn(TASK_STATUS_HAS, quest); }
bool IsFulfilled(Id<QuestRow> quest) { return IsIn(TASK_STATUS_SUB, quest); }
bool HasLoopTask() { return !TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP).empty(); }
bool HasDoneLoopTask() {
  return std::ranges::any_of(TaskMgr().GetTaskDataByType(TASK_TYPE_LOOP),
                             [](const auto& task) { return task.second.LoopTimes > 1; });
}
int LoopRound() { return TaskMgr().GetCurLoopRound(); }  // counts from 0
bool HasFriend() { return FriendMgr().HasFriends(); }
bool IsUnlocked(Id<FuncOpenRow> feature) {
  return Client::Current().Get<FuncOpenService>().IsFuncOpen(feature.Key());
}
bool HasItems(Id<ItemRow> item, double count) {
  return bag().GetItemAmountByItemId(item.Int()) >= count;
}
bool HasCompanion(Id<MercenarySheetRow> companion) {
  return static_cast<bool>(UserMgr().Hero()->FindMercenary(companion.Int()));
}
bool CanLearn(Id<MercenarySheetRow> companion) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  return record && !UserMgr().Hero()->KnowsAll(*record);
}
// By the place that the piece has in the companion's next rank.
bool WearsForNextRank(Id<MercenarySheetRow> companion, int slot) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  const CompanionRankRow* const next =
      record ? CompanionRankRow::After(record->GetRankLv()) : nullptr;
  return next && IsWorn(record->GetItems(), next->Items.at(slot - 1).Int());
}
bool HasRankedUp(Id<MercenarySheetRow> companion) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  return record && record->GetRankLv() > 0;
}
// Whoever of the line-up it may be.
template <class Fits>
bool AnyFights(const Fits& fits) {
  return std::ranges::any_of(UserMgr().Hero()->Roster(), [&](const auto& entry) {
    return Fights(*entry.second) && fits(*entry.second);
  });
}
bool HasRankedUpCompanion() {
  return AnyFights([](const clsMercenaryData& companion) { return companion.GetRankLv() > 0; });
}
bool HasLineUp() {
  return AnyFights([](const clsMercenaryData& /*companion*/) { return true; });
}
bool HasCompanionAbove(int level) {
  return AnyFights(
      [=](const clsMercenaryData& companion) { return companion.GetMLevel() > level; });
}
bool IsInLineUp(Id<MercenarySheetRow> companion) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  return record && Fights(*record);
}
bool HasRuneIn(Id<MercenarySheetRow> companion, int slot) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  return record && slot >= 1 && slot <= kRuneSlots && RunesIn(*record)[slot - 1];
}
// Of any companion, in the first place of its weapon.
bool WeaponHasRune() {
  return std::ranges::any_of(UserMgr().Hero()->Roster(), [](const auto& entry) {
    return static_cast<bool>(RunesIn(*entry.second).front());
  });
}
int Captain() { return UserMgr().Hero()->GetUseMid().Int(); }
// The first of the captain's, which their window shows.
bool CaptainHasRaisedSkill() { return learnt().GetSkillLevelById(SkillsOf(Captain()).front()) > 1; }
bool CaptainHasTalent() { return learnt().GetGiftLevelById(TalentsOf(Captain()).front()) > 0; }
bool WearsFashion(Id<MercenarySheetRow> companion, Id<ItemRow> fashion) {
  const Ref<clsMercenaryData> record = UserMgr().Hero()->FindMercenary(companion.Int());
  const Ref<clsItemData> worn = record ? bag().GetItemDataByUid(record->GetFashion()) : nullptr;
  return worn && worn->GetItemId() == fashion.Int();
}

bool WearsSort(Name sort) {
  return std::ranges::any_of(bag().GetItemBySort(sort),
                             [](const Ref<clsItemData>& item) { return item->IsWorn(); });
}
bool WearsAccessory() { return !bag().GetFurnishAccessoryItem().empty(); }

// ---- Stages

bool HasStage(Id<StageRow> stage) { return StageRecords().stages.contains(stage.Int()); }
bool IsBossBoxOpen(Id<StageRow> stage) { return StageRecords().OpenBossBox.contains(stage.Int()); }
bool IsStarBoxOpen(Id<ChapterRow> chapter, int step) {
  return StageRecords().OpenStarBox.contains({chapter.Int(), step});
}

// ---- What shows

bool IsPreviousStepOver(GuideContext& c) { return c.guide.APILastStepFinish(false); }
bool IsPreviousStepSkipped(GuideContext& c) { return c.guide.APILastStepFinish(true); }
bool IsScene(Name name) { return sceneMgr().IsCurScene(name.Text()); }
bool IsTopView(const ViewCall& view) { return uiMgr().GetCurUiName() == view.key; }
bool IsAnyViewOpen() { return !uiMgr().GetCurUiName().Empty(); }
bool IsAnyPageOpen() { return !uiMgr().GetLastUiViewFile().Empty(); }
bool IsOnPage(Id<GuideWidgetRow> view) { return uiMgr().GetLastUiViewFile() == view->UiFile; }
using Panel = clsNpcTalkMgr::Panel;
bool IsInNpcDialog() { return NpcTalkMgr().GetPanel() == Panel::Dialog; }
bool IsInNpcMenu() { return NpcTalkMgr().GetPanel() == Panel::Menu; }
bool IsInNpcTalk() { return NpcTalkMgr().GetPanel() == Panel::Talk; }
// By the check of its badge.
bool HasBadge(Id<BadgeRow> check) { return RedDotMgr().ResultOf(check.Int()) > 0; }
// By the check that marks a companion, which is the captain unless another is named.
bool CompanionHasBadge(Id<BadgeRow> check, Id<MercenarySheetRow> companion) {
  return RedDotMgr().HoldsFor(check.Int(), {companion.Int() ? companion.Int() : Captain()});
}
// Each way to play has a window of its own, which shows once it is chosen.
bool IsMethodChosen(int method) {
  const Value& row = setting().Get("setting/method_cfg"_n)[method];
  return row && uiMgr().GetCurUiName() == ViewCall(row["Opens"_n]).key;
}
bool IsInAutoMove() { return SceneUnitMgr().IsInAutoMove(); }

// ---- Before a step

// What has no place of its own in a layout gets this one, for steps to point at.
void PointAt(const Ref<Node>& widget) {
  const Ref<clsCompBaseUI> screen = uiMgr().GetUiViewObj("main/mainSceneUi"_n);
  if (screen && widget) screen->GetAllUIComps()["m_GuideNode"_n] = widget;
}

// The mark over somebody's head.
void PointAtNpc(std::string_view name) {
  if (!Cur3DScene()) return;
  Cur3DScene()->GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    clsSceneObj* const object = AsSceneObj(&entry);
    auto* const plate = object ? object->GetCompObj<clsTitleNpcComp>() : nullptr;
    if (!plate || !plate->GetStatusPanel() || object->GetByName("Name"_n) != name) return;
    PointAt(plate->GetStatusPanel());
  });
}
void PointAtCompanion(Id<MercenarySheetRow> companion) {
  PointAt(ButtonOfCompanion(companion.Int()));
}
// What can be done with it now, on the page of the companion that is chosen.
void PointAtFashion(Id<ItemRow> fashion) {
  const Ref<clsCompBaseUI> page = uiMgr().GetUiViewObj("companion/fashions"_n);
  if (!page) return;
  for (const auto& row : page->Rows("List"_n)) {
    if (row->Comp<Label>("NameLab"_n).GetText() != fashion->name) continue;
    for (const Name button : {"MakeBtn"_n, "WearBtn"_n, "TakeOffBtn"_n}) {
      if (row->Comp(button).IsVisible()) PointAt(&row->Comp(button));
    }
  }
}
void ShowMenuPage(int page) { cityService().ShowMenuPage(page); }
// Of the bar of features, which has two pages.
void ScrollFeatures(double percent) { ShowMenuPage(percent < 50 ? 1 : 2); }
bool ScrollList(Name layout, Name widget, double percent, bool isHorizontal) {
  const Ref<clsCompBaseUI> view = uiMgr().GetUiViewObj(layout);
  const Ref<List> list = view ? view->GetCompsByName<List>(widget) : nullptr;
  if (!list) return false;
  const double way = -list->MaxScroll() * std::clamp(percent, 0.0, 100.0) / 100;
  const Vec2 at = list->Container()->GetPosition();
  list->Container()->SetPosition(isHorizontal ? way : at.x, isHorizontal ? at.y : way);
  return true;
}
bool ScrollTo(Id<GuideWidgetRow> widget, double percent, bool isHorizontal) {
  return widget && ScrollList(widget->UiFile, widget->UiComp, percent, isHorizontal);
}
void ScrollMethods(double percent) { ScrollList("method/view"_n, "List"_n, percent, false); }
void StopWalking() {
  if (clsSceneObj* const hero = BoundHero()) hero->CancelMoveTo();
}
void CloseViews() { uiMgr().CloseAllUi(); }

}  // namespace
}  // namespace GuideApi

void GuideContext::Describe(RuleBook<GuideContext>& book) {
  book.Add<GuideApi::HasLevel>(1, {1, 99999999});
  book.Add<GuideApi::IsUnderWay>(2);
  book.Add<GuideApi::IsDone>(3);
  book.Add<GuideApi::IsOffered>(4);
  book.Add<GuideApi::IsAccepted>(5);
  book.Add<GuideApi::IsFulfilled>(6);
  book.Add<GuideApi::IsUnlocked>(7);
  book.Add<GuideApi::HasStage>(8);
  book.Add<GuideApi::IsBossBoxOpen>(9);
  book.Add<GuideApi::IsStarBoxOpen>(10, {1});
  book.Add<GuideApi::IsPreviousStepOver>(11);
  book.Add<GuideApi::IsPreviousStepSkipped>(12);
  book.Add<GuideApi::IsScene>(13);
  book.Add<GuideApi::IsTopView>(14);
  book.Add<GuideApi::IsAnyViewOpen>(15);
  book.Add<GuideApi::IsAnyPageOpen>(16);
  book.Add<GuideApi::IsOnPage>(17);
  book.Add<GuideApi::ScrollTo>(18, {false});
  book.Add<GuideApi::ScrollFeatures>(19);
  book.Add<GuideApi::ScrollMethods>(20);
  book.Add<GuideApi::PointAtNpc>(21);
  book.Add<GuideApi::PointAtCompanion>(22);
  book.Add<GuideApi::PointAtFashion>(23);
  book.Add<GuideApi::ShowMenuPage>(24);
  book.Add<GuideApi::StopWalking>(25);
  book.Add<GuideApi::IsMethodChosen>(26);
  book.Add<GuideApi::CloseViews>(27);
  book.Add<GuideApi::HasLineUp>(28);
  book.Add<GuideApi::HasCompanionAbove>(29);
  book.Add<GuideApi::HasRankedUpCompanion>(30);
  book.Add<GuideApi::WearsSort>(31);
  book.Add<GuideApi::HasItems>(32, {1});
  book.Add<GuideApi::WearsAccessory>(33);
  book.Add<GuideApi::IsInNpcDialog>(34);
  book.Add<GuideApi::IsInNpcMenu>(35);
  book.Add<GuideApi::IsInNpcTalk>(36);
  book.Add<GuideApi::IsInAutoMove>(37);
  book.Add<GuideApi::HasRuneIn>(38);
  book.Add<GuideApi::WearsForNextRank>(39);
  book.Add<GuideApi::HasCompanion>(40);
  book.Add<GuideApi::IsInLineUp>(41);
  book.Add<GuideApi::WearsFashion>(42);
  book.Add<GuideApi::HasLoopTask>(43);
  book.Add<GuideApi::LoopRound>(44);
  book.Add<GuideApi::HasBadge>(45);
  book.Add<GuideApi::CanLearn>(46);
  book.Add<GuideApi::WeaponHasRune>(47);
  book.Add<GuideApi::CompanionHasBadge>(48, {0});
  book.Add<GuideApi::CaptainHasRaisedSkill>(49);
  book.Add<GuideApi::CaptainHasTalent>(50);
  book.Add<GuideApi::HasDoneLoopTask>(51);
  book.Add<GuideApi::HasRankedUp>(52);
  book.Add<GuideApi::HasFriend>(53);
}
