#include "attributeFixture.h"
#include "core/tableTools.h"

using testing::ElementsAre;

namespace {

class clsHeroData : public clsCoreObj {
  GAME_CLASS(clsHeroData, clsCoreObj)
  ATTRIBUTE_FILES({"setting/hero_attribute"})

 public:
  SAVE_VAR(int, Level)
};

class clsSpawnData : public clsCoreObj {
  GAME_CLASS(clsSpawnData, clsCoreObj)
};

class clsHelperData : public clsCoreObj {
  GAME_CLASS(clsHelperData, clsCoreObj)
  ATTRIBUTE_FILES({"setting/first"}, {"setting/second", "Id"})
};

using AttributeTest = AttributeFixture;

TEST_F(AttributeTest, HeroAttributesFollowTheLevel) {
  clsHeroData hero;
  hero.AddEvent("test", {"Level", "MaxHp", "ExpDelta", "ExpFixVal"}, Note());
  EXPECT_EQ(hero.GetByName("MaxHp"), 10102);
  EXPECT_EQ(hero.GetByName("MaxHp"), 10102);
  EXPECT_EQ(hero.GetByName("PowerVar"), 91);
  hero.SetLevel(2);
  EXPECT_EQ(hero.GetByName("MaxHp"), 10103);
  EXPECT_EQ(hero.GetByName("ExpFixVal"), 1);
  EXPECT_THAT(log, ElementsAre("Level=1", "MaxHp=10102", "Level=2", "MaxHp=10103", "ExpDelta=0",
                               "ExpFixVal=1"));
  hero.SetByName("ExpDelta", 0.5);
  EXPECT_EQ(hero.GetByName("ExpFixVal"), 1.5);
  EXPECT_EQ(hero.GetByName("PowerVar"), 91);  // saved, not computed again
  EXPECT_THAT(hero.VarNames(SaveVars), ElementsAre("Level"_n, "PowerVar"_n));

  hero.SetLevel(hero.GetByName("MaxLevel").Int());
  EXPECT_GT(hero.GetByName("LevelExp").Int(), 12);
  hero.SetLevel(100);
  EXPECT_TRUE(hero.GetByName("MaxHp").IsNothing());
  EXPECT_EQ(hero.GetAttrByCnName("最大血量"), "MaxHp"_n);
  EXPECT_TRUE(hero.GetAttrByCnName("没有").Empty());
}

TEST_F(AttributeTest, KeyMustBeSetBeforeItIsRead) {
  Load<clsSpawnData>(R"(
    Attribute = {
      BaseAtr = { Id = { Const = 5 } },
      BuildAtr = { Hp = { SheetName = "怪物表", KeyName = "Id" } },
    },
    ConstInfo = { 怪物表 = { [1001] = { Hp = 70 } } })",
                     "Id");
  clsSpawnData monster;
  for (int again = 0; again < 2; ++again) {
    EXPECT_EQ(ErrorOf([&] { monster.GetByName("Hp"); }), "缺少关键属性值:Id");
  }
  monster.SetByName("Id", 1001);
  EXPECT_EQ(monster.GetByName("Hp"), 70);
}

// Nothing is no value: each read asks again and tells so. A subscriber may read too.
TEST_F(AttributeTest, ReadingNothingRaisesOnce) {
  Load<clsSpawnData>("Attribute = { BaseAtr = { Name = { CnName = \"名称\" } } }");
  clsSpawnData monster;
  monster.AddEvent("test", {"Name"}, Note());
  monster.AddEvent("reader", {"Name"}, [&](const Raised&) { monster.GetByName("Name"); });
  EXPECT_TRUE(monster.GetByName("Name").IsNothing());
  EXPECT_TRUE(monster.GetByName("Name").IsNothing());
  EXPECT_THAT(log, ElementsAre("Name=nil", "Name=nil"));
}

TEST_F(AttributeTest, ChangesForgetWhatDependsOnThem) {
  Load<clsSpawnData>(R"(
    Attribute = {
      BaseAtr = { Level = { Const = 1 }, Fixed = { Formula = "Level" } },
      BuildAtr = { Atk = { Formula = "Level * 10" }, Def = { Formula = "Level * 5" } },
    },
    RelationAttr = { Level = { Atk = true, Def = true, Fixed = true } })");
  clsSpawnData monster;
  const auto all = [&] {
    return Table::List(
        {monster.GetByName("Atk"), monster.GetByName("Def"), monster.GetByName("Fixed")});
  };
  const auto text = [&] { return table::join(all(), " "); };
  EXPECT_EQ(text(), "10 5 1");
  monster.AddEvent("test", {"Level"}, [&](const Raised&) { log.push_back(text()); });
  monster.SetByName("Level", 2);
  monster.SetByName("Level", 3, true);
  monster.m_NoCleanAttrList["Def"] = true;
  monster.SetByName("Level", 4);
  EXPECT_THAT(log, ElementsAre("20 10 1", "20 10 1", "40 10 1"));
}

constexpr std::string_view kChain = R"(
  Attribute = {
    TempAtr = { AtkDelta = { Const = 0 } },
    BuildAtr = { Atk = { Formula = "10 + AtkDelta" }, Dps = { Formula = "Atk * 2" } },
  })";

