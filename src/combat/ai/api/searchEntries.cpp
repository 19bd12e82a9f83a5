// Looking for enemies and friends.

#include "combat/ai/api/entries.h"
#include "combat/camp.h"
#include "combat/fighter/roster.h"
#include "core/math.h"
#include "world/action/actionComp.h"

namespace AiApi {
namespace {

bool IsInView(const clsMonster& self, const clsBaseFighter& other) {
  return self.GetGuardAngle() <= 0 || IsInFrontOf(self, other, self.GetGuardAngle());
}

// Whom it finds enters its threat list.
clsBaseFighter* NoticeEnemy(AiContext& c, double range, bool onlyInView) {
  const auto isNoticed = [&](const clsBaseFighter& other) {
    if (!c.self.IsEnemyOf(other, true) || other.GetIgnoreHatred()) return false;
    return !onlyInView || IsInView(c.self, other);
  };
  clsBaseFighter* const found = roster().FindNear(c.self.GetPosition(), range, isNoticed);
  if (found) c.ai.threat.IntoField(*found);
  return found;
}

clsBaseFighter* EnemyInRange(AiContext& c, double percent) {
  if (c.self.GetMissingRate() != percent) c.self.SetMissingRate(percent);
  return NoticeEnemy(c, MissingDistanceOf(c.self) * percent / 100, false);
}

clsBaseFighter* EnemyInSight(AiContext& c, double percent) {
  if (c.self.GetGuardRate() != percent) c.self.SetGuardRate(percent);
  return NoticeEnemy(c, GuardDistanceOf(c.self) * percent / 100, true);
}

clsBaseFighter* NearestEnemy(AiContext& c, double range) {
  const Vec3 here = c.self.GetPosition();
  clsBaseFighter* nearest = nullptr;
  roster().ForNear(here, range, [&](clsBaseFighter& other) {
    if (!c.self.IsEnemyOf(other, false) || other.GetIgnoreHatred()) return;
    if (!nearest ||
        math::Dist2D(here, other.GetPosition()) < math::Dist2D(here, nearest->GetPosition())) {
      nearest = &other;
    }
  });
  return nearest;
}

bool SeesEnemies(AiContext& c, int least) {
  int count = 0;
  roster().ForNear(c.self.GetPosition(), GuardDistanceOf(c.self), [&](clsBaseFighter& other) {
    count += c.self.IsEnemyOf(other, true) && IsInView(c.self, other);
  });
  return count >= least;
}

bool HasPlayerDied() {
  return roster().FindIf([](const clsBaseFighter& one) { return one.IsHuman() && !one.IsAlive(); });
}

bool IsCampFighting(AiContext& c) {
  return roster().FindIf([&c](const clsBaseFighter& other) {
    return campMgr().IsSameCamp(c.self.GetCamp(), other.GetCamp()) &&
           other.GetActionComp().IsFightState();
  });
}

bool AreAlliesHurt(AiContext& c, double percent, int least) {
  int count = 0;
  roster().ForEach([&](const clsBaseFighter& other) {
    count +=
        campMgr().IsSameCamp(c.self.GetCamp(), other.GetCamp()) && HpPercentOf(other) < percent;
  });
  return count >= least;
}

}  // namespace

void AddSearchEntries(RuleBook<AiContext>& book) {
  book.Add<EnemyInRange>("范围内发现敌人", {100});
  book.Add<EnemyInSight>("视野内发现敌人", {100});
  book.Add<NearestEnemy>("搜索最近敌人", {100});
  book.Add<SeesEnemies>("存在敌人不少于", {1});
  book.Add<HasPlayerDied>("有玩家死亡");
  book.Add<IsCampFighting>("同阵营进入战斗");
  book.Add<AreAlliesHurt>("同阵营队友血量低于");
}

}  // namespace AiApi
