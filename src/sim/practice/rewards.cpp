// What logging in, achievements and activities bring. All of it is claimed in one way. What needs a
// payment is not offered.

#include "sim/practice/rewards.h"

#include <algorithm>

#include "base/const.h"
#include "base/timeMgr.h"
#include "combat/battle/stage/stageRow.h"
#include "feature/activity/achieveRow.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/schedule.h"
#include "feature/activity/sevenDayRows.h"
#include "feature/activity/welfareRows.h"
#include "feature/gearRows.h"
#include "feature/guild/dungeonRow.h"
#include "feature/quest/questRow.h"
#include "record/honorRow.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"
#include "sim/practice/arena.h"
#include "sim/practice/companions.h"
#include "sim/practice/energyTower.h"
#include "sim/practice/expedition.h"
#include "sim/practice/gear.h"
#include "sim/practice/guildDungeon.h"
#include "sim/practice/quests.h"
#include "sim/practice/realm.h"
#include "sim/practice/skills.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practice/titles.h"
#include "sim/practice/weapons.h"
#include "sim/practiceServer.h"

namespace {

constexpr int kSoldOut = 1176;  // in feedback_cfg
constexpr int kTargetType = 1;

// By the id of the goal: its status and how far it is.
using Goals = std::map<int, std::pair<int, double>>;
// The statuses of a kind of goal, as clients know them.
struct StatusNumbers {
  int ready, taken;
};
constexpr StatusNumbers kUsual{1, 2}, kOfSevenDays{2, 1};

struct Ledger {
  LASTS(Ledger, taken, clears, deeds, signDays, signMonth, loginDay, targetRun)

  std::map<std::string, std::set<int>> taken;  // by the kind of goal
  std::map<int, int> clears;                   // by type of stage
  std::map<std::string, double> deeds;         // how often each was done
  std::set<int> signDays;                      // of one month
  int signMonth = 0, loginDay = 0;
  struct TargetRun {
    LASTS(TargetRun, ActivityID, before)

    int ActivityID = 0;
    std::map<int, double> before;  // what had been done when it began, by target
  } targetRun;
  Goals achievements, sevenDays, targets;  // as its client knows them
};

// ---- What can be measured here; all else stays at 0

double CountCompanions(Caller& me, Name attribute, double least) {
  double count = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    count += one[attribute].Number() >= least;
  }
  return count;
}

double BestOfCompanions(Caller& me, Name attribute) {
  double best = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    best = std::max(best, one[attribute].Number());
  }
  return best;
}

double Clears(Caller& me, int type) {
  const std::map<int, int>& clears = me.State<Ledger>().clears;
  const auto found = clears.find(type);
  return found == clears.end() ? 0 : found->second;
}

double Deeds(Caller& me, const Value& what) {
  const std::map<std::string, double>& deeds = me.State<Ledger>().deeds;
  const auto found = deeds.find(what.ToText());
  return found == deeds.end() ? 0 : found->second;
}

double BigTalents(Caller& me, int companion) {
  double count = 0;
  for (const int id : TalentsOf(companion)) {
    const bool isBig = SkillCfg::kTable->GiftInfo.at(id).rating == SkillCfg::Gift::kBig;
    count += isBig && LevelIn(TalentsOf(me), id) > 0;
  }
  return count;
}

double LevelsOfTalents(Caller& me, int companion) {
  double sum = 0;
  for (const int id : TalentsOf(companion)) sum += LevelIn(TalentsOf(me), id);
  return sum;
}

double CountTalented(Caller& me, double (*measure)(Caller& me, int companion), const Value& least) {
  double count = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    count += measure(me, one["Id"_n].Int()) >= least.Number();
  }
  return count;
}

// Also in a better section than that.
double IsRanked(Caller& me, int section, int rank) {
  const ArenaPlace place = PlaceInArena(me);
  return place.rank >= 1 && std::pair(place.section, place.rank) <= std::pair(section, rank);
}

