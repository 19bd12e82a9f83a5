#pragma once

// Badges where something waits for a companion: on the city's button, and in lists for one of them.
void AnswerCompanionBadges();

// Of those who fight, how many lack a piece for their next rank that a mastered stage drops.
int CountWhoCanSweep();
