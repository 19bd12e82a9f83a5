#pragma once

class Caller;

// Into the town of the story's chapter that it is at, else into the city.
void GoBack(Caller& me);
bool HasSeenChapter(Caller& me, int ChapterId);  // the whole of it
// For developers: into any chapter's town, wherever the story is. False if there is none.
bool VisitChapter(Caller& me, int ChapterId, int DramaId);
