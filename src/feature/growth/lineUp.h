#pragma once

// Before a stage or a chapter of the story the player chooses as whom he fights, and who fights
// with him. The first quests still go without that.
void OfferLineUp();
void BeginChapter(int ChapterId);  // a stage begins by the event "StartStage" on UserMgr()
