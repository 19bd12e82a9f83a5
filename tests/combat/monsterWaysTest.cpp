#include <cmath>
#include <forward_list>
#include <set>

#include "base/global.h"
#include "combat/ai/monsterAi.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/chat.h"
#include "combat/fighter/shadow.h"
#include "combat/hit/hitFixture.h"
#include "combat/services.h"
#include "combat/skill/skillComp.h"
#include "core/math.h"
#include "record/sheetRows.h"
#include "screen/render/audio.h"
#include "screen/view/settingDataMgr.h"
#include "support/tuned.h"
#include "world/worldFixture.h"

namespace {

class MonsterWaysTest : public HitTest {
 protected:
  // Columns for the row of a monster, before one of them comes.
  void GiveRow(int Id, const Table& columns) {
    const Value& row = MonsterSheetRow::kTable.At(Id).fields;
    for (const auto& [name, value] : columns) m_Given.emplace_front(row, name, value);
  }
  static std::vector<int> IdsAfterFirst() {
    std::vector<int> ids;
    for (clsSceneObj* const one : ObjsOf(ObjKind::Monster)) ids.push_back(AsFighter(one)->GetId());
    return {ids.begin() + 1, ids.end()};
  }
  static clsShadow& CastShadow(clsBaseFighter& owner) {
    shadowmgr::CreateShadowObj(owner, clsShadow::kFirstId);
    return static_cast<clsShadow&>(*ObjsOf(ObjKind::Shadow).back());
  }

