/*
 * Keeps subscriptions by event name and calls them when an event is raised. One AddEvent shares a
 * single subscription among all its names, and RemoveEvent and HasEvent go by its key. A name must
 * be declared before it is subscribed to, either in the class data or, where that has no events,
 * in the object's own set of names.
 */
#include "base/clsListener.h"

#include <cstring>

#include "base/classData.h"
#include "base/guarded.h"

void clsListener::DispatchEvent(Name name, const Args& values) {
  auto* subscriptions = m_Events.Find(name);
  if (!subscriptions) return;
  const Raised raised{*this, name, values};
  subscriptions->Walk(
      [&](const std::shared_ptr<Subscription>& s) { Guarded([&] { s->callback(raised); }); });
}

bool clsListener::HasSubscriber(Name name) const {
  const auto* subscriptions = m_Events.Find(name);
  return subscriptions && !subscriptions->Empty();
}

bool clsListener::IsDeclared(Name name) const {
  return m_OwnNames ? m_OwnNames->Has(name) : Data().IsEvent(name);
}

void clsListener::RegisterEvent(Name name) {
  if (Data().HasEvents()) {
    Data().RegisterEvent(name);
    return;
  }
  if (!m_OwnNames) m_OwnNames = std::make_unique<NameMap<bool>>();
  (*m_OwnNames)[name] = true;
}

template <class Fits>
bool clsListener::AnySubscription(Fits fits) const {
  for (const auto& [name, subscriptions] : m_Events) {
    if (const_cast<SafeList<std::shared_ptr<Subscription>>&>(subscriptions)
            .Find([&](const std::shared_ptr<Subscription>& s) { return fits(*s); })) {
      return true;
    }
  }
  return false;
}

void clsListener::AddEvent(const Value& key, const std::vector<Name>& names, EventCallback callback,
                           bool needInit, std::source_location where) {
  // The same key from the same place in the source is a repeat, while one key may subscribe from
  // several places. File names are compared as text, since equal names need not share a pointer.
  const bool again = AnySubscription([&](const Subscription& s) {
    return s.key == key && s.where.line() == where.line() && s.where.column() == where.column() &&
           std::strcmp(s.where.file_name(), where.file_name()) == 0;
  });
  Assert(!again, "重复添加事件", where);
  // All names are checked before the first is stored, so a refused call subscribes to nothing.
  for (Name name : names) {
    if (!IsDeclared(name)) Fail("错误的事件注册，没有该事件：" + name.Str(), where);
  }
  const auto subscription = MakePooled<Subscription>(Subscription{key, std::move(callback), where});
  for (Name name : names) {
    auto& subscriptions = m_Events[name];  // a name listed twice is still told once
    if (!subscriptions.Find([&](const auto& s) { return s == subscription; })) {
      subscriptions.Add(subscription);
    }
  }
  if (!needInit) return;
  const Ref<clsListener> alive(this);
  for (Name name : names) {
    // An earlier callback may have destroyed this listener, so this is asked before *this is used
    // again. The local shared pointer keeps the callback itself alive.
    if (!alive.Alive()) return;
    subscription->callback({*this, name, Args()});
  }
}

void clsListener::RemoveEvent(const Value& key) {
  for (auto& [name, subscriptions] : m_Events) {
    subscriptions.RemoveIf([&](const std::shared_ptr<Subscription>& s) { return s->key == key; });
  }
}

bool clsListener::HasEvent(const Value& key) const {
  return AnySubscription([&](const Subscription& s) { return s.key == key; });
}

void clsListener::ClearEvent() { m_Events.Clear(); }

int clsListener::CountSubscriptions() const {
  int count = 0;
  // Giving false keeps the search going through every list. A subscription to three names
  // therefore counts as three.
  AnySubscription([&](const Subscription&) {
    ++count;
    return false;
  });
  return count;
}
