// The description against itself, and against the handlers.

#include <algorithm>

#include "core/text.h"
#include "link/protocol.h"

namespace {

bool IsWord(std::string_view text) {
  // The parameter is unsigned because isalnum is undefined for negative values, which bytes beyond
  // ASCII may have as plain char.
  const auto isLetter = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
  return !text.empty() && std::ranges::all_of(text, isLetter);
}

// Reports each bad field and goes on, so one run shows all faults of a row. Only a row that is no
// text ends the check, as it cannot be parsed.
void CheckRow(const KeyPath& keys, const Value& row, const Value& records,
              const Setting::Complain& complain) {
  if (!row.IsText())
    return complain(keys, "the fields of " + keys.back().ToText() + " are no text");
  Table seen;
  for (const auto& [place, field] : ParseFields(row)) {
    const Value &fieldName = field[1], &type = field[2];
    if (!IsWord(fieldName.Text())) complain(keys, "bad field name " + fieldName.ToText());
    if (seen.Has(fieldName)) complain(keys, "field " + fieldName.ToText() + " is given twice");
    seen.Set(fieldName, true);
    // Any other type must be the name of a record in TblList.
    const bool isKnown = type == "byte" || type == "number" || type == "string" || records[type];
    if (!isKnown) complain(keys, "unknown type " + type.ToText());
  }
}

}  // namespace

void CheckHandler(Name message, const clsForMaker::Installed& installed, const Value& row,
                  const Setting::Complain& complain) {
  using enum fields::Takes;
  const std::string handler = text::Format(
      "the handler of %s (%s:%d)", {message, installed.where.file_name(), installed.where.line()});
  if (!row) return complain({"ProtoList"}, handler + " has no row");
  // Without a parameter list there is nothing to compare; that the row exists is all that is
  // checked.
  if (!installed.parameters) return;

  const Table parsed = ParseFields(row);
  const std::vector<fields::Takes>& parameters = *installed.parameters;
  // Parameters and fields are paired by place below, which makes sense only when both counts
  // agree.
  if (parameters.size() != parsed.Count()) {
    return complain(
        {"ProtoList", message},
        text::Format("%s takes %d fields, not %d", {handler, parameters.size(), parsed.Count()}));
  }
  for (std::size_t i = 0; i < parameters.size(); ++i) {
    const Value &field = parsed[i + 1], &type = field[2];
    const bool isNumber = type == "number" || type == "byte";
    // A set third entry makes the field Any, whatever its type, and so does a record type. A
    // string field with that entry therefore needs a parameter that takes Any; one that takes Text
    // is reported.
    const auto given = field[3] ? Any : isNumber ? Number : type == "string" ? Text : Any;
    if (parameters[i] == Any || parameters[i] == given) continue;
    complain({"ProtoList", message}, handler + " takes another kind for " + field[1].ToText());
  }
}

void CheckProtocol(const Table& allpto, const Setting::Complain& complain) {
  const Value& records = allpto["TblList"_n];
  for (const auto& [key, row] : records) {
    // Only records are held to this; a message may go without fields.
    if (row == "") complain({"TblList", key}, "a record needs a field");
    CheckRow({"TblList", key}, row, records, complain);
  }
  for (const auto& [key, row] : allpto["ProtoList"_n]) {
    if (!key.Text().starts_with("s_") && !key.Text().starts_with("c_")) {
      complain({"ProtoList", key}, "the name of a message begins with s_ or c_");
    }
    CheckRow({"ProtoList", key}, row, records, complain);
  }
  if (!setting().IsChecking()) return;  // a wrong handler does not keep the client from playing
  // The walk goes over the installed handlers, so a message that has none is not reported.
  for (const auto& [message, installed] : for_maker().All()) {
    CheckHandler(message, installed, allpto["ProtoList"_n][message], complain);
  }
}
