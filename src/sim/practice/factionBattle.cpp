// The battle of the factions, which begins when the first fighter comes to its lobby. Each fights
// whom he chooses there, monsters and players of the other side.

#include "sim/practice/factionBattle.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "base/keyedTimers.h"
#include "base/row/neededRows.h"
#include "combat/battle/stage/sceneFile.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/simulation.h"
#include "core/tableTools.h"
#include "core/text.h"
#include "feature/faction.h"
#include "feature/factionRow.h"
#include "record/sheetRows.h"
#include "sim/practice/clock.h"
#include "sim/practice/faction.h"
#include "sim/practice/factionDuel.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

using Mgr = clsFactionDataMgr;

enum Refusal {  // rows of feedback_cfg
  kHasFallen = 10439,
  kNoFightNow,
  kIsFighting
};

struct FactionBattle {
  LASTS(FactionBattle, status, start, end, scores, figures)
  static constexpr int kLobby = 16001, kDuel = 90025;

  int status = Mgr::kNoBattle;
  double start = 0, end = 0;
  struct Figures {
    LASTS(Figures, kill_people, kill_monster, kill_people_score, kill_monster_score, be_kill,
          be_kill_score)
    double kill_people = 0, kill_monster = 0, kill_people_score = 0, kill_monster_score = 0;
    double be_kill = 0, be_kill_score = 0;

