#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/scene/pathFinder.h"
#include "world/component/baseComp.h"
#include "world/component/walkOrder.h"

// Moves its owner over the ground, one step a frame: along a searched path, where the joystick
// points, or as another client has moved it. Speeds are units a frame.
class clsMoveComp : public Comp<CompType::MoveComp> {
 public:
  explicit clsMoveComp(clsSceneObj& owner) : Comp(owner) {}

  void OnUpdate() override;
  void OnDestroy() override;

  // Ignored while the owner cannot move, and while it walks to that point already.
  void MoveToPos(const Vec3& target, WalkOrder order);
  void FinishMoveTo() { EndWalk(&WalkOrder::CallBack); }
  void CancelMoveTo() { EndWalk(&WalkOrder::CancelCallback); }
  void ThirdMoveToPos(double FinalX, double FinalZ, double CurSpeed = 0);
  void TellGoal(const Vec3& end);  // of a way that it takes by itself: others see it walk there
  void SetLocalMove(bool Flag) { m_IsLocalMove = Flag; }  // the server hears of no target

  bool IsCanMove() const;
  bool IsMove() const { return m_Segment.has_value(); }
  bool IsWalking() const { return m_CurTargetPos.has_value(); }  // along a path
  const std::optional<Vec3>& GetCurTargetPos() const { return m_CurTargetPos; }
  double GetCurSpeed() const;
  // In ms: when the hero last had a move command.
  std::int64_t GetLastMoveTime() const { return m_LastMoveTime; }

 private:
  enum class Lead { Path, Joystick, Tail, Replay };  // Tail: the steps after the stick is let go

  // A straight piece of the way.
  struct Segment {
    Lead lead;
    Vec3 end;
    double direction, length, speed;
    double covered = 0;
    int steps = 0;
    int stuckSteps = 0, corrections = 0;
  };
  struct Unreachable {
    Vec2 target;
    std::int64_t since;  // ms
  };

  void FollowJoystick(double direction);
  void SelfMoveToPos(Lead lead, double direction, int steps);
  void StartToMove(Lead lead, const Vec3& end, double direction, double speed);
  void Stop();
  void OnUpdateMovePos();
  bool CountsForReport(bool isLast, const Vec3& correction);
  void TellEnd();
  void TellHalt();
  void SendHeading();

  void FindPath();
  void PathMoveToPos();
  void CheckWalk(const Vec3& before, double speed);
  void ReFindPath();
  void EndWalk(Closure<void()> WalkOrder::*callback);

  std::optional<Segment> m_Segment;
  double m_MoveTime = 0;  // seconds since it last stood
  std::int64_t m_LastMoveTime = 0;
  bool m_IsLocalMove = false;
  bool m_IsReplayed = false;  // another client keeps it off the walls
  bool m_IsUntold = false;    // the last step, to the server

  // The walk.
  std::optional<Vec3> m_CurTargetPos;
  WalkOrder m_Order;
  std::optional<Path> m_MoveToPath;
  std::size_t m_NodeIndex = 0;
  int m_ReFindCount = 0;
  std::vector<Unreachable> m_Unreachable;

  struct Heading {
    Vec3 end;
    double yaw, speed;
  };
  std::optional<Heading> m_Unsent;
};
