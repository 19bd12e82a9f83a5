#include "feature/item/rewardFrame.h"

#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/userHub.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

const char* TitleOf(RewardService::Kind kind) {
  switch (kind) {
    case RewardService::kRebirth: return "重生返还";
    case RewardService::kDecomposed: return "分解获得";
    case RewardService::kRingDone: return "任务环奖励";
    case RewardService::kPlain: break;
  }
  return "获得物品";
}

}  // namespace

RewardFrame::RewardFrame() {
  Client::Current().Provide<RewardService>(*this);
  UserHub().RegisterEvent("ClearPopupFrame"_n);
  UserHub().AddEvent("RewardFrame", {"ClearPopupFrame"_n}, [this](const Raised&) { Close(); });
}

RewardFrame::~RewardFrame() = default;

void RewardFrame::ShowCountFrame(double seconds, const Closure<void()>& onClose,
                                 const Rewards& rewards, Kind kind) {
  Close();
  m_OnClose = onClose;
  m_Frame = std::make_unique<clsCompBaseUI>();
  m_Frame->OnCreate("item/reward", false, true);
  sceneMgr().AddView(*m_Frame);
  m_Frame->SetText("Title"_n, TitleOf(kind));
  m_Frame->OnClick("Shade"_n, [this] { Close(); });
  if (seconds > 0) m_Frame->CreateTimer("Close", seconds, false, [this] { Close(); });

  Table rows;
  for (const Reward& reward : rewards) {
    const ItemRow* const item = reward.item.Find();
    if (item) rows.Push(Table{{"Name", item->name}, {"Amount", reward.Amount}});
  }
  m_Frame->FillList("List"_n, "item/rewardRow", rows);
}

// What follows waits for the next frame: by then a scene that goes has taken its own frames along.
void RewardFrame::Close() {
  if (!m_Frame) return;
  Destroy(m_Frame);
  callout().Call(0, false, std::exchange(m_OnClose, {}));
}

void RewardFrame::ClearData() {
  RewardService::ClearData();
  m_OnClose = {};
  if (m_Frame) Destroy(m_Frame);
}
