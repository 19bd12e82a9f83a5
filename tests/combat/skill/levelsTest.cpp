#include "combat/hud/hudFixture.h"
#include "combat/skill/combatMgr.h"
#include "feature/growth/skillRows.h"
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
};

TEST_F(LevelsTest, EachSkillStrikesHarderOrIsReadySooner) {
  constexpr double kHurt = 1'000'000;
  Write("skill_cfg", "SkillInfo = { [0] = { Infos = { { FixedHurt = 1000000, SubCD = 50 } } } }");
  LogIn("35002");
  const Vec3 middle = Play().GetPosition();
  clsMonster& dummy = SpawnDummy();
  Give(dummy, {{"MaxHp", 1e12}});
  DEBUG_FLAG().NOSKILLCD = true;
  for (const MercenarySheetRow& character : MercenarySheetRow::kTable) {
    for_maker().Call("c_change_shape_id"_n, {character.id});
    WaitForModel(Hero());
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
