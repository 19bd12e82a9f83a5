// The arena's ladder: players against the line-ups of others, and of robots.

#include "sim/practice/arena.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "combat/battle/stage/stageRow.h"
#include "feature/arena/arenaTable.h"
#include "record/item/reward.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kSection = 1;  // nobody rises into the next one
constexpr int kUnranked = -1;
constexpr int kNoTriesLeft = 915, kHasMoved = 916;  // in feedback_cfg

// A player's place, or a robot's.
struct Place {
  bool operator==(const Place&) const = default;

  Caller* player = nullptr;
  const ArenaTable::Robot* robot = nullptr;
};

struct Ladder {
  LASTS(Ladder, players)

  static const std::vector<ArenaTable::Robot>& Robots() {
    return ArenaTable::kTable->robots.at(kSection - 1);
  }
  int Size() const { return static_cast<int>(Robots().size()); }
  int RankOf(const Caller& player) const {
    const auto place = std::ranges::find(players, &player, &std::pair<const int, Caller*>::second);
    return place == players.end() ? kUnranked : place->first;
  }
  std::optional<Place> At(int rank) const {
    if (rank < 1 || rank > Size()) return {};
    const auto next = players.lower_bound(rank);
    if (next != players.end() && next->first == rank) return Place{.player = next->second};
    return Place{.robot = &Robots()[rank - 1 - std::distance(players.begin(), next)]};
  }
  // Whoever stands between moves down by one, and the last falls out.
  void Rise(Caller& player, int rank) {
    const int before = RankOf(player);
    std::map<int, Caller*> risen{{rank, &player}};
    for (const auto& [place, other] : players) {
      const bool isBetween = place >= rank && (before == kUnranked || place < before);
      if (place != before && place + isBetween <= Size()) risen[place + isBetween] = other;
    }
    players = risen;
  }

  std::map<int, Caller*> players;  // by rank; robots have the other places, in their order
};

// Of one account.
struct Duellist {
  LASTS(Duellist, foeRank, bestRank, day, foughtToday, points, ranks, reports)

  std::map<int, Place> offers;  // by rank, as its client shows them
  int turn = 0;                 // whoever asks again is offered others
  int foeRank = 0;              // in the running duel; 0 = none
  Place foe;
  int bestRank = kUnranked;
  int day = 0, foughtToday = 0;
  std::set<int> points, ranks;  // prizes taken
  std::vector<Table> reports;   // the newest last
};

Ladder& LadderOf(const Caller& me) { return me.server.State<Ladder>(); }

// What the day before has earned and nobody has taken comes by mail.
Duellist& DuellistOfToday(Caller& me) {
  Duellist& duellist = me.State<Duellist>();
  if (std::exchange(duellist.day, PracticeServer::Today()) == PracticeServer::Today()) {
    return duellist;
  }
  const int fought = std::exchange(duellist.foughtToday, 0);
  const std::set<int> taken = std::exchange(duellist.points, {});
  Rewards owed;
  int index = 0;
  for (const ArenaTable::Prize& prize : ArenaTable::kTable->pointPrizes) {
    if (taken.contains(++index) || fought < prize.Need) continue;
    for (const Reward& reward : GetRewardListByBonusId(prize.Reward.id)) owed.push_back(reward);
  }
  SendRewards(me, "DAY_REWARD"_n, "竞技场", owed);
  return duellist;
}

// ---- What clients are told

Opponent OpponentAt(const Place& place) {
  if (place.player) return OpponentOf(*place.player);
  const ArenaTable::Robot& robot = *place.robot;
  return OpponentOf(robot.Name, robot.Level, robot.Fight, robot.ShapeList);
}

Table OwnInfo(Caller& me) {
  const Duellist& duellist = DuellistOfToday(me);
  return Table{{"MaxRank", duellist.bestRank},
               {"MaxSection", kSection},
               {"LeftTimes", ArenaTable::kTable->dayTimes - duellist.foughtToday}};
}

void TellRank(Caller& me) {
  const Table place{{"Rank", LadderOf(me).RankOf(me)}, {"Section", kSection}};
  me.Send("c_get_own_rank"_n, {Table::List({place})});
}

void TellPrizes(Caller& me) {
  const auto list = [](const std::set<int>& taken) {
    Table all;
    for (const int index : taken) all.Push(index);
    return all;
  };
  const Duellist& duellist = DuellistOfToday(me);
  me.Send("c_init_arena_data"_n, {list(duellist.points), list(duellist.ranks), OwnInfo(me)});
}

