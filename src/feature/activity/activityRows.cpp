#include "feature/activity/activityRows.h"

#include <algorithm>
#include <cmath>
#include <ctime>
#include <numeric>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "base/row/written.h"
#include "core/text.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/item/itemFrames.h"
#include "host/host.h"
#include "host/time.h"

namespace {

constexpr const char* kMergedFile = "setting/activity/act_combined_server_cfg";
constexpr const char* kCelebrationFile = "setting/zhaosheng_meeting_cfg";
constexpr const char* kReturnFile = "setting/activity/act_player_return_cfg";

std::tm LocalDate(double time) {
  return host().time.Local(static_cast<std::int64_t>(std::floor(time)));
}

// So many days after the day of `time`, at that second, by the local clock.
double DayAfter(double time, int days, int second) {
  std::tm date = LocalDate(time);
  date.tm_mday += days;
  date.tm_hour = date.tm_min = 0;
  date.tm_sec = second;
  return static_cast<double>(host().time.FromLocal(date));
}

double YearsAfter(double time, int years) {
  std::tm date = LocalDate(time);
  date.tm_year += years;
  return static_cast<double>(host().time.FromLocal(date));
}

}  // namespace

// ---- The schedule

const RowTable<ActivityRow> ActivityRow::kTable("setting/activity/activity_control_cfg");

void ActivityRow::Read(RowReader& in) {
  in.Key(ActivityID);
  REQUIRED_FIELDS(in, Sort, ID, name, TimeType);
  FIELDS(in, Type, OpenStatus, IsBackControl, Version, Every);
  if (TimeType == kOnce) {
    from = WrittenTime(in, "BeginTime");
    to = WrittenTime(in, "EndTime");
    FIELDS(in, Yearly);
  } else {
    in.Required(TimeType == kWeekly ? "WeekBeginTime" : "BeginTime", first);
    in.Required(TimeType == kWeekly ? "WeekEndTime" : "EndTime", last);
  }
  if (from > to || first > last) in.Complain("it ends before it begins");
  if (in.IsTableCheck() && TimeType == kWeekly && first.day > 7) {
    in.Complain("WeekBeginTime", "a week has seven days");
  }
  if (Sort == Schedule::kSevenDays) in.CheckAs<Id<SevenEdition>>({"ID"});
  if (Sort == Schedule::kTargets) in.CheckAs<Id<TargetSet>>({"ID"});
  if (Sort == Schedule::kFestival) {
    const double days = TimeType == kByServerDay ? last.day - first.day : HUGE_VAL;
    in.CheckLater("ID", [festival = ID, days] {
      const GoalGroup* const group = GoalGroup::kFestival.Find(festival);
      if (!group) return "act_festival_cfg has no such festival";
      const bool isLongEnough = std::ranges::all_of(
          group->goals, [days](const ConditionGoal& goal) { return goal.CompCount <= days; });
      return isLongEnough ? "" : "it has fewer days than its goals ask for";
    });
  }
  if (Every && TimeType != kByServerDay) in.Complain("Every", "it has no day of the server");
  if (Every && Every < last.day - first.day) in.Complain("Every", "it comes before it has ended");
  in.CheckLater([id = ActivityID]() -> std::string {
    const ActivityRow* const row = kTable.Find(id);
    for (const ActivityRow& other : kTable) {  // only the first of the two would run
      if (!row || other.ActivityID >= id || !row->Meets(other)) continue;
      return "runs at the time of " + std::to_string(other.ActivityID);
    }
    return {};
  });
}

bool ActivityRow::Meets(const ActivityRow& other) const {
  if (Sort != other.Sort || TimeType != other.TimeType) return false;
  if (TimeType == kOnce) {
    const auto meets = [](const ActivityRow& row, const Window& time) {
      return row.from <= time.end && time.begin <= row.to;
    };
    return meets(other, At(other.from, 0)) || meets(*this, other.At(from, 0));
  }
  const auto after = [](Moment moment, int days) {
    moment.day += days;
    return moment;
  };
  const int end = std::max(first.day, other.first.day) +
                  std::lcm(std::max(Every, 1), std::max(other.Every, 1));  // then all repeats
  for (int mine = 0; first.day + mine <= end; mine += Every) {
    for (int others = 0; other.first.day + others <= end; others += other.Every) {
      if (after(first, mine) <= after(other.last, others) &&
          after(other.first, others) <= after(last, mine)) {
        return true;
      }
      if (!other.Every) break;
    }
    if (!Every) break;
  }
  return false;
}

