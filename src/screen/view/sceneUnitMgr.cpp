/*
 * Owns the units over a scene and decides when they come and go. Need makes them on demand and
 * replaces one whose node has gone. Changes of combat power can be gathered and level-ups are, so
 * that several show as one; level-ups then wait their turn in the pop-up queue. Notices are kept
 * in two lists, one of what there is to show and one of the items that have a place, so they
 * outlive the items. ClearData also forgets what has been gathered.
 */
#include "screen/view/sceneUnitMgr.h"

#include <utility>

#include "base/client.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/sceneObj.h"
#include "screen/scene/services.h"
#include "screen/view/hudUnits.h"
#include "screen/view/popupMgr.h"
#include "screen/view/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"

namespace {

template <class Service>
const Service& Neighbour() {
  return Client::Current().Get<Service>();
}

// Makes a unit, unless it is there. Its node may have gone with the scene.
template <class Unit, class Place>
Unit& Need(std::unique_ptr<Unit>& unit, Place place) {
  if (unit && unit->GetUiParent()) return *unit;
  Destroy(unit);
  unit = std::make_unique<Unit>();
  unit->OnCreate();
  // Runs for a new unit only; one that is still there keeps its place, whatever the caller passes.
  place(*unit);
  return *unit;
}

auto OnLayer(Name layer) {
  return [layer](clsComp2D& unit) { sceneMgr().AddView(unit, layer); };
}

// Comes and goes with the city's own HUD, if there is one. The lowest lies below what that opens.
auto InCityHud(bool lowest = false) {
  return [lowest](clsComp2D& unit) {
    // Looked up when the unit is placed, not when the closure is made.
    const Ref<clsCompBaseUI> hud = uiMgr().GetUiViewObj("main/mainSceneUi"_n);
    hud ? unit.JoinIn(*hud, lowest) : sceneMgr().AddView(unit, "MENU"_n);
  };
}

std::string FuncName(const Value& row) {
  return (row["ShowName"_n] ? row["ShowName"_n] : row["Name"_n]).ToText();
}

}  // namespace

clsSceneUnitMgr& SceneUnitMgr() { return Client::Current().Get<clsSceneUnitMgr>(); }

clsSceneUnitMgr::clsSceneUnitMgr() = default;
clsSceneUnitMgr::~clsSceneUnitMgr() = default;

// ---- Combat power

void clsSceneUnitMgr::ChangeFightSwitch(bool on) {
  m_FightFlag = on;
  if (!on) ClearFightUnit();
}

// Switching it off shows what has been gathered as a single change.
void clsSceneUnitMgr::DelaySwitch(bool on) {
  m_DelayFlag = on;
  if (on) return;
  // Emptied before the call, so that the next delay starts afresh. The flag has to be off by now,
  // or the call would only gather the values again.
  const auto from = std::exchange(m_PreValue, {}), to = std::exchange(m_NewValue, {});
  if (from && to) ShowFightChange(*from, *to);
}

void clsSceneUnitMgr::ShowFightChange(double PreValue, double NewValue, bool IsMercenry) {
  if (!m_FightFlag || Neighbour<HeroPowerService>().IsOpen() == IsMercenry) return;
  if (m_DelayFlag) {
    // Keeps the first old value and the last new one: 100 to 120 and then 120 to 150 will show as
    // 100 to 150.
    if (!m_PreValue) m_PreValue = PreValue;
    m_NewValue = NewValue;
    return;
  }
  // Comes after the gathering, so changes that cancel out, such as 100 to 120 and back, show
  // nothing in the end.
  if (PreValue == NewValue || !sceneMgr().IsMainScene()) return;
  // Need would otherwise return the unit still in view, in the middle of its appearance.
  ClearFightUnit();
  clsFightChangeUnit& unit = Need(m_FightUnit, OnLayer("NOTICE"_n));
  unit.AppearHandle([this] { ClearFightUnit(); });
  unit.ChangeFight(PreValue, NewValue, IsMercenry);
}

void clsSceneUnitMgr::ClearFightUnit() { Destroy(m_FightUnit); }

// ---- Team level

