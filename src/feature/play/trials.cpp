// The end of a trial: what it has brought, and four cards, of which one is the player's already.

#include <cmath>

#include "combat/battle/frame/balanceFrame.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/goals.h"
#include "link/networkMgr.h"
#include "screen/view/uiMgr.h"

namespace {

class clsSettlementView : public clsBalanceFrame {
  GAME_CLASS(clsSettlementView, clsBalanceFrame)

 public:
  void OnCreate(const Args&) override;

 private:
  void ShowCards();
  void BuyCard(int pos);
  void LeaveSoon();
};

void clsSettlementView::OnCreate(const Args&) {
  const StageRun& run = stage::InstMgr().run;
  const clsStageMgr::Settlement& told = stage::InstMgr().settlement;
  clsBalanceFrame::OnCreate(run.Stars ? run.end.IsWon() : std::nullopt, stage::LeaveFrom::Stars,
                            "trialResultUI");
  const Reward won(told.cards[told.CardPos.value_or(0)]);
  const double coins = run.MoneyWon - (won.item == ItemRow::kMoney ? won.Amount : 0);
  const StageRow* const stage = stage::InstMgr().GetCurStageCfg();
  const double share = text::ToNumber(stage::InstMgr().Rate).Number() / 100;
  const double exp = stage ? std::round(stage->RewardExp * share) : 0;
  std::string details = text::Format("击败 %d 个敌人    完成度 %s%%    获得 %d 星#r%s",
                                     {stage::InstMgr().Kills, stage::InstMgr().Rate, run.Stars,
                                      NamesOf({{ItemRow::kExp, exp}, {ItemRow::kMoney, coins}})});
  if (!run.TrialItemData.Empty()) details += "    " + NamesOf(RewardsOf(run.TrialItemData), 3);
  SetText("DetailLab"_n, details);
  Fill("CardsLab"_n, {StageCards::kPrice});
  for (int pos = 1; std::cmp_less_equal(pos, StageCards::kCount); ++pos) {
    OnClick(Numbered("Back", pos),
            [this, buy = AsksFirst({ItemRow::kDiamonds, StageCards::kPrice}, "再翻一张牌",
                                   IfAlive(this, [this, pos] { BuyCard(pos); }))] {
              RemoveTimer("Leave"_n);
              buy();
            });
  }
  Follow({"c_trial_diamond_card"_n}, [this] { ShowCards(); });
  LeaveSoon();
}

// Once he has bought one, he sees what lay under the others.
void clsSettlementView::ShowCards() {
  const clsStageMgr::Settlement& told = stage::InstMgr().settlement;
  Show("Cards"_n, told.CardPos.has_value());
  for (int pos = 1; std::cmp_less_equal(pos, StageCards::kCount); ++pos) {
    const bool isWon = pos == told.CardPos, isOpen = isWon || told.SoldPos;
    Show(Numbered("Back", pos), !isOpen);
    Node& face = Comp(Numbered("Face", pos));
    face.RemoveAllChild();
    if (isOpen) AddIcons(face, {Reward(told.cards[pos])});
    SetText(Numbered("Note", pos), isWon || pos == told.SoldPos ? "已获得" : "");
  }
}

void clsSettlementView::BuyCard(int pos) {
  RemoveTimer("Leave"_n);
  const FrameCallback goOn = IfAlive(this, [this] { LeaveSoon(); });
  networkMgr().SendPto("s_trial_diamond_card"_n, {"c_trial_diamond_card"_n},
                       {.OnOk = goOn, .OnErr = goOn, .MayRepeat = true},
                       {stage::InstMgr().LastStageId, pos});
}

void clsSettlementView::LeaveSoon() {
  constexpr double kSeconds = 15;
  CreateTimer("Leave"_n, kSeconds, false, [] { stage::Leave(stage::LeaveFrom::Stars); });
}

}  // namespace

void AddTrials(Client&) { uiMgr().Offer<clsSettlementView>("SettlementView1"); }
