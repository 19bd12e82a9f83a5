#pragma once

#include <gmock/gmock.h>

#include "base/clsCoreObj.h"
#include "base/setting.h"
#include "support/errorOf.h"
#include "support/testClient.h"

// A client with the real package, to which tests add tables of their own.
class AttributeFixture : public testing::Test {
 protected:
  AttributeFixture() {
    client.Add<Classes>();
    client.Add<Setting>();
  }

  void Write(const std::string& table, std::string_view text) {
    client.host.files.Write("script/setting/" + table + ".cfg", text);
    setting().UpdateAllSetting();
  }

  template <class T>
  void Load(std::string_view text, Name keyName = {}) {
    Write("test", text);
    classes().Of(T::Class()).InitBySettingFile("setting/test", keyName);
  }

  EventCallback Note() {
    return [this](const Raised& e) { log.push_back(e.name.Str() + "=" + e[0].ToText()); };
  }

  TestFolder folder;
  Client client{{.package = SOURCE_DIR "/package", .writable = folder / "data", .quiet = true}};
  Client::Scope scope{client};
  std::vector<std::string> log;
};
