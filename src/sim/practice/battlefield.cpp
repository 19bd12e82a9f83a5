// The battlefield's seasons: the points of duels, the best of each season, and what its end brings.

#include "sim/practice/battlefield.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "feature/battlefieldRow.h"
#include "record/honorRow.h"
#include "record/item/reward.h"
#include "sim/practice/mail.h"
#include "sim/practice/titles.h"
#include "sim/practiceServer.h"

namespace {

// ---- Seasons

// Its number, or 0.
int RunningSeason() {
  const double now = PracticeServer::Now();
  for (const DuelSeasonRow& season : DuelSeasonRow::kTable) {
    if (season.start <= now && now <= season.end) return season.id;
  }
  return 0;
}

struct Duelist {
  LASTS(Duelist, score, fought, won, allFought, allWon, reports, endedWith)

  double score = 0;
  int fought = 0, won = 0;  // in this season
  int allFought = 0, allWon = 0;
  std::vector<Table> reports;       // the newest last
  std::map<int, double> endedWith;  // points by season, until it has been paid for that
};

struct DuelSeasons {
  LASTS(DuelSeasons, current, champions, isHandedOn)

  int current = 0;                              // the last one that has begun
  bool isHandedOn = false;                      // its points, to the next one
  std::map<int, std::vector<Table>> champions;  // of each that is over
};

// Who has fought in this season, the best first.
std::vector<Account*> Standings(PracticeServer& server) {
  std::vector<Account*> all;
  for (auto& [name, account] : server.Accounts()) {
    if (account.State<Duelist>().fought > 0) all.push_back(&account);
  }
  std::ranges::stable_sort(all, std::greater(),
                           [](Account* one) { return one->State<Duelist>().score; });
  return all;
}

std::vector<int> TitlesOfChampions() {
  std::vector<int> titles;
  for (const Id<HonorRow>& title : HonorRankRow::kTable.At("BATTLEFIELD"_n).places) {
    titles.push_back(title.Int());
  }
  return titles;
}

// The titles of its best last until the next season is over. Who wins his again keeps it.
void EndSeason(PracticeServer& server, int season) {
  const std::vector<int> titles = TitlesOfChampions();
  const std::vector<Account*> standings = Standings(server);
  for (std::size_t i = 0; i < titles.size(); ++i) {
    const Account* const next = i < standings.size() ? standings[i] : nullptr;
    for (auto& [name, account] : server.Accounts()) {
      if (&account != next) TakeTitles(account, {titles[i]});
    }
  }
  std::vector<Table>& champions = server.State<DuelSeasons>().champions[season];
  for (std::size_t i = 0; i < standings.size(); ++i) {
    const double score = standings[i]->State<Duelist>().score;
    standings[i]->State<Duelist>().endedWith[season] = score;
    if (i >= titles.size()) continue;
    champions.push_back(Table{{"Uid", standings[i]->Uid()},
                              {"Name", standings[i]->role["Name"_n]},
                              {"Rank", i + 1},
                              {"Score", score}});
    GrantTitles(*standings[i], {titles[i]});
  }
}

void BeginSeason(PracticeServer& server) {
  for (auto& [name, account] : server.Accounts()) {
    Duelist& duelist = account.State<Duelist>();
    duelist.score *= DuelRules::kTable->NewGameScoreRate;
    duelist.fought = duelist.won = 0;
  }
}

// Each ends once, and a clock that has been set back begins none. If it had been ahead of the end
// of a season, what is fought in the rest of that counts for the next one.
int FollowSeasons(PracticeServer& server) {
  DuelSeasons& seasons = server.State<DuelSeasons>();
  const int running = RunningSeason(), last = seasons.current;
  if (running == last) return running;
  const DuelSeasonRow* const row = DuelSeasonRow::kTable.Find(last);  // or the table has lost it
  const bool isOver = last && (!row || row->end < PracticeServer::Now());
  if (isOver && !seasons.champions.contains(last)) EndSeason(server, last);
  if (!running) return 0;
  if (isOver && !seasons.isHandedOn) BeginSeason(server);
  seasons.isHandedOn = !isOver && seasons.champions.contains(running);
  seasons.current = running;
  return running;
}

void PayForSeasons(Account& me) {
  FollowSeasons(me.server);
  for (const auto& [season, score] : std::exchange(me.State<Duelist>().endedWith, {})) {
    const DuelTierRow& tier = DuelTierRow::For(score);
    const DuelSeasonRow* const row = DuelSeasonRow::kTable.Find(season);
    SendRewards(me, "BATTLEFIELD_SEASON"_n, (row ? row->name : "") + "（" + tier.name + "）",
                GetRewardListByBonusId(tier.Reward.Int()));
  }
}

// ---- Requests

void s_battlefield_open(Account& me) {
  const int season = FollowSeasons(me.server);
  const double now = PracticeServer::Now();
  double left = season ? DuelSeasonRow::kTable.At(season).end - now : 0;
  DuelSeasonRow::Change change = season ? DuelSeasonRow::kEnds : DuelSeasonRow::kNone;
  for (const DuelSeasonRow& next : DuelSeasonRow::kTable) {
    if (change != DuelSeasonRow::kNone || next.start <= now) continue;
    left = next.start - now;
    change = DuelSeasonRow::kBegins;
  }
  const Duelist& duelist = me.State<Duelist>();
  Table team;
  for (const int companion : TeamForDuels(me)) team.Push(companion);
  me.Send("c_battlefield_open"_n,
          {DuelTierRow::For(DuelScoreOf(me)).id, DuelRankOf(me), DuelScoreOf(me), duelist.fought,
           duelist.won, season, left, +change, team});
}

void s_battlefield_hallinfo(Account& me, int StGameId) {
  FollowSeasons(me.server);
  const std::map<int, std::vector<Table>>& all = me.server.State<DuelSeasons>().champions;
  const int season = StGameId || all.empty() ? StGameId : all.rbegin()->first;
  Table champions;
  if (const auto found = all.find(season); found != all.end()) {
    for (const Table& champion : found->second) champions.Push(champion);
  }
  me.Send("c_battlefield_hallinfo"_n, {season, champions});
}

void s_battlefield_report(Account& me) {
  Table reports;
  for (const Table& report : me.State<Duelist>().reports) reports.Push(report);
  me.Send("c_battlefield_report"_n, {reports});
}

}  // namespace