    double All() const { return kill_people_score + kill_monster_score; }
    bool HasFought() const { return All() > 0 || be_kill > 0; }
  };
  std::map<int, double> scores;       // by faction
  std::map<double, Figures> figures;  // of players, by uid
  SimScene lobby{kLobby, 50'000};
  KeyedTimers timers;
};

FactionBattle& BattleOf(Account& me) { return me.server.State<FactionBattle>(); }
FactionBattle::Figures& FiguresOf(Account& me) { return BattleOf(me).figures[me.Uid().Number()]; }

double RuleOf(Name name) { return ALLSETTING("FACTION_CFG"_n)["ZHENYING_CONST"_n][name].Number(); }

double EndOfBattle(const FactionBattle& battle) {
  return battle.end + (battle.status == Mgr::kSoon ? RuleOf("Runs"_n) : 0);
}

Table Both(FactionBattle& battle) {
  Table list;
  for (const int id : {Mgr::AngelFactionID, Mgr::DemonFactionID}) {
    list.Push(Table{{"id", id}, {"score", battle.scores[id]}});
  }
  return list;
}

// So many members fulfil this.
template <class Counts>
Table CountMembers(PracticeServer& server, const Counts& counts) {
  std::map<int, int> members;
  for (auto& [name, account] : server.Accounts()) {
    if (counts(account)) ++members[account.State<FactionMember>().id];
  }
  Table list;
  for (const int id : {Mgr::AngelFactionID, Mgr::DemonFactionID}) {
    list.Push(Table{{"id", id}, {"count", members[id]}});
  }
  return list;
}

bool IsHere(Account& account) {
  return account.IsOnline() && account.State<FactionMember>().isInLobby;
}

// Of those who take part.
Table ScoreRanks(PracticeServer& server, int page) {
  return RankMembers(server, page, [](Account& account) -> std::optional<double> {
    const FactionBattle::Figures& figures = FiguresOf(account);
    if (!IsHere(account) && !figures.HasFought()) return {};
    return figures.All();
  });
}

int RankInBattle(Account& me) {
  const double own = FiguresOf(me).All();
  return 1 + static_cast<int>(std::ranges::count_if(BattleOf(me).figures, [own](const auto& each) {
           return each.second.All() > own;
         }));
}

Table CountSignedUp(PracticeServer& server) {
  const auto isIn = [](Account& account) { return account.State<FactionMember>().isSignedUp; };
  return CountMembers(server, isIn);
}

void s_zhenying_fight_join_num(Account& me) {
  me.Send("c_zhenying_fight_join_num"_n, {CountSignedUp(me.server)});
}

void TellSignedUp(PracticeServer& server) {
  const Table signedUp = CountSignedUp(server);
  for (auto& [name, account] : server.Accounts()) {
    account.Send("c_zhenying_fight_join_num"_n, {signedUp});
  }
}

// The places that others of its side have in the lobby.
std::set<int> PlacesTaken(Account& me) {
  std::set<int> places;
  for (auto& [name, account] : me.server.Accounts()) {
    const FactionMember& member = account.State<FactionMember>();
    const bool isMate = &account != &me && member.id == me.State<FactionMember>().id;
    if (isMate && member.isInLobby && account.IsOnline()) places.insert(member.place);
  }
  return places;
}

bool HasToWait(Account& me) {
  const FactionMember& member = me.State<FactionMember>();
  return member.isSignedUp && !member.isInLobby && PlacesTaken(me).size() >= RuleOf("Seats"_n);
}

// That it has left, to whoever has waited for one.
void OfferSeat(Account& me) {
  if (PlacesTaken(me).size() + 1 != RuleOf("Seats"_n)) return;
  for (auto& [name, account] : me.server.Accounts()) {
    const FactionMember& member = account.State<FactionMember>();
    const bool waits = &account != &me && member.isSignedUp && !member.isInLobby;
    if (waits && member.id == me.State<FactionMember>().id) {
      account.Send("c_zhenying_fight_have_empty_seat"_n);
    }
  }
}

void s_zhenying_fight_get_own_info(Account& me) {
  const FactionBattle& battle = BattleOf(me);
  const bool isOn = battle.status == Mgr::kSoon || battle.status == Mgr::kRunning;
  me.Send("c_zhenying_fight_own_info"_n, {me.State<FactionMember>().isSignedUp ? 1 : 0,
                                          HasToWait(me) ? 1 : 0, isOn ? EndOfBattle(battle) : 0});
}

// The result of the last battle stays for those who still look at it. Until then no other begins.
bool IsResultSeen(PracticeServer& server) {
  return server.State<FactionBattle>().status == Mgr::kOver &&
         std::ranges::any_of(server.Accounts(), [](auto& entry) { return IsHere(entry.second); });
}

void s_zhenying_fight_get_status(Account& me) {
  const FactionBattle& battle = BattleOf(me);
  const bool isFree = battle.status == Mgr::kOver && !IsResultSeen(me.server);
  me.Send("c_zhenying_fight_status"_n,
          {isFree ? +Mgr::kNoBattle : battle.status, battle.start, battle.end});
}

void TellStatus(PracticeServer& server) {
  for (auto& [name, account] : server.Accounts()) {
    if (account.State<FactionMember>().isSignedUp) s_zhenying_fight_get_status(account);
  }
}

void s_zhenying_fight_sign_up(Account& me) {
  FactionMember& member = me.State<FactionMember>();
  if (!member.id) return me.Refuse();
  member.isSignedUp = true;
  s_zhenying_fight_get_status(me);
  s_zhenying_fight_get_own_info(me);
  TellSignedUp(me.server);
}

// ---- The battle

double SecondsOf(int status) {
  return RuleOf(status == Mgr::kSoon ? "Soon"_n : status == Mgr::kRunning ? "Runs"_n : "Over"_n);
}

void GoOn(PracticeServer& server, int status);

void AwaitNext(PracticeServer& server) {
  FactionBattle& battle = server.State<FactionBattle>();
  const int next = battle.status >= Mgr::kOver ? +Mgr::kNoBattle : battle.status + 1;
  battle.timers.Remove("Next"_n);
  battle.timers.Create("Next"_n, battle.end - PracticeServer::Now(), false,
                       [&server, next] { GoOn(server, next); });
}

// Its result is final; what still is fought changes nothing about it. It is noted unless nobody has
// fought.
void CloseBattle(PracticeServer& server) {
  for (auto& [name, account] : server.Accounts()) {
    account.State<FactionMember>().fightCounts = false;
  }
  constexpr std::size_t kMostBattles = 20;
  const FactionBattle& battle = server.State<FactionBattle>();
  FactionWeek::Battle over{.time = Happened(battle.start), .scores = battle.scores};
  for (const int id : {Mgr::AngelFactionID, Mgr::DemonFactionID}) over.scores.try_emplace(id, 0);
  for (const auto& [uid, figures] : battle.figures) {
    if (figures.HasFought()) over.points[uid] = figures.All();
  }
  if (over.points.empty()) return;
  FactionWeek& week = OfThisWeek<FactionWeek>(server);
  week.battles.insert(week.battles.begin(), std::move(over));
  if (week.battles.size() > kMostBattles) week.battles.pop_back();
  ++week.count;
}

// Its present part may be over by now. A clock that was far ahead makes it no longer. A battle of
// another program's server goes on, unless its time is over.
void ResumeBattle(PracticeServer& server) {
  FactionBattle& battle = server.State<FactionBattle>();
  if (battle.status == Mgr::kNoBattle) return;
  const bool isLeft = PracticeServer::Now() < ComesWithin(battle.end, SecondsOf(battle.status));
  if (isLeft || battle.timers.Has("Next"_n)) return AwaitNext(server);
  if (battle.status != Mgr::kOver) CloseBattle(server);
  battle.status = Mgr::kNoBattle;
}

void GoOn(PracticeServer& server, int status) {
  FactionBattle& battle = server.State<FactionBattle>();
  battle.status = status;
  battle.start = PracticeServer::Now();
  battle.end = battle.start + SecondsOf(status);
  TellStatus(server);
  if (status == Mgr::kNoBattle) return;
  if (status == Mgr::kOver) {
    CloseBattle(server);
    battle.lobby.Tell("c_zhenying_fight_settle_panel"_n, {1, Both(battle), ScoreRanks(server, 1)});
  }
  AwaitNext(server);
}

void FillLobby(FactionBattle& battle) {
  for (const SceneFile::Monster& monster :
       NeededRow<SceneFile, FactionBattle::kLobby>().MonsterInfo) {
    battle.lobby.Announce(battle.lobby.CreateMonsterById(
        {.Id = monster.id.Int(), .place = monster.spot.centre, .Face = monster.spot.Face}, 0));
  }
}

bool HasMonsters(const FactionBattle& battle) {
  for (const auto& [uid, object] : battle.lobby.AllSceneObjs()) {
    if (object["Kind"_n] == "Monster"_n) return true;
  }
  return false;
}

void TellScores(Account& me) {
  FactionBattle& battle = BattleOf(me);
  battle.lobby.Tell("c_zhenying_fight_scene_info"_n, {CountMembers(me.server, IsHere)});
  battle.lobby.Tell("c_zhenying_fight_stage_info"_n, {Both(battle)});
  battle.lobby.Tell("c_zhenying_fight_score_rank"_n, {1, ScoreRanks(me.server, 1)});
}

// Enemies are told by their camps.
void SetCamp(Account& me, bool isInLobby) {
  const bool isDemon = me.State<FactionMember>().id == Mgr::DemonFactionID;
  me.role.Set("Camp"_n, CONST()["CAMP"_n][isInLobby && isDemon ? "USER2"_n : "USER1"_n]);
}

void SetFightStatus(FactionBattle& battle, ObjUid monster, int status) {
  const double attribute = table::index(CONST()["ATT_ID2NAME"_n], "FightStatus"_n).Number();
  battle.lobby.Tell("c_sync_int"_n, {monster, Table::List({attribute, status})});
}

// None for whatever else is there.
const FactionMonsterRow* RowOfMonster(const Value& object) {
  return FactionMonsterRow::kTable.Find(object["Id"_n]);
}

bool IsFought(PracticeServer& server, ObjUid monster) {
  return std::ranges::any_of(server.Accounts(), [monster](auto& entry) {
    return entry.second.IsOnline() && entry.second.template State<FactionMember>().foe == monster;
  });
}

// Also of those who are free: the server of another window may have told otherwise.
void TellFightStatus(Account& me) {
  FactionBattle& battle = BattleOf(me);
  for (const auto& [uid, object] : battle.lobby.AllSceneObjs()) {
    const ObjUid monster = ToObjUid(uid);
    if (RowOfMonster(object)) SetFightStatus(battle, monster, IsFought(me.server, monster) ? 2 : 1);
  }
}

// Of a fight that was left before its end.
void ReleaseFoe(Account& me) {
  if (const ObjUid foe = std::exchange(me.State<FactionMember>().foe, 0)) {
    SetFightStatus(BattleOf(me), foe, 1);
  }
}

// Fights begin with full health, so a companion has all or none. It is told again when the next one
// is back.
void TellCompanions(Account& me) {
  FactionBattle& battle = BattleOf(me);
  FactionMember& member = me.State<FactionMember>();
  std::map<int, double>& rests = member.rests;
  for (auto& [id, until] : rests) ComesWithin(until, RuleOf("Rest"_n));
  std::erase_if(rests, [](const auto& rest) { return rest.second <= PracticeServer::Now(); });
  battle.timers.Remove(me.Uid());
  if (me.Town() != &battle.lobby || !member.isSignedUp) return;
  Table companions;
  std::optional<double> next;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    const Value& id = companion["Id"_n];
    if (IsAway(me, id)) continue;
    const auto rest = rests.find(id.Int());
    const bool isWell = rest == rests.end();
    if (!isWell) next = std::min(next.value_or(rest->second), rest->second);
    companions.Push(
        Table{{"uid", id}, {"hp", isWell ? 100 : 0}, {"relive_time", isWell ? 0 : rest->second}});
  }
  me.Send("c_zhenying_mercenary_list"_n, {me.role["UseMid"_n], companions});
  const FactionBattle::Figures& own = FiguresOf(me);
  const auto rest = rests.find(me.role["UseMid"_n].Int());
  me.Send("c_zhenying_fight_scene_own_info"_n,
          {own.kill_people, own.kill_monster, own.kill_people_score, own.kill_monster_score,
           own.be_kill, own.be_kill_score, own.All(), rest == rests.end() ? 0 : rest->second});
  if (!next) return;
  battle.timers.Create(me.Uid(), *next - PracticeServer::Now(), false,
                       [&me] { TellCompanions(me); });
}