 private:
  std::forward_list<Tuned> m_Given;  // the last one first
};

TEST_F(MonsterWaysTest, WhoseRowSaysSoTurnsStepByStep) {
  BeginPlain();
  GiveRow(kBrute, {{"RotateSpeed", 4}});
  clsMonster& turret = Spawn(kBrute, {0, 900});
  EXPECT_NEAR(turret.GetRotateSpeed(), math::Radians(4), 1e-9);
  EXPECT_FALSE(turret.turning.RotateTo(turret.GetRotationY(), false));  // half a turn
  EXPECT_TRUE(FramesUntil([&] { return !turret.turning.IsRotating(); }));
}

TEST_F(MonsterWaysTest, MinionsComeInTurnAndWithinBothLimits) {
  BeginPlain();
  GiveRow(kBrute, {{"CallList", Table::List({1, 2})},
                   {"CallNum", 3},
                   {"CallMaxNum", 5},
                   {"CallDist", 400},
                   {"CallRadius", 10}});
  clsMonster& boss = Spawn(kBrute, {0, 900});
  boss.minions.CallMonster();
  EXPECT_THAT(IdsAfterFirst(), ElementsAre(1, 2, 1));
  EXPECT_LT(GroundDistance(ObjsOf(ObjKind::Monster)[1]->GetPosition(), Hero().PointAhead(500)), 20);
  EXPECT_FALSE(boss.minions.HasMonsterToCall());
  WaitForModel(*ObjsOf(ObjKind::Monster)[1]);

  for (const std::vector<int>& next : {std::vector{2, 1}, std::vector<int>()}) {
    for (const clsSceneObj* const one : ObjsOf(ObjKind::Monster)) {
      if (one != &boss) simulation().OnObjDie(one->GetObjUid());
    }
    boss.minions.CallMonster();
    EXPECT_EQ(IdsAfterFirst(), next);
  }
}

TEST_F(MonsterWaysTest, TheMusicThatABossHasLoweredIsBackInTheCity) {
  BeginPlain();
  Seconds(2);
  const double before = audio().GetBgMusicVolume();
  Spawn(kBrute).StartEnterFighting(0, 0, 1);
  ASSERT_LT(audio().GetBgMusicVolume(), before);
  stage::Leave(stage::LeaveFrom::Exit);
  ASSERT_TRUE(FramesUntil([] { return sceneMgr().IsMainScene() && !loading().IsLoading(); }));
  Seconds(2);
  EXPECT_EQ(audio().GetBgMusicVolume(), before);
}

TEST_F(MonsterWaysTest, TheMusicKeepsToThePlayersVolumeWhoeverFalls) {
  BeginPlain();
  settingDataMgr().SettingData.SetBgMusicVolume(0.3);
  settingDataMgr().ApplyAll();
  const double chosen = audio().GetBgMusicVolume();
  clsMonster& monster = Spawn(kBrute);
  monster.StartEnterFighting(0, 0, 1);
  EXPECT_LT(audio().GetBgMusicVolume(), chosen);
  monster.DoDead();
  EXPECT_EQ(audio().GetBgMusicVolume(), chosen);
}

TEST_F(MonsterWaysTest, WhoHasLinesOfItsOwnKeepsToThemUnlessItIsACompanion) {
  BeginPlain();
  const Table always{{"ChatProbability", Table{{1, 100}, {2, 100}, {9, 100}}}};
  GiveRow(kDuellist, always);
  GiveRow(kBrute, always);
  const auto heard = [](auto draw, int Id, int occasion) {
    std::set<const ChatLine*> lines;
    for (int i = 0; i < 2000; ++i) lines.insert(draw(Id, occasion));
    lines.erase(nullptr);
    return lines.size();
  };
  EXPECT_EQ(heard(DrawMonsterLine, kMelee, 1), 0u);
  EXPECT_EQ(heard(DrawMonsterLine, kDuellist, 1), 4u);
  EXPECT_EQ(heard(DrawMonsterLine, kDuellist, 2), 3u);
  EXPECT_EQ(heard(DrawMonsterLine, kDuellist, 9), 0u);
  EXPECT_EQ(heard(DrawMonsterLine, kBrute, 1), 1u);
  EXPECT_EQ(heard(DrawMercenaryLine, 35012, 2), 1u);
  EXPECT_EQ(heard(DrawMercenaryLine, 35008, 2), 2u);
}

TEST_F(MonsterWaysTest, ASkillShowsTheBarAndALineOverIt) {
  BeginPlain();
  GiveRow(kBrute, {{"ChatProbability", Table{{1, 100}}}});
  clsMonster& brute = Spawn(kBrute);
  Run("显示血条(Attacker); 技能说话(1)", brute, brute);
  Frames(10);
  EXPECT_TRUE(Shows("我的锤子正闲得慌。"));
  clsMonster& other = Spawn(kBrute);  // has nothing else to say
  Run("显示血条(Attacker); 技能说话(1)", other, other);
  Frames(10);
  EXPECT_EQ(std::ranges::count(Texts(), "#l4我的锤子正闲得慌。") +
                std::ranges::count(Texts(), "我的锤子正闲得慌。"),
            1);
  Run("显示血条(Attacker, false)", brute, brute);
  Frames();
  EXPECT_FALSE(Shows("我的锤子正闲得慌。"));
}

TEST_F(MonsterWaysTest, WhomAStageStrengthensBeginsWhole) {
  constexpr int kDoubledHealth = 90022;
  static StageRow strengthening;
  strengthening.MonsterBuffs = {Id<BuffRow>(kDoubledHealth)};
  BeginPlain();
  const double plain = Spawn().GetMaxHp();
  stage::InstMgr().Enter(strengthening, 990, 0, 0);
  const clsMonster& monster = Spawn();
  EXPECT_EQ(monster.GetMaxHp(), plain * 2);
  EXPECT_EQ(monster.GetHp(), monster.GetMaxHp());
}

TEST_F(MonsterWaysTest, ASecretKeyMakesMonstersStrongerAndBringsAffixes) {
  struct Room : TeamService {
    Table GetExtraInfo() const override {
      return Table::List(
          {Table{{"Key", "Key"}, {"Value", "2"}}, Table{{"Key", "Affix"}, {"Value", 1}}});
    }
  } room;
  static StageRow secret;
  secret.type = STAGE_SECRET_TYPE;
  BeginPlain();
  stage::InstMgr().Enter(secret, 990, 0, 0);
  const double plain = Spawn(kMelee, {0, 900}).GetMaxHp();
  client.Provide<TeamService>(room);
  clsMonster& monster = Spawn();
  EXPECT_EQ(monster.GetHp(), std::floor(plain * 1.8));

  global().IsSyncControl = true;
  monster.DoDead();
  monster.DoDead();
  EXPECT_EQ(Hero().GetHp(), Hero().GetMaxHp() - monster.GetAtk());
}

TEST_F(MonsterWaysTest, AWandererStrollsInTheCityAndNotInABattle) {
  LogIn();
  GiveRow(kMelee, {{"ClientWander", 300}});
  const Vec3 home = BoundHero()->GetPosition();
  serverMessages().Handle("c_create_monster_ver", {777, home.x, home.z, 1, 0, 0, 0, 0});
  serverMessages().Handle("c_get_monster_info",
                          {Table{{"Uid", 777}, {"Id", kMelee}, {"DataVer", 1}}, home.x, home.z});
  ASSERT_TRUE(FramesUntil([] { return FindFighter(777); }));
  double farthest = 0;
  for (int frame = 0; frame < 900; ++frame, Frames()) {
    farthest = std::max(farthest, GroundDistance(FindFighter(777)->GetPosition(), home));
  }
  EXPECT_GT(farthest, 0);
  EXPECT_LT(farthest, 300 * std::numbers::sqrt2 + 1);

  BeginPlain();
  const clsMonster& fighter = Spawn();
  EXPECT_FALSE(FramesUntil([&] { return fighter.IsWalking(); }, 300));
}

TEST_F(MonsterWaysTest, AShadowLooksLikeItsOwnerAndStrikesInItsName) {
  BeginPlain().RefreshModelShow(0, {{"weapon", 5001}, {"gun", 5002}});
  Hero().GetCompObj<clsSkillComp>()->m_ShadowSkillInfo =
      std::make_shared<SkillActionInfo>(SkillActionInfo{.Id = 7, .Idx = 2, .Level = 4});
  shadowmgr::CreateShadowObj(Hero(), clsShadow::kFirstId - 1);
  EXPECT_THAT(ObjsOf(ObjKind::Shadow), IsEmpty());

  clsShadow& shadow = CastShadow(Hero());
  WaitForModel(shadow);
  EXPECT_EQ(ToAttachList(shadow.GetAttach()), (AttachList{{"weapon", 5001}}));
  EXPECT_EQ(shadow.GetRunSpeed(), 100);
  for (const clsMonsterSkill& skill : shadow.GetAiMgr()->skills.GetSkillDatas()) {
    EXPECT_FALSE(skill.IsCooling());
  }
  HitInfo hit;
  shadow.OnAttack(hit);
  EXPECT_EQ(hit.Attacker, &Hero());
  EXPECT_EQ(std::tuple(hit.SkillId, hit.SkillIdx, hit.SkillLevel), std::tuple(7, 2, 4));
}

TEST_F(MonsterWaysTest, AShadowFightsByItselfAndOutlivesItsOwner) {
  BeginPlain();
  clsMonster& owner = SpawnDummy({300, 0});
  const clsMonster& enemy = SpawnDummy({300, 200});
  const Ref<clsShadow> shadow = &CastShadow(owner);
  simulation().OnObjDie(owner.GetObjUid());
  DEBUG_FLAG().PAUSEAI = false;
  EXPECT_TRUE(FramesUntil([&] { return enemy.GetHp() < enemy.GetMaxHp(); }));
  if (shadow) shadow->SelfDestroy();
  Frames(3);
  EXPECT_FALSE(shadow);
}

}  // namespace
