#pragma once

#include <map>
#include <string>
#include <vector>

#include "base/module.h"
#include "feature/goals.h"

// What members may wish for, and who gives how much: WISH of setting/guild_cfg.
struct GuildWishRules {
  static const OneRow<GuildWishRules> kTable;
  void Read(RowReader& in);

  int Num = 0, Gifts = 0;
  Reward Gift;  // for who gives one
};

// The members of a guild wish for fragments of their companions, and give each other some.
class GuildWishes : public Module {
 public:
  GuildWishes();
  void ClearData() override { told = {}; }

  std::vector<Goal> List() const;

 private:
  struct Wish {
    explicit Wish(const Value& record);

    Value Uid;
    std::string Name;
    Id<ItemRow> ChipId;
    int Num;
  };
  enum RecordType { kGot = 1, kGiven };

  void AddOwn(std::vector<Goal>& goals) const;
  void AddRecords(std::vector<Goal>& goals, RecordType type) const;

  struct Told {
    bool mayWish = true;        // today
    std::vector<Wish> choices;  // while the player is to choose one
    std::vector<Wish> wishes;   // of all members
    std::map<int, std::vector<Wish>> records;
    int TotalNew = 0, HasChipNum = 0;  // of the hero's own
    std::vector<Wish> WindowList;      // who has given since the last look
  } told;
};

GuildWishes& guildWishes();
