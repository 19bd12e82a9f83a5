#include "base/json.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "core/table.h"

namespace {

constexpr int kMaxDepth = 100;  // texts come from outside, the stack is finite

std::optional<Value> Convert(const nlohmann::json& json, int depth) {
  if (json.is_boolean()) return json.get<bool>();
  if (json.is_number()) return json.get<double>();
  if (json.is_string()) return json.get_ref<const std::string&>();
  if (json.is_null()) return Value();
  if (depth == kMaxDepth) return {};
  Table table;
  std::size_t place = 0;
  for (const auto& [key, element] : json.items()) {
    const std::optional<Value> value = Convert(element, depth + 1);
    if (!value) return {};
    table.Set(json.is_array() ? Value(place++) : Value(key), *value);
  }
  return table;
}

}  // namespace

std::optional<Value> ReadJson(std::string_view text) {
  const auto json = nlohmann::json::parse(text, nullptr, false);
  if (json.is_discarded()) return {};
  return Convert(json, 0);
}

std::ptrdiff_t BrokenLine(std::string_view json) {
  try {
    static_cast<void>(nlohmann::json::parse(json));
    return 0;
  } catch (const nlohmann::json::parse_error& error) {
    const std::string_view sound = json.substr(0, std::max<std::size_t>(error.byte, 1) - 1);
    return 1 + std::ranges::count(sound, '\n');
  }
}
