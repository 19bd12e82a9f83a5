/*
 * Checks the loading screens of a duel: the texts and companions of both sides, the progress
 * shown, and the real-time form that waits for both players. The fixture puts its own hero and
 * duel behind the services the screen asks. A test changes them, shows the loading screen, steps
 * through frames and reads the labels. Blue is the hero's side and red the opponent's.
 */
#include "screen/loadingFixture.h"

namespace {

class clsHeroRecord : public clsCoreObj {
  GAME_CLASS(clsHeroRecord, clsCoreObj)

  SAVE_VAR(Value, Uid)
  SAVE_VAR(Value, Name)
  SAVE_VAR(Value, Level)
  SAVE_VAR(Value, Fighting)
  SAVE_VAR(Value, UseMid)
};

struct HeroHub : clsUserHub {
  Ref<clsCoreObj> GetHeroUserData() const override { return hero; }
  // Points at the fixture's hero, so that changes to it show the next time the screen is put up.
  Ref<clsHeroRecord> hero;
};

struct TestArena : ArenaService {
  Duel GetDuel() const override { return duel; }
  Duel duel;
};

class ArenaLoadingTest : public LoadingTest {
 protected:
  ArenaLoadingTest() {
    client.Provide<clsUserHub>(hub);
    // Takes the place of the plain ArenaService that the base fixture added.
    client.Provide<ArenaService>(arena);
    hub.hero = &hero;
    hero.SetUid(7);
    hero.SetName("晨星");
  }
  // Level, name, combat power and rank.
  std::vector<std::string> Shown(const std::string& side) const {
    std::vector<std::string> texts;
    for (const char* label : {"LevelLabel", "NameLabel", "GSLabel", "RankLabel"}) {
      texts.push_back(TextOf(side + label));
    }
    return texts;
  }

  clsHeroRecord hero;
  HeroHub& hub = client.Add<HeroHub>();
  TestArena& arena = client.Add<TestArena>();
};

TEST_F(ArenaLoadingTest, BothSidesOfADuelAreShown) {
  LoadedScene& scene = Load("CombatScene", 1);
  // Rank -1 reads as unranked. The robot's name gets the rank 57 appended, and its power is under
  // Fight, where a player's is under Fighting.
  arena.duel = {.Rank = -1,
                .DareRankId = 57,
                .Robot = Table{{"Level", 42}, {"Name", "铁卫"}, {"Fight", 900}}};
  scene.ShowLoading({1}, true);
  EXPECT_THAT(Shown("Blue"), ElementsAre("等级 50", "晨星", "战力 5000", "未进排名"));
  EXPECT_THAT(Shown("Red"), ElementsAre("等级 42", "铁卫57", "战力 900", "排名 57"));

  arena.duel.Rank = 12;
  // The robot is still set, but an opponent goes before it, and its name stays without the number.
  // The # becomes a full-width one, or the label would take "#r" for markup.
  arena.duel.Opponent =
      Table{{"HeroInfo", Table{{"Level", 60}, {"Name", "银#r翼"}, {"Fighting", 8000}}}};
  hero.SetLevel(61);
  hero.SetFighting(7000);
  scene.ShowLoading({1}, true);
  EXPECT_THAT(Shown("Blue"), ElementsAre("等级 61", "晨星", "战力 7000", "排名 12"));
  EXPECT_THAT(Shown("Red"), ElementsAre("等级 60", "银＃r翼", "战力 8000", "排名 57"));

  // With neither robot nor opponent the red labels keep their captions and lose their values.
  arena.duel = {};
  scene.ShowLoading({1}, true);
  EXPECT_THAT(Shown("Red"), ElementsAre("等级 ", "", "战力 ", "排名 "));
}

TEST_F(ArenaLoadingTest, EachSideShowsItsCompanion) {
  Write("shape_info", R"(ShapeConfig = {
    [1] = { ShapeId = 1, ShapeType = "Root", ModelPath = "fox" },
    [2] = { ShapeId = 2, ShapeType = "Root", ModelPath = "bear" } })");
  // Row 11 sets scale, angle and pose; row 12 sets none of them and shows the defaults, scale 1
  // and a turn of -PI / 16.
  Write("yongbing_cfg", R"(ConstInfo = { 佣兵表 = {
    [11] = { ShapeId = 1, DefaultScale = 2, idleangle = 90, SystembyPose = "pose" },
    [12] = { ShapeId = 2 } } })");
  hero.SetUseMid(11);
  arena.duel.Robot = Table{{"ShapeList", Table::List({12})}};
  LoadedScene& scene = Load("CombatScene", 1);
  // An empty list, unlike no list: there is nothing to load, so the loading can end and return the
  // models.
  scene.entries.emplace();
  scene.ShowLoading({1}, true);
  const auto modelOf = [&](Name panel) {
    // The casts give null when the panel has no model texture yet, and so does modelOf.
    const auto* texture =
        dynamic_cast<const ModelTexture*>(ui->GetCompsByName<Sprite>(panel)->CustomTexture().Get());
    return texture ? Ref<Model>(dynamic_cast<Model*>(texture->Models()[0].Get())) : Ref<Model>();
  };
  Frames(2);  // they load in the background
  const Ref<Model> fox = modelOf("m_ShapePanel1"), bear = modelOf("m_ShapePanel2");
  EXPECT_EQ(fox->GetScale(), 2);
  EXPECT_DOUBLE_EQ(fox->GetRotation().y, Const::PI / 2);
  EXPECT_EQ(fox->GetClip(), "pose"_n);
  EXPECT_EQ(bear->GetScale(), 1);
  EXPECT_DOUBLE_EQ(bear->GetRotation().y, -Const::PI / 16);

  Seconds(1);
  // Once the loading is over, the pool hands out the very same fox.
  EXPECT_EQ(poolMgr().GetExtCharacter("fox", 1), fox);  // given back
  EXPECT_THAT(errors, IsEmpty());
}

