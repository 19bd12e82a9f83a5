#pragma once

#include "core/closure.h"
#include "screen/scene/loadingSteps.h"

// Makes the current scene ready without a screen. The scene's own end of loading is not part of it.
class clsPreloadMgr : public Module {
 public:
  // `OnCallback` gets the progress in every frame, 100 in the last one. `FinishCallback`, if there
  // is one, then has to call FinishHandle itself.
  void StartLoading(Closure<void(double)> OnCallback, Closure<void()> FinishCallback,
                    const Args& Params);
  void OnUpdate();  // its next step, in each frame; the first one shows the scene
  // Tells those who wait for the end, a cut-scene among them.
  void FinishHandle();
  bool GetLoadingStatus() const { return m_IsLoading; }

  void ClearData() override;

 private:
  Closure<void(double)> m_OnCallback;
  Closure<void()> m_FinishCallback;
  LoadingSteps m_Steps;
  int m_TimerId = 0;
  bool m_IsLoading = false;
};

clsPreloadMgr& PreloadMgr();
