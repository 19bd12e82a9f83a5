#pragma once

#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/row/rowTable.h"
#include "core/nameMap.h"

struct HonorRow;
struct PictureRow;
struct RewardRule;
struct TextIconRow;

// What the tables say of an item. Currencies are items too, counted on the hero's record; all
// others lie in the bag.
struct ItemRow {
  static const RowTable<ItemRow> kTable;
  void Read(RowReader& in);

  // A soul stone has other values at each level. None for an unknown item.
  static const ItemRow* Find(const Value& id, int Level = 1);

  static constexpr int kMoney = 1001, kDiamonds = 1002, kGiftEnergy = 1003, kExpeditionMoney = 1006,
                       kExp = 1009, kCompanionExp = 1012, kStamina = 1013;

  int id = 0;
  std::string name;
  Name Category, Sort;  // what it is; where it lies in the bag and what its button does
  std::string SubclassDescription, Desc;
  int Quality = 1;  // 1 to 6
  int SortId = 0;
  Id<PictureRow> IconName;
  Id<TextIconRow> TextIcon;
  std::string Sign() const;       // for a label: that icon, or the name of an item without one
  bool IsTop = false;             // it comes first in the bag
  std::vector<std::string> Shed;  // where to get it: "关卡|101"
  bool IconEffect = false;        // it shines where that is told
  Name Param1;     // of a gun its kind, and of a magazine the only kind that takes it
  int Param2 = 0;  // the stars of a companion's card

  // Lying on the ground, and in a hand.
  int ModelId = 40000;
  double DefaultScale = 1;
  Value AttachList, ShapeId1;

  int OverLap = 999;               // so many lie in one stack
  int SellPrice = 0;               // in money
  Name Counter;                    // of a currency: the hero's attribute that counts it
  double Worth = 0;                // of a currency, in money: see MostWorth
  NameMap<double> Adds;            // to the hero's attributes, when it is used
  int MercenaryExp = 0;            // to a companion that reads it
  int RuneExp = 0;                 // to a rune that it is fed to
  NameMap<double> MercenaryGains;  // of a companion that it is given to, for good
  Id<HonorRow> Title;              // that comes in its place
  Id<RewardRule> Box;              // what is in it
  bool IsPreviewed() const { return Param1 == "parterbox"_n; }  // and is shown before it is opened

  // Weapons and ammunition.
  int Series = 0;
  Name Element;         // "火", "冰", "雷" or "风"
  int FlyItemId = 0;    // the missile
  double FireRate = 0;  // ms from one shot to the next at least
  // What each hit deals, in percent of the attack. None if the tables lack its growth.
  std::optional<int> GetBulletPower(int Level, int BreakTime) const;
  // By missile, the special functions that it lacks after so many breakthroughs.
  std::map<int, std::vector<int>> GetUnActiveSpecialInfo(int BreakTime) const;
  // What a breakthrough adds.
  struct Tier {
    void Read(RowReader& in);

    struct Special {
      void Read(RowReader& in);
      int Id = 0, SpecialFuncId = 0;
    };
    std::string Desc;
    std::vector<Special> SpecialFuncIds;
  };
  std::array<Tier, 6> tiers;

  // God-body items, soul stones and fragments of fashions.
  int NeedLevel = 0, Level = 0;
  Value ShenTiType, SuffixAttr1, FashionDress;

  Value columns;  // the row as it is written

 private:
  double InitPower = 0;
  int QualityValue = 0, PowerFlv = 0;  // which growth of bullet_cfg it has
  std::map<int, double> RewardPower;   // by the count of breakthroughs
  std::vector<ItemRow> m_Levels;
};
