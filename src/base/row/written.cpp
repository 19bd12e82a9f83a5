#include "base/row/written.h"

#include <iomanip>
#include <sstream>

#include "base/client.h"
#include "base/row/rowReader.h"
#include "core/text.h"

void WrittenTime::Read(RowReader& in) {
  std::tm parsed{};
  std::istringstream text(in.Here().ToText());
  if (!(text >> std::get_time(&parsed, "%Y-%m-%d %H:%M:%S"))) {
    return in.Complain("no time as 2026-12-20 05:00:00: " + in.Here().ToText());
  }
  seconds = static_cast<double>(host().time.FromLocal(parsed));
}

void CheckRoom(RowReader& in, Name field, int letters) {
  const std::string text = in.Here()[field].ToText();
  if (!in.IsTableCheck() || text::utf8length(text, true) <= 2 * letters) return;
  in.Complain(field, text::Format("too long: there is room for %d letters", {letters}));
}
