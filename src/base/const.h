#pragma once

#include <numbers>

#include "base/module.h"
#include "core/table.h"

// The client's fixed values. What never differs is a constant of the class, Const::FPS; tables and
// what the device decides belong to the client, Const().SCREEN_SCALE. Where the type itself is
// meant, write `class Const`.
class Const : public Module {
 public:
  Const();

  // The device in pixels, the design space, and how the one fits into the other: scaled, then
  // centred by the offsets.
  const double REAL_SCREEN_W, REAL_SCREEN_H;
  const double REAL_SCREEN_W_2, REAL_SCREEN_H_2;
  static constexpr double SCREEN_W = 1280, SCREEN_H = 720;
  static constexpr double SCREEN_W_2 = 640, SCREEN_H_2 = 360;
  const double SCREEN_SCALE;
  const double SCREEN_OFFSET_X, SCREEN_OFFSET_Y;

  static constexpr int FPS = 30;
  static constexpr double FPS_TIME = 1.0 / FPS;   // seconds a frame
  static constexpr int FPS_UTIME = 1000 / FPS;    // ms a frame
  static constexpr int DAILY_HOUR = 5;            // a game day starts at this hour
  static constexpr int PINT_UPDATE_TIME_OUT = 7;  // seconds
  static constexpr int PING_MAX_VALUE = 9999;     // shown while no latency is known
  static constexpr int MAX_FOLLOW_NODE_LIFE = 259200;
  static constexpr double NORMAL_SYNC_RATE = 0.5;

  static constexpr double PI = std::numbers::pi;
  static constexpr double PIPI = 2 * PI;
  static constexpr double PI_2 = PI / 2;
  static constexpr int GRID_SIZE = 64;  // world units a cell of the walk grid

  static constexpr int PLAYER_TYPE_ID = 9001;  // the type of role that players have
  static constexpr int PLAIN_SHAPE_ID = 1001;  // of a player whose look is not known

  static constexpr const char* LANGUAGE = "cn";

  // Kinds of commands that keep a fighter the same on every client.
  enum SyncCode {
    SYNC_POS = 1,
    DR_POS = 2,
    SUB_HP = 3,
    PLAY_ACTION = 4,
    SYNC_EVENT = 5,
    ON_ATTACK = 6,
    ON_HIT = 7,
    MOVE_POS = 8,
    CALL_STATE = 9,
    TEMP_ON_HIT = 10,
    ADD_HP = 11,
    SYNC_SPEED = 12,
    PLAY_EFFECT = 13,
    SYNC_ROTATIONY = 14,
    SYNC_CREATE_EMIT = 17,
    ADD_OP = 18,
    HIT_SOMEONE = 19,
    MONSTER_ACTION = 20,
  };

  // Windows virtual-key codes.
  // clang-format off
  enum KeyCode {
    VK_A = 65, VK_C = 67, VK_D, VK_E, VK_F, VK_H = 72, VK_I, VK_J, VK_K, VK_L, VK_O = 79,
    VK_P, VK_Q, VK_S = 83, VK_U = 85, VK_V, VK_W, VK_X, VK_Y, VK_Z,
    VK_LEFT = 37, VK_UP, VK_RIGHT, VK_DOWN,
    VK_F1 = 112, VK_F2, VK_F3, VK_F4, VK_F5, VK_F6, VK_F7, VK_F8, VK_F9, VK_F10, VK_F11, VK_F12,
    VK_ENTER = 13, VK_RETURN = 13, VK_SHIFT = 16, VK_CONTROL = 17, VK_ESC = 27, VK_SPACE = 32,
    VK_DELETE = 46, VK_OEM_PLUS = 187, VK_OEM_MINUS = 189,
    MK_LBUTTON = 1, MK_RBUTTON = 2,
  };
  // clang-format on

  enum class IMAGE_QUALITY { LOW = 1, MID, HIGH, FREE };

  struct CHAT_TYPE {
    static constexpr const char* PERSON = "私聊";
    static constexpr const char* TOTAL = "综合";
    static constexpr const char* UNION = "公会";
  };

  // Keys of values kept on the device; the first two are followed by an id.
  static constexpr const char* UD_EQUIP_HIGH = "EQUIP_HIGH_";
  static constexpr const char* UD_EQUIP_GEM = "EQUIP_GEM_";
  static constexpr const char* UD_SER_ID = "UD_SER_ID";

  // Keys of notice icons; the adventure's is followed by an id.
  static constexpr const char* NOTICE_TEAM = "NOTICE_TEAM";
  static constexpr const char* NOTICE_ADVENTURE = "NOTICE_ADVENTURE_";
  static constexpr const char* NOTICE_HOMETOWN = "NOTICE_HOMETOWN";
  static constexpr const char* NOTICE_FRIEND_UNREAD = "NOTICE_FRIEND_UNREAD";

  // Items that are counted on the player's record, not in the bag.
  const Table VirtualItemIdList;
  const Table BonusType2ItemId;  // type code of a reward, a text -> item id
  const Table SmallVirtualItemIcon;
  const Table EnergyItemId;
  // The currencies of the shops: image and item id by position.
  const Table SHOP_GLOB_TYPE, SHOP_GLOB_ID;

  // By quality, 1 to 6.
  const Table StrColorList;                                     // markup
  const Table StrColorList1;                                    // the same as hexadecimal numbers
  const Table StrColorType, StrColorType1;                      // text styles
  const Table ItemPanelList, ItemChipList, PlantItemPanelList;  // frames
  const Table GODBODY_ANGLE_ICONNAME;  // marks of god bodies, by their type
};

class Const& Const();
