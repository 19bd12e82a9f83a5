/*
 * Holds the values that a client settles once, when its Const is built: how the design space lies
 * on the device's screen, and the lookup tables for items, shops and qualities. Const() fetches
 * them from the current client. The screen size is read only at construction, so a later change of
 * it does not reach these members.
 */
#include "base/const.h"

#include <algorithm>
#include <cmath>

#include "base/client.h"

class Const& Const() {
  // The function hides the class of the same name, so a bare Const here would name the function.
  return Client::Current().Get<class Const>();
}

// Members are set in the order of their declaration, so the sizes must stay declared before the
// scale, and the scale before the offsets. The smaller ratio lets the whole design space fit: 1920
// x 1200 gives min(1.5, 1.67) = 1.5, an X offset of 0 and a Y offset of (1200 - 1080) / 2 = 60.
// SHOP_GLOB_TYPE and SHOP_GLOB_ID pair up by position, so change both together.
Const::Const()
    : REAL_SCREEN_W(host().app.DeviceSize().w),
      REAL_SCREEN_H(host().app.DeviceSize().h),
      REAL_SCREEN_W_2(std::floor(REAL_SCREEN_W / 2)),
      REAL_SCREEN_H_2(std::floor(REAL_SCREEN_H / 2)),
      SCREEN_SCALE(std::min(REAL_SCREEN_W / SCREEN_W, REAL_SCREEN_H / SCREEN_H)),
      SCREEN_OFFSET_X(std::floor((REAL_SCREEN_W - SCREEN_W * SCREEN_SCALE) / 2)),
      SCREEN_OFFSET_Y(std::floor((REAL_SCREEN_H - SCREEN_H * SCREEN_SCALE) / 2)),
      VirtualItemIdList(Table::List({1001, 1002, 1003, 1004, 1005, 1006, 1008, 1009, 1010, 1014,
                                     1016, 1018, 1020, 1021, 1022, 1024})),
      BonusType2ItemId{{"2", 1001},  {"3", 1002},  {"5", 1004},  {"6", 1001},  {"7", 1005},
                       {"8", 1006},  {"9", 1014},  {"10", 1010}, {"13", 1003}, {"15", 1016},
                       {"18", 1020}, {"19", 1021}, {"20", 1022}},
      SmallVirtualItemIcon{{1003, "通用_超核能量"},
                           {1020, "通用_攻击能量"},
                           {1021, "通用_防御能量"},
                           {1022, "通用_辅助能量"}},
      EnergyItemId{{"通用", 1003}, {"功", 1020}, {"防", 1021}, {"辅", 1022}},
      SHOP_GLOB_TYPE(
          Table::List({"主界面_金钱", "主界面_钻石", "通用_将魂币", "竞技代币", "通用_远征币",
                       "公会代币", "时装代币", "物资勋章", "防具代币", "通用新_系统Icon28"})),
      SHOP_GLOB_ID(Table::List({1001, 1002, 1004, 1005, 1006, 1014, 1016, 1017, 1018, 1024})),
      StrColorList(
          Table::List({"#cc9ccc6", "#c73bf73", "#c3d9ccc", "#ccc52cc", "#ce6b217", "#ce64c2e"})),
      StrColorList1(
          Table::List({"0xc9ccc6", "0x73bf73", "0x3d9ccc", "0xcc52cc", "0xe6b217", "0xe64c2e"})),
      StrColorType(Table::List({"p1", "p2", "p3", "p4", "p5", "p6"})),
      StrColorType1(Table::List({"b1", "b2", "b3", "b4", "b5", "b6"})),
      ItemPanelList(
          Table::List({"道具框1", "道具框2", "道具框3", "道具框4", "道具框5", "道具框6"})),
      ItemChipList(Table::List({"物品_碎片框1", "物品_碎片框2", "物品_碎片框3", "物品_碎片框4",
                                "物品_碎片框5", "物品_碎片框6"})),
      PlantItemPanelList(Table::List({"工厂_绿边框", "工厂_绿边框", "工厂_蓝边框", "工厂_紫边框",
                                      "工厂_橙边框", "工厂_橙边框"})),
      GODBODY_ANGLE_ICONNAME(Table::List({"神体_防御", "神体_攻击", "神体_辅助"})) {}