// Beside each other, on either side: nobody can challenge somebody who stands in another.
Vec2 PlaceInLobby(Account& me) {
  constexpr double kApart = 120;
  constexpr int kBeside = 6;
  FactionMember& member = me.State<FactionMember>();
  const std::set<int> taken = PlacesTaken(me);
  member.place = 0;
  while (taken.contains(member.place)) ++member.place;
  const bool isDemon = member.id == Mgr::DemonFactionID;
  const auto& entries = NeededRow<SceneFile, FactionBattle::kLobby>().PlayerAppearInfo;
  const double aside = member.place % kBeside * (isDemon ? kApart : -kApart);
  return entries.at(isDemon ? 1 : 0).centre + Vec2{aside, member.place / kBeside * -kApart};
}

void s_zhenying_fight_settle_panel(Account& me, int page) {
  if (page < 1) return;
  me.Send("c_zhenying_fight_settle_panel"_n,
          {page, Both(BattleOf(me)), ScoreRanks(me.server, page)});
}

// Who comes back after the end finds the result, like those who have stayed.
void GoToLobby(Account& me) {
  FactionBattle& battle = BattleOf(me);
  const bool isLate = me.run && !me.State<FactionMember>().fightCounts;
  SetCamp(me, true);
  if (!HasMonsters(battle)) FillLobby(battle);
  ReleaseFoe(me);
  TellStatus(me.server);  // a result may have one more who looks at it
  me.EnterTown(battle.lobby, PlaceInLobby(me));
  TellCompanions(me);
  TellFightStatus(me);
  TellScores(me);
  if (isLate) me.Inform("阵营战时间已到，这场战斗不再计分");
  if (battle.status == Mgr::kNoBattle) s_zhenying_fight_settle_panel(me, 1);
}

