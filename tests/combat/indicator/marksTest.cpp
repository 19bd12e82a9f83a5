#include "combat/buff/buffMgr.h"
#include "combat/indicator/guideComp.h"
#include "combat/indicator/indicatorFixture.h"
#include "combat/indicator/smallIconComp.h"
#include "combat/indicator/titleComp.h"
#include "world/overhead/nameComp.h"
#include "world/overhead/nameRows.h"
#include "world/overhead/titleNpcComp.h"

namespace {

using testing::Contains;
using testing::IsSupersetOf;
using testing::Not;
using testing::SizeIs;

TEST(EdgeIcon, StandsAtTheEdgeBeyondWhichItsOwnerIs) {
  EXPECT_FALSE(PlaceEdgeIcon({0, 300, 0}));
  const std::pair<Vec3, EdgeIconPlace> cases[] = {
      {{-1, 300, 9}, {{50, 300}, {12, 300}, 90, 128}},
      {{-300, 900, 9}, {{50, 695}, {12, 695}, 90, 255}},
      {{1500, -40, 9}, {{1230, 25}, {1268, 25}, 270, 128}},
      {{400, 800, 9}, {{400, 670}, {400, 708}, 0, 255}},
      {{640, -5, 9}, {{640, 50}, {640, 12}, 180, 128}},
      {{2000, 100, -9}, {{1255, 670}, {1255, 708}, 0, 128}}};
  for (const auto& [seen, wanted] : cases) {
    const EdgeIconPlace got = PlaceEdgeIcon(seen).value();
    EXPECT_EQ(std::tie(got.board, got.arrow, got.rotation, got.alpha),
              std::tie(wanted.board, wanted.arrow, wanted.rotation, wanted.alpha))
        << seen.x << " " << seen.y;
  }
}

using MarksTest = IndicatorTest;

TEST_F(MarksTest, TheReticleClosesInAndFadesWhenItIsReleased) {
  Begin();
  clsMonster& monster = SpawnShown();
  ShowLockComp(&monster, true);
  const Ref<Node> reticle = Cur3DScene()->m_HpStrandNode->Children().back();
  EXPECT_EQ(reticle->GetSize().w, 410);
  Frames(3);
  ShowLockComp(&monster, true);
  Frames(3);
  EXPECT_EQ(reticle->GetSize().w, 200);
  EXPECT_EQ(reticle->GetAlpha(), 255);
  ShowLockComp(&monster, false);  // as the choice that is made anew in every tenth frame does
  ShowLockComp(&monster, true);
  Frames();
  EXPECT_EQ(reticle->GetSize().w, 200);
  ShowLockComp(&monster, false);
  Frames(7);
  EXPECT_FALSE(reticle->IsVisible());
}

TEST_F(MarksTest, TheTargetsFrameShowsOnlyAroundABarThatShows) {
  Begin();
  clsMonster& monster = SpawnDummy();
  CurBattle()->SetRemindEnemy(&monster);
  Frames();
  EXPECT_THAT(Seen(), Not(Contains("target")));
  RevealIndicators(monster);
  Frames();
  EXPECT_THAT(Seen(), Contains("target"));
}

TEST_F(MarksTest, ANameComesBackAfterAFace) {
  Begin();
  clsMonster& monster = SpawnShown({0, 150}, kDuellist);
  clsNameComp::CreateFace(monster, "buff_眩晕", 1, true);
  EXPECT_THAT(Seen(), testing::AllOf(Contains("buff_stun"), Not(Contains("流浪剑客"))));
  monster.GetCompObj<clsNameComp>()->RemoveFace();
  EXPECT_THAT(Seen(), testing::AllOf(Not(Contains("buff_stun")), Contains("流浪剑客")));
}

TEST_F(MarksTest, ABuffFlashesOverItsOwnerAndAGaugeStays) {
  Write("buff/test",
        R"(BuffInfo = { [990001] = {
    Name = "毒", BuffIcon = "buff_中毒", BuffType = "减益", ViewMode = 3, { Life = 60 } } })");
  Begin();
  clsMonster& monster = SpawnShown();
  const Value uid = monster.GetUid();
  SpawnShown({200, 150});
  monster.GetBuffMgr().AddBuff(990001, {});
  Frames(2);
  EXPECT_THAT(Seen(), Contains("buff_poison").Times(1));

  const auto seenAfter = [&](const Args& event, double seconds) {
    Cur3DScene()->DispatchEvent("BUFF_VIEW_EVENT_HEAD", event);
    Seconds(seconds);
    return Seen(overhead::Layer("CTRL3D")->Children().back());
  };
  EXPECT_THAT(seenAfter({uid, 1, 990001, 7, 5}, 2),
              ElementsAre("buff_poison", "buff_frame_red", "x07"));
  EXPECT_THAT(seenAfter({uid, 1, 990001, 123, 5}, 2), Contains("x123"));
  EXPECT_THAT(seenAfter({uid, 2, 990001, 1, 5, "50", "100"}, 2),
              ElementsAre("毒", "back_gauge", "blue 50"));
  EXPECT_THAT(seenAfter({uid, 2, 990001, 1, 5, 51, 100}, 1), Contains("purple 51"));
  EXPECT_THAT(seenAfter({uid, 2, 990001, 1, 5, 0, 100}, 1), IsEmpty());
}

