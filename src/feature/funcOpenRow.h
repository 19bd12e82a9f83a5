#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/row/rowTable.h"
#include "core/vec.h"

// The names by which code asks for features. The table check tells which of them has no row.
inline constexpr std::string_view kFeaturesInCode[] = {
    "伙伴",     "武器",     "技能",     "天赋",       "圣物",     "神体",   "魂石",     "潜力",
    "神力",     "原力",     "饰品",     "神机",       "符文",     "枪械",   "打造工厂", "时装屋",
    "奖励",     "福利",     "七日活动", "神秘商店",   "时空探索", "交易行", "扫荡",     "竞技场",
    "时光秘境", "文明之战", "致命领地", "悬赏任务",   "石心之主", "环任务", "排行榜",   "人气礼",
    "公会刺探", "公会建筑", "公会祈愿", "符文实验室", "家园"};

// A feature that unlocks.
struct FuncOpenRow {
  static const RowTable<FuncOpenRow> kTable;
  void Read(RowReader& in);

  static const FuncOpenRow* Find(const Value& feature);  // by id or by name; or none
  static const FuncOpenRow* OfView(::Name key);          // that such a window belongs to; or none
  const std::string& Title() const { return ShowName.empty() ? name : ShowName; }

  int id = 0;
  std::string name, ShowName;
  int TeamLvRe = 0;       // level of the hero at which it opens; 0 = by a quest
  bool IsRemind = false;  // its opening is announced
  ::Name Icon;
  ::Name View;             // its window: until then nothing leads there
  ::Name UIFile, BtnName;  // the layout with its button
  double LockScale = 1;
  std::vector<Vec2> PosLock, PosText;
  int FontSize = 14;
  std::string UnOpenHint = " ";
};
