/*
 * Tracks one preparation at a time with two named timers: PrepareTimer1 delays the bar,
 * PrepareTimer ends the preparation. Both entry points call End first, which also gives back a
 * no-hit hold that the previous one took.
 */
#include "world/object/windUp.h"

#include "world/object/clsSceneObj.h"
#include "world/overhead/overhead.h"

void WindUp::OnSkillSpell(double SpellTime, std::string_view SpellName, bool IsCanNotInterrupt) {
  if (m_Owner.GetObjKind() == ObjKind::Npc) return;
  End();
  m_bPrepare = true;
  ShowBar(SpellTime, SpellName, IsCanNotInterrupt);
  m_HoldsNoHitAct = IsCanNotInterrupt;
  if (m_HoldsNoHitAct) m_Owner.immunity.OnNoHitAct();
}

void WindUp::OnPreread(double DelayTime, double ReadTime, std::string SkillName,
                       bool NotInterrupt) {
  constexpr double kEarly = 0.8;
  End();
  m_bPrepare = true;
  auto show = [=, this] { ShowBar(ReadTime, SkillName, NotInterrupt); };
  if (DelayTime <= 0) return show();
  // For a delay of 1000 ms and a read of 2000 ms, the bar comes at 800 ms and End at 2800 ms.
  m_Owner.CreateTimer("PrepareTimer1"_n, DelayTime * kEarly / 1000, false, std::move(show));
}

void WindUp::ShowBar(double ms, std::string_view name, bool IsCanNotInterrupt) {
  HpBar* const bar = m_Owner.GetBossHpBar() ? m_Owner.GetBossHpBar() : m_Owner.GetHpBar();
  if (bar) bar->ShowPrepareProgress(ms, name, IsCanNotInterrupt);
  // Started without a bar too, so that the preparation still ends.
  m_Owner.CreateTimer("PrepareTimer"_n, ms / 1000, false, [this] { End(); });
}

void WindUp::End() {
  m_Owner.RemoveTimer("PrepareTimer"_n);
  m_Owner.RemoveTimer("PrepareTimer1"_n);
  m_bPrepare = false;
  // The exchange gives each hold back once, however often End is called.
  if (std::exchange(m_HoldsNoHitAct, false)) m_Owner.immunity.OnResetHitAct();
}
