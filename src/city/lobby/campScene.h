#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "screen/scene/base3DScene.h"
#include "screen/widget/digits.h"

class clsChatMsgView;
class clsSceneObj;

// The lobby in which the two factions meet during their battle. Nobody fights here: who taps an
// enemy or a monster is taken to a fight of its own, and comes back.
class clsCampScene : public clsBase3DScene {
  GAME_CLASS(clsCampScene, clsBase3DScene)

 public:
  clsCampScene();
  ~clsCampScene() override;

  void OnShow(const Args& params) override;
  void OnUpdate() override;
  void OnHide() override;
  std::optional<std::vector<PreLoadResEntry>> GetPreLoadRes() override;

 private:
  enum Frame { kExit, kCompanion, kScore, kRules, kStart, kEnd, kFrames };

  void InitUi();
  void UpdateBattleStatus(bool isFirst);
  void UpdateTime();
  void IsCheckMerNeedChange();
  void IsCheckNeedShowDeadTime();
  void ShowMessage();

  void UpdateObjFightStatus();
  void TalkToObj(ObjUid uid);
  void ClickObjByUid(ObjUid uid);

  clsCompBaseUI& Open(Frame frame, const std::string& layout, bool bBlock = true);
  void Open(Frame frame, const std::string& title, const std::string& text,
            const std::string& doText = {}, Closure<void()> act = {});
  void ShowChangeMerFrame();
  void ShowScoreFrame();
  void ShowFactionStarFrame();
  void ShowBattleEndFrame();

  int m_Status = 0;                 // of the battle, as last seen
  std::optional<double> m_EndTime;  // server second to which the clock counts down
  std::unique_ptr<clsChatMsgView> m_ChatMsgView;
  std::unique_ptr<clsMainNumberComp> m_TimeNumComp, m_ReliveCountDownComp;
  ClockDigits m_Clock;
  std::array<std::unique_ptr<clsCompBaseUI>, kFrames> m_Frames;
};
