/*
 * Plays the closing show of a victory: a short banner first, then the stars, the rewards and the
 * team's boxes. ShowFrame starts one chain of delayed steps, which reveals the widgets that
 * OnCreate has built and hidden, and ends with the countdown and the rolling numbers. A tap and
 * the countdown both lead to EnterExit, which leaves the stage at once or shows the items won
 * before that. Stars met come from the result, while boxes, items and money are read from the
 * stage manager.
 */
#include "combat/battle/frame/evaluate.h"

#include <algorithm>
#include <cmath>

#include "base/const.h"
#include "base/messages.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/leave.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/fighter.h"
#include "core/text.h"
#include "record/item/reward.h"
#include "record/userMgr.h"
#include "screen/render/audio.h"
#include "screen/widget/comp2DActionDataMgr.h"
#include "screen/widget/fontStyle.h"

namespace {

constexpr int kBoxes = 3;

// The widget starts at two and a half times its size and shrinks to normal in 0.2 seconds, as if
// it dropped onto the frame.
void PopIn(Node& widget) {
  widget.SetScale(2.5);
  widget.RunAction(action::ScaleTo(0.2, 1, 1));
}

}  // namespace

void clsEvaluateOptimumFrame::OnCreate(FrameCallback onEnd) {
  constexpr double kSeconds = 1.5;
  Build("optimumFrame");
  PopIn(Comp("Banner"_n));
  CreateTimer("End"_n, kSeconds, false, std::move(onEnd));
}

void clsEvaluate::OnCreate(const StageRow& stage, const StageResult& result) {
  m_Stage = &stage;
  m_ConditionList = result.conditionList;
  Build("evaluateUI", [this] { EnterExit(); });
  for (const Name later : {"Image2"_n, "Base1"_n, "Base2"_n, "Base3"_n}) Show(later, false);
  const clsBaseFighter* const best =
      stage.Traits().isMultiPlayer ? FindFighter(result.MvpUid) : nullptr;
  Show("MvpLab"_n, best);
  if (best) Fill("MvpLab"_n, {PlainText(best->GetName())});
  Show("BoxPart"_n, false);
  for (int pos = 1; pos <= kBoxes; ++pos) {
    // A tap only sends the choice. The boxes change when the answer followed below arrives, so
    // ShowBoxes draws from the run's record and not from the tap.
    OnClick(Numbered("Box", pos), [pos] { for_caller().Send("s_select_box"_n, {pos}); });
  }
  Follow({"c_select_box_reward"_n}, [this] { ShowBoxes(); });
}

void clsEvaluate::OnDestroy() {
  Destroy(m_Progress);
  clsStageFrame::OnDestroy();
}

// ---- The show

void clsEvaluate::StarAction() {
  constexpr int kMusic = 2004;
  const struct {
    double after;  // seconds since the step before
    FrameCallback step;
  } show[] = {{2.0, [this] { InitUi(); }},
              {0.5, [] { audio().PlayBgMusic(kMusic); }},
              {0.0, [this] { NextFlash(1); }},
              {0.3, [this] { NextFlash(2); }},
              {0.3, [this] { NextFlash(3); }},
              {0.3, [this] { ShowBase("Base1"_n, 30026); }},
              {0.3, [this] { ShowBase("Base2"_n, 30025); }},
              {0.3, [this] { ShowBase("Base3"_n, 30027); }},
              {0.3, [this] { StartCountdown(); }},
              {0.3, [this] { StarLabAction(); }}};
  PoolVector<Action> steps;
  for (const auto& [after, step] : show) {
    // The delays add up along the sequence: InitUi comes at 2.0 seconds, the stars at 2.5, 2.8 and
    // 3.1, the countdown at 4.3 and the rolling numbers at 4.6. IfAlive guards each step, as the
    // frame may be gone by then.
    steps.push_back(action::Sequence({action::Delay(after), action::Call(IfAlive(this, step))}));
  }
  // The frame stays unseen for the first two seconds, until InitUi sets the alpha back to 255.
  SetAlpha(0);
  Comp("Image18"_n).RunAction(action::Sequence(std::move(steps)));
}

