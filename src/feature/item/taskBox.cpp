#include <algorithm>
#include <string>

#include "base/client.h"
#include "base/messages.h"
#include "combat/battle/hud/hudWidgets.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/item/itemData.h"
#include "screen/view/popupMgr.h"
#include "screen/widget/compBaseUI.h"

namespace {

// What the end of a ring of quests brings: a light runs over all that may be in the box, ever more
// slowly, and stops at what is.
class TaskBox : public Module {
 public:
  TaskBox() {
    itemFrames().acts["师门轮奖励宝箱"_n] = {"打开",
                                             [this](const Value& Uid) { ShowMasterRewardUI(Uid); }};
    for_maker().Install("c_item_special_reward", [this](const std::string& Type, const Value& won) {
      if (Type == "taskbox") ShowMasterRewardTurn(Reward(won));
    });
  }

 private:
  static constexpr double kPrizeStep = 120;

  void ShowMasterRewardUI(const Value& Uid) {
    const Ref<clsItemData> box = bag().Find(Uid);
    const RewardRule* const rule = box ? box->GetItemCfg()->Box.Find() : nullptr;
    if (!rule) return;
    clsCompBaseUI& view = itemFrames().ShowOwn("item/taskBox");
    m_View = &view;
    popupMgr().AddFirstFrame([box = m_View] { return box; });  // all others wait for its end
    view.Show("Light"_n, false);
    m_Prizes.clear();
    for (const RewardRule::Entry& prize : rule->entries) {
      m_Prizes.emplace_back(prize.GetItem().Int(), prize.Count());
    }
    for (std::size_t i = 0; i < m_Prizes.size(); ++i) {
      clsItemIcon(AddPanel(&view.Comp("Prizes"_n), {PlaceOf(i), 0}), m_Prizes[i]).ShowIcon();
    }
    view.OnClick("OpenBtn"_n, [Uid] {
      networkMgr().SendPto("s_item_use"_n, {"c_item_special_reward"_n}, {}, {Uid, 1, Table()});
    });
  }

  double PlaceOf(std::size_t prize) const {
    return (static_cast<double>(prize) - (static_cast<double>(m_Prizes.size()) - 1) / 2) *
           kPrizeStep;
  }

  void ShowMasterRewardTurn(const Reward& won) {
    constexpr std::size_t kRounds = 3;
    AddRewardPopup({won}, 30);  // once the box is closed, however that comes about
    if (!m_View) return;
    const auto isIt = [&won](const Reward& prize) {
      return prize.item == won.item && prize.Amount == won.Amount;
    };
    const auto prize = std::ranges::find_if(m_Prizes, isIt);
    if (prize == m_Prizes.end()) return itemFrames().HideOwn();
    m_View->Comp<Button>("OpenBtn"_n).Caption()->SetText("跳过");
    m_View->OnClick("OpenBtn"_n, [] { itemFrames().HideOwn(); });
    Turn(0, kRounds * m_Prizes.size() + (prize - m_Prizes.begin()));
  }

  void Turn(std::size_t step, std::size_t last) {
    constexpr double kQuickest = 0.05, kSlower = 0.25, kLookSeconds = 0.8;
    Node& light = m_View->Comp("Light"_n);
    light.SetVisible(true);
    light.SetPosition(PlaceOf(step % m_Prizes.size()), light.GetPosition().y);
    if (step == last) {
      return m_View->CreateTimer("Turn", kLookSeconds, false, [] { itemFrames().HideOwn(); });
    }
    const double done = static_cast<double>(step) / static_cast<double>(last);
    m_View->CreateTimer("Turn", kQuickest + kSlower * done * done, false,
                        [=, this] { Turn(step + 1, last); });
  }

  Ref<clsCompBaseUI> m_View;
  Rewards m_Prizes;
};

}  // namespace

void AddTaskBox(Client& client) { client.Add<TaskBox>(); }
