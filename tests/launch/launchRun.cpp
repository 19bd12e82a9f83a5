/*
 * Runs the launcher in a quiet client for tests. InstallPackage lays out the package folder, the
 * constructor adds the client's parts and starts the launcher, and each Frame then moves it on by
 * one step. Tests look for labels in the node tree, press them by their text, and finally compare
 * the files with a release.
 */
#include "launch/launchRun.h"

#include <chrono>
#include <thread>

#include "base/const.h"
#include "base/debugPrint.h"
#include "base/envConst.h"
#include "base/extension/sdk.h"
#include "base/extension/webApi.h"
#include "base/global.h"
#include "base/userHub.h"
#include "launch/launch.h"

void InstallPackage(const std::string& folder, const Release& release, const AssetServer& server) {
  // Only the package is replaced. Updates in the data folder stay, as when a newer package is
  // installed over them.
  std::filesystem::remove_all(folder + "/package");
  Files files("", folder + "/package");
  for (const auto& [path, text] : release.files) files.Write(path, text);
  files.Write("md5.txt", release.Md5Txt());
  files.Write("engine.ver", std::to_string(release.engine));
  files.Write("res.ver", std::to_string(release.res));
  files.Write("env.txt", "ENV_URL = \"" + server.Url("/env?") + "\"");
}

LaunchRun::LaunchRun(const std::string& folder, Platform platform)
    : client({.package = folder + "/package",
              .writable = folder + "/data",
              .platform = platform,
              .quiet = true}) {
  // The hooks keep a pointer to this object, so it must stay in place while the client lives. This
  // one is set first to catch what the parts log as they are added.
  client.host.app.hooks.Log = [this](std::string_view line) { log.emplace_back(line); };
  client.Add<DebugPrint>();
  client.Add<Classes>();
  client.Add<EnvSettings>();
  client.Add<Global>();
  client.Add<class Const>();
  client.Add<clsUserHub>();
  client.Add<LoginChoice>();
  client.Add<clsSdkTools>();
  Launch& launcher = client.Add<Launch>();
  // Set before Start, so that entering the game just raises a flag.
  launcher.EnterGame = [this] { entered = true; };
  const Client::Scope scope(client);
  launcher.Start();
}

void LaunchRun::Frame() {
  client.Step(Host::kFrameMs);
  // The client's time moves by steps, but a transfer needs real time, so a short wait keeps the
  // frames from racing ahead of it.
  if (client.host.http.IsBusy()) std::this_thread::sleep_for(std::chrono::microseconds(100));
}

std::vector<Ref<Node>> LaunchRun::Nodes(bool hiddenToo) const {
  std::vector<Ref<Node>> nodes;
  const auto walk = [&](const auto& self, const Ref<Node>& node) -> void {
    // A hidden node ends the walk here, which leaves out its children too, even those that are
    // visible themselves.
    if (!node.Alive() || !(hiddenToo || node->IsVisible())) return;
    nodes.push_back(node);
    for (const Ref<Node>& child : node->Children()) self(self, child);
  };
  walk(walk, client.host.gui.GetRoot());
  return nodes;
}

Ref<Label> LaunchRun::FindText(const std::string& text) const {
  for (const Ref<Node>& node : Nodes(false)) {
    const Ref<Label> label = node->As<Label>();
    // Part of the text is enough, and the first match wins, parents before children.
    if (label.Alive() && label->GetText().find(text) != std::string::npos) return label;
  }
  return {};
}

std::vector<std::string> LaunchRun::Texts() const {
  std::vector<std::string> texts;
  for (const Ref<Node>& node : Nodes(false)) {
    if (const Ref<Label> label = node->As<Label>(); label.Alive())
      texts.push_back(label->GetText());
  }
  return texts;
}

LaunchRun& LaunchRun::Press(const std::string& text) {
  const Ref<Label> label = FindText(text);
  EXPECT_TRUE(label.Alive()) << text;
  const Size size = label->GetSize();
  const Vec2 at = label->ConvertToWorldSpace(size.w / 2, size.h / 2);
  // The touch goes to the label's middle, so it reaches whatever takes touches there, such as a
  // button around the label. Down and up both come before the one frame.
  client.host.Inject(input::TouchDown{0, at.x, at.y});
  client.host.Inject(input::TouchUp{0, at.x, at.y});
  Frame();
  return *this;
}

std::string LaunchRun::Read(const std::string& path) const {
  return client.host.files.Read(path).value_or("none");
}

void ExpectInstalled(const LaunchRun& run, const Release& release) {
  for (const auto& [path, text] : release.files) {
    // Paths that an update refuses are never installed from it, so they can't be expected.
    if (!UpdatePath(path)) continue;
    EXPECT_EQ(run.Read(path), text) << path;
  }
  const std::string data = run.client.host.files.WritableDir();
  // Looks at the data folder alone: a file that an older update left there and the release lacks
  // is an error.
  const Files updated("", data);
  for (const char* folder : kOverlayFolders) {
    for (const std::string& path : updated.List(folder)) {
      EXPECT_TRUE(release.files.contains(path)) << path;
    }
  }
  EXPECT_EQ(run.Read("l_engine.ver"), std::to_string(release.engine));
  EXPECT_EQ(run.Read("l_res.ver"), std::to_string(release.res));
}
