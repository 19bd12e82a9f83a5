#pragma once

#include <cstdint>

class clsCoreObj;

// The second bar of a boss, its FaintVal. It goes with the health that players take. Without it the
// boss lies down for its faint time, and stays open to blows for a while. Then it is full again.
class Armour {
 public:
  // By a player's blow. Gives whether that has taken some of it. The server has only a record of
  // the boss.
  bool Wear(clsCoreObj& boss, double damage, std::int64_t nowMs);
  bool Lose(clsCoreObj& boss, double share, std::int64_t nowMs);  // of all of it

 private:
  std::int64_t m_FullAgainMs = 0;
};
