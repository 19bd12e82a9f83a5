#include "base/eventMgr.h"

#include "base/client.h"

clsEventMgr& EventMgr() { return Client::Current().Get<clsEventMgr>(); }

void clsEventMgr::AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                           bool needInit) {
  for (Name name : names) RegisterEvent(name);
  // Every subscription comes from this one statement, so a key in use is refused.
  clsCoreObj::AddEvent(key, names, std::move(callback), needInit);
}
