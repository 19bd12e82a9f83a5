/*
 * Holds what the server tells of the war between two factions, and draws the faction window and
 * the sign-up window from it. The constructor ties server messages to fields of `told`; the
 * windows follow the same messages and redraw from those fields, so a button that joins or claims
 * sends a request and leaves the display to the answer. Other features get names, pictures and the
 * state of the fighting companion from the same fields. A duel is announced by one message, which
 * makes the battle rest, and released by another.
 */
#include "feature/faction.h"

#include "base/client.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/stage/stageRow.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/battlefield.h"
#include "feature/factionRow.h"
#include "feature/goals.h"
#include "feature/growth/companionRows.h"
#include "feature/tabs.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"
#include "screen/scene/sceneMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/fontStyle.h"

namespace {

// Both the numbering of ranks and the test for a further page rest on this size, so it must match
// the pages that the server sends.
constexpr int kRanksPerPage = 10;

Table NumberedFrom(double page, const Table& ranks) {
  Table rows;
  for (const auto& [place, rank] : ranks) {
    // The row is copied before fields are added, so the ranks passed in stay as they were told.
    Table row = table::clone(rank);
    // Places restart at 1 on each page: place 2 of page 3 becomes (3 - 1) * 10 + 2 = 22.
    row.Set("rank"_n, (page - 1) * kRanksPerPage + place.Int());
    row.Set("faction"_n, clsFactionDataMgr::NameOf(rank["zy_uid"_n].Int()));
    rows.Push(row);
  }
  return rows;
}

template <class Row>
const Row& LastReached(double sum) {
  // Row 1 is the answer for a sum below every Need, so the result is never null. The rows must
  // stand in rising order of Need, as the last one that fits wins: with needs 0, 100 and 500, a
  // sum of 120 gives the second.
  const Row* reached = &NeededRow<Row, 1>();
  for (const Row& row : Row::kTable) {
    if (row.Need <= sum) reached = &row;
  }
  return *reached;
}

// The battle rests until it begins.
void AnnounceDuel(const Value& owninfo, const Value& otherinfo) {
  const auto fighterOf = [](const Value& info) {
    return clsFactionDataMgr::NameOf(info["zy_uid"_n].Int()) + "  " +
           NameOfCompanion(info["mid"_n].Int());
  };
  Battlefield& ring = Client::Current().Get<Battlefield>();
  // The rest set here lasts until "c_zhenying_fight_pvp_start_fight" closes the announcement and
  // lifts it.
  ring.Rest(true);
  ring.Open("faction/duel", "MODE"_n,
            Table{{"Own", owninfo["name"_n]},
                  {"OwnFighter", fighterOf(owninfo)},
                  {"Other", otherinfo["name"_n]},
                  {"OtherFighter", fighterOf(otherinfo)}});
}

void AskForWeekRanks(int page) {
  networkMgr().SendPto("s_zhenying_get_week_rank"_n, {"c_zhenying_get_week_rank"_n}, {}, {page});
}

}  // namespace

const RowTable<FactionPositionRow> FactionPositionRow::kTable("setting/zhenying_cfg", "POSITIONS");
const RowTable<FactionTitleRow> FactionTitleRow::kTable("setting/zhenying_cfg", "TITLES");
const NeededRows kNeededRanks{&FactionPositionRow::kTable, &FactionTitleRow::kTable};
const RowTable<FactionMonsterRow> FactionMonsterRow::kTable("setting/zhenying_cfg", "MONSTERSTAGE");

void FactionPositionRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Prize);
  FIELDS(in, Need);
}

void FactionMonsterRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Score, MonsterLevel, Stage);
  // The key is read into a local, so the row does not hold the monster's id itself.
  Id<MonsterSheetRow> monster;
  in.Key(monster);
}

void FactionTitleRow::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, Name, Need);
}

const FactionPositionRow& FactionPositionRow::For(double contri) {
  return LastReached<FactionPositionRow>(contri);
}

const FactionTitleRow& FactionTitleRow::For(double exp) {
  return LastReached<FactionTitleRow>(exp);
}

clsFactionDataMgr& FactionDataMgr() { return Client::Current().Get<clsFactionDataMgr>(); }

clsFactionDataMgr::Sides::Sides(const Value& list) {
  for (const auto& [place, side] : list) {
    // One constructor serves lists of scores and lists of head counts, and a score goes first
    // where there is one. A side whose id is not that of the angels is taken for the demons.
    const Value& number = side["score"_n] ? side["score"_n] : side["count"_n];
    (side["id"_n] == +AngelFactionID ? angels : demons) = number.Number();
  }
}

