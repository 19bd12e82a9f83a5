#include "combat/ai/monsterAi.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/player.h"
#include "combat/sync/syncCmdComp.h"
#include "record/monsterMgr.h"
#include "world/worldFixture.h"

namespace {

// The hero, uid 7, and a duellist that another client runs.
class CombatRpcTest : public WorldTest {
 protected:
  static constexpr int kFoe = 50, kOther = 8;

  CombatRpcTest() {
    hero = AsFighter(&EnterField());
    foe = &Announce(kFoe, 2);
    Sent();
  }

  clsMonster& Announce(int Uid, int Id) {
    Say("c_create_monster_ver", {Uid, 2048, 2000, 1, 0, kOther, 0, 0});
    Say("c_get_monster_info", {Table{{"Uid", Uid}, {"DataVer", 1}, {"Id", Id}, {"MissionLv", 1}}});
    FramesUntil([=] { return !FindFighter(Uid)->body.IsNeedDelay(); });
    return *AsMonster(FindFighter(Uid));
  }
  // At once, without the frames that the wire takes.
  static void Call(Name message, const Args& fields) { for_maker().Call(message, fields); }
  static Table Cmd(int Uid, int code, int gap, const Table& numbers, const Table& texts = {}) {
    return FighterCmd{static_cast<ObjUid>(Uid), code, gap, numbers, texts}.ToTable();
  }
  Lines SentOf(const std::string& start) {
    Frames(2);
    Lines sent = Sent();
    std::erase_if(sent, [&](const std::string& line) { return !line.starts_with(start); });
    return sent;
  }

