#include "city/cityMap.h"

#include <algorithm>

#include "base/const.h"
#include "base/eventMgr.h"
#include "core/math.h"
#include "record/sheetRows.h"
#include "screen/scene/mapResRow.h"
#include "screen/scene/services.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"
#include "world/object/objWalk.h"
#include "world/overhead/services.h"
#include "world/overhead/widgets.h"

namespace {

constexpr double kStep = 0.2;  // seconds after which the people have moved

int ResidentId(const clsSceneObj& person) { return person.GetByName("Id"_n).Int(); }

bool Calls(const clsSceneObj& resident) {
  return npcQuests().GetMark(ResidentId(resident)) != NpcQuestService::Mark::None;
}

// Not a thing, such as the waystone, unless a quest wants it.
bool IsResident(const clsSceneObj& object) {
  if (object.GetObjKind() != ObjKind::Npc) return false;
  return !NpcSheetRow::kTable.At(ResidentId(object)).fields["ClickNotTurn"_n] || Calls(object);
}

}  // namespace

TownMap::TownMap(const Ref<Node>& parent, double width) : m_Sheet(overhead::AddPanel(parent)) {
  const auto [picture, cells] = MapOfPlace(Cur3DScene()->GetSceneCfg());
  m_Sheet->AddChild(picture);
  m_Scale = width / (Const::GRID_SIZE * cells);
  picture->SetAnchorPoint(0, 1);
  picture->SetScale(width / picture->GetSize().w);
  m_People = overhead::AddPanel(m_Sheet);
  m_Hero = overhead::AddSprite(m_Sheet, "玩家1");
  m_Sheet->SetVisible(false);  // until the hero is there
  Follow();
}

void TownMap::Follow() {
  constexpr std::uint32_t kCalling = 0xFF5040, kResident = 0x80E070, kPlayer = 0x60B8FF;
  const clsSceneObj* const hero = BoundHero();
  if (!hero || !m_Sheet) return;
  m_Sheet->SetVisible(true);
  const auto put = [this](Node& mark, const clsSceneObj& person) {
    mark.SetPosition(person.GetPosition().x * m_Scale, -person.GetPosition().z * m_Scale);
  };
  put(*m_Hero, *hero);
  m_Hero->SetRotation(hero->GetRotationY() / math::Radians(1) + 180);

  std::size_t count = 0;
  ForEachObj(*Cur3DScene(), [&](const clsSceneObj& person) {
    const bool isPlayer = person.GetObjKind() == ObjKind::Player;
    if (&person == hero || (!isPlayer && !IsResident(person))) return;
    if (count == m_Dots.size()) m_Dots.push_back(overhead::AddSprite(m_People, "主城地图_人"));
    Sprite& dot = *m_Dots[count++];
    dot.SetVisible(true);
    dot.SetColor(isPlayer ? kPlayer : Calls(person) ? kCalling : kResident);
    put(dot, person);
  });
  for (; count < m_Dots.size(); ++count) m_Dots[count]->SetVisible(false);
}

// ---- Around the hero

void clsRadarSmallView::OnCreate() {
  constexpr Size kWindow{186, 64};
  constexpr double kTownWidth = 260;
  clsComp2D::OnCreate();
  const Hold<ClipNode> clip = host().gui.CreateClipNode();
  const Hold<Sprite> stencil = resMgr().CreateSprite("通用新_底1_7", true);
  stencil->SetSize(kWindow.w, kWindow.h);
  clip->SetStencil(stencil);
  AddChild(clip);
  TownMap map(clip, kTownWidth);
  map.Centre();
  CreateTimer("Follow"_n, kStep, true, [map]() mutable {
    map.Follow();
    map.Centre();
  });
}

// ---- The whole town

namespace {

// Those who want something come first.
Table PeopleOfTown() {
  std::vector<const clsSceneObj*> people;
  ForEachObj(*Cur3DScene(), [&](const clsSceneObj& person) {
    if (IsResident(person)) people.push_back(&person);
  });
  std::ranges::stable_partition(people, [](const clsSceneObj* person) { return Calls(*person); });
  Table rows;
  for (const clsSceneObj* const person : people) {
    rows.Push(Table{{"Id", ResidentId(*person)},
                    {"Name", person->GetByName("Name"_n)},
                    {"Count", Calls(*person) ? "!" : ""}});
  }
  return rows;
}

void ShowTown(clsCompBaseUI& view) {
  constexpr double kWidth = 500;
  if (!Cur3DScene() || !BoundHero()) return;
  view.CreateTimer("Follow"_n, kStep, true,
                   [map = TownMap(&view.Comp("MapNode"_n), kWidth)]() mutable { map.Follow(); });
  view.OnClick("GateBtn"_n, [] {
    ReleaseRadarView();
    npcTalk().MoveToStagePoint();
  });
  view.Follow(EventMgr(), {"TASK_INFO_UPDATE"_n}, [&view] {
    view.FillList("List"_n, "common/tab", PeopleOfTown(),
                  [](clsCompBaseUI& row, const Value& person) {
                    row.OnClick("Btn"_n, [id = person["Id"_n].Int()] {
                      ReleaseRadarView();
                      npcTalk().Talk2Npc(id, true);
                    });
                  });
  });
}

}  // namespace

void OfferRadarView() {
  uiMgr().Offer("RadarView"_n, "main/radarView",
                [](clsCompBaseUI& view, const Args&) { ShowTown(view); });
}
