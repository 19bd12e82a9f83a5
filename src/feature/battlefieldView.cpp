// The battlefield's window: season and standing, the three who fight, and the search.

#include <algorithm>

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/services.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/battlefield.h"
#include "feature/battlefieldRow.h"
#include "feature/goals.h"
#include "feature/growth/companionRows.h"
#include "feature/home/missions.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

namespace {

// Also those whom everybody may send.
std::vector<int> Candidates() {
  std::vector<int> all;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (PeakAttrRow::kTable.Find(id) && !missions().IsAway(id)) all.push_back(id.Int());
  }
  for (const int id : DuelRules::kTable->DefaultMercenaryList) {
    if (std::ranges::count(all, id) == 0) all.push_back(id);
  }
  std::ranges::sort(all);
  return all;
}

Table ListOfIds(const std::vector<int>& ids) {
  Table list;
  for (const int id : ids) list.Push(id);
  return list;
}

}  // namespace

void Battlefield::OfferView() {
  uiMgr().Offer("BattlefieldView"_n, "battlefield/view",
                [this](clsCompBaseUI& view, const Args&) { FillView(view); });
  // The way leads back to it.
  UserMgr().AddEvent("BattlefieldView", {"c_battlefield_matched"}, [](const Raised&) {
    ReleaseBattlefieldView(true);
    UserMgr().DispatchEvent("NeedShowView"_n, {"BattlefieldView"});
  });
  // Nobody is called away from what he has turned to since.
  EventMgr().AddEvent("BattlefieldView", {"UI_DESTROY"}, [this](const Raised& event) {
    if (m_SeeksSince && event[1].AsName() == "battlefield/view"_n) {
      for_caller().Send("s_battlefield_stop_match"_n);
    }
  });
}

void Battlefield::FillView(clsCompBaseUI& view) {
  view.Follow({"c_battlefield_open"_n}, [this, &view] {
    ShowStanding(view);
    ShowTeam(view);
  });
  view.Follow({"c_battlefield_hallinfo"_n}, [this, &view] {
    ShowStanding(view);
    view.FillList("Champions"_n, "battlefield/champion", told.Infos);
  });
  view.Follow({"c_battlefield_reward"_n}, [this, &view] { ShowChests(view, Chests()); });
  view.Follow({"c_battlefield_stmatch"_n, "c_battlefield_stop_match"_n},
              [this, &view] { ShowSearch(view); });
  constexpr double kTick = 0.2;  // seconds, so that none of those that show lasts longer
  view.CreateTimer("Search"_n, kTick, true, [this, &view] { ShowSearch(view); });
  view.OnClick("MatchBtn"_n, [this] {
    if (m_SeeksSince) return for_caller().Send("s_battlefield_stop_match"_n);
    networkMgr().SendPto("s_battlefield_stmatch"_n, {"c_battlefield_stmatch"_n}, {},
                         {ListOfIds(Team())});
  });
  view.OnClick("ReportBtn"_n, [this, &view] {
    clsCompBaseUI& frame = view.SetPart("Frame"_n, "battlefield/reports");
    frame.Follow({"c_battlefield_report"_n}, [this, &frame] { ShowReports(frame); });
    networkMgr().SendPto("s_battlefield_report"_n, {"c_battlefield_report"_n});
  });
  networkMgr().SendPto("s_battlefield_open"_n, {"c_battlefield_open"_n});
  view.Follow({"c_reconnect_flag"_n}, [] {
    for (const int mode : {DuelBoxes::kDay, DuelBoxes::kWeek}) {
      for_caller().Send("s_battlefield_check_reward"_n, {mode});
    }
    for_caller().Send("s_battlefield_hallinfo"_n, {0});
  });
}

void Battlefield::ShowStanding(const clsCompBaseUI& view) const {
  const Value texts = ALLSETTING("BATTLEFIELD_CFG"_n)["ConstCfg"_n];
  const DuelSeasonRow *const season = DuelSeasonRow::kTable.Find(told.CurGameId),
                             *const past = DuelSeasonRow::kTable.Find(told.HallGameId);
  const std::string course = season ? text::Format(texts["FightGameMsg"_n].Text(),
                                                   {season->id, season->StartTime, season->EndTime})
                                    : "";
  for (const Name label : {"SeasonLab"_n, "ScoreLab"_n, "CountLab"_n}) {
    view.Show(label, told.Ranking > 0);  // which the answer brings
  }
  const DuelTierRow* const tier = DuelTierRow::kTable.Find(told.Rank);
  const std::string wait = WaitUntil(TimeMgr().GetTime() + told.RemainTime);
  view.FillTexts(Table{{"Season", season ? season->name : "休赛期"},
                       {"Remain", told.RemainMode == DuelSeasonRow::kEnds     ? "还剩" + wait
                                  : told.RemainMode == DuelSeasonRow::kBegins ? wait + "后开赛"
                                                                              : ""},
                       {"Tier", tier ? tier->name : ""},
                       {"Ranking", told.Ranking < DuelRules::kTable->DefaultRanking
                                       ? text::Format("第%d名", {told.Ranking})
                                       : "未进排名"},
                       {"Score", told.Score},
                       {"FightCount", told.FightCount},
                       {"WinCount", told.WinCount},
                       {"Course", course},
                       {"Rules", texts["RuleMsg"_n]},
                       {"Hall", texts["HallMsg"_n]},
                       {"HallSeason", past ? past->name : ""}});
}

