#include "combat/battle/hud/battleHud.h"

#include "base/global.h"
#include "base/row/rowReader.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/voiceButton.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/battle/statistics/moveTips.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/skill/combatMgr.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "record/userMgr.h"
#include "screen/scene/baseTouchMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/widget/comp2DJoystick.h"

namespace {

// The widget of each key of a button.
struct ButtonNames {
  static const OneRow<ButtonNames> kTable;
  void Read(RowReader& in) { in.Convert(in.Here(), widgets); }
  NameMap<Name> widgets;
};
const OneRow<ButtonNames> ButtonNames::kTable("setting/stage/stage_cfg", "ButtonNameCfg");

const Name kHiddenAtFirst[] = {
    "TeamSkillBtn", "FetterSkillBtn", "Ex1SkillBtn",  "Ex2SkillBtn",  "Ex3SkillBtn", "Ex4SkillBtn",
    "BlinkCDLab",   "ZhaoShiImg",     "PlayTypeNode", "WinInfoFrame", "ComboView",   "BuffLab",
    "BtnChat",      "ChatTips",       "LabPing",      "DpsFrame",     "TimeLab",     "TimeLab1",
    "WareIcon",     "RunAwayIcon",    "MoneyComp",    "Btn6",         "DpsBtn"};

constexpr SkillSlot kIconSlots[] = {SkillSlot::BaseSkill, SkillSlot::FirstSkill,
                                    SkillSlot::SecondSkill, SkillSlot::ThirdSkill,
                                    SkillSlot::FinalSkill};

Name IconNodeOf(SkillSlot slot) {
  return WordsOf(slot)[static_cast<std::size_t>(slot)] + std::string("Icon");
}

// The results show who has grown.
void RememberCompanionLevels() {
  std::map<int, int>& levels = stage::InstMgr().OldMerList;
  levels.clear();
  if (!UserMgr().Hero()) return;
  for (const auto& [id, companion] : UserMgr().Hero()->Roster()) {
    if (companion->GetFight() == 1) levels[companion->GetId()] = companion->GetMLevel();
  }
}

}  // namespace

clsCompBaseUI* BattleHud::BaseUI() const { return m_Scene.m_BaseUI.get(); }

Ref<Node> BattleHud::Layer() const { return BaseUI() ? m_Scene.GetUiLayer("UI"_n) : Ref<Node>(); }

void BattleHud::Fill(Name label, const Args& values) const {
  if (BaseUI()) BaseUI()->Fill(label, values);
}

void BattleHud::SetVisible(bool on) {
  if (BaseUI()) BaseUI()->SetVisible(on);
}

// ---- The life of the scene

void BattleHud::InitUi() {
  OnHide();
  m_Scene.m_BaseUI = std::make_unique<clsCompBaseUI>();
  BaseUI()->OnCreate("combat/combatScene");
  BaseUI()->JoinIn(Layer());
  SetVisible(false);
  for (const Name name : kHiddenAtFirst) ShowNode(name, false);
  m_SightIcon = Find("SightIcon"_n);
  m_SightIcon->SetVisible(false);
  m_Rounds = NumberLabel(Find<Label>("GunCountLab"_n));
  ShowAutoFight(false);
  for (const Name meter : {"DpsLab1"_n, "DpsLab2"_n}) Fill(meter, {0});

  fighters.InitUi(Find("FighterPanels"_n));
  notices.InitUi();
  numbered.InitZhaoShiBtn();
  cooldowns.InitCoolDownUI(*BaseUI());
  InitVoiceButton(*BaseUI());
  RememberCompanionLevels();
  for (const Name event : {"BattleFieldInit"_n, "CatchEvent"_n, "FlyEvent"_n}) {
    UserMgr().RegisterEvent(event);
  }
  UserMgr().AddEvent("BattleHud"_n, {"BattleFieldInit"_n},
                     [this](const Raised&) { BattleFieldInit(); });
}

void BattleHud::BindHero(clsSceneObj& hero) {
  fighters.BindHero(hero.GetObjUid());
  InitSkillBtnIcon();
}

void BattleHud::OnStageStart(const StageRow* stage) {
  if (!arena.IsShown()) SetVisible(true);
  maps.OnStageStart();
  if (!stage) return;
  if (stage->Traits().isArenaLike) {
    arena.PlayCountFlash();
    arena.IniitArenaInfo();
  }
  if (stage->Traits().isSyncPvp) {
    fighters.ShowOpponent();
  } else if (stage->NotLocalMode) {
    fighters.ShowTeam();
  }
  notices.OnStageStart(*stage);
}

