#include "combat/indicator/buffHeaderComp.h"

#include "combat/buff/buffRow.h"
#include "core/text.h"
#include "screen/scene/base3DScene.h"
#include "world/object/clsSceneObj.h"

clsBuffHeaderComp::clsBuffHeaderComp(clsSceneObj& owner)
    : Comp(owner),
      m_Scene(Cur3DScene()),
      m_EventKey("clsHeaderViewBuff_" + std::to_string(reinterpret_cast<std::uintptr_t>(this))) {
  m_Stop = true;
  if (!m_Scene) return;
  m_Scene->AddEvent(m_EventKey, {"BUFF_VIEW_EVENT_HEAD"_n},
                    IfAlive(this, [this](const Raised& event) { OnEvent(event); }));
}

void clsBuffHeaderComp::OnDestroy() {
  m_Timers.ClearAll();
  if (m_Scene) m_Scene->RemoveEvent(m_EventKey);
  overhead::Remove(m_HeamalNode);
  clsBaseComp::OnDestroy();
}

void clsBuffHeaderComp::OnEvent(const Raised& event) {
  enum { kOwner, kPid, kBuffId, kMergeCount, kLife, kValue, kMost };
  if (event[kOwner] != m_CtrlObj.GetUid()) return;
  const auto numberAt = [&](std::size_t i) {
    return event[i].IsText() ? text::ToNumber(event[i].Text()) : event[i];
  };
  std::optional<Gauge> gauge;
  if (numberAt(kValue) && numberAt(kMost)) {
    gauge = {numberAt(kValue).Number(), numberAt(kMost).Number()};
  }
  AddBuffToView(event[kBuffId].Int(), event[kMergeCount].Int(), gauge);
}

void clsBuffHeaderComp::AddBuffToView(int BuffId, int MergeCount, std::optional<Gauge> gauge) {
  const BuffRow* const buff = BuffRow::kTable.Find(BuffId);
  if (!buff) return;
  if (!m_HeamalNode) m_HeamalNode = overhead::AddPanel(overhead::Layer("CTRL3D"_n));
  if (gauge) {
    ShowGauge(*gauge, buff->name);
  } else if (!buff->BuffIcon.Empty()) {
    ShowIcon(buff->BuffIcon, buff->BuffType == BuffKind::Loss, MergeCount);
  }
  CheckFollowNode();
}

void clsBuffHeaderComp::BuildGauge(Name title) {
  using namespace overhead;
  constexpr int kGlow = 40153, kBrightGlow = 40154;
  m_BuffPanel = AddPanel(m_HeamalNode);
  CreateLabel(m_BuffPanel, {.fontSize = 16, .box = {120, 20}, .fontStyle = "m5"_n, .at = {0, -16}},
              title.Str());
  m_BuffProgressBg = AddSprite(m_BuffPanel, "腐蚀条底图"_n);
  m_BuffProgressNorm = AddBar(m_BuffPanel, "腐蚀条普通颜色"_n);
  m_BuffProgressFull = AddBar(m_BuffPanel, "腐蚀条发亮状态"_n);
  m_BuffFlashNorm = AddLoopingFlash(m_BuffProgressBg, kGlow);
  m_BuffFlashFull = AddLoopingFlash(m_BuffProgressFull, kBrightGlow);
}

void clsBuffHeaderComp::ShowGauge(const Gauge& gauge, Name title) {
  if (!m_BuffPanel) BuildGauge(title);
  m_BuffPanel->SetVisible(gauge.value != 0);
  for (const Ref<ProgressBar>& bar : {m_BuffProgressNorm, m_BuffProgressFull}) {
    bar->SetScale(1.15, 1.4);
    bar->SetMaxValue(gauge.most);
    bar->SetValue(gauge.value);
  }
  m_BuffProgressNorm->SetVisible(gauge.value <= 50);
  m_BuffProgressFull->SetVisible(gauge.value > 50);
  m_BuffFlashNorm->SetVisible(gauge.value < 100);
  m_BuffFlashFull->SetVisible(gauge.value >= 100);
  m_BuffFlashNorm->SetPosition(m_BuffProgressBg->GetSize().w / 100 * (gauge.value - 50), -2);
}

void clsBuffHeaderComp::ShowIcon(Name icon, bool isDebuff, int MergeCount) {
  using namespace overhead;
  m_BuffIconNode->RemoveFromParent();
  m_BuffIconNode = AddPanel(m_HeamalNode, {0, -20});
  AddSprite(m_BuffIconNode, icon);
  AddSprite(m_BuffIconNode, isDebuff ? "红色buff外框"_n : "绿色buff外框"_n);
  CreateLabel(m_BuffIconNode, {"默认"_n, 15, {45, 15}, kRight, "m5"_n, {18, 0}},
              text::Format("x%02d", {MergeCount}));

  m_Timers.ClearAll();
  m_Timers.Create("Icon"_n, 3, false, [this] {
    std::exchange(m_BuffIconNode, nullptr)->RemoveFromParent();
    CheckFollowNode();
  });
}

void clsBuffHeaderComp::CheckFollowNode() {
  const bool showsAny = m_BuffIconNode || (m_BuffPanel && m_BuffPanel->IsVisible());
  overhead::Follow(m_HeamalNode, showsAny ? m_CtrlObj.sockets.GetBloodNode() : nullptr, 30);
}
