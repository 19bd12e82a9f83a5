#include <algorithm>
#include <memory>
#include <utility>

#include "base/callout.h"
#include "base/client.h"
#include "base/userHub.h"
#include "combat/battle/hud/hudWidgets.h"
#include "feature/item/itemIcon.h"
#include "host/gui/list.h"
#include "record/item/reward.h"
#include "screen/scene/sceneMgr.h"
#include "screen/widget/compBaseUI.h"
#include "screen/widget/resMgr.h"

// Shows what has been won until the player taps, over whatever else shows.
class RewardFrame : public RewardService {
 public:
  RewardFrame();
  ~RewardFrame() override;

  void ShowCountFrame(double seconds, const Closure<void()>& onClose, const Rewards& rewards,
                      Kind kind) override;
  void ClearData() override;

 private:
  void ShowItems(const Rewards& rewards);
  void CountDown();
  void Close();

  std::unique_ptr<clsCompBaseUI> m_Frame;
  Closure<void()> m_OnClose;
  int m_SecondsLeft = 0;
};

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

constexpr std::size_t kInRow = 7, kInSight = 2 * kInRow;
constexpr int kBestOfDraw = 10036;  // the effect that draws give their best prizes

// The same from several sources counts together once the frame could not show all at a glance.
Rewards Together(const Rewards& rewards) {
  if (rewards.size() <= kInSight) return rewards;
  Rewards sums;
  for (const Reward& reward : rewards) {
    const auto same = std::ranges::find_if(sums, [&](const Reward& sum) {
      return sum.item == reward.item && sum.Level == reward.Level;
    });
    if (same == sums.end()) {
      sums.push_back(reward);
    } else {
      same->Amount += reward.Amount;
    }
  }
  return sums;
}

}  // namespace

void AddRewardFrame(Client& client) { client.Add<RewardFrame>(); }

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
  m_Frame->Show("Countdown"_n, seconds > 0);
  m_SecondsLeft = static_cast<int>(seconds);
  if (seconds > 0) CountDown();

  ShowItems(Together(rewards));
}

void RewardFrame::CountDown() {
  if (m_SecondsLeft == 0) return Close();
  m_Frame->Fill("Countdown"_n, {m_SecondsLeft--});
  m_Frame->CreateTimer("Countdown"_n, 1, false, [this] { CountDown(); });
}

// In rows from the middle.
void RewardFrame::ShowItems(const Rewards& rewards) {
  constexpr double kRow = 1050, kHeight = 145, kLarge = 1.3;
  constexpr std::size_t kFew = 5;
  const double size = rewards.size() <= kFew ? kLarge : 1, step = 150 * size;
  List& list = m_Frame->Comp<List>("List"_n);
  if (rewards.size() <= kInRow) {  // one row needs less room, and leaves some for a toast
    constexpr double kToast = 84, kLess = kHeight - kToast;
    Node& strip = m_Frame->Comp("Strip"_n);
    strip.SetSize(strip.GetSize().w, strip.GetSize().h - kLess);
    for (const auto& [name, by] : {std::pair("Title", kLess / 2),
                                   {"List", kLess / 2 + kToast},
                                   {"Hint", -kLess / 2},
                                   {"Countdown", -kLess / 2}}) {
      Node& part = m_Frame->Comp(name);
      part.SetPosition(part.GetPosition().x, part.GetPosition().y + by);
    }
  }
  if (rewards.size() > kInSight) m_Frame->SetText("Hint"_n, "滑动查看其余物品，点击屏幕继续");
  for (std::size_t first = 0; first < rewards.size(); first += kInRow) {
    const std::size_t count = std::min(rewards.size() - first, kInRow);
    const Hold<Node> row = resMgr().CreatePanel();
    row->SetSize(kRow, kHeight);
    list.AddItem(row);
    for (std::size_t i = 0; i < count; ++i) {
      const Reward& reward = rewards[first + i];
      if (!reward.item.Find()) continue;
      const double x = kRow / 2 + (i - (count - 1) / 2.0) * step;
      const Ref<Node> place = AddPanel(row, {x, kHeight / 2 - 8});
      place->SetScale(size);
      clsItemIcon icon(place, reward);
      icon.ShowPopupIcon();
      if (reward.EffectId == kBestOfDraw) {
        icon.CreateSurroundFlash();
      } else if (reward.EffectId) {
        AddLoopingFlash(icon.Root(), reward.EffectId);
      }
    }
  }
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
