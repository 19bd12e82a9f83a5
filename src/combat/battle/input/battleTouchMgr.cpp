#include "combat/battle/input/battleTouchMgr.h"

#include <algorithm>

#include "base/const.h"
#include "base/global.h"
#include "base/guarded.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/battle/cameraAni.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/lockOn.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stageFrames.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/fighter/fighter.h"
#include "combat/skill/combatMgr.h"
#include "combat/skill/skillInfo.h"
#include "host/gui/buttons.h"
#include "record/messageMgr.h"
#include "screen/scene/keyboardMgr.h"
#include "screen/scene/services.h"
#include "screen/view/settingDataMgr.h"
#include "screen/widget/comp2DJoystick.h"

namespace {

struct SkillButton {
  HudButton button;
  SkillSlot slot;
  int key;
};
constexpr SkillButton kSkillButtons[] = {
    {HudButton::BaseSkill, SkillSlot::BaseSkill, Const::VK_H},
    {HudButton::FirstSkill, SkillSlot::FirstSkill, Const::VK_J},
    {HudButton::SecondSkill, SkillSlot::SecondSkill, Const::VK_K},
    {HudButton::ThirdSkill, SkillSlot::ThirdSkill, Const::VK_L},
    {HudButton::FinalSkill, SkillSlot::FinalSkill, Const::VK_Y},
    {HudButton::Blink, SkillSlot::Blink, Const::VK_U},
};
constexpr HudButton kOtherButtons[] = {
    HudButton::Close,         HudButton::AutoFight, HudButton::FetterSkill, HudButton::Shot,
    HudButton::RoleIntroduce, HudButton::Dps,       HudButton::Ghost,       HudButton::Gun,
    HudButton::Hook,          HudButton::TeamSkill, HudButton::Move};
constexpr HudButton kTipsButtons[] = {HudButton::FirstTips, HudButton::SecondTips,
                                      HudButton::ThirdTips, HudButton::FinalTips,
                                      HudButton::Ex1Tips,   HudButton::Ex2Tips,
                                      HudButton::Ex3Tips,   HudButton::Ex4Tips};

// Or none.
template <class Key>
const SkillButton* FindSkillButton(Key SkillButton::*column, Key key) {
  const SkillButton* const found = std::ranges::find(kSkillButtons, key, column);
  return found == std::end(kSkillButtons) ? nullptr : found;
}

}  // namespace

clsBattleTouchMgr* CurTouchMgr() {
  const clsCombatScene* const battle = CurBattle();
  return battle ? dynamic_cast<clsBattleTouchMgr*>(battle->GetTouchMgr().Get()) : nullptr;
}

clsCombatScene& clsBattleTouchMgr::Battle() const {
  return static_cast<clsCombatScene&>(*m_CurScene);
}

// ---- Life

void clsBattleTouchMgr::InitEvent() {
  clsTouchMgr::InitEvent();
  m_LastTouchTime = host().time.NowMs();
  m_TipsTime = CONST()["SKILL_LONG_CLICK_TIME"_n].Number();
  m_ResumeTime = CONST()["Const"_n]["自动战斗恢复时间"_n].Number();
  for (const SkillButton& skill : kSkillButtons) {
    HookButton(skill.button);
    HookKey(skill.button, skill.key);
  }
  for (const HudButton button : kOtherButtons) HookButton(button);
  HookKey(HudButton::Gun, Const::VK_I);
  HookKey(HudButton::Hook, Const::VK_O);
  HookKey(HudButton::TeamSkill, Const::VK_P);
  // The thumb that shoots aims, too.
  for (const HudButton trigger : {HudButton::BaseSkill, HudButton::TeamSkill}) {
    Battle()
        .hud()
        .Find(NodeNameOf(trigger))
        ->On(UiEvent::OnMouseMove,
             IfAlive(this, [this](const Touch& touch) { return OnTouchMove(touch); }));
  }
  for (const HudButton tips : kTipsButtons) HookTips(tips);
}

void clsBattleTouchMgr::HookKey(HudButton button, int key) {
  OnKey(key, [this, button](bool isDown) {
    if (!isDown) return OnUp(button, Presses::kByKey, true);
    if (AreKeysBarred()) {
      m_TakesUpHeld = true;  // if it still is by then
    } else if (HasKey(button)) {
      OnDown(button, Presses::kByKey);
    }
  });
}

// What covers the buttons and the stick does not cover their keys: a frame that interrupts the
// battle. In the arena there are none, since the hero fights by itself.
bool clsBattleTouchMgr::AreKeysBarred() const {
  return stage::Traits().isArenaLike || Battle().loop.IsHeld() || Battle().frames().IsInterrupted();
}

