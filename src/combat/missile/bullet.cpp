/*
 * Carries a shot from firing to its end. Fire builds the bullet with its first missile and hands
 * it to the scene; OnUpdate then drops ended missiles, moves the others and has the scene destroy
 * the bullet when nothing is left or due. Missiles add further ones through AddMissile, and all
 * share the bullet's record of strikes.
 */
#include "combat/missile/bullet.h"

#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/guarded.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/missile.h"
#include "combat/skill/skillInfo.h"
#include "core/prefetch.h"
#include "screen/scene/base3DScene.h"

namespace {

// The id may come from the server.
int SkillOfShot(const clsBaseFighter& shooter, int SkillId) {
  const SkillInfo* const last = shooter.casting.m_CurSkillInfo;
  // 0 stands for the skill the shooter is using. An unknown id is logged and becomes 0, and the
  // missile then has no skill.
  if (SkillId == 0) return last ? last->SkillId : 0;
  if (SkillInfo::kTable.Find(SkillId)) return SkillId;
  host().app.Log("a shot names the unknown skill " + std::to_string(SkillId));
  return 0;
}

}  // namespace

clsBullet::clsBullet() = default;
clsBullet::~clsBullet() = default;

clsBullet* clsBullet::Fire(clsBaseFighter& shooter, const Shot& shot) {
  if (!MissileRow::kTable.Find(shot.Id)) {
    Fail("飞行道具表中没找到飞行道具ID=" + std::to_string(shot.Id) + "的配置信息");
  }
  clsBase3DScene* const scene = shooter.GetCurScene();
  if (!scene || shooter.IsDestroyed()) return nullptr;

  auto made = std::make_unique<clsBullet>();
  clsBullet& bullet = *made;
  bullet.SetUid(shot.BUid != 0 ? shot.BUid : shots().GenBulletUid());
  bullet.SetFighter(&shooter);
  bullet.m_Shooter = &shooter;
  bullet.m_CurScene = scene;
  // The order matters: the copy comes before its skill and target are replaced, and m_Shooter must
  // be set by now, as TargetFor reads it and AddMissile does nothing without it.
  bullet.m_Shot = shot;
  bullet.m_Shot.SkillId = SkillOfShot(shooter, shot.SkillId);
  bullet.m_Shot.Target = bullet.TargetFor(shot.Id, shot.Target);
  bullet.AddMissile(MissileInfo(bullet.m_Shot));
  scene->GetBulletMap().Add(std::move(made));
  return &bullet;
}

Ref<clsBaseFighter> clsBullet::TargetFor(int MissileId, const Ref<clsBaseFighter>& given) const {
  const bool circles = MissileRow::kTable.At(MissileId).MoveType == MissileRow::Move::CircleShooter;
  return circles ? m_Shooter : given;
}

void clsBullet::AddMissile(const MissileInfo& info) {
  if (m_bDestroyed || !m_Shooter) return;
  m_Missiles.push_back(std::make_unique<clsMissile>(*this, info));
}

void clsBullet::OnUpdate() {
  for (const auto& missile : m_Missiles) Prefetch(missile.get());
  std::erase_if(m_Missiles, [](const auto& missile) { return missile->IsDestroyed(); });
  const bool isSpent = m_Missiles.empty() && DoubleHits <= 0;
  // Nothing of the bullet may be touched after this call, hence the return.
  if (isSpent || !m_Shooter) return m_CurScene->GetBulletMap().Destroy(*this);

  // An update may add missiles and so move the vector's storage. The index stays valid, and the
  // count taken beforehand leaves the new ones for the next update.
  for (std::size_t i = 0, count = m_Missiles.size(); i < count; ++i) {
    Guarded([&] { m_Missiles[i]->OnUpdate(); });
  }
}

void clsBullet::OnDestroy() {
  // Set before the missiles end: sub-missiles they call on the way out are then refused by
  // AddMissile, and the loop's vector stays as it is.
  if (std::exchange(m_bDestroyed, true)) return;
  for (const auto& missile : m_Missiles) Guarded([&] { missile->OnDestroy(); });
  clsBaseBullet::OnDestroy();
}

double clsBullet::RecordStrike(ObjUid target, bool isFirst) {
  const auto found = std::ranges::find(m_HitRecord, target, &Struck::target);
  Struck& struck = found != m_HitRecord.end() ? *found : m_HitRecord.emplace_back(Struck{target});
  // With 20 the strikes of one missile keep 100, 80, 60 and so on down to 0. A first strike sets
  // the fighter's value back to 100.
  return struck.CurDamage = isFirst ? 100 : std::max(struck.CurDamage - DamagerAttenuation, 0.0);
}

bool Shots::ClaimStartSound() {
  const std::int64_t now = battleClock().NowMs();
  // The first call at a given clock time finds an older one and gives true; the next finds the
  // same and gives false.
  return std::exchange(m_StartSoundTime, now) != now;
}

Shots& shots() { return Client::Current().Get<Shots>(); }
