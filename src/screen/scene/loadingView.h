#pragma once

#include "screen/scene/loadingSteps.h"
#include "screen/widget/compBaseUI.h"

// Base of the loading screens. One covers the scene, keeps touches away from it and makes it ready,
// one step a frame.
class clsLoadingScreen : public clsLoading {
  GAME_CLASS(clsLoadingScreen, clsLoading)

 public:
  explicit clsLoadingScreen(const LoadingSteps::Options& options) : m_Options(options) {}

  void OnCreate(const Args& params) override;  // the switch arguments
  void OnDestroy() override;
  void RecoverLoading() override { m_BaseUI.SetVisible(true); }

 protected:
  virtual void Init() = 0;          // builds m_BaseUI
  virtual void ShowProgress() = 0;  // after each step
  virtual void OverLoading() = 0;   // in every frame from the last step on

  clsCompBaseUI m_BaseUI;
  LoadingSteps m_Steps;

 private:
  void OnUpdate();

  const LoadingSteps::Options m_Options;
  bool m_IsBuilt = false;  // if that fails, the scene loads without pictures
};

// The loading screen of most scenes: a picture with a tip and a progress bar, or the cabin door
// that opens.
class clsLoadingView : public clsLoadingScreen {
  GAME_CLASS(clsLoadingView, clsLoadingScreen)

 public:
  clsLoadingView() : clsLoadingScreen({.materials = true}) {}

  void OnDestroy() override;

 protected:
  void Init() override;
  void ShowProgress() override;
  void OverLoading() override;

 private:
  void OpenCabinDoor();
  void HandOver();

  bool m_PlayOver = true;  // no door has yet to open
};
