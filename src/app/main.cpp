#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <iterator>
#include <memory>
#include <thread>
#include <vector>

#include "app/desktop/desk.h"
#include "app/desktop/heap.h"
#include "app/desktop/looksCheck.h"
#include "app/desktop/snapshot.h"
#include "app/desktop/window.h"
#include "app/game.h"
#include "app/options.h"
#include "app/replay.h"
#include "app/startOrder.h"
#include "app/stateLine.h"
#include "base/client.h"
#include "base/setting.h"
#include "core/text.h"
#include "launch/launch.h"
#include "link/loginData.h"
#include "screen/view/settingDataMgr.h"
#include "sim/practiceServer.h"

namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

bool IsServerOwn() { return loginData().Servers.empty() || practiceServer().IsListening(); }

// Runs clients, one after the other as long as they ask for a restart.
class Runner {
 public:
  explicit Runner(const Options& options) : m_Options(options) {
    if (!options.replay.empty()) m_Replay = Replay::Read(options.replay);
  }

  // False if a picture could not be saved or the replay has waited in vain.
  bool Run() {
    while (RunClient() == App::Ending::Restart) {
    }
    const std::string& missed = m_Replay.Missed();
    if (!missed.empty()) std::fprintf(stderr, "%s has not come\n", missed.c_str());
    if (m_Options.headless || !missed.empty()) {
      for (const std::string& text : m_ErrorTexts) {
        std::fprintf(stderr, "error: %s\n", text.c_str());
      }
      std::printf("state: %s\n", WithCounts(m_Shown, m_Errors).c_str());
    }
    return m_PicturesSaved && missed.empty();
  }

 private:
  App::Ending RunClient() {
    Client client(
        {.package = m_Options.package, .writable = m_Options.data, .device = m_Options.size});
    const Client::Scope scope(client);
    client.host.app.hooks.Count = [this](std::string_view error) { Note(error); };
    if (m_Options.seed) {
      constexpr std::int64_t kSomeNoon = 1'700'049'600;
      client.host.time.FixSeed(*m_Options.seed);
      client.host.time.SetWall(kSomeNoon);
    } else if (m_Options.headless) {
      client.host.time.SetWall(client.host.time.Wall());  // from here on it goes by frames
    }
    std::optional<desktop::Desk> desk;
    if (!m_Options.headless) desk.emplace(client.host);
    CreateModules(client);
    game().keepsAccounts = m_Options.KeepsAccounts();
    // The first press of the button begins the story. Replays play an account that has a role.
    if (!m_Options.headless && m_Options.replay.empty()) loginData().Account.clear();
    if (const int port = m_Options.serverPort) {
      const std::string& address = m_Options.serverAddress;
      loginData().Servers = {{1, address + ':' + std::to_string(port), address, port}};
    }
    launch().Start();

    App& app = client.host.app;
    if (m_Options.headless) {
      while (!IsOver(app)) StepHeadless(client);
    } else {
      RunWindow(client, *desk);
    }
    if (!m_Options.shot.empty() && app.GetEnding() != App::Ending::Restart) {
      SavePicture(client.host, m_Options.shot);
    }
    m_Snapshot.reset();
    m_Shown = StateLine();
    if (app.hooks.Destroy) app.Guard(app.hooks.Destroy);
    m_Errors += app.ErrorCount();
    return app.GetEnding();
  }

  // For the end of the run. Thousands may differ in a number only.
  void Note(std::string_view error) {
    constexpr std::size_t kMost = 20;
    if (m_ErrorTexts.size() == kMost || std::ranges::count(m_ErrorTexts, error)) return;
    m_ErrorTexts.emplace_back(error);
  }

  std::string WithCounts(const std::string& shown, int errors) const {
    return text::Format("%s frames=%d errors=%d", {shown, m_Frames, errors});
  }

  bool IsOver(const App& app) const {
    if (app.GetEnding() != App::Ending::None || !m_Replay.Missed().empty()) return true;
    if (m_Options.frames > 0) return m_Frames >= m_Options.frames;
    return m_Options.headless && !m_Options.replay.empty() && m_Replay.Done();
  }

