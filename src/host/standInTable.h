#pragma once

#include <memory>
#include <string>

#include <nlohmann/json_fwd.hpp>

class App;
class Files;

// What the game has to know of art that is not there: a table under script/setting/host/. A missing
// file is an empty table, a damaged one too, with a line in the log.
std::shared_ptr<const nlohmann::json> ReadStandInTable(App& app, const Files& files,
                                                       const std::string& name);