  clsBaseFighter* hero;
  clsMonster* foe;
};

TEST_F(CombatRpcTest, ACastIsReplayedAtItsPlaceAndNotToldAgain) {
  Call("c_cast_skill", {kFoe, 10160, 1'900'000, 2'100'000, 1000, 5000, 304, 700});
  EXPECT_EQ(foe->GetState(), ActState::Skill);
  EXPECT_LT(GroundDistance(foe->GetPosition(), {1900, 0, 2100}), 1);
  EXPECT_NEAR(foe->GetRotationY(), 1 + Const::PI, 0.001);
  EXPECT_EQ(foe->GetAiMgr()->skills.GetSkillById(304)->CD, 700);
  Call("c_force_move", {kFoe, Table::List({50, 60, 70}), Table::List({4}), 2'000'000, 2'100'000});
  Frames(4);
  EXPECT_NEAR(foe->GetPosition().x, 2000, 25);  // the clip goes on from there
  EXPECT_THAT(SentOf("s_cast"), IsEmpty());

  Call("c_set_pos", {kFoe, 1'000'000, 1'100'000, 500});
  EXPECT_EQ(foe->GetState(), ActState::Idle);
  EXPECT_THAT(foe->GetPosition(), IsAt(Vec3{1000, 0, 1100}));
  Call("c_cast_skill", {kFoe, 123456789, 0, 0, 0, 0, 0, 0});
  EXPECT_THAT(log, Contains(HasSubstr("unknown skill 123456789")));
}

TEST_F(CombatRpcTest, ALossCountsOnceAndOnlyHealsChangeHealth) {
  foe->SetHp(100);
  const Table loss{{"SubUid", kFoe}, {"AttackerUid", kHero}, {"SubValue", 30}};
  Call("c_sub_hp",
       {Table::List({loss, Table{{"SubUid", 999}, {"AttackerUid", kHero}, {"SubValue", 5}}})});
  Call("c_skill_damage", {kHero, kFoe, 30, 0, 0, "hvx_atk01", 1, 0, 0, 0});
  EXPECT_EQ(foe->GetHp(), 100);
  EXPECT_EQ(CombatDataOf(hero)->GetHurtSum(), 30);
  Call("c_add_hp", {kFoe, 999, 4.2, 0});
  EXPECT_EQ(foe->GetHp(), 105);
  Call("c_add_op", {kHero, 55});
  Call("c_sub_op", {kHero, 15});
  EXPECT_EQ(hero->GetOp(), 4);
  EXPECT_THAT(SentOf("s_sub"), IsEmpty());
}

TEST_F(CombatRpcTest, TheKindOfADeathCountsOnlyForPlainMonsters) {
  constexpr int kBoss = 4;
  const struct {
    int Id, type;
    bool isLaunched, fallsAtOnce;
    DeadType kept;
  } cases[] = {{2, 1, true, true, DeadType::Standing},  {2, 2, false, true, DeadType::None},
               {2, 2, true, false, DeadType::Launched}, {2, 0, true, false, DeadType::None},
               {kBoss, 1, false, true, DeadType::None}, {kBoss, 1, true, false, DeadType::None}};
  int uid = 60;
  for (const auto& [Id, type, isLaunched, fallsAtOnce, kept] : cases) {
    SCOPED_TRACE(++uid);
    const clsMonster& victim = Announce(uid, Id);
    if (isLaunched) Call("c_hit_fly", {uid, kHero, 2'048'000, 2'200'000, 30'000, 20, 0, 0});
    Frames(2);
    Call("c_obj_dead", {uid, type});
    Call("c_hit_back", {uid, kHero, 0, 0, 5, 2, 0, 0});
    EXPECT_TRUE(victim.IsDead());
    EXPECT_EQ(victim.GetState(), fallsAtOnce ? ActState::Dead : ActState::FlyUp);
    EXPECT_EQ(victim.reactions.m_DeadType, kept);
    EXPECT_TRUE(FramesUntil([&] { return !FindFighter(uid); }));
  }
}

TEST_F(CombatRpcTest, ASecondWindUpOutlastsTheTimersOfTheFirst) {
  Call("c_skill_preread", {kFoe, 0, 500, 500, "first", 0});
  Call("c_skill_preread", {kFoe, 0, 1000, 2000, "second", 0});
  Seconds(2.6);
  EXPECT_TRUE(foe->windUp.IsPreparing());
  Seconds(0.4);
  EXPECT_FALSE(foe->windUp.IsPreparing());
}

TEST_F(CombatRpcTest, CountersAndHoldsComeAndGo) {
  const double most = foe->GetMaxHp();
  const Table half{
      {"counterList", Table::List({Table{{"key", "增加最大生命百分比"}, {"value", 50}}})}};
  for (int i = 0; i < 2; ++i) Call("c_add_max_hp", {kFoe, "BUFF_1", Table::List({half, half})});
  EXPECT_EQ(foe->GetMaxHp(), 2 * most);
  foe->SetHp(2 * most);
  Call("c_del_max_hp", {kFoe, "BUFF_1"});
  EXPECT_EQ(foe->GetHp(), most);

  for (const Name message : {"c_add_no_hurt"_n, "c_add_no_hurt"_n, "c_del_no_hurt"_n})
    Call(message, {kFoe});
  EXPECT_TRUE(foe->GetNoHurt());
  Call("c_del_no_hurt", {kFoe});
  EXPECT_FALSE(foe->GetNoHurt());
}

TEST_F(CombatRpcTest, ControlIsHandedOverAndTakenBackAlsoWithoutAFighter) {
  Call("c_change_control_list", {kHero, Table::List({999, kFoe})});
  Call("c_acquire_sync_control", {});
  EXPECT_TRUE(foe->IsRunHere() && global().IsSyncControl);
  Call("c_remove_control_list", {Table::List({kFoe})});
  EXPECT_FALSE(foe->IsRunHere());
  Remove(*hero);
  Call("c_take_back_sync_control", {});
  EXPECT_FALSE(global().IsSyncControl);
  EXPECT_THAT(SentOf("s_return"), ElementsAre("s_return_sync_control 7"));
}

TEST_F(CombatRpcTest, AnOrderedAnimationEndsInIdle) {
  const Name idle = foe->GetActionComp().GetCurAction();
  Call("c_nobj_playaction", {kFoe, "angry"_n, 1});
  Frames(3);
  EXPECT_EQ(foe->GetActionComp().GetCurAction(), "angry");
  EXPECT_TRUE(FramesUntil([&] { return foe->GetActionComp().GetCurAction() == idle; }));
}

// ---- Command sync

TEST_F(CombatRpcTest, TheCommandsOfAFrameLeaveTogetherWithTheirGaps) {
  auto& sync = *hero->GetCompObj<clsSyncCmdComp>();
  sync.AddOutCmd(Const::CALL_STATE, {});
  Frames(5);
  hero->SetRotationY(2);
  hero->SyncRotationY();
  hero->SetSpeed({.step = {0, 0, 1.5}, .IsFixG = true});
  sync.AddOutCmd(Const::ADD_OP, {});
  foe->SetSpeed({.step = {1, 0, 0}});  // only imitated here
  const Table both =
      Table::List({Cmd(kHero, Const::SYNC_ROTATIONY, 5, Table::List({2000})),
                   Cmd(kHero, Const::SYNC_SPEED, 0, Table::List({0, 0, 1500, 0, 1}))});
  EXPECT_THAT(SentOf("s_sync_fightercmd"), ElementsAre(Line("s_sync_fightercmd", {both})));
  EXPECT_THAT(log, Contains("can not find the out cmd func, cmd type: 18"));
}

TEST_F(CombatRpcTest, OnlyAFilterKeepsTheGapsAndAReplayIsNotToldAgain) {
  const auto heal = [](int Uid, int gap) {
    return Cmd(Uid, Const::ADD_HP, gap, Table::List({0, 0, 0, 0, 1}));
  };
  hero->SetHp(1);
  foe->SetHp(1);
  Call("c_sync_fightercmd",
       {Table::List({heal(kHero, 2), heal(kHero, 2), heal(999, 0), heal(kFoe, 2),
                     Cmd(kFoe, Const::SYNC_ROTATIONY, 2, Table::List({777})), heal(kFoe, 2),
                     Cmd(kFoe, Const::SUB_HP, 0, Table::List({0, 0, 0, 0, 1}))})});
  Frames();
  EXPECT_EQ(hero->GetHp(), 3);
  Frames();
  EXPECT_EQ(foe->GetHp(), 2);
  Frames();
  EXPECT_EQ(foe->GetHp(), 3);
  EXPECT_NE(foe->GetRotationY(), 0.777);
  EXPECT_THAT(SentOf("s_add_hp"), IsEmpty());
}

TEST_F(CombatRpcTest, NoCommandBreaksAFighter) {
  for (const double number : {0.0, 1.0, -1.0, 2e9, 1e300}) {
    for (int code = 0; code <= 21; ++code) {
      Table numbers;
      for (int i = 0; i < (code % 2 ? 19 : 5); ++i) numbers.Push(number);
      const Table texts = Table::List({"idle", "待机", "1,x,-5"});
      for (const ObjUid uid : {+kHero, +kFoe}) {
        Call("c_sync_fightercmd",
             {Table::List({FighterCmd{uid, code, 0, numbers, texts, numbers, texts}.ToTable()})});
      }
      Frames(2);
      ASSERT_THAT(errors, IsEmpty()) << code << ' ' << number;
    }
  }
}

}  // namespace
