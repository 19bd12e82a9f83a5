#include "combat/buff/buffData.h"

clsBuffData::clsBuffData(const BuffRow& config, int pid, BuffArgs values)
    : row(config), args(std::move(values)), level(row.AtLevel(GetLevel())), Pid(pid) {
  if (!args.Life) args.Life = level.Life;
}

bool clsBuffData::OnCheckCoolTime(double now) {
  if (level.CoolTime <= 0 || !LastTime) return true;
  if (now < *LastTime) LastTime = now;  // the clock has been set back
  return now - *LastTime > level.CoolTime;
}
