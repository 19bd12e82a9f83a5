#include <set>

#include "base/client.h"
#include "base/messages.h"
#include "combat/battle/hud/fighterPanels.h"
#include "core/text.h"
#include "feature/badge.h"
#include "feature/growth/companionRows.h"
#include "feature/growth/figure.h"
#include "feature/growth/squadRows.h"
#include "host/gui/buttons.h"
#include "link/networkMgr.h"
#include "record/mercenaryData.h"
#include "record/messageMgr.h"
#include "record/userMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"
#include "screen/widget/resMgr.h"

namespace {

// The line-ups that are recommended: who has joined goes into the own one by a tap.
class Squads : public Module {
 public:
  Squads();
  void ClearData() override { m_Waiting = {}; }

 private:
  void List(clsCompBaseUI& view, const Closure<void()>& leave) const;
  void ShowSquad(const clsCompBaseUI& row, const SquadRow& squad,
                 const Closure<void()>& leave) const;

  std::set<int> m_Waiting;  // whose reward can be fetched
};

bool HasJoined(int companion) {
  return static_cast<bool>(UserMgr().Hero()->FindMercenary(companion));
}

Squads::Squads() {
  constexpr int kRewards = 335;
  for_maker().Install("c_mercenary_squads", [this](const Table& List) {
    m_Waiting.clear();
    for (const auto& [place, squad] : List) m_Waiting.insert(squad["Id"_n].Int());
  });
  RedDotMgr().Answer(kRewards, [this] { return static_cast<int>(m_Waiting.size()); });
  // The line-up ends beneath it, and comes back for what it was opened for.
  uiMgr().Offer(
      "ArmingRecView"_n, "companion/squads", [this](clsCompBaseUI& view, const Args& params) {
        const Closure<void()> leave = [goal = std::vector<Value>(params.begin(), params.end())] {
          ReleaseArmingRecView();
          uiMgr().Show("ArmingView"_n, Args(goal));
        };
        view.OnClick("CloseBtn"_n, leave);
        view.Follow({"c_mercenary_squads"_n}, [=, this, &view] { List(view, leave); });
      });
}

void Squads::List(clsCompBaseUI& view, const Closure<void()>& leave) const {
  Table rows;
  for (const SquadRow& squad : SquadRow::kTable) {
    std::vector<int> members;
    for (const Id<MercenarySheetRow>& companion : squad.MercenaryIds) {
      members.push_back(companion.Int());
    }
    rows.Push(Table{{"Id", squad.id},
                    {"Name", squad.name},
                    {"Who", NamesOfCompanions(members)},
                    {"Why", squad.Desc}});
  }
  view.FillList("List"_n, "companion/squad", rows,
                [&, this](const clsCompBaseUI& row, const Value& record) {
                  ShowSquad(row, SquadRow::kTable.At(record["Id"_n]), leave);
                });
}

void Squads::ShowSquad(const clsCompBaseUI& row, const SquadRow& squad,
                       const Closure<void()>& leave) const {
  constexpr double kApart = 66;
  double x = 0;
  bool hasAny = false;
  for (const Id<MercenarySheetRow>& companion : squad.MercenaryIds) {
    hasAny |= HasJoined(companion.Int());
    const Hold<Sprite> portrait = resMgr().CreateSprite(PortraitOf(companion.Int()));
    portrait->SetPosition(std::exchange(x, x + kApart), 0);
    portrait->SetScale(0.55);
    if (!HasJoined(companion.Int())) portrait->SetAlpha(kStranger);
    row.Comp("Icons"_n).AddChild(portrait);
  }
  const bool isWaiting = m_Waiting.contains(squad.id);
  const bool isTaken = !isWaiting && squad.IsWhole(HasJoined);
  const Reward& reward = squad.Rewards.front();
  row.SetText("RewardLab"_n, isWaiting ? "" : isTaken ? "已领取" : "集齐可得" + AmountOf(reward));
  row.Show("RewardBtn"_n, isWaiting);
  row.Comp<Button>("FightBtn"_n).SetEnabled(hasAny);
  row.OnClick("RewardBtn"_n, [id = squad.id] {
    networkMgr().SendPto("s_mercenary_squad_reward"_n, {"c_mercenary_squads"_n}, {}, {id});
  });
  row.OnClick("FightBtn"_n, [&squad, leave] {
    const Closure<void()> fight = [id = squad.id, leave] {
      networkMgr().SendPto("s_mercenary_squad_fighting"_n, {"c_mercenary_fighting"_n}, {leave},
                           {id});
    };
    const int first = squad.MercenaryIds.front().Int();
    if (!squad.IsWhole(HasJoined) || UserMgr().Hero()->GetUseMid() == first) return fight();
    MessageMgr().Ask(text::Format("队长将换成%s，你会以新的样子战斗。确定上阵吗？",
                                  {NamesOfCompanions({first})}),
                     fight);
  });
}

}  // namespace

void AddSquads(Client& client) { client.Add<Squads>(); }
