#pragma once

#include <array>
#include <cstdint>

#include "base/module.h"

// The camps by name, as the constants table numbers them.
struct Camps {
  int USER1 = 1, USER2 = 2;
  int MONSTER = 3;  // the last of the main camps
  int MONSTER_D = 4, MONSTER2 = 5, MONSTER_F = 6, MONSTER_NPC = 7, MONSTER_W = 8, MONSTER_WW = 9;
};

// Who fights whom. Hostility goes one way, and a camp without a row has neither foe nor friend.
class CampMgr : public Module {
 public:
  static constexpr int kCampCount = 32;

  CampMgr() { Read(); }

  bool IsEnemy(int SelfCamp, int TargetCamp, bool OnlyMainCamp = false) const {
    if (!IsCamp(SelfCamp) || !IsCamp(TargetCamp)) return false;
    if (OnlyMainCamp && TargetCamp > CAMP.MONSTER) return false;
    return m_Hostile[SelfCamp] >> TargetCamp & 1;
  }
  bool IsSameCamp(int SelfCamp, int TargetCamp) const {
    return SelfCamp == TargetCamp && IsCamp(SelfCamp) && m_Listed >> SelfCamp & 1;
  }

  void OnReload() override { Read(); }

  Camps CAMP;

 private:
  static bool IsCamp(int camp) { return camp > 0 && camp < kCampCount; }
  void Read();

  std::array<std::uint32_t, kCampCount> m_Hostile{};  // a bit for each camp
  std::uint32_t m_Listed = 0;
};

CampMgr& campMgr();
