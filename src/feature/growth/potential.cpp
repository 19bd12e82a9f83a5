#include "feature/growth/potential.h"

#include <algorithm>

#include "base/client.h"
#include "core/text.h"
#include "feature/growth/companionBadges.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/potentialRows.h"
#include "feature/growth/stepView.h"
#include "host/gui/buttons.h"
#include "record/item/bag.h"
#include "record/mercenaryData.h"
#include "record/userMgr.h"
#include "screen/view/services.h"
#include "screen/widget/compBaseUI.h"

namespace {

std::string InPoints(int rating) { return text::Format("%.1f", {rating / 10.0}); }

Ratings RatingsIn(const clsMercenaryData& companion) {
  Ratings ratings{};
  std::ranges::transform(RatingsOf(companion.GetId()), ratings.begin(), [&](const RatingRow& row) {
    return std::max(companion.GetByName(row.now).Int(), kLeastRating);
  });
  return ratings;
}

// ---- Badges

// One washing is a gamble, and ten of them bring something.
bool CanWash(const clsMercenaryData& companion) {
  constexpr int kTimes = 10;
  GrowthStep step = ToWash(RatingsIn(companion), companion.GetStar());
  for (Reward& part : step.price) part.Amount *= kTimes;
  return Fights(companion) && CanRaise(step);
}

bool CanGetMagicPower(const clsMercenaryData& companion) {
  return Fights(companion) && CanRaise(ToMagicPower(static_cast<int>(companion.GetMagicPower())));
}

// ---- Its god strength

void ShowMagicPower(clsCompBaseUI& frame, const clsMercenaryData& companion) {
  const int power = static_cast<int>(companion.GetMagicPower());
  const GrowthStep next = ToMagicPower(power);
  const auto describe = [](int level) {
    return text::Format("担任队长时，带着%d点能量进入战斗", {EnergyOf(level)});
  };
  frame.FillTexts(Table{{"Name", NameOfCompanion(companion.GetId())},
                        {"Power", power},
                        {"Now", power ? describe(power) : "神力尚未唤醒"},
                        {"Next", next.price.empty() ? "" : "下一级：" + describe(power + 1)}});
  ShowStep(
      frame, next,
      Asks(power ? "s_mercenary_magic_up"_n : "s_mercenary_magic_open"_n, {companion.GetId()}));
}

}  // namespace

void ShowPotential(clsCompBaseUI& page, clsMercenaryData& companion) {
  const int id = companion.GetId();
  const Ratings ratings = RatingsIn(companion);
  Table rows;
  bool isWashed = false;
  for (int place = 0; const RatingRow& row : RatingsOf(id)) {
    const int now = ratings[place], before = companion.GetByName(row.before).Int();
    rows.Push(Table{{"Text", row.text},
                    {"Now", InPoints(now)},
                    {"Gain", DescribeGains(GainsOfRating(id, place++, now))},
                    {"Before", before ? "上次 " + InPoints(before) : ""}});
    isWashed |= before > 0;
  }
  page.FillList("List"_n, "companion/rating", rows);
  page.FillTexts(Table{{"Name", NameOfCompanion(id)},
                       {"Average", InPoints(std::max<int>(companion.GetAn(), kLeastRating))},
                       {"Most", InPoints(MostRating(companion.GetStar()))}});
  ShowStep(page, ToWash(ratings, companion.GetStar()),
           OncePerDoubleTap(page, Asks("s_mercenary_refine"_n, {id})));
  OfferStep(page, "RevertBtn"_n, {.barrier = isWashed ? "" : "洗练之后才能还原"},
            OncePerDoubleTap(page, Asks("s_mercenary_revert"_n, {id})));

  page.Show("PowerBtn"_n, Client::Current().Get<FuncOpenService>().IsFuncOpen("神力"));
  page.OnClick("PowerBtn"_n, [&page, id] {
    const Ref<clsMercenaryData> chosen = UserMgr().Hero()->FindMercenary(id);
    if (chosen) ShowMagicPower(page.SetPart("Frame"_n, "companion/godStrength"), *chosen);
  });
  if (const auto frame = page.Part("Frame"_n)) ShowMagicPower(*frame, companion);
}

void AnswerPotentialBadges() {
  constexpr int kPotential = 4, kGodStrength = 33;
  AnswerForCompanions(kPotential, CanWash);
  AnswerForCompanions(kGodStrength, CanGetMagicPower);
}
