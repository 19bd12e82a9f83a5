#pragma once

#include <concepts>
#include <memory>
#include <utility>
#include <vector>

#include "base/guarded.h"
#include "base/module.h"
#include "core/error.h"
#include "host/host.h"

// One running client: its host and its modules. Any number of them live in one process; code always
// speaks to the current one, through the accessor that each module's header offers.
class Client {
 public:
  explicit Client(const HostOptions& options) : host(options) {}
  ~Client();
  Client(const Client&) = delete;
  Client& operator=(const Client&) = delete;

  Host host;

  template <std::derived_from<Module> T, class... Arguments>
  T& Add(Arguments&&... arguments) {
    const Scope scope(*this);
    auto owned = std::make_unique<T>(std::forward<Arguments>(arguments)...);
    T& module = *owned;
    Provide<T>(module);
    m_Modules.push_back(std::move(owned));
    return module;
  }

  // Lets a module answer for a service that a lower room declares.
  template <class Service>
  void Provide(Service& module) {
    const std::size_t place = Place<Service>();
    if (place >= m_Places.size()) m_Places.resize(place + 1);
    m_Places[place] = &module;
  }

  template <class T>
  T& Get() const {
    const std::size_t place = Place<T>();
    if (place >= m_Places.size() || !m_Places[place]) [[unlikely]]
      Fail("module not created");
    return *static_cast<T*>(m_Places[place]);
  }

  template <class Do>
  void ForEachModule(Do act) {
    for (std::size_t i = 0; i < m_Modules.size(); ++i) act(*m_Modules[i]);
  }

  // Frees an object at the end of the frame, so that it may go inside its own callback.
  void Bury(std::unique_ptr<Tracked> object) { m_Buried.push_back(std::move(object)); }

  void Step(int ms);     // one frame
  void Advance(int ms);  // frames of 33 ms and a shorter last one

  static Client& Current() {
    if (!s_Current) [[unlikely]]
      Fail("no client is current");
    return *s_Current;
  }

  // Makes a client the current one for a while.
  class Scope {
   public:
    explicit Scope(Client& client) : m_Outer(std::exchange(s_Current, &client)) {}
    ~Scope() { s_Current = m_Outer; }
    Scope(const Scope&) = delete;
    Scope& operator=(const Scope&) = delete;

   private:
    Client* m_Outer;
  };

 private:
  template <class T>
  static std::size_t Place() {
    static const std::size_t place = s_PlaceCount++;
    return place;
  }

  static inline Client* s_Current = nullptr;
  static inline std::size_t s_PlaceCount = 0;

  std::vector<std::unique_ptr<Module>> m_Modules;
  std::vector<std::unique_ptr<Tracked>> m_Buried;
  std::vector<void*> m_Places;
};

inline Host& host() { return Client::Current().host; }

// Logout: every module forgets the player.
void ClearClientData();

// Ends an object that its owner gives up, perhaps in one of the object's own callbacks. It goes
// even if its end fails.
template <class T>
void Destroy(std::unique_ptr<T>& owner) {
  if (!owner) return;
  std::unique_ptr<T> object = std::move(owner);
  Guarded([&] { object->OnDestroy(); });
  Client::Current().Bury(std::move(object));
}
