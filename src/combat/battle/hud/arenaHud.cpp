#include "combat/battle/hud/arenaHud.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stageFrames.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/indicator/indicators.h"
#include "combat/services.h"
#include "core/text.h"
#include "host/gui/buttons.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/scene/loadingArena.h"
#include "screen/view/services.h"
#include "screen/widget/fontStyle.h"

// ---- A portrait

void clsArenaMercenaryIcon::OnCreate(const clsBaseFighter& companion) {
  clsCompBaseUI::OnCreate("combat/arenaPortrait", false, true);
  SetUid(companion.GetObjUid());
  SetItemId(companion.GetId());
  ShowIcon();
  InitEvent();
}

void clsArenaMercenaryIcon::ShowIcon() {
  const int quality =
      std::clamp(Client::Current().Get<MercenaryService>().GetQualityNum(GetItemId()), 1, 6);
  Comp<Sprite>("QualityBg"_n).SetTexture(PicturePath("通用新_品质框1_" + std::to_string(quality)));
  m_Icon = &Comp<Sprite>("Icon"_n);
  m_Icon->SetTexture(PicturePath(PortraitOf(GetItemId())));
  m_DeadIcon = &Comp("DeadIcon"_n);
  m_DeadIcon->SetVisible(false);
  m_AskedLab = &Comp("AskedLab"_n);
  m_CountLab = NumberLabel(&Comp<Label>("CountLab"_n));
}

void clsArenaMercenaryIcon::InitEvent() {
  const std::vector<Name> events = {"FinalSkillStar", "FinalSkillEnd"};
  for (const Name event : events) UserMgr().RegisterEvent(event);
  UserMgr().AddEvent(this, events, [this](const Raised& event) {
    if (event[0].Int() != GetItemId() || ToObjUid(event[1]) != GetUid()) return;
    PlayFlash(event.name == "FinalSkillStar"_n);
  });
  Comp("Btn"_n).On(UiEvent::OnLButtonUp, [this] { SetIsClickIcon(true); });
}

void clsArenaMercenaryIcon::OnUpdate() {
  const clsBaseFighter* const companion = FindFighter(GetUid());
  const bool hasFallen = !companion || companion->IsDead();
  m_Icon->SetDrawFlag(hasFallen ? DrawFlag::Grey : DrawFlag::Normal);
  m_DeadIcon->SetVisible(hasFallen);
  m_CountLab->SetVisible(!hasFallen && GetCountTime() > 0);
  m_CountLab.Show(Value(std::ceil(GetCountTime())).Int());
  m_AskedLab->SetVisible(!hasFallen && GetIsClickIcon());
  if (hasFallen) PlayFlash(false);
}

void clsArenaMercenaryIcon::OnDestroy() {
  UserMgr().RemoveEvent(this);
  clsCompBaseUI::OnDestroy();
}

void clsArenaMercenaryIcon::PlayFlash(bool on) {
  if (!on) return RemoveFlash(m_Flash);
  if (!m_Flash) m_Flash = AddLoopingFlash(&Comp("FlashNode"_n), 30311);
}

// ---- The HUD

void ArenaHud::Show() {
  if (IsShown()) return;
  m_ArenaBaseUI = NewHudPanel("combatArenaUI", m_Hud.Layer());
  m_ArenaBaseUI->Comp("CloseBtn"_n).On(UiEvent::OnLButtonUp, [this] {
    m_Hud.Scene().frames().ShowExitFrame();
  });
  const Ref<CheckButton> automatic = &m_ArenaBaseUI->Comp<CheckButton>("AutoBtn"_n);
  automatic->SetCheck(m_IsArenaAuto);
  automatic->On(UiEvent::OnLButtonUp,
                [this, automatic] { m_IsArenaAuto = automatic->IsChecked(); });
  m_CommonSkillCD = AttrSheet("ARENA_CFG"_n, "竞技场常量"_n)["CommonSkillCD"_n].Number();
  if (clsSceneObj* const hero = BoundHero()) CreateHpComp(*hero, true);
}

void ArenaHud::OnHide() {
  RemoveCountFlash();
  for (auto& portrait : std::exchange(m_Portraits, {})) Destroy(portrait);
  Destroy(m_ArenaBaseUI);
}

void ArenaHud::PlayCountFlash() {
  constexpr int kFlash = 10073, kSound = 2158;
  m_CountFlash = AddPassingFlash(m_Hud.Layer(), kFlash, BattleHud::kCentre);
  m_CountFlash->On(UiEvent::OnEnd, [] { audio().PlayUISound(kSound); });
}

