/*
 * Changes and reads values kept in buffs through effect snippets, taking each value out as the
 * BoxFactor that Run returns.
 */
#include "combat/skill/skillFixture.h"

class GaugeFuncsTest : public SkillTest {
 protected:
  GaugeFuncsTest() {
    Write("buff/test", R"(BuffInfo = {
      [9901] = { Name = "gauge", [1] = { Life = 99 } },
      [9902] = { Name = "first", [1] = { Life = 99 } },
      [9903] = { Name = "second", [1] = { Life = 99 } },
    })");
    BeginWith({});
  }
};

TEST_F(GaugeFuncsTest, AGaugeStaysWithinItsLimits) {
  // The steps build on each other: 0 + 90 = 90, then 120 is held at 100, then -110 at 0. A second
  // number lowers the limit, so 9 becomes 5.
  for (const auto& [change, value] : {std::pair{"90", 90}, {"30", 100}, {"-200", 0}, {"9, 5", 5}}) {
    const std::string effects =
        std::string("改变buff值(Attacker, 9901, ") + change + ")" +
        " 设置伤害倍率(获取buff值(Attacker, 9901) + 获取buff值(Attacker, 9901, 'No'))";
    EXPECT_EQ(Run(effects, Hero(), Hero()).BoxFactor, value) << change;
  }
}

TEST_F(GaugeFuncsTest, TheSameToggleTakesItsBuffsAwayAgain) {
  const std::string toggle =
      "羽客专用(7, nil, { { 9901 } }, { { 9902, { Param4 = 3 } }, 9903, num = 1 })";
  Run("加buff(Attacker, 9901)" + toggle, Hero(), Hero());
  EXPECT_EQ(Run("设置伤害倍率(获取buff值(Attacker, 9902, 'Param4'))", Hero(), Hero()).BoxFactor, 3);
  EXPECT_FALSE(Hero().HasBuff(9903));
  // The toggle keeps no argument for off.
  Run(toggle, Hero(), Hero());
  EXPECT_FALSE(Hero().HasBuff(9902));
}
