// The titles of an account, and the one that all around it see.

#include "sim/practice/titles.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <utility>

#include "record/honorRow.h"
#include "sim/practice/activity/schedule.h"
#include "sim/practice/growth/gear.h"
#include "sim/practice/ledger.h"
#include "sim/practice/mail.h"
#include "sim/practice/measures.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kNone = -1;

struct Titles {
  LASTS(Titles, ends, news, before, whole)
  std::map<int, double> ends;          // by id; 0 = never
  int before = kNone;                  // worn until a limited one took its place
  std::set<int> news;                  // won before its client could see that
  std::set<int> told;                  // that its client knows it to have
  std::map<int, std::set<int>> whole;  // by row of FrameHonorList, what it was when all were held
  KeyedTimers timers;
};

// The rankings whose first places win titles, as long as there is something to win.
struct TitleRaces {
  struct Race {
    Name ranking;
    bool (*isOn)(PracticeServer&);
  };
  std::vector<Race> all;
};

void Wear(Account& me, int id) {
  const auto isLimited = [](int title) {
    const HonorRow* const row = HonorRow::kTable.Find(title);
    return row && row->IsLimited;
  };
  const int last = me.role["UsedHonorId"_n].Int();
  if (isLimited(id) && !isLimited(last)) me.State<Titles>().before = last;
  me.SetPlate("UsedHonorId"_n, id);
  TellGear(me);
}

// It is worn no more. What that has added is missed, so the player hears why.
void Lose(Account& me, int id) {
  if (me.role["UsedHonorId"_n] != id) return;
  const Titles& titles = me.State<Titles>();
  const int next = titles.ends.contains(titles.before) ? titles.before : kNone;
  me.SetPlate("UsedHonorId"_n, next);
  me.Send("c_honor_active"_n, {next});
  const HonorRow* const row = HonorRow::kTable.Find(id);  // or a later package has dropped it
  if (row) SendMail(me, "TITLE_OVER"_n, row->name);
}

// Without those whose time is over. They are only left out, as the clock may be wrong.
std::map<int, double> HeldBy(Account& me) {
  Titles& titles = me.State<Titles>();
  std::map<int, double> held;
  std::vector<int> over;
  for (const auto& [id, end] : titles.ends) {
    const bool lasts = end == 0 || end > PracticeServer::Now();
    lasts ? void(held.emplace(id, end)) : over.push_back(id);
  }
  Table gone;
  for (const int id : over) {
    if (titles.told.erase(id)) gone.Push(id);
    Lose(me, id);
  }
  if (!gone.Empty()) me.Send("c_honor_del"_n, {gone});
  return held;
}

// A later version may add a title to a row. Who had it whole keeps its bonus.
bool IsWhole(Account& me, const HonorFrameRow& frame) {
  const std::map<int, double> held = HeldBy(me);
  const auto isHeld = [&](int id) { return held.contains(id); };
  std::map<int, std::set<int>>& whole = me.State<Titles>().whole;
  const auto all = frame.HonorList | std::views::transform(&Id<HonorRow>::Int);
  if (std::ranges::all_of(all, isHeld)) whole[frame.id] = {all.begin(), all.end()};
  const auto had = whole.find(frame.id);
  return had != whole.end() && std::ranges::all_of(had->second, isHeld);
}

Table WholeFrames(Account& me) {
  Table frames;
  for (const HonorFrameRow& frame : HonorFrameRow::kTable) {
    if (IsWhole(me, frame)) frames.Push(frame.id);
  }
  return frames;
}

// The group that these titles have made whole, if that adds something; else 0.
int MadeWholeBy(Account& me, const auto& ids) {
  const auto isIn = [&ids](const HonorFrameRow& frame) {
    return std::ranges::any_of(frame.HonorList, [&ids](const Id<HonorRow>& title) {
      return std::ranges::count(ids, title.Int()) > 0;
    });
  };
  for (const HonorFrameRow& frame : HonorFrameRow::kTable) {
    if (!frame.ExtraAttr.empty() && isIn(frame) && IsWhole(me, frame)) return frame.id;
  }
  return 0;
}

bool CanEarn(Account& me, const HonorRow& title) {
  if (title.CurValue) return IsWithinReach(me, title.CurValue, title.ToValue);
  if (title.Companion) return true;  // each week
  if (title.Activity) {
    const ActivityRow* const running = RunningActivity(me, title.Activity);
    return running && (title.ActivityID == 0 || running->ID == title.ActivityID);
  }
  return std::ranges::any_of(me.server.State<TitleRaces>().all, [&](const TitleRaces::Race& race) {
    const std::vector<Id<HonorRow>>& places = HonorRankRow::kTable.At(race.ranking).places;
    return race.isOn(me.server) && std::ranges::count(places, Id<HonorRow>(title.id)) > 0;
  });
}

