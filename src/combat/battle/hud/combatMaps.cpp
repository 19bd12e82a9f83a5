#include "combat/battle/hud/combatMaps.h"

#include <cmath>

#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "core/math.h"
#include "record/mercenaryMgr.h"
#include "record/monsterMgr.h"
#include "record/sheetRows.h"
#include "screen/scene/mapResRow.h"
#include "screen/widget/resMgr.h"

namespace {

constexpr double kMarkSeconds = 2;

void PlaceOnMap(Node& dot, Node& arrow, const clsSceneObj& object, double scale) {
  dot.SetPosition(object.GetPosition().x * scale, -object.GetPosition().z * scale);
  arrow.SetRotation(object.GetRotationY() / math::Radians(1) + 180);
}

}  // namespace

// ---- A dot

void clsCombatFigureIcon::OnCreate(double Scale) {
  clsComp2D::OnCreate();
  m_Scale = Scale;
}

void clsCombatFigureIcon::ShowPos(bool hidesHealth) {
  const Name icon = GetIconName().Empty() ? "普怪_正常"_n : GetIconName();
  m_MonsterNormal = AddSprite(GetUiParent(), icon);
  if (hidesHealth || icon.Text().find("普怪") != std::string_view::npos) return;
  const Hold<Label> label = resMgr().CreateLabel();
  label->SetFontSize(10);
  label->SetAnchorPoint(0, 0);
  label->SetPosition(-40, -27);
  label->SetSize(80, 10);
  label->SetLineAlign(5);
  AddChild(label);
  m_FighterHpLab = NumberLabel(label, [](int percent) { return std::to_string(percent) + '%'; });
}

void clsCombatFigureIcon::OnUpdate() {
  const clsBaseFighter* const fighter = AsFighter(GetCharacter().Get());
  if (!fighter) return;
  PlaceOnMap(*GetUiParent(), *m_MonsterNormal, *fighter, m_Scale);
  const double most = fighter->GetMaxHp();
  m_FighterHpLab.Show(most > 0 ? static_cast<int>(fighter->GetHp() * 100 / most) : 0);
}

// ---- Either map

void clsCombatMap::InitUi(clsCombatScene& scene, const Value& SceneId, const Ref<Node>& parent,
                          bool hidesHealth) {
  constexpr double kZoom = 1.5;
  m_CombatScene = &scene;
  m_HidesHealth = hidesHealth;
  m_MapBg = AddPanel(parent);
  const auto [picture, cells] = MapOfPlace(ALLSETTING("MAP_CFG"_n)[SceneId]);
  m_MapBg->AddChild(picture);
  picture->SetAnchorPoint(0, 1);
  picture->SetScale(kZoom);
  m_Scale = picture->GetSize().w / (Const::GRID_SIZE * cells) * kZoom;
  m_Size = {picture->GetSize().w * kZoom, picture->GetSize().h * kZoom};
  m_MonsterNode = AddPanel(m_MapBg);
  m_NpcNode = AddPanel(m_MapBg);
  m_HeroBg = AddSprite(m_MapBg, "玩家1");

  const auto uidOf = [](const Raised& added) {
    return ToObjUid(added[0].Object<clsWorldData>()->GetUid());
  };
  const auto onGone = [this](const Raised& gone) { DeleteFigureIcon(ToObjUid(gone[0])); };
  MonsterMgr().AddEvent(this, {"AddMonster"_n},
                        [=, this](const Raised& added) { CreateFighterPoint(uidOf(added)); });
  MercenaryMgr().AddEvent(this, {"AddMercenary"_n},
                          [=, this](const Raised& added) { CreateMerecnary(uidOf(added)); });
  MonsterMgr().AddEvent(this, {"DelMonster"_n}, onGone);
  MercenaryMgr().AddEvent(this, {"DelMercenary"_n}, onGone);
  UpdatePoints();
}

