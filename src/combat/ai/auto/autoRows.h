#pragma once

#include <vector>

#include "combat/ai/aiData.h"
#include "combat/ai/aiSkillRows.h"

class clsAutoFightComp;
class clsPlayer;
enum class SkillSlot;

// What the rules and the judgements of auto-battle run on. Their entries are in autoEntries.cpp.
struct AutoContext {
  static void Describe(RuleBook<AutoContext>& book);

  clsPlayer& self;
  clsAutoFightComp& controller;
};

struct AutoRule : AiRuleOf<AutoContext> {
  void Read(RowReader& in);
};

// Rules in the order in which they are tried.
struct AutoSubChecker {
  static const RowTable<AutoSubChecker> kTable;
  void Read(RowReader& in);

  std::vector<AutoRule> rules;
};

// Buttons to press, one after the other. A command is the number of a slot, up to the captain's.
struct AutoCmdRow {
  static const RowTable<AutoCmdRow> kTable;
  void Read(RowReader& in);

  static constexpr int kUsualReach = 200;

  int id = 0;
  std::vector<SkillSlot> CmdList;
  AiRange NeedDistance{0, kUsualReach};  // they are pressed from no further off than its max
};

// How a character chooses its next buttons: by the first judgement that holds, or else `Cmd`.
struct CmdGroupRow {
  static const RowTable<CmdGroupRow> kTable;
  void Read(RowReader& in);

  struct Entry {
    void Read(RowReader& in);

    Rule<AutoContext> Cond;
    Id<AutoCmdRow> Cmd;
    Id<CmdGroupRow> CmdGroup;  // without a Cmd that group chooses instead
  };

  Id<AutoCmdRow> Cmd;
  std::vector<Entry> Judgement;
};

// What the group of the fighter's CmdGroupId chooses now, or none.
const AutoCmdRow* GetCmdList(AutoContext& context);
