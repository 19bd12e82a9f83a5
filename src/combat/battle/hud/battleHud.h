#pragma once

#include "base/const.h"
#include "combat/battle/hud/arenaHud.h"
#include "combat/battle/hud/combatMaps.h"
#include "combat/battle/hud/cooldownDisplay.h"
#include "combat/battle/hud/exSkills.h"
#include "combat/battle/hud/fighterPanels.h"
#include "combat/battle/hud/hudFlashes.h"
#include "combat/battle/hud/hudNotices.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/hud/numberedButtons.h"
#include "combat/battle/hud/secretInfo.h"
#include "combat/battle/hud/stageCounters.h"
#include "combat/battle/statistics/damageMeter.h"

class clsCombatScene;
class clsSceneObj;
enum class SkillSlot;
struct ButtonSetRow;
struct SkillInfo;
struct StageRow;

// All that lies over a running battle. It owns the layout "combat/combatScene" and its buttons;
// each other concern is a part, and is spoken to directly:
//
//   hud.counters.AddWareTime(2);   hud.flashes.ShowLowHpFlash();
//
// While the scene is hidden there are no widgets, and calls do nothing.
class BattleHud {
 public:
  static constexpr Vec2 kCentre{Const::SCREEN_W_2, Const::SCREEN_H_2};

  explicit BattleHud(clsCombatScene& scene) : m_Scene(scene) {}

  // ---- The life of the scene

  void InitUi();                     // hidden until the stage starts
  void BindHero(clsSceneObj& hero);  // again when it takes another form
  // The loading screen has gone: the HUD shows, with the banners and goals of the stage, if any.
  void OnStageStart(const StageRow* stage);
  void Step();
  void HideForResult();  // and with it the joystick and all input
  void OnHide();

  // ---- Buttons

  void ShowStageButton(const StageRow& stage);  // and all else that goes with its type
  void EnableShotBtn(bool on);                  // the switch between the fixed and the free camera
  void InitSkillBtnIcon();
  void ChangeSkillBtnIcon(SkillSlot slot, Name IconName);
  void ShowWeapon(bool isGun);  // on the attack button, and on that which changes it
  void ClearUICoolDown();
  void ShowFetterBtn(Name IconName);
  void HideFetterBtn();
  void ShowAutoFight(bool on);
  bool IsAutoFightShown() const { return m_AutoFightEffect.Alive(); }
  void RefreshSwitches();  // a touch flips their check marks, also one that changes nothing

  // ---- The sight of a ranged weapon. It also hides while the hero reels.

  void ShowSightIcon() { m_bNeedShowSightIcon = true; }
  void HideSightIcon() { m_bNeedShowSightIcon = false; }

  // ---- The on-hook stage's frame

  void ShowHangFrame();
  void HideHangFrame();
  void HideHangFrameBtn();

  // ---- Parts

  CooldownDisplay cooldowns;
  HudFlashes flashes{*this};
  ExSkills exSkills{*this};
  NumberedButtons numbered{*this};
  FighterPanels fighters;
  HudNotices notices{*this};
  StageCounters counters{*this};
  DamageMeter meter{*this};
  SecretInfo secret{*this};
  ArenaHud arena{*this};
  StageMaps maps{*this};

  // ---- For the parts

  clsCombatScene& Scene() const { return m_Scene; }
  Ref<Node> Layer() const;  // "UI", while the HUD is there
  // A widget of the layout, while the HUD is there. Fails for a name or a kind that it lacks.
  template <class T = Node>
  Ref<T> Find(Name name) const {
    return BaseUI() && BaseUI()->GetUiParent() ? &BaseUI()->Comp<T>(name) : nullptr;
  }
  template <class T = Node>
  Ref<T> FindOptional(Name name) const {
    return BaseUI() ? BaseUI()->GetCompsByName<T>(name) : Ref<T>();
  }
  void ShowNode(Name name, bool IsShow) const { Find(name)->SetVisible(IsShow); }
  // The label's text in the layout is the pattern.
  void Fill(Name label, const Args& values) const;
  const SkillInfo* FindHeroSkill(SkillSlot slot) const;  // or none
  const SkillInfo* FindToldSkill(SkillSlot slot) const;  // that of its present form, if it has one

 private:
  clsCompBaseUI* BaseUI() const;
  void ShowFinalSkillCost();
  void ShowIcon(Name holder, Name IconName) const;
  void SetVisible(bool on);
  void ShowButtonSet(const ButtonSetRow* set);  // or none
  void BattleFieldInit();

  clsCombatScene& m_Scene;
  Ref<Node> m_SightIcon;
  Name m_BlowIcon;  // of the attack button, while he has his sword in hand
  NumberLabel m_Rounds;  // that are left for the gun
  bool m_bNeedShowSightIcon = false;
  Ref<Flash> m_FetterFlash, m_AutoFightEffect;
  std::unique_ptr<clsCompBaseUI> m_HangFrame;
};