void clsCombatMap::OnDestroy() {
  MonsterMgr().RemoveEvent(this);
  MercenaryMgr().RemoveEvent(this);
  m_MapBg->StopActions();
  ClearPoints();
  clsComp2D::OnDestroy();
}

void clsCombatMap::OnUpdate() {
  if (const clsSceneObj* const hero = BoundHero()) PlaceOnMap(*m_HeroBg, *m_HeroBg, *hero, m_Scale);
  for (auto next = m_Points.begin(); next != m_Points.end();) {
    const auto& [uid, point] = *next++;
    point->GetCharacter() ? point->OnUpdate() : DeleteFigureIcon(uid);
  }
}

void clsCombatMap::CreateFighterPoint(ObjUid Uid) {
  clsBaseFighter* const monster = FindFighter(Uid);
  const MonsterSheetRow* const row =
      monster ? MonsterSheetRow::kTable.Find(monster->GetId()) : nullptr;
  if (!row || !row->fields["MiniMapIcon"_n]) return;
  AddPoint(*monster, row->fields["MiniMapIcon"_n][1].AsName(), m_MonsterNode, m_HidesHealth);
}

void clsCombatMap::CreateMerecnary(ObjUid Uid) {
  if (clsBaseFighter* const companion = FindFighter(Uid)) {
    AddPoint(*companion, "NPC_正常", m_NpcNode, true);
  }
}

void clsCombatMap::AddPoint(clsBaseFighter& fighter, Name icon, const Ref<Node>& layer,
                            bool hidesHealth) {
  auto& point = m_Points[fighter.GetObjUid()];
  Destroy(point);
  point = std::make_unique<clsCombatFigureIcon>();
  point->OnCreate(m_Scale);
  point->SetCharacter(&fighter);
  point->SetIconName(icon);
  point->ShowPos(hidesHealth);
  point->JoinIn(layer);
  point->OnUpdate();
}

void clsCombatMap::DeleteFigureIcon(ObjUid Uid) {
  if (auto entry = m_Points.extract(Uid)) Destroy(entry.mapped());
}

void clsCombatMap::ClearPoints() {
  for (auto& [uid, point] : std::exchange(m_Points, {})) Destroy(point);
}

void clsCombatMap::UpdatePoints() {
  ClearPoints();
  roster().ForEach([this](const clsBaseFighter& fighter) {
    if (fighter.IsMonster()) CreateFighterPoint(fighter.GetObjUid());
    if (fighter.IsMercenary()) CreateMerecnary(fighter.GetObjUid());
  });
}

clsCombatFigureIcon* clsCombatMap::GetPoint(ObjUid Uid) const {
  const auto point = m_Points.find(Uid);
  return point == m_Points.end() ? nullptr : point->second.get();
}

void clsCombatMap::MoveToFighter(const Value& Alias, Closure<void()> Callback) {
  if (const clsSceneObj* const monster =
          AsSceneObj(m_CombatScene->GetMonsterByAlias(Alias).Get())) {
    return MoveToPos({monster->GetPosition().x, monster->GetPosition().z}, std::move(Callback));
  }
  host().app.Log("怪物不存在 " + Alias.ToText());
  if (Callback) Callback();
}

void clsCombatMap::BeginPointing(Closure<void()> Callback) {
  while (m_MapBg->HasActions()) EndPointing();  // its callback may point again
  m_OnPointed = std::move(Callback);
}

void clsCombatMap::ShowMark(const Vec2& place) { m_Mark = AddLoopingFlash(m_MapBg, 10001, place); }

void clsCombatMap::EndPointing() {
  m_MapBg->StopActions();
  HideMark();
  if (const auto callback = std::exchange(m_OnPointed, nullptr)) callback();
}

// ---- The radar

