// The floating guns: they lock on to an enemy ahead, then fire at it from all sides.

#include <algorithm>
#include <cmath>

#include "base/rule/ruleBook.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/lockMarks.h"
#include "combat/missile/missileRow.h"
#include "combat/skill/funcs/picking.h"
#include "combat/skill/funcs/skillFuncs.h"
#include "combat/skill/skillInfo.h"
#include "core/math.h"
#include "screen/widget/resMgr.h"
#include "world/object/ground.h"

namespace SkillFuncs {
namespace {

constexpr int kGunTickMs = 50;

// Where around the target the guns stand, and how far beyond it their missiles come down.
struct GunRing {
  void Read(RowReader& in) {
    in.Items(0, MinDistance, MaxDistance, MinHeight, MaxHeight, MinDropDistance, MaxDropDistance,
             RandomAngle);
  }

  int MinDistance = 0, MaxDistance = 0;
  int MinHeight = 0, MaxHeight = 0;
  int MinDropDistance = 0, MaxDropDistance = 0;
  int RandomAngle = 15;  // degrees to either side
};

struct VolleyOrder {
  int SkillId;
  std::vector<Id<MissileRow>> MissileIds;  // shot by shot; the last one serves for the rest
  int ShootNum, ShootInv;
  GunRing ring;
  FlyingType flying;
};

int DrawBetween(int low, int high) { return low < high ? host().time.Random(low, high) : low; }

// The shots at one target. They follow it while it lives.
class Volley {
 public:
  Volley(clsBaseFighter& caster, clsBaseFighter& target, const VolleyOrder& order)
      : m_Caster(caster), m_Target(&target), m_Order(order) {
    PoolVector<int> angles;
    for (int i = 0; i < order.ShootNum; ++i) angles.push_back(360 * i / order.ShootNum);
    for (const int angle : Drawn(angles)) Aim(m_Guns.emplace_back(Gun{angle}));
  }

  // Whether shots are left.
  bool Tick() {
    m_Time += kGunTickMs;
    while (m_Fired < std::ssize(m_Guns) && m_Fired * m_Order.ShootInv <= m_Time) Fire();
    return m_Fired < std::ssize(m_Guns);
  }

 private:
  struct Gun {
    int angle;  // degrees
    Vec3 start = {}, end = {};
  };

  void Aim(Gun& gun) const {
    if (!m_Target || m_Target->IsDead()) return;
    const GunRing& ring = m_Order.ring;
    const double angle =
        math::Radians(gun.angle + DrawBetween(-ring.RandomAngle, ring.RandomAngle));
    const Vec3 out{std::cos(angle), 0, std::sin(angle)};
    gun.start = m_Target->GetPosition() + out * DrawBetween(ring.MinDistance, ring.MaxDistance);
    gun.start.y += DrawBetween(ring.MinHeight, ring.MaxHeight);
    gun.end =
        m_Target->GetPosition() - out * DrawBetween(ring.MinDropDistance, ring.MaxDropDistance);
  }

  void Fire() {
    const std::size_t index = m_Fired++;
    Gun& gun = m_Guns[index];
    Aim(gun);
    m_Caster.shooting.ShootEmit(
        {.Id = m_Order.MissileIds[std::min(index, m_Order.MissileIds.size() - 1)].Int(),
         .StartPos = gun.start,
         .RadianX = math::Point2Rotation(gun.start, gun.end),
         .SkillId = m_Order.SkillId,
         .MissileSerialNum = m_Fired,
         .Target = m_Target,
         .FlyingType = m_Order.flying});
  }

