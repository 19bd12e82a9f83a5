/*
 * Checks how counters, configured formulas that change one attribute, stack on a troop and come
 * off again. The fixture loads a small configuration in which Atk is 100 times Level, so an
 * untouched troop has 100. Tests add or remove counters singly or as named groups, then read Atk,
 * or Power, which follows it. Priorities set the order of work: U adds at 1, P scales at 2 and F
 * scales at 2.5.
 */
#include "attributeFixture.h"
#include "core/tableTools.h"

using testing::ElementsAre;

namespace {

class clsTroop : public clsCoreObj {
  GAME_CLASS(clsTroop, clsCoreObj)

 public:
  TMP_RESET_VAR(double, Atk)
};

class CounterTest : public AttributeFixture {
 protected:
  // RelationAttr carries a change of Level on to Atk and from there to Power. Missing has neither
  // a constant nor a formula, which gives the counter Nothing a target that must be refused.
  CounterTest() {
    Load<clsTroop>(R"cfg(
      Attribute = {
        BaseAtr = { Level = { Const = 1 }, Missing = {} },
        BuildAtr = { Atk = { Formula = "100 * Level" }, Power = { Formula = "Atk + 1" } },
      },
      RelationAttr = { Level = { Atk = true }, Atk = { Power = true } },
      AttributeCounter = {
        U = { Target = "Atk", Pri = 1, Formula = "Atk + arg1", Desc = "攻击+%d" },
        P = { Target = "Atk", Pri = 2, Formula = "Atk * (1 + arg1 / 100)", Desc = "攻击+%d%%" },
        F = { Target = "Atk", Pri = 2.5, Formula = "Atk * (1 + arg1 / 100)" },
        Nothing = { Target = "Missing", Pri = 1, Formula = "1" },
      })cfg");
  }

  void ExpectAtk(double value) { EXPECT_NEAR(troop.GetAtk(), value, 1e-9); }

