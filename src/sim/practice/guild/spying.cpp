// Each week a guild spies on three others. Three guards stand in each, one behind the other, and
// the pot grows with every one that falls. What a companion loses there stays lost for the day.

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/row/neededRows.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/guild/spyingRow.h"
#include "sim/practice/arena.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/mail.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practice/unlock.h"

namespace {

constexpr const char* kSpying = "公会刺探";  // in openfunc_cfg

struct SpiedGuild {
  LASTS(SpiedGuild, uid, name, guards, fallen)

  // The one that is next, or the last again: nobody comes too late.
  int Next() const { return std::min(fallen, SpiedGuildRow::kGuards - 1); }
  const Opponent& Guard() const { return guards.at(Next()); }

  int uid = 0;
  std::string name;
  std::vector<Opponent> guards;  // the weakest first
  int fallen = 0;
};

// What a guild has done in a week.
struct SpyRound {
  LASTS(SpyRound, targets, wins, best, reports)

  bool IsChosen() const { return targets.size() == SpiedGuildRow::kTargets; }
  int Fallen() const {
    return std::accumulate(targets.begin(), targets.end(), 0,
                           [](int sum, const SpiedGuild& target) { return sum + target.fallen; });
  }
  int Standing() const {  // targets; 0 also as long as there are none
    return static_cast<int>(std::ranges::count_if(
        targets, [](const SpiedGuild& target) { return target.fallen < SpiedGuildRow::kGuards; }));
  }
  SpiedGuild* Find(int uid) {
    const auto found = std::ranges::find(targets, uid, &SpiedGuild::uid);
    return found == targets.end() ? nullptr : &*found;
  }

  std::vector<SpiedGuild> targets;
  std::map<int, int> wins;  // by the uid of whoever has fought
  int best = 0;             // who has a prize for that, once all have fallen
  struct Report {
    LASTS(Report, person, guild)
    Table person, guild;
  };
  std::vector<Report> reports;  // the newest first
};

struct SpyWeek {
  LASTS(SpyWeek, week, rounds, paid)

  int week = 0;
  std::map<int, SpyRound> rounds;  // by the uid of the guild
  std::map<int, int> paid;         // guards that each player has had his share for, in any guild
};

struct SpyToday {
  LASTS(SpyToday, day, duels, health)

