#pragma once

#include <memory>
#include <string>

#include <nlohmann/json_fwd.hpp>

#include "core/nameMap.h"
#include "host/app.h"

class Files;

// What is known of pictures without drawing them: from the file's own header, else from the
// stand-in table, else 64 x 64.
class Pictures {
 public:
  Pictures(App& app, const Files& files) : m_App(app), m_Files(files) {}

  Size NaturalSize(Name path) { return Get(path).size; }
  bool IsClear(Name path) { return Get(path).clear; }  // nothing of it is seen

  void Forget();  // after an update of the package

 private:
  struct Picture {
    Size size;
    bool clear;
  };

  const Picture& Get(Name path);
  Picture Look(const std::string& path);

  App& m_App;
  const Files& m_Files;
  std::shared_ptr<const nlohmann::json> m_Table;
  NameMap<Picture> m_Known;
};