void s_zhenying_enter_stage(Account& me) {
  FactionBattle& battle = BattleOf(me);
  const bool isElsewhere = !me.run && me.Town() != &battle.lobby;
  if (!me.State<FactionMember>().isSignedUp || !isElsewhere) return me.Refuse();
  if (HasToWait(me)) {
    s_zhenying_fight_get_own_info(me);
    return me.Refuse("战场已满，请等候空位");
  }
  if (IsResultSeen(me.server)) {
    const double left = std::ceil(battle.end - PracticeServer::Now());
    return me.Refuse(text::Format("上一场战斗刚刚结束，%d秒后可以再战", {left}));
  }
  if (battle.status == Mgr::kNoBattle || battle.status == Mgr::kOver) {
    battle.scores.clear();
    battle.figures.clear();
    GoOn(me.server, Mgr::kSoon);
  }
  me.State<FactionMember>().captain = me.role["UseMid"_n].Int();
  GoToLobby(me);
}

// Who has stood in for a fallen captain does so in the battle alone.
void TakeOldCaptain(Account& me) {
  const int captain = std::exchange(me.State<FactionMember>().captain, 0);
  const bool canLead = CompanionOf(me, captain) && !IsAway(me, captain);
  if (canLead && me.role["UseMid"_n] != captain) MakeCaptain(me, captain);
}

