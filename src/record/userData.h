#pragma once

#include "record/mercenaryData.h"
#include "record/recordMgr.h"

// What players and arena opponents have in common.
class clsPlayerData : public clsAnnouncedData {
  GAME_CLASS(clsPlayerData, clsAnnouncedData)

 public:
  // The roster. The variable Mercenary shows it: companion id -> record.
  Ref<clsMercenaryData> FindMercenary(const Value& Id) const { return m_Roster.Find(Id); }
  const Records<clsMercenaryData>& Roster() const { return m_Roster; }
  void AddToRoster(const Value& Info);
  void ReplaceRoster(const Value& InfoList);
  // A companion's level is never above the player's, so there may be nothing to learn for now.
  bool KnowsAll(const clsMercenaryData& companion) const;
  int CountLearners() const;  // who learn from a fight

  // Who.
  SAVE_VAR(std::string_view, Name)
  SAVE_VAR(int, TypeId)
  SAVE_VAR(int, Job)
  SAVE_VAR(int, Level)
  SAVE_VAR(int, VipLevel)
  SAVE_VAR(int, HeadId)
  SAVE_VAR(int, Camp)
  SAVE_VAR(double, Fighting)  // combat power

  // In a fight.
  SAVE_VAR(Value, Mercenary)
  SAVE_VAR(Value, UseMid)  // the companion whose form the fighter takes
  SAVE_VAR(Value, ShapeId)
  SAVE_VAR(Value, Attach)
  SAVE_VAR(int, Fashion)
  SAVE_VAR(Value, WeaponType)  // "近战" or "远程"
  SAVE_VAR(int, WeaponEnhanceLv)
  SAVE_VAR(Table, WeaponRabbetList)
  SAVE_VAR(Table, SkillGrooveVar)  // slot id -> { Id, Level, SkillId, TmpLevel }
  SAVE_VAR(Table, SkillList)       // skill id -> true
  SAVE_VAR(Value, BulletAUid)
  SAVE_VAR(Value, BulletBUid)
  SAVE_VAR(Value, AutoFight)

  // Belongings.
  SAVE_VAR(Table, ItemList)
  SAVE_VAR(double, Strength)  // stamina
  SAVE_VAR(double, Money)
  SAVE_VAR(double, Gold)
  SAVE_VAR(double, Soul)
  SAVE_VAR(double, Sports)
  SAVE_VAR(double, YZMoney)
  SAVE_VAR(double, Exploit)
  SAVE_VAR(double, ZeroPower)
  SAVE_VAR(double, WishValue)

 protected:
  Table MakeOci() const;  // without a ShapeId while neither the record nor its look gives one

 private:
  void Enrol(const Value& Info, Table shown);

  Records<clsMercenaryData> m_Roster;
};

// The hero, or another player in the scene.
class clsUserData : public clsPlayerData {
  GAME_CLASS(clsUserData, clsPlayerData)
  ATTRIBUTE_FILES({"setting/human_cfg"}, {"setting/yongbing_cfg"})

 public:
  clsUserData() { m_NoCleanAttrList["Name"_n] = true; }  // whatever a table would compute

  // The managers do without it.
  void OnCreate(const Value& Oci = {}) override;
  // From now on an Id that is unset, or that of the player role, reads as the first companion's.
  void DealMercenaryId();

  Table GetOci() const override;
  Value GetId() const { return GetByName("Id"_n); }

  // Progress.
  SAVE_VAR(double, Exp)
  SAVE_VAR(double, LevelExp)
  SAVE_VAR(double, CreateTime)
  SAVE_VAR(double, LevelUpTime)
  SAVE_VAR(int, TotalLoginDays)
  SAVE_VAR(int, ReNameTimes)
  SAVE_VAR(int, WeaponRefineLv)
  SAVE_VAR(int, UsedHonorId)
  SAVE_VAR(Table, DramaData)  // chapter id -> set of the finished cut-scenes' ids
  SAVE_VAR(double, RankFighting)
  SAVE_VAR(std::string_view, ServerName)
  SAVE_VAR(double, Angle)

  // More currencies and points.
  SAVE_VAR(double, GiftEnergy)
  SAVE_VAR(double, ArmsPoint)
  SAVE_VAR(double, FashionMoney)
  SAVE_VAR(double, GoodsMoney)
  SAVE_VAR(double, ArmorMoney)
  SAVE_VAR(double, HonorMoney)
  SAVE_VAR(double, AttackEnergy)
  SAVE_VAR(double, DefenseEnergy)
  SAVE_VAR(double, AssistEnergy)
  SAVE_VAR(double, DeicideEnergy)
  SAVE_VAR(double, LegendaryEnergy)
  SAVE_VAR(double, RiverEnergy)
  SAVE_VAR(double, SkillPoint)
  SAVE_VAR(double, ArenaPoint)
  SAVE_VAR(double, SevenActPoint)
  SAVE_VAR(double, AddStrength)
  SAVE_VAR(double, FriendShipTime)            // friendship points received today
  TMP_ONLINE_VAR(double, StrengthRegainTime)  // server time of the next point of stamina

  // With others.
  TMP_ONLINE_VAR(Value, GuildUid)
  TMP_ONLINE_VAR(std::string_view, GuildName)
  SAVE_VAR(Value, ZhenYingUid)  // faction; none or 0 = without one
  SAVE_VAR(int, ZhenYingPosition)
  SAVE_VAR(int, FightStatus)
  SAVE_VAR(bool, IsHasDayTake)  // the battlefield's rewards are ready
  SAVE_VAR(bool, IsHasWeekTake)
  SAVE_VAR(Value, BrivoltActData)  // { ActiveId, IsActive, AddMoneyNum }

  // The prologue.
  TMP_ONLINE_VAR(bool, TempType)  // this is its local hero
  TMP_ONLINE_VAR(Value, DramaId)
  TMP_ONLINE_VAR(Value, TempMercenary)  // like Mercenary, and consulted after it
};

class clsArenaUserData : public clsPlayerData {
  GAME_CLASS(clsArenaUserData, clsPlayerData)
  ATTRIBUTE_FILES({"setting/human_cfg"}, {"setting/yongbing_cfg"})

 public:
  Table GetOci() const override;

  SAVE_VAR(Value, CUid)
};
