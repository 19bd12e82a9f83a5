/*
 * Keeps the server's time running between announcements and derives days, hours and due clocks
 * from it. An announcement stores the server's time beside the host's millisecond clock, and
 * GetTime adds what has passed since. AddClock files clocks under their due time; the tick that
 * SwitchMgr starts takes out those that have come due and hands them to Fire, which raises events,
 * sends messages and may file a clock again.
 */
#include "base/timeMgr.h"

#include <algorithm>
#include <cmath>

#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"

namespace {

constexpr double kDay = 86400;

// Takes the year and month as people write them; std::tm counts years from 1900 and months from 0.
std::tm Date(int year, int month, int day, int hour = 0, int minute = 0, int second = 0) {
  std::tm date{};
  date.tm_year = year - 1900;
  date.tm_mon = month - 1;
  date.tm_mday = day;
  date.tm_hour = hour;
  date.tm_min = minute;
  date.tm_sec = second;
  return date;
}

double Seconds(const std::tm& local) { return static_cast<double>(host().time.FromLocal(local)); }

// What a clock does when it fires, besides its event: a message to send or an event to raise.
struct ClockAction {
  const char* key;
  const char* message;
  const char* event;
};
// A null message or event means there is none. Fire compares the key with every row, so a key
// could stand in several rows.
constexpr ClockAction kActions[] = {
    {"AlchemyData", "s_get_metallurgy_info", nullptr},
    {"HunterData", "s_mercenary_mission_open", nullptr},
    {"Skill_Spt", "s_skill_spt", nullptr},
    {"Global_Func_Count", "s_get_global_func_count", nullptr},
    {"SEVEN_ACT_BUY_LIMIT", "s_seven_act_get_all_limit_buy_count", nullptr},
    {"UPDATE_PYLON_MAKE", nullptr, "HOME_PYLON_UPDATE"},
    {"UPDATE_HOME_ALCHEMY_BUILD", nullptr, "HOME_TOWN_BUILD"},
    {"UPDATE_HOME_HUNTER_BUILD", nullptr, "HOME_TOWN_BUILD"},
    {"UPDATE_HOME_PYLON_BUILD", nullptr, "HOME_TOWN_BUILD"},
    {"UPDATE_HOME_EXPLORE_BUILD", nullptr, "HOME_TOWN_BUILD"},
};

}  // namespace

clsTimeMgr& TimeMgr() { return Client::Current().Get<clsTimeMgr>(); }

clsTimeMgr::clsTimeMgr() : m_TimeBase(Seconds(Date(2004, 1, 1))) {}

void clsTimeMgr::UpdateTimeData(std::string_view type, int id, double time) {
  if (type != "System") return;
  if (id == 0) {
    // The step back has to be measured before the two fields below change, because GetTime is
    // computed from them.
    if (const double back = GetTime() - time; back > 0) MoveDelays(back);
    m_ServerTime = time;
    m_ClientSyncTime = static_cast<double>(host().time.NowMs());
  } else if (id == -2) {
    m_OpenServerTime = time;
  }
}

// The server's clock may be set back: who waits for a minute does not wait for longer.
void clsTimeMgr::MoveDelays(double back) {
  // The map is emptied first and filled again, since the keys of a map cannot change in place and
  // moved clocks must not be met twice. With the time going from 1000 to 990, a delay due at 1060
  // moves to 1050 and still has 60 seconds to wait. Clocks set for a fixed server time keep it.
  for (const auto& [due, clocks] : std::exchange(m_Timestamps, {})) {
    for (const Clock& clock : clocks) {
      m_Timestamps[clock.isDelay ? due - back : due].push_back(clock);
    }
  }
}

double clsTimeMgr::GetTime() const {
  return m_ServerTime + (static_cast<double>(host().time.NowMs()) - m_ClientSyncTime) / 1000;
}

std::tm clsTimeMgr::LocalNow() const {
  return host().time.Local(static_cast<std::int64_t>(std::floor(GetTime())));
}

// Counts from the base date moved to the given hour. For hour 5, 04:00 on 2 January 2004 is 23
// hours after the start and gives day 1; 05:00 is 24 hours after it and gives day 2.
int clsTimeMgr::GetRelaDayNo(std::optional<double> time, int hour) const {
  const double distance = std::fabs(time.value_or(GetTime()) - (m_TimeBase + hour * 3600));
  return Value(std::floor(distance / kDay)).Int() + 1;
}

