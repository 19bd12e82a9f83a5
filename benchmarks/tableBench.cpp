#include <cstdio>

#include "base/rule/readTable.h"
#include "figures.h"

namespace {

// 20,000 rows of eight fields, as a monster or item table has them.
std::string MakeTable() {
  std::string text = "return {\n";
  char row[400];
  for (int i = 0; i < 20000; ++i) {
    std::snprintf(
        row, sizeof row,
        "  [%d] = { Id = %d, Name = \"沙漠守卫%d\", ShowName = \"守卫\", Life = %d.%d, "
        "Interval = 0.5, EffectId = {%d, %d, 1613}, IsBoss = %s, Desc = \"造成%d点伤害\" },\n",
        10000 + i, 10000 + i, i, i % 90 + 1, i % 10, i % 700, i % 900,
        i % 3 == 0 ? "true" : "false", i * 7);
    text += row;
  }
  return text + "}\n";
}

}  // namespace

double MeasureTableReading() {
  const std::vector<TableFile> files{{"bench", MakeTable()}};
  const double seconds = MedianSeconds(15, [&] {
    std::vector<std::string> mistakes;
    const Table table = ReadTable(files, mistakes);
    Assert(mistakes.empty() && table.Size() == 20000, "the table is not read");
  });
  return static_cast<double>(files[0].text.size()) / 1e6 / seconds;
}