void TellWhatCanBeEarned(Account& me) {
  Table open;
  for (const HonorRow& title : HonorRow::kTable) {
    if (CanEarn(me, title)) open.Push(title.id);
  }
  me.Send("c_honor_open"_n, {open});
}

void TellTitles(Account& me) {
  Table titles;
  const std::set<int> news = std::exchange(me.State<Titles>().news, {});
  for (const auto& [id, end] : HeldBy(me)) {
    titles.Push(Table{{"Id", id}, {"EndTime", end}, {"IsNew", news.contains(id) ? 1 : 0}});
    me.State<Titles>().told.insert(id);
  }
  me.Send("c_honor_all_info"_n,
          {titles, WholeFrames(me), me.Get("UsedHonorId"_n), MadeWholeBy(me, news)});
}

void s_honor_active(Account& me, int Id) {
  constexpr int kNotYet = 1303;  // of feedback_cfg
  if (Id != kNone && !HeldBy(me).contains(Id)) return me.Refuse(kNotYet);
  Wear(me, Id);
  me.Send("c_honor_active"_n, {Id});
}

}  // namespace

void GrantTitles(Account& me, const std::vector<int>& ids) {
  constexpr double kHour = 60 * 60;
  if (ids.empty()) return;
  std::map<int, double>& ends = me.State<Titles>().ends;
  // Beyond what a role begins with.
  const bool isUnseen = !ends.empty() && (!me.IsOnline() || (!me.Town() && !me.run));
  const double begin = me.State<Ledger>().Begin();
  Table news;
  for (const int id : ids) {
    const HonorRow& row = HonorRow::kTable.At(id);
    const double from = row.IsSumTime ? std::max(ends[id], begin) : begin;
    ends[id] = row.Delay ? from + row.Delay * kHour : 0;
    me.State<Titles>().told.insert(id);
    if (isUnseen) me.State<Titles>().news.insert(id);
    news.Push(Table{{"Id", id}, {"EndTime", ends[id]}, {"IsNew", 1}});
  }
  me.Send("c_honor_update"_n, {news});
  me.Send("c_full_frame_list"_n, {WholeFrames(me)});
  if (const int frame = MadeWholeBy(me, ids)) me.Send("c_frame_active"_n, {frame});
  if (me.Get("UsedHonorId"_n) > 0) return TellGear(me);
  Wear(me, ids.back());
  me.Send("c_honor_active"_n, {ids.back()});
}

void TakeTitles(Account& me, const std::vector<int>& ids) {
  Titles& titles = me.State<Titles>();
  Table gone;
  for (const int id : ids) {
    if (!titles.ends.erase(id)) continue;
    titles.told.erase(id);
    gone.Push(id);
    Lose(me, id);
  }
  if (gone.Empty()) return;
  me.Send("c_honor_del"_n, {gone});
  TellGear(me);
}

void OfferTitles(PracticeServer& server, Name ranking, bool (*isOn)(PracticeServer&)) {
  server.State<TitleRaces>().all.push_back({ranking, isOn});
}

namespace {

// Whenever one is over, the gear is told anew.
void WaitForNextEnd(Account& me) {
  double next = 0;
  for (const auto& [id, end] : HeldBy(me)) {
    if (end > 0 && (next == 0 || end < next)) next = end;
  }
  KeyedTimers& timers = me.State<Titles>().timers;
  timers.Remove("End"_n);
  if (next == 0) return;
  timers.Create("End"_n, next - PracticeServer::Now(), false, [&me] { TellGear(me); });
}

// Companions get something for the title that their player wears, and for whole groups.
void AddTitles(Account& me, const GearAsked& asked) {
  WaitForNextEnd(me);
  if (const HonorRow* const worn = HonorRow::kTable.Find(me.role["UsedHonorId"_n])) {
    asked.Add("称号", worn->ExtraAttr);
  }
  for (const HonorFrameRow& frame : HonorFrameRow::kTable) {
    if (IsWhole(me, frame)) asked.Add("称号", frame.ExtraAttr);
  }
}

}  // namespace

void AnswerTitles(PracticeServer& server) {
  ANSWER(s_honor_active);
  server.Tells(TellWhatCanBeEarned);
  server.OnLogin(TellTitles);
  server.On(AddTitles);
  server.On<ClockSet>([](Account& me, const ClockSet&) { TellGear(me); });
  // Its client was there, if in no town of this server.
  server.On<SceneEntered>(
      [](Account& me, const SceneEntered&) { me.State<Titles>().news.clear(); });
}
