#include "city/lobby/campScene.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "base/setting.h"
#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/indicator/titleComp.h"
#include "core/text.h"
#include "feature/chat/chatStrip.h"
#include "feature/faction.h"
#include "feature/growth/companionRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/monsterMgr.h"
#include "record/userMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/digits.h"
#include "screen/widget/fontStyle.h"
#include "screen/widget/resMgr.h"
#include "world/object/clsSceneObj.h"
#include "world/object/findPathMgr.h"
#include "world/overhead/titleNpcComp.h"

namespace {

constexpr const char* kLobbyKey = "clsCampScene";

std::string LinesOf(const Table& ranks) {
  std::string lines;
  for (const auto& [place, row] : ranks) {
    lines += text::Format("%d. %s  %s  %d 分#r", {row["rank"_n], PlainText(row["name"_n].ToText()),
                                                  row["faction"_n], row["score"_n]});
  }
  return lines.empty() ? "还没有人得分" : lines;
}

}  // namespace

clsCampScene::clsCampScene() = default;
clsCampScene::~clsCampScene() = default;

// ---- Showing and hiding

void clsCampScene::OnShow(const Args& params) {
  clsBase3DScene::OnShow(params);
  Guarded([this] { InitUi(); });
  // Who is here is told anew, and perhaps by another server, which has not heard of the others.
  networkMgr().AddEvent(NetworkMgr::NETEVENT_CONNECTED, kLobbyKey, [this] { CleanUpFigherMap(); });
}

void clsCampScene::OnHide() {
  for (auto& frame : m_Frames) Destroy(frame);
  Destroy(m_TimeNumComp);
  m_Clock.End();
  Destroy(m_ReliveCountDownComp);
  Destroy(m_ChatMsgView);
  RemoveTimer("OnReliveCountDown"_n);
  UserMgr().RemoveEvent(kLobbyKey);
  networkMgr().RemoveEvent(NetworkMgr::NETEVENT_CONNECTED, kLobbyKey);
  Destroy(m_BaseUI);
  clsBase3DScene::OnHide();
}

std::optional<std::vector<PreLoadResEntry>> clsCampScene::GetPreLoadRes() {
  std::vector<PreLoadResEntry> flashes;
  for (const PreLoadResEntry& entry :
       clsBase3DScene::GetPreLoadRes().value_or(std::vector<PreLoadResEntry>())) {
    const bool isFlash = entry.type == PreLoadResEntry::Type::Flash;
    if (isFlash && !std::ranges::count(flashes, entry)) flashes.push_back(entry);
  }
  return flashes;
}

void clsCampScene::InitUi() {
  m_BaseUI = std::make_unique<clsCompBaseUI>();
  m_BaseUI->OnCreate("combat/campSceneUI");
  m_BaseUI->JoinIn(GetUiLayer("UI"_n));
  m_BaseUI->Show("MiniBg"_n, false);
  m_ChatMsgView = std::make_unique<clsChatMsgView>();
  m_ChatMsgView->OnCreate();
  m_ChatMsgView->JoinIn(&m_BaseUI->Comp("ChatNode"_n));
  m_BaseUI->OnClick("CloseBtn"_n, [this] {
    Open(kExit, "离开", "确定要离开战场吗？", "离开",
         [] { networkMgr().SendPto("s_leave_zhenying_fight_stage"_n, {"c_enter_place"_n}); });
  });
  m_BaseUI->OnClick("Btn1"_n, [this] { ShowChangeMerFrame(); });
  m_BaseUI->OnClick("Btn2"_n, [this] {
    Open(kRules, "规则", ALLSETTING("FACTION_CFG"_n)["ZHENYING_CONST"_n]["BattleRule"_n].ToText());
  });
  m_BaseUI->OnClick("Btn3"_n, [this] { ShowScoreFrame(); });

  const clsFactionDataMgr& factions = FactionDataMgr();
  m_BaseUI->Follow({"c_zhenying_fight_scene_info"_n}, [&] {
    m_BaseUI->Fill("NumLab1"_n, {factions.GetScenePlayerInfo().demons});
    m_BaseUI->Fill("NumLab2"_n, {factions.GetScenePlayerInfo().angels});
  });
  m_BaseUI->Follow({"c_zhenying_fight_stage_info"_n}, [&] {
    m_BaseUI->Fill("IntegralLab1"_n, {factions.GetIntegralData().demons});
    m_BaseUI->Fill("IntegralLab2"_n, {factions.GetIntegralData().angels});
  });
  m_BaseUI->Follow({"c_zhenying_mercenary_list"_n}, [this] { IsCheckMerNeedChange(); });
  m_BaseUI->Follow({"c_zhenying_fight_scene_own_info"_n}, [this] { IsCheckNeedShowDeadTime(); });
  m_BaseUI->Follow({"AddUser"_n, "UPDATE_FIGHTSTATUS"_n}, [this] { UpdateObjFightStatus(); });
  m_BaseUI->Follow(MonsterMgr(), {"AddMonster"_n}, [this] { UpdateObjFightStatus(); });
  UserMgr().AddEvent(
      kLobbyKey,
      {"c_zhenying_fight_status", "c_zhenying_fight_settle_panel", "c_zhenying_pvp_fighting"},
      [this](const Raised& event) {
        if (event.name == "c_zhenying_fight_status"_n) UpdateBattleStatus(false);
        if (event.name == "c_zhenying_pvp_fighting"_n) ShowMessage();
        if (event.name == "c_zhenying_fight_settle_panel"_n && event[0] == 1) ShowBattleEndFrame();
      });
  m_Status = clsFactionDataMgr::kNoBattle;
  UpdateBattleStatus(true);
  ShowMessage();
}