  void Step(Client& client, int ms) {
    const auto state = [&] {
      return WithCounts(StateLine(), m_Errors + client.host.app.ErrorCount());
    };
    if (const auto picture = m_Replay.Play(client.host, state)) SavePicture(client.host, *picture);
    client.Step(ms);
    ++m_Frames;
  }

  // As fast as it goes, unless there is somebody outside to wait for.
  void StepHeadless(Client& client) {
    const auto began = Clock::now();
    Step(client, Host::kFrameMs);
    if (client.host.http.IsBusy() || !IsServerOwn()) {
      std::this_thread::sleep_until(began + milliseconds(Host::kFrameMs));
    }
  }

  // 60 steps a second with the time that has really passed, or 30 to save power.
  void RunWindow(Client& client, desktop::Desk& desk) {
    desktop::Window window("启程", client.host.app.DeviceSize());
    auto counted = Clock::now();  // up to here, in whole ms
    auto next = counted;
    while (!IsOver(client.host.app)) {
      const bool savesPower = settingDataMgr().SettingData.GetPowerSaving();
      const std::chrono::microseconds period(1'000'000 / (savesPower ? 30 : 60));
      next = std::max(next + period, Clock::now());
      ReadAhead(client.host, window, next);
      std::this_thread::sleep_until(next);
      const auto passed = std::chrono::duration_cast<milliseconds>(Clock::now() - counted);
      counted += passed;
      window.Feed(client.host);
      Step(client, static_cast<int>(passed.count()));
      desk.Follow();
      window.Show(client.host);
    }
  }

  // In the time before the next frame, but for as much as the last piece may take.
  void ReadAhead(Host& host, desktop::Window& window, Clock::time_point next) {
    const auto isOver = [last = next - milliseconds(7)] { return Clock::now() > last; };
    if (desktop::TouchAhead(isOver) && game().ReadAhead(isOver)) window.ReadAhead(host, isOver);
  }

  void SavePicture(Host& host, const std::string& file) {
    if (!m_Snapshot) m_Snapshot = std::make_unique<desktop::Snapshot>(host.app.DeviceSize());
    const Ref<Node> hidden = m_Options.bare ? host.gui.GetRoot() : Ref<Node>();
    if (hidden) hidden->SetVisible(false);
    m_Snapshot->Take(host);
    if (hidden) hidden->SetVisible(true);
    if (m_Snapshot->Save(file)) return;
    std::fprintf(stderr, "%s: the picture cannot be saved\n", file.c_str());
    m_PicturesSaved = false;
  }

  const Options& m_Options;
  Replay m_Replay;
  std::unique_ptr<desktop::Snapshot> m_Snapshot;  // of the running client
  bool m_PicturesSaved = true;
  std::string m_Shown;
  int m_Frames = 0;
  int m_Errors = 0;
  std::vector<std::string> m_ErrorTexts;  // each once
};

// Tells the mistakes of all tables, one a line. False if there are any.
bool CheckTables(const Options& options) {
  Client client({.package = options.package, .writable = options.data, .quiet = true});
  const Client::Scope scope(client);
  try {
    CreateModules(client);
    game().Enter();  // all windows are there
  } catch (const AssertError&) {
    // No client starts with such tables. The check tells why.
  }
  std::vector<std::string> mistakes = setting().CheckTables();
  std::ranges::move(desktop::LooksMistakes(client.host), std::back_inserter(mistakes));
  for (const std::string& mistake : mistakes) std::puts(mistake.c_str());
  for (const std::string& file : client.host.files.ListWritten("script/setting")) {
    const bool isHidden = std::filesystem::exists(options.package + '/' + file);
    std::printf("%s: that of %s %s\n", file.c_str(), options.data.c_str(),
                isHidden ? "hides the package's" : "is not in the package yet");
  }
  std::printf("mistakes: %zu\n", mistakes.size());
  return mistakes.empty();
}

}  // namespace

int main(int count, char** words) {
  desktop::UseLargePages();
  setenv("TZ", ":/etc/localtime", 0);  // or each date would look whether that file has changed
  if (std::count(words + 1, words + count, std::string_view("--help")) > 0) {
    std::fputs(Options::Usage(), stdout);
    return 0;
  }
  const std::optional<Options> options = Options::Parse(count, words);
  if (!options) return 2;
  try {
    return (options->check ? CheckTables(*options) : Runner(*options).Run()) ? 0 : 1;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
