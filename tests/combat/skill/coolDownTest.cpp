/*
 * Runs cooldown effects at chosen moments and compares the calls that reached the button "B", and
 * whether the skill counts as cooling, with what is expected. Play sets the hero's Cd attribute,
 * drops older cooldowns and walks through a list of moments on the test clock. In the expected
 * lines a ring carries the seconds left and then its full length. Other cases restore cooldowns
 * from a list of tables, or swap the skill of a button while its cooldown runs.
 */
#include "base/timeMgr.h"
#include "combat/skill/skillFixture.h"

class CoolDownTest : public SkillTest {
 protected:
  // At so many seconds the effects run; then the button "B" has shown this since the last moment.
  struct Moment {
    double at;
    std::string effects;
    Lines shown;
    bool isCooling;
  };

  void Play(double Cd, const std::vector<Moment>& moments) {
    Give(Hero(), {{"Cd", Cd}});
    Hero().casting.m_PressSlotBtnName = "B";
    CoolDowns().ClearAllCD();
    const std::int64_t start = host().time.NowMs();
    for (const Moment& moment : moments) {
      // Later moments may have no effects of their own, so the trace names the first one's.
      SCOPED_TRACE(moments[0].effects + " at " + std::to_string(moment.at));
      // The step is worked out from the clock each time, because moment.at counts from start and
      // not from the moment before.
      client.Advance(
          static_cast<int>(start + std::llround(moment.at * 1000) - host().time.NowMs()));
      Run(moment.effects, Hero(), Hero(), {}, SkillInfo::kTable.At(kSkill));
      EXPECT_EQ(buttons.Shown(), moment.shown);
      EXPECT_EQ(CoolDowns().IsInCoolDown(kSkill), moment.isCooling);
    }
  }
};

TEST_F(CoolDownTest, APlainOneIsCutByTheAttribute) {
  BeginWith({});
  // A Cd of 0.2 leaves 10 * (1 - 0.2) = 8 seconds. The last instant still counts as cooling, hence
  // true at 8 and false at 8.001.
  Play(0.2, {{0, "进入冷却(1, 10)", {"ring B 8 8 masked"}, true},
             {8, "", {}, true},
             {8.001, "", {}, false}});
  // The attribute cuts a reduction as well: after 1 second 5 of 6 are left, and 2 * 0.75 = 1.5
  // comes off, which gives 3.5.
  Play(0.25, {{0, "进入冷却(1, 8)", {"ring B 6 6 masked"}, true},
              {1, "减少冷却(990001, 2)", {"set B 3.5 6"}, true},
              {2, "清除冷却信息({ 7, 990001 })", {"block B false", "set B 0 6"}, false}});
  // A Cd above 1 stops at a length of 0 and does not go negative.
  Play(1.5, {{0, "进入冷却(1, 10)", {"ring B 0 0 masked"}, true}, {0.001, "", {}, false}});

  // The Cd of 1.5 from the Play above still holds for the first run, so it shows 0. With Cd back
  // at 0, the 3 seconds of skill 1009 come out as 0.5.
  Hero().casting.m_QuickEvade = 100;
  Run("进入冷却(1, 3)", Hero(), Hero(), {}, SkillInfo::kTable.At(1009));
  EXPECT_THAT(buttons.Shown(), ElementsAre("ring B 0 0 masked"));
  Give(Hero(), {{"Cd", 0}});
  Run("进入冷却(1, 3)", Hero(), Hero(), {}, SkillInfo::kTable.At(1009));
  EXPECT_THAT(buttons.Shown(), ElementsAre("ring B 0.5 0.5 masked"));
  DEBUG_FLAG().NOSKILLCD = true;
  Play(0, {{0, "进入冷却(1, 10)", {}, false}});
}

TEST_F(CoolDownTest, ChargesComeBackOneAPeriod) {
  BeginWith({});
  const std::string cast = "进入冷却(2, 6)";
  const Lines oneBack{"count B 1", "block B false", "ring B 6 6 open"};
  // Casting does not restart a running period: it ends at 6, the next at 12. At 13, 5 seconds are
  // left and become 3, so the period ends at 16; at 14 the last 2 are taken off and the second
  // charge is back.
  Play(0, {{0, cast, {"ring B 6 6 open", "count B 1"}, false},
           {1, cast, {"count B 0", "block B true"}, true},
           {5.9, "", {}, true},
           {6.1, "", oneBack, false},
           {7, cast, {"count B 0", "block B true"}, true},
           {12.1, "", oneBack, false},
           {13, "减少冷却(990001, 2)", {"set B 3 6"}, false},
           {14, "减少冷却(990001, 2)", {"count B 2", "block B false", "ring B 0 6 open"}, false}});
  // With 1 as the third argument the first cast already leaves 0. Passing true lets the count rise
  // to 3, above that limit; without it the count comes back to 1.
  Play(0,
       {{0, "进入冷却(2, 6, 1)", {"ring B 6 6 open", "count B 0", "block B true"}, true},
        {1, "增加充能(990001, 3, true)", {"count B 3", "block B false", "ring B 0 6 open"}, false},
        {2, "增加充能(990001, 1)", {"count B 1", "ring B 0 6 open"}, false},
        {20, "进入冷却(2, 6, 1)", {"ring B 6 6 open", "count B 0", "block B true"}, true},
        {25.9, "", {}, true}});
  Play(1, {{0, cast, {"ring B 0 0 open", "count B 1"}, false},
           {0.1, "", {"count B 2", "block B false", "ring B 0 0 open"}, false}});
}