// After the last one who has looked at a result the next battle can begin.
void FreeSeat(Account& me) {
  OfferSeat(me);
  TellStatus(me.server);
}

void NoteTown(Account& me, const SceneEntered& /*event*/) {
  if (!me.Town()) return;
  const bool isHere = me.Town() == &BattleOf(me).lobby;
  const bool wasHere = std::exchange(me.State<FactionMember>().isInLobby, isHere);
  if (isHere) return;
  TakeOldCaptain(me);
  if (wasHere) FreeSeat(me);
}

bool ReturnToLobby(Account& me) {
  const bool wasHere = me.State<FactionMember>().isInLobby;
  if (wasHere) GoToLobby(me);
  return wasHere;
}

void s_leave_zhenying_fight_stage(Account& me) {
  if (me.Town() != &BattleOf(me).lobby) return me.Refuse();
  me.State<FactionMember>().isSignedUp = false;
  SetCamp(me, false);
  TakeOldCaptain(me);  // before the city, where his power would look like a gain
  me.EnterCity();
  s_zhenying_fight_get_own_info(me);
  TellSignedUp(me.server);
  TellScores(me);
}

// ---- A fight

void s_challenge_monster(Account& me, ObjUid uid) {
  FactionBattle& battle = BattleOf(me);
  const Value monster = battle.lobby.AllSceneObjs()[uid];
  const FactionMonsterRow* const row = RowOfMonster(monster);
  if (me.Town() != &battle.lobby || !row) return me.Refuse();
  if (battle.status != Mgr::kRunning) return me.Refuse(kNoFightNow);
  if (IsResting(me, me.role["UseMid"_n])) return me.Refuse(kHasFallen);
  if (IsFought(me.server, uid)) return me.Refuse(kIsFighting);
  me.State<FactionMember>().foe = uid;
  me.State<FactionMember>().fightCounts = true;
  SetFightStatus(battle, uid, 2);
  SetCamp(me, false);
  EnterStage(me, *row->Stage, 0, me.role["Level"_n].Int());
  me.run->leadsBack = GoToLobby;
}

// Which another program's server has begun. The lobby is filled anew: one of its kind is the foe.
void ResumeFight(Account& me, const RunResumed& /*event*/) {
  if (me.run->stage->type != STAGE_ZHENYING_PVE_TYPE) return;
  me.run->leadsBack = GoToLobby;
  ResumeBattle(me.server);
  FactionBattle& battle = BattleOf(me);
  if (!HasMonsters(battle)) FillLobby(battle);
  for (const auto& [uid, object] : battle.lobby.AllSceneObjs()) {
    const FactionMonsterRow* const row = RowOfMonster(object);
    if (!row || row->Stage.Int() != me.run->stage->id) continue;
    if (IsFought(me.server, ToObjUid(uid))) continue;
    me.State<FactionMember>().foe = ToObjUid(uid);
    return SetFightStatus(battle, ToObjUid(uid), 2);
  }
}

