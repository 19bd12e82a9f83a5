#include <cmath>
#include <limits>
#include <span>

#include "allocations.h"
#include "app/desktop/snapshot.h"
#include "base/global.h"
#include "combat/battle/combatScene.h"
#include "combat/buff/buffMgr.h"
#include "combat/camp.h"
#include "combat/fighter/fighter.h"
#include "combat/fighter/roster.h"
#include "combat/simulation.h"
#include "combat/skill/consumeComp.h"
#include "core/math.h"
#include "figures.h"
#include "running.h"
#include "world/object/ground.h"

namespace {

constexpr int kTrainingGround = 100, kFirstStage = 101;
constexpr int kBolt = 1246, kPlainHit = 9001;
constexpr int kBuffs[] = {90504, 10031, 1022, 70001};  // two boosts, bleeding, a trigger

// Pairs of foes all over the ground, whom nothing kills.
class Melee {
 public:
  Melee(Client& client, int fighters, int missiles) : m_Client(client), m_Missiles(missiles) {
    constexpr double kFirst = 500, kSide = 3100;
    const int inRow = static_cast<int>(std::ceil(std::sqrt(fighters / 2.0)));
    for (int i = 0; i < fighters; ++i) {
      const int pair = i / 2;
      const Vec2 place{kFirst + kSide * (pair % inRow) / (inRow - 1) + 200 * (i % 2),
                       kFirst + kSide * (pair / inRow) / (inRow - 1)};
      clsBaseFighter& fighter =
          *FindFighter(simulation().CreateMonsterById({1 + i % 3, place, i % 2 ? 90.0 : 270.0}));
      if (i % 2 == 0) fighter.SetCamp(campMgr().CAMP.USER1);
      if (pair % 4 != 0) fighter.immunity.OnNoHitAct();  // or the bolts would stagger all for good
      Join(fighter);
    }
    clsBaseFighter& hero = *HeroFighter();
    hero.immunity.OnNoHitAct();
    Join(hero);
    // Or the first would come whenever the hero has saved enough.
    client.Get<EnergyNotice>().Show();
  }

  void Frame() {
    Shoot();
    Bless(*m_Fighters[m_Frame++ % m_Fighters.size()]);
    m_Client.Step(Host::kFrameMs);
  }

  int Casts() const {
    int casts = 0;
    for (const Ref<clsBaseFighter>& fighter : m_Fighters) casts += fighter->casting.m_CastNumber;
    return casts;
  }

  int hits = 0, buffs = 0;

 private:
  void Join(clsBaseFighter& fighter) {
    constexpr double kHealth = 1e7;
    fighter.OverrideVar("MaxHp"_n, kHealth);
    fighter.SetHp(kHealth);
    fighter.AddEvent("Bench", {"Hp"_n}, [this](const Raised&) { ++hits; });
    m_Fighters.push_back(&fighter);
  }

  // From all sides towards the middle of the ground.
  void Shoot() {
    constexpr Vec3 kMiddle{2048, 120, 2048};
    constexpr double kRim = 1850, kGoldenAngle = 2.39996;
    const auto flying = static_cast<int>(CurBattle()->GetBulletMap().Count());
    for (int i = flying; i < m_Missiles; ++i) {
      clsBaseFighter& shooter = *m_Fighters[m_Shots++ % (m_Fighters.size() - 1)];
      const double way = math::easyRad(kGoldenAngle * static_cast<double>(m_Shots));
      shooter.shooting.EmitBullet({.Id = kBolt,
                                   .StartPos = kMiddle - StepTowards(way) * kRim,
                                   .RadianX = way,
                                   .SkillId = kPlainHit});
    }
  }

  void Bless(clsBaseFighter& fighter) {
    for (const int BuffId : kBuffs) {
      if (fighter.HasBuff(BuffId)) continue;
      buffs += fighter.GetBuffMgr().AddBuff(BuffId, {.CasterFid = ToObjUid(fighter.GetUid())}) !=
               nullptr;
    }
  }

  Client& m_Client;
  int m_Missiles;
  std::vector<Ref<clsBaseFighter>> m_Fighters;
  std::size_t m_Frame = 0, m_Shots = 0;
};

// Of the stretch of ten seconds that has been disturbed least. Others who use the machine's shared
// cache make a large battle up to three times as slow, for seconds on end.
double LeastMedian(std::span<double> ms) {
  constexpr std::size_t kStretch = 300;
  double least = std::numeric_limits<double>::infinity();
  for (; ms.size() >= kStretch; ms = ms.subspan(kStretch)) {
    std::ranges::sort(ms.first(kStretch));
    least = std::min(least, ms[kStretch / 2]);
  }
  return least;
}

}  // namespace

Battle MeasureBattle(int fighters, int missiles) {
  constexpr int kWarmUp = 1800, kFrames = 6000;  // what is read on its first use has been by then
  Running running;
  running.LogIn();
  global().AutoFlag = true;
  running.EnterStage(kTrainingGround);
  Melee melee(running.client, fighters, missiles);
  for (int frame = 0; frame < kWarmUp; ++frame) melee.Frame();

  melee.hits = melee.buffs = 0;
  const int castsBefore = melee.Casts();
  std::vector<double> ms(kFrames);
  const long allocationsBefore = Allocations();
  for (double& frame : ms) frame = 1e3 * Seconds([&] { melee.Frame(); });
  const auto allocations = static_cast<double>(Allocations() - allocationsBefore);
  const double medianMs = LeastMedian(ms);
  std::ranges::sort(ms);

  desktop::Snapshot picture(host().app.DeviceSize());
  const double drawMs = 1e3 * MedianSeconds(9, [&] { picture.Take(host()); });
  return {medianMs,
          ms[kFrames * 99 / 100],
          allocations / kFrames,
          drawMs,
          kFrames,
          melee.hits,
          melee.Casts() - castsBefore,
          melee.buffs};
}

double MeasureStageLoad() {
  std::vector<double> ms(5);
  for (double& load : ms) {
    Running running;
    running.LogIn();
    load = 1e3 * Seconds([&] { running.EnterStage(kFirstStage); });
  }
  std::ranges::sort(ms);
  return ms[ms.size() / 2];
}
