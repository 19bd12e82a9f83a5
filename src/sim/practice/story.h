#pragma once

class Account;

// Into the town of the story's chapter that it is at, else into the city.
void GoBack(Account& me);
bool HasSeenChapter(Account& me, int ChapterId);  // the whole of it
bool HasSeenStory(Account& me);                   // up to its end
// For developers: into any chapter's town, wherever the story is. False if there is none.
bool VisitChapter(Account& me, int ChapterId, int DramaId);
