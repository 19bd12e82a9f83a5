/*
 * Gives tests a quiet client of a chosen device size that writes into a folder of its own, keeps
 * its log lines in a list and moves on by whole frames.
 */
#pragma once

#include <gmock/gmock.h>

#include <string>
#include <string_view>
#include <vector>

#include "base/callout.h"
#include "base/classData.h"
#include "base/client.h"
#include "base/envConst.h"
#include "base/global.h"
#include "base/setting.h"
#include "support/testFolder.h"

// A client on the package's own tables, with the modules that models, pictures and sounds stand on.
class RenderTest : public testing::Test {
 protected:
  explicit RenderTest(Size device = {1280, 720})
      : client({.package = SOURCE_DIR "/package",
                .writable = folder / "data",
                .device = device,
                .quiet = true}),
        scope(client) {
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    client.Add<Classes>();
    client.Add<EnvSettings>();
    client.Add<Global>();
    client.Add<clsCallout>();
    client.Add<Setting>();
  }

  void Frames(int count = 1) { client.Advance(count * Host::kFrameMs); }

  // The order of the members matters: the client gets its data path from the folder and logs into
  // the list, so both must be built before it and outlive it.
  TestFolder folder;
  std::vector<std::string> log;
  Client client;
  Client::Scope scope;
};
