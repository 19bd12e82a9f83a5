#include "base/userHub.h"

#include "base/client.h"

clsUserHub& UserHub() { return Client::Current().Get<clsUserHub>(); }

void clsUserHub::AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                          bool needInit, std::source_location where) {
  for (const Name name : names) RegisterEvent(name);
  clsCoreObj::AddEvent(key, names, std::move(callback), needInit, where);
}
