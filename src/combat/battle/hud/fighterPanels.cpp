#include "combat/battle/hud/fighterPanels.h"

#include <algorithm>
#include <cmath>

#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "record/mercenaryMgr.h"
#include "record/messageMgr.h"
#include "record/sheetRows.h"
#include "screen/widget/fontStyle.h"

namespace {

constexpr double kFirstRowTop = 128;

void TellFall(const clsBaseFighter& friendly) {
  constexpr int kHasFallen = 1139;
  const Name portrait = PortraitOf(friendly.GetId());
  MessageMgr().AddMessageById(kHasFallen, Table::List({friendly.GetName()}), portrait);
}

}  // namespace

Name PortraitOf(int MercenaryId) {
  const MercenarySheetRow* const row = MercenarySheetRow::kTable.Find(MercenaryId);
  const Name icon = row ? row->fields["IconName"_n].AsName() : Name();
  return icon.Empty() ? "头像_默认"_n : icon;
}

// ---- One panel

void clsFighterPanel::OnCreate(const std::string& layout, ObjUid uid) {
  clsCompBaseUI::OnCreate("combat/" + layout, false, true);
  m_Uid = uid;
  m_Portrait = &Comp<Sprite>("Portrait"_n);
  m_HpBar = &Comp<ProgressBar>("HpBar"_n);
  m_OpBar = GetCompsByName<ProgressBar>("OpBar"_n);
  m_HpLab = NumberLabel(GetCompsByName<Label>("HpLab"_n));
  GetCompsByName("Bubble"_n)->SetVisible(false);
  OnUpdate();
}

void clsFighterPanel::OnUpdate() {
  const clsBaseFighter* const fighter = FindFighter(m_Uid);
  const double hp = fighter ? std::max(fighter->GetHp(), 0.0) : 0;
  m_HpBar->SetValue(hp);
  m_HpLab.Show(Value(std::ceil(hp)).Int());
  m_Portrait->SetDrawFlag(hp > 0 ? DrawFlag::Normal : DrawFlag::Grey);
  m_HasJustFallen = std::exchange(m_Stands, hp > 0) && !m_Stands && fighter;
  if (!fighter) return;
  if (std::exchange(m_DressedAs, fighter->GetId()) != fighter->GetId()) Dress(*fighter);
  m_HpBar->SetMaxValue(fighter->GetMaxHp());
  m_OpBar->SetMaxValue(fighter->GetMaxOp());
  m_OpBar->SetValue(fighter->GetOp());
}

void clsFighterPanel::Dress(const clsBaseFighter& fighter) {
  m_Portrait->SetTexture(PicturePath(PortraitOf(fighter.GetId())));
  Comp<Label>("NameLab"_n).SetText(PlainText(fighter.GetName()));
  const int level = std::max<int>(fighter.GetLevel(), 1);  // the prologue's hero has none
  GetCompsByName<Label>("LevelLab"_n)->SetText(std::to_string(level));
}

void clsFighterPanel::Chat(std::string_view text) {
  const Ref<Node> bubble = GetCompsByName("Bubble"_n);
  GetCompsByName<Label>("ChatLab"_n)->SetText(text);
  bubble->SetVisible(true);
  RemoveTimer("Chat"_n);
  CreateTimer("Chat"_n, 3, false, [bubble] { bubble->SetVisible(false); });
}

// ---- All of them

void FighterPanels::InitUi(const Ref<Node>& parent) {
  m_Parent = parent;
  m_ShowsTeam = m_AwaitsOpponent = false;
  MercenaryMgr().AddEvent("ShowMercenaryInfo"_n, {"AddMercenary"_n}, [this](const Raised& added) {
    ShowMercenaryInfo(ToObjUid(added[0].Object<clsMercenaryData>()->GetUid()));
  });
}

void FighterPanels::BindHero(ObjUid uid) {
  Destroy(m_InfoView);
  m_InfoView = NewPanel("playerInfo", uid, {});
}

