// Who fights at the hero's side, and as whom he fights himself. Place 1 is his own.

#include "core/tableTools.h"
#include "feature/growth/squadRows.h"
#include "sim/practice/factionBattle.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/home/missions.h"
#include "sim/practice/rewards.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kCaptain = 1, kLast = 4;

bool IsPlace(int place) { return place > kCaptain && place <= kLast; }

Value WhoStandsAt(const Account& me, int place) {
  for (const auto& [i, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] == 1 && companion["FightPos"_n] == place) return companion;
  }
  return {};
}

}  // namespace

std::vector<Table> FollowersOf(Account& me) {
  std::vector<Table> followers;
  for (int place = kCaptain + 1; place <= kLast; ++place) {
    const Value companion = WhoStandsAt(me, place);
    if (!companion || companion["Id"_n] == me.role["UseMid"_n]) continue;
    followers.push_back(table::add(Table{{"Counts", CountersOf(me, companion)}}, companion));
  }
  return followers;
}

int FreePlace(const Account& me) {
  for (int place = kCaptain + 1; place <= kLast; ++place) {
    if (!WhoStandsAt(me, place)) return place;
  }
  return 0;
}

namespace {

// Place 0 = out of the line-up.
void MoveTo(Account& me, const Value& companion, int place) {
  if (!companion) return;
  SetOf(me, companion, "Fight"_n, place > 0);
  SetOf(me, companion, "FightPos"_n, place);
}

void s_mercenary_fighting(Account& me, const Value& Id, int Pos) {
  const Value companion = CompanionOf(me, Id);
  if (!companion || !IsPlace(Pos) || Id == me.role["UseMid"_n]) return me.Refuse();
  if (IsAway(me, Id)) return me.Refuse(AwayBarrier(me, Id));
  MoveTo(me, WhoStandsAt(me, Pos), 0);
  MoveTo(me, companion, Pos);
  TellGear(me);
  me.Send("c_mercenary_fighting"_n, {Id, Pos, 1});
}

void s_mercenary_recycle(Account& me, const Value& Id, int Pos) {
  const Value companion = IsPlace(Pos) ? WhoStandsAt(me, Pos) : Value();
  if (!companion || companion["Id"_n] != Id) return me.Refuse();
  MoveTo(me, companion, 0);
  TellGear(me);
  me.Send("c_mercenary_recycle"_n, {Id, Pos, 1});
}

void s_mercenary_switch(Account& me, int Pos1, int Pos2) {
  if (!IsPlace(Pos1) || !IsPlace(Pos2)) return me.Refuse();
  const Value first = WhoStandsAt(me, Pos1), second = WhoStandsAt(me, Pos2);
  MoveTo(me, first, Pos2);
  MoveTo(me, second, Pos1);
  me.Send("c_mercenary_switch"_n, {Pos1, Pos2});
}

}  // namespace

void MakeCaptain(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  const int place = companion["FightPos"_n].Int();
  MoveTo(me, CompanionOf(me, me.role["UseMid"_n]), place);
  MoveTo(me, companion, kCaptain);
  me.Set("MLevel"_n, companion["MLevel"_n].Number());
  me.SetPlate("UseMid"_n, Id);
  me.server.Raise(me, CaptainChanged{});
  me.Send("c_change_shape_id"_n, {Id});
  TellEffectsAnew(me);  // which its client has dropped with the old form
}

namespace {

bool CanFight(Account& me, int id) {
  return CompanionOf(me, id) && !IsAway(me, id) && !IsResting(me, id);
}

}  // namespace

bool PutInLineUp(Account& me, const std::vector<int>& companions) {
  std::vector<int> fit;
  for (const int id : companions) {
    if (CanFight(me, id)) fit.push_back(id);
  }
  if (fit.empty()) return false;
  if (fit.front() != me.role["UseMid"_n]) MakeCaptain(me, fit.front());
  for (int place = kCaptain + 1; std::cmp_less_equal(place, fit.size()); ++place) {
    const Value next = CompanionOf(me, fit[place - 1]), former = WhoStandsAt(me, place);
    const int left = next["FightPos"_n].Int();
    if (left == place) continue;
    MoveTo(me, next, place);
    MoveTo(me, former, left > 0 ? left : FreePlace(me));
  }
  TellGear(me);
  me.Send("c_mercenary_fighting"_n, {fit.front(), kCaptain, 1});
  return true;
}

namespace {

void s_change_shape_id(Account& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion || me.run || Id == me.role["UseMid"_n]) return me.Refuse();
  if (IsAway(me, Id)) return me.Refuse(AwayBarrier(me, Id));
  if (IsResting(me, Id)) return me.Refuse("伙伴正在休整");
  MakeCaptain(me, Id);
}

// ---- Squads that are recommended

bool IsWhole(Account& me, const SquadRow& squad) {
  return squad.IsWhole([&me](int id) { return CompanionOf(me, id); });
}

// Its first leads once all of it are there. Until then they stand beside the captain.
void s_mercenary_squad_fighting(Account& me, int Id) {
  const SquadRow* const squad = SquadRow::kTable.Find(Id);
  if (!squad || me.run) return me.Refuse();
  std::vector<int> companions;
  for (const auto& companion : squad->MercenaryIds) companions.push_back(companion.Int());
  std::erase_if(companions, [&me](int id) { return !CanFight(me, id); });
  if (companions.empty()) return me.Refuse("这个阵容里还没有能上阵的伙伴");
  if (companions.size() < squad->MercenaryIds.size()) {
    const int captain = me.role["UseMid"_n].Int();
    std::erase(companions, captain);
    companions.insert(companions.begin(), captain);
  }
  PutInLineUp(me, companions);
}

constexpr const char* kSquads = "squads";  // among what it has taken

void TellSquads(Account& me) {
  Table waiting;
  for (const SquadRow& squad : SquadRow::kTable) {
    if (Taken(me, kSquads).contains(squad.id) || !IsWhole(me, squad)) continue;
    Table members;
    for (const ::Id<MercenarySheetRow>& companion : squad.MercenaryIds) {
      members.Push(companion.Int());
    }
    waiting.Push(Table{{"Id", squad.id}, {"MercenaryIds", members}});
  }
  me.Send("c_mercenary_squads"_n, {waiting});
}

void TellNewSquads(Account& me, const CompanionJoined& /*news*/) { TellSquads(me); }

void s_mercenary_squad_reward(Account& me, int Id) {
  const SquadRow* const squad = SquadRow::kTable.Find(Id);
  if (!squad) return me.Refuse();
  if (!Claim(me, kSquads, Id, IsWhole(me, *squad), squad->Rewards)) return;
  ShowRewards(me, squad->Rewards);
  TellSquads(me);
}

}  // namespace

void AnswerLineUp(PracticeServer& server) {
  ANSWER(s_mercenary_fighting);
  ANSWER(s_mercenary_recycle);
  ANSWER(s_mercenary_switch);
  ANSWER(s_change_shape_id);
  ANSWER(s_mercenary_squad_fighting);
  ANSWER(s_mercenary_squad_reward);
  server.OnLogin(TellSquads);
  server.On(TellNewSquads);
}
