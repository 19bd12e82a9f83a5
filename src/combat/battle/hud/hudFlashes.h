#pragma once

#include "base/keyedTimers.h"
#include "host/gui/sprites.h"

class BattleHud;

// The flashes that skills and the hero's state put on the HUD, at most one of each kind.
class HudFlashes {
 public:
  explicit HudFlashes(BattleHud& hud) : m_Hud(hud) {}

  void Follow();  // in each frame: what the hero's state calls for

  void PlayFinalSkillFlash();
  void DeleteFinalSkillFlash();
  void PlayBlowSkillFlash();  // for two seconds
  void DeleteBlowSkillFlash();
  void PlayFirstSkillFlash();
  void DeleteFirstSkillFlash();
  void PlayHookFlash();  // while his line holds
  void DeleteHookFlash();

  void PlayOverloadFlash();  // unseen: it keeps that of low health away
  void DeleteOverloadFlash();
  void ShowLowHpFlash();
  void IsShowLowHpFlash() { m_LowHpFlash->SetVisible(true); }
  void DeleteLowHpFlash();

  void ShowBracketFlash(int Num);  // 1 or 2; 0 = neither
  void DeleteBracketFlash();

  void OnHide();

 private:
  BattleHud& m_Hud;
  Ref<Flash> m_FinalSkillFlash, m_BlowSkillFlash, m_FirstSkillFlash, m_HookFlash;
  Ref<Flash> m_OverloadFlash, m_LowHpFlash, m_BracketFlash1, m_BracketFlash2;
  KeyedTimers m_Timers;
};
