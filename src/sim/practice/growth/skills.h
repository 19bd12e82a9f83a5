#pragma once

#include "feature/growth/skillRows.h"

class Caller;

// What the companions of an account have learnt.
LearntLevels SkillsOf(Caller& me);  // also of those who have yet to come
const LearntLevels& TalentsOf(Caller& me);
