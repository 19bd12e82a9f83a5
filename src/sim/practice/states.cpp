#include "sim/practice/states.h"

#include <algorithm>
#include <set>

#include "base/client.h"
#include "sim/practiceServer.h"

namespace {

std::set<std::string_view>& NamesOfStates() {
  static std::set<std::string_view> names;
  return names;
}

}  // namespace

bool States::Note(std::string_view name) { return NamesOfStates().insert(name).second; }

bool States::IsKept(std::string_view name) { return NamesOfStates().contains(name); }

// What cannot be read any more, such as a quest that the package has dropped, is left out.
void States::Recall(std::string_view name, RowReader::Target target) {
  const Value kept = m_Kept[name];
  if (kept.IsNothing()) return;
  m_Kept.Set(name, {});
  std::vector<RowReader::Mistake> leftOut;
  RowReader in;
  in.leftOut = &leftOut;
  in.Enter(name, kept, target);
  leftOut.insert(leftOut.end(), in.mistakes.begin(), in.mistakes.end());
  for (const RowReader::Mistake& mistake : leftOut) {
    host().app.Log("left out of an account: " + mistake.Describe());
  }
  if (!leftOut.empty()) practiceServer().KeepLeftOut();
}

void States::Claim(std::string_view name) const {
  const auto isOfAnother = [name](const auto& state) { return state.second.name == name; };
  Assert(std::ranges::none_of(m_All, isOfAnother), "two states last as " + std::string(name));
}

void States::Write(RowWriter& out) const {
  out.text += "{\n";
  for (const auto& [type, state] : m_All) {
    if (!state.write) continue;
    out.Field(state.name, state);
    out.text += '\n';
  }
  for (const auto& [name, kept] : m_Kept) {
    out.Field(name, kept);
    out.text += '\n';
  }
  out.text += '}';
}
