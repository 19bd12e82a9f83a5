// The hero's own values: companions, skills and stamina.

#include <algorithm>

#include "core/text.h"
#include "sim/practice/companions.h"
#include "sim/practice/quests.h"
#include "sim/practiceServer.h"

namespace {

struct Stamina {
  LASTS(Stamina, next)

  double next = 0;  // when the next point comes back
};

void s_strength_info(Caller& me) {
  const Value& rule = CONST()["STRENGTH_CONST"_n];
  const double period = std::max(rule["REGAIN_STRENGTH_MINUTE"_n].Number() * 60, 1.0);
  const double now = PracticeServer::Now();
  double& next = me.State<Stamina>().next;
  next = next == 0 ? now + period : std::min(next, now + period);  // a clock may be set back
  double strength = me.Get("Strength"_n);
  for (; next <= now; next += period) {
    strength += strength < rule["MAX_REGAIN_STRENGTH"_n].Number();
  }
  me.Set("Strength"_n, strength);
  me.Send("c_strength_info"_n, {next});
}

void TellHero(Caller& me) {
  me.Send("c_mercenary_info"_n, {me.Uid(), me.role["Mercenaries"_n]});
  me.Send("c_groove_sync"_n, {me.role["Grooves"_n]});
  me.Send("c_skill_info"_n, {me.role["Skills"_n]});
  s_strength_info(me);
}

void s_combat_gift_level_list(Caller& me) {
  me.Send("c_combat_gift_level_list"_n, {me.Uid(), me.role["Gifts"_n].AsTable()});
}

void s_change_role_name(Caller& me, const std::string& name) {
  constexpr int kLongest = 6, kNameInUse = 1207;
  if (name.empty() || text::utf8length(name) > kLongest) return me.Refuse();
  if (me.role["Name"_n] != name && me.server.IsNameTaken(name)) return me.Refuse(kNameInUse);
  me.Send("c_change_role_name"_n, {name});  // which tells the operator of the old one, too
  me.SetPlate("Name"_n, name);
  CountForQuests(me, "角色改名");
}

void Grow(Caller& me, const LevelRose& rise) {
  constexpr int kPowerOfLevel = 280;
  const Value& rule = CONST()["STRENGTH_CONST"_n]["CORPS_LEVEL_UP_ADD_STRENGTH_VALUE"_n];
  me.Add("Strength"_n, rule.Number() * (rise.to - rise.from));
  me.Add("Fighting"_n, kPowerOfLevel * (rise.to - rise.from));
}

// Somebody whom it has helped goes with it from then on.
void Join(Caller& me, const QuestDone& quest) {
  const Value known = PracticeServer::Cfg()["Joins"_n][quest.id];
  if (!known) return;
  JoinCompanion(me, table::add(known.AsTable(), Table{{"MLevel", me.Get("Level"_n)}}));
}

}  // namespace

void AnswerHero(PracticeServer& server) {
  ANSWER(s_strength_info);
  ANSWER(s_combat_gift_level_list);
  ANSWER(s_change_role_name);
  server.OnLogin(TellHero);
  server.On(Grow);
  server.On(Join);
}
