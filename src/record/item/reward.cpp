#include "record/item/reward.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "base/client.h"
#include "base/const.h"
#include "base/row/rowReader.h"
#include "core/text.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "screen/view/popupMgr.h"

namespace {

// The first that the entry has.
Value FirstOf(const Value& entry, std::initializer_list<Name> fields) {
  for (const Name field : fields) {
    if (entry[field]) return entry[field];
  }
  return {};
}

template <class Add>
void WalkRule(const Value& BonusId, const Add& add) {
  const RewardRule* const rule = RewardRule::kTable.Find(BonusId);
  if (!rule) return;
  if (rule->OneOf) {
    int all = 0;
    for (const RewardRule::Entry& entry : rule->entries) all += entry.Weight;
    int left = host().time.Random(1, all);
    return add(*std::ranges::find_if(rule->entries, [&](const RewardRule::Entry& entry) {
      return (left -= entry.Weight) <= 0;
    }));
  }
  for (const RewardRule::Entry& entry : rule->entries) add(entry);
}

// To be sold, used, given to somebody or worn; a card brings its companion, others a title.
bool IsOfUse(const ItemRow& item) {
  return item.SellPrice > 0 || item.Box || !item.Adds.Empty() || item.MercenaryExp > 0 ||
         item.RuneExp > 0 || item.Param2 > 0 || item.Title || !item.MercenaryGains.Empty() ||
         item.Category == "虚拟货币"_n || item.Category == "防具"_n || item.Category == "饰品"_n ||
         item.Category == "神体道具"_n || item.Category == "魂石"_n;
}

template <class NameIt>
std::string ListOf(const Rewards& rewards, int inLine, const NameIt& nameIt) {
  std::string names;
  int count = 0;
  for (const Reward& reward : rewards) {
    const ItemRow* const item = reward.item.Find();
    if (!item) continue;
    if (count > 0) names += count % inLine ? "    " : "#r";
    names += text::Format("%s ×%d", {std::invoke(nameIt, *item), reward.Amount});
    ++count;
  }
  return names;
}

}  // namespace

// ---- Rewards

Reward::Reward(const Value& entry)
    : item(FirstOf(entry, {"Id"_n, "ItemId"_n}).Int(entry[1].Int())),
      Amount(FirstOf(entry, {"Amount"_n, "Count"_n, "Num"_n}).Number(entry[2].Number(1))),
      Level(entry["Level"_n].Int(1)),
      EffectId(entry["EffectId"_n].Int()) {}

void Reward::Read(RowReader& in) {
  if (in.Here()[1].IsNothing()) {
    if (!in.Field("Id", item)) in.Required("ItemId", item);
    in.Field("Count", Amount);
  } else {
    in.Items(1, item, Amount);
  }
  if (in.IsTableCheck() && Amount < 1)
    in.Complain(text::Format("%d of it; it has to be 1 at least", {Amount}));
}

Rewards RewardsOf(const Value& list) {
  Rewards rewards;
  for (const auto& [place, entry] : list) rewards.emplace_back(entry);
  return rewards;
}

double WholePrice(double price, int count) {
  constexpr double kRoundingError = 1e-6;
  return std::ceil(price * count - kRoundingError);
}

std::string NamesOf(const Rewards& rewards, int inLine) {
  return ListOf(rewards, inLine, &ItemRow::Sign);
}

std::string WordsFor(const Rewards& rewards) {
  return ListOf(rewards, std::numeric_limits<int>::max(), &ItemRow::name);
}

std::string AmountOf(const Reward& reward) {
  return text::Format("%d%s", {reward.Amount, reward.item->Sign()});
}

Closure<void()> AsksFirst(const Reward& price, const std::string& what,
                          const Closure<void()>& act) {
  const std::string paid = price.item.Find() ? "花" + AmountOf(price) : "";
  return AsksFirst(paid + what + "？", act);
}

// ---- Rules

const RowTable<RewardRule> RewardRule::kTable("setting/reward/reward_item_cfg", "RuleData");

void RewardRule::Read(RowReader& in) {
  FIELDS(in, OneOf);
  in.Rest(entries);
  if (in.IsTableCheck() && entries.empty()) in.Complain("gives nothing");
}

void RewardRule::Entry::Read(RowReader& in) {
  FIELDS(in, BonusType, SubType, Amount, Weight);
  in.CheckWithin({"Amount", "Weight"}, 1);
  if (!GetItem()) in.Complain("gives no item");
  in.CheckLater([item = GetItem()]() -> std::string {
    return !item.Find() || IsOfUse(*item) ? "" : "gives what is of no use and has no price";
  });
}

