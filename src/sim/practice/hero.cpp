// The hero's own values: companions, stamina and his name.

#include "sim/practice/hero.h"

#include <algorithm>

#include "core/text.h"
#include "sim/practice/quests.h"
#include "sim/practice/regain.h"
#include "sim/practiceServer.h"

namespace {

struct Stamina {
  LASTS(Stamina, next)

  double next = 0;  // when the next point comes back
};

void RegainStamina(Account& me) {
  const Value& rule = CONST()["STRENGTH_CONST"_n];
  Regain(me, "Strength"_n, me.State<Stamina>().next, rule["REGAIN_STRENGTH_MINUTE"_n].Number() * 60,
         rule["MAX_REGAIN_STRENGTH"_n].Number());
}

void s_strength_info(Account& me) {
  RegainStamina(me);
  me.Send("c_strength_info"_n, {me.State<Stamina>().next});
}

void TellHero(Account& me) {
  me.Send("c_mercenary_info"_n, {me.Uid(), me.role["Mercenaries"_n]});
  me.Send("c_groove_sync"_n, {me.role["Grooves"_n]});
  me.Send("c_skill_info"_n, {me.role["Skills"_n]});
  s_strength_info(me);
}

void s_change_role_name(Account& me, const std::string& typed) {
  constexpr int kLongest = 6, kNameInUse = 1207;
  const std::string name = text::trim_typed(typed);
  if (name.empty() || text::utf8length(name) > kLongest) return me.Refuse();
  if (me.role["Name"_n] != name && me.server.IsNameTaken(name)) return me.Refuse(kNameInUse);
  me.Send("c_change_role_name"_n, {name});  // which tells the operator of the old one, too
  me.SetPlate("Name"_n, name);
  CountForQuests(me, "角色改名"_deed);
}

void Grow(Account& me, const LevelRose& rise) {
  const Value& rule = CONST()["STRENGTH_CONST"_n]["CORPS_LEVEL_UP_ADD_STRENGTH_VALUE"_n];
  me.Add("Strength"_n, rule.Number() * (rise.to - rise.from));
}

}  // namespace

void SpendStamina(Account& me, double amount) {
  if (amount <= 0) return;
  RegainStamina(me);
  me.Set("Strength"_n, std::max(me.Get("Strength"_n) - amount, 0.0));
  s_strength_info(me);
}

void AnswerHero(PracticeServer& server) {
  ANSWER(s_strength_info);
  ANSWER(s_change_role_name);
  server.OnLogin(TellHero);
  server.On<ClockSet>([](Account& me, const ClockSet&) { s_strength_info(me); });
  server.On(Grow);
}
