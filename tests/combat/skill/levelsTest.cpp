#include <regex>

#include "combat/buff/buffMgr.h"
#include "combat/hit/damageRow.h"
#include "combat/hud/hudFixture.h"
#include "combat/services.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/skillInterFace.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/forceRows.h"
#include "feature/growth/potentialRows.h"
#include "feature/growth/skillRows.h"
#include "feature/worn/gearRows.h"
#include "feature/worn/ornamentRows.h"
#include "feature/worn/soulStoneRows.h"
#include "feature/worn/weaponRows.h"
#include "record/sheetRows.h"

namespace {

class LevelsTest : public HudTest {
 protected:
  // What each strike on the target takes within some seconds.
  std::vector<double> Losses(const clsBaseFighter& target, double seconds) {
    std::vector<double> losses;
    double before = target.GetHp();
    for (int frame = 0; frame < seconds * 30; ++frame) {
      Frames();
      if (target.GetHp() < before) losses.push_back(before - target.GetHp());
      before = target.GetHp();
    }
    return losses;
  }

  // What the hero strikes with at once, or one whom he has summoned, whatever earlier strikes have
  // left behind.
  HitInfo Strike(const SkillInfo& skill) {
    if (!m_Target) {
      m_Target = &SpawnDummy();
      m_Summoned = &SpawnDummy();
      m_Summoned->SetOwner(Hero().GetObjUid());
      m_Summoned->SetCamp(Hero().GetCamp());
    }
    for (clsBaseFighter* const fighter :
         std::initializer_list<clsBaseFighter*>{m_Target, &Hero()}) {
      for (const BuffKind kind : {BuffKind::Gain, BuffKind::Loss}) {
        fighter->GetBuffMgr().DelBuffByBuffType("", kind);
      }
    }
    m_Target->SetHp(m_Target->GetMaxHp());
    HitInfo hit;
    for (clsBaseFighter* const striker :
         std::initializer_list<clsBaseFighter*>{&Hero(), m_Summoned}) {
      hit = HitInfo();
      hit.Attacker = striker;
      hit.HitPoint = m_Target->sockets.GetCenterPoint();
      hit.DamageId = DamageRow::kOfSkill;
      hit.AtkBoxIndex = 1;
      skill.Run(SkillPhase::Hit, *striker, *m_Target, hit);
      if (hit.Damage > 0) break;
    }
    return hit;
  }
  // Whatever comes of its buttons.
  std::vector<const SkillInfo*> StrikesOf(int character) {
    const SkillSlotRow& buttons = SkillSlotRow::Of(character);
    std::vector<const SkillInfo*> strikes;
    for (const SkillInfo& skill : SkillInfo::kTable) {
      const bool isOfKit = buttons.SlotOf(skill.LearntId()) || buttons.SlotOf(skill.OriginId());
      // The burst of a shield is as strong as what is left of it: here nothing.
      if (isOfKit && Strike(skill).Damage > 1) strikes.push_back(&skill);
    }
    return strikes;
  }
  void FightAs(int character) {
    for_maker().Call("c_change_shape_id"_n, {character});
    WaitForModel(Hero());
  }

 private:
  clsMonster *m_Target = nullptr, *m_Summoned = nullptr;
};

TEST_F(LevelsTest, WhateverPromisesAttackIsFeltInEachStrikeOfEachCharacter) {
  LogIn("veteran");
  Give(Begin(), {{"CritRate", 0}, {"MagCritRate", 0}});
  const auto rune = [](int item) { return [=](int) { return GainsOfRune(item, 10); }; };
  const std::pair<const char*, std::function<AttributeGains(int)>> growths[] = {
      {"rank", [](int id) { return StrengthOf(id, kPercentOfRank); }},
      {"star", [](int id) { return StrengthOf(id, kPercentOfStar); }},
      {"potential", [](int id) { return GainsOfRating(id, 0, 20); }},
      {"weapon", [](int) { return GainsOfWeapon(10); }},
      {"talent",
       [](int id) {
         return GainsOfTalents(id, {{TalentsOf(id)[0], 10}});
       }},
      {"rune", rune(49102)},
      {"rune of mastery", rune(49126)},
      {"runes together",
       [](int) {
         return GainsOfSuits({49102, 49103});
       }},
      {"god body", [](int) { return BodyRow::kTable.At(48311).GainsAt(1, 0); }},
      {"soul stones", [](int) { return SoulStoneRow::kTable.At(48221).GainsAt(12); }},
      {"force", [](int) { return ForceRow::kTable.At(101).Gains; }},
      {"ornament", [](int) {
         return GainsOfLines(Table::List({Table{{"key", "AddAllDamageAdd"}, {"value", 1.5}}}), 10);
       }}};
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    FightAs(character.id);
    const std::vector<const SkillInfo*> strikes = StrikesOf(character.id);
    EXPECT_GE(strikes.size(), 3u) << character.id;
    for (const SkillInfo* const skill : strikes) {
      const double before = Strike(*skill).Damage;
      for (const auto& [name, gainsOf] : growths) {
        Table gains;
        for (const auto& [counter, amount] : gainsOf(character.id)) {
          gains.Push(Table::List({counter, amount}));
        }
        Hero().AddCounterGroup("growth"_n, gains);
        EXPECT_GT(Strike(*skill).Damage, before) << skill->SkillId << " gains nothing by " << name;
        Hero().DelCounterGroup("growth"_n);
      }
    }
  }
}

