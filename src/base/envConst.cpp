/*
 * Reads lines of settings into the current client's EnvSettings. Apply works in two passes: it
 * parses every line and collects the new values beside pointers to their settings, then writes
 * them, so one bad line leaves all settings as they were. Both Apply and SetDefaults reach the
 * settings through m_Known, which the declarations fill.
 */
#include "base/envConst.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <optional>
#include <utility>
#include <vector>

#include "base/client.h"
#include "core/text.h"

namespace {

// What stands in double quotes, which must end with the line.
Value ReadQuoted(std::string_view text) {
  std::string value;
  for (std::size_t i = 1; i < text.size(); ++i) {
    if (text[i] == '"') return i + 1 == text.size() ? Value(value) : Value();
    if (text[i] != '\\') {
      value += text[i];
      continue;
    }
    // A backslash at the very end has nothing to escape, and the text counts as unclosed.
    if (++i == text.size()) break;
    switch (text[i]) {
      case 'n': value += '\n'; break;
      case 'r': value += '\r'; break;
      case 't': value += '\t'; break;
      // Any other escaped character stands for itself, which is how a quote or a backslash gets
      // into a text.
      default: value += text[i];
    }
  }
  return {};
}

Value ReadValue(std::string_view text) {
  if (text == "true") return true;
  if (text == "false") return false;
  if (text.starts_with('"')) return ReadQuoted(text);
  // Keeps out forms that from_chars would take, such as inf or 1e5. Empty text passes here but
  // fails in from_chars, and 1-2 fails because the parse stops before the end.
  if (text.find_first_not_of("-.0123456789") != text.npos) return {};
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? Value(number) : Value();
}

bool IsName(std::string_view text) {
  return !text.empty() && std::ranges::all_of(text, [](unsigned char c) {
    return c == '_' || (c < 128 && std::isalnum(c));
  });
}

}  // namespace

EnvSettings& EnvConst() { return Client::Current().Get<EnvSettings>(); }

bool EnvSettings::Apply(std::string_view text, std::string_view source) {
  std::vector<std::pair<Value*, Value>> changes;
  int number = 0;
  for (const std::string& raw : text::split(text, "\n")) {
    ++number;
    const std::string line = text::trim(raw);
    if (line.empty()) continue;
    const std::size_t equals = line.find('=');
    const std::string name = text::trim(line.substr(0, equals));
    // Without an equals sign the value stays nothing, and the check below refuses the line.
    Value value = equals == line.npos ? Value() : ReadValue(text::trim(line.substr(equals + 1)));
    if (!IsName(name) || value.IsNothing()) {
      // Not the line itself: it may hold a key.
      host().app.Log(text::Format("%s:%d: expected NAME = value; the whole file is ignored",
                                  {source, number}));
      return false;
    }
    // An unknown name is dropped only after its line has passed the check, so a malformed one
    // still fails the file.
    if (const Known* known = m_Known.Find(name)) {
      changes.emplace_back(known->value, std::move(value));
    }
  }
  // Written in the order of the lines, so the last one wins if a name comes twice.
  for (auto& [setting, value] : changes) *setting = std::move(value);
  return true;
}

bool EnvSettings::ApplyFile(const std::string& path) {
  const std::optional<std::string> text = host().files.Read(path);
  return text && Apply(*text, path);
}

void EnvSettings::SetDefaults() {
  for (const auto& [name, known] : m_Known) {
    if (!known.start.IsNothing()) *known.value = known.start;
  }
}
