/*
 * Reads, writes and compares a pair of version numbers, either of which may be absent when its
 * record is missing or is no whole number.
 */
#include "launch/versions.h"

#include <charconv>

#include "base/client.h"
#include "core/text.h"

namespace {

std::optional<int> ReadRecord(const std::string& path) {
  const std::string text = text::trim(host().files.Read(path).value_or(""));
  int version = 0;
  // The whole trimmed text has to be the number: "12" gives 12, while "12a", an empty text or a
  // number too large for int gives nothing.
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), version);
  const bool isNumber = error == std::errc() && end == text.data() + text.size();
  return isNumber ? std::optional(version) : std::nullopt;
}

}  // namespace

Versions Versions::Read(const std::string& prefix) {
  return {ReadRecord(prefix + "engine.ver"), ReadRecord(prefix + "res.ver")};
}

bool Versions::Write(const std::string& prefix) const {
  return host().files.Write(prefix + "engine.ver", std::to_string(engine.value_or(0))) &&
         host().files.Sync() &&
         host().files.Write(prefix + "res.ver", std::to_string(res.value_or(0)));
}

std::string Versions::Text() const {
  return "1." + std::to_string(engine.value_or(0)) + "." + std::to_string(res.value_or(0));
}

bool Versions::IsBehind(const Versions& others) const {
  // An absent number on either side is not older, so it cannot make IsBehind true.
  const auto older = [](std::optional<int> a, std::optional<int> b) { return a && b && *a < *b; };
  return older(engine, others.engine) || older(res, others.res);
}