void BattleHud::Step() {
  using enum ActState;
  if (const clsBaseFighter* const hero = HeroFighter()) {
    const ActState state = hero->GetState();
    const bool reels = state == Hit || state == HitReturn || state == HitFly;
    m_SightIcon->SetVisible(m_bNeedShowSightIcon && hero->IsRanged() && !reels);
    const bool isDuel = stage::IsSyncPVPStage();  // which levels everybody
    ShowNode("GunBtn"_n, !isDuel && hero->weapons.HasGun());
    ShowNode("TeamSkillBtn"_n, hero->IsRanged() && hero->shooting.GetMagazine(true));
    m_Rounds.Show(static_cast<int>(hero->GetSp()));
    ShowNode("HookBtn"_n, !isDuel && hero->HasSkillState(ThornLand));
    ShowNode("HookPullLab"_n, hero->grapple.Holds());
  }
  cooldowns.UpdateSkillCoolDown();
  exSkills.OnUpdate();
  ShowFinalSkillCost();
  flashes.Follow();
  fighters.OnUpdate();
  arena.OnUpdate();
  maps.OnUpdate();
}

void BattleHud::HideForResult() {
  SetVisible(false);
  maps.OnHide();
  if (const Ref<clsBaseTouchMgr> touches = m_Scene.GetTouchMgr()) touches->EnableTouch(false);
  if (const Ref<clsComp2DJoystick> stick = m_Scene.GetJoystick()) stick->SetVisible(false);
  m_Scene.m_HpStrandNode->SetVisible(false);
  SceneUnitMgr().HideBuffUnit();
}

void BattleHud::OnHide() {
  if (!BaseUI()) return;
  UserMgr().RemoveEvent("BattleHud"_n);
  cooldowns.OnHide();
  flashes.OnHide();
  numbered.CleanZhaoShiBtn();
  fighters.OnHide();
  notices.OnHide();
  counters.OnHide();
  meter.OnHide();
  secret.CloseSecretInfoFrame();
  arena.OnHide();
  maps.OnHide();
  HideFetterBtn();
  HideSightIcon();
  Destroy(m_HangFrame);
  Destroy(m_Scene.m_BaseUI);
}

// ---- By the stage's type

void BattleHud::ShowStageButton(const StageRow& stage) {
  if (!BaseUI()) return;
  ShowButtonSet(stage.ButtonType.Find());
  ShowNode("TeamSkillBtn"_n, false);
  const clsBaseFighter* const hero = HeroFighter();
  const bool hasMove = hero && MoveTipRow::Find(hero->GetUseMid());
  if (!hasMove || stage.Traits().isSyncPvp) ShowNode("Btn6"_n, false);  // duels are for all alike
  if (Find("DpsBtn"_n)->IsVisible()) meter.UpdateDpsFrame();
  secret.Show(stage.Traits().info);
  if (Find("AutoFightBtn"_n)->IsVisible() && global().AutoFlag) {
    m_Scene.GetTouchMgr()->AutoFightBtn();
  }
  counters.SetAllWaveTime(stage);
  if (!stage.Traits().isArenaLike) return SetVisible(m_Scene.IsLoadingOver());

  SetVisible(false);
  m_Scene.GetJoystick()->SetVisible(false);
  arena.Show();
  if (m_Scene.IsLoadingOver()) arena.IniitArenaInfo();
}

void BattleHud::ShowButtonSet(const ButtonSetRow* set) {
  for (const auto& [key, widget] : ButtonNames::kTable->widgets) {
    const Ref<Node> node = widget == "摇杆"_n ? m_Scene.GetJoystick()->GetUiParent() : Find(widget);
    node->SetVisible(set && std::ranges::count(set->keys, key) > 0);
  }
}

void BattleHud::BattleFieldInit() {
  fighters.ShowOpponent();
  SetVisible(true);
}

void BattleHud::ShowHangFrame() {
  if (!BaseUI()) return;
  ShowNode("BuffLab"_n, false);
  Destroy(m_HangFrame);
  m_HangFrame = NewHudPanel("hangFrame", Layer());
  m_HangFrame->Comp<Label>("BuffLab"_n).SetText(Find<Label>("BuffLab"_n)->GetText());
  m_HangFrame->Comp("Btn"_n).On(UiEvent::OnLButtonUp, [this] { HideHangFrame(); });
}

void BattleHud::HideHangFrame() {
  Destroy(m_HangFrame);
  ShowNode("BuffLab"_n, true);
}

void BattleHud::HideHangFrameBtn() {
  if (m_HangFrame) m_HangFrame->Comp("Btn"_n).SetVisible(false);
}

// ---- Skill buttons

