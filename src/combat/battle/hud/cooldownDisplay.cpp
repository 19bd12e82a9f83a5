#include "combat/battle/hud/cooldownDisplay.h"

#include <algorithm>
#include <cmath>

#include "base/battleClock.h"
#include "base/client.h"

namespace {

int WholeSeconds(double seconds) { return Value(std::ceil(seconds)).Int(); }

std::unique_ptr<clsCircleProgress> NewCooldownRing(Name picture, const Ref<Node>& holder) {
  auto ring = std::make_unique<clsCircleProgress>();
  ring->OnCreate(picture, holder->GetSize().w / 2, CIRCLE_DIR::TOP_LEFT);
  ring->SetVisible(false);
  ring->JoinIn(holder);
  return ring;
}

}  // namespace

void CooldownDisplay::InitCoolDownUI(const clsCompBaseUI& ui) {
  for (const std::string group :
       {"First", "Second", "Third", "Final", "Ex1", "Ex2", "Ex3", "Ex4"}) {
    AddSlot(ui, group, group + "SkillBtn");
  }
  AddSlot(ui, "Blink", "BlinkBtn");
  AddSlot(ui, "Hook", "HookBtn");
}

void CooldownDisplay::AddSlot(const clsCompBaseUI& ui, const std::string& group,
                              const std::string& button) {
  constexpr int kReadyFlash = 30090, kFinalReadyFlash = 30096;
  const Ref<Node> icon = ui.GetCompsByName(button + "CdIcon");
  const Ref<Node> rings = ui.GetCompsByName(button + "Rings");
  if (!rings) return;
  Slot slot{.name = button,
            .isOrdinary = group != "Final" && button.ends_with("SkillBtn"),
            .mask = &ui.Comp(button + "Mask"),
            .forbid = ui.GetCompsByName(button + "Forbid"),
            .ready = ui.GetCompsByName(group + "CdNode"),
            .CoolDownIcon = icon,
            .Progress = NewCooldownRing("战斗_新cd底图", rings),
            .CountLab = NumberLabel(&ui.Comp<Label>(button + "CountLab")),
            .SkCountLab = NumberLabel(&ui.Comp<Label>(button + "SkCountLab")),
            .CdFlash = group == "Final" ? kFinalReadyFlash : kReadyFlash};
  if (slot.isOrdinary) slot.WaitProgres = NewCooldownRing("战斗_等待环", rings);
  slot.mask->SetVisible(false);
  slot.forbid->SetVisible(false);
  slot.SkCountLab->SetVisible(false);
  slot.ShowCount(false);
  m_AllSkillCoolDownProgress.push_back(std::move(slot));
}

void CooldownDisplay::OnHide() {
  for (Slot& slot : std::exchange(m_AllSkillCoolDownProgress, {})) {
    Destroy(slot.Progress);
    Destroy(slot.WaitProgres);
  }
}

CooldownDisplay::Slot* CooldownDisplay::Find(Name BtnName) {
  const auto slot = std::ranges::find(m_AllSkillCoolDownProgress, BtnName, &Slot::name);
  return slot == m_AllSkillCoolDownProgress.end() ? nullptr : &*slot;
}

CooldownDisplay::Slot* CooldownDisplay::FindOrLog(Name BtnName) {
  Slot* const slot = Find(BtnName);
  if (!slot) host().app.Log("[combatScene:SkillCoolDownCount]没有记录的按钮名字 " + BtnName.Str());
  return slot;
}

void CooldownDisplay::SkillCoolDown(Name BtnName, double left, double length, Ring ring) {
  Slot* const slot = Find(BtnName);
  if (slot) slot->Start(left, length, ring != Ring::Masked, ring == Ring::Window);
}

void CooldownDisplay::SkillCoolDownSubTime(Name BtnName, double left, double length) {
  if (Slot* const slot = FindOrLog(BtnName)) slot->SetTime(left, length);
}

void CooldownDisplay::SkillCoolDownBlockBtn(Name BtnName, bool IsBlock) {
  const Slot* const slot = FindOrLog(BtnName);
  if (!slot) return;
  slot->mask->SetVisible(IsBlock);
  slot->CoolDownIcon->SetVisible(IsBlock);
}