// ---- Plates

using PlateTest = IndicatorTest;

TEST_F(PlateTest, APlayersPlateFollowsItsRecord) {
  LogIn();
  Frames(3);
  clsUserData& record = *UserMgr().Hero();
  const auto plate = [] { return Seen(Cur3DScene()->m_OwerStrandNode); };
  record.SetName("阿#r霄");
  record.SetGuildName("");
  record.SetUsedHonorId(-1);
  EXPECT_THAT(plate(), ElementsAre("plate", "阿＃r霄", "rank"));

  record.SetGuildName("北风");
  record.SetUsedHonorId(3);
  EXPECT_THAT(plate(), IsSupersetOf({"<北风>", "百战之士"}));
  record.SetUsedHonorId(35);
  EXPECT_EQ(Hero().GetCompObj<clsTitleComp>()->GetTitlePosAndSize(), (Vec2{-5, -64}));
  record.SetGuildName("");
  record.SetUsedHonorId(-1);
  EXPECT_THAT(plate(), SizeIs(3));

  EnterStage();
  EXPECT_THAT(plate(), IsEmpty());
}

struct QuestsOfOneNpc : NpcQuestService {
  Mark GetMark(int NpcId) const override { return NpcId == id ? mark : Mark::None; }
  void UpdateFete(int NpcId, const Ref<Node>& panel) override {
    if (NpcId == id && panel->Children().empty()) overhead::AddSprite(panel, "buff_强化");
  }

  int id = 0;
  Mark mark = Mark::None;
};

TEST_F(PlateTest, AnNpcShowsItsNameAndWhatTheQuestsWantBesideItsFestiveMarker) {
  auto& quests = client.Add<QuestsOfOneNpc>();
  client.Provide<NpcQuestService>(quests);
  LogIn();
  ASSERT_TRUE(FramesUntil([] { return !ObjsOf(ObjKind::Npc).empty(); }));
  const clsSceneObj& npc = *ObjsOf(ObjKind::Npc).front();
  quests.id = npc.GetByName("Id").Int();
  const clsTitleNpcComp& plate = *npc.GetCompObj<clsTitleNpcComp>();

  using enum NpcQuestService::Mark;
  const std::pair<NpcQuestService::Mark, Lines> steps[] = {
      {Accept, {"buff_boost", "quest_accept", "clear"}},
      {Submit, {"buff_boost", "quest_submit", "clear"}},
      {Story, {"buff_boost", "step_scene", "clear"}},
      {None, {"buff_boost"}}};
  for (const auto& [mark, seen] : steps) {
    quests.mark = mark;
    Frames(16);
    EXPECT_EQ(Seen(plate.GetStatusPanel()), seen);
  }
  EXPECT_THAT(Seen(plate.GetBasePanel()->Children()[0]), Contains(npc.GetByName("Name").ToText()));
}

