// What a good hand on the buttons is worth, for tools/fair.
//   hand ACCOUNT STAGE SEED idle|auto|hand   prints these, won or lost, the seconds, the hits that
//   the hero has taken, the stars, and how many percent of his side's damage he has done
// As the stage, SECTION:RANK is a duel in the arena, with whoever holds that rank until players do,
// and another ACCOUNT one with the copy of that player.
// The hand leaves blows and ways to auto-battle. Beside that it steps out of warned areas, takes
// the offers of joint attacks, and strikes first who has to fall first. In the arena it calls upon
// the healer as soon as the hero is hurt, and until then upon the others.

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "../running.h"
#include "combat/ai/auto/autoFightComp.h"
#include "combat/battle/combatScene.h"
#include "combat/battle/hud/battleHud.h"
#include "combat/battle/input/battleTouchMgr.h"
#include "combat/battle/stage/stage.h"
#include "combat/battle/statistics/combatDataComp.h"
#include "combat/battle/statistics/damageMeter.h"
#include "combat/fighter/player.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "core/math.h"
#include "link/loginData.h"
#include "record/services.h"
#include "record/userMgr.h"
#include "sim/practice/arena.h"
#include "sim/practiceServer.h"
#include "world/object/ground.h"

namespace {

class Hand {
 public:
  void Act(clsPlayer& hero, clsBattleTouchMgr& touches) {
    if (ArenaHud& arena = CurBattle()->hud().arena; arena.IsShown()) return Call(hero, arena);
    ChooseEnemy(hero);
    if (touches.fetter.IsViewing()) touches.ClickButton(HudButton::FetterSkill);
    Dodge(hero, touches);
  }

 private:
  static void Call(const clsPlayer& hero, const ArenaHud& arena) {
    constexpr int kHealer = 35005;
    constexpr double kSound = 0.95;
    const bool isHurt = hero.GetHp() < kSound * hero.GetMaxHp();
    const bool hasHealer = roster().FindIf([&](const clsBaseFighter& one) {
      return one.GetId() == kHealer && one.IsAlive() && arena.GetMerIcon(one.GetObjUid());
    });
    roster().ForEach([&](const clsBaseFighter& one) {
      clsArenaMercenaryIcon* const portrait = arena.GetMerIcon(one.GetObjUid());
      if (portrait) portrait->SetIsClickIcon(!hasHealer || isHurt == (one.GetId() == kHealer));
    });
  }

  // Healers, and who shelters others.
  static void ChooseEnemy(clsPlayer& hero) {
    constexpr int kMarks[] = {1310, 1332, 10055};
    constexpr double kSight = 2000;
    clsBaseFighter* nearest = nullptr;
    const auto distanceTo = [&hero](const clsBaseFighter& other) {
      return GroundDistance(hero.GetPosition(), other.GetPosition());
    };
    roster().ForEach([&](clsBaseFighter& other) {
      const auto hasMark = [&other](int mark) { return other.HasBuff(mark); };
      if (!hero.IsEnemyOf(other, true) || !other.IsAlive() || distanceTo(other) > kSight) return;
      if (std::ranges::none_of(kMarks, hasMark)) return;
      if (!nearest || distanceTo(other) < distanceTo(*nearest)) nearest = &other;
    });
    if (nearest) hero.targets.SetRemindEnemy(nearest);
  }

  void Dodge(clsPlayer& hero, clsBattleTouchMgr& touches) {
    constexpr int kFramesToNotice = 15;
    const Ref<Volume> danger = hero.targets.IsInWarningArea();
    m_Warned = danger ? m_Warned + 1 : 0;
    if (m_Warned < kFramesToNotice) return;
    hero.SetMoveCmd(math::Point2Rotation(hero.GetPosition(), hero.targets.GetDodgePoint(*danger)));
    touches.ClickButton(HudButton::Blink);
    hero.SetMoveCmd({});
    m_Warned = 0;
  }

  int m_Warned = 0;
};

Opponent RivalNamed(const std::string& name) {
  int section = 0, rank = 0;
  if (std::sscanf(name.c_str(), "%d:%d", &section, &rank) == 2) {
    return OpponentOf(ArenaTable::kTable->robots.at(section - 1).at(rank - 1));
  }
  std::map<std::string, Account>& accounts = practiceServer().Accounts();
  if (!accounts.contains(name)) practiceServer().OpenAccount(name);
  return OpponentOf(accounts.at(name));
}

void Enter(Running& running, const std::string& stage) {
  constexpr int kRing = 109;
  constexpr Simulation::Rank kPlace{1, 1};  // any
  if (stage.find_first_not_of("0123456789") == std::string::npos) {
    return running.EnterStage(std::stoi(stage));
  }
  TellOpponent(*practiceServer().Find(UserMgr().HEROUID), kPlace.Section, kPlace.Rank,
               RivalNamed(stage));
  simulation().rank = kPlace;
  running.EnterStage(kRing);
}

}  // namespace

int main(int count, const char* const* words) {
  constexpr int kMostFrames = 400 * 30;
  if (count < 5) return 1;
  const std::string_view who = words[4];
  Running running;
  loginData().Account = words[1];
  loginData().Password.clear();
  running.LogIn();
  running.client.host.time.FixSeed(std::atoi(words[3]));
  Enter(running, words[2]);

  const StageService& stages = running.client.Get<StageService>();
  Hand hand;
  int frames = 0, hits = 0;
  for (; !stages.IsLastStageWon() && frames < kMostFrames; ++frames) {
    clsPlayer* const hero = CurBattle() ? AsPlayer(HeroFighter()) : nullptr;
    if (hero && hero->IsAlive() && CurTouchMgr()) {
      if (who != "idle" && !hero->GetAutoFight()) hero->EnableAutoFight(true);
      CurBattle()->hud().arena.m_IsArenaAuto = who == "auto";
      if (who == "hand") hand.Act(*hero, *CurTouchMgr());
      hits = HeroCombatData()->GetHitSum();
    }
    running.client.Step(Host::kFrameMs);
  }
  const bool isWon = stages.IsLastStageWon().value_or(false);
  const StageRun& run = stage::InstMgr().run;
  const auto sums = run.CombatStat.find(ToObjUid(UserMgr().HEROUID));
  const double byHero = sums == run.CombatStat.end() ? 0 : sums->second.HurtSum;
  std::printf("%s %s %s %s %s %d %d %d %.0f\n", words[1], words[2], words[3], words[4],
              isWon ? "won" : "lost", frames / 30, hits, isWon ? run.Stars : 0,
              100 * byHero / std::max(GetCurAllHurtSum(), 1.0));
}