void CooldownDisplay::SkillCoolDownCount(Name BtnName, int charges) {
  Slot* const slot = FindOrLog(BtnName);
  if (!slot) return;
  slot->SkCountLab->SetVisible(charges > 0);
  slot->SkCountLab.Show(charges);
}

void CooldownDisplay::UpdateSkillCoolDown() {
  const double now = battleClock().GetTime();
  for (Slot& slot : m_AllSkillCoolDownProgress) {
    if (!slot.IsStartCD) continue;
    const double left = slot.Progress->GetValue() - (now - slot.LastTime);
    slot.SetTime(left, slot.Progress->GetMaxValue());
    if (left <= 0) slot.Finish();
  }
}

void CooldownDisplay::Darken(Name BtnName, bool on) {
  if (const Slot* const slot = Find(BtnName); slot && !slot->IsStartCD) slot->mask->SetVisible(on);
}

bool CooldownDisplay::IsReady(Name BtnName) const {
  const auto slot = std::ranges::find(m_AllSkillCoolDownProgress, BtnName, &Slot::name);
  return slot != m_AllSkillCoolDownProgress.end() && !slot->IsStartCD && !slot->mask->IsVisible();
}

void CooldownDisplay::SkillBtnStatus(bool IsAllowed) {
  for (const Slot& slot : m_AllSkillCoolDownProgress) {
    if (!slot.isOrdinary) continue;
    if (!IsAllowed) slot.mask->SetVisible(true);
    slot.forbid->SetVisible(!IsAllowed);
    slot.IsStartCD ? slot.ShowCount(IsAllowed) : slot.ShowReady(IsAllowed);
  }
}

void CooldownDisplay::EndAll() {
  for (Slot& slot : m_AllSkillCoolDownProgress) slot.Progress->SetValue(0);
}

void CooldownDisplay::ShowBtnCdByName(Name BtnName, bool IsNotBlock) {
  if (const Slot* const slot = Find(BtnName)) slot->ShowReady(IsNotBlock);
}

void CooldownDisplay::EndBtnCdByName(Name BtnName) {
  if (const Slot* const slot = Find(BtnName)) slot->HideReady();
}

// ---- One button

void CooldownDisplay::Slot::Start(double left, double length, bool NoBlock, bool IsWaitCD) {
  if (!NoBlock) mask->SetVisible(true);
  if (WaitProgres) WaitProgres->SetVisible(IsWaitCD);
  SetTime(left, length);
  if (!forbid || !forbid->IsVisible()) {
    CountLab->SetVisible(true);
    Progress->SetVisible(!IsWaitCD);
    if (!NoBlock) CoolDownIcon->SetVisible(true);
  }
  IsStartCD = true;
  ready->SetVisible(false);
}

void CooldownDisplay::Slot::SetTime(double left, double length) {
  for (clsCircleProgress* const ring : {Progress.get(), WaitProgres.get()}) {
    if (!ring) continue;
    ring->SetMaxValue(length);
    ring->SetValue(left);
  }
  CountLab.Show(WholeSeconds(left));
  LastTime = battleClock().GetTime();
}

void CooldownDisplay::Slot::ShowCount(bool on) const {
  Progress->SetVisible(on);
  CountLab->SetVisible(on);
  CoolDownIcon->SetVisible(on);
}

void CooldownDisplay::Slot::ShowReady(bool IsNotBlock) const {
  ready->SetVisible(true);
  if (IsNotBlock) mask->SetVisible(false);
}

void CooldownDisplay::Slot::HideReady() const {
  ready->SetVisible(false);
  mask->SetVisible(false);
}

void CooldownDisplay::Slot::Finish() {
  IsStartCD = false;
  ShowCount(false);
  if (WaitProgres) WaitProgres->SetVisible(false);
  if (!forbid) return HideReady();
  if (forbid->IsVisible()) return;
  ShowReady(true);
  AddPassingFlash(ready, CdFlash);
}
