#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>

#include "base/module.h"
#include "core/value.h"
#include "feature/home/energyTower.h"
#include "feature/home/homeRows.h"

class clsCompBaseUI;

// The buildings of the hero's home town, as the server has told them, and their page. Badges hear
// "HOME_TOWN_BUILD", "HOME_BULID_UPDATE", "HOME_PYLON_UPDATE" and "HOME_EXPLORE_UPDATE" on
// EventMgr().
class clsHomeTownDataMgr : public Module {
 public:
  clsHomeTownDataMgr();
  int LevelOf(int building) const;  // 0 while it is closed
  int TalentOf(int building) const;
  double GetHomeTownTime() const;
  void ClearData() override {
    told = {};
    m_Tower.ClearData();
  }

 private:
  void Update(const std::vector<int>& OpenList, const Value& HunterInfo,
              const Value& MetallurgyInfo, const Value& EnergyInfo, const Value& ExploreInfo);
  void UpdateBuildUp(int Building, int Level, double NowTime);
  void ReceiveAlchemyMoney(double Money, bool isDouble);
  void UpdateAlchemyCTInfo(double Money);
  std::optional<AlchemyRow> Factory() const;  // as it is; none while it is closed
  bool IsCheckAlchemyFull() const;

  void ShowBuildings(clsCompBaseUI& view);
  int MapToExplore() const;
  bool CanResetExploration() const;
  std::string StateOf(const BuildingRow& building) const;
  double BusyUntil(const BuildingRow& building) const;  // server time
  // That the hero may build now, or none.
  const BuildingLevelRow* NextLevel(const BuildingRow& building) const;
  bool CanBuild(const BuildingRow& building) const;
  bool IsCheckUpBulidOver() const;
  void FillCard(clsCompBaseUI& view, clsCompBaseUI& card, const BuildingRow& building);

  struct Building {
    int Level = 0;
    double UpTime = 0;  // when it has reached that
    int Talent = 0;     // the last one that is open
  };
  struct Told {
    std::set<int> open;
    std::map<int, Building> buildings;
    double Money = 0;  // in the alchemy factory
  } told;
  EnergyTower m_Tower;
};

clsHomeTownDataMgr& HomeTownDataMgr();
