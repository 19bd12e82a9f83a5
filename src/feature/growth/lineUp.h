#pragma once

#include <vector>

#include "core/value.h"

// Before a stage or a chapter of the story the player chooses as whom he fights, and who fights
// with him. The first quests still go without that.
void BeginChapter(int ChapterId);  // a stage begins by the event "StartStage" on UserMgr()
// Whether the player lacks the stamina for it. He is told, and offered some.
bool IsTooTired(int StageId);
// The same before a fight in that stage which begins by a request of its own. Who has fallen in
// earlier ones, by wounds(), cannot be chosen.
void ChooseLineUp(int StageId, Name request, const std::vector<Value>& fields = {});
