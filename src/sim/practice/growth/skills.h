#pragma once

#include "feature/growth/skillRows.h"

class Account;

// What the companions of an account have learnt.
LearntLevels SkillsOf(Account& me);  // also of those who have yet to come
const LearntLevels& TalentsOf(Account& me);

// A hit is worked out where the struck one is run, so all who fight together are told what makes
// the hits of each other stronger.
struct StrengthAsked {
  Account& whose;
};
