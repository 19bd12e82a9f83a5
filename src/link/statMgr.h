#pragma once

#include <map>

#include "screen/scene/services.h"

// Samples of the frame rate, taken only where the environment asks for them.
struct FpsSamples {
  bool Take();  // false if none is wanted now
  double Average() const { return count ? static_cast<double>(sum) / count : 0; }

  int sum = 0;
  int count = 0;
  int sceneId = 0;  // of the last one
};

// Tells the server the frame rate that each picture quality reaches, and the tutorial's steps.
class clsStatMgr : public StatService {
 public:
  enum Kind { kFps = 1, kGuideStep = 2 };

  clsStatMgr();

  void ClearFpsInfo() override { m_Samples = {}; }
  void CountFpsInfo() override;
  void CheckSendFpsInfo(double AvgFps);  // reports the first of a quality, and each lower one
  void SendGuideStep(bool Finish, int GuideId, int StepId, const std::string& UiViews,
                     const std::string& PopViews) override;

 private:
  FpsSamples m_Samples;
  std::map<int, double> m_FpsData;  // quality -> the lowest average reported
};

int HeroLevelForStat();  // 1 without a hero