bool clsBattleTouchMgr::HasKey(HudButton button) const {
  if (!m_PlaceOfKeys) return true;
  const Ref<Node> node = Battle().hud().Find(NodeNameOf(button));
  const Size size = node->GetSize();
  return m_PlaceOfKeys->Contains(math::ConvertToUIWorldSpace(node, size.w / 2, size.h / 2));
}

void clsBattleTouchMgr::BindHero(const Ref<clsBaseSceneObj>& HeroObj) {
  m_Hero = AsFighter(HeroObj.Get());
  fetter.InitFetterSkillEvent();
}

void clsBattleTouchMgr::OnDestroy() {
  fetter.OnDestroy();
  m_Hero = nullptr;
  clsTouchMgr::OnDestroy();
}

void clsBattleTouchMgr::OnUpdate() {
  if (m_Hero && IsEnableTouch()) {
    TakeUpHeld();
    ShowHeldTips();
    ResumeAutoFight();
    SwitchWeapon();
    CastWaitingSkill();
    const bool attacks = presses.IsHeld(HudButton::BaseSkill) || GetBKeyDown();
    if (attacks || IsJoystickMove()) UpdateTouchTime();
    fetter.OnUpdate();
  }
  clsTouchMgr::OnUpdate();
}

void clsBattleTouchMgr::CancelCurTouch() {
  clsTouchMgr::CancelCurTouch();
  ReleaseAll();
}

void clsBattleTouchMgr::EnableTouch(bool on) {
  m_TakesUpHeld |= on && !IsEnableTouch();
  clsTouchMgr::EnableTouch(on);
  if (!on) CancelCurTouch();
}

// What the player has held through a cut-scene or a duel's count, or on the way to the stage's next
// part.
void clsBattleTouchMgr::TakeUpHeld() {
  const Ref<Node> attack = Battle().hud().Find(NodeNameOf(HudButton::BaseSkill));
  if (!m_TakesUpHeld || AreKeysBarred() || !attack->GetParent()->IsShown()) return;
  m_TakesUpHeld = false;
  for (const char key : std::string_view("WASDHP")) win32().TakeUp(key);
  host().gui.TakeUp(m_CurScene->GetJoystick()->GetUiParent());
  for (const HudButton trigger : {HudButton::BaseSkill, HudButton::TeamSkill}) {
    host().gui.TakeUp(Battle().hud().Find(NodeNameOf(trigger)));
  }
}

// ---- Fingers and keys

// Every press ends here, wherever the finger is lifted. Only for skills is that always a click.
void clsBattleTouchMgr::HookButton(HudButton button) {
  const Ref<Button> node = Battle().hud().Find<Button>(NodeNameOf(button));
  node->SetReleaseAnywhere(true);
  node->On(UiEvent::OnLButtonDown, IfAlive(this, [this, button](const Touch& touch) {
             const bool shoots = button == HudButton::BaseSkill || button == HudButton::TeamSkill;
             if (shoots && m_Hero && m_Hero->IsRanged()) OnTouchDown(touch);
             OnDown(button, touch.id);
           }));
  node->On(UiEvent::OnLButtonUp, IfAlive(this, [this, button, node](const Touch& touch) {
             OnTouchUp(touch);
             const bool isInside = !touch.cancelled && node->IsPositionInside(touch.x, touch.y);
             OnUp(button, touch.id, isInside || FindSkillButton(&SkillButton::button, button));
             Battle().hud().RefreshSwitches();
           }));
}

// The touch goes on to the skill's button below.
void clsBattleTouchMgr::HookTips(HudButton tips) {
  const Ref<Node> node = Battle().hud().Find(NodeNameOf(tips));
  node->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp});
  node->On(UiEvent::OnLButtonDown, IfAlive(this, [this, tips](const Touch& touch) {
             presses.Begin(tips, touch.id);
             return false;
           }));
  node->On(UiEvent::OnLButtonUp, IfAlive(this, [this, tips](const Touch& touch) {
             if (!presses.IsHeldBy(tips, touch.id)) return false;
             presses.End(tips);
             Battle().hud().notices.CloseSkillTipsFrame();
             return false;
           }));
}

void clsBattleTouchMgr::OnDown(HudButton button, int by) {
  if (!m_Hero || !IsEnableTouch()) return;
  UpdateTouchTime();
  if (presses.Begin(button, by) && IsInLimit(button, by)) Press(button);
}

