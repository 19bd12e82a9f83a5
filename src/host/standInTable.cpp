#include "host/standInTable.h"

#include <nlohmann/json.hpp>

#include "host/app.h"
#include "host/files.h"

std::shared_ptr<const nlohmann::json> ReadStandInTable(App& app, const Files& files,
                                                       const std::string& name) {
  const std::string path = "script/setting/host/" + name;
  if (const auto text = files.Read(path)) {
    auto table = nlohmann::json::parse(*text, nullptr, false);
    if (table.is_object()) return std::make_shared<nlohmann::json>(std::move(table));
    app.Log(path + ": no table");
  }
  return std::make_shared<nlohmann::json>(nlohmann::json::object());
}