double HasBond(Caller& me, const Value& /*none*/) {
  const auto hasJoined = [&me](int id) { return CompanionOf(me, id); };
  for (const BondRow& bond : BondRow::kTable) {
    if (hasJoined(bond.Object) && bond.Holds(hasJoined)) return 1;
  }
  return 0;
}

// How often it has done something.
double CountOf(Caller& me, const Value& what) {
  if (what == "主线任务") return CountFinishedQuests(me);
  if (what == "LotteryTen") return Deeds(me, "十连抽");
  if (what != "潜力提升") return Deeds(me, what);
  double medals = 0;
  for (const auto& [place, companion] : me.role["Mercenaries"_n]) {
    for (const auto& [medal, count] : companion["Medals"_n]) medals += count.Number();
  }
  return medals;
}

// With that key, or also with harder ones.
template <RealmRole Role, bool IsOver>
double WinsInRealm(Caller& me, const Value& key) {
  constexpr int kHardest = 999;
  return CountRealmWins(me, Role, key.Int(), IsOver ? kHardest : key.Int());
}

// By the word of a rule; the value is the rule's own argument, or what its measure is told.
struct Measured {
  std::string_view word;
  double (*of)(Caller& me, const Value& value);
};
constexpr Measured kMeasured[] = {
    {"GetFighting", [](Caller& me, const Value&) { return me.Get("Fighting"_n); }},
    {"GetLoginDay", [](Caller& me, const Value&) { return me.Get("TotalLoginDays"_n); }},
    {"GetContinueLogins", [](Caller& me, const Value&) { return me.Get("TotalLoginDays"_n); }},
    {"GetMercenaryNum", [](Caller& me, const Value&) { return CountCompanions(me, "Id"_n, 1); }},
    {"GetMercenaryFightNum",
     [](Caller& me, const Value&) { return CountCompanions(me, "FightPos"_n, 1); }},
    {"GetMercenaryOverLevelNum",
     [](Caller& me, const Value& level) {
       return CountCompanions(me, "MLevel"_n, level.Number());
     }},
    {"GetMercenaryOverRankLvNum",
     [](Caller& me, const Value& rank) { return CountCompanions(me, "RankLv"_n, rank.Number()); }},
    {"GetMercenaryById",
     [](Caller& me, const Value& id) { return CompanionOf(me, id) ? 1.0 : 0.0; }},
    {"GetStar", [](Caller& me, const Value& id) { return CompanionOf(me, id)["Star"_n].Number(); }},
    {"GetMercenaryOverBigGiftNum",
     [](Caller& me, const Value& count) { return CountTalented(me, BigTalents, count); }},
    {"GetCount", CountOf},
    {"GetAdmissions", [](Caller& me, const Value&) { return Deeds(me, "十连抽"); }},
    {"GetMercenaryWeaponMaxEnhance",
     [](Caller& me, const Value&) { return BestOfCompanions(me, "WeaponAdvancedLv"_n); }},
    {"GetMercenaryRuneNum",
     [](Caller& me, const Value& what) {
       const RuneCounts counts = CountRunes(me);
       return what == "套装" ? counts.mostOfSuit : counts.all;
     }},
    {"GetRuneMaxEhance", [](Caller& me, const Value&) { return CountRunes(me).bestLevel; }},
    {"IsInsertRuneNum", [](Caller& me, const Value&) { return CountRunes(me).all; }},
    {"IsInsertRuneNumBySingleMercenary",
     [](Caller& me, const Value&) { return CountRunes(me).mostInOne; }},
    {"IsInsertRuneNumBySortId", [](Caller& me, const Value&) { return CountRunes(me).essences; }},
    {"ChpaterScore", [](Caller& me, const Value& line) { return StarsOf(me, line.AsName()); }},
    {"GetHistoryTotalStar", [](Caller& me, const Value&) { return 1.0 * StarsInExpedition(me); }},
    {"ExpeditionGetLevelInfo",
     [](Caller& me, const Value& level) {
       return HasPassedInExpedition(me, level.Int()) ? 1.0 : 0.0;
     }},
    {"GetPassStage", [](Caller& me, const Value& type) { return Clears(me, type.Int()); }},
    {"GetStagePassCountList", [](Caller& me, const Value& type) { return Clears(me, type.Int()); }},
    {"IsGalaxyAllGeneWearAndGalaxyEnhanceLv",
     [](Caller& me, const Value& galaxy) {
       const auto isEmpty = [](const GeneContext::Piece& place) { return place.Quality == 0; };
       return std::ranges::any_of(GenesOf(me, galaxy.Int()).worn, isEmpty) ? 0.0 : 1.0;
     }},
    {"GetGalaxyEnhanceLv",
     [](Caller& me, const Value& galaxy) { return GalaxyLevel(me, galaxy.Int()) - 1.0; }},
    {"GetWeaponEnhance", [](Caller& me, const Value&) { return Deeds(me, "武器升级"); }},
    {"GetDivine", [](Caller& me, const Value&) { return Deeds(me, "圣物神赐"); }},
    {"GetMercenartMissionTime", [](Caller& me, const Value&) { return Deeds(me, "赏金猎人"); }},
    {"GetMercenaryAddAttr", [](Caller& me, const Value&) { return CountOf(me, "潜力提升"); }},
    {"GetStageActionTime",
     [](Caller& me, const Value&) {
       double sum = 0;
       for (int type = STAGE_TRIAL_TYPE; type <= STAGE_GUILD_SUBLINE_TYPE; ++type) {
         sum += Clears(me, type);
       }
       return sum;
     }},
    {"GetGuildUid", [](Caller& me, const Value&) { return me.Get("GuildUid"_n) > 0 ? 1.0 : 0.0; }},
    {"GetUserRank", [](Caller& me, const Value& rank) { return IsRanked(me, 1, rank.Int()); }},
    {"CheckMercenarySkillFetter", HasBond},
    {"CurValue", CountOf},
    {"FinishDramaGroup",
     [](Caller& me, const Value& id) { return HasSeenChapter(me, id.Int()) ? 1.0 : 0.0; }},
    {"IsFinishChapter",
     [](Caller& me, const Value& id) {
       const ChapterRow* const chapter = ChapterRow::kTable.Find(id);
       const auto starsOf = [&me](int stage) { return BestOf(me, stage); };
       return chapter && chapter->ProgressWith(starsOf).isWon ? 1.0 : 0.0;
     }},
    {"GetHistoryHierarchy", [](Caller& me, const Value&) { return 1.0 * BestKey(me); }},
    {"GetPassSecretStageTotal", WinsInRealm<kAnyRole, true>},
    {"GetPassSecretStageByHierarchy", WinsInRealm<kAnyRole, false>},
    {"GetPassSecretStageOverHierarchy", WinsInRealm<kAnyRole, true>},
    {"GetPassSecretStageAsOwnerByHierarchy", WinsInRealm<kLeader, false>},
    {"GetPassSecretStageAsUnOwnerByHierarchy", WinsInRealm<kMember, false>},
    {"GetPassSecretStageAsOwnerOverHierarchy", WinsInRealm<kLeader, true>},
    {"GetPassSecretStageAsUnOwnerOverHierarchy", WinsInRealm<kMember, true>},
    {"IsFinishChapterStage",
     [](Caller& me, const Value& id) { return StageStars(me).contains(id.Int()) ? 1.0 : 0.0; }},
};

