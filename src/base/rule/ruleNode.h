#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "core/table.h"

class ClassInfo;
struct RuleFrame;

// A C++ type whose objects rules hand on by pointer: a "thing". That of a tracked class travels as
// Tracked*.
struct RuleClass {
  const std::type_info* type;
  bool (*isOne)(Tracked*);     // null for a plain struct
  const ClassInfo& (*info)();  // null unless it is a class of the game
};

// What is known of a value before its rule runs. Any of these may also turn out to be nothing.
struct RuleType {
  enum class Kind : std::uint8_t { Any, Nothing, Bool, Number, Text, Key, Table, Thing };

  Kind kind = Kind::Any;  // Key: a number or a text
  const RuleClass* thing = nullptr;
  bool twoResults = false;
};

// A part of a bound rule. For a thing it gives true and leaves the pointer in the frame.
struct RuleNode {
  using Step = Value (*)(const RuleNode&, RuleFrame&);

  Value operator()(RuleFrame& frame) const { return step(*this, frame); }

  Step step = nullptr;
  std::vector<RuleNode> parts = {};
  std::shared_ptr<const void> constant = {};  // an argument, already of its parameter's type
  Value value = {};
  std::size_t place = 0;
  RuleType type = {};
  Value text = {};  // as the table has it, to tell what is missing
};

// One run of a rule.
struct RuleFrame {
  struct Local {
    Value value;
    void* thing;
  };
  static constexpr std::size_t kMostLocals = 32;

  RuleFrame(void* givenContext, const Args& givenArgs, Value* wantedSecond)
      : context(givenContext), args(givenArgs), secondResult(wantedSecond) {}

  void* const context;
  const Args& args;
  Value* const secondResult;  // of the rule, if the caller wants it
  void* thing = nullptr;
  Value second;  // of the last call that gave two results
  bool returned = false;
  const Local* locals[kMostLocals];
};

// "<the part> is missing", or "is no <wanted>".
[[noreturn]] void FailRuleValue(const RuleNode& node, const Value& value, std::string_view wanted);
double NumberOfText(const RuleNode& node, const Value& value);

// Wherever a rule needs a number, the text of one will do; nothing will not.
inline double NumberOf(const RuleNode& node, const Value& value) {
  return value.IsNumber() ? value.Number() : NumberOfText(node, value);
}
