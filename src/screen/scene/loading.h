#pragma once

#include <memory>

#include "core/closure.h"
#include "screen/widget/comp2D.h"

// A cabin door that closes over the screen. Server messages are held back as long as it is there.
class clsLoadingCabinCloseComp : public clsComp2D {
  GAME_CLASS(clsLoadingCabinCloseComp, clsComp2D)

 public:
  void OnCreate(Closure<void()> CallBack);
  void OnDestroy() override;
  void PlayFlash();  // CallBack runs when it has closed

 private:
  Closure<void()> m_CallBack;
};

// The client's one cabin door, and whether a loading screen is up.
class Loading : public Module {
 public:
  bool IsLoading() const { return m_IsLoading; }

  // Closes the door over the current scene and then lets `next` show another one. The door opens on
  // that if CLOSE_LOADING_TYPE is set.
  void CloseCabinDoor(Closure<void()> next);

  // By the loading screens.
  void OnScreenUp();
  void OnScreenGone();

  void ClearData() override;

 private:
  bool m_IsLoading = false;
  std::unique_ptr<clsLoadingCabinCloseComp> m_CabinDoor;
};

Loading& loading();
