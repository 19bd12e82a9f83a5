// What a missile does to the fighters that it meets, and how it bursts.

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/debugPrint.h"
#include "combat/ai/monsterAi.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/dealing.h"
#include "combat/missile/behaviours.h"
#include "combat/missile/bullet.h"
#include "combat/missile/missile.h"

// The result points into m_HitRecord, so do not keep it across UpdateHitRecord, which may append
// to that list.
const clsMissile::Struck* clsMissile::FindStruck(const clsBaseFighter& fighter) const {
  if (m_HitRecord.empty()) return nullptr;
  const auto found = std::ranges::find(m_HitRecord, fighter.GetObjUid(), &Struck::target);
  return found == m_HitRecord.end() ? nullptr : &*found;
}

// Gives how often it has struck that fighter, this time included.
int clsMissile::UpdateHitRecord(const clsBaseFighter& fighter) {
  if (!FindStruck(fighter)) m_HitRecord.push_back({fighter.GetObjUid()});
  Struck& struck = *std::ranges::find(m_HitRecord, fighter.GetObjUid(), &Struck::target);
  // Turns milliseconds into frames, rounded up and at least 1: at 30 frames a second 100 ms give
  // 3, and an interval of 0 still gives 1.
  struck.pause = std::max(static_cast<int>(std::ceil(rules.HitInterval * Const::FPS / 1000)), 1);
  return ++struck.HitTimes;
}

// Entries stay in the list when their pause reaches 0, because HitTimes has to go on counting for
// a fighter that is struck again later.
void clsMissile::CountPausesDown() {
  for (Struck& struck : m_HitRecord) struck.pause = std::max(struck.pause - 1, 0);
}

// Notes the strike first and deals it afterwards. The hit type, the struck fighter and the records
// are set even if the server decides the hits, since Boom, CheckDestory and the pauses work from
// them.
void clsMissile::Strike(const Contact& contact, int HitObjCount) {
  clsBaseFighter& target = *contact.fighter;
  if (target.IsDestroyed()) return;
  m_HitType = HitType::Fighter;
  m_IntersectEnemy = &target;
  m_DstPoint = contact.point;
  const int CurHitTime = UpdateHitRecord(target);
  // The flag tells the bullet whether this missile strikes the target for the first time.
  const double CurDamage = m_Bullet.RecordStrike(target.GetObjUid(), CurHitTime == 1);
  XDEBUG("collision"_n, "子弹击中");
  if (info.IsSvrMode) return;

  HitInfo hit = MakeHit(contact);
  hit.HitObjCount = HitObjCount;
  hit.CurHitTime = CurHitTime;
  // All three factors are percentages: a DamageRate of 100, a bonus of 150 and a CurDamage of 80
  // give 100 * 150 / 100 * 80 / 100 = 120.
  hit.DamageRate = info.DamageRate * bonus.GetTotalDamageBonus() / 100 * CurDamage / 100;
  XDEBUG("combat"_n, "missile Damage CurDamage TotalDamageBonus DamageRate", CurDamage,
         bonus.GetTotalDamageBonus(), info.DamageRate, bonus.inherited, bonus.gravity,
         bonus.distance, bonus.time, bonus.jump, bonus.plain, bonus.slaughter);
  DoDamage(target, hit);
}

