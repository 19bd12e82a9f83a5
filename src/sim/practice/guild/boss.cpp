// The boss of a guild: one for all its members, who find what the others have left of it. Each gets
// his share of what it brings.

#include <algorithm>
#include <cmath>
#include <set>

#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/guild/bossRow.h"
#include "sim/practice/clock.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/guild/guild.h"
#include "sim/practice/quests.h"
#include "sim/practice/stages.h"

namespace {

constexpr int kType = GuildBossRow::kType;

// What a member has done about the boss of today.
struct BossFights {
  LASTS(BossFights, day, times, fallen)

  int day = 0, times = 0;
  std::set<int> fallen;  // of those who have stood at his side
};

// Who has fought the last one, the captain first.
struct BossLineUp {
  LASTS(BossLineUp, companions)

  std::vector<int> companions;
};

// The fight that it is in.
struct BossFight {
  LASTS(BossFight, day, guild, felled, hp, hurt)

  int day = 0, guild = 0;
  int felled = 0;   // before
  double hp = 0;    // that the boss had when it began
  double hurt = 0;  // that has been counted
};

struct Foe {
  const GuildBossRow& row;
  int level;

  const GuildBossRow::Kind& Kind() const { return *row.FindKind(level, kType); }
};

// None if there are no bosses.
Guild* ChallengedGuildOf(Account& me) {
  return GuildBossRow::kTable.Size() > 0 ? GuildOf(me) : nullptr;
}

// Each in turn, and then all of them a level higher.
Foe FoeAfter(int felled) {
  std::vector<const GuildBossRow*> bosses;
  for (const GuildBossRow& row : GuildBossRow::kTable) bosses.push_back(&row);
  const int count = static_cast<int>(bosses.size());
  felled = std::max(felled, 0);
  const GuildBossRow& row = *bosses[felled % count];
  return {row, std::min(1 + felled / count, static_cast<int>(row.levels.size()))};
}

// With a new day there is a new one, or the same again if nobody has felled it.
GuildBoss& BossOf(Guild& guild) {
  GuildBoss& boss = guild.boss;
  if (boss.day == PracticeServer::Today()) return boss;
  const bool hasFallen = boss.day != 0 && boss.hp <= 0;
  const int felled = boss.felled + hasFallen;
  return boss = {PracticeServer::Today(), felled, FoeAfter(felled).Kind().MaxHp(), {}};
}

bool IsFighting(const Account& me) {
  return me.IsOnline() && me.run && me.run->stage->type == STAGE_GUILD_BOSS_TYPE && !me.run->isOver;
}

void s_guild_boss_get_die_list(Account& me) {
  Table fallen;
  for (const int id : OfToday<BossFights>(me).fallen) fallen.Push(id);
  me.Send("c_guild_boss_get_die_list"_n, {fallen});
}

void TellBossLineUp(Account& me) {
  Table companions;
  for (const int id : me.State<BossLineUp>().companions) {
    companions.Push(Table{{"Uid", id}, {"Pos", companions.Count() + 1}});
  }
  me.Send("c_guild_boss_get_zhenrong"_n, {companions});
}

// Who fights it meets it as it was.
void TellBoss(Account& me) {
  Guild* const guild = ChallengedGuildOf(me);
  if (!guild || IsFighting(me)) return;
  const GuildBoss& boss = BossOf(*guild);
  const Foe foe = FoeAfter(boss.felled);
  me.Send("c_guild_boss_user_info"_n, {OfToday<BossFights>(me).times});
  s_guild_boss_get_die_list(me);
  TellBossLineUp(me);
  const auto isFighting = [](const Account* member) { return IsFighting(*member); };
  const bool isFought = std::ranges::any_of(MembersOf(me.server, *guild), isFighting);
  me.Send("c_guild_get_boss"_n,
          {foe.row.id, foe.level, foe.row.levels.size(), Value(boss.hp).ToText(), isFought ? 1 : 0,
           BeginOfDay(), boss.hp <= 0 ? 1 : 0, kType, kType});
  if (boss.hp <= 0) me.server.Raise(me, BossSeenFelled{});
}

// With how it is now, as both stand on one page.
void s_guild_get_attack_boss_rank(Account& me, int page) {
  constexpr std::size_t kPerPage = 50;
  Guild* const guild = ChallengedGuildOf(me);
  if (!guild || page < 1) return me.Refuse();
  TellBoss(me);
  std::vector<std::pair<double, Account*>> ranks;
  for (const auto& [uid, hurt] : BossOf(*guild).hurt) {
    if (Account* const member = me.server.Find(uid)) ranks.emplace_back(hurt, member);
  }
  std::ranges::stable_sort(ranks, std::greater(), &std::pair<double, Account*>::first);
  Table list;
  double index = (page - 1.0) * kPerPage;
  for (const auto& [hurt, member] : PageOf(ranks, page, kPerPage)) {
    list.Push(Table{{"index", ++index},
                    {"Uid", member->Uid()},
                    {"Name", member->role["Name"_n]},
                    {"Hurt", hurt}});
  }
  me.Send("c_guild_get_attack_boss_rank"_n, {page, list});
}

// ---- A fight

void s_guild_boss_fight(Account& me) {
  Guild* const guild = ChallengedGuildOf(me);
  if (!guild || !me.IsInCity()) return me.Refuse();
  const GuildBoss& boss = BossOf(*guild);
  const BossFights& fights = OfToday<BossFights>(me);
  if (boss.hp <= 0) return me.Refuse("它已被击败，明天会有新的对手");
  if (fights.times >= GuildBossRow::kTimes) return me.Refuse("今天的挑战次数已经用完");
  if (fights.fallen.contains(me.role["UseMid"_n].Int())) {
    return me.Refuse("队长已在这里倒下，请换人出战");
  }
  s_guild_get_attack_boss_rank(me, 1);
  const Foe foe = FoeAfter(boss.felled);
  me.State<BossFight>() = {boss.day, guild->info.GuildUid, boss.felled, boss.hp};
  std::vector<int>& lineUp = me.State<BossLineUp>().companions = {me.role["UseMid"_n].Int()};
  for (const Table& companion : FollowersOf(me)) lineUp.push_back(companion["Id"_n].Int());
  EnterStage(me, *foe.row.Stage, 0, foe.Kind().Level);
}

// As the last fight had it, without those who have fallen today.
void s_guild_boss_use_zhenrong(Account& me) {
  if (me.run) return me.Refuse();
  std::vector<int> companions = me.State<BossLineUp>().companions;
  const std::set<int>& fallen = OfToday<BossFights>(me).fallen;
  std::erase_if(companions, [&](int id) { return fallen.contains(id); });
  if (!PutInLineUp(me, companions)) me.Refuse("上次的伙伴现在都不能出战");
}

// Whose boss it fights, or none if that has gone with its day.
Guild* GuildOfFight(Account& me) {
  const BossFight& fight = me.State<BossFight>();
  return fight.day == PracticeServer::Today() ? FindGuild(me.server, fight.guild) : nullptr;
}

void NoteTry(Account& me, const Table& companions, bool isFirst) {
  BossFights& fights = OfToday<BossFights>(me);
  fights.times += isFirst;
  for (const auto& [place, companion] : companions) {
    const Value& id = companion["MercenaryId"_n];
    if (companion["IsDie"_n] == 1 && id != me.role["UseMid"_n]) fights.fallen.insert(id.Int());
  }
}

// Two may fight at once: what each has taken off counts, not what he has left, and no more than the
// boss still had. The first mark takes a try. Whoever has lost his guild meanwhile gets his share,
// too.
void TakeOff(Account& me, double LeftHp, const Table& companions) {
  BossFight& fight = me.State<BossFight>();
  Guild* const guild = GuildOfFight(me);
  GuildBoss* const boss = guild ? &BossOf(*guild) : nullptr;
  const double seen = std::max(fight.hp - LeftHp - fight.hurt, 0.0);
  const double more = boss ? std::min(seen, boss->hp) : seen;
  const double before = std::exchange(fight.hurt, fight.hurt + more);
  if (more < seen) fight.hp = LeftHp + fight.hurt;  // others have taken the rest
  if (fight.hurt == 0) return;
  const GuildBossRow::Kind& kind = FoeAfter(fight.felled).Kind();
  const Reward share = kind.ShareOf(fight.hurt);
  me.Give(share.item.Int(), share.Amount - kind.ShareOf(before).Amount);
  if (before == 0) CountForQuests(me, "公会BOSS"_deed);
  if (fight.day == PracticeServer::Today()) NoteTry(me, companions, before == 0);
  if (!boss || more == 0) return;
  boss->hurt[me.Uid().Int()] += more;
  boss->hp -= more;
  if (boss->hp > 0) return;
  const std::string& name = FoeAfter(boss->felled).row.BossName;
  guild->Note(text::Format("%s击败了%s", {me.role["Name"_n], name}));
  me.server.Announce(text::Format("公会%s击败了%s！", {guild->info.GuildName, name}));
}

void TellMembers(Account& me) {
  Guild* const guild = FindGuild(me.server, me.State<BossFight>().guild);
  for (Account* const member : guild ? MembersOf(me.server, *guild) : std::vector<Account*>()) {
    if (member->IsOnline()) s_guild_get_attack_boss_rank(*member, 1);
  }
}

bool HasFallen(Account& me) {
  Guild* const guild = GuildOfFight(me);
  return guild && BossOf(*guild).hp <= 0;
}

bool IsPossible(Account& me, double LeftHp) {
  const bool isOne = me.run && me.run->stage->type == STAGE_GUILD_BOSS_TYPE;
  return isOne && LeftHp >= 0 && LeftHp <= me.State<BossFight>().hp;
}

// It may be told again, if the answer was lost, and counts once.
void s_guild_boss_fight_end(Account& me, double LeftHp, const Table& MercenaryHpList) {
  if (!IsPossible(me, LeftHp)) return me.Refuse();
  if (!std::exchange(me.run->isOver, true)) TakeOff(me, LeftHp, MercenaryHpList);
  const bool hasResult = me.State<BossFight>().hurt > 0 || HasFallen(me);
  if (hasResult) TellMembers(me);
  me.Send("c_guild_boss_fight_end"_n, {hasResult ? 1 : 0});
}

double TwentiethsLeft(Account& me) {
  Guild* const guild = GuildOfFight(me);
  if (!guild) return 0;
  const GuildBoss& boss = BossOf(*guild);
  return std::ceil(boss.hp / FoeAfter(boss.felled).Kind().MaxHp() * 20);
}

// Nobody goes on with one that his guild has felled, though he still sees it stand.
void s_guild_boss_hurt(Account& me, double LeftHp, const Table& MercenaryHpList) {
  if (!IsPossible(me, LeftHp) || me.run->isOver) return;
  const double before = TwentiethsLeft(me);
  const bool isFirst = me.State<BossFight>().hurt == 0;
  TakeOff(me, LeftHp, MercenaryHpList);
  if (LeftHp > 0 && HasFallen(me)) return s_guild_boss_fight_end(me, LeftHp, MercenaryHpList);
  // That it is being fought, and how it stands.
  if (isFirst || TwentiethsLeft(me) < before) TellMembers(me);
}

}  // namespace

bool IsBossFelled(Account& me) {
  Guild* const guild = ChallengedGuildOf(me);
  return guild && BossOf(*guild).hp <= 0;
}

void AnswerGuildBoss(PracticeServer& server) {
  ANSWER(s_guild_boss_get_die_list);
  ANSWER(s_guild_get_attack_boss_rank);
  ANSWER(s_guild_boss_use_zhenrong);
  ANSWER(s_guild_boss_fight);
  ANSWER(s_guild_boss_hurt);
  ANSWER(s_guild_boss_fight_end);
  server.Tells(TellBoss);
  server.On<LinkLost>([](Account& me, const LinkLost&) {
    if (me.run && me.run->stage->type == STAGE_GUILD_BOSS_TYPE) TellMembers(me);
  });
  server.On<GuildJoined>([](Account& me, const GuildJoined&) { TellBoss(me); });
}
