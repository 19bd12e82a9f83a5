#pragma once

#include "base/clsCoreObj.h"

// The client-wide hub for events that are not tied to one record. Any name may be subscribed; one
// key holds one subscription until it is removed.
class clsEventMgr : public clsCoreObj, public Module {
  GAME_CLASS(clsEventMgr, clsCoreObj)

 public:
  void AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                bool needInit = false);
};

clsEventMgr& EventMgr();