double ActivityRow::MomentOf(double begin, const Moment& moment) {
  return DayAfter(begin, moment.day - 1, moment.second);
}

void ActivityRow::Moment::Read(RowReader& in) { in.Items(2, day, second); }

ActivityRow::Window ActivityRow::At(double now, double opened) const {
  constexpr double kDay = 24 * 60 * 60;
  const auto between = [this](double day, int skipped) -> Window {
    return {DayAfter(day, skipped + first.day - 1, first.second),
            DayAfter(day, skipped + last.day - 1, last.second), skipped + first.day};
  };
  if (TimeType == kOnce) {
    Window window{from, to};
    for (int years = 1; Yearly && window.end < now; ++years) {
      window = {YearsAfter(from, years), YearsAfter(to, years)};
    }
    return window;
  }
  if (TimeType == kByServerDay || TimeType == kByReturn) {
    Window window = between(opened, 0);
    if (!Every || now <= window.end) return window;
    const int turns = static_cast<int>((now - window.end) / kDay / Every);
    window = between(opened, turns * Every);
    return now <= window.end ? window : between(opened, (turns + 1) * Every);
  }
  constexpr int kWeek = 7;
  const int weekday = LocalDate(now).tm_wday;
  const int monday = -(weekday + kWeek - 1) % kWeek;
  const Window earlier = between(now, monday - kWeek);  // it may reach into this week
  if (now <= earlier.end) return earlier;
  const Window current = between(now, monday);
  return now <= current.end ? current : between(now, monday + kWeek);
}

// ---- Targets

const RowTable<TargetTest> TargetTest::kTable("setting/activity_target_cfg", "API");
const RowTable<TargetSet> TargetSet::kTable("setting/activity_target_cfg", "Infos");

void TargetTest::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Word, name, EventDesc, Memo);
  FIELDS(in, EventStagetype, GoTo);
  in.CheckLater("GoTo", [GoTo = GoTo] { return CheckSource(GoTo); });
}

void TargetRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Test, CompCount, Rewards);
  in.CheckWithin({"CompCount"}, 1);
  FIELDS(in, Desc);
}

std::string TargetRow::Text(double count) const {
  return Desc.empty()
             ? text::Format("%s %d/%d", {Test->Memo, std::min(count, CompCount), CompCount})
             : text::Format(Desc, {std::min(count, CompCount)});
}

void TargetSet::Read(RowReader& in) { in.Required(2, targets); }

// ---- Goals by a word

const RowTable<ConditionWord> ConditionWord::kTable("setting/activity/condition_cfg");

void ConditionWord::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Counts, Text);
  FIELDS(in, Detail, InAll, Unit, Way);
  in.CheckWithin({"Unit"}, 1);
  in.CheckLater("Way", [Way = Way] { return CheckSource(Way); });
}

const RowTable<GoalGroup> GoalGroup::kTargets("setting/activity_target_cfg2");
const RowTable<GoalGroup> GoalGroup::kMerged(kMergedFile, "ACHIEVE_CFG");
const RowTable<GoalGroup> GoalGroup::kFestival("setting/activity/act_festival_cfg", "ACHIEVE_CFG");
const RowTable<GoalGroup> GoalGroup::kReturn(kReturnFile, "ACHIEVE_CFG");
const RowTable<GoalGroup> GoalGroup::kCelebration(kCelebrationFile, "TargetCfg");