void ArenaHud::IniitArenaInfo() {
  m_Hud.fighters.OnHide();
  if (IsShown()) UpdateArenaMerInfo();
}

void ArenaHud::UpdateArenaMerInfo() {
  const auto title = [](std::string_view form, const Value& of) {
    return text::Format(form, {of["Level"_n].Int(), PlainText(of["Name"_n].ToText())});
  };
  if (const clsUserData* const hero = UserMgr().Hero()) {
    m_ArenaBaseUI->Comp<Label>("NameLab1"_n)
        .SetText(text::Format("Lv%d %s", {hero->GetLevel(), PlainText(hero->GetName())}));
  }
  Label& opponent = m_ArenaBaseUI->Comp<Label>("NameLab2"_n);
  const Value spied =
      stage::Type() == STAGE_GUILD_PVP_TYPE ? guild().GetSpyGuildPvpInfo() : Value();
  const ArenaService::Duel duel = Client::Current().Get<ArenaService>().GetDuel();
  if (spied) {
    opponent.SetText(title("Lv%d %s", spied["HeroInfo"_n]));
  } else if (duel.Opponent) {
    opponent.SetText(title("Lv.%d%s", duel.Opponent["HeroInfo"_n]));
  } else if (duel.Robot) {
    opponent.SetText(title("Lv.%d%s", duel.Robot) + duel.DareRankId.ToText());
  } else if (const auto* const other =
                 roster().FindIf(std::mem_fn(&clsBaseFighter::IsArenaPlayer))) {
    opponent.SetText(text::Format("Lv%d %s", {other->GetLevel(), PlainText(other->GetName())}));
  }
}

void ArenaHud::ShowArenaShade(bool on) {
  if (IsShown()) m_ArenaBaseUI->Comp("ShadeBtn"_n).SetVisible(on);
}

Ref<Node> ArenaHud::GetCountNode() const { return &m_ArenaBaseUI->Comp("CountNode"_n); }

// ---- The companions

void ArenaHud::OnUpdate() {
  if (!IsShown()) return;
  AddPortraits();
  const double wait = GetWaitAfter(stage::InstMgr().run.CommonSkillTime);
  for (const auto& portrait : m_Portraits) {
    portrait->SetCountTime(wait / 1000);
    portrait->OnUpdate();
  }
}

void ArenaHud::AddPortraits() {
  constexpr double kSpacing = 120;
  const clsBaseFighter* const hero = HeroFighter();
  roster().ForEach([&](const clsBaseFighter& other) {
    if (!hero || !other.IsMercenary() || other.GetOwner() != hero->GetObjUid()) return;
    if (GetMerIcon(other.GetObjUid())) return;
    auto portrait = std::make_unique<clsArenaMercenaryIcon>();
    portrait->OnCreate(other);
    portrait->SetPosition(-kSpacing * static_cast<double>(m_Portraits.size()), 0);
    portrait->JoinIn(&m_ArenaBaseUI->Comp("PlayFrame"_n));
    m_Portraits.push_back(std::move(portrait));
  });
}

clsArenaMercenaryIcon* ArenaHud::GetMerIcon(ObjUid uid) const {
  const auto found = std::ranges::find(m_Portraits, uid, &clsArenaMercenaryIcon::GetUid);
  return found == m_Portraits.end() ? nullptr : found->get();
}

double ArenaHud::GetWaitAfter(std::optional<double> CommonSkillTime) const {
  const auto now = static_cast<double>(battleClock().NowMs());
  return std::max(m_CommonSkillCD - (now - CommonSkillTime.value_or(now)), 0.0);
}

bool ArenaHud::CheckCommondCD(ObjUid Uid) const {
  if (!IsShown()) return false;
  const StageRun& run = stage::InstMgr().run;
  const clsArenaMercenaryIcon* const portrait = GetMerIcon(Uid);
  if (!portrait) return GetWaitAfter(run.OpponentSkillTime) == 0;
  return GetWaitAfter(run.CommonSkillTime) == 0 && (m_IsArenaAuto || portrait->GetIsClickIcon());
}

void ArenaHud::OnCommonSkill(ObjUid Uid) {
  StageRun& run = stage::InstMgr().run;
  clsArenaMercenaryIcon* const portrait = GetMerIcon(Uid);
  (portrait ? run.CommonSkillTime : run.OpponentSkillTime) = battleClock().NowMs();
  if (portrait) portrait->UseSkill();
}
