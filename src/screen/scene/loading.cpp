#include "screen/scene/loading.h"

#include "base/const.h"
#include "base/global.h"
#include "base/messages.h"
#include "screen/scene/sceneMgr.h"
#include "screen/scene/services.h"
#include "screen/widget/resMgr.h"

void clsLoadingCabinCloseComp::OnCreate(Closure<void()> CallBack) {
  clsComp2D::OnCreate();
  serverMessages().Hold();
  m_CallBack = std::move(CallBack);
  CreateShade();
}

void clsLoadingCabinCloseComp::OnDestroy() {
  serverMessages().Release();
  clsComp2D::OnDestroy();
}

void clsLoadingCabinCloseComp::PlayFlash() {
  constexpr int kDoorCloses = 40006;
  const auto [flash, clip] = resMgr().CreateGuiFlash(kDoorCloses, m_CallBack);
  flash->SetPosition(Const::SCREEN_W_2, Const::SCREEN_H_2);
  AddChild(flash);
  flash->Play(clip, false, 2);
}

Loading& loading() { return Client::Current().Get<Loading>(); }

void Loading::CloseCabinDoor(Closure<void()> next) {
  Destroy(m_CabinDoor);
  m_CabinDoor = std::make_unique<clsLoadingCabinCloseComp>();
  // The door goes first: if `next` shows no other scene after all, messages must flow again.
  const auto onClosed = [this, next = std::move(next)] {
    Destroy(m_CabinDoor);
    next();
  };
  m_CabinDoor->OnCreate(onClosed);
  sceneMgr().AddView(*m_CabinDoor, "MODE"_n);
  if (!Guarded([&] { m_CabinDoor->PlayFlash(); })) onClosed();
}

void Loading::ClearData() {
  Destroy(m_CabinDoor);
  global().CLOSE_LOADING_TYPE = false;
}

void Loading::OnScreenGone() {
  m_IsLoading = false;
  guide().LookAgain();
}

void Loading::OnScreenUp() {
  m_IsLoading = true;
  Destroy(m_CabinDoor);  // still closing over a scene that was left in another way
}
