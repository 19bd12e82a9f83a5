#include "base/formulas.h"

#include <algorithm>

#include "base/clsCoreObj.h"
#include "base/setting.h"

namespace formula {

namespace {

double SpeedLoss(double speed, double least, double most) {
  return std::clamp(0.01 * speed * speed, least, most);
}

Value ByNumbers(double (*formula)(double)) {
  return Value(Function([formula](const Args& args) { return formula(args[0].Number()); }));
}

Value ByNumbers(double (*formula)(double, double)) {
  return Value(Function(
      [formula](const Args& args) { return formula(args[0].Number(), args[1].Number()); }));
}

}  // namespace

double Gravity(double speedY) { return SpeedLoss(speedY, 2.5, 4); }
double JumpGravity(double speedY) { return SpeedLoss(speedY, 6, 8); }
double DoubleJumpGravity(double speedY) { return SpeedLoss(speedY, 4, 8); }
double AirDrag(double /*speed*/) { return 0; }

double HitChance(double hitRate, double dodgeRate) { return hitRate - dodgeRate; }
double HitRate(double hit, double levelFactor) { return hit / (12 * levelFactor) + 1; }
double DodgeRate(double dodge, double levelFactor) { return dodge / (12 * levelFactor); }
double CritRate(double points, double levelFactor) { return points / (50 * levelFactor); }
double MasteryRate(double mastery, double levelFactor) { return mastery / (50 * levelFactor); }
double DefenceRate(double defence, double level) { return defence / (defence + 15 * level); }

Value CritPoints(const clsCoreObj& object, Name attribute) {
  const bool physical = attribute == "Crit"_n;
  if (!physical && attribute != "MagCrit"_n) return {};
  constexpr int kBothKinds = 3;
  const int kind = object.GetByName("AttrPrint"_n).Int();
  const double points = object.GetByName("AllCritDelta"_n).Number();
  if (kind == kBothKinds) return 0.6 * points;
  return kind == (physical ? 1 : 2) ? points : 0;
}

double MonsterStageAttr(const clsCoreObj& monster, double attr, double teamAttr) {
  const Value stageType = monster.GetByName("SceneStageType"_n);
  if (stageType.IsNothing()) return attr;
  return stageType == CONST()["STAGE_CONST"_n]["STAGE_SECRET_TYPE"_n] ? teamAttr : attr;
}

double ByPlace(const clsCoreObj& fighter, double leader, double follower) {
  return fighter.GetByName("Owner"_n).Number() > 0 ? follower : leader;
}

double PartRate(double percent, double rate, bool broken) {
  return broken ? 0 : std::clamp(percent / 100 * rate, 0.0, 1.0);
}

Table All() {
  const Value partRate(Function([](const Args& args) {
    return PartRate(args[0].Number(), args[1].Number(), static_cast<bool>(args[2]));
  }));
  return {
      {"重力加速度", ByNumbers(Gravity)},
      {"跳跃重力加速度", ByNumbers(JumpGravity)},
      {"二段跳上升重力加速度", ByNumbers(DoubleJumpGravity)},
      {"空气阻力加速度", ByNumbers(AirDrag)},
      {"命中率", ByNumbers(HitChance)},
      {"攻击者命中率", ByNumbers(HitRate)},
      {"受击者闪避率", ByNumbers(DodgeRate)},
      {"攻击者暴击率", ByNumbers(CritRate)},
      {"攻击者精通率", ByNumbers(MasteryRate)},
      {"物理防御率公式", ByNumbers(DefenceRate)},
      {"法术抵抗率公式", ByNumbers(DefenceRate)},
      {"部位闪避格挡率", partRate},
      {"部位防御率", partRate},
      {"怪物关卡属性", Value(Function([](const Args& args) {
         const Ref<clsCoreObj> monster = args[0].Object<clsCoreObj>();
         if (!monster) return args[1].Number();
         return MonsterStageAttr(*monster, args[1].Number(), args[2].Number());
       }))},
      {"主从", Value(Function([](const Args& args) {
         return ByPlace(*args[0].Object<clsCoreObj>(), args[1].Number(), args[2].Number());
       }))},
      {"通用暴击点公式", Value(Function([](const Args& args) {
         return CritPoints(*args[0].Object<clsCoreObj>(), args[1].AsName());
       }))},
  };
}

}  // namespace formula
