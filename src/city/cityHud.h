#pragma once

#include <memory>
#include <optional>

#include "screen/widget/compBaseUI.h"
#include "screen/widget/digits.h"

class clsChatMsgView;
class clsMainMenuFactory;
class clsMenuBtn;
class clsMerDetailFrame;
class clsRadarSmallView;
class clsStrengthTip;

// The screen of the main city: who the player is and what he owns, the ways to all features, and
// the state of the device. It lasts for one showing of the city.
class clsCityHud : public clsCompBaseUI {
  GAME_CLASS(clsCityHud, clsCompBaseUI)

 public:
  clsCityHud();
  ~clsCityHud() override;

  void OnCreate();
  void OnDestroy() override;
  clsMainMenuFactory& FunctionBar() { return *m_FactoryFrame; }
  void MarkOtherPage();  // the badge of the one that is away
  void ShowRadarView();  // once the town is there

  static int SignalBars(double ping);         // 1 to 3
  static int BatterySprites(double percent);  // 1 to 5

 private:
  void MountFunctionBar();
  void AddEntrances();
  void TimerIntegralPoint();
  void SortOpenInterfaceBtn();  // packs the visible ones of the upper row
  void ShowPlayer();
  void ShowAttributes();
  void ShowStrengthTip();
  void ShowBtnFrame(bool on);
  void ShowServer();
  void ShowLine();
  void ShowPing(double ping);
  void ShowBattery(const Value& percent);
  void ShowClock();
  void UpdateFuncOpenBtn();  // the manual's next feature
  void WatchDay();

  std::unique_ptr<clsMainMenuFactory> m_FactoryFrame;
  std::unique_ptr<clsChatMsgView> m_ChatMsgView;
  std::unique_ptr<clsMainNumberComp> m_Fighting, m_VipLevel;
  std::unique_ptr<clsRadarSmallView> m_RadarView;
  std::unique_ptr<clsCompBaseUI> m_Tasks;
  std::unique_ptr<clsMerDetailFrame> m_Attributes;
  std::unique_ptr<clsStrengthTip> m_StrengthTip;
  std::unique_ptr<clsMenuBtn> m_MenBtn;
  ClockDigits m_Clock;
  int m_OldDay = 0;
};