double MeasureOf(Caller& me, Name word, const Value& value) {
  const auto* const found = std::ranges::find(kMeasured, word.Text(), &Measured::word);
  return found == std::end(kMeasured) ? me.Get(word) : found->of(me, value);
}

double MeasureOf(Caller& me, const ServerRule& rule) {
  const MeasureRow& measure = rule.Measure();
  const std::vector<Value>& own = rule.arguments;
  if (measure.word == "GetMercenaryMinLevel"_n && own.size() == 2) {  // so many of that level
    return CountCompanions(me, measure.detail.AsName(), own[1].Number()) >= own[0].Number();
  }
  if (measure.word == "IsHasGiftLevelByMercenaryNum"_n) {
    return CountTalented(me, LevelsOfTalents, own[1]) >= own[0].Number();
  }
  if (measure.word == "GetSublineLevel"_n) return BestInDungeon(me, own[0].Int()) >= own[1].Int();
  if (measure.word == "GetUserRank"_n && own.size() == 2) {
    return IsRanked(me, own[0].Int(), own[1].Int());
  }
  const bool isTold = !measure.detail.IsNothing() || own.empty();
  return MeasureOf(me, measure.word, isTold ? measure.detail : own[0]);
}

bool HasStages(int type) {
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == type) return true;
  }
  return false;
}