int clsTimeMgr::GameDay(std::optional<double> time) const {
  return GetRelaDayNo(time, Const::DAILY_HOUR);
}

int clsTimeMgr::GetPassCreateTime() const {
  const Ref<clsCoreObj> hero = UserHub().GetHeroUserData();
  if (!hero) return 0;
  const double created = hero->GetByName("CreateTime"_n).Number();
  // Both sides are numbers of game days, so a hero created earlier in the same game day gives 1,
  // and one created an hour before the day changed gives 2 an hour after it.
  return GameDay() - GameDay(created) + 1;
}

int clsTimeMgr::GetPassOpenSerTime() const {
  // Noon stands for the whole date, so the hour of opening has no weight: opened at 23:00, the
  // server is in day 2 at 01:00 that night.
  const auto noon = [](std::tm date) {
    return Seconds(Date(date.tm_year + 1900, date.tm_mon + 1, date.tm_mday, 12));
  };
  const std::tm opened = host().time.Local(static_cast<std::int64_t>(m_OpenServerTime));
  // Rounded, since a day on which the clocks change is an hour shorter or longer.
  return static_cast<int>(std::round((noon(LocalNow()) - noon(opened)) / kDay)) + 1;
}

void clsTimeMgr::SwitchMgr(bool on) {
  // The value is unset at first and after ClearData, which equals neither true nor false, so the
  // next call gets through whatever it asks for.
  if (m_SwitchValue == on) return;
  m_SwitchValue = on;
  callout().Remove(m_TimerId);
  m_TimerId = on ? callout().Call(1, true, [this] { OnUpdate(); }) : 0;
}

// The delay wins if both times are given. The same key is filed once for one due time, but may
// stand under several. Whether it was a delay is kept for MoveDelays.
void clsTimeMgr::AddClock(Name key, std::optional<double> endSecond,
                          std::optional<double> endTimestamp) {
  if (key.Empty() || (!endSecond && !endTimestamp)) return;
  std::vector<Clock>& clocks = m_Timestamps[endSecond ? GetTime() + *endSecond : *endTimestamp];
  if (!std::ranges::count(clocks, key, &Clock::key)) clocks.push_back({key, endSecond.has_value()});
}

void clsTimeMgr::DelClock(Name key) {
  for (auto& [due, clocks] : m_Timestamps) {
    std::erase_if(clocks, [key](const Clock& clock) { return clock.key == key; });
  }
  // Due times left without clocks go too, so each entry in the map holds at least one.
  std::erase_if(m_Timestamps, [](const auto& entry) { return entry.second.empty(); });
}

bool clsTimeMgr::IsHasEvent(Name key) const {
  return std::ranges::any_of(m_Timestamps, [key](const auto& entry) {
    return std::ranges::count(entry.second, key, &Clock::key) > 0;
  });
}

void clsTimeMgr::OnUpdate() {
  // Nothing is lost while away: clocks stay filed and fire on the first tick after the return,
  // even if long overdue.
  if (Client::Current().Get<ClockCity>().IsAway()) return;

  const double now = GetTime();
  const int hour = LocalNow().tm_hour;
  // The first tick has no earlier hour to compare with and raises nothing. If several hours passed
  // between ticks, one event tells the latest hour.
  const bool changed = m_PreHour && *m_PreHour != hour;
  m_PreHour = hour;
  if (changed) EventMgr().DispatchEvent("TIME_POINT_CHANGE"_n, {hour});

  // Clocks that are added on the way wait for the next tick.
  std::vector<std::vector<Clock>> due;
  // The map is sorted by due time, so the loop can stop at the first entry that lies ahead, and
  // the earliest clocks fire first. Once taken out, a clock is no longer seen by IsHasEvent or
  // DelClock.
  while (!m_Timestamps.empty() && m_Timestamps.begin()->first <= now) {
    due.push_back(std::move(m_Timestamps.begin()->second));
    m_Timestamps.erase(m_Timestamps.begin());
  }
  for (const std::vector<Clock>& clocks : due) {
    // One that fails does not take the others with it.
    for (const Clock& clock : clocks) host().app.Guard([&] { Fire(clock.key, now); });
  }
}

