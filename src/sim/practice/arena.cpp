// The arena's ladder: players against the line-ups of others, and of robots.

#include "sim/practice/arena.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/arena/arenaTable.h"
#include "record/item/reward.h"
#include "sim/practice/boughtTries.h"
#include "sim/practice/friend/friend.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/mail.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/unlock.h"
#include "sim/practiceServer.h"

namespace {

using Rung = ArenaTable::Rung;
constexpr int kNoTriesLeft = 915, kHasMoved = 916;  // in feedback_cfg

// A player's place, or a robot's.
struct Place {
  bool operator==(const Place&) const = default;

  Account* player = nullptr;
  const ArenaTable::Robot* robot = nullptr;
};

// Both sections are one: who is pushed off the upper one comes to the top of the lower one. Places
// count from there, which is 1; those above are 0 and less.
struct Ladder {
  LASTS(Ladder, players)

  static int SizeOf(int section) {
    return static_cast<int>(ArenaTable::kTable->robots.at(section - 1).size());
  }
  static int First() { return 1 - SizeOf(Rung::kUpper); }
  static int Last() { return SizeOf(Rung::kLower); }
  static int PlaceOf(const Rung& rung) {
    if (!rung.IsRanked()) return Last() + 1;
    return rung.section == Rung::kUpper ? rung.rank - SizeOf(Rung::kUpper) : rung.rank;
  }
  static Rung RungOf(int place) {
    if (place > Last()) return {};
    if (place > 0) return {Rung::kLower, place};
    return {Rung::kUpper, place + SizeOf(Rung::kUpper)};
  }

  int PlaceOf(const Account& player) const {
    const auto place = std::ranges::find(players, &player, &std::pair<const int, Account*>::second);
    return place == players.end() ? Last() + 1 : place->first;
  }
  static const ArenaTable::Robot& RobotAt(int place) {
    const Rung rung = RungOf(place);
    return ArenaTable::kTable->robots[rung.section - 1][rung.rank - 1];
  }
  std::optional<Place> At(int place) const {
    if (place < First() || place > Last()) return {};
    if (const auto player = players.find(place); player != players.end()) {
      return Place{.player = player->second};
    }
    return Place{.robot = &RobotAt(place)};
  }
  // Whose place is taken gets the next one, and so on until one that no player holds. The last
  // falls out. Answers who has made way, from that place on.
  std::vector<Account*> Rise(Account& player, int to) {
    players.erase(PlaceOf(player));
    std::vector<Account*> pushed;
    for (Account* moved = &player; moved && to <= Last(); ++to) {
      moved = std::exchange(players[to], moved);
      if (moved) pushed.push_back(moved);
    }
    return pushed;
  }

  std::map<int, Account*> players;  // each other place has the robot of its row
};

// Of one account.
struct Duellist {
  // Today lies among all else, under names that earlier versions read, too.
  static constexpr std::string_view kKeptAs = "Duellist";
  void Read(RowReader& in) {
    int &day = today.day, &foughtToday = today.fought, &boughtToday = today.bought;
    int& kept = today.kept;
    std::set<int>& points = today.points;
    FIELDS(in, foeRank, foeSection, foeUid, bestRank, bestSection, day, foughtToday, boughtToday,
           kept, points, ranks, reports, former);
    in.IgnoreRest();
  }
  void Write(RowWriter& out) const {
    const int &day = today.day, &foughtToday = today.fought, &boughtToday = today.bought;
    const int& kept = today.kept;
    const std::set<int>& points = today.points;
    WRITE_FIELDS(out, foeRank, foeSection, foeUid, bestRank, bestSection, day, foughtToday,
                 boughtToday, kept, points, ranks, reports, former);
  }

  Rung Best() const { return {bestSection, bestRank}; }

  std::map<int, Place> offers;                 // by place, as its client shows them
  int turn = 0;                                // whoever asks again is offered others
  int foeRank = 0, foeSection = Rung::kLower;  // in the running duel; 0 = none
  int foeUid = 0;                              // 0 = the robot of that rank
  bool hasRisen = false;                       // by it, into the upper section
  int bestRank = Rung::kUnranked, bestSection = Rung::kLower;
  std::set<int> ranks;         // whose prizes are taken
  std::vector<Table> reports;  // the newest last

