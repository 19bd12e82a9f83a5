#pragma once

#include <optional>
#include <string>

#include "base/module.h"

// Tells which stage is being played.
class RunningStage : public Module {
 public:
  virtual int GetStageId() const { return 0; }  // 0 = none
};

// Pictures of the stages, taken where the story asks for them and kept on the device: one for each
// of the first chapters.
class clsSnapshot : public Module {
 public:
  clsSnapshot();

  // Nothing happens while the last picture is still being taken, nor in a stage that has no place
  // for one.
  void StageSnapshot(int width = 420, int height = 280);
  std::optional<std::string> GetStageSnapshotFile(int index) const;  // its full path
  void CleanStageSnapshot();

 private:
  void ImageScreenshotCallback(int resultCode, const std::string& file);

  std::optional<int> m_CurIndex;  // of the picture that is being taken
};

clsSnapshot& snapshot();
