#pragma once

#include <optional>
#include <string_view>

#include "core/pool.h"
#include "core/value.h"

// What a cue of an animation brings along: up to four texts, Param1 to Param4, by their number.
class AnimEvent {
 public:
  AnimEvent() = default;
  explicit AnimEvent(Value UserData) : m_UserData(std::move(UserData)) {}

  bool Has(int param) const { return !Param(param).IsNothing(); }
  std::string_view Text(int param) const { return Param(param).Text(); }
  std::optional<double> Number(int param) const;  // none if it is absent or no number
  std::optional<int> Int(int param) const;
  bool IsOn(int param) const { return Number(param) == 1; }
  // Between commas. What is no number counts as 0.
  PoolVector<double> Numbers(int param) const;

  const Value& UserData() const { return m_UserData; }

 private:
  const Value& Param(int param) const;

  Value m_UserData;
};