// Listeners hear of the clock before its own action runs. Clocks are one-shot, so a key that is to
// come again has to be added again, as the status update does below.
void clsTimeMgr::Fire(Name key, double now) {
  EventMgr().DispatchEvent("TIME_CLOCK_UPDATE"_n, {key, now});
  for (const ClockAction& action : kActions) {
    if (key.Text() != action.key) continue;
    if (action.message) for_caller().Send(action.message);
    if (action.event) EventMgr().DispatchEvent(action.event);
  }
  if (key == "SYSTEM_STATUS_UPDATE"_n) {
    if (!EnvConst().DISALLOW_REQUEST_NATIVE_BATTERY) host().phone.Ask("batteryLevel"_n);
    UserHub().DispatchEvent("TIME_STATUS_UPDATE"_n);
    // At 45 seconds past the minute this waits 15; exactly on the minute it waits 60, so the delay
    // is never zero and the clock cannot fire on every tick.
    AddClock(key, static_cast<double>(60 - host().time.Wall() % 60));  // as the minute changes
  } else if (key == "ACTIVITY_SECRET_STAGE"_n) {
    CheckSecretStage();
  }
}

std::pair<int, int> clsTimeMgr::SecretDoubleHours(bool isLonger) {
  const Value& usual = CONST()["TEAM_CONST"_n]["SECRET_DOUBLE_REWARD_TIME"_n];
  return isLonger ? std::pair(19, 21) : std::pair(usual[1].Int(), usual[2].Int());
}

std::pair<int, int> clsTimeMgr::SecretDoubleHours() const {
  constexpr int kDoubleIncome = 8;
  return SecretDoubleHours(Client::Current().Get<ClockCity>().IsLoginActivityOpen(kDoubleIncome));
}

bool clsTimeMgr::IsSecretDoubled() const {
  const auto [start, end] = SecretDoubleHours();
  const int hour = LocalNow().tm_hour;
  // The end hour is outside: from 19 to 21 means 19:00:00 to 20:59:59.
  return start <= hour && hour < end;
}

// The notice of the secret area's double reward, shown during its hours.
void clsTimeMgr::CheckSecretStage() {
  constexpr int kSecretStage = 19;
  const Name key = "ACTIVITY_SECRET_STAGE"_n;
  auto& city = Client::Current().Get<ClockCity>();
  // Without the function a notice that is already there stays untouched.
  if (!city.IsFuncOpen(kSecretStage)) return;

  if (!IsSecretDoubled()) {
    city.RemoveNotice(key);
  } else if (!city.HasNotice(key)) {
    const std::tm now = LocalNow();
    // The notice ends today at the full closing hour, such as 21:00. That lies ahead, since
    // IsSecretDoubled has just found the hour to be below it.
    const double closes =
        Seconds(Date(now.tm_year + 1900, now.tm_mon + 1, now.tm_mday, SecretDoubleHours().second));
    city.AddNotice(key, closes);
  }
}

int clsTimeMgr::ValidDate(int year, int month) {
  // Of the full centuries only those divisible by 400 are leap years: 2000 has 29 days in
  // February, 1900 has 28.
  if (month == 2) return (year % 4 == 0 && year % 100 != 0) || year % 400 == 0 ? 29 : 28;
  return month == 4 || month == 6 || month == 9 || month == 11 ? 30 : 31;
}

bool clsTimeMgr::IsCheckWithin(const Value& startDate, const Value& endDate) const {
  if (!startDate || !endDate) return false;
  const auto seconds = [](const Value& date) {
    return Seconds(Date(date["year"_n].Int(), date["month"_n].Int(), date["day"_n].Int(),
                        date["hour"_n].Int(), date["min"_n].Int(), date["sec"_n].Int()));
  };
  // Without the fraction the last second counts in full: at 0.7 seconds past the end time it is
  // still within.
  const double now = std::floor(GetTime());
  return seconds(startDate) <= now && now <= seconds(endDate);
}

// The announced times stay. The timer has to be removed here because its callback uses this
// object, and forgetting the hour keeps the next start from reporting a change against an old one.
void clsTimeMgr::ClearData() {
  callout().Remove(m_TimerId);
  m_TimerId = 0;
  m_Timestamps.clear();
  m_PreHour.reset();
  m_SwitchValue.reset();
}