void FighterPanels::OnUpdate() {
  if (m_ShowsTeam) FindTeam();
  if (m_AwaitsOpponent) FindOpponent();
  if (m_InfoView) m_InfoView->OnUpdate();
  if (m_Opponent) m_Opponent->OnUpdate();
  for (const Panel& row : m_Rows) {
    row->OnUpdate();
    if (row->HasJustFallen()) TellFall(*FindFighter(row->GetFighterUid()));
  }
}

void FighterPanels::OnHide() {
  MercenaryMgr().RemoveEvent("ShowMercenaryInfo"_n);
  Destroy(m_InfoView);
  Destroy(m_Opponent);
  Destroy(m_Vacancy);
  ClearRows();
  m_Parent = nullptr;
}

void FighterPanels::ShowTeam() {
  if (std::exchange(m_ShowsTeam, true)) return;
  ClearRows();
  if (!teamService().GetMemberUids().empty()) return;
  m_Vacancy = NewHudPanel("partnerAwaited", m_Parent);
  m_Vacancy->SetPosition(0, kFirstRowTop);
}

void FighterPanels::ShowOpponent() {
  Destroy(m_Opponent);
  m_AwaitsOpponent = true;
}

// No client is told of his energy.
void FighterPanels::FindOpponent() {
  const clsBaseFighter* const hero = HeroFighter();
  const clsBaseFighter* const opponent = roster().FindIf([&](const clsBaseFighter& other) {
    return hero && other.IsHuman() && hero->IsEnemyOf(other, true);
  });
  if (!opponent) return;
  m_AwaitsOpponent = false;
  m_Opponent = NewPanel("playerInfo", opponent->GetObjUid(), {560, 0});
  for (const Name energy : {"OpBack"_n, "OpBar"_n}) m_Opponent->Show(energy, false);
}

// A companion that is announced again takes the place of one that has gone.
void FighterPanels::ShowMercenaryInfo(ObjUid uid) {
  if (m_ShowsTeam) return;
  std::vector<ObjUid> present;
  for (const Panel& row : m_Rows) {
    const ObjUid listed = row->GetFighterUid();
    if (listed != uid && FindFighter(listed)) present.push_back(listed);
  }
  present.push_back(uid);
  ClearRows();
  for (const ObjUid each : present) AddRow(each);
}

void FighterPanels::ShowMercenaryChat(int MercenaryId, std::string_view Tips) {
  for (const Panel& row : m_Rows) {
    const clsBaseFighter* const fighter = FindFighter(row->GetFighterUid());
    if (fighter && fighter->IsMercenary() && fighter->GetId() == MercenaryId) row->Chat(Tips);
  }
}

void FighterPanels::FindTeam() {
  const clsBaseFighter* const hero = HeroFighter();
  if (!hero) return;
  roster().ForEach([&](const clsBaseFighter& other) {
    if (!other.IsHuman() || &other == hero || other.GetCamp() != hero->GetCamp()) return;
    const ObjUid uid = other.GetObjUid();
    if (!std::ranges::count(m_Rows, uid, &clsFighterPanel::GetFighterUid)) AddRow(uid);
  });
}

void FighterPanels::AddRow(ObjUid uid) {
  constexpr double kRowHeight = 58;
  if (!m_Parent) return;
  Destroy(m_Vacancy);
  const double y = kFirstRowTop + kRowHeight * static_cast<double>(m_Rows.size());
  m_Rows.push_back(NewPanel("partnerInfo", uid, {0, y}));
}

void FighterPanels::ClearRows() {
  for (Panel& row : std::exchange(m_Rows, {})) Destroy(row);
}

FighterPanels::Panel FighterPanels::NewPanel(const std::string& layout, ObjUid uid, Vec2 at) const {
  auto panel = std::make_unique<clsFighterPanel>();
  panel->OnCreate(layout, uid);
  panel->SetPosition(at.x, at.y);
  panel->JoinIn(m_Parent);
  return panel;
}