TEST_F(AttributeTest, AChangeReachesTheEndOfAChain) {
  Load<clsSpawnData>(kChain);
  clsSpawnData monster;
  EXPECT_EQ(monster.GetByName("Dps"), 20);
  monster.SetByName("AtkDelta", 5);
  EXPECT_EQ(monster.GetByName("Dps"), 30);
}

TEST_F(AttributeTest, AnOverrideStandsInForTheRuleOfOneObject) {
  Load<clsSpawnData>(kChain);
  clsSpawnData monster, other;
  EXPECT_EQ(monster.GetByName("Dps"), 20);
  monster.OverrideVar("Atk", 100);
  EXPECT_EQ(monster.GetByName("Dps"), 200);
  monster.SetByName("AtkDelta", 5);
  monster.ClearStore(TmpResetVars);
  EXPECT_EQ(monster.GetByName("Dps"), 200);
  monster.SetByName("Atk", 50);
  EXPECT_EQ(monster.GetByName("Dps"), 100);
  EXPECT_EQ(other.GetByName("Dps"), 20);
}

// The subscriber's change makes the value out of date while it is on its way to the reader.
TEST_F(AttributeTest, ReadGivesWhatItComputed) {
  Load<clsSpawnData>(R"(
    Attribute = { BaseAtr = { Level = { Const = 1 } }, BuildAtr = { Atk = { Formula = "Level * 10" } } },
    RelationAttr = { Level = { Atk = true } })");
  clsSpawnData monster;
  monster.AddEvent("test", {"Atk"}, [&](const Raised&) {
    monster.RemoveEvent("test");
    monster.SetByName("Level", 2);
  });
  EXPECT_EQ(monster.GetByName("Atk"), 10);
  EXPECT_EQ(monster.GetByName("Atk"), 20);
}

TEST_F(AttributeTest, FailedFormulasAreTriedAgain) {
  Load<clsSpawnData>(R"(
    Attribute = {
      BaseAtr = { Level = {} },
      BuildAtr = { Atk = { Formula = "1 + Level" }, Def = { Formula = "没有这个公式(Level) + 1" },
                   Loop = { Formula = "1 + Loop" }
}
,
})");
  clsSpawnData monster;
  for (const char* name : {"Atk", "Def", "Loop"}) {
    EXPECT_THROW(monster.GetByName(name), AssertError) << name;
  }
  monster.SetByName("Level", 2);
  EXPECT_EQ(monster.GetByName("Atk"), 3);
}

TEST_F(AttributeTest, LaterFilesAreMergedIntoTheFirst) {
  Write("first", R"(
    Attribute = { BuildAtr = { Atk = { Const = 1 }, Def = { Const = 2 } } },
    ConstInfo = { 表一 = { [7] = { Atk = 70 } } },
    Name2Atr = { 攻击 = "Atk" })");
  Write("second", R"(
    Attribute = {
      BaseAtr = { Id = {} },
      BuildAtr = { Atk = { SheetName = "表一", KeyName = "Id" } },
    },
    ConstInfo = { 表一 = { [8] = { Atk = 80 } }, 表二 = {} },
    Name2Atr = { 编号 = "Id" })");
  clsHelperData helper;
  EXPECT_EQ(helper.GetByName("Def"), 2);
  helper.SetByName("Id", 7);
  EXPECT_EQ(helper.GetByName("Atk"), 70);
  EXPECT_EQ(helper.GetAttrByCnName("攻击"), "Atk"_n);
  EXPECT_EQ(helper.GetAttrByCnName("编号"), "Id"_n);
  EXPECT_EQ(setting().Get("setting/first")["ConstInfo"]["表一"][8]["Atk"], 80);
  EXPECT_EQ(setting().Get("setting/first")["ConstInfo"]["表二"],
            setting().Get("setting/second")["ConstInfo"]["表二"]);

  classes().Of(clsHelperData::Class()).InitBySettingFile("setting/hero_attribute");
  EXPECT_TRUE(helper.GetAttrByCnName("编号").Empty());
}

TEST_F(AttributeTest, MistakesStopTheLoad) {
  const std::pair<const char*, const char*> cases[] = {
      {"a = ", "加载属性配置表失败:setting/test"},
      {"Attribute = { BaseAtr = 1 }", "加载基础属性错误"},
      {"Attribute = { BuildAtr = 1 }", "加载查表属性错误"},
      {"Attribute = { TempAtr = 1 }", "加载临时属性错误"},
      {"AttributeCounter = 1", "加载临时属性错误"},
      {"Attribute = { TempAtr = { Atk = { Formula = \"1 +\" } } }", "1 +"},
      {"AttributeCounter = { 加攻 = { Formula = \"Atk arg1\" } }",
       "属性算子公式加载错误:加攻=Atk arg1"},
  };
  for (const auto& [text, error] : cases) {
    EXPECT_EQ(ErrorOf([&] { Load<clsSpawnData>(text); }), error);
  }
}

// A class that could not load is no half class: the next use loads it.
TEST_F(AttributeTest, ClassLoadsWhenItsFilesAreThere) {
  Write("first", "Attribute = { BaseAtr = { Atk = { Const = 1 } } }");
  clsHelperData helper;
  EXPECT_EQ(ErrorOf([&] { helper.GetByName("Atk"); }), "加载属性配置表失败:setting/second");
  Write("second", "");
  EXPECT_EQ(helper.GetByName("Atk"), 1);
}

}  // namespace