void clsCombatMiniMap::OnCreate(clsCombatScene& Parent, const Value& SceneId) {
  constexpr std::uint32_t kBeyond = 0x1C2028;  // the map's edge
  clsComp2D::OnCreate();
  const Hold<ClipNode> clipping = host().gui.CreateClipNode();
  const Hold<Sprite> stencil = resMgr().CreateSprite("战斗_遮罩图2");
  stencil->SetDrawFlag(DrawFlag::AlphaTest);
  clipping->SetStencil(stencil);
  AddChild(clipping);
  m_Clipping = clipping;
  AddSprite(clipping, "战斗_遮罩图2")->SetColor(kBeyond);
  AddSprite(GetUiParent(), "战斗_遮罩图3");
  InitUi(Parent, SceneId, clipping, true);
}

void clsCombatMiniMap::OnUpdate() {
  clsCombatMap::OnUpdate();
  if (!m_MapBg->HasActions()) m_MapBg->SetPosition(-GetHeroPlace().x, -GetHeroPlace().y);
}

void clsCombatMiniMap::MoveToPos(const Vec2& Pos, Closure<void()> Callback) {
  constexpr double kPanSeconds = 1;
  BeginPointing(std::move(Callback));
  const Vec2 home = GetHeroPlace(), goal = ToMap(Pos);
  m_MapBg->RunAction(action::Sequence(
      {action::MoveTo(kPanSeconds, -goal.x, -goal.y), action::Call([=, this] { ShowMark(goal); }),
       action::Delay(kMarkSeconds), action::Call([this] { HideMark(); }),
       action::MoveTo(kPanSeconds, -home.x, -home.y), action::Call([this] { EndPointing(); })}));
}

// ---- The panel

void clsCombatSmallMap::OnCreate(clsCombatScene& Parent, const Value& SceneId) {
  clsComp2D::OnCreate();
  m_BaseUI = NewHudPanel("combatSmallMapUI", GetUiParent());
  m_BaseUI->Comp("Btn1"_n).On(UiEvent::OnLButtonUp, [this] { HideMap(); });
  InitUi(Parent, SceneId, &m_BaseUI->Comp("MapNode"_n), false);
  const Value place = ALLSETTING("MAP_CFG"_n)[SceneId]["MapPos"_n];
  constexpr double kPlate = 384;  // in its middle unless the row says where
  m_MapBg->SetPosition(place[1].Number((kPlate - m_Size.w) / 2),
                       place[2].Number((m_Size.h - kPlate) / 2));
}

void clsCombatSmallMap::OnDestroy() {
  Destroy(m_BaseUI);
  clsCombatMap::OnDestroy();
}

void clsCombatSmallMap::MoveToPos(const Vec2& Pos, Closure<void()> Callback) {
  BeginPointing(std::move(Callback));
  ShowMark(ToMap(Pos));
  m_MapBg->RunAction(
      action::Sequence({action::Delay(kMarkSeconds), action::Call([this] { EndPointing(); })}));
}

// ---- Both

void StageMaps::OnStageStart() {
  OnHide();
  const Ref<Node> place = m_Hud.Find("RadarNode"_n);
  if (!place || !place->IsVisible()) return;
  m_Radar = std::make_unique<clsCombatMiniMap>();
  m_Radar->OnCreate(m_Hud.Scene(), m_Hud.Scene().GetId());
  m_Radar->JoinIn(place);
  place->Enable({UiEvent::OnLButtonDown, UiEvent::OnLButtonUp});
  place->On(UiEvent::OnLButtonUp, [this] { ShowMap(); });
}

void StageMaps::OnUpdate() {
  if (m_Radar) m_Radar->OnUpdate();
  if (m_Map && m_Map->IsVisible()) m_Map->OnUpdate();
}

void StageMaps::OnHide() {
  Destroy(m_Map);
  Destroy(m_Radar);
}

void StageMaps::ShowMap() {
  if (!m_Map) {
    m_Map = std::make_unique<clsCombatSmallMap>();
    m_Map->OnCreate(m_Hud.Scene(), m_Hud.Scene().GetId());
    m_Map->JoinIn(m_Hud.Layer());
  }
  m_Map->OnUpdate();
  m_Map->ShowMap();
}
