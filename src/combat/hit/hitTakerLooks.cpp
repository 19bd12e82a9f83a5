/*
 * Plays the effects, the sound and the tint of a hit. OnHitEffect finds the ids for weapon,
 * element and extras and hands them to PlayHitEffect, which keeps an id in m_PlayEffectList while
 * it runs so that it is not doubled. OnHitAudio fills gaps in the hit record and spaces the sounds
 * by a time that is kept in audio() and not in the fighter.
 */
#include <algorithm>

#include "base/battleClock.h"
#include "base/client.h"
#include "base/combatConst.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/global.h"
#include "combat/fighter/fighter.h"
#include "combat/hit/hitLookRow.h"
#include "record/otherData.h"
#include "screen/render/audio.h"

// What is seen and heard of a hit: only of those that concern the hero.

namespace {

// 0 for none.
template <class Row>
int IdUnder(const NameMap<Id<Row>>* ids, Name word) {
  const Id<Row>* const id = ids ? ids->Find(word) : nullptr;
  return id ? id->Int() : 0;
}

int WeaponEffectOf(const HitInfo& hit) {
  // An effect named by the hit wins. Blunt attacks have one for all directions, the others one for
  // each direction, with left taken if none is given.
  if (hit.HitEffectId != 0) return hit.HitEffectId;
  const HitLooks& looks = *HitLooks::kTable;
  if (hit.AtkType == ATK_TYPE::Blunt) return IdUnder(&looks.HitEffect, hit.AtkType);

  const Name direction = hit.HitBladeFlashDir.Empty() ? "左"_n : hit.HitBladeFlashDir;
  const HitLooks::ByWord* const flashes = looks.HitBladeFlashEffect.Find(hit.AtkType);
  if (!flashes) {
    XDEBUG("combat"_n, "can not find the BladefalshEffect!, AtkType:", hit.AtkType,
           "HitBladeFlashDir:", direction);
  }
  // Without a table for the attack type this gives 0, which PlayHitEffect ignores.
  return IdUnder(flashes, direction);
}

}  // namespace

void HitTaker::OnDestroy() {
  audio().StopSound(m_HitAudioUid);
  LetGo();
}

void HitTaker::OnHitEffect(const HitInfo& hit) {
  const bool concernsHero = m_Owner.IsHero() || (hit.Attacker && hit.Attacker->HasHeroUid());
  // Damage counts after shields, so a hit that they absorb whole shows nothing.
  if (!concernsHero || hit.Damage <= 0) return;
  if (hit.AtkType.Empty()) return host().app.Log("ERROR!!没有定义攻击盒的攻击类型：利器/枪?");

  if (!global().IsLocalMode || hit.SladeEff) PlayHitEffect(WeaponEffectOf(hit), hit);
  if (hit.NeedEleEff) PlayHitEffect(ElementEffectOf(hit), hit);
  for (const int id : hit.Effects) PlayHitEffect(id, hit);
  PlayHitEffect(hit.BrokenEff, hit);
}

int HitTaker::ElementEffectOf(const HitInfo& hit) const {
  // Only a human striking something not human uses ElementEffect; a hit without an attacker falls
  // to HeroElementEffect.
  const bool isByPlayer = !m_Owner.IsHuman() && hit.Attacker && hit.Attacker->IsHuman();
  const HitLooks::ByElement& effects =
      isByPlayer ? HitLooks::kTable->ElementEffect : HitLooks::kTable->HeroElementEffect;
  const auto found = effects.find(hit.EleEff);
  return found != effects.end() ? IdUnder(&found->second, hit.AtkType) : 0;
}

void HitTaker::PlayHitEffect(int EffectId, const HitInfo& hit) {
  if (EffectId == 0 || std::ranges::count(m_PlayEffectList, EffectId) > 0) return;
  // Asked after the test above, so that an id of 0 or one still running does not get this far.
  if (!OtherData().TakeHitEffect(m_Owner.GetSceneFrame())) return;
  // Half a turn from the attacker's yaw, so the effect looks back the way the blow came.
  const double yaw = hit.Attacker ? hit.Attacker->GetRotationY() + Const::PI : 0;
  const auto onEnd = [this, EffectId] { std::erase(m_PlayEffectList, EffectId); };
  if (m_Owner.PlayEffect(
          EffectId, {.Callback = onEnd, .OtherPos = hit.HitPoint, .OtherRota = Vec3{0, yaw, 0}})) {
    m_PlayEffectList.push_back(EffectId);
  }
}

void HitTaker::OnHitAudio(HitInfo& hit) {
  if (!hit.Attacker || !hit.Attacker->IsHero() || audio().GetStopPlayHitSound()) return;
  // The type and the sound found here are written into the caller's record and stay there.
  if (hit.AtkType.Empty()) hit.AtkType = hit.Attacker->GetAtkType();
  const auto* const sounds = HitLooks::kTable->SoundEffect.Find(hit.AtkType);
  Assert(sounds, "没有该音效资源");
  if (hit.AudioId == 0) {
    hit.AudioId = IdUnder(sounds, m_Owner.GetIsMachine() ? "机械怪"_n : "肉质怪"_n);
  }

  const auto now = static_cast<double>(battleClock().NowMs());
  if (hit.AudioId == 0 || now < audio().GetNextHitSoundTime()) return;
  // The next hit sound must wait one frame, so several hits at the same moment are heard as one.
  audio().SetNextHitSoundTime(now + Const::FPS_UTIME);
  audio().StopSound(m_HitAudioUid);
  PlayHitSound(hit.AudioId, hit.HitPoint);
}

void HitTaker::PlayHitSound(int AudioId, const Vec3& at) {
  m_HitAudioUid = audio().PlaySound(AudioId, at);
}

void HitTaker::StartHurtTint() {
  constexpr int kHugeBody = 3;
  if (m_Owner.GetShapeType() == kHugeBody) return;
  m_Owner.looks.ChModelMetrialEff(true, MaterialLook::OnHurt);
  m_OnHurtEffFrame = m_Owner.GetObjFrame();
}

void HitTaker::EndHurtTint() {
  // The stored frame doubles as the mark that a tint is on; taking it out makes further calls do
  // nothing.
  if (!std::exchange(m_OnHurtEffFrame, {})) return;
  m_Owner.looks.ChModelMetrialEff(false, MaterialLook::OnHurt);
}
