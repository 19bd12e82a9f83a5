#include "combat/ai/stepBack.h"

#include "base/battleClock.h"
#include "base/client.h"
#include "combat/ai/aiPlaces.h"
#include "combat/fighter/monster.h"
#include "world/object/ground.h"

bool StepBack::IsInBackCD() const { return battleClock().NowMs() < m_ReadyTime; }

bool StepBack::IsTooNear(const clsBaseFighter& target, double keptDistance) const {
  constexpr double kSlack = 50;
  return GroundDistance(m_Owner.GetPosition(), target.GetPosition()) < keptDistance - kSlack;
}

bool StepBack::CanReach(double reach) const {
  if (IsInBackCD() || reach >= m_Owner.GetMinAtkDistance()) return true;
  host().app.Log("怪物最小攻击距离大于技能最大距离 " + Value(m_Owner.GetMinAtkDistance()).ToText() +
                 " " + Value(reach).ToText());
  return false;
}

bool StepBack::MoveBack(clsBaseFighter& target, double reach, bool isChasing,
                        Closure<void()> arrived) {
  constexpr int kBacksAway = 1, kRunsAway = 2, kRetreatLine = 6;
  constexpr double kLongestRun = 800;
  const int BackType = m_Owner.GetBackType();
  if (BackType != kBacksAway && BackType != kRunsAway) return false;
  if (IsInBackCD() || !IsTooNear(target, m_Owner.GetMinAtkDistance())) return false;

  m_ReadyTime = battleClock().NowMs() + m_Owner.GetBackCD();
  m_Owner.following.CancelFollow();
  m_Owner.CancelMoveTo();
  m_Owner.motion.InFightFollowState = true;
  if (BackType == kBacksAway) {
    BackAway(target, isChasing, std::move(arrived));
  } else {
    RunAway(target, std::min(reach, kLongestRun), std::move(arrived));
    if (isChasing) m_Owner.Chat(kRetreatLine);
  }
  return true;
}

void StepBack::BackAway(const clsBaseFighter& target, bool isChasing, Closure<void()> arrived) {
  const Vec3 way = StepTowards(DirectionAway(m_Owner, target)) * m_Owner.GetMinAtkDistance();
  if (!isChasing) m_Owner.motion.__SpeedRate = 2;
  m_Owner.MoveToPos(m_Owner.CheckPath(target.GetPosition() + way), {std::move(arrived)});
}

// It turns its back, runs, and turns about again.
void StepBack::RunAway(clsBaseFighter& target, double length, Closure<void()> arrived) {
  clsMonster& owner = m_Owner;
  const double direction = DirectionAway(owner, target);
  const Vec3 goal = owner.CheckPath(owner.GetPosition() + StepTowards(direction) * length);
  const auto ended = [&owner] { owner.motion.m_NotChangeFaceInMove = false; };
  const auto turnAbout = [&owner, ended, enemy = Ref(&target), arrived = std::move(arrived)] {
    ended();
    if (enemy) owner.turning.FaceTo(*enemy, false, arrived);
  };

  owner.motion.m_NotChangeFaceInMove = true;
  owner.turning.RotateTo(direction, true, [&owner, goal, ended, turnAbout] {
    owner.MoveToPos(
        goal,
        {.CallBack = turnAbout, .IsRun = true, .CancelCallback = ended, .FailedCallback = ended});
    if (!owner.IsWalking()) ended();
  });
}
