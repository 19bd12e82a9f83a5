#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "core/closure.h"
#include "screen/widget/comp2D.h"

class clsCompBaseUI;
class clsInfoBar;
class clsMarqueeBar;
class clsReportBar;

struct AlertOptions {
  Closure<void()> CallBack = {};       // of the first button
  bool NoBtn = false;                  // without the first button
  bool HideBg = false;                 // what lies below stays visible
  Closure<void()> CallBackFunc2 = {};  // of the second button, which shows only with it
  std::string BtnName1 = "确定";
  std::string BtnName2 = "取消";
  bool GoesFirst = false;  // before those that wait for their answer
};

// The short messages over a scene. It lies in the middle of the screen while the scene is shown and
// is global().ViewerShared_Prompt then; at other times there is none.
class clsComp2DPromptMgr : public clsComp2D {
  GAME_CLASS(clsComp2DPromptMgr, clsComp2D)

 public:
  clsComp2DPromptMgr();
  ~clsComp2DPromptMgr() override;

  void OnCreate();
  void OnDestroy() override;

  // A toast. The newest three stay for a while, above each other. "[t9]" begins a text style.
  // Without its plate, over a fight, a text that is told again takes its own place.
  void AddPrompt(const std::string& Msg, bool NotNeedBg = false);
  // One bar each: a new text replaces the one before. Without an icon the last one stays.
  void AddReportMsg(const std::string& Msg, double Time = 5);  // seconds
  void AddTeamReportMsg(const std::string& Msg, Name Icon = {});
  // The last three lines. Two who warn of the same, such as turrets that charge, share one.
  void AddCombatInfoBar(const std::string& Msg);
  void DelCombatInfoBars();
  // Texts scroll by in turn, each so many times.
  void AddMarqueeMsg(const std::string& Msg, int Times = 1);

  // A modal alert; others wait until it is answered. Gives its number.
  //   prompt->AddAlertMsg("...", {.CallBack = [] { ... }})
  int AddAlertMsg(const std::string& Msg, AlertOptions options = {});
  void DelAlertMsg();           // all of them; calls nothing
  void DelAlertMsg(int alert);  // also one that waits

 private:
  struct Marquee {
    std::string Msg;
    int Times;
  };
  struct Alert {
    int number;
    std::string text;
    AlertOptions options;
  };

  std::unique_ptr<clsReportBar> AddBar(const std::string& layout);
  void StackInfoBars();
  void RunBack();  // only the newest toasts stay
  void DelPrompt(const clsInfoBar& bar);
  void StartMarquee();
  void ShowAlertMsg();  // the first of them

  std::vector<std::unique_ptr<clsInfoBar>> m_InfoBars;       // oldest first
  std::vector<std::unique_ptr<clsReportBar>> m_CombatInfos;  // oldest first
  std::unique_ptr<clsReportBar> m_GoneCombatInfo;            // still fading
  std::unique_ptr<clsReportBar> m_ReportBar;
  std::unique_ptr<clsReportBar> m_TeamReportBar;  // from the first use on
  std::unique_ptr<clsMarqueeBar> m_MarqueeBar;    // from the first use on
  std::unique_ptr<clsCompBaseUI> m_AlertMsg;
  std::deque<Alert> m_AlertMsgData;
  int m_Alerts = 0;  // that there have been
  std::deque<Marquee> m_MarqueeMsgData;
  bool m_bRunningMarquee = false;
};
