// How far an account is in all that goals, targets and titles may ask for.

#include "sim/practice/measures.h"

#include <algorithm>

#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/stageBoost.h"
#include "core/tableTools.h"
#include "feature/activity/activityRows.h"
#include "feature/activity/dealRows.h"
#include "feature/guild/dungeonRow.h"
#include "feature/play/expeditionRows.h"
#include "feature/quest/questRow.h"
#include "feature/worn/gearRows.h"
#include "record/honorRow.h"
#include "record/objdata.h"
#include "record/sheetRows.h"
#include "record/storyRow.h"
#include "sim/practice/arena.h"
#include "sim/practice/bag.h"
#include "sim/practice/battlefield.h"
#include "sim/practice/growth/companions.h"
#include "sim/practice/growth/skills.h"
#include "sim/practice/guild/dungeon.h"
#include "sim/practice/ledger.h"
#include "sim/practice/pay/orders.h"
#include "sim/practice/play/expedition.h"
#include "sim/practice/play/realm.h"
#include "sim/practice/quests.h"
#include "sim/practice/stages.h"
#include "sim/practice/story.h"
#include "sim/practice/worn/relics.h"
#include "sim/practice/worn/weapons.h"
#include "sim/practiceServer.h"

namespace {

double CountCompanions(Account& me, Name attribute, double least) {
  double count = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    count += one[attribute].Number() >= least;
  }
  return count;
}

bool IsFashion(const ItemRow& item) { return item.Sort == "时装"_n; }

double CountFashions(Account& me, const Value& /*none*/) {
  const auto isFashion = [](const ItemStack& stack) {
    const ItemRow* const item = ItemRow::Find(stack.ItemId);
    return item && IsFashion(*item);
  };
  return static_cast<double>(std::ranges::count_if(StacksOf(me), isFashion));
}

double CountFashionsThereAre() {
  double count = 0;
  for (const ItemRow& item : ItemRow::kTable) count += IsFashion(item);
  return count;
}

double BestOfCompanions(Account& me, Name attribute) {
  double best = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    best = std::max(best, one[attribute].Number());
  }
  return best;
}

double Clears(Account& me, int type) {
  const std::map<int, int>& clears = me.State<Ledger>().clears;
  const auto found = clears.find(type);
  return found == clears.end() ? 0 : found->second;
}

double Deeds(Account& me, const Value& what) {
  const std::map<std::string, double>& deeds = me.State<Ledger>().deeds;
  const auto found = deeds.find(what.ToText());
  return found == deeds.end() ? 0 : found->second;
}

double BigTalents(Account& me, int companion) {
  double count = 0;
  for (const int id : TalentsOf(companion)) {
    const bool isBig = SkillCfg::kTable->GiftInfo.at(id).rating == SkillCfg::Gift::kBig;
    count += isBig && LevelIn(TalentsOf(me), id) > 0;
  }
  return count;
}

double LevelsOfTalents(Account& me, int companion) {
  double sum = 0;
  for (const int id : TalentsOf(companion)) sum += LevelIn(TalentsOf(me), id);
  return sum;
}

double CountTalented(Account& me, double (*measure)(Account& me, int companion),
                     const Value& least) {
  double count = 0;
  for (const auto& [place, one] : me.role["Mercenaries"_n]) {
    count += measure(me, one["Id"_n].Int()) >= least.Number();
  }
  return count;
}

// Also in a better grade than that.
double IsRanked(Account& me, int grade, int rank) {
  const ArenaPlace place = PlaceInArena(me);
  return place.rank >= 1 && std::pair(place.grade, place.rank) <= std::pair(grade, rank);
}

template <double BondRow::*Adds>
double HasBond(Account& me, const Value& /*none*/) {
  const auto hasJoined = [&me](int id) { return CompanionOf(me, id); };
  for (const BondRow& bond : BondRow::kTable) {
    if (bond.*Adds > 0 && hasJoined(bond.Object) && bond.Holds(hasJoined)) return 1;
  }
  return 0;
}

