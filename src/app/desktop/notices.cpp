#include "app/desktop/notices.h"

#include <cstdlib>
#include <thread>

#include <dbus/dbus.h>

namespace desktop {

namespace {

// What looks like markup is text, whether or not this desktop knows any.
std::string Plain(const std::string& text) {
  std::string plain;
  for (const char c : text) {
    if (c == '<') {
      plain += "＜";
    } else if (c == '&') {
      plain += "＆";
    } else {
      plain += c;
    }
  }
  return plain;
}

constexpr const char* kBus = "org.freedesktop.DBus";
constexpr const char* kService = "org.freedesktop.Notifications";

// Nobody waits for an answer, also not to the greeting: until that comes the library's own
// dbus_bus_get holds a lock, which the window needs when it closes.
void Send(const std::string& address, const std::string& title, const std::string& content) {
  for (const std::string& text : {title, content}) {
    if (!dbus_validate_utf8(text.c_str(), nullptr)) return;  // the library would end the program
  }
  DBusConnection* const bus = dbus_connection_open_private(address.c_str(), nullptr);
  if (!bus) return;
  DBusMessage* const greeting =
      dbus_message_new_method_call(kBus, "/org/freedesktop/DBus", kBus, "Hello");
  DBusMessage* const call =
      dbus_message_new_method_call(kService, "/org/freedesktop/Notifications", kService, "Notify");
  dbus_message_set_no_reply(call, true);
  const char *const app = "启程", *const icon = "", *const summary = title.c_str(),
                    *const body = content.c_str();
  const dbus_uint32_t replaces = 0;
  const dbus_int32_t usualTime = -1;
  DBusMessageIter fields, list;
  dbus_message_iter_init_append(call, &fields);
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_STRING, &app);
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_UINT32, &replaces);
  for (const char* const* text : {&icon, &summary, &body}) {
    dbus_message_iter_append_basic(&fields, DBUS_TYPE_STRING, text);
  }
  for (const char* const kind : {"s", "{sv}"}) {  // no buttons, no hints
    dbus_message_iter_open_container(&fields, DBUS_TYPE_ARRAY, kind, &list);
    dbus_message_iter_close_container(&fields, &list);
  }
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_INT32, &usualTime);
  for (DBusMessage* const message : {greeting, call}) {
    dbus_connection_send(bus, message, nullptr);
    dbus_message_unref(message);
  }
  dbus_connection_flush(bus);
  dbus_connection_close(bus);
  dbus_connection_unref(bus);
}

}  // namespace

// Beside the frames: a bus that doesn't answer would hold them up.
void Notices::OnDesktop(const Notice& notice) {
  const char* const address = std::getenv("DBUS_SESSION_BUS_ADDRESS");
  if (!address) return;
  std::thread(Send, std::string(address), notice.title, Plain(notice.content)).detach();
}

void Notices::Follow(std::int64_t nowMs) {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000;
  for (auto next = m_Planned.begin(); next != m_Planned.end();) {
    const auto planned = next++;
    Notice& notice = planned->second;
    if (notice.due > nowMs) continue;
    m_Show(notice);
    while (notice.isDaily && notice.due <= nowMs) notice.due += kDay;
    if (!notice.isDaily) m_Planned.erase(planned);
  }
}

}  // namespace desktop
