#include <algorithm>

#include "base/rule/tableReader.h"

// make name = value
// make name(parameter, parameter = default, ...) = value
bool TableReader::ReadMake() {
  Template made{TakeWord()};
  if (made.name.empty()) return false;
  if (Take('=')) {
    made.constant = ReadExpression();
  } else {
    // A trial finds the end, and the mistakes even if nobody uses it.
    m_Scope.inTemplate = m_Scope.isTrial = true;
    Expect('(');
    while (!Take(')')) {
      Parameter parameter{TakeWord()};
      if (parameter.name.empty()) Fail("expected a parameter");
      if (Take('=')) {
        parameter.otherwise = Here();
        ReadExpression();
      }
      made.parameters.push_back(parameter);
      m_Scope.parameters.push_back({parameter.name, {}, Value()});
      if (Peek() != ')') Expect(',');
    }
    Expect('=');
    LineOf(Here().at);  // so that no use counts lines from further up
    made.body = Here();
    ReadExpression();
  }
  m_Templates.push_back(std::move(made));
  m_Scope = {m_Templates.size()};
  return true;
}

// Of two with one name the later holds from there on.
std::optional<Value> TableReader::ReadMade(std::string_view word) {
  for (const Parameter& parameter : m_Scope.parameters) {
    if (parameter.name == word) return parameter.value;
  }
  for (std::size_t number = m_Scope.templates; number-- > 0;) {
    const Template& made = m_Templates[number];
    if (made.name != word) continue;
    if (made.constant) return made.constant;
    if (Peek() == '(') return UseTemplate(word.data(), number);
  }
  return std::nullopt;
}

Value TableReader::UseTemplate(const char* at, std::size_t number) {
  const Level level(*this);
  Template used = m_Templates[number];
  ReadArguments(at, used);
  const Place after = Here();
  const bool isOutermost = !m_Scope.inTemplate;
  if (isOutermost) (m_Use = after).at = at;
  Scope outer = std::exchange(m_Scope, {number, {}, true, m_Scope.isTrial});
  for (Parameter& parameter : used.parameters) {
    if (!parameter.value && parameter.otherwise) {
      MoveTo(*parameter.otherwise);
      parameter.value = ReadExpression();
    }
    m_Scope.parameters.push_back({parameter.name, {}, parameter.value.value_or(Value())});
  }
  MoveTo(used.body);
  Value value = ReadExpression();
  m_Scope = std::move(outer);
  if (isOutermost) m_Use = {};
  MoveTo(after);
  return value;
}

// (value, ..., parameter = value, ...); nil takes the default.
void TableReader::ReadArguments(const char* at, Template& used) {
  std::vector<Parameter>& parameters = used.parameters;
  std::size_t count = 0, unnamed = 0;
  std::vector<bool> given(parameters.size());
  Expect('(');
  for (; !Take(')'); ++count) {
    const Place start = Here();
    const std::string_view name = TakeWord();
    std::size_t place = unnamed;
    if (!name.empty() && Take('=')) {
      place = std::ranges::find(parameters, name, &Parameter::name) - parameters.begin();
      if (place == parameters.size()) FailAt(name.data(), "unknown parameter " + std::string(name));
    } else {
      MoveTo(start);
      ++unnamed;
    }
    Value value = ReadExpression();
    if (place < parameters.size()) {
      given[place] = true;
      if (!value.IsNothing()) parameters[place].value = std::move(value);
    }
    if (Peek() != ')') Expect(',');
  }

  std::size_t least = 0;
  bool lacksOne = false;
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    if (parameters[i].otherwise) continue;
    ++least;
    lacksOne |= !given[i];
  }
  if (count < least || count > parameters.size()) {
    Note(at, WrongCount(used.name, count, least, parameters.size()));
  } else if (lacksOne) {
    Note(at, "an argument of " + std::string(used.name) + " is missing");
  }
}
