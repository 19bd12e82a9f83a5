// The chapters of the story: which cut-scenes an account has seen, and the way into their towns.

#include "sim/practice/story.h"

#include <algorithm>
#include <set>

#include "record/item/reward.h"
#include "record/storyRow.h"
#include "sim/practice/quests.h"
#include "sim/practice/rewards.h"
#include "sim/practice/stages.h"
#include "sim/practiceServer.h"

namespace {

struct Story {
  LASTS(Story, seen, chapter)

  explicit Story(const Account& me) {
    for (const StoryGroup& group : StoryGroup::kTable) {
      if (group.ChapterId > me.role["SeenChapters"_n].Int()) break;
      for (const auto& drama : group.Dramas) seen.insert(drama.Int());
    }
  }

  bool HasSeen(const StoryGroup& group) const {
    return std::ranges::all_of(group.Dramas,
                               [this](const auto& drama) { return seen.contains(drama.Int()); });
  }

  std::set<int> seen;
  int chapter = 0;  // whose town it has entered
};

const StoryGroup* NextChapter(Account& me) {
  for (const StoryGroup& group : StoryGroup::kTable) {
    if (!me.State<Story>().HasSeen(group)) return &group;
  }
  return nullptr;
}

void TellStory(Account& me) {
  Table chapters;
  for (const StoryGroup& group : StoryGroup::kTable) {
    Table seen;
    for (const auto& drama : group.Dramas) {
      if (me.State<Story>().seen.contains(drama.Int())) seen.Push(drama.Key());
    }
    chapters.Push(Table{{"ChapterId", group.ChapterId}, {"DramaId", seen}});
  }
  me.Send("c_dramastage_list"_n, {chapters});
}

void EnterTown(Account& me, const StoryGroup& chapter, Name message, const Args& fields) {
  me.LeaveScene();
  me.Send(message, fields);
  const StoryRow& first = *chapter.Dramas.front();
  me.Appear({first.X.value_or(0), first.Y.value_or(0)});
}

void s_enter_mini_city(Account& me, int ChapterId) {
  const StoryGroup* const next = NextChapter(me);
  if (!me.IsInCity() || !next || next->ChapterId != ChapterId) return me.Refuse();
  me.State<Story>().chapter = ChapterId;
  GoBack(me);
}

void NoteSeen(Account& me, const StoryGroup& group, int DramaId) {
  Story& story = me.State<Story>();
  if (!story.seen.insert(DramaId).second || !story.HasSeen(group)) return;
  GiveWon(me, GetRewardListByBonusId(group.Bonus.Key()));
  CountForQuests(me, "完成剧情"_deed, group.ChapterId);
}

void s_finish_drama(Account& me, int ChapterId, int DramaId) {
  const StoryGroup* const group = StoryGroup::OfDrama(DramaId);
  if (!group || group->ChapterId != ChapterId) return me.Refuse();
  NoteSeen(me, *group, DramaId);
  TellStory(me);
}

void s_leave_mini_city(Account& me) {
  if (!std::exchange(me.State<Story>().chapter, 0)) return me.Refuse();
  me.ReturnToCity("c_leave_mini_city"_n);
}

}  // namespace

void GoBack(Account& me) {
  Story& story = me.State<Story>();
  const StoryGroup* const chapter = StoryGroup::OfChapter(story.chapter);
  if (!chapter || story.HasSeen(*chapter)) {
    story.chapter = 0;
    return me.EnterCity();
  }
  EnterTown(me, *chapter, "c_enter_mini_city"_n, {1, chapter->ChapterId});
}

bool HasSeenChapter(Account& me, int ChapterId) {
  const StoryGroup* const chapter = StoryGroup::OfChapter(ChapterId);
  return chapter && me.State<Story>().HasSeen(*chapter);
}

bool HasSeenStory(Account& me) { return !NextChapter(me); }

bool VisitChapter(Account& me, int ChapterId, int DramaId) {
  const StoryGroup* const chapter = StoryGroup::OfChapter(ChapterId);
  if (!me.IsInCity() || !chapter) return false;
  me.State<Story>().chapter = ChapterId;
  for (const StoryGroup& before : StoryGroup::kTable) {  // or the story would go on with those
    if (&before == chapter) break;
    for (const auto& drama : before.Dramas) me.State<Story>().seen.insert(drama.Int());
  }
  TellStory(me);
  EnterTown(me, *chapter, "c_enter_mini_city_gm"_n, {ChapterId, DramaId});
  return true;
}

void AnswerStory(PracticeServer& server) {
  ANSWER(s_enter_mini_city);
  ANSWER(s_finish_drama);
  ANSWER(s_leave_mini_city);
  server.OnLogin(TellStory);
  // At once, or a link that is lost before the client tells would have the fight fought and paid
  // again.
  server.On<StageWon>([](Account& me, const StageWon&) {
    if (const StoryGroup* const group = StoryGroup::OfDrama(me.run->DramaId)) {
      NoteSeen(me, *group, me.run->DramaId);
    }
  });
  server.On<PrologueOver>([](Account& me, const PrologueOver&) {
    if (const StoryGroup* const next = NextChapter(me)) me.State<Story>().chapter = next->ChapterId;
  });
}