  int day = 0, duels = 0;
  std::map<int, double> health;  // percent, of the companions that have fought
};

struct SpyDuel {
  LASTS(SpyDuel, day, guild, target, guard)
  int day = 0, guild = 0, target = 0, guard = 0;
};

// ---- The pot

// What a player has not had of it yet.
Rewards TakeSpyShare(const Account& who, SpyWeek& week, SpyRound& round) {
  const int uid = who.Uid().Int();
  int& paid = week.paid[uid];
  Rewards share;
  if (round.Fallen() > paid) share = SpiedGuildRow::ShareOf(round.Fallen() - paid);
  paid = std::max(paid, round.Fallen());
  if (round.best != uid) return share;
  round.best = 0;
  std::ranges::copy(SpiedGuildRow::PrizeOfBest(), std::back_inserter(share));
  return share;
}

// What nobody has fetched goes to all members, and to whoever has fought for them.
void SendSpyPots(PracticeServer& server, SpyWeek& week) {
  for (auto& [uid, round] : week.rounds) {
    for (auto& [name, account] : server.Accounts()) {
      const bool isOne =
          account.role["GuildUid"_n] == uid || round.wins.contains(account.Uid().Int());
      const Rewards share = isOne ? TakeSpyShare(account, week, round) : Rewards();
      if (!share.empty()) SendRewards(account, "DAY_REWARD"_n, kSpying, share);
    }
  }
}

SpyWeek& ThisSpyWeek(PracticeServer& server) {
  SpyWeek& last = server.State<WeekPages<SpyWeek>>().now;
  if (last.week != PracticeServer::ThisWeek()) SendSpyPots(server, last);
  return OfThisWeek<SpyWeek>(server);
}

// ---- The targets

double PowerOf(const SpiedGuild& guild) { return guild.guards.back().hero["Fighting"_n].Number(); }

// Those whose three strongest members can stand guard, and then those of the table.
std::vector<SpiedGuild> SpyOffersFor(PracticeServer& server, const Guild& own) {
  std::map<int, std::vector<Account*>> members;
  double power = 0;
  for (auto& [name, account] : server.Accounts()) {
    const int uid = account.role["GuildUid"_n].Int();
    if (uid == own.info.GuildUid) power = std::max(power, account.Get("Fighting"_n));
    const bool isOther = uid != 0 && uid != own.info.GuildUid;
    if (isOther && IsFeatureOpen(account, kSpying)) members[uid].push_back(&account);
  }
  std::vector<SpiedGuild> offers;
  for (auto& [uid, guards] : members) {
    if (guards.size() < SpiedGuildRow::kGuards) continue;
    std::ranges::stable_sort(guards, {},
                             [](const Account* guard) { return guard->Get("Fighting"_n); });
    SpiedGuild& guild =
        offers.emplace_back(SpiedGuild{uid, guards[0]->role["GuildName"_n].ToText()});
    for (Account* const guard : std::span(guards).last(SpiedGuildRow::kGuards)) {
      guild.guards.push_back(OpponentOf(*guard));
    }
  }
  const auto distance = [power](const SpiedGuild& guild) {
    return std::abs(PowerOf(guild) - power);
  };
  std::ranges::stable_sort(offers, {}, distance);
  for (const SpiedGuildRow& row : SpiedGuildRow::kTable) {
    SpiedGuild& guild = offers.emplace_back(SpiedGuild{-row.id, row.Name});
    for (const std::vector<int>& companions : row.Guards) {
      guild.guards.push_back(OpponentOf(row.Name + "守卫", row.Level, row.Fighting, companions));
    }
  }
  if (offers.size() > SpiedGuildRow::kOffers) offers.resize(SpiedGuildRow::kOffers);
  std::ranges::stable_sort(offers, {}, PowerOf);
  return offers;
}

// The head has a day to choose. Then, or without a head, it is the weakest.
SpyRound& SpyRoundOf(PracticeServer& server, const Guild& guild) {
  SpyRound& round = ThisSpyWeek(server).rounds[guild.info.GuildUid];
  const bool isMonday =
      PracticeServer::WeekOf(PracticeServer::Today() - 1) != PracticeServer::ThisWeek();
  if (round.IsChosen() || (isMonday && guild.info.ChairmanUid != 0)) return round;
  for (const SpiedGuild& offer : SpyOffersFor(server, guild)) {
    if (!round.IsChosen() && !round.Find(offer.uid)) round.targets.push_back(offer);
  }
  return round;
}

// ---- What clients are told

Table ListItems(const Rewards& rewards) {
  Table list;
  for (const Reward& reward : rewards) {
    if (reward.Amount > 0) list.Push(Table{{"ItemId", reward.item.Int()}, {"Num", reward.Amount}});
  }
  return list;
}

Table SpiedInfo(const SpiedGuild& guild, int Status) {
  return Table{{"GuildUid", guild.uid},
               {"GuildName", guild.name},
               {"Fighting", guild.Guard().hero["Fighting"_n]},
               {"Status", Status}};
}

int SpyPotOf(Account& me, const SpyRound& round) {
  const int uid = me.Uid().Int();
  const bool isOpen = round.IsChosen() && !round.Standing() && round.wins.contains(uid);
  if (!isOpen) return SpiedGuildRow::kClosed;
  const bool isPaid = ThisSpyWeek(me.server).paid[uid] >= round.Fallen();
  return isPaid ? SpiedGuildRow::kEmptied : SpiedGuildRow::kFull;
}

void TellSpyPot(Account& me, const SpyRound& round) {
  std::vector<std::pair<int, Account*>> ranks;  // by wins
  for (const auto& [uid, wins] : round.wins) {
    if (Account* const member = me.server.Find(uid)) ranks.emplace_back(wins, member);
  }
  std::ranges::stable_sort(ranks, std::greater(), &std::pair<int, Account*>::first);
  Table list;
  std::pair<int, int> own;
  for (const auto& [wins, member] : ranks) {
    const int place = static_cast<int>(list.Count()) + 1;
    list.Push(Table{{"index", place},
                    {"Uid", member->Uid()},
                    {"Name", member->role["Name"_n]},
                    {"Hurt", wins}});
    if (member == &me) own = {wins, place};
  }
  me.Send("c_guild_pvp_get_contribution_rank"_n, {list});
  me.Send("c_guild_pvp_open_jackpot_pannel"_n, {own.first, own.second, SpyPotOf(me, round),
                                                ListItems(SpiedGuildRow::ShareOf(round.Fallen())),
                                                ListItems(SpiedGuildRow::PrizeOfBest())});
}

// Who is hurt, before a duel and after it. Clients keep what they have heard, so all are named.
void TellSpyLineUp(Account& me) {
  const std::map<int, double>& left = OfToday<SpyToday>(me).health;
  Table lineUp, health;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const Value& id = companion["Id"_n];
    if (companion["Fight"_n] == 1 || id == me.role["UseMid"_n]) {
      lineUp.Push(Table{{"Uid", id}, {"Pos", lineUp.Count() + 1}});
    }
    const auto found = left.find(id.Int());
    const double percent = found == left.end() ? 100 : found->second;
    health.Push(Table{{"MercenaryId", id}, {"HpPercent", percent}, {"IsDie", percent > 0 ? 0 : 1}});
  }
  me.Send("c_guildpvp_mercenary_pos_info"_n, {lineUp, health});
}

