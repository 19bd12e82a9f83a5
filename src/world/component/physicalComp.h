#pragma once

#include <optional>

#include "world/component/baseComp.h"
#include "world/object/motion.h"

// Moves its owner by its speed, under gravity, drag and the friction of the ground, until it rests.
class clsPhysicalComp : public Comp<CompType::PhysicalComp> {
 public:
  using Comp::Comp;

  void OnUpdate() override;

  bool IsArrivingTop() const { return m_TopFrames > 0; }
  bool GetIgnoreGravity() const { return m_IgnoreGravity; }
  void SetIgnoreGravity(bool on) { m_IgnoreGravity = on; }

  void StartHover();
  void CancelHover() { m_HoverStart.reset(); }
  void SetHoverDuration(int frames) { m_HoverDuration = frames; }
  bool IsHover() const;

 private:
  void OnPhysicalUpdate(Velocity& speed);
  void Fall(Velocity& speed);

  int m_TopFrames = 0;
  bool m_IgnoreGravity = false;
  std::optional<int> m_HoverStart;  // frame of the scene
  int m_HoverDuration = 10;
};