bool IsInFight(const Account& player) { return player.run && player.run->leadsBack == GoToLobby; }

// Whom it has beaten belongs to the other faction, or to none.
void Score(Account& me, double score, const Value& uid, const Value& name, int faction = 0) {
  FactionBattle& battle = BattleOf(me);
  FactionBattle::Figures& figures = FiguresOf(me);
  FactionMember& member = me.State<FactionMember>();
  battle.scores[member.id] += score;
  member.weeks[PracticeServer::ThisWeek()] += score;
  member.exp += score;
  ++member.win;
  ++(faction ? member.killp : member.killm);
  ++(faction ? figures.kill_people : figures.kill_monster);
  (faction ? figures.kill_people_score : figures.kill_monster_score) += score;
  const Table news = Table::List(
      {Table{{"uid", me.Uid()}, {"name", me.role["Name"_n]}, {"zy_uid", member.id}, {"bekill", 0}},
       Table{{"uid", uid}, {"name", name}, {"zy_uid", faction}, {"bekill", 1}}});
  for (auto& [account, player] : me.server.Accounts()) {
    if (player.Town() == &battle.lobby || IsInFight(player)) {
      player.Send("c_zhenying_pvp_fighting"_n, {news});
    }
  }
  TellFaction(me);
}

void LetRest(Account& me, int companion) {
  FactionMember& member = me.State<FactionMember>();
  member.rests[companion] = PracticeServer::Now() + RuleOf("Rest"_n);
  ++member.fail;
  TellFaction(me);
}

void s_zhenying_fight_fight_monser_end(Account& me, int result, double left_hp) {
  if (!me.run || me.run->stage->type != STAGE_ZHENYING_PVE_TYPE) return me.Refuse();
  FactionBattle& battle = BattleOf(me);
  FactionMember& member = me.State<FactionMember>();
  const ObjUid foe = std::exchange(member.foe, 0);
  const bool isInTime = member.fightCounts;
  if (result != 1 && isInTime) LetRest(me, me.role["UseMid"_n].Int());
  if (const Value monster = battle.lobby.AllSceneObjs()[foe]) {
    if (result == 1 && isInTime) {
      Score(me, RowOfMonster(monster)->Score, monster["Uid"_n],
            MonsterSheetRow::kTable.At(monster["Id"_n]).fields["Name"_n]);
      battle.lobby.DelSceneObj(foe);
    } else {
      SetFightStatus(battle, foe, 1);
    }
  }
  s_zhenying_fight_get_status(me);  // whether it counts, too
  me.Send("c_zhenying_fight_pve_end"_n, {result, left_hp});
}

// ---- A duel

// Why nobody can fight that player now; empty if one can.
std::string_view BarrierOf(Account& me, Account* other) {
  const FactionBattle& battle = BattleOf(me);
  if (!other || other == &me) return "找不到这名玩家";
  if (other->State<FactionMember>().id == me.State<FactionMember>().id)
    return "不能挑战同阵营的玩家";
  if (IsInFight(*other)) return "对方正在战斗";
  if (other->Town() != &battle.lobby) return "对方已经离开战场";
  return IsResting(*other, other->role["UseMid"_n]) ? "对方的伙伴已经倒下" : "";
}

