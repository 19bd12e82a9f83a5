// Who fights at the hero's side, and as whom he fights himself. Place 1 is his own.

#include "core/tableTools.h"
#include "sim/practice/faction.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/home/missions.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kCaptain = 1, kLast = 4;

bool IsPlace(int place) { return place > kCaptain && place <= kLast; }

Value WhoStandsAt(const Caller& me, int place) {
  for (const auto& [i, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] == 1 && companion["FightPos"_n] == place) return companion;
  }
  return {};
}

}  // namespace

std::vector<Table> FollowersOf(Caller& me) {
  std::vector<Table> followers;
  for (int place = kCaptain + 1; place <= kLast; ++place) {
    const Value companion = WhoStandsAt(me, place);
    if (!companion || companion["Id"_n] == me.role["UseMid"_n]) continue;
    followers.push_back(table::add(Table{{"Counts", CountersOf(me, companion)}}, companion));
  }
  return followers;
}

int FreePlace(const Caller& me) {
  for (int place = kCaptain + 1; place <= kLast; ++place) {
    if (!WhoStandsAt(me, place)) return place;
  }
  return 0;
}

namespace {

// Place 0 = out of the line-up.
void MoveTo(Caller& me, const Value& companion, int place) {
  if (!companion) return;
  SetOf(me, companion, "Fight"_n, place > 0);
  SetOf(me, companion, "FightPos"_n, place);
}

void s_mercenary_fighting(Caller& me, const Value& Id, int Pos) {
  const Value companion = CompanionOf(me, Id);
  if (!companion || !IsPlace(Pos) || Id == me.role["UseMid"_n]) return me.Refuse();
  if (IsAway(me, Id)) return me.Refuse(AwayBarrier(me, Id));
  MoveTo(me, WhoStandsAt(me, Pos), 0);
  MoveTo(me, companion, Pos);
  TellGear(me);
  me.Send("c_mercenary_fighting"_n, {Id, Pos, 1});
}

void s_mercenary_recycle(Caller& me, const Value& Id, int Pos) {
  const Value companion = IsPlace(Pos) ? WhoStandsAt(me, Pos) : Value();
  if (!companion || companion["Id"_n] != Id) return me.Refuse();
  MoveTo(me, companion, 0);
  TellGear(me);
  me.Send("c_mercenary_recycle"_n, {Id, Pos, 1});
}

void s_mercenary_switch(Caller& me, int Pos1, int Pos2) {
  if (!IsPlace(Pos1) || !IsPlace(Pos2)) return me.Refuse();
  const Value first = WhoStandsAt(me, Pos1), second = WhoStandsAt(me, Pos2);
  MoveTo(me, first, Pos2);
  MoveTo(me, second, Pos1);
  me.Send("c_mercenary_switch"_n, {Pos1, Pos2});
}

}  // namespace

void MakeCaptain(Caller& me, const Value& Id) {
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

void s_change_shape_id(Caller& me, const Value& Id) {
  const Value companion = CompanionOf(me, Id);
  if (!companion || me.run || Id == me.role["UseMid"_n]) return me.Refuse();
  if (IsAway(me, Id)) return me.Refuse(AwayBarrier(me, Id));
  if (IsResting(me, Id)) return me.Refuse("伙伴正在休整");
  MakeCaptain(me, Id);
}

}  // namespace

void AnswerLineUp(PracticeServer& server) {
  ANSWER(s_mercenary_fighting);
  ANSWER(s_mercenary_recycle);
  ANSWER(s_mercenary_switch);
  ANSWER(s_change_shape_id);
}
