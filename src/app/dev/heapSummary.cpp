#include "app/dev/heapSummary.h"

#include <algorithm>
#include <functional>
#include <map>
#include <regex>
#include <vector>

#include "core/text.h"

std::string SummariseHeap(std::string_view dump) {
  static const std::regex block(R"(\{\d+\}.+, \d+ bytes long)");
  static const std::regex placed(R"((.*) : \{\d+\}(?:.*\D)?(\d+) bytes .+)");
  static const std::regex placeless(R"(\{\d+\}.*at ([^,]*),(?:.*\D)?(\d+) bytes .+)");
  struct Sum {
    std::string key;
    double bytes = 0;
    int times = 0;
  };
  std::map<std::string, Sum> sums;
  double total = 0;
  for (const std::string& line : text::split(std::string(dump), "\n")) {
    std::smatch found;
    if (!std::regex_search(line, block)) continue;
    if (!std::regex_match(line, found, placed) && !std::regex_match(line, found, placeless))
      continue;
    Sum& sum = sums[found[1]];
    const double bytes = std::stod(found[2]);
    sum = {found[1], sum.bytes + bytes, sum.times + 1};
    total += bytes;
  }
  std::vector<Sum> ranked;
  for (const auto& [key, sum] : sums) ranked.push_back(sum);
  std::ranges::stable_sort(ranked, std::greater(), &Sum::bytes);
  std::string summary;
  for (const Sum& sum : ranked) {
    summary += text::Format("%s : %.0f bytes , %d times\n", {sum.key, sum.bytes, sum.times});
  }
  return summary + text::Format("total:%.0f bytes\n", {total});
}