void AddFaction(Client& client) { client.Add<clsFactionDataMgr>(); }

clsFactionDataMgr::FoughtBattle::FoughtBattle(const Value& record)
    : time(record["scores"_n][1]["time"_n].Number()),
      scores(record["scores"_n]),
      ownScore(record["own_score"_n].Number()) {}

clsFactionDataMgr::clsFactionDataMgr() {
  Client::Current().Provide<FactionService>(*this);
  KEEP(c_get_may_join_zhenying, told.mayJoin);
  // The fields stand in the order of the message's arguments, so a change of either order would
  // put values into the wrong fields.
  KEEP(c_zhenying_own_info, told.zhenying, told.position, told.contri, told.exp, told.rank,
       told.win, told.fail, told.killp, told.killm, told.weekReward, told.rewardPosition);
  KEEP(c_zhenying_week_record, told.ownBattles, told.battles, told.battlesAt);
  KEEP(c_zhenying_get_week_rank, told.page, told.fightCount, told.weekRanks, told.ownRank);
  KEEP(c_zhenying_fight_join_num, told.signedUp);
  KEEP(c_zhenying_fight_own_info, told.isSignUp, told.isWait, told.overtime);
  KEEP(c_zhenying_fight_scene_info, told.players);
  KEEP(c_zhenying_fight_stage_info, told.scores);
  KEEP(c_zhenying_fight_scene_own_info, told.figures.kill_people, told.figures.kill_monster,
       told.figures.kill_people_score, told.figures.kill_monster_score, told.figures.be_kill,
       told.figures.be_kill_score, told.figures.all_score, told.figures.re_live_time);
  KEEP(c_zhenying_mercenary_list, told.FighterMerId, told.MerInfos);
  clsForMaker& on = for_maker();
  on.Install("c_zhenying_fight_status", [this](int status, double starttime, double endtime) {
    told.battle = {status, starttime, endtime};
    // Reports are dropped when the next battle is announced and not when one ends, so they can
    // still be read in between.
    if (status == kSoon) told.reports.clear();  // of the battle before
  });
  on.Install("c_zhenying_fight_settle_panel",
             [this](int page, const Value& all_scores, const Table& ranks) {
               // The totals are replaced by each message, while the ranks are stored under their
               // page, so pages that came earlier remain.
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
    // The waiting mark is cleared before the window may open, so that it already offers the way
    // in. A window that is open follows the same message, and outside the main scene none is
    // opened.
    told.isWait = 0;
    const bool isShown = uiMgr().IsUiShow("FactionSignUpView"_n);
    if (!isShown && sceneMgr().IsMainScene()) ShowFactionSignUpView();
  });
  // Passes the news on to those who listen at EventMgr() under another event name.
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
  // A number that is neither faction gives an empty name, which GetFactionIconImagePath() relies
  // on to return no picture.
  return faction == AngelFactionID ? "天使" : faction == DemonFactionID ? "恶魔" : "";
}

// The picture of his position.
Name clsFactionDataMgr::GetCurLevelByUid(ObjUid Uid) const {
  const Ref<clsUserData> player = UserMgr().GetUserDataByUid(Uid);
  // A player who is not known counts as position 0. The picture is named only if the table has a
  // row for the position.
  const int position = player ? player->GetZhenYingPosition() : 0;
  return FactionPositionRow::kTable.Find(position) ? Numbered("主界面新_图标头衔", position)
                                                   : Name();
}

Name clsFactionDataMgr::GetFactionIconImagePath(const Value& ZhenYingUid) const {
  const std::string name = NameOf(ZhenYingUid.Int());
  return name.empty() ? Name() : Name("阵营_" + name);
}

bool clsFactionDataMgr::NeedsOtherCompanion() const {
  // Without a battle or a list of companions nothing is asked of the player.
  if (!IsBattleOn() || told.MerInfos.Empty()) return false;  // or not told yet
  for (const auto& [place, companion] : told.MerInfos) {
    // The companion chosen to fight decides: at 0 health another is needed, at 1 it is not.
    if (companion["uid"_n] == told.FighterMerId) return companion["hp"_n].Number() <= 0;
  }
  // Reached when the chosen id is not in the list. Another companion is then needed only if none
  // has been chosen, which is id 0.
  return told.FighterMerId == 0;
}

