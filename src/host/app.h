#pragma once

#include <exception>
#include <string>
#include <string_view>

#include "core/closure.h"

enum class Platform { Desktop, Android, Ios };

struct Size {
  double w = 0;
  double h = 0;

  friend bool operator==(Size, Size) = default;
};

// The life of the application, and the border that every callback into the game crosses.
class App {
 public:
  // What the game installs.
  struct Hooks {
    Closure<void()> EnterBackground;
    Closure<void()> EnterForeground;
    Closure<void()> Destroy;
    Closure<bool()> MayClose;  // the window; whoever says no asks the player
    Closure<void(const std::exception&)> Error;
    Closure<void(std::string_view)> Log;    // sees each line; its own errors are dropped
    Closure<void(std::string_view)> Count;  // gets the text of each error
  };
  Hooks hooks;

  App(Size device, Platform platform) : m_Device(device), m_Platform(platform) {}

  Size DeviceSize() const { return m_Device; }
  Platform GetPlatform() const { return m_Platform; }

  void Log(std::string_view line);
  void SetQuiet(bool quiet) { m_Quiet = quiet; }  // nothing on the console

  // Runs one callback. An exception ends only this callback and goes to the error hook.
  template <class Call>
  void Guard(Call&& call) {
    try {
      call();
    } catch (const std::exception& error) {
      Report(error);
    }
  }
  void Report(const std::exception& error);
  void LogError(std::string_view line);  // of what is left out, while the call goes on
  int ErrorCount() const { return m_Errors; }

  // Take effect at the end of the frame.
  void Quit() { m_Ending = Ending::Quit; }
  void Restart() { m_Ending = Ending::Restart; }
  enum class Ending { None, Quit, Restart };
  Ending GetEnding() const { return m_Ending; }

  int Fps() const { return m_Fps; }
  void ShowFps(bool on) { m_ShowFps = on; }
  bool IsFpsShown() const { return m_ShowFps; }
  void CountFrame(std::int64_t nowMs);

  // Recorded.
  bool alternatePackage = false;
  std::string resourcePrefix;

 private:
  void Count(std::string_view error);

  Size m_Device;
  Platform m_Platform;
  Ending m_Ending = Ending::None;
  bool m_Quiet = false;
  bool m_Reporting = false;
  bool m_Logging = false;
  bool m_ShowFps = false;
  int m_Errors = 0;
  int m_Fps = 0;
  int m_Frames = 0;
  std::int64_t m_SecondBegan = 0;
};
