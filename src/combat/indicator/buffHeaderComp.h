#pragma once

#include <optional>

#include "base/keyedTimers.h"
#include "world/component/baseComp.h"
#include "world/overhead/widgets.h"

// Above the health bar: for three seconds the icon of a buff that has come or gone, and the gauge
// of corrosion. It hears the scene's BUFF_VIEW_EVENT_HEAD and builds its widgets when that first
// names its owner.
class clsBuffHeaderComp : public Comp<CompType::BuffHeaderComp> {
 public:
  explicit clsBuffHeaderComp(clsSceneObj& owner);

  struct Gauge {
    double value, most;
  };
  void AddBuffToView(int BuffId, int MergeCount, std::optional<Gauge> gauge = {});
  void Bind2Top() { m_HeamalNode->Bind2Top(); }

  void OnModelChange() override { CheckFollowNode(); }
  void OnDestroy() override;

 private:
  void OnEvent(const Raised& event);
  void BuildGauge(Name title);
  void ShowGauge(const Gauge& gauge, Name title);
  void ShowIcon(Name icon, bool isDebuff, int MergeCount);
  void CheckFollowNode();

  Ref<clsListener> m_Scene;
  Value m_EventKey;
  Ref<Node> m_HeamalNode, m_BuffPanel, m_BuffIconNode;
  Ref<Sprite> m_BuffProgressBg;
  Ref<ProgressBar> m_BuffProgressNorm, m_BuffProgressFull;
  Ref<Flash> m_BuffFlashNorm, m_BuffFlashFull;
  KeyedTimers m_Timers;
};