TEST_F(PlateTest, WhoeverStandsBehindAnotherHasHisNameAboveThatOnes) {
  const auto name = [] {
    const Hold<Node> plate = host().gui.CreatePanel(), line = host().gui.CreatePanel();
    const Hold<Label> text = host().gui.CreateLabel();
    text->SetText("书记官");
    line->AddChild(text);
    plate->AddChild(line);
    return plate;
  };
  const Hold<Node> nearest = name(), behind = name(), third = name(), beside = name();
  EXPECT_EQ(nameRows().Lift(*nearest, {300, 200, 500}), 0);
  const double first = nameRows().Lift(*behind, {310, 195, 700});
  EXPECT_GT(first, 15);
  EXPECT_GT(nameRows().Lift(*third, {305, 190, 900}), first + 10);
  EXPECT_EQ(nameRows().Lift(*beside, {500, 195, 900}), 0);
}

TEST_F(PlateTest, TheButtonsOfABarePlateCallBack) {
  Begin();
  clsMonster& monster = SpawnDummy({0, 0});
  auto& plate = monster.AddCompObj<clsTitleNpcComp>(monster, true);
  Lines taps;
  const auto tapAt = [&](const Vec2& place) {
    Frames();
    const Vec2 root = plate.GetBasePanel()->GetPosition();
    Tap(Vec2{root.x + place.x, root.y + place.y});
  };
  plate.CreateTypeIcon(2, 0, [&] { taps.push_back("step"); });
  tapAt(clsTitleNpcComp::kTypeIconPlace);
  plate.ClearAllTitle();
  plate.UpdateCombatBtnType(1, true, [&] { taps.push_back("first"); });
  plate.UpdateCombatBtnType(2, true, [&] { taps.push_back("second"); });
  tapAt({0, -70});
  EXPECT_THAT(taps, ElementsAre("step", "second"));
  EXPECT_THAT(Seen(plate.GetBasePanel()), ElementsAre("clear", "duel_busy"));
}

// ---- Arrows

using ArrowTest = IndicatorTest;

TEST_F(ArrowTest, TheNearestEnemiesWithinTheBandGetArrowsAndKeepThem) {
  Begin();
  const auto arrows = [this] {
    Frames();
    return InWorld("effect/monster_arrow.are");
  };
  SpawnDummy({0, 800});
  EXPECT_THAT(arrows(), IsEmpty());
  clsMonster& right = SpawnDummy({1200, 0});
  ASSERT_THAT(arrows(), SizeIs(1));
  EXPECT_LT(GroundDistance(arrows()[0]->GetPosition(), Hero().GetPosition() + Vec3{150, 0, 0}), 1);

  for (const double x : {-400, -200, 0, 200}) SpawnDummy({x, 1200});
  SpawnDummy({-900, 0});
  const auto pointsLeft = [](const AnimNode* arrow) { return arrow->GetPosition().x < 1900; };
  EXPECT_THAT(arrows(), SizeIs(5));
  EXPECT_EQ(std::ranges::count_if(arrows(), &AnimNode::IsVisible), 2);  // one in each direction
  EXPECT_EQ(std::ranges::count_if(arrows(), pointsLeft), 0);
  Remove(right);
  EXPECT_EQ(std::ranges::count_if(arrows(), pointsLeft), 1);
}

TEST_F(ArrowTest, WithoutEnemiesAnArrowLeadsFromStepToStep) {
  Begin(101);
  const auto arrows = [this] { return InWorld("effect/guide_arrow.are"); };
  ASSERT_TRUE(FramesUntil([] { return !ObjsOf(ObjKind::Monster).empty(); }));
  Frames(3);
  EXPECT_THAT(arrows(), IsEmpty());
  for (const clsSceneObj* const monster : ObjsOf(ObjKind::Monster)) Remove(*monster);
  Frames();
  ASSERT_THAT(arrows(), SizeIs(1));
  EXPECT_NEAR(arrows()[0]->GetPosition().z - Hero().GetPosition().z, 200, 1);

  Hero().OnGuideIdDone(1, 3);
  Frames(30);
  EXPECT_THAT(arrows(), IsEmpty());
  Frames();
  EXPECT_THAT(arrows(), SizeIs(1));
  EXPECT_EQ(Hero().GetCompObj<clsGuideComp>()->GetNearestArea(), (Vec3{1792, 0, 4608}));
  Hero().OnGuideIdDone(2, 4);
  Seconds(2);
  EXPECT_THAT(arrows(), IsEmpty());
}

}  // namespace
