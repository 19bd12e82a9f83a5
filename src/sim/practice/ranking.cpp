// All accounts and visitors, sorted. Who has nothing to show is left out.

#include "sim/practice/ranking.h"

#include <algorithm>

#include "core/tableTools.h"
#include "feature/activity/schedule.h"
#include "feature/rankingRow.h"
#include "record/honorRow.h"
#include "sim/practice/battlefield.h"
#include "sim/practice/guild/dungeon.h"
#include "sim/practice/play/expedition.h"
#include "sim/practice/play/realm.h"
#include "sim/practice/stages.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kRanksPerPage = 10;

// What a ranking shows that is no attribute of the role, by the Column of toplist_cfg.
struct RankedFigure {
  Name column;
  double (*of)(Account& player);
  Name told = column;  // in the message
};
const RankedFigure kRankedFigures[] = {
    {"ChpaterScore"_n, [](Account& player) { return StarsOf(player); }},
    {"HistoryTotalStar"_n, [](Account& player) { return 1.0 * StarsInExpedition(player); }},
    {"SecretStageLv"_n, [](Account& player) { return 1.0 * BestRealmWin(player).key; },
     "GetSecretStageLv"_n},
    {"MSLevel"_n, [](Account& player) { return 1.0 * BestInDungeons(player); }, "MaxSubLevel"_n},
    {"Score"_n, [](Account& player) { return DuelsFought(player) ? DuelScoreOf(player) : 0; }},
};

const RankedFigure* RankedFigureOf(Name column) {
  const auto* const figure = std::ranges::find(kRankedFigures, column, &RankedFigure::column);
  return figure == std::end(kRankedFigures) ? nullptr : figure;
}

void CheckRankings(const Table& file, const Setting::Complain& complain) {
  for (const auto& [type, row] : file) {
    const Name column = row["Column"_n].AsName();
    if (RankedFigureOf(column) || table::has_value(CONST()["ATT_ID2NAME"_n], column)) continue;
    complain({type, "Column"_n}, "no player has " + column.Str());
  }
}

}  // namespace

std::vector<RankedPlayer> RankedBy(PracticeServer& server, Name column) {
  const RankedFigure* const figure = RankedFigureOf(column);
  std::vector<RankedPlayer> all;
  for (const auto& [uid, visitor] : server.Visitors()) {
    all.push_back({visitor, visitor[figure ? figure->told : column].Number()});
  }
  for (auto& [name, account] : server.Accounts()) {
    if (!account.IsPlayed()) continue;  // it would take a place that somebody has earned
    all.push_back({account.role, figure ? figure->of(account) : account.Get(column)});
  }
  std::erase_if(all, [](const RankedPlayer& entry) { return entry.value == 0; });
  std::ranges::stable_sort(all, std::greater(), &RankedPlayer::value);
  return all;
}

void TellRanked(Account& me, Name reply, const std::vector<RankedPlayer>& all, Name column,
                int type, int page) {
  Table lines;
  for (const RankedPlayer& entry : PageOf(all, page, kRanksPerPage)) {
    const auto& [player, figure] = entry;
    const Value rank = &entry - all.data() + 1;
    Table line;
    for (const Value& value :
         {rank, player["Name"_n], player["GuildName"_n], player["Uid"_n], Value(figure)}) {
      line.Push(value ? value.ToText() : "");
    }
    lines.Push(Table{{"LineData", line}});
  }
  const RankedFigure* const figure = RankedFigureOf(column);
  const Name told = figure ? figure->told : column;
  me.Send(reply, {Table::List({"Rank", "Name", "GuildName", "Uid", told}), lines, 5,
                  Table{{"type", type},
                        {"page", page},
                        {"count", (all.size() + kRanksPerPage - 1) / kRanksPerPage}}});
}

namespace {

void TellPage(Account& me, Name reply, int type, int page) {
  const ToplistRow* const row = ToplistRow::kTable.Find(type);
  if (!row || page < 1) return me.Refuse();
  TellRanked(me, reply, RankedBy(me.server, row->Column), row->Column, type, page);
}

void s_reqtoplist_page(Account& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_page"_n, ToplistType, Page);
}

void s_get_fighting_reward_list(Account& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_reward"_n, ToplistType, Page);
}

void s_toplist_join(Account& me, int ToplistType) {
  const ToplistRow* const row = ToplistRow::kTable.Find(ToplistType);
  if (!row) return me.Refuse();
  const std::vector<RankedPlayer> all = RankedBy(me.server, row->Column);
  const auto own = std::ranges::find(
      all, me.Uid(), [](const RankedPlayer& entry) { return entry.player["Uid"_n]; });
  me.Send("c_toplist_join"_n, {ToplistType, own == all.end() ? 0 : own - all.begin() + 1});
}

// ---- The titles of a new server

struct FightingPrizes {
  LASTS(FightingPrizes, areGiven)
  bool areGiven = false;
};

double LeftOfRace(PracticeServer& server) {
  return Schedule::FightingRankEnd(server.OpenTime()) - PracticeServer::Now();
}

bool IsRaceOn(PracticeServer& server) { return LeftOfRace(server) > 0; }

// Again, if it has ended by a clock that was ahead; but not for one that is behind, or in another
// time zone, where it ends up to a day later.
void GiveFightingPrizes(PracticeServer& server) {
  bool& areGiven = server.State<FightingPrizes>().areGiven;
  if (IsRaceOn(server)) {
    constexpr double kDay = 24 * 60 * 60;
    if (!server.IsOpenAgain() && LeftOfRace(server) > kDay) areGiven = false;
    return;
  }
  if (std::exchange(areGiven, true)) return;
  const auto& titles = HonorRankRow::kTable.At("FIGHTING"_n).places;
  const std::vector<RankedPlayer> all = RankedBy(server, "Fighting"_n);
  for (std::size_t i = 0; i < std::min(all.size(), titles.size()); ++i) {
    if (Account* const winner = server.Find(all[i].player["Uid"_n])) {
      GrantTitles(*winner, {titles[i].Int()});
    }
  }
}

}  // namespace

void AnswerRanking(PracticeServer& server) {
  ANSWER(s_reqtoplist_page);
  ANSWER(s_get_fighting_reward_list);
  ANSWER(s_toplist_join);
  setting().AddCheck("setting/toplist_cfg", CheckRankings);
  OfferTitles(server, "FIGHTING"_n, IsRaceOn);
  server.OnLogin([](Account& me) { GiveFightingPrizes(me.server); });
  server.On<DayBegan>([](Account& me, const DayBegan&) { GiveFightingPrizes(me.server); });
}
