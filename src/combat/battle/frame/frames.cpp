#include "combat/battle/frame/frames.h"

#include "combat/battle/stage/leave.h"

// LATER(frames): every frame. Each is a bare shade that does its one thing on a tap, or by itself.

namespace {

using stage::LeaveFrom;

StageFrame BareFrame(FrameCallback onTap) {
  auto frame = std::make_unique<clsStageFrame>();
  frame->OnCreate();
  frame->CreateShade()->On(UiEvent::OnLButtonUp, [act = std::move(onTap)] {
    if (act) act();
    return true;
  });
  return frame;
}

StageFrame BareTimedFrame(double seconds, const FrameCallback& onEnd) {
  StageFrame frame = BareFrame(onEnd);
  if (onEnd) frame->CreateTimer("End"_n, seconds, false, onEnd);
  return frame;
}

StageFrame BareLeavingFrame(LeaveFrom from) {
  return BareFrame([from] { stage::Leave(from); });
}

}  // namespace

StageFrame NewOptimumFrame(FrameCallback onEnd) { return BareTimedFrame(1, onEnd); }
StageFrame NewEvaluateFrame(Evaluation, const StageResult&) {
  return BareLeavingFrame(LeaveFrom::Stars);
}
StageFrame NewCampEvaluateFrame(bool, bool, const Table&) {
  return BareLeavingFrame(LeaveFrom::Result);
}
StageFrame NewPassFailFrame() { return BareLeavingFrame(LeaveFrom::Failure); }

StageFrame NewRebornFrame(FrameCallback onTimeOut) { return BareTimedFrame(15, onTimeOut); }
StageFrame NewSecretRebornFrame() { return BareLeavingFrame(LeaveFrom::Revive); }
StageFrame NewExitConfirmFrame(FrameCallback /*onClose*/, FrameCallback onConfirm) {
  return BareFrame(std::move(onConfirm));
}

StageFrame NewArenaBalanceFrame(bool) { return BareLeavingFrame(LeaveFrom::Result); }
StageFrame NewExploreFightBalanceFrame(bool) { return BareLeavingFrame(LeaveFrom::Result); }
StageFrame NewGuildSpyResultView(bool) { return BareLeavingFrame(LeaveFrom::Result); }

StageFrame NewExitFrame(FrameCallback onClose) { return BareFrame(std::move(onClose)); }
StageFrame NewFactionExitFrame(FrameCallback onClose) { return BareFrame(std::move(onClose)); }
StageFrame NewRoleIntroduceFrame(int, FrameCallback onClose) {
  return BareFrame(std::move(onClose));
}
