#include "base/rule/ruleSyntax.h"

#include <charconv>

#include "base/rule/ruleBook.h"

std::string RuleSyntax::Describe() const {
  switch (kind) {
    case Kind::Getter: return parts[0].Describe() + '.' + value.ToText();
    case Kind::Index: return parts[0].Describe() + '[' + parts[1].Describe() + ']';
    case Kind::Call: return value.ToText() + "()";
    case Kind::Table: return "a table";
    case Kind::Literal: return value.IsTable() ? "a table" : value.ToText();
    case Kind::Word: return value.ToText();
    default: return "a value";
  }
}

void PlainContext::Describe(RuleBook<PlainContext>& book) { book.TakeArguments(); }

Value UnboundRule::operator()(const Args& args) const {
  if (const int client = RuleClient(); plainClient != client) {
    plain = Rule<PlainContext>(Value(Function(*this)));
    plainClient = client;
  }
  PlainContext context;
  return plain(context, args);
}

std::string WrongCount(std::string_view name, std::size_t count, std::size_t least,
                       std::size_t most) {
  const std::string wanted =
      least == most ? std::to_string(least) : std::to_string(least) + " to " + std::to_string(most);
  return "wrong number of arguments for " + std::string(name) + ": " + std::to_string(count) +
         " instead of " + wanted;
}

int ArgumentNumber(Name word) {
  const std::string_view text = word.Text();
  int number = 0;
  const char* const end = text.data() + text.size();
  const bool fits =
      text.starts_with("arg") && std::from_chars(text.data() + 3, end, number).ptr == end;
  return fits ? std::max(number, 0) : 0;
}
