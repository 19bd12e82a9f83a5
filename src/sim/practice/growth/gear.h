#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "core/value.h"
#include "feature/growth/fightingCal.h"

class Account;

using Gear = std::map<std::string, AttributeGains>;  // by group
using Powers = std::map<int, double>;                // what each of a kind gives to all who fight

// What a companion gets beside its level. Each feature that makes companions stronger answers this
// with its share, and calls TellGear when that changes.
struct GearAsked {
  const Value& companion;
  Gear& gear;
  int id = companion["Id"_n].Int();
  bool isCaptain = false;  // who has the effects of whole sets

  void Add(const std::string& group, const AttributeGains& gains) const;
};

// The effects that the captain takes into fights.
struct EffectsAsked {
  Value captain;
  std::vector<std::pair<int, std::string>>& effects;  // buffs with their parameters

  void Add(int buff, int level = 1) const;
  // By an item. The buff has the value as its third parameter, and comes anew if that changes.
  void Add(int buff, std::string_view source, double item, double value) const;
};

struct CompanionGrew {};  // also that one has come, or fights with it

// Call it after each change of what companions grow by, of what they or their player wear, and of
// who fights: its client is told what has changed, their power follows, and goals hear of it.
void TellGear(Account& me);

// A companion's combat power, and what of it comes from where: from its level, skills and talents,
// and from each group of counters.
double PowerOf(Account& me, const Value& companion);
std::map<std::string, double> SharesOf(Account& me, const Value& companion);

// The effects that the captain takes into fights, as pairs of a buff and its parameters.
Table ListEffects(Account& me);

// After the hero has taken another form, which ends the effects of what he wears.
void TellEffectsAnew(Account& me);

// All that a companion gets, in groups of counters as c_mercenary_counters tells them.
Table CountersOf(Account& me, const Value& companion);
