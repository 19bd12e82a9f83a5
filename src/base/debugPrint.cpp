/*
 * Logs lines by subject, with the switches kept in the current client's DebugPrint and given their
 * first values by its constructor.
 */
#include "base/debugPrint.h"

#include <string>

#include "base/client.h"
#include "base/tableText.h"

DebugPrint::DebugPrint() {
  const bool desktop = host().app.GetPlatform() == Platform::Desktop;
  for (const char* tag : {"ai", "boss_part", "collision", "combat"}) tags[tag] = false;
  for (const char* tag : {"drama", "guide"}) tags[tag] = desktop;
  for (const char* tag : {"net", "sdk"}) tags[tag] = true;
}

NameMap<bool>& XDEBUG_TAGS() { return Client::Current().Get<DebugPrint>().tags; }

bool IsDebugOn(Name tag) {
  // A tag without an entry counts as off.
  const bool* on = XDEBUG_TAGS().Find(tag);
  return on && *on;
}

// Does not look at the switch; callers test it first, as X_TABLE_DEBUG does before it writes the
// heading and the table.
void WriteDebugLine(Name tag, const Args& values) {
  std::string line = "[" + tag.Str() + "]";
  for (const Value& value : values) line += "\t" + value.ToText();
  host().app.Log(line);
}

void X_TABLE_DEBUG(Name tag, const Value& table, std::string_view name, bool oneLevel) {
  if (!IsDebugOn(tag)) return;
  WriteDebugLine(tag, {});
  table::print(table, name, oneLevel);
}
