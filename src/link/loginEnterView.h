#pragma once

#include <memory>

#include "screen/widget/compBaseUI.h"

class clsComp2DPromptMgr;

// The way into the game, and the first view after the launcher: account, password, server, enter.
class clsLoginEnterView : public clsCompBaseUI {
  GAME_CLASS(clsLoginEnterView, clsCompBaseUI)

 public:
  clsLoginEnterView();
  ~clsLoginEnterView() override;

  void OnCreate(const Args& params) override;
  void OnDestroy() override;

  void ShowServerlistView();

 private:
  void BindEdit(Name name, std::string& text);
  void ShowServer();  // the chosen one, in place of the list
  void EnterGame();
  void AskOperator();
  void ShowBulletin();
  void ShakingBg(double x, double y);

  std::unique_ptr<clsComp2DPromptMgr> m_Prompt;  // there is no scene to have one
};

// Ends every view and scene, shows the login view and forgets the player.
void ReturnToLogin();
