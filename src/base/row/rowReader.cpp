#include "base/row/rowReader.h"

#include <algorithm>
#include <cctype>
#include <cmath>

#include "core/text.h"

namespace {

std::string ShownInMistake(const Value& value) {
  if (value.IsText()) return '"' + value.ToText() + '"';
  if (value.IsTable()) return "a table";
  if (value.IsFunction()) return "a rule";
  return value.ToText();
}

}  // namespace

std::string RowReader::Mistake::Describe() const {
  std::string path;
  for (const Value& key : keys) {
    path += key.IsText() ? (path.empty() ? "" : ".") + key.ToText() : '[' + key.ToText() + ']';
  }
  return path.empty() ? text : path + ": " + text;
}

void RowReader::Enter(const Value& key, const Value& value, Target target, bool down) {
  if (computed && value == computed) return;
  Step step{key, value, m_Step, down, m_Taken.size()};
  m_Step = &step;
  try {
    target.read(*this, target.object);
    if (step.hasFields && !step.restTaken) RefuseRest();
  } catch (const AssertError& error) {
    Complain(error.what());
  }
  m_Taken.resize(step.firstTaken);
  m_Step = step.outer;
}

bool RowReader::ReadField(const Value& key, Target target) {
  if (!std::exchange(m_Step->hasFields, true)) Expect(Here().IsTable(), "a table");
  const Value& value = Here()[key];
  if (value.IsNothing()) return false;
  m_Taken.push_back(&value);
  Enter(key, value, target);
  return true;
}

std::vector<RowReader::MemberKeys> RowReader::KeysOfMembers(std::string_view names) {
  std::vector<MemberKeys> keys;
  for (const std::string& written : text::split(names, ",")) {
    std::string name = text::trim(written);
    name.erase(0, name.rfind('.') + 1);  // of `part.Member` the member
    const Name own = name;
    name[0] = static_cast<char>(std::toupper(static_cast<unsigned char>(name[0])));
    keys.push_back({own, name});
  }
  return keys;
}

void RowReader::ReadFields(const MemberKeys* keys, bool required,
                           std::initializer_list<Target> targets) {
  for (const Target& target : targets) {
    const auto& [own, capital] = *keys++;
    const bool found = ReadField(capital, target) || (own != capital && ReadField(own, target));
    if (required && !found) Missing(capital);
  }
}

void RowReader::ReadItems(int required, std::initializer_list<Target> targets) {
  int place = 0;
  for (const Target& target : targets) {
    ++place;
    if (!ReadField(place, target) && place <= required) Missing(place);
  }
}

void RowReader::Missing(const Value& key) {
  if (Here().IsTable()) Complain(key, "is missing");
}

bool RowReader::IsTaken(const Value& entry) const {
  const auto taken = std::span(m_Taken).subspan(m_Step->firstTaken);
  return std::ranges::find(taken, &entry) != taken.end();
}

Value RowReader::TakeRest() {
  IgnoreRest();
  Table rest;
  for (const auto& [key, value] : Here()) {
    if (!IsTaken(value)) rest.Set(key, value);
  }
  return rest;
}

void RowReader::IgnoreRest() {
  if (!std::exchange(m_Step->hasFields, true)) Expect(Here().IsTable(), "a table");
  m_Step->restTaken = true;
}

void RowReader::RefuseRest() {
  for (const auto& [key, value] : Here()) {
    if (!IsTaken(value)) Complain(key, "unknown field");
  }
}

KeyPath RowReader::Keys() const {
  KeyPath keys;
  for (const Step* step = m_Step; step; step = step->outer) {
    if (step->down) keys.insert(keys.begin(), step->key);
  }
  return keys;
}

void RowReader::Complain(std::string text) { mistakes.push_back({Keys(), std::move(text)}); }

void RowReader::Complain(const Value& field, std::string text) {
  Complain(std::move(text));
  mistakes.back().keys.push_back(field);
}

void RowReader::CheckWithin(std::initializer_list<Name> fields, double least, double most) {
  for (const Name field : fields) {
    const Value& value = Here()[field];
    if (!m_TableCheck || !value.IsNumber()) continue;
    if (value.Number() >= least && value.Number() <= most) continue;
    Complain(field, text::Format(std::isinf(most) ? "has to be %d at least" : "has to be %d to %d",
                                 {least, most}));
  }
}

bool RowReader::Expect(bool holds, std::string_view kind) {
  if (!holds) Complain("expected " + std::string(kind) + ", not " + ShownInMistake(Here()));
  return holds;
}

