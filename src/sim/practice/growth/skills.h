#pragma once

#include "feature/growth/skillRows.h"

class Account;

// What the companions of an account have learnt.
LearntLevels SkillsOf(Account& me);  // also of those who have yet to come
const LearntLevels& TalentsOf(Account& me);