TEST_F(ArenaLoadingTest, PercentsOfADuelAreWhole) {
  LoadedScene& scene = Load("CombatScene", 1);
  Seconds(1);
  scene.entries.emplace(2, PreLoadResEntry{PreLoadResEntry::Type::Effect, 1});
  scene.ShowLoading({1}, true);
  for (int i = 0; i < 3; ++i) serverMessages().Deliver("c_step", {i});
  std::vector<std::string> percents{TextOf("RedPercentLabel")};
  // Label and bar are held because the last frame takes the screen down, and both are still read
  // after it.
  const Hold<Label> label(ui->GetCompsByName<Label>("RedPercentLabel"));
  const Hold<ProgressBar> bar(ui->GetCompsByName<ProgressBar>("RedLoadProcess"));
  std::vector<double> bars;
  while (loading().IsLoading()) {
    Frames();
    percents.push_back(label->GetText());
    bars.push_back(std::round(bar->GetValue() * 100) / 100);
  }
  // Fractions are rounded up, so 86.67 shows as 87 and 93.33 as 94. The text can also trail the
  // bar: it still says 40 when the bar is at 60.
  EXPECT_THAT(percents,
              ElementsAre("0/100", "40/100", "40/100", "80/100", "87/100", "94/100", "100/100"));
  EXPECT_THAT(bars, ElementsAre(40, 60, 80, 86.67, 93.33, 100));
}

TEST_F(ArenaLoadingTest, ADuelInRealTimeWaitsForBothPlayers) {
  // The same number as DefaultRanking below: a player with this rank is shown as unranked.
  constexpr int kNever = 1001;
  Write("battlefield_cfg", "ConstCfg = { DefaultRanking = 1001 }");
  LoadedScene& scene = Load("CombatScene", 1);
  Seconds(1);
  // Forgets what loading the scene itself has sent, so the list at the end holds just this duel.
  sent.clear();
  const auto tell = [](int uid, int rank = 3) {
    UserHub().DispatchEvent("c_send_sync_arena_player_load_data",
                            {uid, 45, "名" + std::to_string(uid), 100, rank});
  };
  const auto percents = [this] {
    return TextOf("BluePercentLabel") + " " + TextOf("RedPercentLabel");
  };
  // The event is noted in the same list as the messages, which lets the end of the test check
  // their order.
  UserHub().RegisterEvent("SyncArenaInit");
  UserHub().AddEvent("test", {"SyncArenaInit"}, [this](const Raised&) { sent.push_back("begin"); });

  scene.entries.emplace();
  scene.PutUpLoading(std::make_unique<clsSyncArenaLoadingView>(), {1});
  serverMessages().Deliver("c_step", {1});
  // These two go over the connection, while step 1 was delivered directly. They stay unhandled
  // until the bars have reached 80.
  Send(2, 3);
  EXPECT_EQ(percents(), "0% 0%");
  Frames();
  EXPECT_EQ(percents(), "20% 20%");
  Frames(2);
  EXPECT_EQ(percents(), "80% 80%");
  EXPECT_EQ(steps, Count(1, 1));
  Frames();
  EXPECT_EQ(steps, Count(1, 3));  // the connection is read again

  EXPECT_FALSE(ui->GetCompsByName("RedPlayerImage")->IsVisible());
  tell(8);
  // Told twice about player 8, the screen must not take the second time for the other player: blue
  // stays at 80.
  tell(8);
  Frames();
  EXPECT_EQ(percents(), "80% 100%");
  EXPECT_TRUE(ui->GetCompsByName("RedPlayerImage")->IsVisible());
  EXPECT_THAT(Shown("Red"), ElementsAre("等级 45", "名8", "战力 100", "排名 3"));
  EXPECT_THAT(sent, IsEmpty());
  // Player 7 is the hero, so now both are ready. The screen still stays up for more than 1.5
  // seconds, and is gone within 2.5.
  tell(7, kNever);
  EXPECT_EQ(TextOf("BlueRankLabel"), "未进排名");
  Seconds(1.5);
  EXPECT_TRUE(loading().IsLoading());  // one can read who fights
  Seconds(1);
  EXPECT_FALSE(loading().IsLoading());
  EXPECT_THAT(sent, ElementsAre("entered", "begin", "ready 7"));
}

}  // namespace
