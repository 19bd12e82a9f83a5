#pragma once

#include <cstdint>
#include <optional>

#include "core/vec.h"
#include "world/component/baseComp.h"
#include "world/component/walkOrder.h"

// Moves its owner over the ground, one step a frame: along a searched path, where the joystick
// points, or as another client has moved it. Speeds are units a frame.
class clsMoveComp : public Comp<CompType::MoveComp> {
 public:
  explicit clsMoveComp(clsSceneObj& owner);
  ~clsMoveComp() override;

  void OnUpdate() override;
  void OnDestroy() override;

  void MoveToPos(const Vec3& target, WalkOrder order);
  void FinishMoveTo();
  void CancelMoveTo();
  void ThirdMoveToPos(double FinalX, double FinalZ, double CurSpeed = 0);
  void SetLocalMove(bool Flag) { m_IsLocalMove = Flag; }  // the server hears of no target

  bool IsCanMove() const;
  bool IsMove() const { return m_IsMove; }
  bool IsWalking() const { return m_CurTargetPos.has_value(); }  // along a path
  const std::optional<Vec3>& GetCurTargetPos() const { return m_CurTargetPos; }
  double GetCurSpeed() const;
  // In ms: when the hero last had a move command.
  std::int64_t GetLastMoveTime() const { return m_LastMoveTime; }

 private:
  std::optional<Vec3> m_CurTargetPos;
  bool m_IsMove = false;
  bool m_IsLocalMove = false;
  std::int64_t m_LastMoveTime = 0;
};