// ---- Who fights

// The server hears of a choice with the search, and one who is away by then can't come.
const std::vector<int>& Battlefield::Team() const {
  const std::vector<int> all = Candidates();
  const auto canCome = [&all](int id) { return std::ranges::count(all, id) > 0; };
  return !m_Chosen.empty() && std::ranges::all_of(m_Chosen, canCome) ? m_Chosen : told.Team;
}

void Battlefield::ShowTeam(clsCompBaseUI& view) {
  const std::vector<int>& team = Team();
  for (std::size_t place = 0; place < team.size(); ++place) {
    const std::string number = std::to_string(place + 1);
    Node& icon = view.Comp("Icon" + number);
    icon.RemoveAllChild();
    icon.AddChild(resMgr().CreateSprite(PortraitOf(team[place])));
    view.SetText("PlaceLab" + number, NameOfCompanion(team[place]));
    view.OnClick("PlaceBtn" + number, [this, &view, place, number] {
      view.Comp<CheckButton>("PlaceBtn" + number).SetCheck(false);
      if (!m_SeeksSince) ListCandidates(view, place);
    });
  }
}

// One who stands elsewhere changes places.
void Battlefield::ListCandidates(clsCompBaseUI& view, std::size_t place) {
  const std::vector<int> team = Team();
  if (place >= team.size()) return;  // the server has told another one meanwhile
  Table records;
  for (const int id : Candidates()) {
    const auto stands = std::ranges::find(team, id);
    records.Push(Table{
        {"Id", id},
        {"Name", NameOfCompanion(id)},
        {"State",
         stands == team.end() ? "" : text::Format("第%d位出战", {stands - team.begin() + 1})}});
  }
  clsCompBaseUI& frame = view.SetPart("Frame"_n, "companion/candidates");
  frame.FillList("List"_n, "companion/row", records,
                 [this, &view, place, team](clsCompBaseUI& row, const Value& record) {
                   const int id = record["Id"_n].Int();
                   row.Comp("Icon"_n).AddChild(resMgr().CreateSprite(PortraitOf(id)));
                   row.Comp<CheckButton>("Btn"_n).SetCheck(team[place] == id);
                   row.OnClick("Btn"_n, [this, &view, place, id, team] {
                     m_Chosen = team;
                     std::ranges::replace(m_Chosen, id, team[place]);
                     m_Chosen[place] = id;
                     ShowTeam(view);
                     view.EndPart("Frame"_n);
                   });
                 });
}

// ---- The search

void Battlefield::ShowSearch(const clsCompBaseUI& view) const {
  const std::int64_t passed = m_SeeksSince ? (host().time.NowMs() - *m_SeeksSince) / 1000 : 0;
  view.Comp<Button>("MatchBtn"_n).Caption()->SetText(m_SeeksSince ? "停止匹配" : "开始匹配");
  const char* const hint = teamService().GetMemberUids().empty() ? "" : "　找到后会暂离队伍";
  view.SetText("SearchLab"_n,
               m_SeeksSince ? text::Format("正在寻找对手　%d秒%s", {passed, hint}) : "");
}

// ---- What there has been

void Battlefield::ShowReports(clsCompBaseUI& frame) const {
  Table rows;
  for (auto report = told.Reports.rbegin(); report != told.Reports.rend(); ++report) {
    Table row = table::clone(*report);
    const double change = row["Score"_n].Number();
    row.Set("Result"_n, row["IsWin"_n] == 1 ? "胜利" : "失败");
    row.Set("Change"_n, (change > 0 ? "+" : "") + Value(change).ToText());
    rows.Push(row);
  }
  frame.FillList("Reports"_n, "battlefield/reportRow", rows);
}

std::vector<Chest> Battlefield::Chests() const {
  std::vector<Chest> chests;
  for (const auto& [mode, period] :
       {std::pair(DuelBoxes::kDay, "今日"), std::pair(DuelBoxes::kWeek, "本周")}) {
    const auto found = told.boxes.find(mode);
    const Told::Boxes known = found == told.boxes.end() ? Told::Boxes() : found->second;
    int place = 0;
    for (const auto& [rule, duels] : DuelBoxes::kTable->Of(mode)) {
      chests.push_back({text::Format("%s%d场", {period, duels}),
                        {rule},
                        known.duels >= duels,
                        (known.taken >> place & 1) == 1,
                        "s_battlefield_take_reward",
                        "c_battlefield_reward",
                        {+mode, ++place}});
    }
  }
  return chests;
}
