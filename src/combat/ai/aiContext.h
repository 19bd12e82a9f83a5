#pragma once

#include "base/rule/rule.h"

class clsMonster;
class clsMonsterAi;

// What the rules of statuses, skills and skill groups run on. Their entries are in api/.
struct AiContext {
  static void Describe(RuleBook<AiContext>& book);

  clsMonster& self;
  clsMonsterAi& ai;
};
