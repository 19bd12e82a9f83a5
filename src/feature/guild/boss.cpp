/*
 * Keeps what the server tells of the guild's boss and makes from it a page, a notice and the
 * report after a fight. The handlers installed in the constructor fill told, and the other methods
 * work from that. The row is found by told.Id and the monster in it by level and type; until they
 * are known GetBossCfg gives null, and its callers show or return something empty. The report
 * needs the hero's damage from before the fight, which is why ownHurtBefore stands still while the
 * boss's stage is on.
 */
#include "feature/guild/boss.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/client.h"
#include "base/messages.h"
#include "base/since.h"
#include "base/timeMgr.h"
#include "combat/battle/frame/balanceFrame.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/stage/stageRow.h"
#include "core/text.h"
#include "feature/growth/lineUp.h"
#include "host/gui/buttons.h"
#include "host/gui/sprites.h"
#include "link/networkMgr.h"
#include "record/userMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/view/uiMgr.h"
#include "screen/view/views.h"

namespace {

constexpr const char* kNotice = "NOTICEKEY_GUILD_BOSS";
constexpr int kPage = 2;  // of the guild's adventures

// What the hero has done to the boss, whether it has fallen or not, and to whom.
class clsGuildBossEvaluateView : public clsBalanceFrame {
  GAME_CLASS(clsGuildBossEvaluateView, clsBalanceFrame)

 public:
  void OnCreate(const Args& /*params*/) override {
    // Either count is enough, that of this fight or that of the server. If the boss still stands,
    // the result is left open instead of being called a defeat.
    const bool hasFallen = stage::InstMgr().run.BossHpLeft <= 0 || GuildBossMgr().GetBossHp() <= 0;
    clsBalanceFrame::OnCreate(hasFallen ? std::optional(true) : std::nullopt,
                              stage::LeaveFrom::Stars);
    SetText("DetailLab"_n, GuildBossMgr().DescribeFight());
    UserMgr().DispatchEvent("NeedShowView"_n, {Table::List({"GuildAdventureView", kPage})});
  }
};

// What is left is above nothing, and what all have done is never above all.
double PercentLeft(double hp, double most) { return std::ceil(hp / most * 100); }
// Of 1000 health, 1 left shows as 1% and 999 done as 99%, so neither end is shown before it is
// reached.
double PercentDone(double hurt, double most) { return std::floor(hurt / most * 100); }

}  // namespace

clsGuildBossMgr& GuildBossMgr() { return Client::Current().Get<clsGuildBossMgr>(); }

void AddGuildBoss(Client& client) { client.Add<clsGuildBossMgr>(); }

clsGuildBossMgr::clsGuildBossMgr() {
  Client::Current().Provide<GuildBossService>(*this);
  clsForMaker& on = for_maker();
  KEEP(c_guild_boss_user_info, told.BossChallengeNum);
  KEEP(c_guild_boss_get_zhenrong, told.FightMercenarys);
  on.Install("c_guild_boss_get_die_list", [this](const std::set<int>& MercenaryListOfDie) {
    told.MercenaryListOfDie = MercenaryListOfDie;
  });
  on.Install("c_guild_get_boss",
             [this](int id, int cur_level, int max_level, const std::string& hp, bool isfighting,
                    double starttime, bool iswin, int type, int /*max_type*/) {
               told.Id = id;
               told.Cur_level = cur_level;
               told.Max_level = max_level;
               told.Hp = text::ToNumber(hp).Number();
               told.Isfighting = isfighting;
               // The exchange stores the new start and returns the old one. A different start
               // means another boss, whose ranks have yet to be told.
               if (std::exchange(told.Starttime, starttime) != starttime) ForgetRanks();
               told.Iswin = iswin;
               told.Type = type;
               UpdateNotice();
               // Asked for until an answer has come; an empty set is an answer as well, which is
               // why the field is optional.
               if (told.MercenaryListOfDie) return;
               networkMgr().SendPto("s_guild_boss_get_die_list"_n, {"c_guild_boss_get_die_list"_n});
             });
  on.Install("c_guild_get_attack_boss_rank", [this](int /*page*/, const std::vector<Rank>& list) {
    told.ranks = list;
    told.ranksSince = host().time.Wall();
    // Not during the fight: DescribeFight subtracts this from the newer ranks to get what the
    // fight itself has added.
    if (stage::Type() != STAGE_GUILD_BOSS_TYPE) told.ownHurtBefore = OwnHurt();
  });
  wounds().Follow(STAGE_GUILD_BOSS_TYPE, [this](int companion) {
    // A companion is either out or whole: 0 for the fallen, and 100 for the others and for
    // everybody while the list is unknown.
    return told.MercenaryListOfDie && told.MercenaryListOfDie->contains(companion) ? 0. : 100.;
  });
  uiMgr().Offer<clsGuildBossEvaluateView>("GuildBossEvaluateView");
}

// Whoever fights the boss meanwhile goes on, and hears what that has brought.
void clsGuildBossMgr::Clear() {
  ForgetRanks();
  SceneUnitMgr().RemoveNoticeUnit(kNotice);
}

// ---- The boss

const GuildBossRow::Kind* clsGuildBossMgr::GetBossCfg() const {
  const GuildBossRow* const row = GetRow();
  return row ? row->FindKind(told.Cur_level, told.Type) : nullptr;
}

int clsGuildBossMgr::GetBossId() const { return GetBossCfg() ? GetBossCfg()->BOSSID : 0; }

Table clsGuildBossMgr::GetBossExtra() const {
  return GetBossCfg() ? GetBossCfg()->MonsterEffect.AsTable() : Table();
}

