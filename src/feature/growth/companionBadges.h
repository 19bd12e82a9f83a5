#pragma once

class clsMercenaryData;

bool Fights(const clsMercenaryData& companion);

// A badge where something waits for a companion: on the city's button, and in lists for one of
// them.
void AnswerForCompanions(int badge, bool (*holds)(const clsMercenaryData&));

void AnswerCompanionBadges();  // those of their own window

// Of those who fight, how many lack a piece for their next rank that a mastered stage drops.
int CountWhoCanSweep();
