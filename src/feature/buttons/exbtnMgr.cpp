/*
 * Keeps groups of quest buttons on the HUD in step with the rules in the setting tables, and runs
 * what a tap on one sets off. A request for a check starts a short timer; the pass that follows
 * removes groups whose scene or check no longer fits and builds those that are missing. Quest data
 * is taken once, when a group is built, and lent to each tap as a context. A tap passes the
 * cooldown and its own check, then runs its rule and may leave delayed rules and a progress bar as
 * timers on the hero.
 */
#include "base/callout.h"
#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "core/nameMap.h"
#include "feature/buttons/exbtnRow.h"
#include "host/gui/node.h"
#include "screen/scene/base3DScene.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/resMgr.h"
#include "screen/widget/resRows.h"
#include "world/overhead/hpStrandComp.h"
#include "world/overhead/widgets.h"

// The buttons that some quests add to the city's screen, for what is neither a fight nor a talk:
// gestures before an NPC, sweeping, fireworks, gathering.
class clsExBtnMgr : public ExBtnService {
 public:
  clsExBtnMgr();

  void CheckTaskBtn() override;  // soon, and once for several calls
  void ClearData() override;

 private:
  // Taps and cooldown last as long as the group: once it is removed and built again, both start
  // from 0.
  struct Btn {
    int HitCount = 0;
    std::int64_t ReadyAt = 0;  // host's ms
    Ref<Node> Obj;
  };
  struct Group {
    ExBtnContext::Data data;
    std::map<int, Btn> Btns;
  };

  void DoCheckTaskBtn();
  void CreateExBtnGroup(const ExBtnGroupRow& row, clsBaseFighter& hero);
  void DelExBtnGroup(Name GroupName);
  Ref<Node> CreateExBtn(const ExBtnRow& row, bool IsAlone);
  void OnExBtnClick(Name GroupName, const ExBtnRow& row);

  NameMap<Group> m_Groups;  // that show
  // 0 means that no check is pending.
  int m_Timer = 0;          // of the next check
};

const RowTable<ExBtnRow> ExBtnRow::kTable("setting/exbtn_cfg", "BtnData");
const RowTable<ExBtnGroupRow> ExBtnGroupRow::kTable("setting/exbtn_cfg", "BtnGroupData");

void ExBtnRow::Read(RowReader& in) {
  in.Key(BtnId);
  REQUIRED_FIELDS(in, BtnName, BtnRes, IconRes, UINode);
  FIELDS(in, Desc, BgRes, CDTime, MaxHit, PreHitFunc, HitFunc, Later, BarTime, OnBarEnd);
  in.CheckAs<Id<ButtonRow>>({"BtnRes"});
  in.CheckAs<Id<PictureRow>>({"IconRes", "BgRes"});
}

void ExBtnGroupRow::Read(RowReader& in) {
  in.Key(BtnGoupName);
  REQUIRED_FIELDS(in, CheckType, SceneType, BtnList, CheckFunc);
  FIELDS(in, TaskId, CreateFunc);
}

namespace {

// Unless the hero goes before, or does the same again.
void RunLater(clsBaseFighter& hero, const std::string& key, int ms, const ExBtnRule& rule,
              const ExBtnContext::Data& data, const Closure<void()>& before = {}) {
  // A pending run under the same key is dropped, so the rule runs once, counted from the latest
  // call.
  hero.RemoveTimer(key);
  // The data is copied, so the rule still knows its quest if the group has gone meanwhile. The
  // rule is held by reference and must outlive the timer, as those in the row tables do. Dividing
  // by 1000.0 keeps fractions: 1500 ms is 1.5 s.
  hero.CreateTimer(key, ms / 1000.0, false, [&hero, &rule, data, before] {
    if (before) before();
    ExBtnContext context{hero, data};
    rule(context);
  });
}

void ReadBar(clsBaseFighter& hero, const ExBtnRow& row, const ExBtnContext::Data& data) {
  constexpr double kAbove = 100;
  auto* bar = hero.GetCompObj<clsHpStrandComp>();
  // The component is set up at the first bar and found again by later ones.
  if (!bar) {
    bar = &hero.AddCompObj<clsHpStrandComp>(hero);
    bar->ShowHpProgress("战斗_阵营血条1"_n);
    bar->HideHaemal();
  }
  bar->ShowPrepareProgress(row.BarTime, row.BtnName, true, kAbove);
  hero.AddStatus("Frozen"_n);
  // One key serves all bars: a new bar cancels the end of the earlier one, whose OnBarEnd then
  // never runs. Frozen is lifted by the timer that remains, before its rule runs.
  RunLater(hero, "采集读条", row.BarTime, row.OnBarEnd, data,
           [&hero] { hero.DelStatus("Frozen"_n); });
}

}  // namespace

void AddQuestButtons(Client& client) { client.Add<clsExBtnMgr>(); }

clsExBtnMgr::clsExBtnMgr() { Client::Current().Provide<ExBtnService>(*this); }

// The widgets go with the screen that holds them.
void clsExBtnMgr::ClearData() {
  // The id must go back to 0 along with the timer, or CheckTaskBtn would take a check as pending
  // and start no more.
  callout().Remove(std::exchange(m_Timer, 0));
  m_Groups.Clear();
}