// It calls those who can still fight it.
void clsGuildBossMgr::UpdateNotice() const {
  const bool isOver = told.Iswin || told.BossChallengeNum >= GuildBossRow::kTimes;
  // Only a boss that is still open needs its row, for ActiveTime. One that is over gets 0 as its
  // end, which has passed, so its notice is removed even without a row. A start at 1000 with 3600
  // seconds to stay ends at 4600.
  if (!isOver && !GetRow()) return;
  const double end = isOver ? 0 : told.Starttime + GetRow()->ActiveTime;
  if (TimeMgr().GetTime() >= end) return SceneUnitMgr().RemoveNoticeUnit(kNotice);
  SceneUnitMgr().AddNoticeUnit(
      kNotice, {.IconRes = "消息图标_公会BOSS", .name = "公会BOSS", .EndTime = end, .Callback = [] {
                  ShowGuildAdventureView({kPage});
                }});
}

// ---- Its page

void clsGuildBossMgr::ForgetRanks() {
  told.ranks = {};
  // With 0 as the time of the last answer, AskForRanks finds its minute long past and asks again.
  told.ranksSince = 0;
}

void clsGuildBossMgr::AskForRanks() const {
  constexpr int kKept = 60;  // seconds
  // The minute runs from the last answer and not from the last request.
  if (WallSince(told.ranksSince) < kKept) return;
  networkMgr().SendPto("s_guild_get_attack_boss_rank"_n, {"c_guild_get_attack_boss_rank"_n}, {},
                       {1});
}

void clsGuildBossMgr::ShowBoss(clsCompBaseUI& page) const {
  const GuildBossRow::Kind* const kind = GetBossCfg();
  page.Show("Boss"_n, kind);
  if (!kind) return;
  const double most = kind->MaxHp();
  const int left = std::max(GuildBossRow::kTimes - told.BossChallengeNum, 0);
  page.FillTexts(Table{{"Name", GetRow()->BossName},
                       {"Level", told.Cur_level},
                       {"Most", told.Max_level},
                       {"Percent", PercentLeft(told.Hp, most)},
                       {"State", told.Hp <= 0      ? "已被击败，明天会有新的对手"
                                 : told.Isfighting ? "公会成员正在与它战斗"
                                                   : "每一次伤害都会留下"},
                       {"Prize", NamesOf({kind->Prize})},
                       {"Left", left}});
  page.Comp<ProgressBar>("Bar"_n).SetMaxValue(most);
  page.Comp<ProgressBar>("Bar"_n).SetValue(told.Hp);
  const bool canFight = told.Hp > 0 && left > 0;
  // The stage is copied, so a handler keeps the one shown on the page even if told.Id changes
  // before the click.
  const auto choose = [stage = GetRow()->Stage.Int()] {
    ChooseLineUp(stage, "s_guild_boss_fight"_n);
  };
  page.Comp<Button>("FightBtn"_n).SetEnabled(canFight);
  page.OnClick("FightBtn"_n, choose);
  Node &fight = page.Comp("FightBtn"_n), &last = page.Comp("LastBtn"_n);
  last.SetVisible(canFight && !told.FightMercenarys.Empty());
  // Two buttons stand mirrored around x = 0: with the last one at 120, the fight button goes to
  // -120. Alone, it stands in the middle.
  const double apart = last.IsVisible() ? last.GetPosition().x : 0;
  fight.SetPosition(-apart, last.GetPosition().y);
  page.OnClick("LastBtn"_n, [choose] {
    networkMgr().SendPto("s_guild_boss_use_zhenrong"_n, {"c_mercenary_fighting"_n}, {choose});
  });
  Table rows;
  for (const Rank& rank : told.ranks) {
    rows.Push(Table{{"Rank", rank.index},
                    {"Name", rank.Name},
                    {"Hurt", rank.Hurt},
                    {"Percent", PercentDone(rank.Hurt, most)}});
  }
  page.FillList("List"_n, "guild/hurt", rows);
}

double clsGuildBossMgr::OwnHurt() const {
  const auto own = std::ranges::find(told.ranks, UserMgr().HEROUID, &Rank::Uid);
  // Also 0 while no ranks are known, so the result does not prove that the hero has done nothing.
  return own == told.ranks.end() ? 0 : own->Hurt;
}

// Of what two have taken off at once only so much counts as the boss had.
std::string clsGuildBossMgr::DescribeFight() const {
  const StageRun& run = stage::InstMgr().run;
  const GuildBossRow::Kind* const kind = GetBossCfg();
  if (!kind) return {};
  // The hero's own stage still saw some health, but by the server's count there is none.
  const bool isFelledByOthers = run.BossHpLeft > 0 && told.Hp <= 0;
  const double counted = OwnHurt() - told.ownHurtBefore;
  // The guild's count is taken if it has grown. If not, the stage's own figures stand in: 5000 met
  // and 3800 left make 1200. When others felled the boss, the guild's count holds even at 0,
  // because the stage may have seen damage to health that was already gone.
  const double hurt =
      counted > 0 || isFelledByOthers ? counted : run.BossHpMet.value_or(0) - run.BossHpLeft;
  const Reward share = kind->ShareOf(hurt);
  return (isFelledByOthers ? "公会成员合力击败了它#r" : "") +
         text::Format("对%s造成伤害 %d（%d%%）#r%s +%d",
                      {GetRow()->BossName, hurt, PercentDone(hurt, kind->MaxHp()), share.item->name,
                       share.Amount});
}
