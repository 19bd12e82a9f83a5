#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/closure.h"
#include "core/nameMap.h"
#include "core/value.h"
#include "host/texture.h"

struct Host;

// What the game asks of the phone, and the phone's answers. No phone is here: requests are kept,
// and tests, the developer view or the desk answer them. Values and answers may hold tokens, so
// neither is logged.
class Phone {
 public:
  // What can be asked and with how many values; after the arrow the callback that may answer.
  struct Form {
    std::string_view request;
    std::size_t values;
  };
  static constexpr Form kForms[] = {
      // The channel SDK. Unasked it also calls OnLogout(code), OnCharge(code) and OnBackPress().
      {"gameInit", 0},   // -> OnInit(code, info)
      {"gameLogin", 0},  // -> OnLogin(code, token, user)
      {"gameExit", 0},
      {"setSdkDebugFlag", 1},
      {"userEnterGameScene", 0},
      // Role id, name, level, creation time, guild, balance, VIP level, server id, server name,
      // item, cost, order number, extra -> OnPay(code)
      {"pay", 13},
      // Uid, name, level, creation time, level-up time, guild, balance, VIP level, host id, server
      // name, kind, extra -> OnSubmitExtendData(code)
      {"submitExtendData", 12},

      {"batteryLevel", 0},        // -> OnBatteryChange(percent), which also comes unasked
      {"createNotification", 5},  // id, delay in s, title, content, repeat
      {"removeNotification", 1},  // id
      {"startSensor", 1},         // type -> SensorResultCallback(type, x, y, z, w), many times
      {"stopSensor", 0},
      {"screenshot", 2},   // width, height -> ImageScreenshotCallback(code, file), code 1 = done
      {"share", 6},        // platform, type, title, content, image, address
                           // -> SharedResultCallback(platform, text)
      {"playVideo", 1},    // file, over the whole screen -> NativeVideoCallback(event)
      {"storeReview", 1},  // store id
      {"openLink", 1},     // address, http and https only
      {"closeApp", 1},     // text of a dialog that closes the app
      {"voiceLogin", 3},   // address, user id, user name
      {"voiceStart", 0},
      {"voiceSend", 0},  // -> OnVoiceSent(seconds, address of the recording)
      {"voiceCancel", 0},
  };

  struct Request {
    Name name;
    std::vector<Value> values;
  };
  using Callback = Closure<void(const Args&)>;

  explicit Phone(Host& host) : m_Host(host) {}

  // Does what a desktop can do of it. Only a window has one.
  Closure<void(const Request&)> desk;

  void Ask(Name request, const Args& values = {});
  // The game's callback of this name; a later one replaces it.
  void On(Name answer, Callback callback) { m_Callbacks[answer] = std::move(callback); }

  // For tests and the developer view. An answer reaches its callback at the next results.
  void Answer(Name answer, const Args& values = {});
  std::vector<Request> requests;  // oldest first
  std::string sdkInfo;            // what the SDK tells of itself
  bool voiceBusy = false;         // a voice message is still being sent
  double wallet = 0;              // practice money, in yuan, from which a desktop pays

  // The film that covers the screen of a desktop: its planes, empty if there is none.
  const std::array<Hold<Texture>, 3>& ScreenFilm() const { return m_Film; }
  void EndFilm();  // whoever touches the screen has seen enough

  void Poll();  // for the frame: delivers answers

 private:
  void PlayFilm(const std::string& file);

  Host& m_Host;
  std::array<Hold<Texture>, 3> m_Film;
  int m_FilmId = 0;
  std::int64_t m_FilmSince = 0;
  NameMap<Callback> m_Callbacks;
  std::vector<Request> m_Answers;
};
