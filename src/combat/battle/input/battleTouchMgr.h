#pragma once

#include "combat/battle/input/fetterButton.h"
#include "combat/battle/input/presses.h"
#include "combat/battle/input/touchMgr.h"
#include "combat/fighter/fighter.h"

class clsAutoFightComp;
class clsCombatScene;
enum class SkillSlot;

// In a battle the player also has the buttons of the HUD with their keys, and slides that choose
// another target.
class clsBattleTouchMgr : public clsTouchMgr {
  GAME_CLASS(clsBattleTouchMgr, clsTouchMgr)

 public:
  void InitEvent() override;
  void BindHero(const Ref<clsBaseSceneObj>& HeroObj) override;
  void OnDestroy() override;
  void OnUpdate() override;
  // Both let go of all buttons: a charged skill is released, nothing else is clicked.
  void CancelCurTouch() override;
  void EnableTouch(bool on) override;

  clsCombatScene& Battle() const;
  clsBaseFighter* Hero() const { return m_Hero.Get(); }  // once it is bound

  // ---- Buttons

  // Presses and releases at once. Nothing counts as held, and auto-battle goes on.
  void ClickButton(HudButton button);
  // While the tutorial asks for it, a touch acts only if it has lasted from Min to below Max ms.
  void SetLimitTouchTime(double MinTime = 0, double MaxTime = 500) { m_Limit = {MinTime, MaxTime}; }
  void ResetLimitTouchTime() { m_Limit.reset(); }
  // While only this place can be touched, only the skills there have keys.
  void LimitKeys(const std::optional<Rect>& place) { m_PlaceOfKeys = place; }

  // ---- Skills

  void AutoNextSkill(SkillSlot slot);  // the hero casts it next, in place of the one that waits
  bool IsSkillBtnDown(SkillSlot slot) const;
  void NextFuncOnBtnUp(SkillSlot slot, Presses::OnRelease action);  // of the press under way
  bool GetBaseSkillKeyDown() const override { return GetAKeyDown() || GetBKeyDown(); }
  // A held attack button makes room for the weapon that he is to take.
  bool GetAKeyDown() const override { return m_BaseSkillKeyDown && !WaitsForWeapon(); }
  bool GetBKeyDown() const override;  // the second trigger of his gun

  // ---- Auto-battle. It rests for a while after each input.

  void AutoFightBtn() override { SwitchAutoFight(true); }
  void SwitchAutoFight(bool on);
  void UpdateTouchTime();

  Presses presses;
  FetterButton fetter{*this};

 private:
  bool OnTouchUp(const Touch& touch) override;
  bool AreKeysBarred() const override;
  bool HasKey(HudButton button) const;

  void HookButton(HudButton button);
  void HookKey(HudButton button, int key);
  void HookTips(HudButton tips);
  void OnDown(HudButton button, int by);
  void OnUp(HudButton button, int by, bool isClick);
  bool IsInLimit(HudButton button, int by) const;
  void TakeUpHeld();
  void ReleaseAll();

  void Press(HudButton button);
  void Release(HudButton button);
  void TrySkill(SkillSlot slot);
  void TryDodge();
  void RepeatMove();
  void SwitchWeapon();  // once the hero's state allows it, for two seconds after the press
  bool WaitsForWeapon() const;
  void CastWaitingSkill();  // with the gun in hand no blow comes behind which it would be cast
  void SwitchCameraFree();

  void ShowHeldTips();
  clsAutoFightComp* GetAutoFight() const;  // the hero's, or none
  void ResumeAutoFight();

  Ref<clsBaseFighter> m_Hero;
  std::optional<std::pair<double, double>> m_Limit;
  std::optional<Rect> m_PlaceOfKeys;
  std::int64_t m_LastTouchTime = 0, m_SwitchUntil = 0;
  double m_TipsTime = 0, m_ResumeTime = 0;  // ms
  bool m_BaseSkillKeyDown = false;
  bool m_bNeedQuickResume = false;
  bool m_TakesUpHeld = true;  // the stick and the attack, as soon as the hero obeys
};

// Of the battle that is shown, or none.
clsBattleTouchMgr* CurTouchMgr();