// Who stands guard next, by the place of the target.
void TellSpiedGuards(Account& me, const SpyRound& round) {
  int order = 0;
  for (const SpiedGuild& target : round.targets) {
    Table companions;
    for (const auto& [place, companion] : target.Guard().companions) {
      companions.Push(Table{{"Uid", companion["Id"_n]}, {"Pos", place}});
    }
    me.Send("c_guild_pvp_get_zhenrong"_n, {++order, companions});
  }
}

void TellSpying(Account& me) {
  const Guild* const guild = GuildOf(me);
  if (!guild || !IsFeatureOpen(me, kSpying)) return;
  SpyRound& round = SpyRoundOf(me.server, *guild);
  Table offers, targets, people, guilds;
  if (!round.IsChosen()) {
    for (const SpiedGuild& offer : SpyOffersFor(me.server, *guild)) {
      offers.Push(SpiedInfo(offer, round.Find(offer.uid) ? 1 : 0));
    }
  }
  for (const SpiedGuild& target : round.targets) targets.Push(SpiedInfo(target, target.fallen));
  for (const SpyRound::Report& report : round.reports) {
    people.Push(report.person);
    guilds.Push(report.guild);
  }
  TellSpyLineUp(me);
  TellSpiedGuards(me, round);
  TellSpyPot(me, round);
  me.Send("c_return_sixguild_tochoose"_n, {offers});
  me.Send("c_return_guildpvp_reprot"_n, {0, people, guilds});
  me.Send(
      "c_return_guild_data"_n,
      {me.Uid() == guild->info.ChairmanUid ? 1 : 0, round.IsChosen() ? 1 : 0, guild->info.GuildUid,
       SpiedGuildRow::kTimes - OfToday<SpyToday>(me).duels, targets, Table(), targets});
  me.Send("c_return_guildpvp_front_message_info"_n, {round.Standing(), SpyPotOf(me, round)});
}

void TellSpies(PracticeServer& server, const Guild& guild) {
  for (Account* const member : MembersOf(server, guild)) {
    if (member->IsOnline()) TellSpying(*member);
  }
}

// ---- What they ask for

void s_guild_pvp_choose(Account& me, int GuildUid) {
  const Guild* const guild = GuildOf(me);
  if (IsClosed(me, kSpying)) return;
  if (!guild || me.Uid() != guild->info.ChairmanUid) return me.Refuse();
  SpyRound& round = SpyRoundOf(me.server, *guild);
  const std::vector<SpiedGuild> offers = SpyOffersFor(me.server, *guild);
  const auto offer = std::ranges::find(offers, GuildUid, &SpiedGuild::uid);
  if (round.IsChosen() || round.Find(GuildUid) || offer == offers.end()) return me.Refuse();
  round.targets.push_back(*offer);
  std::ranges::stable_sort(round.targets, {}, PowerOf);
  TellSpies(me.server, *guild);
}

void s_guild_pvp_fight(Account& me, int GuildUid) {
  const Guild* const guild = GuildOf(me);
  if (IsClosed(me, kSpying)) return;
  if (!guild || !me.IsInCity()) return me.Refuse();
  const SpiedGuild* const target = SpyRoundOf(me.server, *guild).Find(GuildUid);
  SpyToday& today = OfToday<SpyToday>(me);
  if (!target || !SpyRoundOf(me.server, *guild).IsChosen()) return me.Refuse();
  if (today.duels >= SpiedGuildRow::kTimes) return me.Refuse("今天的挑战次数已经用完");
  const auto captain = today.health.find(me.role["UseMid"_n].Int());
  if (captain != today.health.end() && captain->second <= 0) {
    return me.Refuse("队长已在这里倒下，请换人出战");
  }
  ++today.duels;
  me.State<SpyDuel>() = {today.day, guild->info.GuildUid, GuildUid, target->Next()};
  TellSpyLineUp(me);
  TellOpponent(me, -1, -1, target->Guard());
  me.Send("c_guild_pvp_fight"_n, {SpiedGuildRow::kStage, me.Uid()});
  EnterStage(me, NeededRow<StageRow, SpiedGuildRow::kStage>());
}

