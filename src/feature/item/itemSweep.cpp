#include "feature/item/itemSweep.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

#include "base/const.h"
#include "base/setting.h"
#include "combat/battle/frame/frames.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/stageRecords.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/item/itemFrames.h"
#include "feature/item/itemIcon.h"
#include "host/gui/buttons.h"
#include "host/gui/list.h"
#include "link/networkMgr.h"
#include "record/item/bag.h"
#include "record/messageMgr.h"
#include "record/objdata.h"
#include "record/userMgr.h"
#include "screen/widget/comp2DProgress.h"
#include "screen/widget/digits.h"

namespace {

constexpr double kStepSeconds = 0.5;
constexpr std::size_t kIconsPerLine = 8;

double LevelExp(int level) {
  return std::max(objdata::GetLevelCfg(level)["LevelExp"_n].Number(), 1.0);
}

// What each new one brings.
double StrengthOfLevel() {
  return CONST()["STRENGTH_CONST"_n]["CORPS_LEVEL_UP_ADD_STRENGTH_VALUE"_n].Number();
}

// In up to two lines, and drawn smaller if there are still too many.
void ShowIcons(Node& place, const Rewards& rewards) {
  constexpr double kStep = 97;
  const std::size_t perLine = std::max(kIconsPerLine, (rewards.size() + 1) / 2);
  place.SetScale(place.GetScale() * kIconsPerLine / static_cast<double>(perLine));
  for (std::size_t i = 0; i < rewards.size(); ++i) {
    const double column = static_cast<double>(i % perLine), line = static_cast<double>(i / perLine);
    clsItemIcon icon(AddPanel(&place, {kStep * column, kStep * line}), rewards[i]);
    icon.ShowIcon();
    icon.CreateHoverTips();
  }
}

// What a stage may drop, of the first entries of its rules.
std::set<int> DropsOf(const StageRow& stage) {
  constexpr std::size_t kEntries = 4;
  std::set<int> items;
  for (const StageDrop& drop : stage.AllDrops()) {
    const RewardRule* const rule = drop.Rule.Find();
    if (!rule || UserMgr().Hero()->GetLevel() < drop.Level) continue;
    for (const RewardRule::Entry& entry : rule->entries | std::views::take(kEntries)) {
      items.insert(entry.GetItem().Int());
    }
  }
  return items;
}

}  // namespace

ItemSweep::ItemSweep(clsCompBaseUI& view, const StageRow& stage, int ItemId, double NeedAmount)
    : m_View(&view), m_Stage(stage), m_ItemId(ItemId), m_NeedAmount(NeedAmount) {
  m_Held = bag().GetItemAmountByItemId(ItemId);
  Rewards drops;
  for (const int id : DropsOf(stage)) drops.emplace_back(id, 1);
  ShowIcons(view.Comp("Drops"_n), drops);
  if (ItemId) clsItemIcon(&view.Comp("ItemPanel"_n), {ItemId, 1}).ShowIcon();
  ShowFace(false);
}

// Both faces have these.
void ItemSweep::ShowFace(bool isTenfold) {
  m_View->Fill("Lab1"_n, {m_Stage.name});
  m_View->Comp<CheckButton>("CheckBtn"_n).SetCheck(isTenfold);
  m_View->OnClick("Btn1"_n, [this] { EnterSweep(); });
  ShowMissing();
}

void ItemSweep::ShowMissing() const {
  const ItemRow* const item = ItemRow::Find(m_ItemId);
  if (!item) return m_View->SetText("Lab3"_n, "");
  const std::string name = Const().StrColorList[item->Quality].ToText() + item->name + "#n";
  if (m_Held >= m_NeedAmount) return m_View->SetText("Lab3"_n, name + "已足够");
  m_View->Fill("Lab3"_n, {name, m_NeedAmount - m_Held});
}

void ItemSweep::EnterSweep() {
  constexpr int kTooFewStars = 946, kTooTired = 912, kNoTriesLeft = 915;
  if (m_View->HasTimer("Sweep")) return;  // the last ones still show
  const clsUserData* const hero = UserMgr().Hero();
  const auto record = StageRecords().stages.find(m_Stage.id);
  if (!hero) return;
  if (record == StageRecords().stages.end() || record->second.Score < StageRow::kStars) {
    return MessageMgr().AddMessageById(kTooFewStars);
  }
  if (m_Stage.EnterStrength > hero->GetStrength()) return MessageMgr().AddMessageById(kTooTired);
  if (record->second.LeftTimes <= 0) return MessageMgr().AddMessageById(kNoTriesLeft);
  const int times = m_View->Comp<CheckButton>("CheckBtn"_n).IsChecked() ? 10 : 1;
  const double missing = m_NeedAmount - bag().GetItemAmountByItemId(m_ItemId);
  m_Learners = hero->CountLearners();
  networkMgr().SendPto("s_chapterstage_sweep"_n, {"c_sweep_stage"_n, "c_sweep_stage_failed"_n}, {},
                       {m_Stage.id, times, m_ItemId, std::max(missing, 0.0)});
}