// ---- The battle

void clsCampScene::UpdateBattleStatus(bool isFirst) {
  const auto& [status, starttime, endtime] = FactionDataMgr().GetBattleStatusData();
  const bool begins = std::exchange(m_Status, status) == clsFactionDataMgr::kSoon &&
                      status == clsFactionDataMgr::kRunning;
  if (status == clsFactionDataMgr::kOver) {
    if (isFirst) for_caller().Send("s_zhenying_fight_settle_panel"_n, {1});
    return;
  }
  const bool isCounting =
      status == clsFactionDataMgr::kSoon || status == clsFactionDataMgr::kRunning;
  m_EndTime = isCounting ? std::optional(endtime) : std::nullopt;
  m_BaseUI->Show("TimeLab"_n, isCounting);
  m_BaseUI->Show("TimeNode"_n, false);
  UpdateTime();
  if (isCounting) Destroy(m_Frames[kEnd]);  // of the battle before
  if (begins && !isFirst) ShowFactionStarFrame();
}

void clsCampScene::OnUpdate() {
  clsBase3DScene::OnUpdate();
  UpdateTime();
}

void clsCampScene::UpdateTime() {
  constexpr double kLastMinute = 60;
  if (!m_EndTime || !m_BaseUI) return;
  const double left = std::max(*m_EndTime - TimeMgr().GetTime(), 0.0);
  const int seconds = static_cast<int>(left);
  m_BaseUI->Show("TimeNode"_n, left > 0 && left <= kLastMinute);
  if (left > 0 && left <= kLastMinute) {
    ShowDigits(m_TimeNumComp, m_BaseUI->Comp("TimeNode"_n), "战斗力新"_n, seconds,
               clsMainNumberComp::Centre);
  }
  if (left <= 0) m_EndTime.reset();
  m_Clock.Show(m_BaseUI->Comp("TimeLab"_n), seconds / 60, seconds % 60);
}

void clsCampScene::IsCheckMerNeedChange() {
  constexpr int kChooseAnother = 10439;
  Destroy(m_Frames[kCompanion]);
  if (!FactionDataMgr().NeedsOtherCompanion()) return;
  MessageMgr().AddMessageById(kChooseAnother);
  ShowChangeMerFrame();
}

