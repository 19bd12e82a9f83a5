#pragma once

#include <initializer_list>
#include <memory>
#include <source_location>
#include <vector>

#include "base/clsObject.h"
#include "core/closure.h"
#include "core/nameMap.h"
#include "core/safeList.h"

class clsListener;

// What a subscriber gets: who raised which event, and the values that came with it.
struct Raised {
  clsListener& source;
  Name name;
  const Args& values;

  const Value& operator[](std::size_t i) const { return values[i]; }
};

using EventCallback = Closure<void(const Raised&)>;

// Declares an event name that the class raises.
#define GAME_EVENT(Event) static inline const Name event_##Event = Class().DeclareEvent(#Event);

// An object with named events. Others subscribe under a key of their own choosing and drop all that
// they subscribed under that key in one call.
class clsListener : public clsObject {
  GAME_CLASS(clsListener, clsObject)

 public:
  // Calls every subscriber of that name at once. One that is removed on the way is skipped; one
  // that fails is reported and stops neither the others nor the caller.
  void DispatchEvent(Name name, const Args& values = {});
  bool HasSubscriber(Name name) const;

  // Declares a name on the class of this object, for all classes that share its set.
  void RegisterEvent(Name name);

  // One statement may subscribe once under a key until that key is removed. `needInit` calls back
  // at once for every name, without a value.
  void AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                bool needInit = false,
                std::source_location where = std::source_location::current());
  void RemoveEvent(const Value& key);
  bool HasEvent(const Value& key) const;
  void ClearEvent();
  int CountSubscriptions() const;

 private:
  struct Subscription {
    Value key;
    EventCallback callback;
    std::source_location where;
  };

  template <class Fits>
  bool AnySubscription(Fits fits) const;
  bool IsDeclared(Name name) const;

  NameMap<SafeList<std::shared_ptr<Subscription>>> m_Events;
  std::unique_ptr<NameMap<bool>> m_OwnNames;  // only where no class of the chain declares any
};
