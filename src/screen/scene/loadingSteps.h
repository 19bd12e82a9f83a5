#pragma once

#include <vector>

#include "screen/scene/coreScene.h"

// Makes the current scene ready, one piece of work a frame: shows it, warms what it lists, then
// hands over the server messages that came meanwhile, the oldest first. From Start to End all
// server messages are held back.
class LoadingSteps {
 public:
  // Where the loading screens differ.
  struct Options {
    bool materials = false;  // builds the common material programs, too
    bool shapes = true;      // warms the entries of this type
    bool effects = false;
    int monsters = 1;            // models of a monster; a boss has one
    bool replaysFrom80 = false;  // also when the scene lists nothing to warm
  };

  void Start(const Args& params, const Options& options);  // the switch arguments
  void End();                                              // harmless when it has ended
  bool Step();                                             // true once nothing is left to do

  // 40 once the scene is shown, 80 once all is warm, 100 at the end.
  double Progress() const;
  // The same for a bar that grows by whole steps while messages are handed over.
  double RoundedProgress() const;
  bool IsWarming() const { return m_Phase == Phase::Preload; }

  const Value& SceneId() const { return Args(m_Params)[0]; }

 private:
  enum class Phase { Show, Preload, Replay, Done };

  void Enter(Phase phase, double progress, double share, std::size_t count);
  void ShowScene();
  void StartReplay(double progress);
  void WarmEntry(const PreLoadResEntry& entry) const;

  Options m_Options;
  std::vector<Value> m_Params;
  std::vector<PreLoadResEntry> m_ResList;
  bool m_IsHolding = false;

  Phase m_Phase = Phase::Show;
  double m_ProgressNum = 0;  // at the start of the phase
  double m_Share = 0;        // what the phase adds to it
  std::size_t m_Count = 0;   // steps of the phase
  std::size_t m_AddNum = 0;  // of them done
};

// Leaves so many new models of a shape in the pool.
void LoadingModel(const Value& ModelId, int Num = 1);
void PreBuildMaterial();