int DistanceAt(int rank) {
  for (const ArenaTable::Distance& span : ArenaTable::kTable->distances.at(kSection - 1)) {
    if (rank >= span.Area.first && rank <= span.Area.second) return span.Span;
  }
  return 1;
}

// Three above the player, and below the best of them for who stands at the top.
void TellFoes(Caller& me) {
  constexpr std::size_t kOffers = 3;
  constexpr int kTurns = 3;
  Duellist& duellist = me.State<Duellist>();
  const Ladder& ladder = LadderOf(me);
  const int own = ladder.RankOf(me), last = ladder.Size();
  const int from = own == kUnranked ? last + 1 : own;
  std::vector<int> offers;
  int rank = std::max(from - duellist.turn % kTurns, 1);
  while (offers.size() < kOffers && (rank -= DistanceAt(rank)) >= 1) offers.push_back(rank);
  for (rank = from + 1; offers.size() < kOffers && rank <= last; ++rank) offers.push_back(rank);

  Table sections, ranks;
  duellist.offers.clear();
  for (const int rank : offers) {
    const Opponent opponent = OpponentAt(duellist.offers[rank] = *ladder.At(rank));
    Table lineUp;
    for (const auto& [i, companion] : opponent.companions) lineUp.Push(companion["Id"_n]);
    me.Send("c_get_player_arena_simple_info"_n, {kSection, rank, opponent.hero, lineUp});
    sections.Push(kSection);
    ranks.Push(rank);
  }
  me.Send("c_arena_get_opponent"_n, {sections, ranks});
}

void s_arena_get_opponent(Caller& me) {
  ++me.State<Duellist>().turn;
  TellFoes(me);
}

void s_get_arena_data(Caller& me) {
  TellRank(me);
  me.Send("c_arena_data_info"_n, {OwnInfo(me)});
  TellFoes(me);
  me.Send("c_get_arena_data"_n, {0});
}

// ---- A duel

const StageRow* ArenaStage() {
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == STAGE_ARENA_TYPE) return &row;
  }
  return nullptr;
}

void s_arena_fight(Caller& me, int /*Section*/, int Rank) {
  if (IsClosed(me, "竞技场")) return;
  const std::optional<Place> foe = LadderOf(me).At(Rank);
  const StageRow* const stage = ArenaStage();
  Duellist& duellist = DuellistOfToday(me);
  if (!stage || !me.IsInCity()) return me.Refuse();
  if (duellist.foughtToday >= ArenaTable::kTable->dayTimes) return me.Refuse(kNoTriesLeft);
  const auto offer = duellist.offers.find(Rank);
  if (offer == duellist.offers.end() || offer->second != foe) {
    TellRank(me);
    TellFoes(me);
    return me.Refuse(kHasMoved);
  }
  ++duellist.foughtToday;
  duellist.foeRank = Rank;
  duellist.foe = *foe;
  TellOpponent(me, kSection, Rank, OpponentAt(*foe));
  me.Send("c_arena_fight"_n, {stage->id, me.Uid(), kSection, Rank});
  EnterStage(me, *stage);
}

void Report(Caller& me, bool isWon, int before, int foeRank, const Table& foe) {
  constexpr std::size_t kMost = 20;
  std::vector<Table>& reports = me.State<Duellist>().reports;
  reports.push_back(Table{{"Result", isWon ? 1 : 0},
                          {"Opponent", foeRank},
                          {"Section", kSection},
                          {"Rank", LadderOf(me).RankOf(me)},
                          {"OldSection", kSection},
                          {"OldRank", before},
                          {"Time", PracticeServer::Now()},
                          {"Icon", foe["UseMid"_n]},
                          {"Name", foe["Name"_n]}});
  if (reports.size() > kMost) reports.erase(reports.begin());
}

void Settle(Caller& me, const DuelOver& duel) {
  Duellist& duellist = me.State<Duellist>();
  const int foeRank = std::exchange(duellist.foeRank, 0);
  if (duel.stage.type != STAGE_ARENA_TYPE || foeRank == 0) return;
  Ladder& ladder = LadderOf(me);
  if (duellist.foe == Place()) duellist.foe = ladder.At(foeRank).value_or(Place());
  if (duellist.foe == Place()) return;
  Caller* const foe = duellist.foe.player;
  const int before = ladder.RankOf(me), foeBefore = foe ? ladder.RankOf(*foe) : foeRank;
  if (duel.isWon && (before == kUnranked || foeRank < before)) ladder.Rise(me, foeRank);
  const int now = ladder.RankOf(me);
  if (now != kUnranked && (duellist.bestRank == kUnranked || now < duellist.bestRank)) {
    duellist.bestRank = now;
  }
  me.Send("c_arena_data_info"_n, {OwnInfo(me)});
  Report(me, duel.isWon, before, foeRank, OpponentAt(duellist.foe).hero);
  if (foe) Report(*foe, !duel.isWon, foeBefore, now, OpponentOf(me).hero);
}