int LengthOfMainChain() {
  int length = 0;
  for (const QuestRow& quest : QuestRow::kTable) length += quest.TaskType == TASK_TYPE_MAIN;
  return length;
}

// Whether anything here can bring a goal nearer, and all the way.
bool IsWithinReach(Caller& me, const ServerRule& rule, double need) {
  const MeasureRow& measure = rule.Measure();
  const Name word = measure.word;
  if (word == "ChpaterScore"_n) return MostStarsOf(me, rule.arguments[0].AsName()) >= need;
  if (word == "FinishDramaGroup"_n) return StoryGroup::OfChapter(rule.arguments[0].Int());
  if (word == "IsFinishChapter"_n) return ChapterRow::kTable.Find(rule.arguments[0]);
  if (word == "IsFinishChapterStage"_n) return StageRow::kTable.Find(rule.arguments[0]);
  if (word == "GetPassStage"_n) return HasStages(measure.detail.Int());
  if (word == "GetSublineLevel"_n) return GuildDungeonRow::kTable.Find(rule.arguments[0]);
  if (measure.detail == "主线任务") return rule.arguments[0].Int() <= LengthOfMainChain();
  if (word == "CurValue"_n) return !measure.detail.IsNothing();
  if (word == "IsInsertRuneNumBySortId"_n) return rule.arguments[2] == 0;  // none is mutated here
  return word == "GetMercenaryMinLevel"_n || word == "IsHasGiftLevelByMercenaryNum"_n ||
         me.role[word] || std::ranges::count(kMeasured, word.Text(), &Measured::word);
}

// ---- The activities that run

void TellSchedule(Caller& me) {
  Table windows;
  for (const ActivityRow& row : ActivityRow::kTable) {
    const auto window = row.At(PracticeServer::Now(), me.server.OpenTime());
    windows.Push(Table{{"ActivityID", row.ActivityID},
                       {"Sort", row.Sort},
                       {"ID", row.ID},
                       {"BeginTime", window.begin},
                       {"EndTime", window.end}});
  }
  me.Send("c_activity_control_list"_n, {windows});
}

// ---- Goals

std::pair<int, double> StateOf(Caller& me, const std::string& what, int id, double have,
                               double need, StatusNumbers numbers) {
  return {Taken(me, what).contains(id) ? numbers.taken : have >= need ? numbers.ready : 0, have};
}

Goals AchievementsOf(Caller& me) {
  Goals goals;
  for (const AchieveRow& row : AchieveRow::kTable) {
    if (!IsWithinReach(me, row.CurValue, row.ToValue)) continue;
    goals[row.id] =
        StateOf(me, "achievement", row.id, MeasureOf(me, row.CurValue), row.ToValue, kUsual);
  }
  return goals;
}

int SevenDayToday(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return 0;
  const double begin = event->At(PracticeServer::Now(), me.server.OpenTime()).begin;
  return PracticeServer::Today() - TimeMgr().GetRelaDayNo(begin, Const::DAILY_HOUR) + 1;
}

// None before its day has come.
Goals SevenDaysOf(Caller& me) {
  Goals goals;
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const SevenEdition* const edition = event ? SevenEdition::kTable.Find(event->ID) : nullptr;
  if (!edition) return goals;
  const int today = SevenDayToday(me);
  for (const auto& [id, goal] : edition->Goals()) {
    const double need = std::max(goal.Total(), 1.0);
    if (goal.Day > today || !IsWithinReach(me, goal.Fuc, need)) continue;
    goals[id] = StateOf(me, "seven days", id, MeasureOf(me, goal.Fuc), need, kOfSevenDays);
  }
  return goals;
}

