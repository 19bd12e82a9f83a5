#pragma once

#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "base/client.h"
#include "host/gui/label.h"
#include "launch/assetServer.h"

// Installs a package that asks this server for its settings.
void InstallPackage(const std::string& folder, const Release& release, const AssetServer& server);

// One run of the client on a folder with "package" and "data", as far as the launcher needs it.
class LaunchRun {
 public:
  explicit LaunchRun(const std::string& folder, Platform platform = Platform::Desktop);

  // Frames until something holds.
  template <class Holds>
  LaunchRun& Until(Holds holds) {
    for (int frame = 0; !holds() && frame < kMostFrames; ++frame) Frame();
    EXPECT_TRUE(holds()) << "the screen says " << testing::PrintToString(Texts());
    return *this;
  }
  LaunchRun& UntilEntered() {
    return Until([this] { return entered; });
  }
  LaunchRun& UntilShown(const std::string& text) {
    return Until([&] { return FindText(text).Alive(); });
  }
  void Frame();

  LaunchRun& Press(const std::string& text);  // the button with this text
  std::vector<std::string> Texts() const;     // that are to be seen
  Ref<Label> FindText(const std::string& text) const;
  template <class T>
  Ref<T> Find() const {
    for (const Ref<Node>& node : Nodes(true)) {
      if (const Ref<T> found = node->As<T>(); found.Alive()) return found;
    }
    return {};
  }

  std::string Read(const std::string& path) const;  // "none" without the file

  Client client;
  bool entered = false;
  std::vector<std::string> log;

 private:
  static constexpr int kMostFrames = 50'000;

  std::vector<Ref<Node>> Nodes(bool hiddenToo) const;
};

// The game reads every file as the server has it, nothing that updates left behind is in its way,
// and the records say so.
void ExpectInstalled(const LaunchRun& run, const Release& release);
