#include "combat/battle/hud/hudFlashes.h"

#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/buff/buffDataMgr.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"

namespace {

// Gives whether it is new.
bool KeepFlash(Ref<Flash>& flash, int EffectId, const Ref<Node>& parent, Vec2 at = {}) {
  if (flash || !parent) return false;
  flash = AddLoopingFlash(parent, EffectId, at);
  return true;
}

bool LightsFirstSkill(const clsBuffData& buff) {
  return buff.row.UseFlashPanel && buff.row.ViewMode == BuffView::Hud;
}

}  // namespace

void HudFlashes::Follow() {
  constexpr double kLowShare = 0.3;
  constexpr int kOverload = 10003;
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero) return;
  hero->HasBuff(kOverload) ? PlayOverloadFlash() : DeleteOverloadFlash();
  const bool isLow = hero->IsAlive() && hero->GetHp() <= hero->GetMaxHp() * kLowShare &&
                     !stage::InstMgr().run.end.IsWon().has_value();
  isLow ? ShowLowHpFlash() : DeleteLowHpFlash();

  const Name final = "FinalSkillBtn"_n;
  const bool isReady = m_Hud.cooldowns.IsReady(final);
  if (isReady) m_Hud.cooldowns.ShowBtnCdByName(final, false);
  isReady ? PlayFinalSkillFlash() : DeleteFinalSkillFlash();
  const bool isFirstLit = hero->GetBuffDataMgr().GetAllBuffData().FindIf(LightsFirstSkill);
  isFirstLit ? PlayFirstSkillFlash() : DeleteFirstSkillFlash();
  hero->grapple.Holds() ? PlayHookFlash() : DeleteHookFlash();
  // Whoever has been launched invites to a further blow.
  const clsSceneObj* const enemy = hero->targets.GetAimedEnemy();
  if (enemy && enemy->GetState() == ActState::FlyUp) PlayBlowSkillFlash();
}

void HudFlashes::PlayFinalSkillFlash() {
  KeepFlash(m_FinalSkillFlash, 30091, m_Hud.Find("FinalCdNode"_n));
}

void HudFlashes::DeleteFinalSkillFlash() { RemoveFlash(m_FinalSkillFlash); }

void HudFlashes::PlayBlowSkillFlash() {
  if (!KeepFlash(m_BlowSkillFlash, 30092, m_Hud.Find("SecondCdNode"_n))) return;
  m_Timers.Create("BlowUpdate"_n, 2, false, [this] { DeleteBlowSkillFlash(); });
}

void HudFlashes::DeleteBlowSkillFlash() {
  m_Timers.Remove("BlowUpdate"_n);
  RemoveFlash(m_BlowSkillFlash);
}

void HudFlashes::PlayFirstSkillFlash() {
  KeepFlash(m_FirstSkillFlash, 30092, m_Hud.Find("FirstCdNode"_n));
}

void HudFlashes::DeleteFirstSkillFlash() { RemoveFlash(m_FirstSkillFlash); }

void HudFlashes::PlayHookFlash() { KeepFlash(m_HookFlash, 30092, m_Hud.Find("HookCdNode"_n)); }

void HudFlashes::DeleteHookFlash() { RemoveFlash(m_HookFlash); }

void HudFlashes::PlayOverloadFlash() {
  KeepFlash(m_OverloadFlash, 30099, m_Hud.Layer(), BattleHud::kCentre);
  m_OverloadFlash->SetVisible(false);
}

void HudFlashes::DeleteOverloadFlash() { RemoveFlash(m_OverloadFlash); }

void HudFlashes::ShowLowHpFlash() {
  if (m_OverloadFlash) return;
  KeepFlash(m_LowHpFlash, 40028, m_Hud.Layer(), BattleHud::kCentre);
  IsShowLowHpFlash();
}

void HudFlashes::DeleteLowHpFlash() { RemoveFlash(m_LowHpFlash); }

void HudFlashes::ShowBracketFlash(int Num) {
  if (Num < 0 || Num > 2) return;
  if (Num == 1) KeepFlash(m_BracketFlash1, 30101, m_Hud.Find("BracketNode"_n));
  if (Num == 2) KeepFlash(m_BracketFlash2, 30100, m_Hud.Find("BracketNode"_n));
  m_BracketFlash1->SetVisible(Num == 1);
  m_BracketFlash2->SetVisible(Num == 2);
}

void HudFlashes::DeleteBracketFlash() {
  RemoveFlash(m_BracketFlash1);
  RemoveFlash(m_BracketFlash2);
}

void HudFlashes::OnHide() {
  DeleteFinalSkillFlash();
  DeleteBlowSkillFlash();
  DeleteFirstSkillFlash();
  DeleteHookFlash();
  DeleteOverloadFlash();
  DeleteLowHpFlash();
  DeleteBracketFlash();
}