void GiveBackSpyDuel(Account& me, const RunUnseen& /*event*/) {
  if (me.run->stage->type != STAGE_GUILD_PVP_TYPE) return;
  me.State<SpyDuel>() = {};
  int& duels = OfToday<SpyToday>(me).duels;
  duels = std::max(duels - 1, 0);
}

void KeepSpyWounds(Account& me, const WoundsToKeep& wounds) {
  SpyToday& today = OfToday<SpyToday>(me);
  for (const auto& [place, companion] : wounds.lineUp) {
    const Value& id = companion["MerId"_n];
    if (me.State<SpyDuel>().day != today.day || !CompanionOf(me, id)) continue;
    today.health[id.Int()] = std::clamp(companion["LeftHp"_n].Number(), 0.0, 100.0);
  }
}

void GoBackUncounted(Account& me) {
  GoBack(me);
  me.Inform("新的一周已经开始，这场胜利不再计入");
}

// For the guild that it was fought for, unless a week has begun meanwhile: others stand guard then.
void SettleSpying(Account& me, const DuelOver& duel) {
  if (duel.stage.type != STAGE_GUILD_PVP_TYPE) return;
  const SpyDuel fought = std::exchange(me.State<SpyDuel>(), {});
  const bool isOfThisWeek = PracticeServer::WeekOf(fought.day) == PracticeServer::ThisWeek();
  if (duel.isWon && !isOfThisWeek) me.run->leadsBack = GoBackUncounted;
  const Guild* const guild = isOfThisWeek ? FindGuild(me.server, fought.guild) : nullptr;
  SpyRound* const round = guild ? &SpyRoundOf(me.server, *guild) : nullptr;
  SpiedGuild* const target = round ? round->Find(fought.target) : nullptr;
  if (!target) return;
  constexpr std::size_t kReports = 10;  // that a message holds
  round->reports.insert(round->reports.begin(),
                        {Table{{"Uid", me.Uid()}, {"Name", me.role["Name"_n]}},
                         SpiedInfo(*target, duel.isWon ? 1 : 0)});
  if (round->reports.size() > kReports) round->reports.pop_back();
  const bool stood = round->Standing() > 0;
  round->wins[me.Uid().Int()] += duel.isWon;
  // Two may have fought the same one.
  if (duel.isWon) target->fallen = std::max(target->fallen, fought.guard + 1);
  // Whoever fells the last one, if several have won as often.
  if (stood && round->Standing() == 0) {
    round->best = me.Uid().Int();
    for (const auto& [uid, wins] : round->wins) {
      if (wins > round->wins[round->best]) round->best = uid;
    }
  }
  TellSpies(me.server, *guild);
}

void s_guild_pvp_get_bonus(Account& me) {
  constexpr int kNotYet = 1303;  // in feedback_cfg
  const Guild* const guild = GuildOf(me);
  if (!guild) return me.Refuse();
  SpyRound& round = SpyRoundOf(me.server, *guild);
  const Rewards share = SpyPotOf(me, round) == SpiedGuildRow::kFull
                            ? TakeSpyShare(me, ThisSpyWeek(me.server), round)
                            : Rewards();
  if (share.empty()) return me.Refuse(kNotYet);
  GiveWon(me, share);
  TellSpying(me);
  me.Send("c_guild_pvp_open_recond_reward"_n, {ListItems(share)});
}

}  // namespace

void AnswerGuildSpying(PracticeServer& server) {
  ANSWER(s_guild_pvp_choose);
  ANSWER(s_guild_pvp_fight);
  ANSWER(s_guild_pvp_get_bonus);
  server.Tells(TellSpying);
  server.On<GuildJoined>([](Account& me, const GuildJoined&) { TellSpying(me); });
  server.On<FeatureOpened>([](Account& me, const FeatureOpened&) { TellSpying(me); });
  server.On(GiveBackSpyDuel);
  server.On(KeepSpyWounds);
  server.On(SettleSpying);
}
