#pragma once

#include "base/module.h"
#include "core/closure.h"

// When features have something to tell the player, in seconds from now; 0 or less for never. Each
// sets its own.
class NotifyTimes : public Module {
 public:
  Closure<double()> GetNestRemindTime = [] { return -1.0; };
  Closure<double()> GetHomeTownTime = [] { return -1.0; };
};

// What the phone tells the player while the game is in the background, from the table PUSH_CFG.
class clsNotification : public Module {
 public:
  void RemoveAllNotifications();
  void CreateAllNotifications();
  void CreateAllNotifications_GM();  // every entry, at once

  // Only notifications between 08:00 and 22:00 are made.
  void SetupNotifyTimeLimitFlag(bool on) { m_TimeLimit = on; }
  void OpenNotifyDebug() { m_Debug = true; }
  bool IsNotifyDebug() const { return m_Debug; }

 private:
  bool CheckTriggerTime(double delay) const;
  void CreateNotificationsWithFixedTime();
  void CreatePowerNotification();
  void Create(const char* name, double delay);

  bool m_TimeLimit = false;
  bool m_Debug = false;
};

clsNotification& notification();