TEST_F(LevelsTest, SoulStonesStrengthenTheFinalSkillAlone) {
  constexpr int kStone = 48221, kFinal = 1008, kOther = 1005;
  LogIn("veteran");
  Give(Begin(), {{"CritRate", 0}, {"MagCritRate", 0}});
  FightAs(35010);
  for (const auto& [skill, factor] : {std::pair(kFinal, 1.18), {kOther, 1.0}}) {
    const SkillInfo& strike = SkillInfo::kTable.At(skill);
    const double before = Strike(strike).Damage;
    godBodyService().StoneSpecialEffect[Hero().GetObjUid()] =
        Table::List({Table{{"ItemId", kStone}, {"Value", 18}}});
    EXPECT_NEAR(Strike(strike).Damage / before, factor, 0.01) << skill;
    godBodyService().StoneSpecialEffect.clear();
  }
}

TEST_F(LevelsTest, ATalentCountsForAllThatComesOfItsSkill) {
  LogIn("veteran");
  Give(Begin(), {{"CritRate", 0}, {"MagCritRate", 0}});
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    FightAs(character.id);
    const std::vector<int> talents = TalentsOf(character.id);
    for (const SkillInfo* const skill : StrikesOf(character.id)) {
      const std::span<const int> own = SkillInterFace::GetGift(skill->LearntId());
      if (own.empty()) continue;
      const double before = Strike(*skill).Damage;
      Hero().CombatGiftInfo = {{own[0], 10}};
      if (own[0] == talents[1]) {
        EXPECT_GT(Strike(*skill).Damage, before * 1.25) << skill->SkillId;
      } else if (own[0] == talents[2]) {
        int crits = 0;
        for (int strike = 0; strike < 100; ++strike) crits += Strike(*skill).IsCrit;
        EXPECT_GT(crits, 5) << skill->SkillId;
      }
      Hero().CombatGiftInfo.clear();
    }
  }
}

TEST_F(LevelsTest, EachSkillStrikesAsHardAsItsTextSays) {
  constexpr double kAttack = 1000;
  LogIn("35002");
  const Vec3 middle = Play().GetPosition();
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"MaxHp", 1e12}});
  DEBUG_FLAG().NOSKILLCD = true;
  int told = 0;
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    FightAs(character.id);
    for (const int skill : SkillsOf(character.id)) {
      const std::string& text = SkillInfo::kTable.At(skill).Desc;
      static const std::regex kPower("造成([0-9]+)%的伤害");
      std::smatch power;
      if (!std::regex_search(text, power, kPower)) continue;
      ++told;
      for (const BuffKind kind : {BuffKind::Gain, BuffKind::Loss}) {
        Hero().GetBuffMgr().DelBuffByBuffType("", kind);
        dummy.GetBuffMgr().DelBuffByBuffType("", kind);
      }
      Give(Hero(), {{"Atk", kAttack}, {"MagAtk", kAttack}, {"CritRate", 0}, {"MagCritRate", 0}});
      Hero().SetPosition(middle);
      dummy.SetPosition(Hero().PointAhead(280));
      dummy.SetHp(dummy.GetMaxHp());
      Hero().SetOp(100);
      CombatMgr::CastSkill(Hero(), *SkillSlotRow::Of(character.id).SlotOf(skill));
      Frames(5);
      Run("减生命()", dummy, Hero());  // for the one who answers blows
      Seconds(3);
      EXPECT_GE(dummy.GetMaxHp() - dummy.GetHp(), kAttack / 100 * std::stod(power[1]))
          << skill << " " << text;
    }
  }
  EXPECT_GT(told, 40);
}

TEST_F(LevelsTest, EachSkillStrikesHarderOrIsReadySooner) {
  constexpr double kHurt = 1'000'000;
  Write("skill_cfg", "SkillInfo = { [0] = { Infos = { { FixedHurt = 1000000, SubCD = 50 } } } }");
  LogIn("35002");
  const Vec3 middle = Play().GetPosition();
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"MaxHp", 1e12}});
  DEBUG_FLAG().NOSKILLCD = true;
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    FightAs(character.id);
    for (const int skill : SkillsOf(character.id)) {
      SCOPED_TRACE(skill);
      const SkillInfo& row = SkillInfo::kTable.At(skill);
      Hero().CombatSkillInfo[skill] = 1;
      EXPECT_EQ(Run("设置伤害倍率(100 * 冷却系数())", Hero(), Hero(), {}, row).BoxFactor,
                row.StrikesFoes() ? 100 : 50);
      Hero().SetPosition(middle);
      dummy.SetPosition(Hero().PointAhead(280));
      dummy.SetHp(dummy.GetMaxHp());
      std::vector<double> losses;
      for (int press = 0; press < 4; ++press) {  // as many steps as any has
        Hero().SetOp(100);
        CombatMgr::CastSkill(Hero(), *SkillSlotRow::Of(character.id).SlotOf(skill));
        std::ranges::copy(Losses(dummy, 1), std::back_inserter(losses));
      }
      std::ranges::copy(Losses(dummy, 2), std::back_inserter(losses));
      const auto weak =
          std::ranges::count_if(losses, [](double loss) { return loss < kHurt / 10; });
      EXPECT_TRUE(!row.StrikesFoes() || std::cmp_less(weak, losses.size()));
    }
  }
}

}  // namespace
