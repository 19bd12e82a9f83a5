#pragma once

#include <cstdint>
#include <optional>

#include "app/desktop/notices.h"
#include "host/app.h"
#include "host/phone.h"

struct Host;

namespace desktop {

// Does what the game asks of a phone, as far as a desktop can: opens web pages, puts what is shared
// on the clipboard, takes pictures, reads the battery, shows notices. Of a voice message it only
// knows how long it would be.
class Desk {
 public:
  explicit Desk(Host& host);
  ~Desk();
  Desk(const Desk&) = delete;

  // After each step of the host: the notices that are due, and the picture that was asked for.
  void Follow();

 private:
  void Do(const Phone::Request& request);

  Host& m_Host;
  std::optional<Size> m_Picture;
  std::int64_t m_VoiceBegan = 0;  // ms
  Notices m_Notices;
};

}  // namespace desktop
