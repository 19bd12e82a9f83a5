// What a missile meets between its position and the next one: fighters first, then the terrain.

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "combat/fighter/monster.h"
#include "combat/fighter/roster.h"
#include "combat/missile/missile.h"
#include "core/math.h"

void clsMissile::CheckCollision() {
  // A ray needs no effect, as it is tested along its step. Terrain counts only in a frame that
  // struck no fighter.
  if (!row.isRay && !body.GetEffect()) return;
  if (!StrikeFighters()) CheckTerrain();
}

// All contacts are found before the first is dealt: strikes kill and summon.
bool clsMissile::StrikeFighters() {
  const PoolVector<Contact> contacts = FindContacts();
  const int count = static_cast<int>(contacts.size());
  // Fixed before the first strike: three contacts at 20 give 160.
  if (rules.slaughter) bonus.slaughter = 100 + count * *rules.slaughter;
  if (!row.isRay) {
    m_Fighter.strikes.m_CurAtkBoxIndex = 0;
    m_Fighter.strikes.m_TargetListNum = count;
  }
  if (count == 0) return false;

  const bool passes = !row.isRay && info.IsNotBoom;
  // Other missiles strike the first contact and burst, though Strike is still told the full count.
  // With slaughter the strikes go through the whole list before the burst; a passing missile
  // without it flies on.
  const bool strikesAll = passes || rules.slaughter;
  for (const Contact& contact : contacts) {
    Strike(contact, count);
    // A strike may end the missile or its shooter: neither the remaining contacts nor Boom may
    // follow.
    if (m_bDestroyed || m_Fighter.IsDestroyed()) return true;
    if (!strikesAll) break;
  }
  if (!passes || rules.slaughter) Boom();
  return true;
}

PoolVector<clsMissile::Contact> clsMissile::FindContacts() {
  PoolVector<Contact> contacts;
  const bool strikesOne = !row.isRay && info.FlyingType == FlyingType::OneFighter;
  if (rules.DisableCollision || flight.GetCurLife() < rules.HitDelay) return contacts;
  if (strikesOne && !m_HitRecord.empty()) return contacts;

  const Vec3& from = flight.GetPosition();
  double range = math::distance3(from, flight.GetNewPosition());
  // A slow missile with a large body reaches past its step: a step of 4 and a reach of 6 search
  // within 6.
  if (!row.isRay) range = std::max(range, body.ReachFrom(from));
  // A target that has gone leaves it nobody.
  const bool isBound = !row.isRay && info.IsOnlyHitTarget && (info.WasAimed || flight.Target);
  roster().ForReaching(from, range, [&](clsBaseFighter& fighter) {
    // The walk over the roster goes on after a find, so the rest are turned away here.
    if (strikesOne && !contacts.empty()) return;
    if ((isBound && flight.Target != &fighter) || !CheckHit(fighter)) return;
    if (const std::optional<Contact> contact = Touch(fighter)) contacts.push_back(*contact);
  });
  return contacts;
}

bool clsMissile::CheckHit(const clsBaseFighter& fighter) const {
  if (fighter.GetNoHurt() || (rules.CheckRushNoHurt && fighter.immunity.m_RushNoHurt)) return false;
  const TargetType usual = rules.CanHitSelfCamp ? TargetType::Other : TargetType::Enemy;
  if (!m_Fighter.IsAvailableTarget(info.TargetType.value_or(usual), &fighter)) return false;
  // A bouncing missile may strike a fighter whatever its count, except the one that GetHitter
  // gives, which must pass the test below.
  if (m_SpecialIdQue->bounces && GetHitter() != &fighter) return true;
  const Struck* const struck = FindStruck(fighter);
  // With a MaxHitTimes of 2, a fighter struck once may be struck again when its pause is 0, and
  // one struck twice may not.
  return struck ? struck->HitTimes < rules.MaxHitTimes && struck->pause == 0
                : rules.MaxHitTimes > 0;
}

// A part of a boss that has broken off has taken its volumes along.
std::optional<clsMissile::Contact> clsMissile::Touch(clsBaseFighter& fighter) const {
  const Models& models = host().models;
  const Ref<Model> model = fighter.body.Get();
  if (!model) return {};
  const bool withParts = fighter.IsMonster() && !AsMonster(&fighter)->parts.Empty();

  std::optional<Hit> hit;
  if (!row.isRay) hit = models.EffectTest(body.GetEffect(), model, withParts);
  // The step catches a fighter that the effect's volumes miss, such as one passed between two
  // frames. For a ray it is the sole test.
  if (!hit)
    hit = models.SegmentTest(flight.GetPosition(), flight.GetNewPosition(), model, withParts);
  if (!hit) return {};

  Contact contact{.fighter = &fighter, .point = hit->point, .PartId = hit->struck->PartId()};
  if (row.isRay) return contact;
  // A hit without an attack volume of its own takes the effect's. If there is none either, the
  // contact is dropped, as it would have no hit data.
  const Ref<Volume> attack = hit->attack ? hit->attack : models.AttackVolume(body.GetEffect());
  if (!attack) return {};
  contact.key = attack->Data();
  contact.AtkBoxPos = attack->WorldPosition();
  return contact;
}

void clsMissile::CheckTerrain() {
  constexpr int kPause = 1000;  // ms
  if (row.ThroughType == MissileRow::Through::Terrain) return;
  const Host& engine = host();
  const std::int64_t now = battleClock().NowMs();
  // A hit at 5000 holds off further tests up to and including 6000.
  if (m_TerrainHit && now - m_LastSceneHitTime <= kPause) return;

  const bool IsChuanQiang = info.FlyingType == FlyingType::OneFighter;
  // The step passes through the middle of a centred volume, so its volumes are not tested as well.
  // A OneFighter missile tests them even when centred.
  const bool stepTellsAll = row.isRay || (body.IsCentred() && !IsChuanQiang);
  std::optional<SceneHit> hit;
  if (!stepTellsAll) hit = engine.models.EffectSceneTest(body.GetEffect());
  if (!hit) {
    const Vec3 from = flight.GetPosition(), to = flight.GetNewPosition();
    hit = IsChuanQiang ? engine.world.SurfaceTest(from, to) : engine.world.FullTest(from, to);
  }
  if (!hit) return;

  m_TerrainHit = hit;
  m_LastSceneHitTime = now;
  m_HitType = HitType::Terrain;
  m_IntersectEnemy = nullptr;
  Boom();
}
