#pragma once

#include <map>
#include <optional>
#include <unordered_map>

#include "base/row/rowTable.h"
#include "combat/hitInfo.h"
#include "record/item/reward.h"
#include "world/action/actState.h"

enum class GiftType {
  DamageAdd = 1,
  Crit,
  Leech,
  DamageReduce,
  NoHit = 6,
  AddBuff,
  SubCD,
  EnergyAdd,
  CritAddEnergy,
};

// A skill for a groove of a player: it takes over action states. The lists go with StateList place
// by place and may be shorter.
struct GrooveSkill {
  void Read(RowReader& in);

  static constexpr int kNone = -1;

  int PreSkill = 0;  // kNone: the player has it without equipping it
  int SubType = 0;   // its groove
  int NeedLevel = 0;
  std::vector<Name> Job;
  int SkillType = 0;
  double HurtFactor = 1;
  int HurtScheme = 0;

  std::vector<ActState> StateList;
  std::vector<Name> ActionList;
  std::map<int, ResourceAmount> UsePoint, RecoverPoint;  // by place, from 1
  std::map<int, int> AutoAim, Effects, UseEffects;
};

// What the levels of skills and talents cost and are worth, and the skills of the grooves.
struct SkillCfg {
  static const OneRow<SkillCfg> kTable;
  void Read(RowReader& in);

  template <class Level>
  struct Levels {
    void Read(RowReader& in);
    std::map<int, Level> Infos;
  };
  struct SkillLevel {
    void Read(RowReader& in);
    double FixedHurt = 0, FixedDefense = 0;
    double SubCD = 0;   // percent of its cooldown, if it strikes nobody
    int NeedLevel = 1;  // of the companion
    Rewards Price;      // of the step that leads to it
  };
  struct GiftLevel {
    void Read(RowReader& in);
    Value Args;       // a number, but for GiftType::AddBuff
    Name ExpendArgs;  // the attribute counter that it feeds, if it is plain
    Rewards Price;
  };
  struct Gift {
    void Read(RowReader& in);
    static constexpr int kBig = 2;

    GiftType Type{};
    int rating = 0;          // the GiftType that combat power is reckoned with
    bool IsInitial = false;  // known from the start
    std::string name, Desc;  // what it does, with "%s" for how much
  };
  struct Talents {
    void Read(RowReader& in);
    std::vector<int> Gift;
  };
  struct Total {
    void Read(RowReader& in);
    double BasePower = 0;
  };
  struct Aim {
    void Read(RowReader& in);
    std::optional<double> Range, Height;
    double Angle = 360;  // degrees to either side
  };

  std::unordered_map<int, Levels<SkillLevel>> SkillInfo;  // 0 stands for all that have no row
  std::unordered_map<int, Gift> GiftInfo;
  std::unordered_map<int, Levels<GiftLevel>> GiftEffect;
  std::unordered_map<int, std::vector<int>> Skill2Gift;
  std::unordered_map<int, Talents> MercenaryToId;  // by companion
  std::unordered_map<int, Total> GiftLevelUp;      // by the levels of its talents together

  // Null if there is no such level.
  const SkillLevel* SkillAt(int SkillId, int level) const;
  const GiftLevel* GiftAt(int GiftId, int level) const;

  std::map<int, GrooveSkill> grooveSkills;
  std::map<int, std::map<int, double>> DamageCfg;  // by level and scheme
  std::map<int, Aim> AimCfg;
};

// Null if the key is missing.
template <class Map>
const typename Map::mapped_type* FindIn(const Map& map, int key) {
  const auto found = map.find(key);
  return found == map.end() ? nullptr : &found->second;
}