void clsSceneUnitMgr::ShowLevelUp(int PreLevel, int NewLevel) {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  const int strength = hero ? hero->GetByName("Strength"_n).Int() : 0;
  const auto& mercenaries = Neighbour<MercenaryService>();
  // The starting level is set only by the first call since the last panel: 10 to 11 and then 11 to
  // 13 show as 10 to 13.
  if (!m_LvUp) m_LvUp = {.Level = {PreLevel}, .MaxLv = {mercenaries.GetMaxLv(PreLevel)}};
  TeamLvUp& up = *m_LvUp;
  up.Level.to = NewLevel;
  up.MaxLv.to = mercenaries.GetMaxLv(NewLevel);
  const double bonus = CONST()["STRENGTH_CONST"]["CORPS_LEVEL_UP_ADD_STRENGTH_VALUE"].Number();
  const double levels = static_cast<double>(NewLevel) - up.Level.from;
  // With a strength of 80, a bonus of 20 and levels 10 to 13 this is 80 to 140. Without a hero it
  // counts from 0.
  up.Strength = {strength, Value(strength + bonus * levels).Int()};

  const Value features = ALLSETTING("FUNCOPEN_CFG"_n)["OpenCfg"_n];
  // Each call covers the whole range since the first level, so keeping the earlier names would
  // double them.
  up.OpenFuncs.clear();
  up.SoonFuncs.clear();
  for (const auto& [id, row] : features) {
    const int level = row["TeamLvRe"_n].Int();
    // From 10 to 13 the features of levels 11, 12 and 13 count as opened, and those of 14 as
    // coming soon unless they are open already.
    if (level > up.Level.from && level <= NewLevel) up.OpenFuncs.push_back(FuncName(row));
    const bool isNext = level == NewLevel + 1;
    if (isNext && !Neighbour<FuncOpenService>().IsFuncOpen(id)) {
      up.SoonFuncs.push_back(FuncName(row));
    }
  }
  popupMgr().AddFirstPopup([this] { ShowLvUpPanel(); });
}

void clsSceneUnitMgr::ShowLvUpPanel() {
  if (!m_LvUp) return popupMgr().EndPopupView();  // an earlier step has shown it, too
  m_LvUpPanel = std::make_unique<clsTeamLvUpPanel>();
  // Tied to the destruction and not to the button, so the queue moves on however the panel ends.
  m_LvUpPanel->SetDestroyFunc([] { popupMgr().EndPopupView(); });
  m_LvUpPanel->OnCreate([this] { Destroy(m_LvUpPanel); });
  sceneMgr().AddView(*m_LvUpPanel);
  // Emptied as it is shown: a later level-up starts a new range, and steps still queued for this
  // one end at once.
  m_LvUpPanel->UpdateView(*std::exchange(m_LvUp, {}));
}

// Left to go with its node, it would hold up all later pop-ups.
void clsSceneUnitMgr::CloseLevelUpOn(const Node& scene) {
  if (m_LvUpPanel && m_LvUpPanel->GetUiParent()->IsIn(scene)) Destroy(m_LvUpPanel);
}

// ---- Single units

void clsSceneUnitMgr::ShowAutoMoveUnit(bool on) {
  if (on == IsInAutoMove()) return;
  guide().LookAgain();
  // m_MoveUnit cannot be null here: off differs from IsInAutoMove() only while the effect has a
  // parent.
  if (!on) return m_MoveUnit->RemoveFromParent();
  constexpr int kAutoMove = 1781;  // effect
  const auto [flash, clip] = resMgr().CreateGuiFlash(kAutoMove);
  flash->SetPosition(640, 260);
  sceneMgr().AddView(flash, "View"_n, true);  // below the windows
  flash->Play(clip, true);
  m_MoveUnit = flash;
}

// An effect that has lost its parent no longer counts, so the next call makes a new one.
bool clsSceneUnitMgr::IsInAutoMove() const { return m_MoveUnit && m_MoveUnit->GetParent(); }

void clsSceneUnitMgr::ShowPlayerHeadUnit(const Ref<clsBaseSceneObj>& Player) {
  if (!Player) return Destroy(m_PlayerHeadUnit);
  Need(m_PlayerHeadUnit, InCityHud()).UpdateView(*Player);
}

void clsSceneUnitMgr::ShowSwitchSceneUnit(const Value& SceneId, const Value& NpcId,
                                          const Value& StageId) {
  if (!SceneId) return Destroy(m_SwitchSceneUnit);
  uiMgr().CloseAllUi();  // the way may begin in a window, which covers the city's screen
  Need(m_SwitchSceneUnit, InCityHud()).UpdateView(SceneId, NpcId, StageId);
}

