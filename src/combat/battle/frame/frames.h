#pragma once

#include <memory>
#include <vector>

#include "core/closure.h"
#include "screen/scene/sceneObj.h"
#include "screen/widget/compBaseUI.h"

using FrameCallback = Closure<void()>;

// Base of the frames that end a stage or interrupt it. StageFrames puts one on the screen and calls
// ShowFrame. Those that end a stage leave it by themselves, see stage/leave.h.
class clsStageFrame : public clsCompBaseUI {
  GAME_CLASS(clsStageFrame, clsCompBaseUI)

 public:
  virtual void ShowFrame() {}
  virtual void InitRebornInfo() {}  // the count of revivals has changed

  // From a layout below setting/panel/combat/, over a shade that takes the taps beside its buttons.
  void Build(const std::string& layout, FrameCallback onTap = {});
  void Pulse(Name widget, double seconds);  // it fades out and in, each for so long, without end
};

using StageFrame = std::unique_ptr<clsStageFrame>;

template <class Frame, class... Given>
std::unique_ptr<Frame> NewFrame(Given&&... given) {
  auto frame = std::make_unique<Frame>();
  frame->OnCreate(std::forward<Given>(given)...);
  return frame;
}

struct StageResult {
  int StarNum = 0;
  std::vector<int> conditionList;  // which of the stars 1 to 3
  double Time = 0;                 // seconds
  ObjUid MvpUid = 0;
};

// One of a row of widgets: ("StarLab", 2) is "StarLab2".
Name Numbered(std::string_view stem, int number);