  clsBaseFighter& m_Caster;  // whose timer owns the volley
  const Ref<clsBaseFighter> m_Target;
  const VolleyOrder m_Order;
  PoolVector<Gun> m_Guns;
  int m_Fired = 0;
  int m_Time = 0;  // ms
};

// The nearest of those that stand most nearly ahead, by sectors.
clsBaseFighter* EnemyAhead(const clsBaseFighter& caster) {
  constexpr double kRange = 3000, kHalfArc = 60, kSector = 15;
  return LowestRanked([&](const clsBaseFighter& other) -> std::optional<std::pair<double, double>> {
    if (!caster.IsAvailableTarget(TargetType::Enemy, &other, true)) return {};
    const Vec3 &here = caster.GetPosition(), &there = other.GetPosition();
    const double distance = GroundDistance(here, there);
    const double angle =
        distance == 0 ? 0 : std::abs(math::RelativeAngle(here, caster.GetRotationY(), there));
    if (distance > kRange + other.GetRadius() || angle > kHalfArc) return {};
    return std::pair(std::max(std::ceil(angle / kSector), 1.0), distance);
  });
}

// Marks an enemy on the screen, and sets the volley off when its time has come.
class GunLock {
 public:
  GunLock(clsBaseFighter& caster, VolleyOrder order, double CastTime, double ShootDelay)
      : m_Caster(caster),
        m_Skill(caster.casting.m_CurSkillInfo),
        m_Order(std::move(order)),
        m_CastTime(CastTime),
        m_ShootDelay(ShootDelay) {}
  ~GunLock() { m_Mark->RemoveFromParent(); }

  // Whether it goes on.
  bool Tick() {
    constexpr int kLockMs = 2000;
    if (m_Time == 0) m_Mark = AddLockFlash();
    FollowTarget();
    const bool wasCasting = m_Time < m_CastTime;
    m_Time += kGunTickMs;
    if (wasCasting && m_Time >= m_CastTime) m_IsCastFailed = !IsStillCasting();
    if (!m_IsFired && m_Time >= m_ShootDelay && m_Target) Fire();
    return m_Time < m_ShootDelay + kLockMs;
  }

 private:
  void FollowTarget() {
    if (clsBaseFighter* const pick = m_IsFired ? nullptr : EnemyAhead(m_Caster)) m_Target = pick;
    PlaceLockFlash(*m_Mark, m_Target.Get());
  }

  bool IsStillCasting() const {
    return m_Caster.GetState() == ActState::Skill && m_Skill &&
           m_Caster.casting.m_CurSkillInfo == m_Skill;
  }

  void Fire() {
    m_IsFired = true;
    if (m_IsCastFailed || m_Target->IsDead()) return;
    m_Caster.Repeat(kGunTickMs / 1000.0, [volley = Volley(m_Caster, *m_Target, m_Order)]() mutable {
      return volley.Tick();
    });
  }

  clsBaseFighter& m_Caster;  // whose timer owns the lock
  const SkillInfo* const m_Skill;
  const VolleyOrder m_Order;
  const double m_CastTime, m_ShootDelay;  // ms
  int m_Time = 0;
  Ref<clsBaseFighter> m_Target;
  Ref<Flash> m_Mark;
  bool m_IsCastFailed = false, m_IsFired = false;
};

// Times are ms. A cast that is over before CastTime fires nothing afterwards.
void FireFloatingGuns(SkillContext& context, Id<SkillInfo> skill,
                      const OneOrList<Id<MissileRow>>& MissileIds, int ShootNum, double CastTime,
                      double ShootDelay, int ShootInv, const Value& ShootParam, FlyingType flying) {
  constexpr GunRing kUsualRing{900, 1000, 500, 600};
  if (MissileIds.empty()) return;
  const GunRing ring =
      ShootParam.IsTable() ? ReadAs<GunRing>(ShootParam, "ShootParam") : kUsualRing;
  const auto lock = MakePooled<GunLock>(
      context.Attacker, VolleyOrder{skill.Int(), MissileIds, ShootNum, ShootInv, ring, flying},
      CastTime, ShootDelay);
  context.Attacker.Repeat(kGunTickMs / 1000.0, [lock] { return lock->Tick(); });
}

}  // namespace

void AddVolleyFuncs(RuleBook<SkillContext>& book) {
  book.Add<FireFloatingGuns>("浮游炮攻击", {6, 0, 0, 150, Value(), 2});
}

}  // namespace SkillFuncs