void clsBattleTouchMgr::OnUp(HudButton button, int by, bool isClick) {
  if (!presses.IsHeldBy(button, by)) return;
  UpdateTouchTime();
  if (button == HudButton::BaseSkill) m_BaseSkillKeyDown = false;
  if (m_Hero && isClick && IsInLimit(button, by)) Guarded([&] { Release(button); });
  presses.End(button);
}

bool clsBattleTouchMgr::IsInLimit(HudButton button, int by) const {
  if (!m_Limit || by == Presses::kByKey) return true;
  const auto held = static_cast<double>(presses.GetClickDownTime(button));
  return m_Limit->first <= held && held < m_Limit->second;
}

void clsBattleTouchMgr::ReleaseAll() {
  m_BaseSkillKeyDown = false;
  for (int i = 0; i < static_cast<int>(HudButton::kCount); ++i) {
    presses.RunOnRelease(static_cast<HudButton>(i));
    presses.End(static_cast<HudButton>(i));
  }
  Battle().hud().notices.CloseSkillTipsFrame();
}

bool clsBattleTouchMgr::OnTouchUp(const Touch& touch) {
  constexpr double kSwitchPixels = 180, kSlidePixels = 50;
  if (const std::optional<Vec2> start = GetSlideStart(touch)) {
    const double right = touch.x - start->x;
    const bool isLocked = Battle().lockOn().GetLockEnemy();
    m_bSuccessChangeLockEnemy = std::abs(right) > (isLocked ? kSwitchPixels : kSlidePixels);
    if (isLocked && m_bSuccessChangeLockEnemy) Battle().lockOn().FindNextLockEnemy(right > 0);
  }
  return clsTouchMgr::OnTouchUp(touch);
}

void clsBattleTouchMgr::ShowHeldTips() {
  for (const HudButton tips : kTipsButtons) {
    const auto held = static_cast<double>(presses.GetClickDownTime(tips));
    if (held >= m_TipsTime) Battle().hud().notices.ShowSkillTipsFrame(tips);
  }
}

// ---- What the buttons do

void clsBattleTouchMgr::ClickButton(HudButton button) {
  if (!m_Hero) return;
  const bool wasHeld = m_BaseSkillKeyDown;
  Press(button);
  m_BaseSkillKeyDown = wasHeld;
  if (!presses.IsHeld(button)) Release(button);
}

void clsBattleTouchMgr::Press(HudButton button) {
  if (button == HudButton::FetterSkill) return fetter.Press();
  if (button == HudButton::Blink) return TryDodge();
  if (button == HudButton::TeamSkill && GetBKeyDown()) return m_Hero->shooting.PullTrigger(true);
  if (const auto* const skill = FindSkillButton(&SkillButton::button, button))
    TrySkill(skill->slot);
  if (button == HudButton::BaseSkill) m_BaseSkillKeyDown = true;
}

void clsBattleTouchMgr::Release(HudButton button) {
  switch (button) {
    case HudButton::Close:
      if (!drama().IsPlaying()) Battle().frames().ShowExitFrame();
      return;
    case HudButton::AutoFight: return SwitchAutoFight(!GetAutoFight());
    case HudButton::Shot: return SwitchCameraFree();
    case HudButton::RoleIntroduce: return Battle().frames().ShowRoleIntroduceFrame();
    case HudButton::Dps: return Battle().hud().meter.UpdateDpsFrame();
    case HudButton::Ghost: return Battle().WantGhostView(!Battle().WantsGhostView());
    case HudButton::Gun:
      if (Battle().hud().Find("GunBtn"_n)->IsShown()) m_SwitchUntil = host().time.NowMs() + 2000;
      return SwitchWeapon();
    case HudButton::Hook:
      if (Battle().hud().Find("HookBtn"_n)->IsShown()) m_Hero->grapple.Press();
      return;
    case HudButton::Move: return RepeatMove();
    default: return presses.RunOnRelease(button);
  }
}

// The last blow of a row comes by itself.
void clsBattleTouchMgr::RepeatMove() {
  const clsCombatDataComp* const data = HeroCombatData();
  const SkillInfo* const move = data ? data->moveTips.m_CurSkill : nullptr;
  if (!move || CombatMgr::CastExtraSkill(*m_Hero, move->SkillId) != CombatMgr::CastResult::Cast) {
    return;
  }
  Battle().hud().numbered.WaitForMove(CONST()["ZHAOSHI_CD"_n].Int());
}
bool clsBattleTouchMgr::WaitsForWeapon() const { return host().time.NowMs() <= m_SwitchUntil; }

void clsBattleTouchMgr::SwitchWeapon() {
  if (!WaitsForWeapon() || !m_Hero->weapons.BeforeChangeWeapon()) return;
  m_SwitchUntil = 0;
  m_Hero->casting.m_NextSkill.reset();
}