  struct Day : BoughtTries {
    LASTS(Day, day, fought, bought, kept, points)
    int Left() const { return ArenaTable::kTable->dayTimes + Further() - fought; }

    int day = 0, fought = 0;
    std::set<int> points;  // prizes taken
  };
  Day today, former;
};

Ladder& LadderOf(const Account& me) { return me.server.State<Ladder>(); }
Rung RungOf(const Account& me) { return Ladder::RungOf(LadderOf(me).PlaceOf(me)); }

// What the day before has earned and nobody has taken comes by mail.
Duellist& DuellistOfToday(Account& me) {
  Duellist& duellist = me.State<Duellist>();
  Duellist::Day& today = duellist.today;
  if (today.day == PracticeServer::Today()) return duellist;
  Rewards owed;
  int index = 0;
  for (const ArenaTable::Prize& prize : ArenaTable::kTable->pointPrizes) {
    ++index;
    if (today.fought < prize.Need || !today.points.insert(index).second) continue;
    std::ranges::copy(prize.RewardsIn(RungOf(me).section), std::back_inserter(owed));
  }
  TurnTo(PracticeServer::Today(), &Duellist::Day::day, today, duellist.former);
  today.TakeOver(duellist.former);
  SendRewards(me, "DAY_REWARD"_n, "竞技场", owed);
  return duellist;
}

// ---- What clients are told

Opponent OpponentAt(const Place& place) {
  return place.player ? OpponentOf(*place.player) : OpponentOf(*place.robot);
}

Table OwnInfo(Account& me) {
  const Duellist& duellist = DuellistOfToday(me);
  return Table{{"MaxRank", duellist.bestRank},
               {"MaxSection", duellist.bestSection},
               {"LeftTimes", duellist.today.Left()},
               {"BuyTimes", duellist.today.bought},
               {"Fought", duellist.today.fought}};
}

void TellRank(Account& me) {
  const Rung own = RungOf(me);
  me.Send("c_get_own_rank"_n, {Table::List({Table{{"Rank", own.rank}, {"Section", own.section}}})});
}

void TellPrizes(Account& me) {
  const auto list = [](const std::set<int>& taken) {
    Table all;
    for (const int index : taken) all.Push(index);
    return all;
  };
  const Duellist& duellist = DuellistOfToday(me);
  me.Send("c_init_arena_data"_n, {list(duellist.today.points), list(duellist.ranks), OwnInfo(me)});
}

int DistanceAt(const Rung& rung) {
  for (const ArenaTable::Distance& span : ArenaTable::kTable->distances.at(rung.section - 1)) {
    if (rung.rank >= span.Area.first && rung.rank <= span.Area.second) return span.Span;
  }
  return 1;
}

void TellOffers(Account& me, Name answer, int section, const std::vector<int>& offered) {
  std::map<int, Place>& offers = me.State<Duellist>().offers;
  std::erase_if(offers, [section](const auto& offer) {
    return Ladder::RungOf(offer.first).section == section;
  });
  Table sections, ranks;
  for (const int rank : offered) {
    const int place = Ladder::PlaceOf({section, rank});
    const Opponent opponent = OpponentAt(offers[place] = *LadderOf(me).At(place));
    Table lineUp;
    for (const auto& [i, companion] : opponent.companions) lineUp.Push(companion["Id"_n]);
    me.Send("c_get_player_arena_simple_info"_n, {section, rank, opponent.hero, lineUp});
    sections.Push(section);
    ranks.Push(rank);
  }
  me.Send(answer, {sections, ranks});
}

// Three above the player, at first from the next one on, and below him for who stands at the top.
// The first is always among those of the second and the third.
void TellFoes(Account& me) {
  constexpr std::size_t kOffers = 3;
  constexpr int kTurns = 3;
  const Rung own = RungOf(me);
  const int last = Ladder::SizeOf(own.section), from = own.IsRanked() ? own.rank : last + 1;
  std::vector<int> offers;
  int rank = from, distance = 1 + me.State<Duellist>().turn % kTurns;
  while (offers.size() < kOffers && rank > 1) {
    rank = std::max(rank - distance, 1);
    offers.push_back(rank);
    distance = DistanceAt({own.section, rank});
  }
  for (rank = from + 1; offers.size() < kOffers && rank <= last; ++rank) offers.push_back(rank);
  TellOffers(me, "c_arena_get_opponent"_n, own.section, offers);
}

// The last of the upper section, to the best of the lower one.
std::vector<int> RanksToRiseTo() {
  const int last = Ladder::SizeOf(Rung::kUpper);
  return {last - 2, last - 1, last};
}

void s_arena_get_raise_opponent(Account& me) {
  if (!RungOf(me).MayRise()) return me.Refuse("进入前三名后才能挑战第二赛区");
  TellOffers(me, "c_arena_get_raise_opponent"_n, Rung::kUpper, RanksToRiseTo());
}

void s_arena_get_opponent(Account& me) {
  ++me.State<Duellist>().turn;
  TellFoes(me);
}

void s_arena_info(Account& me) { me.Send("c_arena_data_info"_n, {OwnInfo(me)}); }

void s_get_arena_data(Account& me) {
  me.State<Duellist>().turn = 0;
  me.Send("c_refresh_rank"_n);  // others have moved since
  TellRank(me);
  s_arena_info(me);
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

void s_arena_fight(Account& me, int Section, int Rank) {
  if (IsClosed(me, "竞技场")) return;
  const StageRow* const stage = ArenaStage();
  Duellist& duellist = DuellistOfToday(me);
  if (!stage || !me.IsInCity()) return me.Refuse();
  if (duellist.today.Left() <= 0) return me.Refuse(kNoTriesLeft);
  const Rung own = RungOf(me), asked{Section, Rank};
  const auto offer = std::ranges::find(
      duellist.offers, asked, [](const auto& offer) { return Ladder::RungOf(offer.first); });
  const bool isThere =
      offer != duellist.offers.end() && offer->second == LadderOf(me).At(offer->first);
  const bool mayRise = own.MayRise() && std::ranges::count(RanksToRiseTo(), Rank) > 0;
  if (!isThere || (Section != own.section && !mayRise)) {
    TellRank(me);
    TellFoes(me);
    return me.Refuse(kHasMoved);
  }
  ++duellist.today.fought;
  duellist.foeRank = Rank;
  duellist.foeSection = Section;
  duellist.foeUid = offer->second.player ? offer->second.player->Uid().Int() : 0;
  duellist.hasRisen = false;
  TellOpponent(me, Section, Rank, OpponentAt(offer->second));
  me.Send("c_arena_fight"_n, {stage->id, me.Uid(), Section, Rank});
  EnterStage(me, *stage);
}

void Report(Account& me, ArenaTable::Result result, const Rung& before, int rankOfFoe,
            const Table& foe) {
  constexpr std::size_t kMost = 20;
  const Rung now = RungOf(me);
  std::vector<Table>& reports = me.State<Duellist>().reports;
  reports.push_back(Table{{"Result", +result},
                          {"Opponent", rankOfFoe},
                          {"Section", now.section},
                          {"Rank", now.rank},
                          {"OldSection", before.section},
                          {"OldRank", before.rank},
                          {"Time", PracticeServer::Now()},
                          {"Icon", foe["UseMid"_n]},
                          {"Name", foe["Name"_n]}});
  if (reports.size() > kMost) reports.erase(reports.begin());
}

// The one who was fought may stand elsewhere by now, and somebody else on the place that is taken.
void ReportToOthers(Account& me, bool isWon, Account* foe, int place,
                    const std::vector<Account*>& pushed) {
  const Table own = OpponentOf(me).hero;
  const int rank = RungOf(me).rank;
  if (foe && std::ranges::count(pushed, foe) == 0) {
    Report(*foe, isWon ? ArenaTable::kLost : ArenaTable::kWon, RungOf(*foe), rank, own);
  }
  for (Account* const other : pushed) {
    Report(*other, other == foe ? ArenaTable::kLost : ArenaTable::kMadeWay, Ladder::RungOf(place++),
           rank, own);
  }
  if (!pushed.empty()) {
    SendNews(*pushed.front(), text::Format("%s在竞技场夺走了你的名次", {me.role["Name"_n]}));
  }
}

void Settle(Account& me, const DuelOver& duel) {
  Duellist& duellist = me.State<Duellist>();
  const int foeRank = std::exchange(duellist.foeRank, 0);
  if (duel.stage.type != STAGE_ARENA_TYPE || foeRank == 0) return;
  Ladder& ladder = LadderOf(me);
  const int place = Ladder::PlaceOf({duellist.foeSection, foeRank});
  if (!ladder.At(place)) return;
  const Rung before = RungOf(me);
  std::vector<Account*> pushed;
  if (duel.isWon && place < ladder.PlaceOf(me)) pushed = ladder.Rise(me, place);
  const Rung now = RungOf(me);
  duellist.hasRisen = now.section > before.section;
  if (Ladder::PlaceOf(now) < Ladder::PlaceOf(duellist.Best())) {
    duellist.bestRank = now.rank;
    duellist.bestSection = now.section;
  }
  me.Send("c_arena_data_info"_n, {OwnInfo(me)});
  Account* const foe = me.server.Find(duellist.foeUid);
  Report(me, duel.isWon ? ArenaTable::kWon : ArenaTable::kLost, before, foeRank,
         (foe ? OpponentOf(*foe) : OpponentOf(Ladder::RobotAt(place))).hero);
  ReportToOthers(me, duel.isWon, foe, place, pushed);
  for (auto& [name, other] : me.server.Accounts()) {  // their windows may be open
    if (&other != &me) TellRank(other);
  }
  CountForQuests(me, "竞技场"_deed);
}

void GiveBackTry(Account& me, const RunUnseen& /*event*/) {
  if (me.run->stage->type != STAGE_ARENA_TYPE) return;
  Duellist& duellist = me.State<Duellist>();
  if (std::exchange(duellist.foeRank, 0) == 0) return;
  int& fought = duellist.today.fought;
  fought = std::max(fought - 1, 0);  // its day may be over
}

void s_buy_challenge_times(Account& me) {
  const std::vector<double>& prices = ArenaTable::kTable->prices;
  Duellist::Day& today = DuellistOfToday(me).today;
  if (IsClosed(me, "竞技场")) return;
  if (today.Left() > 0) return me.Refuse("今天的次数还没有用完");
  if (std::cmp_greater_equal(today.bought, prices.size())) return me.Refuse(kNoTriesLeft);
  if (!me.Pay(ItemRow::kDiamonds, prices[today.bought])) return;
  ++today.bought;
  me.Send("c_buy_challenge_times"_n, {1, today.bought, today.Left()});
}

void s_mercenary_pos_get(Account& me) {
  Table lineUp;
  for (const auto& [place, companion] : OpponentOf(me).companions) lineUp.Push(companion["Id"_n]);
  me.Send("c_mercenary_pos_info"_n, {lineUp});
}

// Some roles begin with one. No player makes way for them.
void TakeFirstRank(Account& me) {
  Duellist& duellist = me.State<Duellist>();
  int place = me.role["ArenaRank"_n].Int();
  if (!place || duellist.bestRank != Rung::kUnranked) return;
  std::map<int, Account*>& players = LadderOf(me).players;
  while (players.contains(place)) ++place;
  duellist.bestRank = place;
  players[place] = &me;
}

// Whoever comes back has given up the duel that it was in.
void BeginInArena(Account& me) {
  TakeFirstRank(me);
  TellPrizes(me);
  if (const StageRow* const stage = ArenaStage()) Settle(me, {*stage, false});
  TellRank(me);
}

void s_get_reprot(Account& me) {
  Table all;
  for (const Table& report : me.State<Duellist>().reports) all.Push(report);
  me.Send("c_get_reprot"_n, {all});
}

// ---- Prizes

void TakePrize(Account& me, const std::vector<ArenaTable::Prize>& prizes, int index,
               std::set<int>& taken, bool (*isEarned)(const Duellist&, const ArenaTable::Prize&),
               int section, Name reply) {
  const bool isThere = index >= 1 && std::cmp_less_equal(index, prizes.size());
  if (!isThere || !isEarned(DuellistOfToday(me), prizes[index - 1]) ||
      !taken.insert(index).second) {
    return me.Refuse();
  }
  GiveWon(me, prizes[index - 1].RewardsIn(section));
  me.Send(reply, {index, 1});
}

void s_point_reward(Account& me, int Idx) {
  const auto isEarned = [](const Duellist& duellist, const ArenaTable::Prize& prize) {
    return duellist.today.fought >= prize.Need;
  };
  TakePrize(me, ArenaTable::kTable->pointPrizes, Idx, DuellistOfToday(me).today.points, isEarned,
            RungOf(me).section, "c_point_reward"_n);
}

void s_rank_reward(Account& me, int Idx) {
  const auto isEarned = [](const Duellist& duellist, const ArenaTable::Prize& prize) {
    return prize.IsFor(duellist.Best());
  };
  TakePrize(me, ArenaTable::kTable->rankPrizes, Idx, DuellistOfToday(me).ranks, isEarned,
            Rung::kLower, "c_rank_reward"_n);
}

}  // namespace

Opponent OpponentOf(Account& player) {
  const Table& role = player.role;
  Opponent opponent;
  for (const Name field : {"Name"_n, "Level"_n, "Fighting"_n, "UseMid"_n, "MLevel"_n}) {
    opponent.hero.Set(field, role[field]);
  }
  opponent.effects = ListEffects(player);
  const auto add = [&](const Value& companion) {
    opponent.companions.Push(Table{{"Id", companion["Id"_n]},
                                   {"MLevel", companion["MLevel"_n]},
                                   {"Counts", CountersOf(player, companion)}});
  };
  add(CompanionOf(player, role["UseMid"_n]));
  for (const auto& [i, companion] : role["Mercenaries"_n]) {
    if (companion["Fight"_n] == 1 && companion["Id"_n] != role["UseMid"_n]) add(companion);
  }
  return opponent;
}

Opponent OpponentOf(const std::string& name, int level, double fighting,
                    const std::vector<int>& companions) {
  Opponent opponent{{{"Name", name},
                     {"Level", level},
                     {"Fighting", fighting},
                     {"UseMid", companions.empty() ? 0 : companions.front()},
                     {"MLevel", level}}};
  for (const int id : companions) {
    opponent.companions.Push(
        Table{{"Id", id}, {"MLevel", level}, {"Counts", ArenaTable::kTable->GearAt(level)}});
  }
  return opponent;
}

Opponent OpponentOf(const ArenaTable::Robot& robot) {
  return OpponentOf(robot.Name, robot.Level, robot.Fight, robot.ShapeList);
}

void TellOpponent(Account& me, int section, int rank, const Opponent& opponent) {
  const Table none;
  me.Send("c_get_player_arenainfo"_n,
          {section, rank, opponent.hero, 0, 0, opponent.companions, none, none, opponent.effects,
           none, 1, none, none, none, none});
}

ArenaPlace PlaceInArena(Account& me) {
  const Rung own = RungOf(me);
  if (own.section == Rung::kUpper) return {1, 1};  // above all of the lower section
  return {ArenaTable::kTable->GradeOf(own.rank), own.rank};
}

bool HasRisenInArena(Account& me) { return me.State<Duellist>().hasRisen; }

void AnswerArena(PracticeServer& server) {
  ANSWER(s_arena_info);
  ANSWER(s_get_arena_data);
  ANSWER(s_arena_get_opponent);
  ANSWER(s_arena_get_raise_opponent);
  ANSWER(s_arena_fight);
  ANSWER(s_buy_challenge_times);
  ANSWER(s_mercenary_pos_get);
  ANSWER(s_get_reprot);
  ANSWER(s_point_reward);
  ANSWER(s_rank_reward);
  server.On(Settle);
  server.On(GiveBackTry);
  server.On<DayBegan>([](Account& me, const DayBegan&) { TellPrizes(me); });
  server.OnLogin(BeginInArena);
}
