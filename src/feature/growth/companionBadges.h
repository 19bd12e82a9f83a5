#pragma once

// Badges where something waits for a companion: for one of them in lists, and for those who fight
// on the city's button.
void AnswerCompanionBadges();

// Of those who fight, how many lack a piece for their next rank that a mastered stage drops.
int CountWhoCanSweep();
