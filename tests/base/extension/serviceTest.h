#pragma once

#include <gmock/gmock.h>

#include <optional>
#include <string>
#include <vector>

#include "base/client.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/extension/traceback.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/messages.h"
#include "base/setting.h"
#include "base/userHub.h"
#include "support/testFolder.h"

class TestHero : public clsCoreObj {
  GAME_CLASS(TestHero, clsCoreObj)
  SAVE_VAR(double, Uid)
  SAVE_VAR(std::string_view, Name)
  SAVE_VAR(int, Level)
  SAVE_VAR(double, CreateTime)
  SAVE_VAR(std::string_view, GuildName)
  SAVE_VAR(double, Gold)
  SAVE_VAR(int, VipLevel)
  SAVE_VAR(int, Strength)
};

class TestHub : public clsUserHub {
 public:
  Ref<clsCoreObj> GetHeroUserData() const override { return hero ? &*hero : nullptr; }
  // Empty until AddHero fills it, and the getter then returns null, which is how tests run without
  // a hero. It is mutable so that the const getter can hand out a hero that may be changed.
  mutable std::optional<TestHero> hero;
};

class TestLogin : public LoginChoice {
 public:
  std::string GetAccount() const override { return "anna"; }
  int GetHostId() const override { return 1007; }
  std::string GetServerName() const override { return "晨曦"; }
};

// A client of the real package with what the services stand on. Tables may be written over.
class ServiceTest : public testing::Test {
 protected:
  explicit ServiceTest(Platform platform = Platform::Android)
      : client({.package = SOURCE_DIR "/package",
                .writable = folder / "data",
                .platform = platform,
                .quiet = true}) {
    client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
    // The offset is in minutes, so 480 is eight hours east of UTC; the times expected in tests
    // depend on it.
    client.host.time.SetZone(480);
    client.Add<Classes>();
    client.Add<DebugPrint>();
    client.Add<clsForCaller>();
    client.Add<clsForMaker>();
    client.Add<EnvSettings>();
    client.Add<Global>();
    client.Add<Setting>();
    client.Provide<clsUserHub>(client.Add<TestHub>());
    client.Provide<LoginChoice>(client.Add<TestLogin>());
  }

  TestHero& AddHero() {
    // The cast relies on the hub being the TestHub added by the constructor. Calling this again
    // destroys the former hero, so references to it must not be kept.
    TestHero& hero = static_cast<TestHub&>(UserHub()).hero.emplace();
    hero.SetUid(70001);
    hero.SetName("安娜");
    hero.SetLevel(12);
    hero.SetCreateTime(1700000000);
    hero.SetGold(350);
    return hero;
  }

  // Notes the events of the hub as their names and values.
  void Listen(const std::vector<Name>& events) {
    for (const Name event : events) UserHub().RegisterEvent(event);
    UserHub().AddEvent("test", events, [this](const Raised& raised) {
      std::string line = raised.name.Str();
      for (const Value& value : raised.values) line += " " + value.ToText();
      met.push_back(line);
    });
  }

  // The phone's answer, as it arrives.
  void Answer(Name answer, const Args& values = {}) {
    client.host.phone.Answer(answer, values);
    // The step lets the client run once, so a test can check the effects right after the call.
    client.Step(1);
  }
  // What the phone has been asked since the last call, as names and values.
  std::vector<std::string> Asked() {
    std::vector<std::string> lines;
    for (const Phone::Request& request : client.host.phone.requests) {
      std::string& line = lines.emplace_back(request.name.Text());
      for (const Value& value : request.values) line += " " + value.ToText();
    }
    // Emptying the list makes each call report just the requests made since the one before; a test
    // that skips a call sees them added up.
    client.host.phone.requests.clear();
    return lines;
  }

  // The order of the members matters: the client takes its writable path from folder, and its log
  // hook writes to log. Both are built before it and destroyed after it, and the scope ends before
  // its client does.
  TestFolder folder;
  std::vector<std::string> log;
  std::vector<std::string> met;
  Client client;
  Client::Scope scope{client};
};