const TargetSet* TargetsOf(Caller& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  return activity ? TargetSet::kTable.Find(activity->ID) : nullptr;
}

double CountFor(Caller& me, const TargetRow& target) {
  return MeasureOf(me, target.Test->Word, target.Test->EventStagetype);
}

// Whoever has been in the run before begins anew.
void BeginTargets(Caller& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kTargets);
  Ledger::TargetRun& known = me.State<Ledger>().targetRun;
  if (!activity || activity->ActivityID == known.ActivityID) return;
  const bool isFirst = known.ActivityID == 0;
  known = {activity->ActivityID, {}};
  if (isFirst) return;
  Taken(me, "target").clear();
  int place = 0;
  for (const TargetRow& target : TargetsOf(me)->targets) {
    known.before[++place] = CountFor(me, target);
  }
}

Goals TargetStates(Caller& me) {
  Goals goals;
  const TargetSet* const set = TargetsOf(me);
  for (int i = 1; set && std::cmp_less_equal(i, set->targets.size()); ++i) {
    const TargetRow& target = set->targets[i - 1];
    const double count = CountFor(me, target) - me.State<Ledger>().targetRun.before[i];
    goals[i] = StateOf(me, "target", i, count, target.CompCount, kUsual);
  }
  return goals;
}

const GoalGroup* FestivalOf(Caller& me) {
  const ActivityRow* const activity = RunningActivity(me, Schedule::kFestival);
  return activity ? GoalGroup::kFestival.Find(activity->ID) : nullptr;
}

void TellFestival(Caller& me) {
  Table list;
  const GoalGroup* const group = FestivalOf(me);
  for (int i = 1; group && std::cmp_less_equal(i, group->goals.size()); ++i) {
    const auto [status, count] = StateOf(me, "festival", i, me.Get("TotalLoginDays"_n),
                                         group->goals[i - 1].CompCount, kUsual);
    list.Push(Table{{"CompCount", count}, {"Status", status}});
  }
  me.Send("c_festival_achieve_data"_n, {list});
}

// Those that differ from what the client knows, which then knows them.
Goals NewsOf(Goals& known, const Goals& now) {
  Goals news;
  for (const auto& [id, state] : now) {
    const auto found = known.find(id);
    if (found == known.end() || found->second != state) news[id] = state;
  }
  known = now;
  return news;
}

Table ListOf(const Goals& goals) {
  Table list;
  for (const auto& [id, state] : goals) {
    list.Push(Table{{"id", id}, {"status", state.first}, {"curvalue", state.second}});
  }
  return list;
}

// The titles that it has earned since this was last asked.
void GrantEarnedTitles(Caller& me) {
  std::vector<int> earned;
  for (const HonorRow& title : HonorRow::kTable) {
    const bool isEarned = title.CurValue && MeasureOf(me, title.CurValue) >= title.ToValue;
    if (isEarned && Taken(me, "title").insert(title.id).second) earned.push_back(title.id);
  }
  GrantTitles(me, earned);
}

// Which goals have moved.
void TellGoals(Caller& me) {
  GrantEarnedTitles(me);
  Ledger& ledger = me.State<Ledger>();
  Table ids, statuses, values;
  for (const auto& [id, state] : NewsOf(ledger.achievements, AchievementsOf(me))) {
    ids.Push(id);
    statuses.Push(state.first);
    values.Push(state.second);
  }
  if (!ids.Empty()) me.Send("c_achieve_chgstatus"_n, {ids, statuses, values});
  const Goals sevenDays = NewsOf(ledger.sevenDays, SevenDaysOf(me));
  if (!sevenDays.empty()) me.Send("c_seven_act_achieve_info"_n, {ListOf(sevenDays)});
  for (const auto& [index, state] : NewsOf(ledger.targets, TargetStates(me))) {
    me.Send("c_TargetReward_chgstatus"_n, {1, kTargetType, index, state.first, state.second});
  }
}

// ---- Requests

