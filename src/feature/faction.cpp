#include "feature/faction.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/battlefield.h"
#include "feature/factionRow.h"
#include "feature/goals.h"
#include "feature/growth/companionRows.h"
#include "feature/tabs.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

constexpr int kRanksPerPage = 10;

Table NumberedFrom(double page, const Table& ranks) {
  Table rows;
  for (const auto& [place, rank] : ranks) {
    Table row = table::clone(rank);
    row.Set("rank"_n, (page - 1) * kRanksPerPage + place.Int());
    row.Set("faction"_n, clsFactionDataMgr::NameOf(rank["zy_uid"_n].Int()));
    rows.Push(row);
  }
  return rows;
}

// The battle rests until it begins.
void AnnounceDuel(const Value& owninfo, const Value& otherinfo) {
  const auto fighterOf = [](const Value& info) {
    return clsFactionDataMgr::NameOf(info["zy_uid"_n].Int()) + "  " +
           NameOfCompanion(info["mid"_n].Int());
  };
  Battlefield& ring = Client::Current().Get<Battlefield>();
  ring.Rest(true);
  ring.Open("faction/duel", "MODE"_n,
            Table{{"Own", owninfo["name"_n]},
                  {"OwnFighter", fighterOf(owninfo)},
                  {"Other", otherinfo["name"_n]},
                  {"OtherFighter", fighterOf(otherinfo)}});
}

}  // namespace

const RowTable<FactionPositionRow> FactionPositionRow::kTable("setting/zhenying_cfg", "POSITIONS");
const RowTable<FactionMonsterRow> FactionMonsterRow::kTable("setting/zhenying_cfg", "MONSTERSTAGE");

void FactionPositionRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Prize);
  FIELDS(in, Need);
}

void FactionMonsterRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Score, MonsterLevel, Stage);
  Id<MonsterSheetRow> monster;
  in.Key(monster);
}

const FactionPositionRow& FactionPositionRow::For(double contri) {
  const FactionPositionRow* reached = &kTable.At(1);
  for (const FactionPositionRow& row : kTable) {
    if (row.Need <= contri) reached = &row;
  }
  return *reached;
}

clsFactionDataMgr& FactionDataMgr() { return Client::Current().Get<clsFactionDataMgr>(); }

clsFactionDataMgr::Sides::Sides(const Value& list) {
  for (const auto& [place, side] : list) {
    const Value& number = side["score"_n] ? side["score"_n] : side["count"_n];
    (side["id"_n] == +AngelFactionID ? angels : demons) = number.Number();
  }
}

void AddFaction(Client& client) { client.Add<clsFactionDataMgr>(); }

clsFactionDataMgr::clsFactionDataMgr() {
  Client::Current().Provide<FactionService>(*this);
  KEEP(c_zhenying_own_info, told.zhenying, told.position, told.contri, std::ignore, std::ignore,
       told.win, told.fail, told.killp, told.killm, told.weekReward, told.rewardPosition);
  KEEP(c_zhenying_get_week_rank, told.page, told.fightCount, told.weekRanks, told.ownRank);
  KEEP(c_zhenying_fight_join_num, told.signedUp);
  KEEP(c_zhenying_fight_own_info, told.isSignUp, told.isWait, std::ignore);
  KEEP(c_zhenying_fight_scene_info, told.players);
  KEEP(c_zhenying_fight_stage_info, told.scores);
  KEEP(c_zhenying_fight_scene_own_info, told.figures.kill_people, told.figures.kill_monster,
       told.figures.kill_people_score, told.figures.kill_monster_score, told.figures.be_kill,
       told.figures.be_kill_score, told.figures.all_score, told.figures.re_live_time);
  KEEP(c_zhenying_mercenary_list, told.FighterMerId, told.MerInfos);
  clsForMaker& on = for_maker();
  on.Install("c_zhenying_fight_status", [this](int status, double starttime, double endtime) {
    told.battle = {status, starttime, endtime};
    if (status == kSoon) told.report.clear();  // of the battle before
  });
  on.Install("c_zhenying_fight_settle_panel",
             [this](int page, const Value& all_scores, const Table& ranks) {
               told.endScores = Sides(all_scores);
               told.endRanks[page] = NumberedFrom(page, ranks);
             });
  on.Install("c_zhenying_fight_score_rank", [this](int page, const Table& ranks) {
    told.scoreRanks[page] = NumberedFrom(page, ranks);
  });
  on.Install("c_zhenying_pvp_fighting", [this](const Table& list) { AddReport(list); });
  on.Install("c_zhenying_fight_pvp_player_info", AnnounceDuel);
  on.Install("c_zhenying_fight_pvp_start_fight", [] {
    Battlefield& ring = Client::Current().Get<Battlefield>();
    ring.Close();
    ring.Rest(false);
  });
  on.Install("c_zhenying_fight_have_empty_seat", [this] {
    told.isWait = 0;
    const bool isShown = uiMgr().IsUiShow("FactionSignUpView"_n);
    if (!isShown && sceneMgr().IsMainScene()) uiMgr().ShowFactionSignUpView();
  });
  UserHub().AddEvent("clsFactionDataMgr", {"c_zhenying_own_info"}, [](const Raised&) {
    EventMgr().DispatchEvent("EVT_FACTION_WEEK_REWARD_UPDATE"_n);
  });

  RedDotMgr().Answer(233, [this] { return told.weekReward == kWeekRewardReady; });
  uiMgr().Offer("FactionMainView"_n, "faction/view",
                [this](clsCompBaseUI& view, const Args&) { ShowFaction(view); });
  uiMgr().Offer("FactionSignUpView"_n, "faction/signUp",
                [this](clsCompBaseUI& view, const Args&) { ShowSignUp(view); });
}

