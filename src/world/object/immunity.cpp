/*
 * Keeps count of what makes an object immune to harm or to being staggered, and passes the outcome
 * to its owner as flags and a material look. Holds come from several sources and may overlap, so a
 * state ends only when its last hold is given back. Those taken by an animation are counted a
 * second time, which lets EndAnimation return whatever the cues left open. Changes to super armour
 * come together in UpdateNoHitAct, which adds up its three counters.
 */
#include "world/object/immunity.h"

#include <algorithm>

#include "base/client.h"
#include "base/debugPrint.h"
#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

// ---- No hurt

void Immunity::OnNoHurt(bool shows) {
  ++m_NoHurtCount;
  m_Owner.SetNoHurt(true);
  if (shows) m_Owner.looks.ChModelMetrialEff(true, MaterialLook::NoHurt);
}

void Immunity::OnResetHurt() {
  // Kept from falling below 0, or one release too many would swallow the next hold.
  m_NoHurtCount = std::max(m_NoHurtCount - 1, 0);
  if (m_NoHurtCount > 0) return;
  m_Owner.SetNoHurt(false);
  m_Owner.looks.ChModelMetrialEff(false, MaterialLook::NoHurt);
}

void Immunity::ResetNoHurtCount() {
  m_NoHurtCount = m_NoHitActCount = m_BuffNoHitActCount = m_ClientNoHitActCount = 0;
  m_AnimNoHurtCount = m_AnimNoHitActCount = 0;
  m_ClientNoHitActBuffId.clear();
  m_LastNoHitActUpdateTime = 0;
  // With the counters at 0 this goes straight on to lift the flag and the look.
  OnResetHurt();
  UpdateNoHitAct();
}

// ---- Super armour

void Immunity::OnNoHitAct(bool shows) {
  if (!m_Owner.GetCurScene()) return;
  ++m_NoHitActCount;
  // Once one hold asks to be shown, the look stays until all holds are gone, even if that one ends
  // sooner.
  m_IsDrawNoHitActCount |= shows;
  UpdateNoHitAct();
}

void Immunity::OnResetHitAct() {
  m_NoHitActCount = std::max(m_NoHitActCount - 1, 0);
  if (m_NoHitActCount == 0) UpdateNoHitAct();
}

void Immunity::AddBuffNoHitAct(bool on) {
  m_IsDrawNoHitActCount |= on;
  m_BuffNoHitActCount = std::max(m_BuffNoHitActCount + (on ? 1 : -1), 0);
  UpdateNoHitAct();
}

void Immunity::ClientAddNoHitActEff(bool on, int BuffId) {
  m_IsDrawNoHitActCount |= on;
  m_ClientNoHitActCount = std::max(m_ClientNoHitActCount + (on ? 1 : -1), 0);
  if (on) {
    m_ClientNoHitActBuffId.push_back(BuffId);
  } else if (const auto held = std::ranges::find(m_ClientNoHitActBuffId, BuffId);
             held != m_ClientNoHitActBuffId.end()) {
    // Removes a single entry, so a buff that was added twice has to be taken off twice.
    m_ClientNoHitActBuffId.erase(held);
  }
  UpdateNoHitAct();
}

void Immunity::DropGoneBuffs() {
  constexpr int kRecheckMs = 2000;
  if (m_ClientNoHitActBuffId.empty()) return;
  const std::int64_t now = host().time.NowMs();
  // Asks the owner about its buffs once in 2000 ms at most. ResetNoHurtCount sets the time to 0 so
  // that the next check isn't held up.
  if (now - m_LastNoHitActUpdateTime < kRecheckMs) return;
  m_LastNoHitActUpdateTime = now;
  std::erase_if(m_ClientNoHitActBuffId, [this](int id) { return !m_Owner.HasBuff(id); });
  // Taken from the list, so holds whose buff went without notice stop counting.
  m_ClientNoHitActCount = static_cast<int>(m_ClientNoHitActBuffId.size());
}

void Immunity::UpdateNoHitAct() {
  // Comes first because it may lower a counter that the sum below uses.
  DropGoneBuffs();
  const bool isHeld = m_NoHitActCount + m_BuffNoHitActCount + m_ClientNoHitActCount > 0;
  if (!isHeld) m_IsDrawNoHitActCount = false;
  m_Owner.SetNoHitAct(isHeld || m_Owner.GetDefaultNoHitAct());
  if (m_IsDrawNoHitActCount && m_Owner.GetDefaultNoHitAct()) return;
  m_Owner.looks.ChModelMetrialEff(m_IsDrawNoHitActCount, MaterialLook::NoHitAct);
}

// ---- For the time of an animation

void Immunity::HoldNoHurt(bool shows) {
  XDEBUG("Immunity"_n, "Event No Hurt");
  ++m_AnimNoHurtCount;
  OnNoHurt(shows);
}

void Immunity::ReleaseNoHurt() {
  // A release without a hold of the animation is ignored, or it would take away one from another
  // source.
  if (m_AnimNoHurtCount == 0) return;
  XDEBUG("Immunity"_n, "Event Remove No Hurt");
  --m_AnimNoHurtCount;
  OnResetHurt();
}

void Immunity::HoldNoHitAct(bool shows) {
  // The same test as in OnNoHitAct, made before counting. Otherwise the animation would give back
  // a hold that was never added.
  if (!m_Owner.GetCurScene()) return;
  ++m_AnimNoHitActCount;
  OnNoHitAct(shows);
}

void Immunity::ReleaseNoHitAct() {
  if (m_AnimNoHitActCount == 0) return;
  --m_AnimNoHitActCount;
  OnResetHitAct();
}

void Immunity::SetMinNoHitAct(bool on) {
  m_MinNoHitAct = on;
  m_Owner.looks.ChModelMetrialEff(on, MaterialLook::NoHitAct);
}

void Immunity::OnNoBlock() {
  m_ChangeBlockFlag = true;
  m_Owner.SetBodyBlock(false);
}

void Immunity::OnResetBlock() {
  const clsBase3DScene* const scene = m_Owner.GetCurScene();
  // The flag is cleared even without a scene. Blocking is set back only if "noblock" had switched
  // it off, and to the scene's setting.
  if (std::exchange(m_ChangeBlockFlag, false) && scene) {
    m_Owner.SetBodyBlock(scene->GetIsBodyBlock());
  }
}

void Immunity::EndAnimation() {
  OnResetBlock();
  for (; m_AnimNoHurtCount > 0; --m_AnimNoHurtCount) {
    XDEBUG("Immunity"_n, "Auto Remove NoHurt Event");
    OnResetHurt();
  }
  // Takes off only the animation's share: of 3 holds with 2 from cues, 1 stays and the armour
  // holds.
  m_NoHitActCount = std::max(m_NoHitActCount - std::exchange(m_AnimNoHitActCount, 0), 0);
  if (m_NoHitActCount == 0) UpdateNoHitAct();
  m_MinNoHitAct = m_RushNoHurt = false;
}

// ---- Buffs

void Immunity::AddImmuneFromBuff(Name category) {
  // Each category is kept once, however often its cue comes.
  if (!IsImmuneFromBuff(category)) m_ImmuneFromBuff.push_back(category);
}

bool Immunity::IsImmuneFromBuff(Name category) const {
  return std::ranges::count(m_ImmuneFromBuff, category) > 0;
}
