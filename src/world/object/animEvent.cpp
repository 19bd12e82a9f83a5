/*
 * Reads the parameters of an animation cue out of its user data as text, number or list, with the
 * conversions built on Param.
 */
#include "world/object/animEvent.h"

#include <ranges>

#include "core/text.h"

const Value& AnimEvent::Param(int param) const {
  const Name keys[] = {"Param1"_n, "Param2"_n, "Param3"_n, "Param4"_n};
  // The number counts from 1 and must be 1 to 4, as it indexes keys directly.
  return m_UserData[keys[param - 1]];
}

std::optional<double> AnimEvent::Number(int param) const {
  const Value& given = Param(param);
  const Value number = given.IsText() ? text::ToNumber(given.Text()) : given;
  return number.IsNumber() ? std::optional(number.Number()) : std::nullopt;
}

std::optional<int> AnimEvent::Int(int param) const {
  const std::optional<double> number = Number(param);
  return number ? std::optional(Value(*number).Int()) : std::nullopt;
}

PoolVector<double> AnimEvent::Numbers(int param) const {
  PoolVector<double> numbers;
  // An empty text gives an empty list.
  for (const auto piece : std::views::split(Text(param), ',')) {
    numbers.push_back(text::ToNumber({piece.begin(), piece.end()}).Number());
  }
  return numbers;
}