// Without a Count the buff is removed. No strip is made for that, and the strip goes with its last
// buff.
void clsSceneUnitMgr::ShowBuffUnit(int BuffId, std::optional<int> Count, double LeftTime) {
  if (Count) return Need(m_BuffUnit, OnLayer("UI"_n)).AddBuff(BuffId, *Count, LeftTime);
  if (!m_BuffUnit) return;
  m_BuffUnit->DelBuff(BuffId);
  if (!m_BuffUnit->IsCheckShow()) Destroy(m_BuffUnit);
}

void clsSceneUnitMgr::HideBuffUnit() {
  if (m_BuffUnit) m_BuffUnit->SetVisible(false);
}

// ---- Notices

void clsSceneUnitMgr::AddNoticeUnit(Name Key, Notice notice) {
  m_NoticeObjList[Key] = std::move(notice);
  // Elsewhere the notice just stays in the list until UpdateNoticeUnit shows it.
  if (sceneMgr().IsMainScene()) ShowNoticeUnit(Key);
}

void clsSceneUnitMgr::RemoveNoticeUnit(Name Key) {
  m_NoticeObjList.Erase(Key);
  auto* const item = m_NoticeItemList.Find(Key);
  // It had no place, so none becomes free for another.
  if (!item) return;
  Destroy(*item);
  m_NoticeItemList.Erase(Key);
  for (const auto& [waiting, notice] : m_NoticeObjList) {
    // The free place goes to the first notice still waiting. ShowNoticeUnit sorts the row itself,
    // hence the return.
    if (!m_NoticeItemList.Has(waiting)) return ShowNoticeUnit(waiting);
  }
  SortNoticeUnits();
}

void clsSceneUnitMgr::UpdateNoticeUnit() {
  // Walks over a copy of the keys, because RemoveNoticeUnit erases from the list.
  std::vector<Name> keys;
  for (const auto& [key, notice] : m_NoticeObjList) keys.push_back(key);
  for (const Name key : keys) {
    const double end = m_NoticeObjList[key].EndTime;
    // An EndTime of 0 or less means no end. With 500, the notice still shows at 500 and goes after
    // that.
    end > 0 && end < TimeMgr().GetTime() ? RemoveNoticeUnit(key) : ShowNoticeUnit(key);
  }
}

Ref<clsNoticeItem> clsSceneUnitMgr::GetNoticeUnitByKey(Name Key) const {
  const auto* const item = m_NoticeItemList.Find(Key);
  return item ? Ref<clsNoticeItem>(*item) : nullptr;
}

// As many as have room beside each other. The others wait.
void clsSceneUnitMgr::ShowNoticeUnit(Name Key) {
  constexpr std::size_t kMost = 8;
  // A full row keeps out only new keys; an item that has its place is still updated.
  if (!m_NoticeItemList.Has(Key) && m_NoticeItemList.Size() >= kMost) return;
  Need(m_NoticeItemList[Key], InCityHud(true)).UpdateView(m_NoticeObjList[Key]);
  SortNoticeUnits();
}

void clsSceneUnitMgr::SortNoticeUnits() {
  // The row starts at 620 in steps of 80, so the eighth item stands at 1180.
  double x = 620;
  for (const auto& [key, item] : m_NoticeItemList) {
    item->SetPosition(x, 520);
    x += 80;
  }
}

// Leaves m_NoticeObjList alone, so the items can be made again from it.
void clsSceneUnitMgr::ClearNoticeUnits() {
  for (auto& [key, item] : m_NoticeItemList) Destroy(item);
  m_NoticeItemList.Clear();
}

// ---- The end

void clsSceneUnitMgr::ClearAllUnits() {
  ClearFightUnit();
  ShowAutoMoveUnit(false);
  Destroy(m_PlayerHeadUnit);
  Destroy(m_BuffUnit);
  ClearNoticeUnits();
}

void clsSceneUnitMgr::ClearData() {
  m_NoticeObjList.Clear();
  // A level-up step still in the queue finds nothing and ends its turn without a panel.
  m_LvUp.reset();
  Destroy(m_LvUpPanel);
  m_DelayFlag = false;
  m_PreValue.reset();
  m_NewValue.reset();
  ClearAllUnits();
}
