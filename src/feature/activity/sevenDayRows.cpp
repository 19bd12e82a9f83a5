#include "feature/activity/sevenDayRows.h"

#include <utility>

#include "base/row/neededRows.h"
#include "base/row/rowReader.h"
#include "feature/item/itemFrames.h"
#include "screen/render/effectRow.h"
#include "screen/widget/resRows.h"

namespace {

constexpr const char* kFile = "setting/activity/seven_day_act_cfg";

// The goals of an edition, written by day and category.
struct SevenGoals {
  static const RowTable<SevenGoals> kTable;
  void Read(RowReader& in) {
    std::vector<NameMap<std::map<int, SevenGoal>>> days;
    in.Convert(in.Here(), days);
    for (std::size_t i = 0; i < days.size(); ++i) {
      for (auto& [category, goals] : days[i]) {
        for (auto& [id, goal] : goals) {
          if (byId.contains(id)) in.Complain("two goals have the number " + std::to_string(id));
          goal.id = id;
          goal.Day = static_cast<int>(i) + 1;
          goal.TypeDesc = category.Str();
          byId[id] = std::move(goal);
        }
      }
      const auto* const daily = days[i].Find(SevenGoal::kDaily);
      if (!daily || daily->size() != 1) in.Complain("a day has one goal of the day");
    }
  }

  std::map<int, SevenGoal> byId;
};

struct SevenOffers {
  static const RowTable<SevenOffers> kTable;
  void Read(RowReader& in) { in.Convert(in.Here(), days); }

  std::vector<std::vector<SevenOffer>> days;
};

struct SevenPrizes {
  static const RowTable<SevenPrizes> kTable;
  void Read(RowReader& in) { in.Convert(in.Here(), prizes); }

  std::vector<SevenPrize> prizes;
};

const RowTable<SevenGoals> SevenGoals::kTable(kFile, "ACHIEVE_INFO");
const RowTable<SevenOffers> SevenOffers::kTable(kFile, "BUY_INFO");
const RowTable<SevenPrizes> SevenPrizes::kTable(kFile, "POINT_INFO");

}  // namespace

const RowTable<SevenEdition> SevenEdition::kTable(kFile, "ACTIVITY_INFO");
const Measures SevenGoal::kMeasures(kFile, "API");
const RowTable<LoginDayRow> LoginDayRow::kTable(kFile, "TOTAL_LOGIN_INFO");
const NeededRows kNeededLoginDays{&LoginDayRow::kTable};

void SevenGoal::Read(RowReader& in) {
  REQUIRED_FIELDS(in, ConditionDesc, Point, Reward, Fuc);
  FIELDS(in, TotalProgress, CurStr, Shed, TargetType, ImportNum);
  in.CheckLater("Shed", [Shed = Shed] { return CheckSource(Shed); });
}

void SevenOffer::Read(RowReader& in) {
  REQUIRED_FIELDS(in, id, Item, Cost, Price, LimitCount);
  FIELDS(in, DiscountNum, VipLimit);
}

void SevenPrize::Read(RowReader& in) { REQUIRED_FIELDS(in, Point, Reward); }

void SevenEdition::Read(RowReader& in) {
  in.Required("ID", id);
  if (in.Key() != id) in.Complain("ID", "not the number of its row");
  REQUIRED_FIELDS(in, AchieveName, AchieveID, BuyID, PointID);
  FIELDS(in, MailID, FlashId, BtnStrIcon, LogoIcon, LogoPos, StrIcon, RewardStr);
  in.CheckAs<Id<SevenGoals>>({"AchieveID"});
  in.CheckAs<Id<SevenOffers>>({"BuyID"});
  in.CheckAs<Id<SevenPrizes>>({"PointID"});
  in.CheckAs<Id<EffectRow>>({"FlashId"});
  in.CheckAs<Id<PictureRow>>({"BtnStrIcon"});
}

void LoginDayRow::Read(RowReader& in) {
  REQUIRED_FIELDS(in, Reward);
  FIELDS(in, Str, IsHideStr, Propaganda, PropagandaFlash1);
  in.CheckAs<Id<PictureRow>>({"Propaganda"});
}

const std::map<int, SevenGoal>& SevenEdition::Goals() const {
  return SevenGoals::kTable.At(AchieveID).byId;
}

const SevenOffer* SevenEdition::OfferOf(int Day, int Number) const {
  const auto& days = SevenOffers::kTable.At(BuyID).days;
  if (Day < 1 || std::cmp_greater(Day, days.size())) return nullptr;
  const std::vector<SevenOffer>& offers = days[Day - 1];
  return Number < 1 || std::cmp_greater(Number, offers.size()) ? nullptr : &offers[Number - 1];
}

const std::vector<SevenPrize>& SevenEdition::Prizes() const {
  return SevenPrizes::kTable.At(PointID).prizes;
}

const SevenGoal* FindSevenGoal(int id) {
  for (const SevenGoals& edition : SevenGoals::kTable) {
    const auto found = edition.byId.find(id);
    if (found != edition.byId.end()) return &found->second;
  }
  return nullptr;
}
