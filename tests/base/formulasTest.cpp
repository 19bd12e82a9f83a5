#include "base/formulas.h"

#include <gmock/gmock.h>

#include "base/clsCoreObj.h"
#include "base/setting.h"
#include "support/testClient.h"

namespace {

class clsFormulaFighter : public clsCoreObj {
  GAME_CLASS(clsFormulaFighter, clsCoreObj)

 public:
  SAVE_VAR(int, AttrPrint)
  SAVE_VAR(double, AllCritDelta)
  SAVE_VAR(int, SceneStageType)
};

class Formulas : public testing::Test {
 protected:
  Formulas() {
    client.Add<Classes>();
    client.Add<Setting>();
  }

  static Value Call(Name name, const Args& args) { return CONST()["Formula"][name].Call(args); }

  TestFolder folder;
  Client client{{.package = SOURCE_DIR "/package", .writable = folder / "data", .quiet = true}};
  Client::Scope scope{client};
};

TEST_F(Formulas, AreCalledByNameFromTheConstantsTable) {
  const struct {
    const char* name;
    std::vector<Value> args;
    double result;
  } cases[] = {{"重力加速度", {10}, 2.5},
               {"重力加速度", {15}, 2.5},
               {"重力加速度", {-18}, 3.24},
               {"重力加速度", {20}, 4},
               {"跳跃重力加速度", {25}, 6.25},
               {"二段跳上升重力加速度", {5}, 4},
               {"空气阻力加速度", {30}, 0},
               {"命中率", {1.25, 0.25}, 1},
               {"攻击者命中率", {60, 10}, 1.5},
               {"受击者闪避率", {60, 10}, 0.5},
               {"攻击者暴击率", {100, 10}, 0.2},
               {"攻击者精通率", {100, 10}, 0.2},
               {"物理防御率公式", {100, 10}, 0.4},
               {"法术抵抗率公式", {150, 10}, 0.5},
               {"部位防御率", {150, 0.4, false}, 0.6},
               {"部位防御率", {300, 0.4, Value()}, 1},
               {"部位闪避格挡率", {100, 0.4, true}, 0}};
  for (const auto& [name, args, result] : cases) {
    EXPECT_DOUBLE_EQ(Call(name, Args(args)).Number(-1), result) << name;
  }
}

TEST_F(Formulas, CritPointsFollowTheKindOfAttack) {
  clsFormulaFighter fighter;
  fighter.SetAllCritDelta(50);
  const struct {
    int kind;
    Value crit, magCrit;
  } cases[] = {{1, 50, 0}, {2, 0, 50}, {3, 30, 30}, {0, 0, 0}};
  for (const auto& [kind, crit, magCrit] : cases) {
    fighter.SetAttrPrint(kind);
    EXPECT_EQ(Call("通用暴击点公式", {&fighter, "Crit"}), crit) << kind;
    EXPECT_EQ(Call("通用暴击点公式", {&fighter, "MagCrit"}), magCrit) << kind;
  }
  EXPECT_TRUE(Call("通用暴击点公式", {&fighter, "Hit"}).IsNothing());
}

TEST_F(Formulas, MonstersTakeTheirTeamValueInSecretAreas) {
  clsFormulaFighter monster;
  EXPECT_EQ(Call("怪物关卡属性", {&monster, 1, 2}).Int(), 1);
  monster.SetSceneStageType(CONST()["STAGE_CONST"]["STAGE_SECRET_TYPE"].Int());
  EXPECT_EQ(Call("怪物关卡属性", {&monster, 1, 2}).Int(), 2);
  EXPECT_EQ(Call("怪物关卡属性", {Value(), 1, 2}).Int(), 1);
}

}  // namespace
