#include "host/standInTable.h"

#include <map>

#include <nlohmann/json.hpp>

#include "host/app.h"
#include "host/files.h"

std::shared_ptr<const nlohmann::json> ReadStandInTable(App& app, const Files& files,
                                                       const std::string& name) {
  struct Known {
    std::string text;
    std::shared_ptr<const nlohmann::json> table;
  };
  static auto& all = *new std::map<std::string, Known>();  // by path; it is never freed
  const std::string path = "script/setting/host/" + name;
  if (auto text = files.Read(path)) {
    Known& known = all[path];
    if (known.table && known.text == *text) return known.table;
    constexpr int kMaxDepth = 100;  // an update may bring the file, and copies go down recursively
    bool isTooDeep = false;
    const auto keeps = [&](int depth, nlohmann::json::parse_event_t, const nlohmann::json&) {
      isTooDeep |= depth > kMaxDepth;
      return !isTooDeep;
    };
    auto table = nlohmann::json::parse(*text, keeps, false);
    if (table.is_object() && !isTooDeep) {
      known = {std::move(*text), std::make_shared<nlohmann::json>(std::move(table))};
      return known.table;
    }
    app.Log(path + ": no table");
  }
  return std::make_shared<nlohmann::json>(nlohmann::json::object());
}
