/*
 * Tests what is laid over a scene: changes of combat power, level-ups, auto move, the way to
 * another city, buffs, notices and risen attributes. Most tests show a scene, drive SceneUnitMgr()
 * or AttrChangeMgr(), let time pass and compare the texts that On() gathers from one layer. On()
 * reads the current scene, so a scene has to be shown before it is called.
 */
#include "screen/view/hudUnits.h"

#include "host/gui/label.h"
#include "screen/view/services.h"
#include "screen/view/viewFixture.h"

using testing::HasSubstr;

namespace {

class HudUnitsTest : public ViewsTest {
 protected:
  // The texts on a layer of the current scene, one a line.
  std::string On(Name layer) {
    std::string texts;
    Collect(*sceneMgr().GetCurScene()->GetUiLayer(layer), texts);
    return texts;
  }

 private:
  static void Collect(const Node& node, std::string& texts) {
    // A hidden node ends the descent, so labels below it are left out even if they are visible
    // themselves. An empty label still adds its line break, which is why some expected texts hold
    // bare "\n".
    if (!node.IsVisible()) return;
    if (const auto* const label = dynamic_cast<const Label*>(&node))
      texts += label->GetText() + "\n";
    for (const Node* child : node.ChildNodes()) Collect(*child, texts);
  }
};

TEST_F(HudUnitsTest, CombatPowerShowsInTheCityWhoseScreenIsOpen) {
  struct Screens : HeroPowerService {
    bool IsOpen() const override { return isOpen; }
    bool isOpen = true;
  };
  Screens& screens = client.Add<Screens>();
  client.Provide<HeroPowerService>(screens);
  const auto shows = [this](double from, double to, bool isMercenary = false) {
    // A change left over from the call before would otherwise count as the result of this one.
    SceneUnitMgr().ClearFightUnit();
    SceneUnitMgr().ShowFightChange(from, to, isMercenary);
    return !On("NOTICE").empty();
  };
  Show("MainScene", 1);
  EXPECT_FALSE(shows(1000, 1200));
  SceneUnitMgr().ChangeFightSwitch(true);
  EXPECT_TRUE(shows(1000, 1200));
  EXPECT_FALSE(shows(1000, 1000));
  // While the hero's screen is open the mercenary's change stays away. Once isOpen is false it is
  // the other way round.
  EXPECT_FALSE(shows(1000, 1200, true));
  screens.isOpen = false;
  EXPECT_FALSE(shows(1000, 1200));
  EXPECT_TRUE(shows(1000, 1200, true));
  Seconds(3);
  EXPECT_EQ(On("NOTICE"), "");
  Show("CombatScene", 2);
  // The same call showed something in the city, so here it is the combat scene that keeps it out.
  EXPECT_FALSE(shows(1000, 1200, true));
}

TEST_F(HudUnitsTest, HeldBackChangesShowAsOne) {
  Show("MainScene", 1);
  SceneUnitMgr().ChangeFightSwitch(true);
  SceneUnitMgr().DelaySwitch(true);
  SceneUnitMgr().ShowFightChange(1000, 1100, true);
  // The two steps join end to end: 1000 to 1100 and 1100 to 1300 make 1000 to 1300, hence the
  // single +300 below.
  SceneUnitMgr().ShowFightChange(1100, 1300, true);
  EXPECT_EQ(On("NOTICE"), "");
  struct Screens : HeroPowerService {
    bool IsOpen() const override { return true; }
  };
  // An open screen turns away a mercenary's change that arrives while it is open. This one arrived
  // earlier and must still show when it is released.
  client.Provide<HeroPowerService>(client.Add<Screens>());
  SceneUnitMgr().DelaySwitch(false);
  EXPECT_THAT(On("NOTICE"), HasSubstr("+300"));
}

TEST_F(HudUnitsTest, LevelsThatFollowEachOtherShowAsOne) {
  // Going from 5 to 7 opens the entries of levels 6 and 7, where ShowName "guild" wins over Name
  // "x". Of the later ones only the next, "nest" at 8, is announced: the line break right after it
  // in the check shows that "late" does not follow.
  Write("openfunc_cfg", R"(
    OpenCfg = {
      [1] = { Name = "shop", TeamLvRe = 6 }, [2] = { Name = "x", ShowName = "guild", TeamLvRe = 7 },
      [3] = { Name = "nest", TeamLvRe = 8 }, [4] = { Name = "late", TeamLvRe = 9 },
    })");
  hub->hero.emplace().SetStrength(50);
  Show("MainScene", 1);
  SceneUnitMgr().ShowLevelUp(5, 6);
  SceneUnitMgr().ShowLevelUp(6, 7);
  Frames(3);
  const std::string texts = On("View");
  EXPECT_THAT(texts, HasSubstr("战队等级        5"));
  EXPECT_THAT(texts, HasSubstr("当前体力        50 → #c84e07a#t090#n"));
  EXPECT_THAT(texts, HasSubstr("shop、guild"));
  EXPECT_THAT(texts, HasSubstr("即将开放#rnest\n"));

  Seconds(0.4);  // for a moment a new scene ignores taps
  Tap(100, 100);
  Frames(3);
  EXPECT_EQ(On("View"), "");
  // Closing the panel must also end its turn in the queue, or later pop-ups would wait behind it.
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(HudUnitsTest, WhatManyLevelsOpenFitsOnTheBoard) {
  Show("MainScene", 1);
  clsTeamLvUpPanel panel;
  panel.OnCreate([] {});
  // 45 names make a far longer list than a level-up usually brings, so the board has to grow and
  // still stay within the 720 units of the screen.
  panel.UpdateView({.OpenFuncs = std::vector<std::string>(45, "一项功能")});
  const Node& board = panel.Comp("Board");
  const double edge = board.GetSize().h / 2;
  EXPECT_GT(board.GetPosition().y - edge, 0);
  EXPECT_LT(board.GetPosition().y + edge, 720);
  // The labels are placed from the middle of the board, so its upper edge is -edge. From there,
  // end moves down to the foot of each text in turn.
  double end = -edge;
  for (const Name name : {"LabTitle", "LabMaxLv", "LabOpen", "LabSoon", "LabHint"}) {
    const Label& label = panel.Comp<Label>(name);
    const double top = label.GetPosition().y - label.GetSize().h / 2;
    EXPECT_GE(top, end) << name.Str();
    // The height of the text counts, not that of the label, because a long text can run over its
    // box. A label at 0 that is 40 high starts at -20, and a text of 30 moves end to 10.
    end = top + label.TextSize().h;
  }
  EXPECT_LE(end, edge);
}

TEST_F(HudUnitsTest, OnlyItsOwnSceneTakesThePopUpAlongAndTheQueueGoesOn) {
  Show("MainScene", 1);
  SceneUnitMgr().ShowLevelUp(5, 6);
  Frames(2);
  // Going to another scene and back must leave the pop-up of the first one in place.
  Show("CampScene", 2);
  Show("MainScene", 1);
  EXPECT_TRUE(popupMgr().ExsitPopup());
  // With its scene the pop-up goes too, and the queue must not go on waiting for it.
  sceneMgr().DestroyAll();
  EXPECT_FALSE(popupMgr().ExsitPopup());
}

TEST_F(HudUnitsTest, AutoMoveFlashIsThereOnce) {
  Show("MainScene", 1);
  const Ref<Node> layer = sceneMgr().GetCurScene()->GetUiLayer("View");
  SceneUnitMgr().ShowAutoMoveUnit(true);
  // Asking twice must not add a second node to the layer.
  SceneUnitMgr().ShowAutoMoveUnit(true);
  EXPECT_EQ(layer->ChildNodes().size(), 1u);
  EXPECT_TRUE(SceneUnitMgr().IsInAutoMove());
  SceneUnitMgr().ShowAutoMoveUnit(false);
  EXPECT_FALSE(SceneUnitMgr().IsInAutoMove());
}

TEST_F(HudUnitsTest, TheWayToAnotherCityNamesWhatIsSought) {
  Show("MainScene", 1);
  Write("map_res_cfg", R"([7] = { Name = "港口" })");
  Write("npc_cfg", R"(ConstInfo = { NPC_配置表 = { [3] = { Name = "船长" } } })");
  SceneUnitMgr().ShowSwitchSceneUnit(7);
  EXPECT_EQ(On("MENU"), "目标在港口\n前 往\n");
  // With an NPC given, its name takes the place of the general word in the text above.
  SceneUnitMgr().ShowSwitchSceneUnit(7, 3);
  EXPECT_EQ(On("MENU"), "船长在港口\n前 往\n");
  Write("stage/stage_cfg", R"(BaseStageCfg = { [9] = { Name = "灯塔" } })");
  // The empty second argument leaves the NPC out, so the third one supplies the name, from the
  // stage table.
  SceneUnitMgr().ShowSwitchSceneUnit(7, {}, 9);
  EXPECT_EQ(On("MENU"), "灯塔在港口\n前 往\n");
  SceneUnitMgr().ShowSwitchSceneUnit();
  EXPECT_EQ(On("MENU"), "");
}

TEST_F(HudUnitsTest, BuffsGoWithTheLastOne) {
  Write("buff", R"(BuffInfo = { [7] = { BuffIcon = "通用_数字底" } })");
  Show("CombatScene", 2);
  SceneUnitMgr().ShowBuffUnit(7, 3, 20);
  SceneUnitMgr().ShowBuffUnit(8, 1, 9999);
  // Each buff brings three labels. Buff 7 fills two of them with its count and its seconds. Buff 8
  // leaves all of its own empty: a count of 1 and a time of 9999 are not written out.
  EXPECT_EQ(On("UI"), "3\n20\n\n\n\n\n");
  // 20 - 5.5 leaves 14.5 seconds, which reads as 15.
  Seconds(5.5);
  // A call with nothing but the id takes the buff away.
  SceneUnitMgr().ShowBuffUnit(8);
  EXPECT_EQ(On("UI"), "3\n15\n\n");
  SceneUnitMgr().ShowBuffUnit(7);
  EXPECT_EQ(On("UI"), "");
}

TEST_F(HudUnitsTest, ABuffTellsWhatItDoesWheneverItGrows) {
  Write("buff", R"(BuffInfo = {
    [7] = { CombatTipsStr = "伤害加深%d%%", CombatTipsNum = 20, ViewOverlay = true },
    [8] = { CombatTipsStr = "攻速提高%d%%", CombatTipsNum = 60, ViewPriority = 1 },
  })");
  Show("CombatScene", 2);
  SceneUnitMgr().ShowBuffUnit(7, 1, 9999);
  EXPECT_THAT(On("UI"), HasSubstr("伤害加深20%"));
  // The number in the tip is CombatTipsNum times the count: 20 * 1 = 20 before, 20 * 3 = 60 now.
  SceneUnitMgr().ShowBuffUnit(7, 3, 9999);
  EXPECT_THAT(On("UI"), HasSubstr("伤害加深60%"));
  Seconds(1);
  SceneUnitMgr().ShowBuffUnit(8, 1, 9999);
  EXPECT_THAT(On("UI"), AllOf(HasSubstr("攻速提高60%"), Not(HasSubstr("伤害加深"))));
  // The first child of the layer holds the icons. Buff 8 came second, but its ViewPriority puts it
  // to the left of buff 7.
  const auto icons = sceneMgr().GetCurScene()->GetUiLayer("UI")->ChildNodes()[0]->ChildNodes();
  EXPECT_GT(icons[0]->GetPosition().x, icons[1]->GetPosition().x) << "the second counts for more";
  Seconds(2.5);
  // The count was 3 already, so nothing grew and no tip is told again.
  SceneUnitMgr().ShowBuffUnit(7, 3, 9999);
  EXPECT_THAT(On("UI"), Not(AnyOf(HasSubstr("攻速"), HasSubstr("伤害"))));
}

TEST_F(HudUnitsTest, NoticesStandInARowUntilTheyEnd) {
  const auto places = [](const std::vector<Name>& keys) {
    std::vector<double> xs;
    for (const Name key : keys) {
      const Ref<clsNoticeItem> item = SceneUnitMgr().GetNoticeUnitByKey(key);
      // 0 stands for a notice that has no unit on the scene.
      xs.push_back(item ? item->GetPosition().x : 0);
    }
    return xs;
  };
  int taps = 0;
  const Notice notice{.IconRes = "通用_数字底", .Count = 2, .Callback = [&] { ++taps; }};
  Show("CombatScene", 2);
  // In combat the notice is only remembered. UpdateNoticeUnit() puts it up once a city is shown.
  SceneUnitMgr().AddNoticeUnit("a", notice);
  EXPECT_THAT(places({"a"}), ElementsAre(0));
  Show("MainScene", 1);
  SceneUnitMgr().UpdateNoticeUnit();
  Notice soonOver = notice;
  soonOver.EndTime = TimeMgr().GetTime() + 60;
  SceneUnitMgr().AddNoticeUnit("b", soonOver);
  SceneUnitMgr().AddNoticeUnit("c", notice);
  EXPECT_THAT(places({"a", "b", "c"}), ElementsAre(620, 700, 780));
  Seconds(0.4);
  Tap(620, 596);
  EXPECT_EQ(taps, 1);

  SceneUnitMgr().RemoveNoticeUnit("a");
  // The others close the gap: each moves one place of 80 to the left.
  EXPECT_THAT(places({"a", "b", "c"}), ElementsAre(0, 620, 700));
  Seconds(61);
  // This clears the units but not the remembered notices. The update builds them anew without "b",
  // whose 60 seconds are over, so "c" takes the first place.
  SceneUnitMgr().ClearAllUnits();
  SceneUnitMgr().UpdateNoticeUnit();
  EXPECT_THAT(places({"b", "c"}), ElementsAre(0, 620));
}

TEST_F(HudUnitsTest, AsManyNoticesShowAsHaveRoom) {
  constexpr int kRoom = 8, kAll = 12;
  Show("MainScene", 1);
  const auto nameOf = [](int i) { return Name("notice" + std::to_string(i)); };
  const auto isShown = [&](int i) { return SceneUnitMgr().GetNoticeUnitByKey(nameOf(i)).Alive(); };
  for (int i = 0; i < kAll; ++i)
    SceneUnitMgr().AddNoticeUnit(nameOf(i), {.IconRes = "通用_数字底"});
  EXPECT_TRUE(isShown(kRoom - 1));
  // Counting starts at 0, so with room for 8 the last one shown is 7 and 8 is the first to wait.
  EXPECT_FALSE(isShown(kRoom));
  SceneUnitMgr().RemoveNoticeUnit(nameOf(0));
  EXPECT_TRUE(isShown(kRoom));
  EXPECT_FALSE(isShown(kRoom + 1));
}

TEST_F(HudUnitsTest, AttributesThatRoseAreListed) {
  TestHeroData& hero = hub->hero.emplace();
  hero.SetFighting(1000);
  hero.SetMaxOp(80);
  Show("MainScene", 1);
  // Remembers the values under this key. Showing the changes compares them with the present ones,
  // 1050 - 1000 = 50. The maximum set by SetMaxOp() stays the same and is not listed.
  AttrChangeMgr().RecordAttr("EQUIP_DRESS");
  hero.SetFighting(1050);
  AttrChangeMgr().ShowRecordChanges("EQUIP_DRESS");
  AttrChangeMgr().ShowRecordChanges("EQUIP_DRESS");  // the record is used up
  Frames(2);
  EXPECT_EQ(On("View"), "战斗力  1050  #c84e07a#t0+50#n\n");
  Seconds(3);
  EXPECT_EQ(On("View"), "");

  const Table change{{"Key", "Fighting"}, {"Value", -30}}, none{{"Key", "Level"}, {"Value", 0}};
  AttrChangeMgr().ShowSerChanges("LEVEL_UP", Table::List({none, change}));
  Frames(2);
  EXPECT_THAT(On("View"), HasSubstr("-30"));
  // A key that is not known raises an error that names it.
  EXPECT_THAT(ErrorOf([] { AttrChangeMgr().ShowSerChanges("NONE", {}); }), HasSubstr("NONE"));
}

TEST_F(HudUnitsTest, TheBoardOfAttributesHoldsAllItsLines) {
  for (const std::size_t lines : {1, 6}) {
    clsPlayerAttrUnit unit;
    unit.OnCreate([] {});
    unit.UpdateView(std::vector<AttrChange>(lines, {"Fighting", "战斗力", 1000, 1050, 50}));
    Seconds(0.5);  // it unfolds
    const Ref<Label> label = unit.GetCompsByName<Label>("LabAttrs");
    const Ref<Node> board = unit.GetCompsByName("Board");
    // The distance from the top of the board to the top of the text. On a board of 100, a text of
    // 60 that starts at 20 leaves 20 below, so the two margins match.
    const double above = label->ConvertToWorldSpace(0, 0).y - board->ConvertToWorldSpace(0, 0).y;
    const double below = board->GetSize().h - above - label->TextSize().h;
    EXPECT_GT(above, 0);
    EXPECT_EQ(above, below);
    unit.OnDestroy();
  }
}

}  // namespace
