#pragma once

#include <memory>
#include <set>

#include "feature/cityService.h"
#include "screen/scene/base3DScene.h"
#include "screen/view/viewCall.h"

class clsCityHud;
class clsFuncSoonOpenView;
class clsPropagandaFrame;
class clsRechargeWaitView;
class clsResetNameFrame;
class clsSweepStageOpenFrame;

// The city in which the player walks between two fights. The object lives for the whole run; what
// one showing makes goes with it.
class clsMainScene : public clsBase3DScene {
  GAME_CLASS(clsMainScene, clsBase3DScene)

 public:
  clsMainScene();
  ~clsMainScene() override;

  void OnShow(const Args& params) override;
  void OnHide() override;
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override;
  void EnterBackgroud() override;
  void EnterForegroud() override;
  Ref<clsComp2D> ShowNameFrame() override;
  void ShowSweepOpenListFrame() override;

  Ref<clsCityHud> Hud() const;
  Ref<clsComp2D> ShowPropagandaFrame(Name IconName, int FlashId);
  void ShowFuncSoonOpenView(int FuncId);
  void ShowRechargeWaitView();
  void CloseRechargeWaitView(bool afterMoment);

 private:
  void OnReconnected();
  void TellDeferredAlert();

  // What one showing has made. A frame that opens by itself ends its turn in the queue by going.
  struct Showing {
    void End();
    std::unique_ptr<clsCityHud> hud;
    std::unique_ptr<clsPropagandaFrame> promotion;
    std::unique_ptr<clsResetNameFrame> naming;
    std::unique_ptr<clsSweepStageOpenFrame> sweeping;
    std::unique_ptr<clsRechargeWaitView> recharge;
    std::unique_ptr<clsFuncSoonOpenView> soon;
  };
  std::unique_ptr<Showing> m_Showing;
};

// What features ask of it, wherever the player is.
class City : public CityService {
 public:
  City();
  Ref<clsComp2D> ShowPropagandaFrame(Name IconName, int FlashId) override;
  void ShowFuncSoonOpenView(int FuncId) override;
  void ShowMenuPage(int Num) override;

  void NoteLoops();  // as the hero leaves
  // From which the hero has left for a fight, unless the story goes on in the city, that fight has
  // finished another quest, or something else goes on there now.
  void ReopenView();
  void ClearData() override { m_NeedShow = {}; }

 private:
  ViewCall m_NeedShow;
  std::set<int> m_LoopsToHandIn;  // as the hero left
};
