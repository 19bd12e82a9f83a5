/*
 * Gives the named special functions of the missile rows their effect on a flying missile. Enqueue
 * sorts a row by the kind of its behaviour into the queue init, update or boom; clsMissile walks
 * the first at its creation and the second in each frame, in the order of the queue. The
 * behaviours keep no state of their own: what they set stays in the missile or in its bullet,
 * where later steps read it. The meaning of the bool they return depends on the kind, so one with
 * nothing to tell is wrapped in Just.
 */
#include "combat/missile/behaviours.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"
#include "base/const.h"
#include "combat/buff/buffMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missile.h"
#include "combat/missile/missileTargets.h"
#include "core/math.h"
#include "record/sheetRows.h"

namespace missileSpecialFunc {
namespace {

using Params = const SpecialFuncRow&;
using missileMotion::Along;

// The comparison is strict: with 50 percent a draw of 0.49 succeeds and one of 0.5 does not, and 0
// percent fails on a draw of 0.
bool Rolls(double percent) { return host().time.Random() * 100 < percent; }

// ---- At the creation

void Hide(clsMissile& missile, Params) { missile.body.IsHideEffect = true; }

void ShowOnlyToHero(clsMissile& missile, Params) {
  const clsBaseFighter& shooter = missile.GetFighter();
  const clsBaseFighter* const owner = shooter.GetOwnerFighter();
  // It can only hide. A missile that another behaviour has hidden stays so, even for the hero's
  // own shot.
  if (!shooter.IsHero() && !(owner && owner->IsHero())) missile.body.IsHideEffect = true;
}

void AddSubMissile(clsMissile& missile, Params p) {
  missile.SubMissiles.push_back({static_cast<SubMissile::When>(p.Param(1, 1)), p.Param(2, 0),
                                 static_cast<int>(p.Param(3, 0))});
}

void ReturnEnergy(clsMissile& missile, Params p) {
  // The chance is rolled once for the missile, not for each hit. BeginLeg empties OpResume, so a
  // missile that has been sent on gives nothing back on its next leg.
  if (Rolls(p.Abs(1, 100))) missile.rules.OpResume.push_back({"Op"_n, p.Abs(2, 0)});
}

void DelayHits(clsMissile& missile, Params p) { missile.rules.HitDelay = p.Param(1, 0); }

// The target chosen by the AI goes before the search by angle. True makes RunInitPhase drop the
// shot's heading for the row's InitDir; without a target the start and heading of the shot remain.
bool StartAtEnemy(clsMissile& missile, Params) {
  const clsBaseFighter* target = missile.info.AiTarget.Get();
  if (!target) target = GetMinAngleFighter(missile);
  if (target) missile.flight.SetStartPos(target->GetPosition());
  return target != nullptr;
}

// One rate; or 1, and then a rate for each missile of a volley.
void LengthenLife(clsMissile& missile, Params p) {
  const int serial = missile.info.MissileSerialNum;
  double rate = 100;
  if (p.Params.size() == 1) {
    rate = p.Param(1, 100);
  } else if (p.Param(1, 0) == 1 && serial > 0) {
    // Params 1, 120, 150, 200 give missile 1 the index 2 and so 120, and missile 3 gets 200.
    // Missile 5 would ask for index 6, is held to 4 and gets 200 as well. Serial 0 keeps 100.
    rate = p.Param(std::min(static_cast<std::size_t>(serial) + 1, p.Params.size()), 100);
  }
  // At least one percent of the life remains, whatever the row says.
  missile.LifetimeRate = std::max(rate, 1.0);
}

// Tries the AI's target, then the one the missile already has, then a search within the two
// angles. Nothing is changed when it gives false, and the row's InitDir then turns the shot's
// heading as usual.
bool AimAtEnemy(clsMissile& missile, Params p) {
  MissileFlight& flight = missile.flight;
  const clsBaseFighter* target = missile.info.AiTarget.Get();
  if (!target) target = flight.Target.Get();
  if (!target) {
    target = GetMinAngleFighter(missile, math::Radians(p.Abs(1, 180)), math::Radians(p.Abs(2, 90)));
  }
  if (!target || !target->body.Get()) return false;
  flight.heading = Along(flight.GetAimPoint(*target) - flight.GetPosition(), flight.heading);
  // RunInitPhase leaves out InitDir for an aimed missile, so its roll has to be added here.
  flight.heading.roll += missile.row.InitDir.z;
  return true;
}

bool StartAroundShooter(clsMissile& missile, Params p) {
  // The root spreads the starts evenly over the disc; a plain random factor would crowd them round
  // the shooter. With 500, a draw of 0.25 gives 250, so a quarter of them fall within half the
  // radius.
  const double distance = p.Abs(1, 500) * std::sqrt(host().time.Random());
  const double angle = host().time.Random() * Const::PIPI;
  Vec3 start =
      missile.GetFighter().GetPosition() + Vec3{std::cos(angle), 0, std::sin(angle)} * distance;
  // Where the land has no height, the shooter's own height stays.
  start.y = host().world.LandHeight(start.x, start.z).value_or(start.y);
  missile.flight.SetStartPos(start);
  return true;
}

void Enlarge(clsMissile& missile, Params p) {
  missile.body.Scale = p.Param(1, 100) / 100;
  // This replaces the list of effects by an empty one even when no ids follow. The loop counts
  // from 0, so index 1 is the second parameter, and it stops at the first one that is missing.
  auto& effects = missile.body.EffectIdList.emplace();
  for (std::size_t i = 1; i < p.Params.size() && p.Params[i]; ++i) {
    effects.emplace_back(static_cast<int>(*p.Params[i]));
  }
}

void FireFollowUp(clsBullet& bullet, int MissileId, Name AtkType) {
  const clsBaseFighter* const shooter = bullet.GetShooter();
  // The delay has passed since the first missile, so the shooter is looked at anew: it may have
  // left, died or ceased to be ranged.
  if (!shooter || shooter->IsDead() || !shooter->IsRanged()) return;
  const Shot& first = bullet.GetShot();
  MissileInfo next;
  next.Id = MissileId;
  // Without this mark the follow-up could roll for one of its own, and so on without end.
  next.NoCanDoubleHit = true;
  next.AtkType = AtkType;
  next.StartPos = shooter->GetPosition() + first.Offset;
  next.RadianX = shooter->GetRotationY() + Const::PI;
  // The pitch is worked out from StartPos, which must be filled in before.
  next.RadianY = shooter->shooting.GetPitch(next.StartPos, MissileId);
  next.DamageRate = first.DamageRate;
  next.UnActiveSpecialInfo = first.UnActiveSpecialInfo;
  next.AiTarget = first.AiTarget;
  next.TargetType = first.TargetType;
  next.IsNoDamage = first.IsNoDamage;
  next.AttackAttr = first.AttackAttr;
  // No target is handed on: a missile that circles gets the shooter, and another has only AiTarget
  // to go by.
  next.Target = bullet.TargetFor(MissileId, {});
  bullet.AddMissile(next);
}

void FollowUp(clsMissile& missile, Params p) {
  if (missile.info.NoCanDoubleHit || !Rolls(p.Param(1, 0))) return;
  clsBullet& bullet = missile.GetBullet();
  // The count keeps the bullet alive through the delay, since it would otherwise end with its last
  // missile. The first missile may be gone by then, so id and AtkType are copied into the
  // callback.
  ++bullet.DoubleHits;
  const auto fire = [&bullet, id = missile.row.id, AtkType = missile.info.AtkType] {
    // It is taken off before firing, so that the bullet can also end when FireFollowUp gives up.
    --bullet.DoubleHits;
    FireFollowUp(bullet, id, AtkType);
  };
  missile.GetFighter().Delay(p.Param(2, 0.2), IfAlive(&bullet, fire));
}

// ---- In each frame

void Strengthen(clsMissile& missile, Params p) { missile.bonus.plain = p.Abs(1, 100); }

void GainWithTime(clsMissile& missile, Params p) {
  // With 150 and 20 the bonus is 140 after two seconds and stays at 150 from two and a half on.
  // The time starts again with each leg.
  missile.bonus.time = std::min(p.Abs(1, 100), 100 + missile.GetSecondsOfLeg() * p.Abs(2, 100));
}

void LoseWithDistance(clsMissile& missile, Params p) {
  // The first 100 units cost nothing. With 150 and 10 a way of 600 leaves 150 - 50 = 100, and from
  // 1600 on the bonus is 0. GainWithDistance writes the same field, so of the two the later in the
  // queue counts.
  const double way = std::max(missile.flight.GetTotalDistance() - 100, 0.0);
  missile.bonus.distance = std::max(p.Abs(1, 100) - way / 100 * p.Abs(2, 100), 0.0);
}

void GainWithDistance(clsMissile& missile, Params p) {
  const double way = missile.flight.GetTotalDistance();
  // With 150 and 5 a way of 400 gives 120, and 1000 reaches the limit of 150.
  missile.bonus.distance = std::min(p.Abs(1, 100), 100 + way / 100 * p.Abs(2, 100));
}

void GainWithHeight(clsMissile& missile, Params p) {
  const double way = missile.flight.GetTotalDistanceY();
  missile.bonus.gravity = std::min(p.Abs(1, 100), 100 + way / 100 * p.Abs(2, 100));
}

void PierceArmour(clsMissile& missile, Params p) {
  // Taking the larger keeps the rate from growing frame by frame, and never lowers what the
  // missile came with.
  missile.info.ArmourPiercingRate = std::max(missile.info.ArmourPiercingRate, p.Abs(1, 0));
}

void EaseAttenuation(clsMissile& missile, Params p) {
  // The value belongs to the bullet and so holds for all its missiles. BeginLeg puts the default
  // back, which is why it is set again in each frame.
  missile.GetBullet().DamagerAttenuation = p.Param(1, clsBullet::kDamagerAttenuation);
}

void SpeedUp(clsMissile& missile, Params p) { missile.flight.SpeedRate = p.Abs(1, 100); }

void StartFast(clsMissile& missile, Params p) {
  missile.flight.BreakSpeed = p.Param(1, 0);
  missile.flight.BreakTime = p.Param(2, 0);
}

void Repel(clsMissile& missile, Params p) {
  missile.rules.RepelSpeed = {p.Param(1, 0), p.Param(2, 0)};
}

void RepelInAir(clsMissile& missile, Params p) {
  missile.rules.RepelAirSpeed = {p.Param(1, 0), p.Param(2, 0)};
}

void HitOwnCamp(clsMissile& missile, Params) { missile.rules.CanHitSelfCamp = true; }
void HitNobody(clsMissile& missile, Params) { missile.rules.DisableCollision = true; }
void Slaughter(clsMissile& missile, Params p) { missile.rules.slaughter = p.Param(1, 1); }

void SpareDodgers(clsMissile& missile, Params p) {
  missile.rules.CheckRushNoHurt = p.Param(1, 1) != 0;
}

void HitRepeatedly(clsMissile& missile, Params p) {
  missile.rules.HitInterval = p.Abs(1, 1000);
  missile.rules.MaxHitTimes = static_cast<int>(p.Abs(2, 1));
  // The two rules are merely set again, but this call has to come in each frame for the pauses to
  // run out.
  missile.CountPausesDown();
}

void TakeTarget(MissileFlight& flight, clsBaseFighter* target, double weakPointChance) {
  flight.Target = target;
  // A null target clears the old one. The chance and the kind of fighter are checked first, so the
  // sheet is only searched for monsters.
  if (!target || !Rolls(weakPointChance) || !target->IsMonster()) return;
  const Value& sockets = MonsterSheetRow::kTable.At(target->GetId()).fields["WeaknessSocket"_n];
  // An empty list ends here, so the draw below has at least one socket to choose from. The list
  // counts from 1.
  if (!sockets[1]) return;
  const int count = static_cast<int>(sockets.AsTable().Size());
  flight.TargetSocketName = sockets[host().time.Random(1, count)].AsName();
}

bool Steer(MissileFlight& flight, double degrees) {
  if (flight.Target) flight.DeltaRad = math::Radians(degrees);
  // True ends the update phase for this frame, so behaviours queued after a homing one wait while
  // its target lives.
  return flight.Target.Alive();
}

bool Home(clsMissile& missile, Params p) {
  // A target is sought only while there is none, so the weak point is rolled once for a target and
  // not in each frame. If nobody is found, the next frame tries again.
  if (!missile.flight.Target) {
    clsBaseFighter* target = missile.info.AiTarget.Get();
    if (!target) {
      target =
          GetMinAngleFighter(missile, math::Radians(p.Abs(3, 180)), math::Radians(p.Abs(4, 90)));
    }
    TakeTarget(missile.flight, target, p.Param(1, 0));
  }
  return Steer(missile.flight, p.Param(2, 0));
}

bool HomeOnAnyNear(clsMissile& missile, Params p) {
  if (!missile.flight.Target) {
    // The random choice is kept in flight.Target, else the missile would swerve to another enemy
    // in each frame.
    TakeTarget(missile.flight, GetRandomTargetInRange(missile, p.Abs(1, 100)), p.Param(2, 0));
  }
  return Steer(missile.flight, p.Param(3, 0));
}

// The entry in the table lets the name be found and its row be queued; running it changes nothing.
void OnlyMark(clsMissile&, Params) {}

// ---- At a burst

void CountJump(clsMissile& missile, Params p) {
  missile.MaxJumpTimes = static_cast<int>(p.Abs(1, 1));
  // The jump is counted before the next enemy or wall is looked at, so a failed attempt counts
  // too.
  ++missile.CurJumpTimes;
}

bool Chain(clsMissile& missile, Params p) {
  CountJump(missile, p);
  const clsBaseFighter* const next = GetNextEnemy(missile);
  if (!next || !next->body.Get()) return false;
  MissileFlight& flight = missile.flight;
  // The new way starts at the point of the strike. Only the heading changes, so unlike Bounce this
  // sets no target to follow.
  flight.heading = Along(flight.GetAimPoint(*next) - missile.GetDstPoint(), flight.heading);
  return true;
}

bool Bounce(clsMissile& missile, Params p) {
  CountJump(missile, p);
  clsBaseFighter* const next = GetNextEnemy(missile);
  if (!next || !next->body.Get()) return false;
  // Measured from the struck fighter to the next, not from the missile. A way equal to the limit
  // still counts.
  const double way = math::distance3(next->GetPosition(), missile.GetHitter()->GetPosition());
  if (way > p.Param(2, 1000)) return false;
  missile.flight.Target = next;
  missile.flight.DeltaRad = Const::PI;
  return true;
}

// What is left of this frame's step goes the new way.
bool Ricochet(clsMissile& missile, Params p) {
  const std::optional<SceneHit>& wall = missile.GetTerrainHit();
  if (!wall) return false;
  CountJump(missile, p);
  MissileFlight& flight = missile.flight;
  const Vec3 in = flight.GetDir(), normal = missileMotion::UnitOr(wall->normal, {0, 1, 0});
  // Mirrors the flight at the wall: in (0.6, -0.8, 0) on a floor with normal (0, 1, 0) has the dot
  // product -0.8 and leaves as (0.6, 0.8, 0). This needs a normal of length 1, hence UnitOr.
  const Vec3 out = in - normal * (2 * math::dot(in, normal));
  // Taken before step is overwritten. If a step of 50 meets the wall after 30, the remaining 20
  // are flown along the new direction.
  const double rest = math::distance3(wall->point, flight.GetNewPosition());
  flight.heading = Along(out, flight.heading);
  flight.step = wall->point + out * rest - flight.GetPosition();
  // Adds up over the ricochets: with 10, two of them raise the bonus from 100 to 120.
  missile.bonus.jump += p.Param(2, 0);
  return true;
}

// The missile flies on every client, but only one may ask for the buff.
void BuffTarget(clsMissile& missile, Params p) {
  clsBaseFighter* const target = missile.GetHitter();
  if (!target || !target->body.Get() || !target->IsRunHere() || missile.info.IsSvrMode) return;
  target->GetBuffMgr().AddBuff(static_cast<int>(p.Param(1, 0)),
                               {.CasterFid = missile.GetFighter().GetObjUid(),
                                .Param1 = "Missile"_n,
                                .Param2 = target->GetUid(),
                                .Param3 = missile.row.id});
}

// For a behaviour without a result.
template <void (*act)(clsMissile&, Params)>
bool Just(clsMissile& missile, Params p) {
  act(missile, p);
  // RunUpdatePhase stops at the first true, so false lets the behaviours behind this one run.
  return false;
}

using enum MissileBehaviour::Kind;

// The name is the key and must match the text of the row exactly. The order here has no influence
// on the order of running, which comes from the queue.
constexpr MissileBehaviour kBehaviours[] = {
    {"不可见", AtInit, Just<Hide>},
    {"仅主角可见", AtInit, Just<ShowOnlyToHero>},
    {"发射子飞行道具", AtInit, Just<AddSubMissile>},
    {"命中后回复OP", AtInit, Just<ReturnEnergy>},
    {"延迟命中", AtInit, Just<DelayHits>},
    {"怪物位置出生", Places, StartAtEnemy},
    {"生存时间增长", AtInit, Just<LengthenLife>},
    {"自动朝向敌人", Aims, AimAtEnemy},
    {"自身位置范围随机出生", Places, StartAroundShooter},
    {"范围扩大", AtInit, Just<Enlarge>},
    {"连击", AtInit, Just<FollowUp>},

    {"伤害加强", EachFrame, Just<Strengthen>},
    {"允许打中同阵营", EachFrame, Just<HitOwnCamp>},
    {"充填弹", EachFrame, Just<GainWithTime>},
    {"减速运动", EachFrame, Just<StartFast>},
    {"击退", EachFrame, Just<Repel>},
    {"制导", EachFrame, Home},
    {"制导标记", EachFrame, Just<OnlyMark>},
    {"制导范围内随机目标", EachFrame, HomeOnAnyNear},
    {"多段命中", EachFrame, Just<HitRepeatedly>},
    {"失去攻击判定", EachFrame, Just<HitNobody>},
    {"屠戮", EachFrame, Just<Slaughter>},
    {"弹道速度加快", EachFrame, Just<SpeedUp>},
    {"浮空击退", EachFrame, Just<RepelInAir>},
    {"穿甲弹", EachFrame, Just<PierceArmour>},
    {"缓和衰减", EachFrame, Just<EaseAttenuation>},
    {"规避闪避目标", EachFrame, Just<SpareDodgers>},
    {"诱饵弹", EachFrame, Just<OnlyMark>},
    {"近距离弹", EachFrame, Just<LoseWithDistance>},
    {"远距离弹", EachFrame, Just<GainWithDistance>},
    {"退缩弹", EachFrame, Just<OnlyMark>},
    {"部位破坏弹", EachFrame, Just<OnlyMark>},
    {"重力弹", EachFrame, Just<GainWithHeight>},

    {"弹射弹", Bounces, Bounce},
    {"给目标附加BUFF", AtBoom, Just<BuffTarget>},
    {"跳弹", Ricochets, Ricochet},
    {"连锁弹", Chains, Chain},
};

}  // namespace
}  // namespace missileSpecialFunc

const MissileBehaviour* FindMissileBehaviour(std::string_view name) {
  const auto& all = missileSpecialFunc::kBehaviours;
  const auto found = std::ranges::find(all, name, &MissileBehaviour::name);
  // The array lasts for the whole run, so callers may keep the pointer.
  return found == std::end(all) ? nullptr : found;
}

void Enqueue(SpecialIdQue& que, const SpecialFuncRow& row) {
  using enum MissileBehaviour::Kind;
  // The row must already have its behaviour. The choice below rests on the order of the enum: what
  // stands before EachFrame goes to init, what stands after it to boom. The queue stores the row's
  // address, so the row must outlive it.
  const MissileBehaviour::Kind kind = row.behaviour->kind;
  (kind < EachFrame ? que.init : kind == EachFrame ? que.update : que.boom).push_back(&row);
  // A bouncing row sets both chains and bounces. The flags are only ever added to, so one row is
  // enough for the whole queue.
  que.chains |= kind == Chains || kind == Bounces;
  que.bounces |= kind == Bounces;
  que.ricochets |= kind == Ricochets;
}