// How often it has done something.
double CountOf(Account& me, const Value& what) {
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
double WinsInRealm(Account& me, const Value& key) {
  constexpr int kHardest = 999;
  return CountRealmWins(me, Role, key.Int(), IsOver ? kHardest : key.Int());
}

template <class Row>
double CountGear(Account& me, const Closure<bool(const Row& row, const ItemStack& stack)>& fits) {
  return static_cast<double>(std::ranges::count_if(StacksOf(me), [&](const ItemStack& stack) {
    const Row* const row = Row::kTable.Find(stack.ItemId);
    return row && fits(*row, stack);
  }));
}

// Of those whose relics are all worn.
double CountGalaxies(Account& me) {
  double count = 0;
  for (const GalaxyRow& galaxy : GalaxyRow::kTable) {
    const auto isWorn = [](const GeneContext::Piece& place) { return place.Quality > 0; };
    count += std::ranges::all_of(GenesOf(me, galaxy.id).worn, isWorn);
  }
  return count;
}

// By the word of a rule; the value is the rule's own argument, or what its measure is told.
struct Measured {
  std::string_view word;
  double (*of)(Account& me, const Value& value);
};
constexpr Measured kMeasured[] = {
    {"GetFighting", [](Account& me, const Value&) { return me.Get("Fighting"_n); }},
    {"GetLoginDay", [](Account& me, const Value&) { return me.Get("TotalLoginDays"_n); }},
    {"GetContinueLogins",
     [](Account& me, const Value&) {
       const Ledger& ledger = me.State<Ledger>();
       return 1.0 * ledger.DaysInARow(ledger.LastLogin());
     }},
    {"GetMaxContinueLogins",
     [](Account& me, const Value&) { return 1.0 * me.State<Ledger>().MostDaysInARow(); }},
    {"GetLastLoginOver1MonthTimes",
     [](Account& me, const Value&) {
       return static_cast<double>(me.State<Ledger>().returns.size());
     }},
    {"GetLoopTaskRoundCount", [](Account& me, const Value&) { return Deeds(me, "环任务"); }},
    {"GetMercenaryNum", [](Account& me, const Value&) { return CountCompanions(me, "Id"_n, 1); }},
    {"GetMercenaryFightNum",
     [](Account& me, const Value&) { return CountCompanions(me, "FightPos"_n, 1); }},
    {"GetMercenaryOverLevelNum",
     [](Account& me, const Value& level) {
       return CountCompanions(me, "MLevel"_n, level.Number());
     }},
    {"GetMercenaryOverRankLvNum",
     [](Account& me, const Value& rank) { return CountCompanions(me, "RankLv"_n, rank.Number()); }},
    {"GetMercenaryById",
     [](Account& me, const Value& id) { return CompanionOf(me, id) ? 1.0 : 0.0; }},
    {"GetStar",
     [](Account& me, const Value& id) { return CompanionOf(me, id)["Star"_n].Number(); }},
    {"GetMercenaryOverBigGiftNum",
     [](Account& me, const Value& count) { return CountTalented(me, BigTalents, count); }},
    {"GetCount", CountOf},
    {"GetAllFashionCount", CountFashions},
    {"GetAdmissions", [](Account& me, const Value&) { return Deeds(me, "十连抽"); }},
    {"GetFavour", [](Account& me, const Value&) { return Deeds(me, "收到点赞"); }},
    {"GetFriendFavourNum", [](Account& me, const Value&) { return Deeds(me, "好友点赞"); }},
    {"GetMercenaryWeaponMaxEnhance",
     [](Account& me, const Value&) { return BestOfCompanions(me, "WeaponAdvancedLv"_n); }},
    {"GetMercenaryRuneNum",
     [](Account& me, const Value& what) {
       const RuneCounts counts = CountRunes(me);
       return what == "套装" ? counts.mostOfSuit : counts.all;
     }},
    {"GetRuneMaxEhance", [](Account& me, const Value&) { return CountRunes(me).bestLevel; }},
    {"IsInsertRuneNum", [](Account& me, const Value&) { return CountRunes(me).all; }},
    {"IsInsertRuneNumBySingleMercenary",
     [](Account& me, const Value&) { return CountRunes(me).mostInOne; }},
    {"IsInsertRuneNumBySortId", [](Account& me, const Value&) { return CountRunes(me).essences; }},
    {"ChpaterScore", [](Account& me, const Value& line) { return StarsOf(me, line.AsName()); }},
    {"GetHistoryTotalStar", [](Account& me, const Value&) { return 1.0 * StarsInExpedition(me); }},
    {"ExpeditionGetLevelInfo",
     [](Account& me, const Value& level) {
       return HasPassedInExpedition(me, level.Int()) ? 1.0 : 0.0;
     }},
    {"GetPassStage",
     [](Account& me, const Value& type) {  // of the arena each fight
       const double lost = type == +STAGE_ARENA_TYPE ? Deeds(me, "竞技场落败") : 0;
       return Clears(me, type.Int()) + lost;
     }},
    {"GetStagePassCountList",
     [](Account& me, const Value& type) { return Clears(me, type.Int()); }},
    {"IsGalaxyAllGeneWearAndGalaxyEnhanceLv",
     [](Account& me, const Value& galaxy) {
       const auto isEmpty = [](const GeneContext::Piece& place) { return place.Quality == 0; };
       return std::ranges::any_of(GenesOf(me, galaxy.Int()).worn, isEmpty) ? 0.0 : 1.0;
     }},
    {"GetGalaxyEnhanceLv",
     [](Account& me, const Value& galaxy) { return GalaxyLevel(me, galaxy.Int()) - 1.0; }},
    {"GetWeaponEnhance", [](Account& me, const Value&) { return Deeds(me, "武器升级"); }},
    {"GetComsumeGold", [](Account& me, const Value&) { return Deeds(me, kDiamondsSpent); }},
    {"GetRechargeMoney", [](Account& me, const Value&) { return YuanPaid(me); }},
    {"GetGrowValue",  // in diamonds, as VIP levels count it
     [](Account& me, const Value&) { return YuanPaid(me) * PayGoods::kGoldPerYuan; }},
    {"GetRechargeGold", [](Account& me, const Value&) { return GoldBought(me); }},
    {"GetRechargeDays", [](Account& me, const Value&) { return 1.0 * DaysPaidOn(me); }},
    {"GetSinglePay",
     [](Account& me, const Value& yuan) { return 1.0 * TimesPaid(me, yuan.Number()); }},
    {"GetDivine", [](Account& me, const Value&) { return Deeds(me, "圣物神赐"); }},
    {"GetMercenartMissionTime", [](Account& me, const Value&) { return Deeds(me, "赏金猎人"); }},
    {"GetMercenaryMaxAn",
     [](Account& me, const Value&) { return BestOfCompanions(me, "An"_n); }},  // in tenths
    {"GetMercenaryAttrRefine", [](Account& me, const Value&) { return Deeds(me, "佣兵洗练"); }},
    {"GetMercenaryOverAnNum",
     [](Account& me, const Value& rating) {  // kept in tenths
       return CountCompanions(me, "An"_n, rating.Number() * 10);
     }},
    {"GetWeaponOverLevelNum",
     [](Account& me, const Value& level) {
       return CountCompanions(me, "WeaponEnhanceLv"_n, level.Number());
     }},
    {"GetGalaxyNum", [](Account& me, const Value&) { return CountGalaxies(me); }},
    {"GetGeneOverLevelNum",
     [](Account& me, const Value& level) {  // players see 1 as +0
       return CountGear<GeneRow>(
           me, [&](const GeneRow&, const ItemStack& one) { return one.Level > level.Int(); });
     }},
    {"GetBodyOverLevelNum",
     [](Account& me, const Value& asked) {  // a type, and the level
       return CountGear<BodyRow>(me, [&](const BodyRow& body, const ItemStack& one) {
         return body.ShenTiType == asked[1].Int() && one.Level >= asked[2].Int();
       });
     }},
    {"GetMercenaryAddAttr", [](Account& me, const Value&) { return CountOf(me, "潜力提升"); }},
    {"GetMercenaryAddAttrCount", [](Account& me, const Value&) { return CountOf(me, "潜力提升"); }},
    {"GetStageActionTime",
     [](Account& me, const Value&) {
       double sum = 0;
       for (int type = STAGE_TRIAL_TYPE; type <= STAGE_GUILD_SUBLINE_TYPE; ++type) {
         sum += Clears(me, type);
       }
       return sum;
     }},
    {"GetBattleFieldFightCount", [](Account& me, const Value&) { return 1.0 * DuelsFought(me); }},
    {"GetBattleFieldFightWin", [](Account& me, const Value&) { return 1.0 * DuelsWon(me); }},
    {"GetGuildUid", [](Account& me, const Value&) { return me.Get("GuildUid"_n) > 0 ? 1.0 : 0.0; }},
    {"GetUserRank",
     [](Account& me, const Value& least) {
       const int rank = PlaceInArena(me).rank;
       return rank >= 1 && rank <= least.Int() ? 1.0 : 0.0;
     }},
    {"CheckMercenarySkillFetter", HasBond<&BondRow::UniqueSkillDamage>},
    {"CheckMercenaryAttrFetter", HasBond<&BondRow::Health>},
    {"CurValue", CountOf},
    {"FinishDramaGroup",
     [](Account& me, const Value& id) { return HasSeenChapter(me, id.Int()) ? 1.0 : 0.0; }},
    {"IsFinishChapter",
     [](Account& me, const Value& id) {
       const ChapterRow* const chapter = ChapterRow::kTable.Find(id);
       const auto starsOf = [&me](int stage) { return BestOf(me, stage); };
       return chapter && chapter->ProgressWith(starsOf).isWon ? 1.0 : 0.0;
     }},
    {"GetHistoryHierarchy", [](Account& me, const Value&) { return 1.0 * BestKey(me); }},
    {"GetPassSecretStageTotal", WinsInRealm<kAnyRole, true>},
    {"GetPassSecretStageByHierarchy", WinsInRealm<kAnyRole, false>},
    {"GetPassSecretStageOverHierarchy", WinsInRealm<kAnyRole, true>},
    {"GetPassSecretStageAsOwnerByHierarchy", WinsInRealm<kLeader, false>},
    {"GetPassSecretStageAsUnOwnerByHierarchy", WinsInRealm<kMember, false>},
    {"GetPassSecretStageAsOwnerOverHierarchy", WinsInRealm<kLeader, true>},
    {"GetPassSecretStageAsUnOwnerOverHierarchy", WinsInRealm<kMember, true>},
    {"IsFinishChapterStage",
     [](Account& me, const Value& id) { return StageStars(me).contains(id.Int()) ? 1.0 : 0.0; }},
};

// Words that MeasureOf knows by more than a value.
constexpr std::string_view kMeasuredByRule[] = {"GetMercenaryMinLevel",
                                                "IsHasGiftLevelByMercenaryNum", "GetSublineLevel"};

bool IsMeasured(std::string_view word) {
  return std::ranges::count(kMeasuredByRule, word) ||
         std::ranges::count(kMeasured, word, &Measured::word);
}

// What the game doesn't have yet. Goals and titles that ask for it are not listed.
constexpr std::string_view kLacking[] = {"GetGiftResetCount"};

bool IsKnownMeasure(std::string_view word) {
  return IsMeasured(word) || std::ranges::count(kLacking, word) ||
         table::has_value(CONST()["ATT_ID2NAME"_n], word);
}

// Those that CountOf works out, and all that is raised.
bool IsCounted(std::string_view deed) {
  constexpr std::string_view kWorkedOut[] = {"主线任务", "LotteryTen", "潜力提升"};
  return std::ranges::count(kWorkedOut, deed) || IsDeed(deed);
}

// What a measure counts although nothing raises it; empty if that is all right.
std::string_view UncountedDeed(const Value& measure) {
  const bool isCount = measure[1] == "GetCount"_n || measure[1] == "CurValue"_n;
  const std::string_view deed = isCount ? measure[3].Text() : "";
  return IsCounted(deed) ? "" : deed;
}
// Measures that all tables list, whether they use them or not.
constexpr std::string_view kLackingDeeds[] = {"钻石抽奖", "MagicRefine"};

bool HasStages(int type) {
  for (const StageRow& row : StageRow::kTable) {
    if (row.type == type) return true;
  }
  return false;
}

// All that names a measure by its number in the table's list. Of another word its author would
// wonder where his goal is.
void CheckGoals(const Value& part, const Value& measures, KeyPath& keys,
                const Setting::Complain& complain) {
  for (const auto& [key, value] : part) {
    keys.push_back(key);
    if (key == "CurValue"_n || key == "Fuc"_n || key == "Test"_n) {
      const Value& measure = measures[value.IsTable() ? value[1] : value];
      const Value& named = measure["Word"_n] ? measure["Word"_n] : measure[1];
      const std::string_view word = (measure.IsTable() ? named : measure).Text();
      if (measure && !IsKnownMeasure(word)) complain(keys, "nobody measures " + std::string(word));
      const std::string_view deed = UncountedDeed(measure);
      if (std::ranges::count(kLackingDeeds, deed)) {
        complain(keys, "nobody counts " + std::string(deed));
      }
      if (word == "GetStagePassCountList" && !HasStages(value[2].Int())) {
        complain(keys, "no stage is of type " + value[2].ToText());
      }
    } else if (value.IsTable()) {
      CheckGoals(value, measures, keys, complain);
    }
    keys.pop_back();
  }
}

void CheckRules(const Table& file, const Setting::Complain& complain) {
  if (!setting().IsChecking()) return;
  for (const auto& [id, measure] : file["API"_n]) {
    const std::string_view deed = UncountedDeed(measure);
    if (deed.empty() || std::ranges::count(kLackingDeeds, deed)) continue;
    complain({"API"_n, id}, "nobody counts " + std::string(deed));
  }
  KeyPath keys;
  CheckGoals(file, file["API"_n], keys, complain);
}

void CheckFestivals(const Table& file, const Setting::Complain& complain) {
  for (const auto& [festival, goals] : file["ACHIEVE_CFG"_n]) {
    for (const auto& [place, goal] : goals) {
      if (goal["Cond"_n]["APIType"_n] == "累计登录"_n) continue;
      complain({"ACHIEVE_CFG"_n, festival, place}, "a festival counts days only: 累计登录");
    }
  }
}

void CheckDeals(const Table& file, const Setting::Complain& complain) {
  const auto check = [&](const KeyPath& keys, const Value& row) {
    const std::string_view word = row["Counts"_n].Text(), deed = row["Detail"_n].Text();
    if (word == "GetCount" && !IsCounted(deed)) {
      return complain(keys, "nobody counts " + std::string(deed));
    }
    if (word.empty() || word == Deal::kPoints || IsKnownMeasure(word)) return;
    complain(keys, "nobody measures " + std::string(word));
  };
  for (const auto& [key, row] : file) {
    check({key}, row);
    for (const auto& [place, deal] : row["Deals"_n]) check({key, "Deals"_n, place}, deal);
  }
}

int LengthOfMainChain() {
  int length = 0;
  for (const QuestRow& quest : QuestRow::kTable) length += quest.TaskType == TASK_TYPE_MAIN;
  return length;
}

}  // namespace