void clsExBtnMgr::CheckTaskBtn() {
  constexpr double kSoon = 0.1;
  // Further calls are absorbed and do not put the check off.
  if (m_Timer) return;
  m_Timer = callout().Call(kSoon, false, [this] {
    // Cleared before the pass, so that a request made during it can start a new timer.
    m_Timer = 0;
    DoCheckTaskBtn();
  });
}

// A group that shows keeps its buttons as they are.
void clsExBtnMgr::DoCheckTaskBtn() {
  constexpr int kByQuests = 1;
  clsBaseFighter* const hero = HeroFighter();
  if (!hero) return;
  const Value& sceneType = hero->GetCurScene()->GetSceneCfg()["SceneType"_n];
  for (const ExBtnGroupRow& row : ExBtnGroupRow::kTable) {
    if (row.CheckType != kByQuests) continue;
    // A new context for each row, so nothing that one group's rule fills in reaches the next.
    ExBtnContext context{*hero};
    // The scene type is compared first; in other scenes the check is not run at all.
    if (sceneType.AsName() != row.SceneType || !row.CheckFunc.Holds(context)) {
      DelExBtnGroup(row.BtnGoupName);
    } else if (!m_Groups.Has(row.BtnGoupName)) {
      CreateExBtnGroup(row, *hero);
    }
  }
}

void clsExBtnMgr::CreateExBtnGroup(const ExBtnGroupRow& row, clsBaseFighter& hero) {
  ExBtnContext context{hero};
  // Must come before the group is made, which copies the data that this rule fills in.
  row.CreateFunc(context);
  Group group{context.data, {}};
  for (const Id<ExBtnRow>& button : row.BtnList) {
    const Ref<Node> panel = CreateExBtn(*button, row.BtnList.size() == 1);
    if (!panel) continue;
    group.Btns[button.Int()].Obj = panel;
    // The button is the last child because CreateExBtn adds it last; keep that order. The handler
    // holds the group's name, not the group, so a tap after removal finds nothing and ends.
    panel->Children().back()->On(UiEvent::OnLButtonUp, [this, name = row.BtnGoupName, button] {
      OnExBtnClick(name, *button);
    });
  }
  // If no button found its place, nothing is stored and the next check tries again.
  if (!group.Btns.empty()) m_Groups[row.BtnGoupName] = group;
}

void clsExBtnMgr::DelExBtnGroup(Name GroupName) {
  const Group* const group = m_Groups.Find(GroupName);
  if (!group) return;
  for (const auto& [id, button] : group->Btns) button.Obj->RemoveFromParent();
  m_Groups.Erase(GroupName);
}

// Without its place on the screen there is none.
Ref<Node> clsExBtnMgr::CreateExBtn(const ExBtnRow& row, bool IsAlone) {
  constexpr double BtnW = 39.9, kGap = 10, kScale = 0.7;
  const Ref<clsCompBaseUI> hud = uiMgr().GetUiViewObj("main/mainSceneUi"_n);
  const Ref<Node> area = hud ? hud->GetCompsByName(row.UINode) : nullptr;
  if (!area) return {};
  const double before = static_cast<double>(area->ChildNodes().size());
  const Hold<Node> panel = resMgr().CreatePanel();
  // The gap is added once, not per button: x is 39.9 for the first, 129.7 with one child there and
  // 209.5 with two.
  panel->SetPosition(before > 0 ? BtnW + before * 2 * BtnW + kGap : BtnW, 0);
  panel->SetScale(kScale);
  area->AddChild(panel);
  if (IsAlone && !row.BgRes.Empty()) panel->AddChild(resMgr().CreateSprite(row.BgRes));
  overhead::CreateLabel(
      panel, {.fontSize = 20, .box = {110, 20}, .fontStyle = "m12"_n, .at = {0, 60}}, row.BtnName);
  const Hold<Button> button = resMgr().CreateButton(row.BtnRes);
  const Hold<Sprite> icon = resMgr().CreateSprite(row.IconRes);
  icon->SetScale(kScale);
  button->AddChild(icon);
  panel->AddChild(button);
  return panel;
}

void clsExBtnMgr::OnExBtnClick(Name GroupName, const ExBtnRow& row) {
  clsBaseFighter* const hero = HeroFighter();
  Group* const group = m_Groups.Find(GroupName);
  if (!hero || !group) return;
  Btn& button = group->Btns[row.BtnId];
  const std::int64_t now = host().time.NowMs();
  if (now < button.ReadyAt) return;
  ExBtnContext context{*hero, group->data};
  const Value allowed = row.PreHitFunc(context);
  // Only a boolean false refuses; other results let the tap through. A refused tap costs neither
  // cooldown nor count.
  if (allowed.IsBool() && !allowed) return;

  button.ReadyAt = now + row.CDTime;
  // With MaxHit 3 the third tap removes the button. The count is at least 1 here, so 0 or less
  // never matches. After the erase the reference button is dead and must not be used below.
  if (++button.HitCount == row.MaxHit) {
    button.Obj->RemoveFromParent();
    group->Btns.erase(row.BtnId);
  }
  row.HitFunc(context);
  // These rules get the data as HitFunc left it. The key holds only the delay, so another tap with
  // a delay of 500 replaces a pending one of 500, whichever button it came from.
  for (const auto& [ms, rule] : row.Later) {
    RunLater(*hero, "ExBtnDelayCall_" + std::to_string(ms), ms, rule, context.data);
  }
  if (row.BarTime) ReadBar(*hero, row, context.data);
}
