#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "combat/ai/aiContext.h"
#include "combat/ai/aiStatus.h"

struct AiRuleFlags {
  int Interval = 0;         // ms from one firing to the next, at least
  bool IsSingle = false;    // fires once in a fighter's life
  bool IsContinue = false;  // the rules after it are still tried when it has fired
};

// Auto-battle has rules of the same form, with a context of its own.
template <class Context>
struct AiRuleOf : AiRuleFlags {
  Rule<Context> Condition;  // without one it never fires
  Rule<Context> Respond;
};

struct AiRule : AiRuleOf<AiContext> {
  void Read(RowReader& in);
};

// Rules in the order in which they are tried.
struct AiSubChecker {
  static const RowTable<AiSubChecker> kTable;
  void Read(RowReader& in);

  std::vector<AiRule> rules;
};

// A kind of mind, by the AiName of a fighter's row: the checker for each status.
struct AiStatusRow {
  static const RowTable<AiStatusRow> kTable;
  void Read(RowReader& in);

  std::array<Id<AiSubChecker>, WordsOf(AiStatus()).size()> checkers;
};

// Tries lists of rules for one fighter, and remembers when each rule has fired.
class AiRulePass {
 public:
  template <class Rules, class Context>
  void Run(const Rules& rules, Context& context) {
    for (const AiRuleOf<Context>& rule : rules) {
      if (!IsDue(rule) || !rule.Condition.Holds(context)) continue;
      rule.Respond(context);
      Remember(rule);
      if (!rule.IsContinue) return;
    }
  }

 private:
  struct Firing {
    const AiRuleFlags* rule;
    std::int64_t time;  // ms
  };

  bool IsDue(const AiRuleFlags& rule) const;
  void Remember(const AiRuleFlags& rule);

  PoolVector<Firing> m_LastTime;
};

// The rules of one fighter, through all its statuses.
class clsAiData {
 public:
  explicit clsAiData(Name AiName);  // without a name it has no rules

  void SetStatus(AiStatus status);
  void Run(AiContext& context);

 private:
  const AiStatusRow* m_Config = nullptr;
  const AiSubChecker* m_Checker = nullptr;
  AiRulePass m_Pass;
};
