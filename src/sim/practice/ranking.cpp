// All accounts and visitors, sorted. Who has nothing to show is left out.

#include "sim/practice/ranking.h"

#include <algorithm>

#include "feature/activity/schedule.h"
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

// By type. A column without a figure of its own is an attribute of the role.
struct Ranking {
  Name column;
  double (*valueOf)(Account& player) = nullptr;
};
const Ranking kRankings[] = {
    {"Fighting"},
    {"Level"},
    {"ChpaterScore", [](Account& player) { return StarsOf(player); }},
    {"HistoryTotalStar", [](Account& player) { return 1.0 * StarsInExpedition(player); }},
    {"GetSecretStageLv", [](Account& player) { return 1.0 * BestRealmWin(player).key; }},
    {"MaxSubLevel", [](Account& player) { return 1.0 * BestInDungeons(player); }},
    {"Score", [](Account& player) { return DuelsFought(player) ? DuelScoreOf(player) : 0; }},
};

}  // namespace

std::vector<RankedPlayer> RankedBy(PracticeServer& server, Name column) {
  const auto* const ranking = std::ranges::find(kRankings, column, &Ranking::column);
  const bool isOwn = ranking != std::end(kRankings) && ranking->valueOf;
  std::vector<RankedPlayer> all;
  for (const auto& [uid, visitor] : server.Visitors()) {
    all.push_back({visitor, visitor[column].Number()});
  }
  for (auto& [name, account] : server.Accounts()) {
    if (!account.IsPlayed()) continue;  // it would take a place that somebody has earned
    all.push_back({account.role, isOwn ? ranking->valueOf(account) : account.Get(column)});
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
  me.Send(reply, {Table::List({"Rank", "Name", "GuildName", "Uid", column}), lines, 5,
                  Table{{"type", type},
                        {"page", page},
                        {"count", (all.size() + kRanksPerPage - 1) / kRanksPerPage}}});
}

namespace {

void TellPage(Account& me, Name reply, int type, int page) {
  if (type < 1 || std::cmp_greater(type, std::size(kRankings)) || page < 1) return me.Refuse();
  const Name column = kRankings[type - 1].column;
  TellRanked(me, reply, RankedBy(me.server, column), column, type, page);
}

void s_reqtoplist_page(Account& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_page"_n, ToplistType, Page);
}

void s_get_fighting_reward_list(Account& me, int ToplistType, int Page) {
  TellPage(me, "c_show_toplist_reward"_n, ToplistType, Page);
}

void s_toplist_join(Account& me, int ToplistType) {
  if (ToplistType < 1 || std::cmp_greater(ToplistType, std::size(kRankings))) return me.Refuse();
  const std::vector<RankedPlayer> all = RankedBy(me.server, kRankings[ToplistType - 1].column);
  const auto own = std::ranges::find(
      all, me.Uid(), [](const RankedPlayer& entry) { return entry.player["Uid"_n]; });
  me.Send("c_toplist_join"_n, {ToplistType, own == all.end() ? 0 : own - all.begin() + 1});
}

// ---- The titles of a new server

struct FightingPrizes {
  LASTS(FightingPrizes, areGiven)
  bool areGiven = false;
};

bool IsRaceOn(PracticeServer& server) {
  return PracticeServer::Now() < Schedule::FightingRankEnd(server.OpenTime());
}

// Again, if it has ended by a wrong clock before.
void GiveFightingPrizes(PracticeServer& server) {
  const bool isOver = !IsRaceOn(server);
  const bool wereGiven = std::exchange(server.State<FightingPrizes>().areGiven, isOver);
  if (!isOver || wereGiven) return;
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
  OfferTitles(server, "FIGHTING"_n, IsRaceOn);
  server.OnLogin([](Account& me) { GiveFightingPrizes(me.server); });
  server.On<DayBegan>([](Account& me, const DayBegan&) { GiveFightingPrizes(me.server); });
}
