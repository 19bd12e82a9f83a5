/*
 * Hangs a health bar, a cast bar and a speech bubble on one panel that follows an object's blood
 * node. EnsurePanel makes that panel on first demand. Hp events set the front bar at once through
 * ChangeHaemal, while OnUpdate moves the trailing bar after it frame by frame and also drives the
 * cast bar. m_Percent is the share shown in front and m_Lag the one behind; when they are equal
 * and nothing is being cast, the frame ends early.
 */
#include "world/overhead/hpStrandComp.h"

#include <algorithm>
#include <cmath>

#include "base/combatConst.h"
#include "base/const.h"
#include "base/global.h"
#include "base/screenPoint.h"
#include "base/setting.h"
#include "core/math.h"
#include "record/monsterMgr.h"
#include "screen/widget/compChatItem.h"
#include "world/object/clsSceneObj.h"

std::string HpText(double Hp) {
  constexpr struct {
    double above, unit;
    char letter;
  } kSteps[] = {{1e11, 1e9, 'b'}, {1e8, 1e6, 'm'}, {1e4, 1e3, 'k'}};
  // Largest first, since the first match wins. The bounds are strict: 10000 stays in full, 12500
  // gives 12.5k, and 1e8 itself still counts in k.
  for (const auto& [above, unit, letter] : kSteps) {
    if (Hp > above) return Value(math::Round(Hp / unit, 2)).ToText() + letter;
  }
  return Value(math::Round(Hp)).ToText();
}

std::vector<double> HpTicks(double MaxHp) {
  // 6500 gives 6 parts and so 5 marks; 800 is raised to 4 parts and 3 marks. 15000 gives 14, held
  // to 10 parts, and gets one more mark at the right end.
  const double thousands = std::ceil(MaxHp / 1000) - 1;
  const double parts = std::clamp(thousands, 4.0, 10.0);
  std::vector<double> ticks;
  for (int k = 1; k < parts; ++k) ticks.push_back(k / parts);
  if (thousands > 10) ticks.push_back(1);
  return ticks;
}

clsHpStrandComp::clsHpStrandComp(clsSceneObj& owner)
    : Comp(owner),
      m_ShowsControl(DEBUG_FLAG().SHOWCONTROL),
      m_Speed(CONST()["BLOOD_CONST"_n]["SPEED"_n].Number() * Const::FPS_TIME) {}

// Defaulted here, where clsCompChatItem is complete: the header only declares it, and unique_ptr
// needs the whole type to delete it.
clsHpStrandComp::~clsHpStrandComp() = default;

void clsHpStrandComp::OnDestroy() {
  StopChat();
  // The handler captures this, so it has to go before the component does.
  m_CtrlObj.RemoveEvent("HpStrandComp"_n);
  overhead::Remove(m_ParentPanel);
  clsBaseComp::OnDestroy();
}

// ---- The panel

void clsHpStrandComp::EnsurePanel() {
  if (m_ParentPanel || m_CtrlObj.IsDestroyed()) return;
  m_ParentPanel = overhead::AddPanel(overhead::Container());
  DoFollowNode(true);
}

void clsHpStrandComp::DoFollowNode(bool IsFollow) {
  overhead::Follow(m_ParentPanel, IsFollow ? m_CtrlObj.sockets.GetBloodNode() : nullptr, 10,
                   overhead::BarShrink());
}

void clsHpStrandComp::SetVisible(bool IsShow) {
  m_IsShow = IsShow;
  DoFollowNode(IsShow);
}

// ---- Health

void clsHpStrandComp::ShowHpProgress(Name HpStr) {
  Subscribe();
  BuildHaemal(HpStr);
}

void clsHpStrandComp::ChangeHpType(Name HpStr) {
  if (!m_CtrlObj.HasEvent("HpStrandComp"_n)) Subscribe();
  BuildHaemal(HpStr);
}

void clsHpStrandComp::Subscribe() {
  m_CtrlObj.AddEvent("HpStrandComp"_n, {"Hp"_n}, [this](const Raised&) { ChangeHaemal(); });
}

void clsHpStrandComp::BuildHaemal(Name HpStr) {
  using namespace overhead;
  EnsurePanel();
  if (!m_HaemalNode) m_HaemalNode = AddPanel(m_ParentPanel);
  m_HaemalNode->RemoveAllChild();

  const bool isOwn = HpStr.Empty();
  const Name bar = isOwn ? m_CtrlObj.GetByName("HpStrandName"_n).AsName() : HpStr;
  AddSprite(m_HaemalNode, isOwn ? Name(bar.Str() + "底") : "佣兵_小血条底"_n);
  m_Lucency = AddBar(m_HaemalNode, bar);
  m_Lucency->SetAlpha(125);
  m_Hp = AddBar(m_HaemalNode, bar);
  // Both start from full, and ChangeHaemal below sets only m_Percent, so the trailing bar slides
  // down from 100.
  m_Percent = m_Lag = 100;
  // RemoveAllChild has taken these labels off, and a kept pointer would stop ShowControl from
  // making a new one.
  m_HpNumLab = m_DebugIsControl = nullptr;

  if (!isOwn) {
    const double width = m_Hp->GetSize().w;
    for (const double share : HpTicks(m_CtrlObj.GetByName("MaxHp"_n).Number())) {
      AddSprite(m_HaemalNode, "佣兵_小血条分割线"_n, {(share - 0.5) * width, 0});
    }
    m_HpNumLab =
        CreateLabel(m_HaemalNode, {.fontSize = 13, .box = {width, 13}, .fontStyle = "m1"_n});
  }
  ChangeHaemal();
}

