#pragma once

#include <gmock/gmock.h>

#include <string>
#include <string_view>
#include <vector>

#include "base/battleClock.h"
#include "base/callout.h"
#include "base/client.h"
#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/eventMgr.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/timeMgr.h"
#include "base/userHub.h"
#include "screen/widget/resMgr.h"
#include "support/testFolder.h"

// A client on the package's own tables, with all modules of the lower rooms and the widget factory,
// a GUI root that shows the design screen, and fingers to touch it. A test adds the modules of its
// own subject: client.Add<UiMgr>().
class ScreenTest : public testing::Test {
 protected:
  explicit ScreenTest(Size device = {1280, 720})
      : client({.package = SOURCE_DIR "/package",
                .writable = folder / "data",
                .device = device,
                .quiet = true}),
        scope(client) {
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    client.host.app.hooks.Error = [this](const std::exception& error) {
      errors.emplace_back(error.what());
    };
    client.Add<Classes>();
    client.Add<EnvSettings>();
    client.Add<DebugPrint>();
    client.Add<clsForCaller>();
    client.Add<clsForMaker>();
    client.Add<Global>();
    client.Add<clsCallout>();
    client.Add<Setting>();
    client.Add<class Const>();
    client.Add<clsEventMgr>();
    client.Add<clsUserHub>();
    client.Add<ClockCity>();
    client.Add<clsTimeMgr>();
    client.Add<BattleClock>();
    client.Add<ResMgr>();

    root = client.host.gui.CreatePanel();
    root->SetAnchorPoint(0, 0);
    root->SetSize(1280, 720);
    client.host.gui.SetRoot(root);
  }

  // A table of the test's own, in place of the package's: Write("panel/a", "Children = {}").
  void Write(const std::string& table, std::string_view text) {
    client.host.files.Write("script/setting/" + table + ".cfg", text);
    setting().UpdateAllSetting();
  }

  void Frames(int count = 1) { client.Advance(count * Host::kFrameMs); }
  void Seconds(double count) { Frames(static_cast<int>(count * Const::FPS + 0.5)); }

  // In device pixels. Each arrives in a frame of its own.
  void Down(double x, double y, int id = 0) { Touch(input::TouchDown{id, x, y}); }
  void Move(double x, double y, int id = 0) { Touch(input::TouchMove{id, x, y}); }
  void Up(double x, double y, int id = 0) { Touch(input::TouchUp{id, x, y}); }
  void Tap(double x, double y) {
    Down(x, y);
    Up(x, y);
  }

  TestFolder folder;
  std::vector<std::string> log;     // every line
  std::vector<std::string> errors;  // that left a callback
  Client client;
  Client::Scope scope;
  Hold<Node> root;

 private:
  void Touch(const Event& event) {
    client.host.Inject(event);
    Frames();
  }
};
