#include "feature/growth/companionBadges.h"

#include <algorithm>

#include "combat/battle/stage/stageRecords.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/fashions.h"
#include "feature/growth/introductions.h"
#include "feature/growth/stepView.h"
#include "feature/item/compoundRow.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "record/sheetRows.h"
#include "record/userMgr.h"

namespace {

bool IsHeld(const Id<ItemRow>& item) { return bag().GetItemAmountByItemId(item.Int()) > 0; }

template <class Fits>
int Count(const Fits& fits) {
  return static_cast<int>(std::ranges::count_if(
      UserMgr().Hero()->Roster(), [&](const auto& entry) { return fits(*entry.second); }));
}

// Whether there is a next rank, and one or all of its pieces are as asked.
template <class Fits>
bool LacksOne(const clsMercenaryData& companion, const Fits& fits) {
  const CompanionRankRow* const next = CompanionRankRow::After(companion.GetRankLv());
  return next && std::ranges::any_of(next->Items, [&](const Id<ItemRow>& item) {
           return !IsWorn(companion.GetItems(), item.Int()) && fits(item);
         });
}

// Pieces and books are for whoever fights.
bool CanWear(const clsMercenaryData& companion) {
  return Fights(companion) && LacksOne(companion, IsHeld);
}

// Somebody who fights wears it soon.
bool IsNeeded(const Id<ItemRow>& item) {
  return Count([&](const clsMercenaryData& companion) {
           return Fights(companion) &&
                  LacksOne(companion, [&](const Id<ItemRow>& piece) { return piece == item; });
         }) > 0;
}

bool CanRise(const clsMercenaryData& companion) {
  const CompanionRankRow* const next = CompanionRankRow::After(companion.GetRankLv());
  return next && next->Barrier(companion.GetMLevel()).empty() &&
         !LacksOne(companion, [](const auto&) { return true; });
}

bool CanLearn(const clsMercenaryData& companion) {
  return Fights(companion) && companion.GetMLevel() < UserMgr().Hero()->GetLevel() &&
         !bag().GetItemBySort("佣兵升级"_n).empty();
}

bool CanGetStar(const clsMercenaryData& companion) {
  return CanRaise(CompanionStarRow::After(companion.GetId(), companion.GetStar()));
}

}  // namespace

bool Fights(const clsMercenaryData& companion) { return companion.GetFight() == 1; }

bool CanJoin(int companion) {
  if (UserMgr().Hero()->FindMercenary(companion)) return false;
  const IntroductionRow* const introduction = introductions().Of(companion);
  if (introduction && introductions().StateOf(*introduction).state == Goal::kReady) return true;
  return CanRaise({.price = CompoundRow::kTable.At(CardOf(companion)).Materials});
}

bool CanMakePiece(const Id<ItemRow>& item) {
  const CompoundRow* const recipe = CompoundRow::kTable.Find(item.Key());
  return recipe && !IsHeld(item) && CanRaise({.price = recipe->Materials}) &&
         !IsNeeded(recipe->Materials.front().item);
}

void AnswerForCompanions(int badge, bool (*holds)(const clsMercenaryData&)) {
  RedDotMgr().Answer(badge, [holds] { return UserMgr().Hero() && Count(holds) > 0; });
  RedDotMgr().AnswerOne(badge, [holds](const Args& who) {
    const Ref<clsMercenaryData> companion = UserMgr().Hero()->FindMercenary(who[0]);
    return companion && holds(*companion);
  });
}

int WhoMayRise() {
  int first = 0;
  std::ptrdiff_t fewest = CompanionRankRow::kPieces + 1;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    const CompanionRankRow* const next = CompanionRankRow::After(companion->GetRankLv());
    if (!Fights(*companion) || !next || !next->Barrier(companion->GetMLevel()).empty()) continue;
    const auto lacking = std::ranges::count_if(next->Items, [&](const Id<ItemRow>& item) {
      return !IsWorn(companion->GetItems(), item.Int()) && !IsHeld(item);
    });
    if (lacking >= fewest) continue;
    fewest = lacking;
    first = companion->GetId();
  }
  return first;
}

void AnswerCompanionBadges() {
  constexpr int kStrangers = 2;
  AnswerForCompanions(1, CanWear);
  AnswerForCompanions(15, CanLearn);
  AnswerForCompanions(17, CanRise);
  AnswerForCompanions(31, CanGetStar);
  AnswerForCompanions(19, CanMakeFashion);
  AnswerForCompanions(5, HasNewFashion);
  AnswerForCompanions(29, [](const clsMercenaryData& companion) {
    return Fights(companion) && LacksOne(companion, CanMakePiece);
  });
  RedDotMgr().AnswerOne(kStrangers, [](const Args& who) { return CanJoin(who[0].Int()); });
  RedDotMgr().Answer(kStrangers, [] {
    int count = 0;
    for (const MercenarySheetRow& row : MercenarySheetRow::kTable) count += CanJoin(row.id);
    return count;
  });
}

int CountWhoCanSweep() {
  const auto isSwept = [](const Id<ItemRow>& item) {
    return !IsHeld(item) && std::ranges::any_of(item->Shed, [](const std::string& source) {
      constexpr std::string_view kStage = "关卡|";
      return source.starts_with(kStage) &&
             StageRecords().CanSweep(text::ToNumber(source.substr(kStage.size())).Int());
    });
  };
  return Count([&](const clsMercenaryData& companion) {
    return Fights(companion) && LacksOne(companion, isSwept);
  });
}
