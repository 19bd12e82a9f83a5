#pragma once

#include <concepts>
#include <cstdint>
#include <type_traits>
#include <typeinfo>
#include <utility>

#include "core/error.h"
#include "core/pool.h"

template <class Signature>
class Closure;

// A callback with all that it has captured, kept in the pool. Copies share it. It lasts for as long
// as it runs, so it may replace itself or end its holder.
template <class Result, class... Parameters>
class Closure<Result(Parameters...)> {
 public:
  Closure() = default;
  Closure(std::nullptr_t) {}
  template <class Call>
  requires(!std::same_as<Call, Closure> && std::is_invocable_r_v<Result, Call&, Parameters...>)
      Closure(Call call) {
    if constexpr (requires { call = nullptr; }) {
      if (!call) return;
    }
    m_Body = new BodyOf<Call>(std::move(call));
  }

  Closure(const Closure& other) noexcept : m_Body(other.m_Body) {
    if (m_Body) ++m_Body->refs;
  }
  Closure(Closure&& other) noexcept : m_Body(std::exchange(other.m_Body, nullptr)) {}
  Closure& operator=(Closure other) noexcept {
    std::swap(m_Body, other.m_Body);
    return *this;
  }
  ~Closure() {
    if (m_Body && --m_Body->refs == 0) delete m_Body;
  }

  explicit operator bool() const { return m_Body != nullptr; }
  // Of what it calls, for developers: a lambda's has that of the function around it.
  const char* TypeName() const { return m_Body ? typeid(*m_Body).name() : ""; }

  Result operator()(Parameters... given) const {
    Assert(m_Body, "call of an empty closure");
    const Closure running(*this);
    return running.m_Body->Run(std::forward<Parameters>(given)...);
  }

 private:
  struct Body : Pooled {
    virtual ~Body() = default;
    virtual Result Run(Parameters&&... given) = 0;

    std::uint32_t refs = 1;
  };
  template <class Call>
  struct BodyOf final : Body {
    explicit BodyOf(Call&& taken) : call(std::move(taken)) {}
    Result Run(Parameters&&... given) override {
      return static_cast<Result>(call(std::forward<Parameters>(given)...));
    }

    Call call;
  };

  Body* m_Body = nullptr;
};