void clsFactionDataMgr::AddReport(const Table& list) {
  std::string names[2];  // who has won, and who has lost
  for (const auto& [place, fighter] : list) {
    const int isBeaten = fighter["bekill"_n].Int();
    // `bekill` serves as the index, 0 for the winner and 1 for the loser; other values are
    // skipped, as they would fall outside the array.
    if (isBeaten == 0 || isBeaten == 1) names[isBeaten] = PlainText(fighter["name"_n].ToText());
  }
  // Without a loser's name the report tells only of the win. With A at 0 and B at 1 it reads "A
  // 击败了 B".
  told.reports.push_back({TimeMgr().GetTime(), names[1].empty()
                                                   ? names[0] + " 赢得了战斗"
                                                   : names[0] + " 击败了 " + names[1]});
}

// ---- The windows

void clsFactionDataMgr::ShowFaction(clsCompBaseUI& view) {
  view.Follow({"c_reconnect_flag"_n}, [] {
    for (const Name request : {"s_zhenying_get_own_info"_n, "s_get_may_join_zhenying"_n,
                               "s_zhenying_fight_get_status"_n, "s_zhenying_week_record"_n}) {
      for_caller().Send(request);
    }
  });
  // The third argument names the message that answers the claim; it is the one that ShowOwn()
  // follows.
  view.OnClick("AngelBtn"_n, Claims("s_zhenying_join", {+AngelFactionID}, "c_zhenying_own_info"));
  view.OnClick("DemonBtn"_n, Claims("s_zhenying_join", {+DemonFactionID}, "c_zhenying_own_info"));
  view.OnClick("ChangeBtn"_n, AsksFirst("更换阵营会失去本周的贡献，确定更换？",
                                        Claims("s_change_zhenying", {}, "c_zhenying_own_info")));
  view.OnClick("PrizeBtn"_n, Claims("s_zhenying_get_week_reward", {}, "c_zhenying_own_info"));
  view.OnClick("TurnBtn"_n, [this] {
    // The choice is kept in `told` and not in the window, so it outlasts the window. The event is
    // raised on this client alone, to redraw the list without asking the server.
    told.showsBattles = !told.showsBattles;
    UserHub().DispatchEvent("TurnFactionPage"_n);
  });
  // Joining, changing sides and claiming are all answered by this message, so the ranks start
  // again from page 1 after each of them.
  view.Follow({"c_zhenying_own_info"_n}, [] { AskForWeekRanks(1); });  // a new week begins with it
  view.Follow({"c_zhenying_own_info"_n, "c_get_may_join_zhenying"_n, "c_zhenying_fight_status"_n},
              [this, &view] { ShowOwn(view); });
  view.Follow({"c_zhenying_get_week_rank"_n, "c_zhenying_week_record"_n, "TurnFactionPage"_n},
              [this, &view] {
                // The battles use 0 as their page, since pages of ranks count from 1; the two
                // lists thus never share a number.
                view.TurnList("List"_n, told.showsBattles ? 0 : told.page);
                told.showsBattles ? ShowBattles(view) : ShowWeekRanks(view);
              });
}

void clsFactionDataMgr::ShowOwn(clsCompBaseUI& view) const {
  view.Show("Join"_n, told.zhenying == 0);
  view.Show("Own"_n, told.zhenying != 0);
  view.Comp<Button>("AngelBtn"_n).SetEnabled(HasRoom(AngelFactionID));
  view.Comp<Button>("DemonBtn"_n).SetEnabled(HasRoom(DemonFactionID));
  // Changing is barred while the side that takes people in is already the player's own.
  view.Comp<Button>("ChangeBtn"_n).SetEnabled(told.mayJoin != told.zhenying);
  const bool isDue = told.weekReward == kWeekRewardReady;
  view.Show("PrizeBtn"_n, isDue);
  const FactionPositionRow* const position = FactionPositionRow::kTable.Find(told.position);
  const FactionPositionRow* const paid = FactionPositionRow::kTable.Find(told.rewardPosition);
  const FactionTitleRow* const title = FactionTitleRow::kTable.Find(told.rank);
  // The order of the cases matters. A reward that is due wins over all else; then a missing reward
  // position means this week's is claimed, matching "已领取" below; only then does the contribution
  // count, so 0 asks for deeds and 50 points to Monday.
  const char* const when = isDue              ? "上周奖励"
                           : !paid            ? "本周奖励"
                           : told.contri == 0 ? "立功后可领"
                                              : "下周一可领";
  // A status other than these two leaves the text blank, which also clears what stood there
  // before.
  const char* const battle = told.battle.status == kSoon      ? "阵营战即将开始"
                             : told.battle.status == kRunning ? "阵营战正在进行"
                                                              : "";
  view.FillTexts(Table{
      {"Faction", NameOf(told.zhenying)},
      {"Position", position ? position->Name : ""},
      {"Title", title ? text::Format("%s（累计贡献%d）", {title->Name, told.exp}) : ""},
      {"When", when},
      {"Prize", paid ? NamesOf(paid->Prize) : "已领取"},
      {"Contri", told.contri},
      {"Win", told.win},
      {"Fail", told.fail},
      {"KillPlayers", told.killp},
      {"KillMonsters", told.killm},
      {"Battle", battle},
      {"Room", told.mayJoin ? "本周" + NameOf(told.mayJoin) + "一方人手较少，正在招人" : ""}});
}

