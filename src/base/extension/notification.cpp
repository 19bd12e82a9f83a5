/*
 * Has the phone create or remove the notifications listed in PUSH_CFG. CreateAllNotifications
 * combines three sources: entries with a time of day, the moment when stamina is full, and the
 * delays that features supply through NotifyTimes. Delays are seconds from now and must pass
 * CheckTriggerTime before the phone is asked; the GM variant goes round that check and sends a
 * delay of 0.
 */
#include "base/extension/notification.h"

#include "base/client.h"
#include "base/setting.h"
#include "base/userHub.h"

clsNotification& notification() { return Client::Current().Get<clsNotification>(); }

void clsNotification::RemoveAllNotifications() {
  for (const auto& [name, entry] : ALLSETTING("PUSH_CFG")) {
    host().phone.Ask("removeNotification", {entry["Id"]});
  }
}

void clsNotification::CreateAllNotifications() {
  const NotifyTimes& times = Client::Current().Get<NotifyTimes>();
  CreateNotificationsWithFixedTime();
  CreatePowerNotification();
  Create("符文圣地", times.GetNestRemindTime());
  Create("家园", times.GetHomeTownTime());
}

void clsNotification::CreateAllNotifications_GM() {
  for (const auto& [name, entry] : ALLSETTING("PUSH_CFG")) {
    host().phone.Ask("createNotification", {entry["Id"], 0, entry["Title"], entry["Content"],
                                            static_cast<bool>(entry["IsRepeat"])});
  }
}

void clsNotification::CreateNotificationsWithFixedTime() {
  constexpr int kDay = 24 * 60;
  const std::tm now = host().time.Local(host().time.Wall());
  for (const auto& [name, entry] : ALLSETTING("PUSH_CFG")) {
    const int hour = entry["Hour"].Int();
    if (hour <= 0 || !entry["Minute"]) continue;
    const int ahead = hour * 60 + entry["Minute"].Int() - now.tm_hour * 60 - now.tm_min;
    // Adding a day before the remainder moves a time that has passed to tomorrow. At 21:30 an
    // entry for 08:15 is 495 - 1290 = -795 minutes ahead, which becomes 645 minutes or 38700
    // seconds. An entry for the current minute gives 0 and is left out by the check below.
    const int delay = (ahead + kDay) % kDay * 60;
    if (!CheckTriggerTime(delay)) continue;
    host().phone.Ask("createNotification", {entry["Id"], delay, name, entry["Content"],
                                            static_cast<bool>(entry["IsRepeat"])});
  }
}

// For the moment at which all stamina has come back.
void clsNotification::CreatePowerNotification() {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  if (!hero.Alive()) return;
  const Value& rules = CONST()["STRENGTH_CONST"];
  const double missing =
      rules["MAX_REGAIN_STRENGTH"].Number() - hero->GetByName("Strength").Number(-1);
  // With a maximum of 100, 40 in hand and 5 minutes a point, this is 60 * 5 * 60 = 18000 seconds.
  // Full stamina gives 0 or less, which Create drops.
  Create("体力", missing * rules["REGAIN_STRENGTH_MINUTE"].Number() * 60);
}

void clsNotification::Create(const char* name, double delay) {
  const Value entry = ALLSETTING("PUSH_CFG")[name];
  if (!entry || !CheckTriggerTime(delay)) return;
  host().phone.Ask("createNotification",
                   {entry["Id"], delay, entry["Title"], entry["Content"], false});
}

bool clsNotification::CheckTriggerTime(double delay) const {
  if (delay <= 0) return false;
  if (!m_TimeLimit) return true;
  // What counts is the local hour at which the notification will show, not the hour now: 21:59
  // passes, 22:00 does not.
  const int hour = host().time.Local(host().time.Wall() + static_cast<std::int64_t>(delay)).tm_hour;
  return hour >= 8 && hour < 22;
}