TEST_F(CoolDownTest, AWindowCountsTowardsTheCoolDownAfterIt) {
  BeginWith({});
  const std::string cast = "进入冷却(3, 10, nil, 2, 3)";
  const Lines window{"ring B 3 3 window"};
  // The cooldown counts from the first cast, so the third one at 4 leaves 10 - 4 = 6. At 5 there
  // are 5 left, less 1, and it ends at 9.
  Play(0, {{0, cast, window, false},
           {2, cast, window, false},
           {4, cast, {"block B true", "ring B 6 6 open"}, true},
           {5, "减少冷却(990001, 1)", {"set B 4 6"}, true},
           {8.9, "", {}, true},
           {9.1, "", {}, false}});
  // Unused, the window of the second cast closes at 2 + 3 = 5 and leaves 10 - 5 = 5.
  Play(0, {{0, cast, window, false},
           {2, cast, window, false},
           {5.1, "", {"block B true", "ring B 5 5 open"}, true}});
  // A reduction inside the window shows nothing yet but is kept: 10 - 3 - 3 = 4.
  Play(0, {{0, cast, window, false},
           {1, "减少冷却(990001, 3)", {}, false},
           {3.1, "", {"block B true", "ring B 4 4 open"}, true}});
}

TEST_F(CoolDownTest, TheServersListRestoresWhatStillRuns) {
  BeginWith({});
  // One entry cast so many seconds ago, with its length in tenths. For type 2, Args1 charges are
  // topped up by one per full period, up to Args2: 13 seconds at 6 each give 1 + 2 = 3, which is
  // full. An unknown type such as 9 is ignored.
  const struct {
    int type;
    double ago;
    int tenths, Args1, Args2;
    Lines shown;
    bool isCooling;
  } cases[] = {
      {1, 2.55, 80, 0, 0, {"ring B 5.5 8 masked"}, true},
      {1, 9, 80, 0, 0, {"ring B 0 8 masked"}, false},
      {2, 2, 60, 0, 3, {"ring B 4 6 open", "count B 0", "block B true"}, true},
      {2, 7, 60, 0, 3, {"ring B 5 6 open", "count B 1"}, false},
      {2, 13, 60, 1, 3, {"ring B 0 6 open", "count B 3"}, false},
      {2, 0, 0, 0, 2, {"ring B 0 0 open", "count B 2"}, false},
      {9, 0, 80, 0, 0, {}, false},
      {3, 4, 100, 2, 3000, {"ring B 6 10 masked"}, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(&c - cases);
    CoolDowns().ClearAllCD();
    CoolDowns().ResumeCoolDownInfo(
        Table::List({Table{{"CoolDownType", c.type},
                           {"SkillId", kSkill},
                           {"CastTime", (TimeMgr().GetTime() - c.ago) * 1000},
                           {"CDTime", c.tenths},
                           {"SlotName", "B"},
                           {"Args1", c.Args1},
                           {"Args2", c.Args2}}}));
    EXPECT_EQ(buttons.Shown(), c.shown);
    EXPECT_EQ(CoolDowns().IsInCoolDown(kSkill), c.isCooling);
  }
  // The restored type 3 entry of the last round has not been cleared, yet a new cast opens a
  // window again.
  CoolDowns().SkillCoolDown(kSkill, {CoolDownType::LIMIT_CD, 10, 0, 2, 3}, "B");
  EXPECT_THAT(buttons.Shown(), ElementsAre("ring B 3 3 window"));
}

TEST_F(CoolDownTest, AReplacementShowsItsOwnCoolDownIfItHasOne) {
  BeginWith({"SkillBtnIcon = 'own', CDPos = 1, CDEffect = do 进入冷却(1, 10) end,", "", "", "",
             "SkillBtnIcon = 'other',"});
  Hero().SetId(990);
  Press(BaseSkill);
  Seconds(4);
  // Empties the record, so that the next check sees only what the replacement does.
  buttons.Shown();
  Run("替换技能(990001, 990005, true)", Hero(), Hero());
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn other", "set BaseSkillBtn 0 10"));
  EXPECT_EQ(Press(BaseSkill), Result::Cast);
  EXPECT_EQ(CastLast(), 990005);

  // Its own cooldown went on while it was replaced: 4 of 10 seconds have passed, 6 are left. Both
  // calls together show the lines of a single return.
  Run("替换技能(990001, 0, true); 替换技能(990001, 0, true)", Hero(), Hero());
  EXPECT_THAT(buttons.Shown(), ElementsAre("icon BaseSkillBtn own", "block BaseSkillBtn true",
                                           "ring BaseSkillBtn 6 10 open", "set BaseSkillBtn 6 10"));
}
