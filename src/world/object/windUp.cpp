#include "world/object/windUp.h"

#include "world/object/clsSceneObj.h"
#include "world/overhead/overhead.h"

void WindUp::OnSkillSpell(double SpellTime, std::string_view SpellName, bool IsCanNotInterrupt) {
  if (m_Owner.GetObjKind() == ObjKind::Npc) return;
  End();
  m_bPrepare = true;
  HpBar* const bar = m_Owner.GetBossHpBar() ? m_Owner.GetBossHpBar() : m_Owner.GetHpBar();
  if (bar) bar->ShowPrepareProgress(SpellTime, SpellName, IsCanNotInterrupt);
  m_HoldsNoHitAct = IsCanNotInterrupt;
  if (m_HoldsNoHitAct) m_Owner.immunity.OnNoHitAct();
  m_Owner.CreateTimer("PrepareTimer"_n, SpellTime / 1000, false, [this] { End(); });
}

void WindUp::End() {
  m_Owner.RemoveTimer("PrepareTimer"_n);
  m_bPrepare = false;
  if (std::exchange(m_HoldsNoHitAct, false)) m_Owner.immunity.OnResetHitAct();
}