void SettleFactionDuel(FactionDuel& duel, Account& me, const DuelStage::Side& own,
                       const DuelStage::Side& foe) {
  const double score = RuleOf("PlayerScore"_n);
  FactionBattle::Figures& figures = FiguresOf(me);
  const bool isInTime = me.State<FactionMember>().fightCounts;
  if (isInTime && own.hasWon) {
    Score(me, score, foe.Player(), foe.role["Name"_n], foe.role["ZhenYingUid"_n].Int());
  } else if (isInTime) {
    LetRest(me, own.Companion());
    ++figures.be_kill;
    figures.be_kill_score += foe.hasWon ? score : 0;
  }
  duel.points[own.Player()] = {figures.All(), own.hasWon && isInTime ? score : 0};
  me.server.Raise(me, DuelOver{duel.Row(), own.hasWon});
}

void s_challenge_player(Account& me, double uid) {
  const FactionBattle& battle = BattleOf(me);
  if (IsInFight(me)) return;  // both have challenged at once
  if (me.Town() != &battle.lobby) return me.Refuse();
  if (battle.status != Mgr::kRunning) return me.Refuse(kNoFightNow);
  if (IsResting(me, me.role["UseMid"_n])) return me.Refuse(kHasFallen);
  Account* const other = me.server.Find(uid);
  if (const auto barrier = BarrierOf(me, other); !barrier.empty()) return me.Refuse(barrier);

  const StageRow& row = NeededRow<StageRow, FactionBattle::kDuel>();
  const auto duel = me.server.OpenStageOf<FactionDuel>(row);
  for (Account* const each : {&me, other}) {
    duel->Expect(each->role, {each->role["UseMid"_n].Int()}, RankInBattle(*each));
  }
  duel->onOver = [&duel = *duel, &me, other](const DuelStage::Side& one,
                                             const DuelStage::Side& two) {
    SettleFactionDuel(duel, me, one, two);
    SettleFactionDuel(duel, *other, two, one);
    for (Account* const each : {&me, other}) TellCompanions(*each);
    TellScores(me);
  };
  for (Account* const each : {&me, other}) {
    each->State<FactionMember>().fightCounts = true;
    SetCamp(*each, false);
    each->JoinStage(row, duel);
    each->run->leadsBack = GoToLobby;
  }
  TellScores(me);
}

void FollowClock(Account& me, const ClockSet& /*event*/) {
  ResumeBattle(me.server);
  s_zhenying_fight_get_status(me);
  s_zhenying_fight_get_own_info(me);
  TellCompanions(me);
}

// It may still win, unless somebody else is quicker.
void LoseFight(Account& me, const LinkLost& /*event*/) {
  const FactionMember& member = me.State<FactionMember>();
  if (member.foe) SetFightStatus(BattleOf(me), member.foe, 1);
  if (member.isInLobby) FreeSeat(me);
}

void BeginOutside(Account& me) {
  ResumeBattle(me.server);
  ReleaseFoe(me);
  SetCamp(me, false);
}

}  // namespace

bool IsResting(Account& me, const Value& companion) {
  const auto& rests = me.State<FactionMember>().rests;
  const auto rest = rests.find(companion.Int());
  return me.Town() == &BattleOf(me).lobby && rest != rests.end() &&
         rest->second > PracticeServer::Now();
}

void AnswerFactionBattle(PracticeServer& server) {
  ANSWER(s_zhenying_fight_join_num);
  ANSWER(s_zhenying_fight_get_own_info);
  ANSWER(s_zhenying_fight_get_status);
  ANSWER(s_zhenying_fight_sign_up);
  ANSWER(s_zhenying_enter_stage);
  ANSWER(s_leave_zhenying_fight_stage);
  ANSWER(s_zhenying_fight_settle_panel);
  ANSWER(s_challenge_monster);
  ANSWER(s_challenge_player);
  ANSWER(s_zhenying_fight_fight_monser_end);
  server.OnLogin(BeginOutside);
  server.OnReturn(ReturnToLobby);
  server.On(NoteTown);
  server.On(LoseFight);
  server.On(FollowClock);
  server.On(ResumeFight);
  server.On<LoginBegun>([](Account& me, const LoginBegun&) { TakeOldCaptain(me); });
  server.On<CaptainChanged>([](Account& me, const CaptainChanged&) { TellCompanions(me); });
}
