#pragma once

#include <ctime>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "base/clsCoreObj.h"

// What the clock asks of the rooms above. Without them there is no city and nothing to notify.
class ClockCity : public Module {
 public:
  virtual bool IsAway() const { return false; }  // another scene than the main city is shown
  virtual bool IsFuncOpen(int /*id*/) const { return false; }
  virtual bool IsLoginActivityOpen(int /*id*/) const { return false; }
  virtual bool HasNotice(Name /*key*/) const { return false; }
  virtual void AddNotice(Name /*key*/, double /*endTime*/) {}  // of the secret area
  virtual void RemoveNotice(Name /*key*/) {}
};

// The game clock: the server's time, carried forward between its announcements, game days that
// begin at 05:00, and one-shot clock events that fire while the main city is shown.
class clsTimeMgr : public clsCoreObj, public Module {
  GAME_CLASS(clsTimeMgr, clsCoreObj)

 public:
  clsTimeMgr();

  // The fields of the server's time message.
  void UpdateTimeData(std::string_view type, int id, double time);

  double GetTime() const;                             // seconds since 1970, with fraction
  double GetSerTime() const { return m_ServerTime; }  // as last announced
  double GetOpenSerTime() const { return m_OpenServerTime; }

  // Whole days, the first one counting 1.
  int GetPassCreateTime() const;   // game days since the hero was created; 0 without a hero
  int GetPassOpenSerTime() const;  // calendar days since the server opened
  // Number of the day that contains `time` (none: now), for days that begin at `hour`.
  int GetRelaDayNo(std::optional<double> time = {}, int hour = 0) const;
  int GameDay(std::optional<double> time = {}) const;  // the same for game days

  // Between which hours of the day the time realm pays double, as always or in a time of plenty.
  static std::pair<int, int> SecretDoubleHours(bool isLonger);
  std::pair<int, int> SecretDoubleHours() const;  // today
  bool IsSecretDoubled() const;                   // now

  void SwitchMgr(bool on);  // the tick runs while the main city is shown
  void OnUpdate();

  // A clock falls due after `endSecond`, or at `endTimestamp`. One key may be pending several
  // times.
  void AddClock(Name key, std::optional<double> endSecond, std::optional<double> endTimestamp = {});
  void DelClock(Name key);
  bool IsHasEvent(Name key) const;

  static int ValidDate(int year, int month);  // days in that month
  // Whether now lies between two local times {year, month, day, hour, min, sec}, ends included.
  bool IsCheckWithin(const Value& startDate, const Value& endDate) const;

  void ClearData() override;

 private:
  struct Clock {
    Name key;
    bool isDelay;  // or due at a time of the server's
  };

  void MoveDelays(double back);
  std::tm LocalNow() const;
  void Fire(Name key, double now);
  void CheckSecretStage();

  const double m_TimeBase;  // 2004-01-01 00:00:00 local
  double m_ServerTime = 0;
  double m_ClientSyncTime = 0;  // ms of the host's clock at the last announcement
  double m_OpenServerTime = 0;
  std::optional<bool> m_SwitchValue;
  int m_TimerId = 0;
  std::optional<int> m_PreHour;
  std::map<double, std::vector<Clock>> m_Timestamps;  // by due time
};

clsTimeMgr& TimeMgr();
