/*
 * Binds rules and runs them. Bind has RuleBinder turn the parsed syntax into a tree of nodes,
 * which all copies of the rule then share; Run calls its root with a fresh frame. The depth
 * counter belongs to the book, so rules that set each other off count together.
 */
#include "base/rule/rule.h"

#include "base/rule/ruleBinder.h"

struct RuleCode {
  RuleNode root;
  // Refers into the book, which therefore has to outlive its rules.
  RuleDepth& depth;
  int number;
  Name file;
  int line;
};

namespace {

// An error that already names its rule, the innermost of those that were running.
struct RuleError : AssertError {
  RuleError(const RuleCode& code, const AssertError& cause)
      : AssertError(code.file.Str() + ':' + std::to_string(code.line) + ": " + cause.what(),
                    cause.where) {
    calls = cause.calls;
  }
};

class RunningRule {
 public:
  explicit RunningRule(RuleDepth& depth) : m_Depth(depth) {
    // Once the limit is met, further rules fail too until the outermost has ended, even if someone
    // catches the error on the way. A constructor that fails runs no destructor, so it must not
    // count up first.
    if (depth.now == RuleDepth::kDeepest || depth.exceeded) [[unlikely]] {
      depth.exceeded = true;
      Fail("rules set each other off without end");
    }
    ++depth.now;
  }
  ~RunningRule() {
    if (--m_Depth.now == 0) m_Depth.exceeded = false;
  }

 private:
  RuleDepth& m_Depth;
};

}  // namespace

int AnyRule::Number() const { return m_Code ? m_Code->number : 0; }
Name AnyRule::File() const { return m_Code ? m_Code->file : Name(); }
int AnyRule::Line() const { return m_Code ? m_Code->line : 0; }

void AnyRule::Bind(RuleEntries& book, RowReader& in) {
  const UnboundRule* const unbound = in.Here().Target<UnboundRule>();
  if (in.Expect(unbound, "a rule")) Bind(book, *unbound, in);
}

void AnyRule::BindOrFail(RuleEntries& book, const Value& unbound) {
  const UnboundRule* const rule = unbound.Target<UnboundRule>();
  Assert(rule, "expected a rule");
  RowReader in;
  Bind(book, *rule, in);
  if (!in.mistakes.empty()) Fail(in.mistakes[0].place + ": " + in.mistakes[0].Describe());
}

void AnyRule::Bind(RuleEntries& book, const UnboundRule& unbound, RowReader& in) {
  // Set before binding, so that a rule with mistakes is not taken for an unbound one.
  unbound.hasBook = true;
  const std::size_t before = in.mistakes.size();
  RuleNode root = RuleBinder(book, in).Bind(unbound.root);
  if (in.mistakes.size() > before) return;
  m_Code = std::make_shared<const RuleCode>(
      RuleCode{std::move(root), book.depth, ++book.ruleCount, unbound.file, unbound.line});
}

Value AnyRule::Run(void* context, const Args& args, Value* second) const {
  const RuleCode* const code = m_Code.get();
  if (!code) return {};
  try {
    const RunningRule running(code->depth);
    RuleFrame frame(context, args, second);
    return code->root(frame);
  } catch (const RuleError&) {
    throw;
  } catch (const AssertError& error) {
    throw RuleError(*code, error);
  }
}
