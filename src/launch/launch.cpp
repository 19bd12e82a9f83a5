/*
 * Owns the launcher and replaces or drops it from a timer, since both are asked for from inside
 * the launcher's own code, which would otherwise be destroyed while it runs.
 */
#include "launch/launch.h"

#include <algorithm>

#include "base/client.h"
#include "launch/overlay.h"

Launch& launch() { return Client::Current().Get<Launch>(); }

void Launch::Start() {
  m_Inst = std::make_unique<clsLaunch>();
  m_Inst->Start();
}

void Launch::ReloadLaunch() {
  host().time.Call(0, false, [this] { Start(); });
}

void Launch::NoteDamaged(const std::string& file) {
  // One damaged file is enough to mark the update unfinished, so the list is not read again after
  // that.
  if (hasDamage) return;
  const std::vector<DigestEntry> installed = overlay::ReadInstalledList();
  hasDamage = std::ranges::count(installed, file, &DigestEntry::Name) > 0;
  if (hasDamage) overlay::MarkUnfinished();
}

void Launch::End() {
  host().time.Call(0, false, [this] { m_Inst = nullptr; });
}
