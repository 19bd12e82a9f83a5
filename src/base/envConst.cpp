#include "base/envConst.h"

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
    if (++i == text.size()) break;
    switch (text[i]) {
      case 'n': value += '\n'; break;
      case 'r': value += '\r'; break;
      case 't': value += '\t'; break;
      default: value += text[i];
    }
  }
  return {};
}

Value ReadValue(std::string_view text) {
  if (text == "true") return true;
  if (text == "false") return false;
  if (text.starts_with('"')) return ReadQuoted(text);
  if (text.find_first_not_of("-.0123456789") != text.npos) return {};
  double number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  return error == std::errc() && end == text.data() + text.size() ? Value(number) : Value();
}

}  // namespace

EnvSettings& EnvConst() { return Client::Current().Get<EnvSettings>(); }

bool EnvSettings::Apply(std::string_view text) {
  std::vector<std::pair<std::string, Value>> settings;
  for (const std::string& raw : text::splitbystr(text, "\n")) {
    const std::string line = text::trim(raw);
    if (line.empty()) continue;
    const std::size_t equals = line.find('=');
    if (equals == line.npos) return false;
    const std::string name = text::trim(line.substr(0, equals));
    ...
  }
}