const SkillInfo* BattleHud::FindHeroSkill(SkillSlot slot) const {
  const clsBaseFighter* const hero = HeroFighter();
  const SkillSlotRow* const slots = hero ? SkillSlotRow::kTable.Find(hero->GetUseMid()) : nullptr;
  return slots ? (*slots)[slot].Find() : nullptr;
}

const SkillInfo* BattleHud::FindToldSkill(SkillSlot slot) const {
  const clsBaseFighter* const hero = HeroFighter();
  const SkillInfo* const now = hero ? CombatMgr::GetTheRightSkill(*hero, slot) : nullptr;
  return now && !now->Desc.empty() ? now : FindHeroSkill(slot);  // a step of a chain has no text
}

// The ultimate is dark for who lacks the energy for it, and glows once it can be cast.
void BattleHud::ShowFinalSkillCost() {
  clsBaseFighter* const hero = HeroFighter();
  const SkillInfo* const skill = FindHeroSkill(SkillSlot::FinalSkill);
  if (skill) cooldowns.Darken("FinalSkillBtn"_n, !CombatMgr::MeetsCondition(*hero, *skill));
}

void BattleHud::InitSkillBtnIcon() {
  clsBaseFighter* const hero = HeroFighter();
  if (!BaseUI() || !hero) return;
  for (const SkillSlot slot : kIconSlots) {
    Find(IconNodeOf(slot))->RemoveAllChild();
    const SkillInfo* const skill = FindHeroSkill(slot);
    if (!skill || skill->SkillBtnIcon.Empty()) continue;
    ChangeSkillBtnIcon(slot, skill->SkillBtnIcon);
    HitInfo none;
    SkillContext context{*hero, *hero, *skill, none};
    if (skill->InitEffect) skill->InitEffect(context);
  }
}

void BattleHud::ChangeSkillBtnIcon(SkillSlot slot, Name IconName) {
  if (IconName.Empty()) return;
  if (slot != SkillSlot::BaseSkill) return ShowIcon(IconNodeOf(slot), IconName);
  m_BlowIcon = IconName;
  ShowWeapon(HeroFighter() && HeroFighter()->IsRanged());
}

void BattleHud::ShowWeapon(bool isGun) {
  constexpr const char* kGunIcon = "技能_射击";
  ShowIcon(IconNodeOf(SkillSlot::BaseSkill), isGun ? Name(kGunIcon) : m_BlowIcon);
  ShowIcon("GunIcon"_n, isGun ? m_BlowIcon : Name(kGunIcon));
}

void BattleHud::ShowIcon(Name holder, Name IconName) const {
  const Ref<Node> node = FindOptional(holder);
  node->RemoveAllChild();
  AddIcon(node, IconName);
}

void BattleHud::ClearUICoolDown() {
  InitSkillBtnIcon();
  cooldowns.EndAll();
  cooldowns.SkillBtnStatus(true);
  flashes.DeleteFinalSkillFlash();
  flashes.DeleteOverloadFlash();
}

void BattleHud::ShowFetterBtn(Name IconName) {
  constexpr int kFlash = 40029;
  ShowNode("FetterSkillBtn"_n, true);
  if (!m_FetterFlash) m_FetterFlash = AddLoopingFlash(Find("FetterSkillNode"_n), kFlash);
  const std::string icon = PicturePath(IconName);
  if (!icon.empty()) m_FetterFlash->SwapTexture("images/fire/skill_4_2.png", icon);
}

void BattleHud::HideFetterBtn() {
  ShowNode("FetterSkillBtn"_n, false);
  RemoveFlash(m_FetterFlash);
}

// ---- Switches

void BattleHud::EnableShotBtn(bool on) { Find<Button>("ShotBtn"_n)->SetEnabled(on); }

void BattleHud::ShowAutoFight(bool on) {
  constexpr int kFlash = 10064;
  ShowNode("ImageAutoFight"_n, on);
  ShowNode("ImageUnAuto"_n, on);
  ShowNode("ImageAuto"_n, !on);
  RemoveFlash(m_AutoFightEffect);
  if (on) m_AutoFightEffect = AddLoopingFlash(Find("AutoFightBtn"_n), kFlash);
  RefreshSwitches();
}

void BattleHud::RefreshSwitches() {
  Find<CheckButton>("ShotBtn"_n)->SetCheck(m_Scene.m_IsCameraFree);
  Find<CheckButton>("AutoFightBtn"_n)->SetCheck(IsAutoFightShown());
  Find<CheckButton>("DpsBtn"_n)->SetCheck(meter.IsDpsFrameShown());
  Find<CheckButton>("GhostBtn"_n)->SetCheck(m_Scene.WantsGhostView());
}
