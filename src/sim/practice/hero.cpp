// The hero's own values: companions, skills and stamina.

#include <algorithm>

#include "core/text.h"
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

// By so much for a level.
void GainPower(Caller& me, const LevelRose& rise) {
  constexpr int kInAll = 480, kOfWhoFights = 200;
  me.Add("Fighting"_n, kInAll * (rise.to - rise.from));
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Id"_n] != me.role["UseMid"_n]) continue;
    const double power = companion["Fighting"_n].Number() + kOfWhoFights * (rise.to - rise.from);
    companion.AsTable().Set("Fighting"_n, power);
    me.Send("c_mercenary_attr_change"_n,
            {me.Uid(), companion["Id"_n], Table::List({"Fighting"}), Table::List({power})});
  }
}

void s_change_role_name(Caller& me, const std::string& name) {
  constexpr int kLongest = 6, kNameInUse = 1207;
  if (name.empty() || text::utf8length(name) > kLongest) return me.Refuse();
  if (me.role["Name"_n] != name && me.server.IsNameTaken(name)) return me.Refuse(kNameInUse);
  me.role.Set("Name"_n, name);
  me.Send("c_change_role_name"_n, {name});
  CountForQuests(me, "角色改名");
}

// Those who fight at its side grow with it.
void Grow(Caller& me, const LevelRose& rise) {
  const Value& rule = CONST()["STRENGTH_CONST"_n]["CORPS_LEVEL_UP_ADD_STRENGTH_VALUE"_n];
  me.Add("Strength"_n, rule.Number() * (rise.to - rise.from));
  me.Set("MLevel"_n, std::max(me.Get("MLevel"_n), 1.0 * rise.to));
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    if (companion["Fight"_n] != 1) continue;
    const double level = std::max(companion["MLevel"_n].Number(), 1.0 * rise.to);
    companion.AsTable().Set("MLevel"_n, level);
    me.Send("c_mercenary_attr_change"_n,
            {me.Uid(), companion["Id"_n], Table::List({"MLevel"}), Table::List({level})});
  }
}

// Somebody whom it has helped goes with it from then on.
void Join(Caller& me, const QuestDone& quest) {
  const Value known = PracticeServer::Cfg()["Joins"_n][quest.id];
  if (!known) return;
  const Table companion = table::add(known.AsTable(), Table{{"MLevel", me.Get("Level"_n)}});
  me.role["Mercenaries"_n].AsTable().Push(companion);
  me.Add("Fighting"_n, companion["Fighting"_n].Number());
  me.Send("c_add_mercenary_ver"_n, {me.Uid(), companion});
}

}  // namespace

void AnswerHero(PracticeServer& server) {
  ANSWER(s_strength_info);
  ANSWER(s_combat_gift_level_list);
  ANSWER(s_change_role_name);
  server.OnLogin(TellHero);
  server.On(GainPower);
  server.On(Grow);
  server.On(Join);
}
