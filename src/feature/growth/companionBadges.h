#pragma once

#include "record/item/itemRow.h"

class clsMercenaryData;

bool Fights(const clsMercenaryData& companion);
bool CanJoin(int stranger);                  // the fragments or the gift of his introduction wait
bool CanMakePiece(const Id<ItemRow>& item);  // for a rank, of lower ones that nobody needs

// A badge where something waits for a companion: on the city's button, and in lists for one of
// them.
void AnswerForCompanions(int badge, bool (*holds)(const clsMercenaryData&));

// Who fights, is old enough for the next rank and lacks the fewest pieces of it; 0 if nobody is.
int WhoMayRise();

void AnswerCompanionBadges();  // those of their own window

// Of those who fight, how many lack a piece for their next rank that a mastered stage drops.
int CountWhoCanSweep();
