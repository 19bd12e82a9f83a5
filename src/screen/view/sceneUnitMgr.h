#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/module.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "host/gui/sprites.h"

class clsBaseSceneObj;
class clsCombatBuffUnit;
class clsFightChangeUnit;
class clsNoticeItem;
class clsPlayerHeadUnit;
class clsSwitchSceneUnit;
class clsTeamLvUpPanel;

// A notice icon of the main city. `IconRes` is an image of the resource table.
struct Notice {
  Name IconRes;
  std::string name;               // below the icon
  double EndTime = 0;             // seconds since 1970; 0 = never
  int Count = 0;                  // shown on the icon; 0 = none
  Closure<void()> Callback = {};  // of a tap
};

// What the hero's team gained since the player last saw it.
struct TeamLvUp {
  struct Change {
    int from = 0;
    int to = 0;
  };
  Change Level, Strength, MaxLv;       // team level, stamina, highest level of companions
  std::vector<std::string> OpenFuncs;  // names of the features that the levels unlocked
  std::vector<std::string> SoonFuncs;  // and of those that the next one will
};

// Small widgets over the current scene that come and go with what happens to the player. Callers
// only tell the news; whether and where it shows is decided here.
class clsSceneUnitMgr : public Module {
 public:
  clsSceneUnitMgr();
  ~clsSceneUnitMgr() override;

  // Changes of combat power, in the main city. Of the hero only while a screen is open that is
  // about it, else only of companions.
  void ChangeFightSwitch(bool on);  // off at the start
  void DelaySwitch(bool on);        // while on, changes are held back, to be shown as one
  void ShowFightChange(double PreValue, double NewValue, bool IsMercenry = false);
  void ClearFightUnit();

  // Levels that follow each other before the player sees them become one pop-up.
  void ShowLevelUp(int PreLevel, int NewLevel);
  void CloseLevelUpOn(const Node& scene);  // which goes

  void ShowAutoMoveUnit(bool on);
  bool IsInAutoMove() const;

  void ShowPlayerHeadUnit(const Ref<clsBaseSceneObj>& Player);  // none = away with it
  // The hero's way leads to another city, perhaps to somebody there. No city = away with it.
  // Who or which stage is sought there, if anything.
  void ShowSwitchSceneUnit(const Value& SceneId = {}, const Value& NpcId = {},
                           const Value& StageId = {});

  // The hero's buffs. Without a count the buff has ended.
  void ShowBuffUnit(int BuffId, std::optional<int> Count = {}, double LeftTime = 0);
  void HideBuffUnit();

  // Notices stay until their end or their removal; their icons only show in the main city.
  void AddNoticeUnit(Name Key, Notice notice);
  void RemoveNoticeUnit(Name Key);
  void UpdateNoticeUnit();  // the main city shows
  Ref<clsNoticeItem> GetNoticeUnitByKey(Name Key) const;

  void ClearAllUnits();  // a scene goes
  void ClearData() override;

 private:
  void ShowNoticeUnit(Name Key);
  void SortNoticeUnits();
  void ClearNoticeUnits();
  void ShowLvUpPanel();

  bool m_FightFlag = false;
  bool m_DelayFlag = false;
  std::optional<double> m_PreValue, m_NewValue;  // held back
  std::unique_ptr<clsFightChangeUnit> m_FightUnit;

  std::optional<TeamLvUp> m_LvUp;  // not shown yet
  std::unique_ptr<clsTeamLvUpPanel> m_LvUpPanel;

  Ref<Flash> m_MoveUnit;
  std::unique_ptr<clsPlayerHeadUnit> m_PlayerHeadUnit;
  std::unique_ptr<clsSwitchSceneUnit> m_SwitchSceneUnit;
  std::unique_ptr<clsCombatBuffUnit> m_BuffUnit;

  NameMap<Notice> m_NoticeObjList;
  NameMap<std::unique_ptr<clsNoticeItem>> m_NoticeItemList;
};

clsSceneUnitMgr& SceneUnitMgr();
