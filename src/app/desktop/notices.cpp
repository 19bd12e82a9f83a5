#include "app/desktop/notices.h"

#include <cstdlib>

#include <dbus/dbus.h>

namespace desktop {

namespace {

// Over the bus of the session. Without one there is no desktop that could show it.
void Show(const Notices::Notice& notice) {
  if (!std::getenv("DBUS_SESSION_BUS_ADDRESS")) return;
  DBusConnection* const bus = dbus_bus_get(DBUS_BUS_SESSION, nullptr);
  if (!bus) return;
  dbus_connection_set_exit_on_disconnect(bus, false);
  constexpr const char* kService = "org.freedesktop.Notifications";
  DBusMessage* const call = dbus_message_new_method_call(
      kService, "/org/freedesktop/Notifications", kService, "Notify");
  const char *const app = "启程", *const icon = "", *const title = notice.title.c_str(),
                    *const content = notice.content.c_str();
  const dbus_uint32_t replaces = 0;
  const dbus_int32_t usualTime = -1;
  DBusMessageIter fields, list;
  dbus_message_iter_init_append(call, &fields);
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_STRING, &app);
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_UINT32, &replaces);
  for (const char* const* text : {&icon, &title, &content}) {
    dbus_message_iter_append_basic(&fields, DBUS_TYPE_STRING, text);
  }
  for (const char* const kind : {"s", "{sv}"}) {  // no buttons, no hints
    dbus_message_iter_open_container(&fields, DBUS_TYPE_ARRAY, kind, &list);
    dbus_message_iter_close_container(&fields, &list);
  }
  dbus_message_iter_append_basic(&fields, DBUS_TYPE_INT32, &usualTime);
  dbus_connection_send(bus, call, nullptr);
  dbus_connection_flush(bus);
  dbus_message_unref(call);
}

}  // namespace

void Notices::Follow(std::int64_t nowMs) {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000;
  for (auto next = m_Planned.begin(); next != m_Planned.end();) {
    const auto planned = next++;
    if (planned->second.due > nowMs) continue;
    Show(planned->second);
    planned->second.due += kDay;
    if (!planned->second.isDaily) m_Planned.erase(planned);
  }
}

}  // namespace desktop