void GiveBackTry(Caller& me, const RunUnseen& /*event*/) {
  if (me.run->stage->type != STAGE_ARENA_TYPE) return;
  Duellist& duellist = me.State<Duellist>();
  duellist.foeRank = 0;
  duellist.foughtToday = std::max(duellist.foughtToday - 1, 0);
}

// Whoever comes back has given up the duel that it was in.
void BeginInArena(Caller& me) {
  TellPrizes(me);
  if (const StageRow* const stage = ArenaStage()) Settle(me, {*stage, false});
  TellRank(me);
}

void s_get_reprot(Caller& me) {
  Table all;
  for (const Table& report : me.State<Duellist>().reports) all.Push(report);
  me.Send("c_get_reprot"_n, {all});
}

// ---- Prizes

void TakePrize(Caller& me, const std::vector<ArenaTable::Prize>& prizes, int index,
               std::set<int>& taken, bool (*isEarned)(const Duellist&, int need), Name reply) {
  const bool isThere = index >= 1 && std::cmp_less_equal(index, prizes.size());
  if (!isThere || !isEarned(DuellistOfToday(me), prizes[index - 1].Need) ||
      !taken.insert(index).second) {
    return me.Refuse();
  }
  GiveWon(me, GetRewardListByBonusId(prizes[index - 1].Reward.id));
  me.Send(reply, {index, 1});
}

void s_point_reward(Caller& me, int Idx) {
  const auto isEarned = [](const Duellist& duellist, int need) {
    return duellist.foughtToday >= need;
  };
  TakePrize(me, ArenaTable::kTable->pointPrizes, Idx, DuellistOfToday(me).points, isEarned,
            "c_point_reward"_n);
}

void s_rank_reward(Caller& me, int Idx) {
  const auto isEarned = [](const Duellist& duellist, int need) {
    return duellist.bestRank != kUnranked && duellist.bestRank <= need;
  };
  TakePrize(me, ArenaTable::kTable->rankPrizes, Idx, DuellistOfToday(me).ranks, isEarned,
            "c_rank_reward"_n);
}

}  // namespace

Opponent OpponentOf(const Caller& player) {
  const Table& role = player.role;
  Opponent opponent;
  for (const Name field : {"Name"_n, "Level"_n, "Fighting"_n, "UseMid"_n, "MLevel"_n}) {
    opponent.hero.Set(field, role[field]);
  }
  opponent.companions.Push(Table{{"Id", role["UseMid"_n]}, {"MLevel", role["MLevel"_n]}});
  for (const auto& [i, companion] : role["Mercenaries"_n]) {
    if (companion["Fight"_n] != 1 || companion["Id"_n] == role["UseMid"_n]) continue;
    opponent.companions.Push(Table{{"Id", companion["Id"_n]}, {"MLevel", companion["MLevel"_n]}});
  }
  return opponent;
}

Opponent OpponentOf(const std::string& name, int level, double fighting,
                    const std::vector<int>& companions) {
  Opponent opponent{{{"Name", name},
                     {"Level", level},
                     {"Fighting", fighting},
                     {"UseMid", companions.front()},
                     {"MLevel", level}}};
  for (const int id : companions) {
    opponent.companions.Push(Table{{"Id", id}, {"MLevel", level}});
  }
  return opponent;
}

void TellOpponent(Caller& me, int section, int rank, const Opponent& opponent) {
  const Table none;
  me.Send("c_get_player_arenainfo"_n, {section, rank, opponent.hero, 0, 0, opponent.companions,
                                       none, none, none, none, 1, none, none, none, none});
}

ArenaPlace PlaceInArena(Caller& me) {
  const int rank = LadderOf(me).RankOf(me);
  return {ArenaTable::kTable->GradeOf(rank), rank};
}

void AnswerArena(PracticeServer& server) {
  ANSWER(s_get_arena_data);
  ANSWER(s_arena_get_opponent);
  ANSWER(s_arena_fight);
  ANSWER(s_get_reprot);
  ANSWER(s_point_reward);
  ANSWER(s_rank_reward);
  server.On(Settle);
  server.On(GiveBackTry);
  server.On<DayBegan>([](Caller& me, const DayBegan&) { TellPrizes(me); });
  server.OnLogin(BeginInArena);
}
