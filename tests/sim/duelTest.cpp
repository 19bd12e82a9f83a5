#include "sim/duelFixture.h"

namespace {

TEST_F(DuelTest, TwoPlayersFightBoutAfterBoutToTheReport) {
  Meet();
  const auto formOf = [](ObjUid uid) { return FindFighter(uid)->GetId(); };
  const ObjUid mine = HeroFighter()->GetObjUid(),
               theirs = ToObjUid(On(mate, [] { return UserMgr().HEROUID; }));
  EXPECT_EQ(HeroFighter()->GetMaxHp(), 20000);
  EXPECT_EQ(formOf(mine), 35010);
  EXPECT_EQ(formOf(theirs), 35012);

  // A blow of each counts on both screens.
  const auto isHurt = [](ObjUid uid) {
    const clsBaseFighter* const fighter = FindFighter(uid);
    return fighter->GetHp() < fighter->GetMaxHp();
  };
  ASSERT_TRUE(FightUntil([&] { return isHurt(mine) && isHurt(theirs); }));
  ExpectAgreement();

  // Who stays keeps his health; the next companion of the other comes.
  const double left = HeroFighter()->GetHp();
  LoseBout(mate);
  ASSERT_TRUE(BoutBegins());
  EXPECT_EQ(HeroFighter()->GetHp(), left);
  EXPECT_EQ(FindFighter(theirs)->GetHp(), 20000);
  EXPECT_NE(formOf(theirs), 35012);
  EXPECT_EQ(Standing(), On(mate, Standing));

  LoseBout(*this);
  ASSERT_TRUE(BoutBegins());
  LoseBout(mate);
  ASSERT_TRUE(BoutBegins());
  LoseBout(mate);
  ASSERT_TRUE(BothUntil([&] { return Shows("离开") && mate.Shows("离开"); }));
  EXPECT_TRUE(Shows("战斗胜利"));
  EXPECT_TRUE(mate.Shows("战斗失败"));

  for (Player* const player : {static_cast<Player*>(this), &mate}) player->Tap("离开");
  ASSERT_TRUE(BothUntil([&] {
    return sceneMgr().IsMainScene() && On(mate, [] { return sceneMgr().IsMainScene(); });
  }));
  Both(90);
  EXPECT_TRUE(Shows("积分630") && Shows("决斗1场　胜利1场"));
  EXPECT_TRUE(mate.Shows("积分600") && mate.Shows("决斗1场　胜利0场"));
}

}  // namespace