void s_total_login_get_reward(Caller& me, int Day) {
  const LoginDayRow* const row = LoginDayRow::kTable.Find(Day);
  const bool isDue = row && Day <= me.Get("TotalLoginDays"_n);
  if (Claim(me, "login", Day, isDue, row ? row->Reward : Rewards())) {
    me.Send("c_total_login_get_reward"_n, {Day});
  }
}

std::tm GameDate() {
  return host().time.Local(
      static_cast<std::int64_t>(PracticeServer::Now() - Const::DAILY_HOUR * 3600));
}

// Each month has a page of its own.
void TellSigns(Caller& me) {
  Ledger& ledger = me.State<Ledger>();
  const int month = GameDate().tm_year * 12 + GameDate().tm_mon;
  if (std::exchange(ledger.signMonth, month) != month) ledger.signDays.clear();
  me.Send("c_sign_info"_n, {ListIds(ledger.signDays), 0, 0, ledger.signDays.size()});
}

void s_sign(Caller& me) {
  const std::tm date = GameDate();
  std::set<int>& signedDays = me.State<Ledger>().signDays;
  const std::vector<SignMonth::Day>& days = SignMonth::kTable.At(date.tm_mon + 1).days;
  const std::size_t number = signedDays.size() + 1;
  if (number > days.size()) return me.Refuse();
  const Reward reward = days[number - 1].For(static_cast<int>(me.Get("VipLevel"_n)));
  if (!Claim(me, "sign", PracticeServer::Today(), true, {reward})) return;
  signedDays.insert(date.tm_mday);
  me.Send("c_sign"_n, {date.tm_mday, number, 0});
}

void s_achieve_getreward(Caller& me, int Id) {
  const AchieveRow* const row = AchieveRow::kTable.Find(Id);
  const bool isDue = row && MeasureOf(me, row->CurValue) >= row->ToValue;
  if (!Claim(me, "achievement", Id, isDue, row ? row->Reward : Rewards())) return;
  TellGoals(me);
  me.Send("c_achieve_getreward"_n, {Id, 1});
}

void s_seven_act_achieve_get_reward(Caller& me, int Id) {
  const Goals goals = SevenDaysOf(me);
  const auto found = goals.find(Id);
  const bool isDue = found != goals.end() && found->second.first == kOfSevenDays.ready;
  if (!Claim(me, "seven days", Id, isDue, isDue ? FindSevenGoal(Id)->Reward : Rewards())) return;
  me.Send("c_seven_act_achieve_get_reward"_n, {Id});
}

void s_seven_act_exchange(Caller& me, int Id) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return me.Refuse();
  const SevenEdition& edition = SevenEdition::kTable.At(event->ID);
  if (Id < 1 || std::cmp_greater(Id, edition.Prizes().size())) return me.Refuse();
  const SevenPrize& prize = edition.Prizes()[Id - 1];
  int points = 0;
  for (const auto& [id, goal] : edition.Goals()) {
    if (Taken(me, "seven days").contains(id)) points += goal.Point;
  }
  if (Claim(me, "prize", Id, points >= prize.Point, prize.Reward)) {
    me.Send("c_seven_act_exchange"_n, {Id});
  }
}

// To all accounts together.
int SoldOf(Caller& me, const SevenOffer& offer) {
  return static_cast<int>(std::ranges::count_if(me.server.Accounts(), [&](auto& entry) {
    return Taken(entry.second, "offer").contains(offer.id);
  }));
}

void TellOffers(Caller& me) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  if (!event) return;
  const SevenEdition& edition = SevenEdition::kTable.At(event->ID);
  Table bought, sold;
  for (int day = 1; day <= SevenEdition::kDays; ++day) {
    for (int number = 1; const SevenOffer* const offer = edition.OfferOf(day, number); ++number) {
      sold.Push(Table{{"Id", offer->id}, {"Count", SoldOf(me, *offer)}});
      if (Taken(me, "offer").contains(offer->id)) {
        bought.Push(Table{{"Day", day}, {"Number", number}});
      }
    }
  }
  me.Send("c_seven_act_buy_info"_n, {bought});
  me.Send("c_seven_act_buy_limit_buy_count_info"_n, {sold});
}

