/*
 * Reads a rule as a measure's id followed by its arguments, and checks their number against the
 * table of measures, once when loading and again in IsWhole whenever the rule is used.
 */
#include "record/serverRule.h"

#include "base/row/rowReader.h"

void MeasureRow::Read(RowReader& in) {
  // A plain word such as "Level" leaves `arguments` at 0.
  if (!in.Here().IsTable()) return in.Convert(in.Here(), word);
  in.Items(1, word, arguments, detail);
  FIELDS(in, Total, Anew);
}

void ServerRule::Read(RowReader& in) {
  std::vector<Value> written;
  in.Convert(in.Here(), written);
  if (!in.Expect(!written.empty(), "an entry and its arguments")) return;
  entry = written[0].Int();
  arguments.assign(written.begin() + 1, written.end());
  in.CheckLater([table = measures, id = entry, given = arguments.size()]() -> std::string {
    const MeasureRow* const measure = table->Find(id);
    if (!measure) return "the server has no measure " + std::to_string(id);
    if (std::cmp_equal(measure->arguments, given)) return {};
    return measure->word.Str() + " takes " + std::to_string(measure->arguments) +
           " arguments, not " + std::to_string(given);
  });
}

bool ServerRule::IsWhole() const {
  const MeasureRow* const measure = measures->Find(entry);
  return measure && std::cmp_equal(measure->arguments, arguments.size());
}

double ServerRule::Total() const {
  // Total counts from 1: with Total 1, { 56, 30 } gives 30. IsWhole comes first because Measure
  // needs an existing entry.
  const int place = IsWhole() ? Measure().Total : 0;
  return place ? arguments.at(place - 1).Number() : 0;
}
