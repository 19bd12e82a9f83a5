/*
 * Fills the closing frames of a fight: the plain one, the one with the arena's ranks and the one
 * with the factions' points. Both derived frames run clsBalanceFrame::OnCreate first, since it
 * builds the layout whose widgets they then fill. That call also sets up the tap that leaves the
 * stage, so what is left to them is texts, icons and the share button.
 */
#include "combat/battle/frame/balanceFrame.h"

#include "base/battleClock.h"
#include "base/extension/share.h"
#include "combat/battle/hud/hudWidgets.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/services.h"
#include "core/text.h"
#include "record/item/reward.h"
#include "screen/render/audio.h"

namespace {

// True when the clock and not a death has decided a duel: rival and hero both have HP left, and
// the time since run.CurrentTime has reached the row's TimeLimit. A limit of 0 or less counts as
// none. With a limit of 180, a difference of exactly 180 is enough.
bool HasTimeDecided() {
  const clsBaseFighter* const rival =
      roster().FindIf([](const clsBaseFighter& one) { return one.IsArenaPlayer(); });
  const StageRow* const row = stage::InstMgr().GetCurStageCfg();
  if (!rival || !HeroFighter() || !row || row->TimeLimit <= 0) return false;
  return rival->GetHp() > 0 && HeroFighter()->GetHp() > 0 &&
         battleClock().GetTime() - stage::InstMgr().run.CurrentTime >= row->TimeLimit;
}

}  // namespace

void clsBalanceFrame::OnCreate(std::optional<bool> isWon, stage::LeaveFrom from,
                               const std::string& layout) {
  constexpr int kWonFlash = 30235, kWonSound = 2159, kLostFlash = 30234, kLostSound = 2162;
  Build(layout);
  Show("m_TipsLab"_n, false);
  Show("Won"_n, isWon == true);
  Show("Lost"_n, isWon == false);
  // This asks whether the optional holds a value, not which one. A lost fight (false) shows Lost
  // but not Over; none shows Over, and gets neither flash nor sound below.
  Show("Over"_n, !isWon);
  if (isWon == false && HasTimeDecided()) {
    SetText("DetailLab"_n, "时间到了，剩余生命的比例没有高过对手");
  }
  if (isWon) {
    AddPassingFlash(&Comp("m_EffectPanel"_n), *isWon ? kWonFlash : kLostFlash);
    audio().PlayUISound(*isWon ? kWonSound : kLostSound);
  }

  m_IsEnd = false;
  CreateTimer("Entrance"_n, 2, false, [this] {
    m_IsEnd = true;
    Show("m_TipsLab"_n, true);
  });
  OnClick("m_TouchBtn"_n, [this, from] {
    if (m_IsEnd) stage::Leave(from);
  });
}

// A lower rank is a better one. Ranks of different sections cannot be compared, but for the top
// one.
void clsArenaBalanceFrame::OnCreate(bool isWon) {
  constexpr int kTopSection = 7, kLastRank = 30000;
  clsBalanceFrame::OnCreate(isWon, stage::LeaveFrom::Result, "arenaBalanceFrameUI");
  for (const Name name : {"ShareBtn"_n, "ShareTip"_n, "UpIcon"_n}) Show(name, false);
  const std::optional<ArenaRanks> known = ladder().GetArenaRanks();
  if (!known) return;
  const ArenaRanks& ranks = *known;
  if (!isWon) return CheckShareBtn(ranks, ranks.OldRank, false);
  if (ranks.Section != kTopSection && ranks.Section != ranks.OldSection) return;

  // An old rank of -1 counts as 30001, one behind the last, so that even 30000 is a rise. From
  // 1500 to 1200 UpLab gets 300; from -1 the text for a first entry replaces the number.
  const int before = ranks.OldRank == -1 ? kLastRank + 1 : ranks.OldRank;
  const int now = ranks.DareRankId.value_or(kLastRank);
  if (now < before) {
    Fill("UpLab"_n, {before - now});
    if (ranks.OldRank == -1) SetText("UpLab"_n, "首次进入排名");
    Fill("CurLab"_n, {now});
    Show("UpIcon"_n, true);
  }
  CheckShareBtn(ranks, std::min(now, before), true);
}

void clsArenaBalanceFrame::CheckShareBtn(const ArenaRanks& ranks, int Rank, bool isWon) {
  constexpr int kWorthSharing = 1000;
  const bool hasMoved = isWon && ranks.DareSectionId != ranks.OldSection;
  // A missing rank becomes 0, which the test below takes as nothing to share. Ranks 1 to 999 pass
  // it.
  const int rank = hasMoved ? ranks.DareRankId.value_or(0) : Rank;
  const int section = hasMoved ? ranks.DareSectionId : ranks.OldSection;
  Show("ShareBtn"_n, vorn_extools::OffersShare() && rank > 0 && rank < kWorthSharing);
  OnClick("ShareBtn"_n, [=] { ladder().ShowAthleticsShareUI(rank, section); });
}

void clsCampEvaluateFrame::OnCreate(bool IsPvP, bool isWon, const Table& ResultData) {
  clsBalanceFrame::OnCreate(isWon);
  const Table& told = ResultData;
  if (isWon && told["IsLate"_n]) return SetText("DetailLab"_n, "阵营战已经结束，这一战不计积分");
  SetText("DetailLab"_n, IsPvP ? text::Format("积分 %d (%+d)#r我方生命 %d    对方生命 %d",
                                              {told["score"_n], told["get_or_lose_score"_n],
                                               told["own_hp"_n], told["other_hp"_n]})
                               : text::Format("%s (%s级)#r积分 +%d    剩余生命 %d",
                                              {told["MonsterName"_n], told["MonsterLevel"_n],
                                               told["MonsterScore"_n], told["Hp"_n]}));
}