void RowReader::CheckLater(LateCheck check) {
  if (m_TableCheck) lateChecks.push_back({Keys(), {}, std::move(check)});
}

void RowReader::CheckLater(const Value& field, LateCheck check) {
  if (!m_TableCheck) return;
  CheckLater(std::move(check));
  lateChecks.back().keys.push_back(field);
}

void RowReader::AtLine(Name file, int line, const Closure<void()>& read) {
  const std::size_t firstMistake = mistakes.size();
  const std::size_t firstCheck = lateChecks.size();
  read();
  const auto place = [&](std::span<Mistake> found) {
    for (Mistake& mistake : found) {
      if (mistake.place.empty()) mistake.place = file.Str() + ':' + std::to_string(line);
    }
  };
  place(std::span(mistakes).subspan(firstMistake));
  place(std::span(lateChecks).subspan(firstCheck));
}

bool RowReader::ReadKey(const Value& key, Target target) {
  const std::size_t before = mistakes.size();
  Enter(key, key, target);
  if (mistakes.size() == before) return true;
  mistakes.back().text.insert(0, "unknown field, or a wrong key: ");
  IsSound(before);
  return false;
}

bool RowReader::ReadElement(const Value& key, const Value& value, Target target) {
  const std::size_t before = mistakes.size();
  Enter(key, value, target);
  return IsSound(before);
}

bool RowReader::IsSound(std::size_t mistakesBefore) {
  if (!leftOut || mistakes.size() == mistakesBefore) return true;
  const auto first = mistakes.begin() + static_cast<std::ptrdiff_t>(mistakesBefore);
  leftOut->insert(leftOut->end(), first, mistakes.end());
  mistakes.erase(first, mistakes.end());
  return false;
}

bool RowReader::ExpectList(std::size_t length) {
  if (!Expect(Here().IsTable(), "a list")) return false;
  const Table list = Here().AsTable();
  if (list.Count() == length && list.Size() == length) return true;
  Complain("expected a list of " + std::to_string(length));
  return false;
}

std::optional<double> RowReader::Whole(double least, double most) {
  const double number = Here().Number();
  if (!Expect(Here().IsNumber() && number == std::floor(number), "a whole number")) return {};
  // The largest 64-bit numbers round up as doubles.
  if (number >= least && number < most + 1) return number;
  Complain(Here().ToText() + " is out of range");
  return {};
}

std::optional<std::size_t> RowReader::Word(std::span<const char* const> words) {
  for (std::size_t i = 0; i < words.size(); ++i) {
    if (*words[i] && (Here().Text() == words[i] || Here() == Value(i))) return i;
  }
  std::string choice;
  for (const char* word : words) {
    if (*word) choice += (choice.empty() ? "\"" : " or \"") + std::string(word) + '"';
  }
  Expect(false, choice);
  return {};
}

void ReadOrFail(const Value& value, RowReader::Target target, std::string_view what) {
  RowReader in;
  in.Enter(Value::None(), value, target, false);
  if (!in.mistakes.empty()) Fail(std::string(what) + ": " + in.mistakes.front().Describe());
}

void ReadInto(RowReader& in, bool& target) {
  const Value& value = in.Here();
  if (in.Expect(value.IsBool() || value == 0 || value == 1, "true or false")) {
    target = value && value != 0;
  }
}

void ReadInto(RowReader& in, double& target) {
  if (in.Expect(in.Here().IsNumber(), "a number")) target = in.Here().Number();
}

void ReadInto(RowReader& in, float& target) {
  if (in.Expect(in.Here().IsNumber(), "a number")) target = static_cast<float>(in.Here().Number());
}

void ReadInto(RowReader& in, Name& target) {
  if (in.Expect(in.Here().IsText(), "a text")) target = in.Here().AsName();
}

void ReadInto(RowReader& in, std::string& target) {
  if (in.Expect(in.Here().IsText(), "a text")) target = in.Here().Text();
}

void ReadInto(RowReader& in, Value& target) { target = in.Here(); }

void ReadInto(RowReader& in, Table& target) {
  if (in.Expect(in.Here().IsTable(), "a table")) target = in.Here().AsTable();
}

void ReadInto(RowReader& in, Vec2& target) {
  if (in.ExpectList(2)) in.Items(2, target.x, target.y);
}

void ReadInto(RowReader& in, Vec3& target) {
  if (in.ExpectList(3)) in.Items(3, target.x, target.y, target.z);
}