Id<ItemRow> RewardRule::Entry::GetItem() const {
  return SubType ? SubType : Id<ItemRow>(Const().BonusType2ItemId[BonusType].Int());
}

double RewardRule::Entry::Count() const {
  return (Amount.IsFunction() ? Amount.Call({}) : Amount).Number(1);
}

Rewards GetRewardListByBonusId(const Value& BonusId, int limit) {
  Rewards rewards;
  WalkRule(BonusId, [&](const RewardRule::Entry& entry) {
    if (limit-- > 0) rewards.emplace_back(entry.GetItem().Int(), entry.Count());
  });
  return rewards;
}

Rewards GetRewardListByBonusObjs(const Value& BonusObjs) {
  Rewards rewards;
  for (const auto& [place, bonus] : BonusObjs) {
    WalkRule(bonus["Id"_n], [&](const RewardRule::Entry& entry) {
      rewards.emplace_back(entry.GetItem().Int(), entry.Count() * bonus["Count"_n].Number(1));
    });
  }
  return rewards;
}

Rewards ChoicesIn(const ItemRow& box) {
  Rewards choices;
  const RewardRule* const rule = box.Sort == "指定符文宝箱"_n ? box.Box.Find() : nullptr;
  if (!rule) return choices;
  for (const RewardRule::Entry& entry : rule->entries) {
    choices.emplace_back(entry.GetItem().Int(), entry.Count());
  }
  return choices;
}

// What a box holds may be rolled, so it is opened many times. One that lies in itself adds nothing.
double MostWorth(const Reward& reward, std::vector<const ItemRow*> opened) {
  constexpr int kTries = 50;
  const ItemRow* const item = reward.item.Find();
  if (!item) return 0;
  double used = 0;
  for (const auto& [counter, amount] : item->Adds) {
    for (const ItemRow& currency : ItemRow::kTable) {
      if (currency.Counter == counter) used += amount * currency.Worth;
    }
  }
  const bool isOpened = std::ranges::count(opened, item) > 0;
  opened.push_back(item);
  for (int i = 0; item->Box && !isOpened && i < kTries; ++i) {
    double held = 0;
    for (const Reward& each : GetRewardListByBonusId(item->Box.Key())) {
      held += MostWorth(each, opened);
    }
    used = std::max(used, held);
  }
  return reward.Amount * std::max({item->Worth, 1.0 * item->SellPrice, used});
}

void CheckPrice(RowReader& in, const Rewards& goods, const Reward& price) {
  in.CheckLater([=]() -> std::string {
    if (price.item && !price.item.Find()) return {};  // which is told by itself
    double worth = 0;
    for (const Reward& each : goods) worth += MostWorth(each);
    const double paid = MostWorth(price);
    return paid > worth
               ? ""
               : text::Format("it costs %d in coins and brings up to %d, so it has to cost more",
                              {paid, worth});
  });
}

void CheckIsCertain(RowReader& in, Id<RewardRule> rule) {
  in.CheckLater([rule]() -> std::string {
    const RewardRule* const row = rule.Find();
    const auto draws = [](const RewardRule::Entry& entry) { return entry.Amount.IsFunction(); };
    const bool isCertain = !row || (!row->OneOf && std::ranges::none_of(row->entries, draws));
    return isCertain ? ""
                     : "shows what it gives beforehand, but rule " + rule.Key().ToText() +
                           " leaves that to chance";
  });
}

Rewards UpdateNumByVip(Rewards rewards, const Value& VipLevel) {
  const double factor = objdata::GetVipInfo(VipLevel)["YZMoneyNum"_n].Number(1);
  for (Reward& reward : rewards) {
    if (reward.item == ItemRow::kExpeditionMoney) reward.Amount *= factor;
  }
  return rewards;
}

// ---- The frame

RewardService& rewardService() { return Client::Current().Get<RewardService>(); }

void AddRewardPopup(Rewards rewards, double seconds, RewardService::Kind kind) {
  std::erase_if(rewards, [](const Reward& reward) { return !reward.item.Find(); });
  if (rewards.empty()) return;
  popupMgr().AddPopup([=] {
    rewardService().ShowCountFrame(
        seconds, [] { popupMgr().EndPopupView(); }, rewards, kind);
  });
}