void ConditionGoal::Read(RowReader& in) {
  struct {
    void Read(RowReader& cond) {
      REQUIRED_FIELDS(cond, APIType, CompCount);
      FIELDS(cond, Condition);
      cond.CheckWithin({"CompCount"}, 1);
      cond.CheckAs<Id<ConditionWord>>({"APIType"});
    }
    Name APIType;
    double CompCount = 1;
    std::optional<int> Condition;
  } Cond;
  REQUIRED_FIELDS(in, Cond, Rewards);
  FIELDS(in, Desc, GoTo, Reset, Image, Point);
  in.CheckLater("GoTo", [GoTo = GoTo] { return CheckSource(GoTo); });
  APIType = Cond.APIType;
  CompCount = Cond.CompCount;
  Condition = Cond.Condition;
}

std::string ConditionGoal::Text(double count) const {
  return Desc.empty() ? APIType.Str() : text::Format(Desc, {std::min(count, CompCount)});
}

void GoalGroup::Read(RowReader& in) { in.Convert(in.Here(), goals); }

// ---- The recruiting celebration

const RowTable<CelebrationBox> CelebrationBox::kTable(kCelebrationFile, "RewardBaoXiangcfg");

void CelebrationBox::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, RewardId, Count, Score);
  if (RewardId.size() != Count.size()) in.Complain("each item needs a count");
}

Rewards CelebrationBox::Gives() const {
  Rewards gives;
  for (std::size_t i = 0; i < RewardId.size(); ++i) {
    gives.emplace_back(RewardId[i].Int(), Count[i]);
  }
  return gives;
}

// ---- Merged servers, and players who come back

const RowTable<ActivityEntry> ActivityEntry::kMerged(kMergedFile, "ACT_COMBINED_SERVER_CFG");
const RowTable<ActivityEntry> ActivityEntry::kReturn(kReturnFile, "ALL_PLAYER_RETURN_CFG");
const RowTable<MergedShop> MergedShop::kTable(kMergedFile, "SHOP_CFG");
const RowTable<MergedRace> MergedRace::kTable(kMergedFile, "TOP_CFG");

void ActivityEntry::Read(RowReader& in) {
  in.Key(id);
  REQUIRED_FIELDS(in, name, Type, Panle);
  FIELDS(in, CfgID, MailID, Time);
  in.Field("Title", name);
}

void MergedGoods::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Price, Currency, ItemList);
  FIELDS(in, BuyTimes, ImportantShow, Reset, BringsCoins);
  if (!BringsCoins) CheckPrice(in, ItemList, {Currency.Int(), Price});
}

void MergedShop::Read(RowReader& in) { in.Convert(in.Here(), goods); }

namespace {

struct RaceTiers {
  static const RowTable<RaceTiers> kFighting;
  void Read(RowReader& in) { in.Convert(in.Here(), tiers); }

  std::vector<MergedRace::Tier> tiers;
};
const RowTable<RaceTiers> RaceTiers::kFighting(kMergedFile, "FIGHT_REWARD_CFG");

struct RacePlaces {
  static const OneRow<RacePlaces> kTable;
  void Read(RowReader& in) {
    REQUIRED_FIELDS(in, TopNum);
    in.Rest(groups);
    for (const auto& [id, places] : groups) {
      if (std::cmp_not_equal(places.size(), TopNum))
        in.Complain(id, "has other places than TopNum");
    }
  }

  int TopNum = 0;
  std::map<int, std::vector<MergedRace::Tier>> groups;
};
const OneRow<RacePlaces> RacePlaces::kTable(kMergedFile, "TOP_REWARD_CFG");

}  // namespace

void MergedRace::Read(RowReader& in) {
  REQUIRED_FIELDS(in, FightRewardID, TopRewardID, LowestFighting, AwardTime, Rule);
  FIELDS(in, FightMailID, TopMailID);
}

const std::vector<MergedRace::Tier>& MergedRace::Tiers() const {
  return RaceTiers::kFighting.At(FightRewardID).tiers;
}
const std::vector<MergedRace::Tier>& MergedRace::Places() const {
  return RacePlaces::kTable->groups.at(TopRewardID);
}

void MergedRace::Tier::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Rewards);
  FIELDS(in, Fighting);
}
