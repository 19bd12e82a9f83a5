/*
 * Shows and sounds a missile, and gives its effect the volume that collision tests use. Load picks
 * the flying effect by element, and the per-frame methods move and advance it until OnDestroy
 * drops it. Behaviours must set the public fields before Load, which reads them there. A missile
 * may stay without an effect, so the per-frame methods check for one. Bursts and muzzle flashes
 * detach themselves when they end.
 */
#include "combat/missile/missileBody.h"

#include <algorithm>

#include "base/client.h"
#include "base/const.h"
#include "base/setting.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/bullet.h"
#include "core/math.h"
#include "screen/render/audio.h"
#include "screen/render/effectRow.h"
#include "world/model/boxMgr.h"

namespace {

// Past the end for an element without a look.
std::size_t PlaceOfElement(Name AttackAttr) {
  const std::array elements{"无"_n, "火"_n, "雷"_n, "冰"_n, "风"_n};
  if (AttackAttr.Empty()) return 0;
  const auto found = std::ranges::find(elements, AttackAttr);
  // An unknown element gives the largest size_t, which Load rejects with the same test as a list
  // that is too short. "雷" gives 2; no element gives 0, like "无".
  return found == elements.end() ? std::size_t(-1) : found - elements.begin();
}

Name ClipOfEffect(const EffectRow& row) {
  return row.EffectType == EffectRow::Type::Fx ? row.Path : row.name;
}

}  // namespace

MissileBody::MissileBody(const MissileRow& row, const clsBaseFighter& shooter)
    : m_Row(row), m_IsHeros(shooter.IsHero()), m_IsMinor(!m_IsHeros && !shooter.IsMonster()) {}

Ref<Effect> MissileBody::MakeEffect(const Id<EffectRow>& id) const {
  if (!id) return {};
  const EffectRow* const row = id.Find();
  if (!row) Fail("通用特效表中没找到特效Id=[" + std::to_string(id.Int()) + "]的特效配置信息");
  const Hold<Effect> effect = host().models.CreateEffect(row->Path, ClipOfEffect(*row));
  if (!effect) return {};
  if (m_IsMinor) effect->hints.effectLevel = effect->hints.workingLevel = 0;
  host().world.Add(effect);
  return effect;
}

Ref<Effect> MissileBody::PlayEffect(const Id<EffectRow>& id, const Vec3& at) const {
  const Ref<Effect> effect = MakeEffect(id);
  if (!effect) return {};
  effect->SetPosition(at);
  // Set before Play, so that the end cannot come before its handler.
  effect->OnEnd([effect] { effect->Detach(); });
  effect->Play();
  return effect;
}

void MissileBody::PlayMuzzle(const Vec3& at) {
  m_MuzzleEffect = PlayEffect(m_Row.MuzzleEffectID, at);
}

void MissileBody::PlayStartSound(const Vec3& at) const {
  // The row is asked first: a missile without a start sound makes no claim.
  if (!m_Row.StartAudioId || !shots().ClaimStartSound()) return;
  const clsAudioMgr::Uid sound = audio().PlaySound(m_Row.StartAudioId.Int(), at);
  if (m_IsHeros) return;
  audio().SetVolume(CONST()["OTHER_CONST"_n]["AUDIO_VOL_2"_n].Number(100) / 100, false, sound);
}

void MissileBody::Load(Name AttackAttr) {
  const std::vector<Id<EffectRow>>& ids = EffectIdList ? *EffectIdList : m_Row.BulletEffectID;
  const std::size_t place = PlaceOfElement(AttackAttr);
  // Not an error: with two effects listed, "雷" at place 2 has no body. An effect that is listed
  // but cannot be made fails below.
  if (place >= ids.size() || !ids[place]) return;
  m_Effect = Hold<Effect>(MakeEffect(ids[place]));
  const EffectRow& row = *ids[place];
  if (!m_Effect) Fail("播放特效失败:" + row.Path.Str() + ',' + row.name.Str());

  m_Effect->hints.ignoresCameraClipping = true;
  m_Effect->SetVisible(!IsHideEffect);
  // OnFrameUpdate advances it by one fixed frame instead.
  m_Effect->SetAutoUpdate(false);
  if (m_Row.BoundingType == MissileRow::Bounding::File && !m_Row.BoxPath.Empty()) {
    BoxMgrInst().LoadBox(Ref<Effect>(m_Effect), m_Row.BoxPath);
  } else {
    LoadBox(ClipOfEffect(row));
  }
  m_Effect->Play(m_Row.EffectLoop);
}

void MissileBody::LoadBox(Name clip) {
  const bool isSphere = m_Row.BoundingType == MissileRow::Bounding::Sphere;
  const auto [x, y, z] = m_Row.BoundingSize;
  VolumeKey key{.kind = VolumeKind::Attack, .position = m_Row.BoundingPos, .data = m_Row.hit};
  if (isSphere) {
    key.radius = x * Scale;
  } else if (m_Row.BoundingType == MissileRow::Bounding::Box) {
    key.size = Vec3{x, y, z} * Scale;
    key.rotation = m_Row.BoundingRot;
  }
  // Half the diagonal of a box: 3 by 4 by 12 at scale 1 gives 6.5. Off its centre the radius stays
  // unset, and ReachFrom goes by the clip's volumes. This reads the key, so it must come before
  // the move below.
  if (key.position == Vec3()) m_Radius = key.radius + math::distance3({}, key.size) / 2;

  const Ref<VolumeTrack> track =
      m_Effect->Info(clip)->AddVolume(isSphere ? VolumeShape::Sphere : VolumeShape::Box);
  track->AddKey(std::move(key));
  if (m_Row.BoundingLifetime)
    track->AddKey({.ms = 1.0 * *m_Row.BoundingLifetime * Const::FPS_UTIME});
}

double MissileBody::ReachFrom(const Vec3& point) const {
  // Needs the effect to exist. One that is 3 away with a radius of 2 reaches 5.
  if (m_Radius) return math::distance3(point, m_Effect->GetPosition()) + *m_Radius;
  const Solid& around = m_Effect->ClipVolumes().around;
  return around.reach > 0 ? math::distance3(point, around.centre) + around.reach : 0;
}

void MissileBody::OnFrameUpdate() {
  if (m_Effect) m_Effect->Advance(Const::FPS_UTIME);
}

void MissileBody::SetPosition(const Vec3& position) {
  if (m_Effect) m_Effect->SetPosition(position);
  // The first call starts the sound, later ones move it. OnDestroy forgets it, so a call after
  // that would start it again.
  if (m_MoveAudio) {
    audio().SetPosition(m_MoveAudio, position);
  } else if (m_Row.MoveAudioId) {
    m_MoveAudio = audio().PlaySound(m_Row.MoveAudioId.Int(), position);
  }
}

void MissileBody::SetRotation(const Vec3& rotation) {
  if (m_Effect) m_Effect->SetRotation(rotation);
}

void MissileBody::PlayBurst(const Vec3& at, bool isOnTerrain) const {
  if (isOnTerrain) PlayEffect(m_Row.HitTerrainEffectID, at);
  if (m_Row.BoomAudioId) audio().PlaySound(m_Row.BoomAudioId.Int(), at);
  PlayEffect(m_Row.BoomEffectID, at);
}

void MissileBody::OnDestroy() {
  // The members are emptied before the calls, so a second OnDestroy does nothing.
  if (m_MoveAudio) audio().StopSound(std::exchange(m_MoveAudio, {}));
  if (m_Effect) std::exchange(m_Effect, {})->Detach();
}