// ---- What others ask

std::string clsFactionDataMgr::NameOf(int faction) {
  return faction == AngelFactionID ? "天使" : faction == DemonFactionID ? "恶魔" : "";
}

Name clsFactionDataMgr::GetFactionIconImagePath(const Value& ZhenYingUid) const {
  const std::string name = NameOf(ZhenYingUid.Int());
  return name.empty() ? Name() : Name("阵营_" + name);
}

bool clsFactionDataMgr::NeedsOtherCompanion() const {
  if (told.battle.status != kRunning || told.MerInfos.Empty()) return false;  // or not told yet
  for (const auto& [place, companion] : told.MerInfos) {
    if (companion["uid"_n] == told.FighterMerId) return companion["hp"_n].Number() <= 0;
  }
  return told.FighterMerId == 0;
}

void clsFactionDataMgr::AddReport(const Table& list) {
  std::string names[2];  // who has won, and who has lost
  for (const auto& [place, fighter] : list) {
    const int isBeaten = fighter["bekill"_n].Int();
    if (isBeaten == 0 || isBeaten == 1) names[isBeaten] = PlainText(fighter["name"_n].ToText());
  }
  told.report = names[1].empty() ? names[0] + " 赢得了战斗" : names[0] + " 击败了 " + names[1];
}

// ---- The windows

void clsFactionDataMgr::ShowFaction(clsCompBaseUI& view) {
  const auto turn = [](int page) {
    networkMgr().SendPto("s_zhenying_get_week_rank"_n, {"c_zhenying_get_week_rank"_n}, {}, {page});
  };
  view.OnClick("AngelBtn"_n, Claims("s_zhenying_join", {+AngelFactionID}, "c_zhenying_own_info"));
  view.OnClick("DemonBtn"_n, Claims("s_zhenying_join", {+DemonFactionID}, "c_zhenying_own_info"));
  const Closure<void()> change = Claims("s_change_zhenying", {}, "c_zhenying_own_info");
  view.OnClick("ChangeBtn"_n,
               [change] { MessageMgr().Ask("更换阵营会失去本周的贡献，确定更换？", change); });
  view.OnClick("PrizeBtn"_n, Claims("s_zhenying_get_week_reward", {}, "c_zhenying_own_info"));
  view.Follow({"c_zhenying_own_info"_n}, [this, &view, turn] {
    turn(1);  // as a new week, too, begins with this
    view.Show("Join"_n, told.zhenying == 0);
    view.Show("Own"_n, told.zhenying != 0);
    const bool isDue = told.weekReward == kWeekRewardReady;
    view.Show("PrizeBtn"_n, isDue);
    const FactionPositionRow* const position = FactionPositionRow::kTable.Find(told.position);
    const FactionPositionRow* const paid = FactionPositionRow::kTable.Find(told.rewardPosition);
    const char* const when = isDue              ? "上周奖励"
                             : !paid            ? "本周奖励"
                             : told.contri == 0 ? "立功后可领"
                                                : "下周一可领";
    view.FillTexts(Table{{"Faction", NameOf(told.zhenying)},
                         {"Position", position ? position->Name : ""},
                         {"When", when},
                         {"Prize", paid ? NamesOf(paid->Prize) : "已领取"},
                         {"Contri", told.contri},
                         {"Win", told.win},
                         {"Fail", told.fail},
                         {"KillPlayers", told.killp},
                         {"KillMonsters", told.killm}});
  });
  view.Follow({"c_zhenying_get_week_rank"_n}, [this, &view, turn] {
    view.TurnList("List"_n, told.page);
    view.FillList("List"_n, "faction/row", NumberedFrom(told.page, told.weekRanks));
    const bool hasMore = told.weekRanks.Count() == kRanksPerPage;
    ShowPaging(view, told.page, told.page + hasMore, turn);
  });
}

void clsFactionDataMgr::ShowSignUp(clsCompBaseUI& view) {
  view.OnClick("SignBtn"_n, [] {
    networkMgr().SendPto("s_zhenying_fight_sign_up"_n, {"c_zhenying_fight_own_info"_n});
  });
  view.OnClick("EnterBtn"_n,
               [] { networkMgr().SendPto("s_zhenying_enter_stage"_n, {"c_enter_place"_n}); });
  view.Follow({"c_zhenying_fight_own_info"_n, "c_zhenying_fight_join_num"_n,
               "c_zhenying_fight_have_empty_seat"_n},
              [this, &view] {
                const bool isIn = told.isSignUp == 1 && told.isWait == 0;
                view.FillTexts(Table{{"Angels", told.signedUp.angels},
                                     {"Demons", told.signedUp.demons},
                                     {"State", told.isWait     ? "已报名，正在等候空位"
                                               : told.isSignUp ? "已报名，可以进入战场"
                                                               : "尚未报名"}});
                view.Show("SignBtn"_n, told.isSignUp == 0);
                view.Show("EnterBtn"_n, isIn);
              });
  view.Follow({"c_reconnect_flag"_n}, [] { for_caller().Send("s_zhenying_fight_join_num"_n); });
}