// One of each, on its day.
void s_seven_act_buy(Caller& me, int Day, int Number) {
  const ActivityRow* const event = RunningActivity(me, Schedule::kSevenDays);
  const SevenOffer* const offer = event && Day == SevenDayToday(me)
                                      ? SevenEdition::kTable.At(event->ID).OfferOf(Day, Number)
                                      : nullptr;
  if (!offer || Taken(me, "offer").contains(offer->id) || me.Get("VipLevel"_n) < offer->VipLimit) {
    return me.Refuse();
  }
  if (SoldOf(me, *offer) >= offer->LimitCount) return me.Refuse(kSoldOut);
  if (!me.Pay(ItemRow::kDiamonds, offer->Cost)) return;
  Claim(me, "offer", offer->id, true, {offer->Item});
  me.Send("c_seven_act_limit_buy_count"_n, {offer->id, SoldOf(me, *offer)});
  me.Send("c_seven_act_buy"_n, {Day, Number});
}

void s_seven_act_get_all_limit_buy_count(Caller& me) { TellOffers(me); }

void s_TargetReward_getreward(Caller& me, int TypeId, int Index) {
  const Goals goals = TargetStates(me);
  const auto found = goals.find(Index);
  const bool isDue = found != goals.end() && found->second.first == kUsual.ready;
  const Rewards rewards = isDue ? TargetsOf(me)->targets[Index - 1].Rewards : Rewards();
  if (!Claim(me, "target", Index, isDue, rewards)) return;
  me.Send("c_TargetReward_getreward"_n, {TypeId, Index, 1});
  ShowRewards(me, rewards);
}

void s_festival_achieve_get_reward(Caller& me, int Index) {
  const GoalGroup* const group = FestivalOf(me);
  if (!group || Index < 1 || std::cmp_greater(Index, group->goals.size())) return me.Refuse();
  const ConditionGoal& goal = group->goals[Index - 1];
  const bool isDue = me.Get("TotalLoginDays"_n) >= goal.CompCount;
  if (!Claim(me, "festival", Index, isDue, goal.Rewards)) return;
  TellFestival(me);
  ShowRewards(me, goal.Rewards);
}

// ---- What happens

// A new role has its first day already. False if this one was counted.
bool CountLoginDay(Caller& me) {
  BeginTargets(me);  // this day counts for them
  const int today = PracticeServer::Today();
  const int last = std::exchange(me.State<Ledger>().loginDay, today);
  if (last != 0 && last < today) me.Add("TotalLoginDays"_n, 1);
  return last != today;
}

void TellAll(Caller& me) {
  Ledger& ledger = me.State<Ledger>();
  const bool isFirstToday = CountLoginDay(me);
  if (me.role["PushesSeen"_n] || !isFirstToday) me.Send("c_login_push"_n, {1});
  TellSchedule(me);
  const Value paid = me.Vip()["NeedGold"_n];
  me.Send("c_first_recharge"_n, {paid.Number() > 0 ? 1 : 0, 0});
  me.Send("c_vip_info"_n, {1, Table::List({paid.ToText()})});
  me.Send("c_total_login_info"_n, {ListIds(Taken(me, "login"))});
  TellSigns(me);

  GrantEarnedTitles(me);
  me.Send("c_achieve_open"_n, {ListOf(ledger.achievements = AchievementsOf(me))});
  me.Send("c_seven_act_achieve_info"_n, {ListOf(ledger.sevenDays = SevenDaysOf(me))});
  me.Send("c_seven_act_exchange_info"_n, {ListIds(Taken(me, "prize"))});
  TellOffers(me);
  Table statuses, counts;
  for (const auto& [index, state] : ledger.targets = TargetStates(me)) {
    statuses.Push(state.first);
    counts.Push(state.second);
  }
  me.Send("c_TargetReward_List"_n,
          {RunningActivity(me, Schedule::kTargets) ? 1 : 0, kTargetType, statuses, counts});
  TellFestival(me);
}

