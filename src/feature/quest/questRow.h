#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"
#include "combat/battle/stage/stageType.h"
#include "record/item/reward.h"

struct NpcSheetRow;

// Kinds of quests, as the server numbers them. It may send others.
enum TaskType { TASK_TYPE_MAIN = 1, TASK_TYPE_LOOP = 2, TASK_TYPE_DAILY = 3 };
constexpr TaskType kTaskTypes[] = {TASK_TYPE_MAIN, TASK_TYPE_LOOP, TASK_TYPE_DAILY};

enum TaskStatus {
  TASK_STATUS_ACC = 1,  // offered
  TASK_STATUS_HAS,      // accepted
  TASK_STATUS_SUB,      // its conditions are met: it can be handed in
  TASK_STATUS_END,
};

// A quest: setting/task_cfg.
struct QuestRow {
  static const RowTable<QuestRow> kTable;
  void Read(RowReader& in);

  // What it asks for: "通关" a stage three times, "对话" with an NPC.
  struct Target {
    void Read(RowReader& in);
    static bool IsKind(std::string_view type);  // the player can be led to where it is met

    std::string Type;
    int Id = 0;  // 0 = any
    int Count = 1;
    enum StageType StageType = STAGE_NO_TYPE;  // any stage of that way to play
  };

  int id = 0;
  std::string name;
  int TaskType = TASK_TYPE_MAIN;
  Id<QuestRow> Pre, Next;  // of the main chain
  int MinLV = 0;
  static constexpr int kTurns = 7;
  int Turn = 0;  // of a daily one that comes on every seventh day: 1 to 7
  // Where it is accepted and handed in; without one that needs nobody.
  Id<NpcSheetRow> AccNpc, SubNpc;
  std::vector<Target> Cond;
  bool DialogTask = false;  // its talk is a dialogue of its own
  bool DialogSub = false;   // without a SubNpc it is handed in where that talk was
  std::optional<std::pair<int, int>> TimeFrame;  // hours of the day, the second not included
  bool IsOpenAt(double time) const;

  // What is said when it is offered, once it is accepted, at its talk, and when it is handed in.
  std::vector<std::string> AccTalk, AccedTalk, DialogTalk, SubTalk;

  // But of a loop quest: see LoopQuests. What a daily one pays grows with the player's level, except
  // on the board of paid tasks.
  ::Rewards GetRewards(int level = 1) const;
  int Liveness = 0;  // points that it adds to the day's

 private:
  ::Rewards Rewards, VirtualCurrency;
  double Strength = 0;
};

// What is said of all loop quests: setting/loop_task_cfg.
struct LoopQuests {
  static const OneRow<LoopQuests> kTable;
  void Read(RowReader& in);

  struct Step {
    void Read(RowReader& in);

    std::vector<Rewards> rewards;  // by ring
    bool Flag = false;             // it closes the ring
  };
  struct Require {
    void Read(RowReader& in);

    std::pair<int, int> LevelRange;  // of the hero, both included
    double NeedRequire = 0;
  };

  int CountSteps() const;                                     // but those at its end
  Rewards GetRewards(int ring, int step, int level) const;    // the first two from 0
  std::optional<double> GetGold(int Count, int level) const;  // that a hand-in of gold takes

  std::vector<Step> BASE_CFG;
  std::map<int, std::vector<Require>> TASK_REQUIRE;
};

// A chest of the day's liveness: setting/liveness_cfg.
struct LivenessRow {
  static const RowTable<LivenessRow> kTable;
  void Read(RowReader& in);

  Rewards GetRewards() const;

  static constexpr int kAtBar = 1;
  enum Status { kClosed, kFull, kTaken };

  int id = 0;
  int Type = 0;
  int CondValue = 0;  // points that open it

 private:
  Rewards Items, Vir;
};