double clsHpStrandComp::HpPercent() const {
  const double MaxHp = m_CtrlObj.GetByName("MaxHp"_n).Number();
  // Whole percent, rounded down: 999 of 1000 gives 99, and 5 of 1000 gives 0. A maximum of 0 or
  // less gives 0.
  return MaxHp > 0 ? std::clamp(std::floor(m_CtrlObj.GetHp() * 100 / MaxHp), 0.0, 100.0) : 0;
}

void clsHpStrandComp::ChangeHaemal() {
  m_Hp->SetValue(m_Percent = HpPercent());
  if (m_HpNumLab) m_HpNumLab->SetText(HpText(m_CtrlObj.GetHp()));
}

// ---- The frame

void clsHpStrandComp::OnUpdate() {
  if (!m_ParentPanel) return;
  m_HaemalNode->SetVisible(overhead::Layer("UI"_n)->IsVisible());  // a cut-scene hides both
  m_ParentPanel->SetAlpha(IsOverHero() ? 80 : 255);
  if (m_ShowsControl || m_DebugIsControl) ShowControl();
  if (m_Hp && HpPercent() != m_Percent) ChangeHaemal();  // the maximum changes without an event
  if (m_Lag == m_Percent && !m_Cast.IsShown()) return;

  const ObjSockets& sockets = m_CtrlObj.sockets;
  // On this return the trailing bar and the cast bar both stand still, as Step is not reached.
  if (!sockets.GetBloodNode() || sockets.GetBloodScenePos().z < 0) return;
  // Moves by at most m_Speed and lands exactly on m_Percent, so the equality test above can hold
  // again. At speed 2, the way from 100 to 97 goes 98, 97.
  m_Lag = std::clamp(m_Percent, m_Lag - m_Speed, m_Lag + m_Speed);
  m_Lucency->SetValue(m_Lag);
  m_Cast.Step();
}

// Of somebody who stands nearer to the camera.
bool clsHpStrandComp::IsOverHero() const {
  constexpr double kReach = 500, kAside = 80, kBelow = 120;  // the first over the ground
  const clsSceneObj* const hero = BoundHero();
  if (!hero || hero == &m_CtrlObj || !m_ParentPanel->IsVisible()) return false;
  const Vec3 way = m_CtrlObj.GetPosition() - hero->GetPosition();
  if (way.x * way.x + way.z * way.z > kReach * kReach) return false;
  if (math::dot(way, host().camera.Forward()) >= 0) return false;
  const Vec3 head = math::WorldToScreen(hero->GetPosition() + Vec3{0, 200, 0});
  const Vec2 bar = m_ParentPanel->GetPosition();
  // With the head at (600, 300), a bar at (650, 380) counts: it is 50 aside and 80 below.
  return std::abs(bar.x - head.x) < kAside && bar.y > head.y && bar.y < head.y + kBelow;
}

// For developers: whose client runs this monster.
void clsHpStrandComp::ShowControl() {
  // The exchange empties the pointer, so with the flag off this runs just once per label.
  if (!m_ShowsControl) return std::exchange(m_DebugIsControl, nullptr)->RemoveFromParent();
  if (!m_Hp || global().IsLocalMode || m_CtrlObj.GetObjKind() != ObjKind::Monster) return;
  const Ref<clsMonsterData> record = MonsterMgr().GetMonsterByUid(m_CtrlObj.GetUid());
  const clsSceneObj* const player = record ? FindObj(ToObjUid(record->GetControlUid())) : nullptr;
  if (!player) return;
  if (!m_DebugIsControl) {
    m_DebugIsControl = overhead::CreateLabel(m_HaemalNode, {.fontSize = 13, .box = {100, 13}});
  }
  m_DebugIsControl->SetText(player->GetByName("Name"_n).Text());
}

// ---- Casting

CastBar::Look clsHpStrandComp::CastLook(bool IsCanNotInterrupt) const {
  if (m_CtrlObj.GetObjKind() != ObjKind::Monster) {
    return {"怪物_中读条底"_n, "怪物_中读条2"_n, Size{132, 10}};
  }
  const Value background = m_CtrlObj.GetByName("PrepareBgResName"_n);
  const Value bar = m_CtrlObj.GetByName("PrepareResName"_n);
  // The ending 2 or 1 goes only onto a bar name that the monster brings itself; the fallback is
  // the same for both cases.
  return {background ? background.AsName() : "怪物读条底"_n,
          bar ? Name(bar.ToText() + (IsCanNotInterrupt ? "2" : "1")) : "怪物_中读条2"_n};
}

void clsHpStrandComp::ShowPrepareProgress(double ms, std::string_view Desc, bool IsCanNotInterrupt,
                                          double OffsetY) {
  constexpr double kBelowHealth = 13;
  EnsurePanel();
  m_Cast.Show(m_ParentPanel, {0, kBelowHealth + OffsetY}, CastLook(IsCanNotInterrupt), ms, Desc);
}

// ---- Speech

void clsHpStrandComp::Chat(std::string_view Tips, bool NoStop) {
  StopChat();
  if (m_CtrlObj.IsDestroyed()) return;
  EnsurePanel();
  m_ChatItem = std::make_unique<clsCompChatItem>();
  m_ChatItem->OnCreate(Table{{"Bottom", true}, {"Msg", Tips}});
  m_ChatItem->SetPosition(-60, -100);
  m_ChatItem->JoinIn(m_ParentPanel);
  if (!NoStop) m_ChatItem->CreateTimer("ChatTimer"_n, 3, false, [this] { StopChat(); });
}

void clsHpStrandComp::StopChat() { Destroy(m_ChatItem); }

bool clsHpStrandComp::Says(std::string_view Tips) const {
  return m_ChatItem && m_ChatItem->Says(Tips);
}