void CountWin(Caller& me, const StageWon& won) {
  ++me.State<Ledger>().clears[won.stage.type];
  TellGoals(me);
}

}  // namespace

const ActivityRow* RunningActivity(Caller& me, int sort) {
  const double now = PracticeServer::Now();
  for (const ActivityRow& row : ActivityRow::kTable) {
    const ActivityRow::Window window = row.At(now, me.server.OpenTime());
    if (row.Sort == sort && window.begin <= now && now <= window.end) return &row;
  }
  return nullptr;
}

Table ListIds(const std::set<int>& ids) {
  Table list;
  for (const int id : ids) list.Push(id);
  return list;
}

Table ListRewards(const Rewards& rewards) {
  Table list;
  for (const Reward& reward : rewards) {
    list.Push(Table{{"Id", reward.item.Int()}, {"Type", 1}, {"Amount", reward.Amount}});
  }
  return list;
}

std::set<int>& Taken(Caller& me, const std::string& what) { return me.State<Ledger>().taken[what]; }

bool Claim(Caller& me, const std::string& what, int id, bool isDue, const Rewards& rewards) {
  constexpr int kNotYet = 1303, kTaken = 1304;  // two of feedback_cfg
  if (!isDue || !Taken(me, what).insert(id).second) {
    me.Refuse(isDue ? kTaken : kNotYet);
    return false;
  }
  GiveWon(me, rewards);
  return true;
}

void GiveWon(Caller& me, const Rewards& rewards) {
  for (const Reward& reward : UpdateNumByVip(rewards, me.Get("VipLevel"_n))) {
    const bool isEnergy = table::has_value(Const().EnergyItemId, reward.item.Key());
    me.Give(reward.item.Int(),
            isEnergy ? std::floor(reward.Amount * EnergyRate(me) / 100) : reward.Amount);
  }
}

void ShowRewards(Caller& me, const Rewards& rewards) {
  Table list;
  for (const Reward& reward : UpdateNumByVip(rewards, me.Get("VipLevel"_n))) {
    list.Push(Table{{"ItemId", reward.item.Int()}, {"Count", reward.Amount}});
  }
  me.Send("c_item_showreward"_n, {list});
}

void PayWinner(Caller& me, const Rewards& rewards, bool isDouble) {
  Table found;
  for (const Reward& reward : rewards) {
    const double count = reward.Amount * (isDouble ? 2 : 1);
    me.Give(reward.item.Int(), count);
    found.Push(Table{{"ItemId", reward.item.Int()}, {"Count", count}});
  }
  me.Send("c_drop_stage"_n, {Table{{"StagePassDrop", found}}});
}

void AnswerRewards(PracticeServer& server) {
  ANSWER(s_total_login_get_reward);
  ANSWER(s_sign);
  ANSWER(s_achieve_getreward);
  ANSWER(s_seven_act_achieve_get_reward);
  ANSWER(s_seven_act_exchange);
  ANSWER(s_seven_act_buy);
  ANSWER(s_seven_act_get_all_limit_buy_count);
  ANSWER(s_TargetReward_getreward);
  ANSWER(s_festival_achieve_get_reward);
  server.OnLogin(TellAll);
  server.On(CountWin);
  server.On<DeedDone>([](Caller& me, const DeedDone& deed) {
    me.State<Ledger>().deeds[std::string(deed.what)] += deed.count;
    TellGoals(me);
  });
  server.On<LevelRose>([](Caller& me, const LevelRose&) { TellGoals(me); });
  server.On<QuestDone>([](Caller& me, const QuestDone&) { TellGoals(me); });
  server.On<CompanionGrew>([](Caller& me, const CompanionGrew&) { TellGoals(me); });
  server.On<GuildJoined>([](Caller& me, const GuildJoined&) { TellGoals(me); });
  server.On<DuelOver>([](Caller& me, const DuelOver&) { TellGoals(me); });
  server.On<DayBegan>([](Caller& me, const DayBegan&) {
    CountLoginDay(me);
    TellSigns(me);
    TellGoals(me);
  });
}
