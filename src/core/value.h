#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <iterator>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "core/handle.h"
#include "core/name.h"

class Args;
class Table;
class Value;
struct TableData;
struct TableEntry;

using Function = std::function<Value(const Args&)>;

struct FunctionData {
  std::uint32_t refs;
  Function call;
};

// Any value that configuration, messages, creation records and events carry. Texts, tables and
// functions are shared by reference, objects are held weakly. Only nothing and false count as
// false: 0 and the empty text are true.
class Value {
 public:
  enum class Kind : std::uint8_t { Nothing, Bool, Number, Text, Table, Function, Object };

  constexpr Value() noexcept : m_Number(0), m_Kind(Kind::Nothing) {}
  Value(std::same_as<bool> auto truth) noexcept : m_Bits(truth), m_Kind(Kind::Bool) {}
  template <class T>
  requires(std::is_arithmetic_v<T> && !std::same_as<T, bool>) Value(T number)
  noexcept : m_Number(static_cast<double>(number)), m_Kind(Kind::Number) {}
  Value(Name name) noexcept : m_Text(name.Data()), m_Kind(Kind::Text) { Take(); }
  Value(std::string_view text) : m_Text(TextData::Make(text, HashText(text))), m_Kind(Kind::Text) {}
  Value(const char* text) : Value(std::string_view(text)) {}
  Value(const std::string& text) : Value(std::string_view(text)) {}
  Value(const Table& table) noexcept;
  explicit Value(Function function)
      : m_Function(new FunctionData{1, std::move(function)}), m_Kind(Kind::Function) {}
  template <class T>
  Value(const Ref<T>& object) noexcept : Value(object.Get()) {}
  template <std::derived_from<Tracked> T>
  Value(T* object) noexcept : m_Number(0), m_Kind(Kind::Nothing) {
    if (!object) return;
    m_Anchor = object->GetAnchor();
    m_Kind = Kind::Object;
    Take();
  }

  Value(const Value& other) noexcept : m_Bits(other.m_Bits), m_Kind(other.m_Kind) { Take(); }
  Value(Value&& other) noexcept
      : m_Bits(other.m_Bits), m_Kind(std::exchange(other.m_Kind, Kind::Nothing)) {}
  Value& operator=(const Value& other) noexcept {
    Value copy(other);
    Swap(copy);
    return *this;
  }
  Value& operator=(Value&& other) noexcept {
    Value taken(std::move(other));
    Swap(taken);
    return *this;
  }
  ~Value() { Drop(); }

  Kind GetKind() const { return m_Kind; }
  bool IsNothing() const { return m_Kind == Kind::Nothing; }
  bool IsBool() const { return m_Kind == Kind::Bool; }
  bool IsNumber() const { return m_Kind == Kind::Number; }
  bool IsText() const { return m_Kind == Kind::Text; }
  bool IsTable() const { return m_Kind == Kind::Table; }
  bool IsFunction() const { return m_Kind == Kind::Function; }
  bool IsObject() const { return m_Kind == Kind::Object; }
  explicit operator bool() const { return m_Kind > Kind::Bool || (m_Kind == Kind::Bool && m_Bits); }

  // Each reads a value of its own kind; of any other kind it gives `otherwise` or an empty value.
  double Number(double otherwise = 0) const { return IsNumber() ? m_Number : otherwise; }
  int Int(int otherwise = 0) const;
  std::string_view Text() const { return IsText() ? m_Text->View() : std::string_view(); }
  Name AsName() const;
  // For a text from outside, since names live for ever: empty unless there is such a name already.
  Name AsKnownName() const;
  ::Table AsTable() const;  // a new empty table when this is none
  template <class T>
  Ref<T> Object() const {
    return IsObject() ? Ref<T>(dynamic_cast<T*>(m_Anchor->object)) : Ref<T>();
  }
  Value Call(const Args& args) const;  // nothing when this is no function
  template <class T>
  const T* Target() const {  // what a function was made of, if that is a T
    return IsFunction() ? m_Function->call.template target<T>() : nullptr;
  }

  // Reading on through tables: every missing step reads as nothing.
  const Value& operator[](Name key) const;
  const Value& operator[](std::string_view key) const;
  const Value& operator[](const char* key) const { return (*this)[std::string_view(key)]; }
  const Value& operator[](const Value& key) const;
  template <std::integral T>
  const Value& operator[](T key) const {
    return At(static_cast<double>(key));
  }
  // Walking a table value; anything else has no entries.
  class TableWalk begin() const;
  std::default_sentinel_t end() const { return {}; }

  // The text form: numbers with at most 14 significant digits, "true", "false", "nil"; tables,
  // functions and objects by kind and identity.
  std::string ToText() const;
  const void* Identity() const { return m_Kind > Kind::Number ? m_Pointer : nullptr; }
  std::uint32_t Hash() const;

  static const Value& None();

  // Numbers and texts compare by content, everything shared by identity.
  friend bool operator==(const Value& a, const Value& b) {
    if (a.m_Kind != b.m_Kind) return false;
    switch (a.m_Kind) {
      case Kind::Nothing: return true;
      case Kind::Bool: return a.m_Bits == b.m_Bits;
      case Kind::Number: return a.m_Number == b.m_Number;
      case Kind::Text: return SameText(a.m_Text, b.m_Text);
      default: return a.m_Pointer == b.m_Pointer;
    }
  }

 private:
  friend class ::Table;
  friend struct TableData;

  explicit Value(TableData* taken) noexcept : m_Table(taken), m_Kind(Kind::Table) {}

  const Value& At(double key) const;

  // Everything shared begins with its count, the anchor aside.
  void Take() noexcept {
    if (m_Kind <= Kind::Number) return;
    if (m_Kind == Kind::Object) {
      ++m_Anchor->refs;
    } else {
      ++*static_cast<std::uint32_t*>(m_Pointer);
    }
  }
  void Drop() noexcept {
    if (m_Kind > Kind::Number) DropShared();
  }
  void DropShared() noexcept;
  void Swap(Value& other) noexcept {
    std::swap(m_Bits, other.m_Bits);
    std::swap(m_Kind, other.m_Kind);
  }

  union {
    std::uint64_t m_Bits;  // also a bool: a word read right after a byte was written would stall
    double m_Number;
    void* m_Pointer;
    const TextData* m_Text;
    TableData* m_Table;
    FunctionData* m_Function;
    Anchor* m_Anchor;
  };
  Kind m_Kind;
};

static_assert(sizeof(Value) == 16);

// The arguments of a call, by position from 0. Reading past the end gives nothing.
class Args {
 public:
  Args() = default;
  Args(std::span<const Value> values) : m_Values(values) {}
  // Only for a call: the list ends with it.
  Args(std::initializer_list<Value> values [[clang::lifetimebound]])
      : m_Values(values.begin(), values.size()) {}

  std::size_t Count() const { return m_Values.size(); }
  const Value& operator[](std::size_t i) const {
    return i < m_Values.size() ? m_Values[i] : Value::None();
  }
  Args From(std::size_t first) const {
    return first < Count() ? Args(m_Values.subspan(first)) : Args();
  }
  auto begin() const { return m_Values.begin(); }
  auto end() const { return m_Values.end(); }

 private:
  std::span<const Value> m_Values;
};

template <>
struct std::hash<Value> {
  std::size_t operator()(const Value& value) const { return value.Hash(); }
};

#include "core/table.h"