bool clsEvaluate::IsMet(int star) const { return std::ranges::count(m_ConditionList, star) > 0; }

void clsEvaluate::InitUi() {
  constexpr int kBackFlash = 30021;
  constexpr std::uint32_t kMet = 0x00FFFF, kMissed = 0x808080;
  SetAlpha(255);
  SetText("StageName"_n, m_Stage->name);
  Show("BoxPart"_n, stage::InstMgr().settlement.hasBoxes);
  for (int star = 1; star <= StageRow::kStars; ++star) {
    Show(Numbered("StarImage", star), !m_Stage->StarText(star).empty());
    Label& label = Comp<Label>(Numbered("StarLab", star));
    label.SetText(m_Stage->StarText(star));
    label.SetColor(IsMet(star) ? kMet : kMissed);
    label.SetVisible(false);
  }
  const bool hasStars = !m_Stage->StarText(1).empty();
  Show("Won"_n, !hasStars);
  if (!hasStars) {  // then the middle tells what has been achieved
    // This must follow the loop, which has just given StarLab2 an empty text and the grey of a
    // missed star. The label is still hidden here; NextFlash(2) brings it up.
    SetText("StarLab2"_n, m_Stage->WinEventStr);
    Comp<Label>("StarLab2"_n).SetColor(kMet);
  }
  AddLoopingFlash(&Comp("Node1"_n), kBackFlash);
  ShowLevel();
}

void clsEvaluate::ShowLevel() {
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  Fill("LvLab"_n, {hero->GetLevel()});
  SetText("Lab11"_n, text::Format("%d/%d", {hero->GetExp(), hero->GetLevelExp()}));
}

// The star's condition shows when it has landed.
void clsEvaluate::NextFlash(int star) {
  constexpr int kLit = 30022, kDark = 30024;
  const Ref<Node> place = &Comp(Numbered("StarImage", star));
  if (IsMet(star)) PopIn(*AddIcon(place, "结算_亮星"_n));
  AddPassingFlash(place, IsMet(star) ? kLit : kDark, {-20, -5});
  const Name condition = Numbered("StarLab", star);
  // The timer bears the name of its label, so each star has its own; the stars follow each other
  // at the same 0.3 seconds.
  CreateTimer(condition, 0.3, false, [this, condition] { Show(condition, true); });
}

void clsEvaluate::ShowBase(Name base, int EffectId) {
  Show(base, true);
  AddPassingFlash(&Comp(base), EffectId, {50, 0});
}

// Taps count one second from here on. The number falls from 6 to 0, one a second, and at 0 the
// frame leaves without a tap.
void clsEvaluate::StartCountdown() {
  constexpr double kDeafSeconds = 1, kSecondsATurn = 10;
  CreateTimer("TakeTaps"_n, kDeafSeconds, false, [this] { m_TakesTaps = true; });
  CreateTimer("Countdown"_n, 1, true, [this] {
    Fill("Image2"_n, {--m_SecondsLeft});
    if (m_SecondsLeft == 0) EnterExit();
  });
  Fill("Image2"_n, {m_SecondsLeft});
  Node& prompt = Comp("Image2"_n);
  prompt.SetVisible(true);
  prompt.SetAlpha(0);
  Comp2DActionDataMgr::GeneralGradientDisplay(&prompt);
  Comp("Image1"_n)
      .RunAction(action::Sequence({action::RotateTo(kSecondsATurn, 360), action::RotateTo(0, 0)}),
                 true);
}