// Starts from the contact's key if there is one. Attack type and missile id from that key are
// kept, and the missile fills them in only where they are empty or 0.
HitInfo clsMissile::MakeHit(const Contact& contact) {
  HitInfo hit = contact.key ? HitInfo(*contact.key) : HitInfo();
  hit.Attacker = &m_Fighter;
  hit.HitPoint = contact.point;
  hit.AtkBoxPos = contact.AtkBoxPos;
  hit.PartId = contact.PartId;
  hit.SladeEff = hit.NeedEleEff = true;
  hit.ValueCache = GetValueCache();

  if (hit.AtkType.Empty()) hit.AtkType = info.AtkType;
  if (hit.MissileId == 0) hit.MissileId = row.id;
  hit.MissileSerialNum = info.MissileSerialNum;
  // The element of the shot goes before the one of the row.
  hit.AttackAttr = info.AttackAttr.Empty() ? row.AttackAttr : info.AttackAttr;
  hit.ArmourPiercingRate = info.ArmourPiercingRate;
  hit.noDamage = info.IsNoDamage;
  hit.IsBreakHit = IsBreakHit();
  hit.OpResume = rules.OpResume;
  if (rules.RepelSpeed) std::tie(hit.SpeedY, hit.SpeedZ) = *rules.RepelSpeed;
  if (rules.RepelAirSpeed) std::tie(hit.AirSpeedY, hit.AirSpeedZ) = *rules.RepelAirSpeed;
  return hit;
}

// Not a plain query: the first call within BreakTime notes the life at that moment, and later hits
// are measured from it. With a BreakTime of 500, a first strike at 100 lets hits break until 300;
// after one at 400 the limit of 500 comes first.
bool clsMissile::IsBreakHit() {
  constexpr double kAfterFirst = 200;  // ms
  const double life = flight.GetCurLife();
  if (life > flight.BreakTime) return false;
  if (m_BreakHitTime == 0) m_BreakHitTime = life;
  return life <= m_BreakHitTime + kAfterFirst;
}

// A shot that is only shown leaves before the attack state of the shooter is changed. The others
// replace his list of current targets by this one fighter, then go by the skill if the missile has
// one.
void clsMissile::DoDamage(clsBaseFighter& target, HitInfo& hit) const {
  if (info.IsNoDamage) return ShowHit(target, hit);
  m_Fighter.OnAttack(hit);
  m_Fighter.strikes.CurAttackTargets.assign(1, target.GetObjUid());
  m_Fighter.progress.m_AttackEnemy = true;
  if (!m_Skill) return DealPlainHit(target, hit);

  m_Fighter.strikes.m_CurAtkBoxIndex = hit.AtkBoxIndex;
  SkillContext strike{m_Fighter, target, *m_Skill, hit};
  DealStrike(strike, info.IsAimed ? StruckBy::AimedMissile : StruckBy::Missile);
}

// The client that runs a monster tells it who shoots.
void clsMissile::ShowHit(clsBaseFighter& target, HitInfo& hit) const {
  // Cleared before both calls, so that the effect and the monster's threat are told of a hit
  // without damage.
  hit.Damage = 0;
  target.hits.OnHitEffect(hit);
  if (clsMonsterAi* const ai = target.GetAiMgr()) ai->threat.OnHit(&m_Fighter, hit);
}

// Runs the boom behaviours in their order and then decides whether the missile ends. Results of
// the kind AtBoom are ignored. Among the others the last one counts: true asks for a reset, false
// ends the missile without asking CheckDestory.
void clsMissile::Boom() {
  body.PlayBurst(flight.GetPosition(), m_HitType == HitType::Terrain);
  bool isStuck = false;
  for (const SpecialFuncRow* const special : m_SpecialIdQue->boom) {
    const bool result = special->behaviour->run(*this, *special);
    if (special->behaviour->kind == MissileBehaviour::AtBoom) continue;
    m_bNeedReset = result;
    isStuck = !result;
  }
  if (isStuck || CheckDestory()) OnDestroy();
}

// A bonus of 0 or too many jumps end it whatever it has met. Otherwise the last hit decides: with
// Fighters it outlives a fighter but ends at the terrain unless it ricochets, and with Everything
// it outlives both.
bool clsMissile::CheckDestory() const {
  using enum MissileRow::Through;
  if (bonus.GetTotalDamageBonus() == 0 || CurJumpTimes > MaxJumpTimes) return true;
  if (m_HitType == HitType::Fighter) {
    return !m_SpecialIdQue->chains && (row.ThroughType == Nothing || row.ThroughType == Terrain);
  }
  return !m_SpecialIdQue->ricochets && (row.ThroughType == Nothing || row.ThroughType == Fighters);
}