void clsCampScene::IsCheckNeedShowDeadTime() {
  const auto tick = [this] {
    const double until = FactionDataMgr().GetIntegralInfo().re_live_time;
    const double left = std::floor(until - TimeMgr().GetTime());
    for (const Name part : {"ImageReliveBg"_n, "ImageRelive"_n, "NodeReliveTime"_n}) {
      m_BaseUI->Show(part, left > 0);
    }
    if (left <= 0) return RemoveTimer("OnReliveCountDown"_n);
    ShowDigits(m_ReliveCountDownComp, m_BaseUI->Comp("NodeReliveTime"_n), "主战斗力"_n, left,
               clsMainNumberComp::Centre);
  };
  RemoveTimer("OnReliveCountDown"_n);
  CreateTimer("OnReliveCountDown"_n, 0.5, true, tick);
  tick();
}

void clsCampScene::ShowMessage() {
  constexpr int kNewest = 4;
  std::string lines;
  for (const auto& report : FactionDataMgr().GetBattleMessages() | std::views::reverse |
                                std::views::take(kNewest) | std::views::reverse) {
    lines += (lines.empty() ? "" : "#r") + report.text;
  }
  m_BaseUI->SetText("MessageLab"_n, lines);
}

// ---- Whom one can fight

void clsCampScene::UpdateObjFightStatus() {
  const clsSceneObj* const hero = BoundHero();
  GetFighterMap().Walk([&](clsBaseSceneObj& entry) {
    clsSceneObj* const object = AsSceneObj(&entry);
    if (!object || object->HasHeroUid()) return;
    const bool isMonster = object->GetObjKind() == ObjKind::Monster;
    const bool isEnemy =
        object->GetObjKind() == ObjKind::Player && hero && object->GetCamp() != hero->GetCamp();
    if (!isMonster && !isEnemy) return;
    auto* button = object->GetCompObj<clsTitleNpcComp>();
    if (!button) button = &object->AddCompObj<clsTitleNpcComp>(*object, true);
    button->UpdateCombatBtnType(object->GetFightStatus().Int(1), true,
                                [this, isMonster, uid = object->GetObjUid()] {
                                  isMonster ? TalkToObj(uid) : ClickObjByUid(uid);
                                });
    const auto* const plate = object->GetCompObj<clsTitleComp>();
    if (const auto title = plate ? plate->GetTitlePosAndSize() : std::nullopt) {
      button->UpdateCombatBtnPos(*title);
    }
  });
}

void clsCampScene::TalkToObj(ObjUid uid) {
  constexpr double kNear = 200;
  FindPathMgr().Move2Target(
      nullptr, FindObj(uid), [this, uid] { ClickObjByUid(uid); }, kNear);
}

void clsCampScene::ClickObjByUid(ObjUid uid) {
  const clsSceneObj* const object = FindObj(uid);
  if (!object) return;
  const bool isMonster = object->GetObjKind() == ObjKind::Monster;
  const int id = isMonster ? object->GetByName("Id"_n).Int() : 0;
  networkMgr().SendPto(isMonster ? "s_challenge_monster"_n : "s_challenge_player"_n,
                       {"c_enter_place"_n}, {[id] { FactionDataMgr().SetChallengeMosntId(id); }},
                       {uid});
}

// ---- Frames

clsCompBaseUI& clsCampScene::Open(Frame frame, const std::string& layout, bool bBlock) {
  auto& view = m_Frames[frame];
  Destroy(view);
  view = std::make_unique<clsCompBaseUI>();
  view->OnCreate(layout, bBlock, true);
  view->JoinIn(GetUiLayer("UI"_n));
  view->OnClick("CloseBtn"_n, [&view] { Destroy(view); });
  return *view;
}

void clsCampScene::Open(Frame frame, const std::string& title, const std::string& text,
                        const std::string& doText, Closure<void()> act) {
  clsCompBaseUI& view = Open(frame, "combat/campFrameUI");
  view.FillTexts(Table{{"Title", title}, {"Text", text}, {"Do", doText}});
  view.Show("DoBtn"_n, static_cast<bool>(act));
  if (act) view.OnClick("DoBtn"_n, std::move(act));
}

