#pragma once

#include <memory>
#include <vector>

#include "core/closure.h"
#include "core/pool.h"
#include "screen/view/attrChangeMgr.h"
#include "screen/view/sceneUnitMgr.h"
#include "screen/widget/comp2DImageText.h"
#include "screen/widget/compBaseUI.h"

// The small widgets that come and go over a scene. They show what they are given and know nothing
// else.

// The hero's or a companion's combat power has changed.
class clsFightChangeUnit : public clsCompBaseUI {
  GAME_CLASS(clsFightChangeUnit, clsCompBaseUI)

 public:
  void OnCreate();
  void OnDestroy() override;
  void AppearHandle(Closure<void()> OnEnd);  // comes, stays a moment and goes
  void ChangeFight(double PreValue, double NewValue, bool IsMercenary);

 private:
  clsComp2DChangeNumber m_Fight;
};

// The team has a new level. The pop-up stays until the player taps.
class clsTeamLvUpPanel : public clsCompBaseUI {
  GAME_CLASS(clsTeamLvUpPanel, clsCompBaseUI)

 public:
  void OnCreate(Closure<void()> OnClose);
  void UpdateView(const TeamLvUp& LvUp);

 private:
  void MakeRoom();
};

// A list of attributes that have changed. It goes by itself.
class clsPlayerAttrUnit : public clsCompBaseUI {
  GAME_CLASS(clsPlayerAttrUnit, clsCompBaseUI)

 public:
  void OnCreate(Closure<void()> OnClose);
  void UpdateView(const std::vector<AttrChange>& Changes);
};

// The player whom somebody tapped in the city.
class clsPlayerHeadUnit : public clsCompBaseUI {
  GAME_CLASS(clsPlayerHeadUnit, clsCompBaseUI)

 public:
  void OnCreate() { clsCompBaseUI::OnCreate("unit/playerHead", false, true); }
  void UpdateView(const clsBaseSceneObj& Player);
};

// The hero's way leads through another city: a tap goes there at once.
class clsSwitchSceneUnit : public clsCompBaseUI {
  GAME_CLASS(clsSwitchSceneUnit, clsCompBaseUI)

 public:
  void OnCreate() { clsCompBaseUI::OnCreate("unit/switchScene", false, true); }
  void UpdateView(const Value& SceneId, const Value& NpcId, const Value& StageId);
};

// The hero's buffs with their counts and the time that they have left, the most important first.
// What one does shows for a moment as it comes or grows.
class clsCombatBuffUnit : public clsComp2D {
  GAME_CLASS(clsCombatBuffUnit, clsComp2D)

 public:
  void OnCreate();
  void OnDestroy() override;
  void AddBuff(int BuffId, int Count, double LeftTime);  // or changes it
  void DelBuff(int BuffId);
  bool IsCheckShow() const { return !m_Buffs.empty(); }

 private:
  struct Buff {
    std::unique_ptr<clsCompBaseUI> icon;
    int count = 0, priority = 0;
    double end = 0;  // battle clock
  };

  void Layout();
  void ShowTip(const Buff& buff, const Value& row);
  void UpdateTimes();

  PoolMap<int, Buff> m_Buffs;
};

// A notice icon of the main city.
class clsNoticeItem : public clsCompBaseUI {
  GAME_CLASS(clsNoticeItem, clsCompBaseUI)

 public:
  void OnCreate();
  void UpdateView(const Notice& notice);
};
