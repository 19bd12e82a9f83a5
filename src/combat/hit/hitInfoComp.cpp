#include "combat/hit/hitInfoComp.h"

#include <algorithm>
#include <cmath>

#include "base/global.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/hit/floatingNumbers.h"
#include "combat/hit/localDeath.h"
#include "screen/scene/base3DScene.h"

namespace {

double KeptWithin(double value, double most) {
  return std::ceil(std::min(std::max(value, 0.0), most));
}

// How the hero stands to a fighter.
enum Standing { kTheHero, kFriendly, kHostile };

Standing StandingOf(const clsBaseFighter* fighter, const clsBaseFighter& hero) {
  if (fighter == &hero) return kTheHero;
  return fighter && !hero.IsEnemyOf(*fighter, true) ? kFriendly : kHostile;
}

// Where the hero stands on the screen, and what rises from below would cross.
Rect PlaceOfHero() {
  constexpr double kWidth = 0.5;  // of his height
  constexpr double kBelow = 50;
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero || !hero->sockets.GetBloodNode()) return {};
  const Vec3 head = math::WorldToScreen(hero->sockets.GetBloodPoint()),
             foot = math::WorldToScreen(hero->GetPosition());
  const double height = foot.y - head.y;
  if (head.z < 0 || height <= 0) return {};
  return {head.x - height * kWidth / 2, head.y, height * kWidth, height + kBelow};
}

}  // namespace

void clsHitInfoComp::OnDestroy() {
  floatingNumbers().RemoveAllOf(GetCtrlObj().GetObjUid());
  Comp::OnDestroy();
}

void clsHitInfoComp::SubHp(double Damage, HitInfo& hit, bool notShow) {
  clsBaseFighter& owner = GetCtrlObj();
  const double damage = std::ceil(Damage);
  const bool isTaken = global().IsLocalMode && !hit.IsMoneyPick && !hit.IsExpPick;
  if (isTaken) owner.SetHp(KeptWithin(owner.GetHp() - damage, owner.GetMaxHp()));
  ShowDamage(hit.IsAbsorb ? hit.AbsorbDamage : damage, hit, notShow);

  if (isTaken && owner.GetHp() <= 0) DieLocally(owner, hit);
}

void clsHitInfoComp::AddHp(double Recover, const HitInfo& hit, bool notShow) {
  clsBaseFighter& owner = GetCtrlObj();
  const double heal = std::ceil(Recover);
  const bool isGain = !hit.IsMoneyPick || (global().IsLocalMode && !hit.IsExpPick);
  if (isGain && !hit.IsLocalPerformance) {
    owner.SetHp(KeptWithin(owner.GetHp() + heal, owner.GetMaxHp()));
  }
  if (!notShow) DealFont(heal, hit, CheckFontType(hit));
  clsCombatDataComp* const healer = CombatDataOf(FindFighter(hit.AttackerId));
  if (healer && !hit.IsLocalPerformance) healer->AddCureSum(heal);
}

void clsHitInfoComp::AddOp(double Recover, const HitInfo& hit) {
  clsBaseFighter& owner = GetCtrlObj();
  const double gain = std::ceil(Recover);
  if (!hit.IsMoneyPick || !hit.IsExpPick) {
    owner.SetOp(KeptWithin(owner.GetOp() + gain, owner.GetMaxOp()));
  }
  ShowEnergy(gain, hit);
}

void clsHitInfoComp::ShowDamage(double Damage, const HitInfo& hit, bool notShow) {
  if (!notShow) DealFont(Damage, hit, CheckFontType(hit));
  if (hit.IsBDefend) DealFont(0, hit, "破挡"_n);
}

void clsHitInfoComp::ShowHeal(double Heal, const HitInfo& hit) { DealFont(Heal, hit, "加血"_n); }
void clsHitInfoComp::ShowEnergy(double Gain, const HitInfo& hit) { DealFont(Gain, hit, "加OP"_n); }

Name clsHitInfoComp::CheckFontType(const HitInfo& hit) const {
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero) return {};
  const Standing attacker = StandingOf(FindFighter(hit.AttackerId), *hero);
  const Standing target = StandingOf(&GetCtrlObj(), *hero);
  const auto byAttacker = [&](Name heroes, Name friends, Name foes) {
    return std::array{heroes, friends, foes}[attacker];
  };
  const auto byTarget = [&](Name onHero, Name onFriend, Name onFoe) {
    return std::array{onHero, onFriend, onFoe}[target];
  };

  if (hit.IsNoDamege) return "免伤"_n;
  if (hit.IsParry) return "格挡"_n;
  if (hit.IsCrit) {
    return byAttacker("暴击"_n, "伙伴队友-暴击"_n,
                      byTarget("被暴击"_n, "伙伴队友-被暴击"_n, "暴击"_n));
  }
  if (hit.IsMiss) {
    return byAttacker("闪避"_n, "伙伴队友-闪避"_n,
                      byTarget("角色闪避"_n, "伙伴队友-角色闪避"_n, "闪避"_n));
  }
  if (hit.IsWeakPoint) return "弱点攻击"_n;
  if (hit.IsMoneyPick) return "金币"_n;
  if (hit.IsRecover) return byAttacker("加血"_n, "伙伴队友-加血"_n, "加血"_n);
  if (hit.IsExpPick) return "经验"_n;
  return byTarget("普攻受击"_n, "伙伴队友-普攻受击"_n,
                  byAttacker("普攻"_n, "伙伴队友-普攻"_n, "普攻"_n));
}

void clsHitInfoComp::DealFont(double Number, const HitInfo& hit, Name Type) {
  const clsBaseFighter& owner = GetCtrlObj();
  const NumberStyle* const style = NumberStyle::kTable.Find(Type);
  if (!style || !owner.GetCurScene() || owner.IsDestroyed()) return;

  Vec3 anchor = hit.HitPoint;
  if (owner.IsPlayer() && owner.sockets.GetBloodNode()) anchor.y = owner.sockets.GetBloodPoint().y;
  const Vec3 onScreen = math::WorldToScreen(anchor);
  if (onScreen.z < 0) return;

  const clsBaseFighter* const attacker = FindFighter(hit.AttackerId);
  const bool isSmall = attacker && attacker->IsMercenary();
  floatingNumbers().Float(
      owner.GetCurScene()->GetUiLayer("CTRL3D"_n), *style,
      {.owner = owner.GetObjUid(),
       .at = {onScreen.x, onScreen.y},
       .number = std::abs(Number),
       .isWord = hit.IsMiss || hit.IsNoDamege,
       .size = isSmall ? CONST()["MERCENARY_CONST"_n]["MERCENARY_FIGHT_FONT_SIZE"_n].Number(1) : 1,
       .kept = PlaceOfHero()});
}