void CheckMeasures() {
  for (const char* const table :
       {"setting/achieve_cfg", "setting/honor_cfg", "setting/activity_target_cfg",
        "setting/activity_target_cfg2", "setting/activity/seven_day_act_cfg"}) {
    setting().AddCheck(table, CheckRules);
  }
  setting().AddCheck("setting/activity/act_festival_cfg", CheckFestivals);
  setting().AddCheck("setting/activity/deal_cfg", CheckDeals);
  setting().AddCheck("setting/activity/condition_cfg", CheckDeals);
}

double MeasureOf(Account& me, Name word, const Value& value) {
  const auto* const found = std::ranges::find(kMeasured, word.Text(), &Measured::word);
  return found == std::end(kMeasured) ? me.Get(word) : found->of(me, value);
}

double MeasureOf(Account& me, const ServerRule& rule) {
  if (!rule.IsWhole()) return 0;
  const MeasureRow& measure = rule.Measure();
  const std::vector<Value>& own = rule.arguments;
  if (measure.word == "GetMercenaryMinLevel"_n && own.size() == 2) {  // so many of that level
    return CountCompanions(me, measure.detail.AsName(), own[1].Number()) >= own[0].Number();
  }
  if (measure.word == "IsHasGiftLevelByMercenaryNum"_n) {
    return CountTalented(me, LevelsOfTalents, own[1]) >= own[0].Number();
  }
  if (measure.word == "IsInsertRuneNumBySortId"_n && own[2] == 1) return CountRunes(me).mutated;
  if (measure.word == "GetSublineLevel"_n) return BestInDungeon(me, own[0].Int()) >= own[1].Int();
  if (measure.word == "GetUserRank"_n && own.size() == 2) {
    return IsRanked(me, own[0].Int(), own[1].Int());
  }
  const bool isTold = !measure.detail.IsNothing() || own.empty();
  return MeasureOf(me, measure.word, isTold ? measure.detail : own[0]);
}

