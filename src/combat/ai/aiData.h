#pragma once

#include <vector>

#include "base/row/rowTable.h"
#include "combat/ai/aiContext.h"
#include "combat/ai/aiStatus.h"

// Auto-battle has rules of the same form, with a context of its own.
template <class Context>
struct AiRuleOf {
  Rule<Context> Condition;  // without one it never fires
  Rule<Context> Respond;
  int Interval = 0;         // ms from one firing to the next, at least
  bool IsSingle = false;    // fires once in a fighter's life
  bool IsContinue = false;  // the rules after it are still tried when it has fired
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

// Runs the rules of one fighter, and remembers through all its statuses when each has fired.
class clsAiData {
 public:
  explicit clsAiData(Name AiName);  // without a name it has no rules

  void SetStatus(AiStatus status);
  void Run(AiContext& context);

 private:
  struct Firing {
    const AiRule* rule;
    std::int64_t time;  // ms
  };

  bool IsDue(const AiRule& rule, std::int64_t now) const;
  void Remember(const AiRule& rule, std::int64_t now);

  const AiStatusRow* m_Config = nullptr;
  const AiSubChecker* m_Checker = nullptr;
  std::vector<Firing> m_LastTime;
};