double DuelScoreOf(Account& me) {
  return std::max(me.State<Duelist>().score, DuelRules::kTable->MinScore);
}

int DuelRankOf(Account& me) {
  const std::vector<Account*> standings = Standings(me.server);
  const auto place = std::ranges::find(standings, &me);
  if (place == standings.end()) return DuelRules::kTable->DefaultRanking;
  return static_cast<int>(place - standings.begin()) + 1;
}

int DuelsFought(Account& me) { return me.State<Duelist>().allFought; }
int DuelsWon(Account& me) { return me.State<Duelist>().allWon; }

// Between the seasons no duel counts.
void SettleDuel(Account& me, const StageRow& stage, const DuelStage::Side& own,
                const DuelStage::Side& other) {
  const DuelRules& rules = *DuelRules::kTable;
  const bool counts = FollowSeasons(me.server) > 0;
  const double before = DuelScoreOf(me);
  Duelist& duelist = me.State<Duelist>();
  if (counts) {
    duelist.score =
        std::max(before + (own.hasWon ? rules.WinScore : -rules.LoseScore), rules.MinScore);
    ++duelist.fought;
    duelist.won += own.hasWon;
  }
  ++duelist.allFought;
  duelist.allWon += own.hasWon;
  duelist.reports.push_back(Table{{"IsWin", own.hasWon ? 1 : 0},
                                  {"Name", other.role["Name"_n]},
                                  {"Score", DuelScoreOf(me) - before},
                                  {"HighestCombo", own.highestCombo},
                                  {"HurtSum", own.dealt},
                                  {"TargetHighestCombo", other.highestCombo},
                                  {"TargetHurtSum", other.dealt}});
  if (std::cmp_greater(duelist.reports.size(), rules.MaxReport)) {
    duelist.reports.erase(duelist.reports.begin());
  }
  me.server.Raise(me, DuelOver{stage, own.hasWon});
  s_battlefield_open(me);  // who has given up may look at it already
}

void AnswerBattlefield(PracticeServer& server) {
  ANSWER(s_battlefield_open);
  ANSWER(s_battlefield_hallinfo);
  ANSWER(s_battlefield_report);
  server.OnLogin(PayForSeasons);
  server.On<DayBegan>([](Account& me, const DayBegan&) { FollowSeasons(me.server); });
  OfferTitles(server, "BATTLEFIELD"_n,
              [](PracticeServer& here) { return FollowSeasons(here) > 0; });
}
