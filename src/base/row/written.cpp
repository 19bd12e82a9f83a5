/*
 * Checks what people write into rows: times, the length of texts and the sign for the hero's name.
 * Mistakes go to the RowReader.
 */
#include "base/row/written.h"

#include <iomanip>
#include <sstream>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "core/text.h"

namespace {

bool HasStraySign(const Value& value) {
  for (const auto& [key, part] : value) {
    if (HasStraySign(part)) return true;
  }
  constexpr std::string_view kHero = "$NAME$";
  const std::string_view text = value.Text();
  // Steps over the whole $NAME$, or its closing sign would count as a stray one.
  for (std::size_t at = 0; (at = text.find('$', at)) != text.npos; at += kHero.size()) {
    if (text.compare(at, kHero.size(), kHero) != 0) return true;
  }
  return false;
}

}  // namespace

double WrittenTime(RowReader& in, Name field) {
  std::string written;
  in.Required(field, written);
  std::tm parsed{};
  std::istringstream text(written);
  // An empty text is not parsed and adds no complaint here.
  if (!written.empty() && !(text >> std::get_time(&parsed, "%Y-%m-%d %H:%M:%S"))) {
    in.Complain(field, "no time as 2026-12-20 05:00:00: " + written);
  }
  return static_cast<double>(host().time.FromLocal(parsed));
}

void CheckRoom(RowReader& in, Name field, int letters) {
  const std::string text = in.Here()[field].ToText();
  // With 5 letters a measured length of 10 still passes and 11 is complained about.
  if (!in.IsTableCheck() || text::utf8length(text, true) <= 2 * letters) return;
  in.Complain(field, text::Format("too long: there is room for %d letters", {letters}));
}

void CheckHeroName(RowReader& in) {
  if (!in.IsTableCheck() || !HasStraySign(in.Here())) return;
  in.CheckLater([] { return "the hero's name is written $NAME$"; });
}