// ---- The result. The hero has it already: the frame counts up from what there was before.

void ItemSweep::StarSweep(clsCompBaseUI& view, bool isTenfold, const Value& ListReward) {
  m_View = &view;
  m_Stamina.reset();
  m_Rewards = ListReward.AsTable();
  m_Rows.Clear();
  const clsUserData& hero = *UserMgr().Hero();
  const double times = static_cast<double>(m_Rewards.Count());
  m_Strength = hero.GetStrength() + times * m_Stage.EnterStrength;
  m_Level = hero.GetLevel();
  m_Exp = hero.GetExp() - times * m_Stage.RewardExp;
  while (m_Exp < 0 && m_Level > 1) {
    m_Exp += LevelExp(--m_Level);
    m_Strength -= StrengthOfLevel();
  }
  m_Exp = std::max(m_Exp, 0.0);
  ShowFace(isTenfold);
  view.Comp<List>("List1"_n).RemoveAllItems();
  ShowHero();
  if (!m_Rewards.Empty())
    view.CreateTimer("Sweep", Const::FPS_TIME, false, [this] { NextSweep(); });
}

void ItemSweep::ShowHero() {
  const double most = CONST()["STRENGTH_CONST"_n]["MAX_REGAIN_STRENGTH"_n].Number();
  ShowDigits(m_Stamina, m_View->Comp("StrengthNode"_n), "战斗力"_n, m_Strength);
  m_Stamina->UpdateStrengthNum(most);
  m_View->Fill("LvLab"_n, {m_Level});
  m_View->Fill("ExpLab"_n, {m_Exp, LevelExp(m_Level)});
  ProgressBar& bar = m_View->Comp<ProgressBar>("Bar"_n);
  bar.SetMaxValue(LevelExp(m_Level));
  bar.SetValue(m_Exp);
}

void ItemSweep::NextSweep() {
  const Value rewards = m_Rewards[m_Rows.Count() + 1]["info"_n];
  m_Strength -= m_Stage.EnterStrength;
  m_Exp += m_Stage.RewardExp;
  while (m_Exp >= LevelExp(m_Level) && m_Level < UserMgr().Hero()->GetLevel()) {
    m_Exp -= LevelExp(m_Level++);
    m_Strength += StrengthOfLevel();
  }
  for (const Reward& reward : RewardsOf(rewards)) {
    if (reward.item == m_ItemId) m_Held += reward.Amount;
  }
  ShowHero();
  ShowMissing();
  m_Rows.Push(Table{{"Time", m_Rows.Count() + 1}, {"Rewards", rewards}});
  m_View->FillList("List1"_n, "item/itemSweepSingleFrameUI", m_Rows,
                   [this](const clsCompBaseUI& row, const Value& sweep) { FillRow(row, sweep); });
  List& list = m_View->Comp<List>("List1"_n);
  list.Scroll(-list.MaxScroll());
  if (m_Rows.Count() >= m_Rewards.Count()) return;
  m_View->CreateTimer("Sweep", kStepSeconds, false, [this] { NextSweep(); });
}

void ItemSweep::FillRow(const clsCompBaseUI& row, const Value& sweep) const {
  std::map<int, double> sums;
  for (const Reward& reward : RewardsOf(sweep["Rewards"_n])) {
    if (reward.item.Find()) sums[reward.item.Int()] += reward.Amount;
  }
  Rewards shown{{ItemRow::kMoney, 1.0 * m_Stage.RewardMoney}};
  const clsUserData* const hero = UserMgr().Hero();
  if (const int learners = std::max(m_Learners, hero ? hero->CountLearners() : 0)) {
    shown.emplace_back(ItemRow::kCompanionExp, m_Stage.MercenaryExp * learners);
  }
  for (const auto& [id, amount] : sums) shown.emplace_back(id, amount);
  Node& gains = row.Comp("Gains"_n);
  if (shown.size() > kIconsPerLine) {  // two lines of smaller ones
    constexpr double kSmaller = 0.54, kUp = 26;
    gains.SetScale(kSmaller);
    gains.SetPosition(gains.GetPosition().x, gains.GetPosition().y - kUp);
  }
  ShowIcons(gains, shown);
}