void clsBattleTouchMgr::CastWaitingSkill() {
  std::optional<SkillSlot>& next = m_Hero->casting.m_NextSkill;
  if (!next || !m_Hero->IsRanged() || !m_Hero->IsCanAddState(ActState::Skill)) return;
  CombatMgr::CastSkill(*m_Hero, *std::exchange(next, std::nullopt));
}

void clsBattleTouchMgr::TrySkill(SkillSlot slot) {
  using enum CombatMgr::CastResult;
  if (m_Hero->progress.IsCmdEnd() && !m_Hero->IsActionComplete()) return;
  if (slot == SkillSlot::BaseSkill) {
    if (m_Hero->IsRanged()) return m_Hero->CastBaseSkill();
    if (m_Hero->m_IsStartChangeWeapon) return;  // he shoots as soon as he has it
  }
  const CombatMgr::CastResult result = CombatMgr::CastSkill(*m_Hero, slot);
  if (result == NotNow || (result == Refused && slot == SkillSlot::BaseSkill)) AutoNextSkill(slot);
}

void clsBattleTouchMgr::TryDodge() {
  if (CombatMgr::CastSkill(*m_Hero, SkillSlot::Blink) == CombatMgr::CastResult::Cast) return;
  const SkillInfo* const current = m_Hero->casting.m_CurSkillInfo;
  if (!current || current->SkillType != SkillInfo::kDodge) AutoNextSkill(SkillSlot::Blink);
}

void clsBattleTouchMgr::AutoNextSkill(SkillSlot slot) {
  if (!m_Hero || m_Hero->casting.m_XuLiBtnName == slot) return;
  // With the gun in hand he tries again as soon as he can: not what he lacks the energy for.
  if (m_Hero->IsRanged() && m_Hero->IsCanAddState(ActState::Skill)) return;
  m_Hero->casting.m_NextSkill = slot;
  if (IsReeling(m_Hero->GetState()) && !m_Hero->IsRanged()) m_Hero->casting.m_ReeledSkill = slot;
}

bool clsBattleTouchMgr::GetBKeyDown() const {
  return presses.IsHeld(HudButton::TeamSkill) && m_Hero && m_Hero->IsRanged() &&
         m_Hero->shooting.GetMagazine(true);
}

bool clsBattleTouchMgr::IsSkillBtnDown(SkillSlot slot) const {
  const SkillButton* const skill = FindSkillButton(&SkillButton::slot, slot);
  return skill && presses.IsHeld(skill->button);
}

void clsBattleTouchMgr::NextFuncOnBtnUp(SkillSlot slot, Presses::OnRelease action) {
  const SkillButton* const skill = FindSkillButton(&SkillButton::slot, slot);
  if (skill) presses.SetOnRelease(skill->button, std::move(action));
}

void clsBattleTouchMgr::SwitchCameraFree() {
  constexpr int kNotNowMessage = 10230;
  clsCombatScene& battle = Battle();
  if (battle.m_IsCameraFixed) return;
  if (m_Hero->GetState() == ActState::Idle || m_Hero->GetState() == ActState::Move) {
    if (battle.m_IsCameraFree) battle.cameraAni().StopCameraAniTo();
    battle.SetCameraFree(!battle.m_IsCameraFree);
  } else {
    MessageMgr().AddMessageById(kNotNowMessage);
  }
  settingDataMgr().SettingData.SetCameraFree(battle.m_IsCameraFree);
  settingDataMgr().SaveSetting();
}

// ---- Auto-battle

clsAutoFightComp* clsBattleTouchMgr::GetAutoFight() const {
  return m_Hero ? m_Hero->GetCompObj<clsAutoFightComp>() : nullptr;
}

void clsBattleTouchMgr::SwitchAutoFight(bool on) {
  clsPlayer* const hero = AsPlayer(Hero());
  if (!hero) return;
  hero->EnableAutoFight(on);
  m_SwitchUntil = 0;
  Battle().hud().ShowAutoFight(on);
  m_bNeedQuickResume = on;
  global().AutoFlag = on;
}

void clsBattleTouchMgr::UpdateTouchTime() {
  m_LastTouchTime = host().time.NowMs();
  if (GetAutoFight()) GetAutoFight()->Stop();
}

void clsBattleTouchMgr::ResumeAutoFight() {
  const auto rest = static_cast<double>(host().time.NowMs() - m_LastTouchTime);
  if (!m_bNeedQuickResume && (rest <= m_ResumeTime || drama().IsPlaying())) return;
  if (GetAutoFight()) GetAutoFight()->Resume();
  m_bNeedQuickResume = false;
}
