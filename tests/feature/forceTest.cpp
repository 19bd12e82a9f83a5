#include "feature/growth/forceRows.h"

#include "feature/badge.h"
#include "feature/raisingFixture.h"

namespace {

class ForceTest : public RaisingTest {
 protected:
  ForceTest() : RaisingTest("veteran") {}
};

TEST_F(ForceTest, EachLineIsLitStepByStepWithItsOwnEnergy) {
  constexpr int kAttack = 1020, kSupport = 1022, kCanLight = 334;
  const auto of = [](const char* attribute) { return Of(35012).GetByName(attribute).Number(); };
  const double damage = of("AllDamageAddDelta"), cooldown = of("CdDelta");
  Ask("s_force_open", {101});
  EXPECT_EQ(of("AllDamageAddDelta"), damage);  // there is nothing to pay it with
  for (int i = 0; i < 2; ++i) Get(kAttack, 999);
  Get(kSupport, 300);
  EXPECT_TRUE((Seconds(1.5), RedDotMgr().ResultOf(kCanLight)));
  Ask("s_force_open", {102});  // after the first
  EXPECT_EQ(Held(kAttack), 1998);
  AskTwice("s_force_open", {101});
  AskTwice("s_force_open", {102});
  AskTwice("s_force_open", {301});
  EXPECT_EQ(Held(kAttack), 1998 - 300 - 900);
  EXPECT_EQ(Held(kSupport), 0);
  EXPECT_NEAR(of("AllDamageAddDelta") - damage, 4, 1e-6);
  EXPECT_NEAR(of("CdDelta") - cooldown, 2, 1e-6);
  EXPECT_FALSE((Seconds(1.5), RedDotMgr().ResultOf(kCanLight)));

  Ask("s_get_force_open_list", {});  // which shows them
  EXPECT_TRUE(Shows("攻击原力"));
}

}  // namespace