// Who can fight comes first, the strongest of them before the others, then who is back first.
void clsCampScene::ShowChangeMerFrame() {
  std::vector<Value> companions;
  for (const auto& [place, companion] : FactionDataMgr().GetMerInfos()) {
    companions.push_back(companion);
  }
  const auto backAt = [](const Value& companion) { return companion["relive_time"_n].Number(); };
  std::ranges::stable_sort(companions, {}, [&](const Value& companion) {
    const auto known = UserMgr().Hero()->FindMercenary(companion["uid"_n]);
    return std::pair(backAt(companion), known ? -known->GetFighting() : 0);
  });
  Table records;
  for (const Value& companion : companions) {
    const Value& id = companion["uid"_n];
    records.Push(Table{{"Id", id}, {"Name", NameOfCompanion(id.Int())}});
  }
  clsCompBaseUI& frame = Open(kCompanion, "companion/candidates");
  frame.FillList("List"_n, "companion/row", records, [](clsCompBaseUI& row, const Value& record) {
    const Value& id = record["Id"_n];
    row.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(id.Int())));
    row.Comp<CheckButton>("Btn"_n).SetCheck(id == UserMgr().Hero()->GetUseMid());
    row.OnClick("Btn"_n, [id] {
      networkMgr().SendPto("s_change_shape_id"_n, {"c_change_shape_id"_n}, {}, {id});
    });
  });
  const auto tick = [&frame, companions, backAt] {
    for (std::size_t i = 0; i < companions.size(); ++i) {
      const double rests = std::ceil(backAt(companions[i]) - TimeMgr().GetTime());
      const bool isCaptain = companions[i]["uid"_n] == UserMgr().Hero()->GetUseMid();
      const clsCompBaseUI& row = *frame.Rows("List"_n)[i];
      row.Comp<Button>("Btn"_n).SetEnabled(rests <= 0 && !isCaptain);
      row.SetText("StateLab"_n, rests > 0 ? text::Format("休整中  %d秒", {rests})
                                          : text::Format("生命 %d%%", {companions[i]["hp"_n]}));
    }
  };
  tick();
  frame.CreateTimer("Clock"_n, 1, true, tick);
}

void clsCampScene::ShowScoreFrame() {
  clsCompBaseUI& frame = Open(kScore, "faction/course");
  frame.Follow({"c_zhenying_fight_score_rank"_n}, [&frame] {
    frame.FillList("Ranks"_n, "faction/row", FactionDataMgr().GetScoreRanks(1));
  });
  frame.Follow({"c_zhenying_fight_scene_own_info"_n}, [&frame] {
    const clsFactionDataMgr::OwnFigures& own = FactionDataMgr().GetIntegralInfo();
    frame.FillTexts(Table{{"all_score", own.all_score},
                          {"kill_people", own.kill_people},
                          {"kill_monster", own.kill_monster},
                          {"be_kill", own.be_kill}});
  });
  frame.Follow({"c_zhenying_pvp_fighting"_n}, [&frame] {
    Table rows;
    for (const auto& report : FactionDataMgr().GetBattleMessages() | std::views::reverse) {
      const std::tm time = host().time.Local(static_cast<std::int64_t>(report.time));
      rows.Push(Table{{"Time", text::Format("%02d:%02d", {time.tm_hour, time.tm_min})},
                      {"Text", report.text}});
    }
    frame.FillList("Reports"_n, "faction/report", rows);
  });
}

// It goes by itself, and nobody has to wait for that.
void clsCampScene::ShowFactionStarFrame() {
  constexpr double kSeconds = 4;
  const clsFactionDataMgr::Sides& players = FactionDataMgr().GetScenePlayerInfo();
  clsCompBaseUI& frame = Open(kStart, "faction/start", false);
  frame.FillTexts(Table{{"Demons", players.demons}, {"Angels", players.angels}});
  frame.CreateTimer("Close"_n, kSeconds, false, [this] { Destroy(m_Frames[kStart]); });
}

void clsCampScene::ShowBattleEndFrame() {
  if (m_Frames[kEnd]) return;
  const clsFactionDataMgr::Sides& scores = FactionDataMgr().GetEndIntegral();
  Open(kEnd, "战斗结束",
       text::Format("恶魔 %d : %d 天使#r#r", {scores.demons, scores.angels}) +
           LinesOf(FactionDataMgr().GetEndRanks(1)),
       "离开", [] { networkMgr().SendPto("s_leave_zhenying_fight_stage"_n, {"c_enter_place"_n}); });
}
