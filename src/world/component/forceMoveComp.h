#pragma once

#include <optional>
#include <vector>

#include "core/vec.h"
#include "world/component/baseComp.h"

// Speed i, in units a frame, is held for frames i.
struct ForceMove {
  std::vector<double> SpeedList;
  std::vector<int> FrameList;
  bool IsReverse = false;
  bool IsAllowControl = false;  // the joystick steers
  double LimitRotation = 0;     // radians a frame
};

// Pushes a fighter along its facing during a skill. It ends with the state Skill.
class clsForceMoveComp : public Comp<CompType::ForceMoveComp> {
 public:
  using Comp::Comp;

  void OnUpdate() override;

  void StartForceMove(ForceMove move);                         // online the server is told its end
  void StartForceMoveXY(ForceMove move, const Vec3& MovePos);  // it is told this end instead
  void ServerStartForceMove(ForceMove move, double FinalX, double FinalZ);
  void EndForceMove();
  void TellLeap(const Vec3& from) const;  // it has been put somewhere: online, a move of one frame

  bool IsForceMove() const { return m_IsForceMove; }  // one that this client drives
  struct Rest {
    double distance = 0;
    int frames = 0;
  };
  Rest GetRest() const;  // still to go

 private:
  struct ServerMove {
    Vec3 start, end;
    double covered = 0;
  };

  void Begin(ForceMove move);
  bool FindEntry();  // the next that has frames left; false after the last
  void Announce(const ForceMove& move, const Vec3& end) const;
  double GetDirection() const;
  void StepAhead(double speed);
  bool StepToEnd(double speed);  // whether it is there

  ForceMove m_Move;
  std::size_t m_NowIndex = 0;
  int m_NowMoveFrame = 0;
  bool m_IsForceMove = false;
  std::optional<ServerMove> m_ServerMove;
};
