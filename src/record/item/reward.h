#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "core/closure.h"
#include "record/item/itemRow.h"

// An item and how many of it, as tables and messages write it: { 1002, 20 }, or a record of Id or
// ItemId with Amount, Count or Num.
struct Reward {
  Reward() = default;
  Reward(int id, double amount, int level = 1) : item(id), Amount(amount), Level(level) {}
  explicit Reward(const Value& entry);
  void Read(RowReader& in);

  Id<ItemRow> item;
  double Amount = 1;
  int Level = 1;
  int EffectId = 0;  // shown on it
  std::string Mark;  // on its corner
};
using Rewards = std::vector<Reward>;
// Of so many, if one may cost a part of a token.
double WholePrice(double price, int count);
Rewards RewardsOf(const Value& list);
// For a label, which shows icons: so many in a line; how much something costs or brings.
std::string NamesOf(const Rewards& rewards, int inLine = 100);
std::string AmountOf(const Reward& reward);
std::string WordsFor(const Rewards& rewards);  // for chat, which shows none
// The same as `act` once the player has confirmed that he pays that for it: "换一批商品". What
// costs nothing is asked without a price.
Closure<void()> AsksFirst(const Reward& price, const std::string& what, const Closure<void()>& act);

// A rule says what a box, a chapter or a monster gives.
struct RewardRule {
  static const RowTable<RewardRule> kTable;
  void Read(RowReader& in);

  struct Entry {
    void Read(RowReader& in);

    Value BonusType;      // of a currency its code, a text; "1" is an item
    Id<ItemRow> SubType;  // the item
    Value Amount;         // a number, or a rule that gives it
    int Weight = 1;       // how often chance chooses it of several

    Id<ItemRow> GetItem() const;  // none if neither names one
    double Count() const;
  };
  std::vector<Entry> entries;
  bool OneOf = false;  // chance chooses a single one of them
};

// Nothing for a rule that the table lacks.
Rewards GetRewardListByBonusId(const Value& BonusId, int limit = 100);
// Of several rules, each so many times: a list of { Id, Count }.
Rewards GetRewardListByBonusObjs(const Value& BonusObjs);
// What the finder of such a box chooses one of; none for a box that he only opens.
Rewards ChoicesIn(const ItemRow& box);
// The most money that can be made of it, by selling it or by using it, if each currency counts as
// much as its row says. Whatever is sold has to cost more, or it makes money without end.
// `opened` are the boxes that it lies in.
double MostWorth(const Reward& reward, std::vector<const ItemRow*> opened = {});
void CheckPrice(RowReader& in, const Rewards& goods, const Reward& price);
// For a rule whose rewards are shown before they are given: each of the two would draw for itself.
void CheckIsCertain(RowReader& in, Id<RewardRule> rule);
// What a player of that VIP level gets in fact; of the hero's unless another is given.
Rewards UpdateNumByVip(Rewards rewards, const Value& VipLevel = {});

// The frame that shows what has been won. By itself the service shows nothing; the feature installs
// its own with Client::Provide.
class RewardService : public Module {
 public:
  enum Kind { kPlain, kRebirth = 3, kDecomposed = 4, kRingDone = 12 };

  // `onClose` runs once, however the frame goes. It goes by itself after so many seconds, if those
  // are above 0.
  virtual void ShowCountFrame(double /*seconds*/, const Closure<void()>& onClose,
                              const Rewards& /*rewards*/, Kind = kPlain) {
    onClose();
  }

  double PylonEnergyRate = 100;  // percent of energy that the home town lets the hero win
  void ClearData() override { PylonEnergyRate = 100; }
};

RewardService& rewardService();

// Waits its turn among the frames that open by themselves. Nothing opens without rewards that the
// tables know.
void AddRewardPopup(Rewards rewards, double seconds = -1,
                    RewardService::Kind kind = RewardService::kPlain);
