#include "combat/fighter/grapple.h"

#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/fighter/fighter.h"
#include "combat/missile/thorn.h"
#include "combat/skill/coolDownComp.h"

void Grapple::Press() {
  if (Holds()) return m_Owner.CallState(ActState::ThornPull);
  const auto* const coolDowns = m_Owner.GetCompObj<clsCoolDownComp>();
  const bool waits = m_ThornState == THORN_STATE::None && coolDowns->IsInCoolDown(kSkill);
  if (!waits) m_Owner.SetNextCmd("s6"_n);
}

bool Grapple::Holds() const {
  return m_ThornState == THORN_STATE::EndEmit && m_Owner.GetState() != ActState::ThornThrow;
}

void Grapple::AddThorn(int ThornId) {
  Assert(!m_Thorn, "该角色已有未销毁的荆棘");
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (!battle) return;
  auto line = std::make_unique<clsThorn>();
  line->Throw(ThornId, m_Owner);
  m_Thorn = line;
  battle->GetThornMap().Add(std::move(line));
  m_ThornState = THORN_STATE::Emitting;
}

void Grapple::RemoveThorn() {
  if (m_Thorn) m_Thorn->Remove();
}

void Grapple::OnUpdate() {
  constexpr int kUsualThorn = 1000;
  if (m_Thorn) return m_Thorn->OnUpdate();
  const bool throws = m_Owner.GetState() == ActState::ThornThrow;
  if (throws && m_ThornState == THORN_STATE::None && m_Owner.IsHero()) AddThorn(kUsualThorn);
}

void Grapple::SetThornState(THORN_STATE State) {
  constexpr double kCoolDown = 8;
  const THORN_STATE last = std::exchange(m_ThornState, State);
  // His blow on landing is one with the sword.
  if (last != State && State == THORN_STATE::Moving) m_Owner.weapons.PutGunAway();
  if (State == THORN_STATE::None || State >= THORN_STATE::EndMove) RemoveThorn();
  if (State != THORN_STATE::None) return;
  auto* const coolDowns = m_Owner.GetCompObj<clsCoolDownComp>();
  if (last >= THORN_STATE::EndEmit && coolDowns) {  // a miss costs nothing
    coolDowns->SkillCoolDown(kSkill, {.CDTime = kCoolDown}, "HookBtn"_n);
  }
  m_Owner.weapons.ResetSpeed();
  clsCombatScene* const battle = BattleOf(m_Owner);
  if (battle && m_Owner.IsHero() && !m_Owner.IsRanged()) battle->hud().HideSightIcon();
}

clsThorn* Grapple::GetThorn() const { return m_Thorn.Get(); }

std::optional<Vec3> Grapple::GetIntersectPoint() const {
  if (!m_Thorn) return {};
  return m_Thorn->GetIntersectPoint();
}
