#pragma once

#include <string>
#include <vector>

#include "base/rule/ruleBook.h"
#include "core/keyPlaces.h"

// Configuration tables: literals (core/literal.h) with templates and rules.
//
//   make aura(range, grant) = { Life = 9999, EventHaloEnter = do 2(TP, grant) end }
//   [10043] = aura(500, 10029),
//   [10044] = aura(500, 10031) + { ShowName = "灵气" },
//   { Condition = when 视野内发现敌人(100) and not 正在进入战斗(), Respond = do 怪物说话(1) end },
//
// `when` gives the value of an expression, `do` runs statements: calls, let, if and return. Both
// are functions in the table, to be called with the values that the book names. Operators bind in
// this order: * /, + -, comparisons, not, and, or.

struct TableFile {
  std::string path;
  std::string text;
};

// The one table that the files make up. What is wrong in them is added to `mistakes`, as
// "path:line: text"; the table is then of no use.
Table ReadTable(const std::vector<TableFile>& files, const RuleBook& book,
                std::vector<std::string>& mistakes, KeyPlaces* places = nullptr);

// A lone expression as a function. A mistake raises an AssertError.
Value ParseExpression(const std::string& text, const RuleBook& book);