  // As a member it is constructed before the constructor body runs Load, so the object exists
  // before its configuration does.
  clsTroop troop;
};

TEST_F(CounterTest, PrioritiesDecideWhatACounterSees) {
  troop.AddCounter("P", {10});
  ExpectAtk(110);
  troop.AddCounter("P", {10});
  ExpectAtk(121);
  // U comes before both P counters, so they are worked out again from the same 120 and add 12
  // each: 144. Compounding them would give 145.2.
  const int u = troop.AddCounter("U", {20});
  ExpectAtk(144);
  EXPECT_NEAR(troop.GetByName("Power").Number(), 145, 1e-9);
  troop.AddCounter("F", {10});
  ExpectAtk(158.4);
  troop.AddCounter("F", {10});
  ExpectAtk(174.24);
  EXPECT_NEAR(troop.GetByName("Power").Number(), 175.24, 1e-9);
  // Without U the value is 100 * 1.2 * 1.1 * 1.1 = 145.2. The number is then used up, so a second
  // removal returns false.
  EXPECT_TRUE(troop.DelCounter(u));
  ExpectAtk(145.2);
  EXPECT_FALSE(troop.DelCounter(u));
  EXPECT_FALSE(troop.DelCounter(99));
  ExpectAtk(145.2);
  EXPECT_TRUE(troop.ClearCounter());
  ExpectAtk(100);
}

TEST_F(CounterTest, EveryStepRaisesTheEventAndOneCallbackEnds) {
  troop.AddCounter("P", {10});
  troop.AddEvent("test", {"Atk"}, Note());
  troop.RegCounterAttrCallBack({"Atk"}, [&](clsCoreObj& object, Name attribute) {
    log.push_back("flushed " + object.GetByName(attribute).ToText());
  });
  troop.AddCounter("U", {20});
  // P is taken off first (100), then U goes on (120) and P again (132). The callback runs once,
  // after the last step.
  EXPECT_THAT(log, ElementsAre("Atk=100", "Atk=120", "Atk=132", "flushed 132"));
}

// A new base value carries its counters on, and taking one off takes only what it added.
TEST_F(CounterTest, CountersOutliveTheValueTheyChanged) {
  const int u = troop.AddCounter("U", {20});
  troop.AddCounter("P", {10});
  ExpectAtk(132);
  troop.SetByName("Level", 2);
  ExpectAtk(242);
  troop.SetByName("Level", 3);
  // At Level 3 Atk is (300 + 20) * 1.1 = 352; without U it is 300 * 1.1 = 330.
  troop.DelCounter(u);
  ExpectAtk(330);
}

TEST_F(CounterTest, GroupsAreReplacedAndSwitched) {
  const auto list = [](int add, int percent) {
    return Table::List({Table::List({"U", add}), Table::List({"P", percent})});
  };
  EXPECT_TRUE(troop.AddCounterGroup("副本加成", list(10, 10)));
  EXPECT_TRUE(troop.AddCounterGroup("副本加成", list(20, 50)));
  ExpectAtk(180);
  EXPECT_EQ(table::join(troop.GetCounterGroupDesc("副本加成"), " "), "攻击+20 攻击+50%");

  // A name that belongs to no group is passed over without an error.
  troop.DisableCounterByGroups({"副本加成", "空"});
  ExpectAtk(100);
  EXPECT_TRUE(troop.GetCounterGroupDesc("副本加成").IsNothing());
  troop.EnableCounterByGroups({"副本加成"});
  ExpectAtk(180);

  troop.DisableCounterByGroups({"副本加成"});
  // Refilling a disabled group keeps it disabled: the new +30 shows only after the groups are
  // enabled.
  EXPECT_TRUE(troop.AddCounterGroup("副本加成", list(30, 0)));
  ExpectAtk(100);
  troop.EnableAllDisableCounter();
  ExpectAtk(130);

  troop.DisableCounterByGroups({"副本加成"});
  // Despite the false result the disabled group is gone, as enabling everything afterwards brings
  // nothing back.
  EXPECT_FALSE(troop.DelCounterGroup("副本加成"));
  troop.EnableAllDisableCounter();
  ExpectAtk(100);
  EXPECT_FALSE(troop.DelCounterGroup("副本加成"));
}

TEST_F(CounterTest, ClearingLeavesTheGroupsWithoutDescriptions) {
  troop.AddCounterGroup("a", Table::List({Table::List({"U", 1})}));
  troop.ClearCounter();
  const Value descriptions = troop.GetCounterGroupDesc("a");
  EXPECT_TRUE(descriptions.IsTable());
  EXPECT_EQ(table::size(descriptions), 0u);
  EXPECT_TRUE(troop.GetCounterGroupDesc("b").IsNothing());
  troop.AddCounterGroup("a", Table::List({Table::List({"U", 2})}));
  ExpectAtk(102);
}

TEST_F(CounterTest, MistakesLeaveTheOthersApplied) {
  EXPECT_EQ(ErrorOf([&] { troop.AddCounter("没有", {}); }), "cannot found counter info:没有");
  EXPECT_THROW(troop.AddCounter("Nothing", {}), AssertError);

  // What a group got before the mistake still goes with the group.
  EXPECT_THROW(
      troop.AddCounterGroup("a", Table::List({Table::List({"U", 1}), Table::List({"没有"})})),
      AssertError);
  ExpectAtk(101);
  EXPECT_TRUE(troop.DelCounterGroup("a"));
  ExpectAtk(100);

  // A formula that fails is reported and adds nothing. So is a subscriber's error.
  troop.AddCounter("P", {10});
  // With no arg1 the formula fails, yet AddCounter does not throw; the error is counted by the
  // app.
  troop.AddCounter("U", {});
  EXPECT_EQ(client.host.app.ErrorCount(), 1);
  ExpectAtk(110);
  troop.AddEvent("test", {"Atk"}, [](const Raised&) { Fail("broken"); });
  troop.AddCounter("U", {100});
  ExpectAtk(220);
}

// Subscribers hear of every step. What they do to the counters then holds, too.
TEST_F(CounterTest, SubscribersMayChangeTheCounters) {
  const int first = troop.AddCounter("P", {10});
  troop.AddCounter("P", {20});
  troop.AddEvent("test", {"Atk"}, [&](const Raised&) {
    // Unsubscribing first keeps the changes below from calling this function again.
    troop.RemoveEvent("test");
    troop.DelCounter(first);
    troop.AddCounter("F", {100});
    troop.SetByName("Level", 2);
  });
  troop.AddCounter("U", {50});
  ExpectAtk((200 + 50) * 1.2 * 2);
  troop.ClearCounter();
  ExpectAtk(200);
}

}  // namespace
