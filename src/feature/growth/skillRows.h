#pragma once

#include <map>
#include <vector>

#include "combat/skill/skillCfg.h"
#include "feature/growth/growthStep.h"

// How skills and talents grow, as the tables have it. Clients and the server read the same rows.

// What an account has learnt, by the id of the skill or talent.
using LearntLevels = std::map<int, int>;
inline int LevelIn(const LearntLevels& levels, int id) {
  const int* const level = FindIn(levels, id);
  return level ? *level : 0;
}

// Those on its buttons, but for the dodge. All of them are known from the start, at level 1.
std::vector<int> SkillsOf(int companion);
int CompanionOfSkill(int skill);  // 0 if it is nobody's
GrowthStep SkillStepAfter(int skill, int level, int companionLevel);

// Points for them, after so many purchases of the day.
constexpr int kBoughtPoints = 10, kMostPurchases = 3;
GrowthStep SkillPointsAfter(int purchases);

std::vector<int> TalentsOf(int companion);
int CompanionOfTalent(int talent);
GrowthStep TalentStepAfter(int talent, int level);