void clsFactionDataMgr::ShowWeekRanks(clsCompBaseUI& view) const {
  // Rank 0 means that the player has no place, and nothing is added to the title.
  const std::string own = told.ownRank ? text::Format("   我第%d名", {told.ownRank}) : "";
  view.SetText("ListTitle"_n, "本周贡献" + own);
  view.Comp<Button>("TurnBtn"_n).Caption()->SetText("战绩");
  view.FillList("List"_n, "faction/row", NumberedFrom(told.page, told.weekRanks));
  // The total is not told, so a full page is taken as a sign of another. On page 2, 10 rows give 3
  // as the last page and 7 rows give 2.
  const bool hasMore = told.weekRanks.Count() == kRanksPerPage;
  ShowPaging(view, told.page, told.page + hasMore, AskForWeekRanks);
}

void clsFactionDataMgr::ShowBattles(clsCompBaseUI& view) const {
  // The count of all battles comes with the week's ranks, the other two values with the week's
  // record, so the list is redrawn after either message.
  view.SetText("ListTitle"_n,
               text::Format("截至%s   本周%d场   我参加%d场",
                            {DayAndTime(told.battlesAt), told.fightCount, told.ownBattles.size()}));
  view.Comp<Button>("TurnBtn"_n).Caption()->SetText("贡献榜");
  Table rows;
  for (const FoughtBattle& battle : told.battles) {
    rows.Push(Table{
        {"Time", DayAndTime(battle.time)},
        {"Scores", text::Format("天使 %d : %d 恶魔", {battle.scores.angels, battle.scores.demons})},
        {"Own", battle.ownScore ? text::Format("我 %d", {battle.ownScore}) : ""}});
  }
  view.FillList("List"_n, "faction/battle", rows);
  // The battles come as one list, so the paging left by the ranks is set to a single page without
  // an action.
  ShowPaging(view, 1, 1, {});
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
                // Signing up is not enough to enter: a player in the queue has isSignUp set and
                // isWait too, and must wait until a seat is free.
                const bool isIn = told.isSignUp == 1 && told.isWait == 0;
                // isWait is tested before isSignUp, or a player in the queue would read that he
                // may enter.
                view.FillTexts(Table{{"Angels", told.signedUp.angels},
                                     {"Demons", told.signedUp.demons},
                                     {"State", told.isWait     ? "已报名，正在等候空位"
                                               : told.isSignUp ? "已报名，可以进入战场"
                                                               : "尚未报名"}});
                view.Show("SignBtn"_n, told.isSignUp == 0);
                view.Show("EnterBtn"_n, isIn);
              });
  const auto tick = [this, &view] {
    // Rounding up keeps the count above 0 until the moment has passed: with 0.3 seconds left it
    // still gives 1.
    const auto until = [](double end) { return Value(std::ceil(end - TimeMgr().GetTime())).Int(); };
    const int left = until(told.overtime);
    // The end time is read as the end of the pause only once the battle is over; in other states
    // it must not show as a pause.
    const int rests = told.battle.status == kOver ? until(told.battle.endtime) : 0;
    // A battle that still runs goes before the pause. With 125 seconds left the clock shows 02:05.
    view.SetText("ClockLab"_n,
                 left > 0 ? text::Format("本场战斗还剩%02d:%02d", {left / 60, left % 60})
                 : rests > 0 ? text::Format("上一场战斗刚刚结束，%d秒后可以再战", {rests})
                             : "第一个人进入后，战斗就会开始");
  };
  // The news also redraws the clock, so a changed end time shows without waiting for the next
  // second.
  view.Follow({"c_zhenying_fight_own_info"_n, "c_zhenying_fight_status"_n}, tick);
  view.CreateTimer("Clock"_n, 1, true, tick);
  view.Follow({"c_reconnect_flag"_n}, [] {
    // After a reconnection the held values may be old, so all three that this window shows are
    // asked for again.
    for_caller().Send("s_zhenying_fight_join_num"_n);
    for_caller().Send("s_zhenying_fight_get_own_info"_n);
    for_caller().Send("s_zhenying_fight_get_status"_n);
  });
}