// The hero's record has the reward already. With less than that it has risen a level.
void clsEvaluate::StarLabAction() {
  constexpr int kGlint = 42112;
  const clsUserData* const hero = UserMgr().Hero();
  if (!hero) return;
  ShowLevel();
  const double before = hero->GetExp() - m_Stage->RewardExp;
  m_Progress = std::make_unique<clsComp2DProgress>();
  m_Progress->OnCreate("通关_进度条2_1"_n);
  m_Progress->JoinIn(&Comp("PressBg"_n));
  m_Progress->SetMaxValue(hero->GetLevelExp());
  // A negative value means that the level has changed, and is counted back from the end of the
  // bar. With 30 experience now, a reward of 100 and 500 to the level, before is -70 and the bar
  // starts at 430, then moves to 30.
  m_Progress->SetValue(before >= 0 ? before : hero->GetLevelExp() + before);
  m_Progress->ShowProEffect(kGlint);
  m_Progress->UpdateProgress(hero->GetExp());

  // This fight may have taught the last that there was, or a new level brings more.
  const bool haveLearnt = stage::InstMgr().run.Learners > 0 || hero->CountLearners() > 0;
  m_MercenaryExp = haveLearnt ? m_Stage->MercenaryExp : 0;
  // The larger of the two shows, not their sum: 500 in the row and 320 won give 500.
  m_Money = std::max(m_Stage->RewardMoney, stage::InstMgr().run.MoneyWon);
  CreateTimer("UpdateNum"_n, Const::FPS_TIME, true, [this] { UpdateNum(); });
}

void clsEvaluate::UpdateNum() {
  constexpr int kFrames = Const::FPS / 2;
  ++m_RollFrame;
  const auto roll = [this](Name label, const char* pattern, double reward) {
    // The reward is a double and is multiplied first, so the division keeps its fraction;
    // m_RollFrame / kFrames alone would be 0 until the last frame. With 15 frames, a reward of 100
    // shows 46 at the seventh and the full 100 at the last.
    SetText(label, text::Format(pattern, {std::floor(reward * m_RollFrame / kFrames)}));
  };
  roll("PlayExpLab"_n, "+%d", m_Stage->RewardExp);
  roll("MercenaryExpLab"_n, "+%d", m_MercenaryExp);
  roll("MoneyLab"_n, "%d", m_Money);
  if (m_RollFrame == kFrames) RemoveTimer("UpdateNum"_n);
}

// Who has opened which box of the team, and what the best player has got.
void clsEvaluate::ShowBoxes() {
  const StageRun& run = stage::InstMgr().run;
  const Value own = run.TeamBoxOpen[UserMgr().HEROUID];
  for (int pos = 1; pos <= kBoxes; ++pos) {
    // Once the hero has chosen, all the boxes go. Only the label of the chosen one then says that
    // it is open; the others are blank.
    Show(Numbered("Box", pos), !own);
    SetText(Numbered("BoxLab", pos), !own ? "点击打开" : own["Pos"_n] == pos ? "已打开" : "");
  }
  std::string found;
  if (!run.MvpItem.Empty()) found = "本场最佳　" + NamesOf(RewardsOf(run.MvpItem));
  for (const auto& [uid, box] : run.TeamBoxOpen) {
    const Ref<clsUserData> player = UserMgr().GetUserDataByUid(uid);
    found += text::Format("#r%s　%s", {player ? PlainText(player->GetName()) : "队友",
                                       NamesOf(RewardsOf(box["Item"_n]))});
  }
  SetText("FoundLab"_n, found);
}

// ---- Leaving

void clsEvaluate::EnterExit() {
  // Both ways out pass here. Taps during the show are dropped, and so is a call while the run's
  // end is still asking.
  if (!m_TakesTaps || stage::InstMgr().run.end.IsAsking()) return;
  RemoveTimer("Countdown"_n);
  if (m_Stage->Traits().leave.stars == LeaveWay::Chapter) return ShowPopupFrame();
  stage::Leave(stage::LeaveFrom::Stars);
}

// The frame comes back behind the items, so that a refused request can be made again.
void clsEvaluate::ShowPopupFrame() {
  constexpr double kSeconds = 30;
  Rewards items;
  for (const auto& [id, count] : stage::InstMgr().settlement.items) items.emplace_back(id, count);
  const FrameCallback leave = IfAlive(this, [this] {
    SetVisible(true);
    stage::Leave(stage::LeaveFrom::Stars);
  });
  // With no items to show there is nothing to wait for, and the stage is left straight away.
  if (items.empty()) return leave();
  SetVisible(false);
  rewardService().ShowCountFrame(kSeconds, leave, items);
}