bool IsWithinReach(Account& me, const ServerRule& rule, double need) {
  if (!rule.IsWhole()) return false;
  const MeasureRow& measure = rule.Measure();
  const Name word = measure.word;
  if (word == "ChpaterScore"_n) return MostStarsOf(me, rule.arguments[0].AsName()) >= need;
  if (word == "FinishDramaGroup"_n) return StoryGroup::OfChapter(rule.arguments[0].Int());
  if (word == "IsFinishChapter"_n) return ChapterRow::kTable.Find(rule.arguments[0]);
  if (word == "IsFinishChapterStage"_n) return StageRow::kTable.Find(rule.arguments[0]);
  if (word == "GetPassStage"_n) return HasStages(measure.detail.Int());
  if (word == "GetSublineLevel"_n) return GuildDungeonRow::kTable.Find(rule.arguments[0]);
  if (word == "Level"_n) return static_cast<bool>(objdata::GetLevelCfg(need));
  if (word == "GetAllFashionCount"_n) return CountFashionsThereAre() >= need;
  if (word == "ExpeditionGetLevelInfo"_n) return ExpeditionRow::kTable.Find(rule.arguments[0]);
  if (word.Text().starts_with("GetPassSecretStage") && !rule.arguments.empty()) {
    return SecretKeyRow::kTable.Find(rule.arguments[0]);
  }
  if (measure.detail == "主线任务") return need <= LengthOfMainChain();
  if (word == "CurValue"_n) return !measure.detail.IsNothing();
  // They cross the story's cut-scenes, which are seen once.
  if (measure.detail == "C弹幕数") return CountOf(me, measure.detail) >= need || !HasSeenStory(me);
  return IsMeasured(word.Text()) || me.role[word];
}
