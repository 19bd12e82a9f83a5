#pragma once

#include "base/module.h"
#include "core/name.h"
#include "core/nameMap.h"

// The words of the fight. Tables and animation descriptions hold them as they stand here.

namespace HIT_TYPE {
inline const Name Flight = "浮空", Straight = "硬直";
}

// Chooses the sound and the flash of a hit.
namespace ATK_TYPE {
inline const Name Blunt = "钝器", Bullet = "子弹", Claymore = "半月刃", Club = "棍棒";
inline const Name Gun = "枪械1", Knife = "匕首", Lance = "长矛", Magic = "魔法";
inline const Name Sharp = "利器", Sword = "大剑";
}  // namespace ATK_TYPE

// "左", "中" and "右" are 1 to 3, any other word 0.
int ATK_DIR(Name word);

// The sets of states and commands that a fighter can have.
namespace ACTION_TEMPLET {
inline const Name BOSS = "BOSS", COMMON = "通用", DROP = "掉落", MELEE = "近战", RANGE = "远程";
}
// What stands for MELEE in the jobs 1 to 6; empty for any other.
Name JOB_TO_MELEE_ACTTEMPLET(int job);

namespace WEAPON {
inline const Name GUN = "枪", HAMMER = "锤子", SWORD = "剑";
}

namespace WEAPON_TYPE {
inline const Name MELEE = ACTION_TEMPLET::MELEE, RANGE = ACTION_TEMPLET::RANGE;
}

namespace STATE_TYPE {
inline const Name Down = "倒地", Flight = "空中", Ground = "近战", Ranged = "远程";
}
// Groups count from 1. Empty and 0 for what is none.
Name GROUP_2_STATE_TYPE(int group);
int STATE_TYPE_2_GROUP(Name type);

inline constexpr int CAMP_FRIEND = 1, CAMP_ENEMY = 3;

// How much of a battle runs by itself.
inline const Name NON_AUTO = "NON_AUTO", HALF_AUTO = "HALF_AUTO", ALL_AUTO = "ALL_AUTO";

// The events of the touch manager. The numbered ones go from 1 to 9.
namespace TOUCH_EVENT {
inline const Name SLIDE_LEFT = "slide_l", SLIDE_RIGHT = "slide_r";
inline const Name STICK_START = "stick_start", STICK_STOP = "stick_stop";
inline const Name ZOOM_IN = "zoom_in", ZOOM_OUT = "zoom_out";
Name SHORT(int number);
Name LONG(int number);
Name TOUCH_DOWN(int number);
}  // namespace TOUCH_EVENT

// Switches for developers.
struct DebugFlags : Module {
  bool HITNUM = true;        // the combo counter and the damage numbers show
  bool HPBAR = true;         // the bars of bosses
  bool DAMAGELOG = false;    // who fights is recorded, and the record is logged afterwards
  bool ZHAOSHI = true;       // the picture of the move tips
  bool SHOWCONTROL = false;  // a monster's bar tells whose client runs it
  bool NOAISKILL = false;
  bool NOSKILLCD = false;
  bool PAUSEAI = false;
  bool PAUSEATK = false;     // attacks hit nothing
  bool PAUSEUPDATE = false;  // nothing in the battle moves
  NameMap<bool> DEBUG_AI;    // statuses that the monsters' AI leaves out
};

DebugFlags& DEBUG_FLAG();
