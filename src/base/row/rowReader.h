#pragma once

#include <array>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/row/rowTable.h"
#include "core/closure.h"
#include "core/keyPlaces.h"
#include "core/nameMap.h"
#include "core/pool.h"
#include "core/vec.h"

// Fills C++ types from values; rowTable.h shows the use. What a field can be:
//
//   bool (also 0 and 1), whole and other numbers, Name, std::string, Value (anything), Id<Row>
//   Vec2, Vec3, std::pair, std::array     lists of just that length
//   std::vector, OneOrList, sets          a vector of structs also takes named entries, in order
//   std::map, std::unordered_map, NameMap, std::optional, std::shared_ptr<const T>
//   an enum                               by number; also by word if this stands beside it:
//                                           constexpr auto WordsOf(Shape) {
//                                             return std::array{"box", "ball"};  // 0, 1; "" for a
//                                             gap
//                                           }
//   any type with `void Read(RowReader&)` nested structs, rules, forms of its own
//
// A field that is absent keeps its default. Once a struct has asked for a field, an entry that it
// did not ask for is a mistake.

// Members, each read from the key of its name. One that begins in lower case also answers to the
// capital, so that `Name name` can stand for the key Name.
#define FIELDS(in, ...) READ_FIELDS(in, false, #__VA_ARGS__, __VA_ARGS__)
#define REQUIRED_FIELDS(in, ...) READ_FIELDS(in, true, #__VA_ARGS__, __VA_ARGS__)
#define READ_FIELDS(in, required, names, ...)                       \
  do {                                                              \
    static const auto kFieldKeys = RowReader::KeysOfMembers(names); \
    (in).Fields(kFieldKeys.data(), required, __VA_ARGS__);          \
  } while (false)

class RowReader {
 public:
  // Gives the text of a mistake, or an empty one.
  using LateCheck = Closure<std::string()>;
  struct Mistake {
    KeyPath keys;
    std::string text;
    LateCheck late;     // in place of the text: still to be asked
    std::string place;  // "file:line", if it is known better than by the keys

    std::string Describe() const;  // "[7].Levels[2].Life: expected a number, not true"
  };

  explicit RowReader(bool tableCheck = false) : m_TableCheck(tableCheck) {}

  // The value that is being read, and the key under which it stands.
  const Value& Here() const { return m_Step->value; }
  const Value& Key() const { return m_Step->key; }
  template <class T>
  void Key(T& target) {
    Convert(Key(), target);
  }

  // A field under a key that is not the name of its member. False if it is absent.
  template <class T>
  bool Field(const Value& key, T& target) {
    return ReadField(key, Into(target));
  }
  template <class T>
  void Required(const Value& key, T& target) {
    if (!Field(key, target)) Missing(key);
  }
  // The fields of a struct that is written as a list; the first `required` have to be there.
  template <class... T>
  void Items(int required, T&... targets) {
    ReadItems(required, {Into(targets)...});
  }
  // All entries that no field has taken so far, into a map or a vector.
  template <class T>
  void Rest(T& target) {
    Convert(TakeRest(), target);
  }
  void IgnoreRest();
  // For forms of their own: reads Here(), or a value made of it, as another type.
  template <class T>
  void Convert(const Value& value, T& target) {
    Enter(Key(), value, Into(target), false);
  }

  // A mistake in the value that is being read, or in one of its fields.
  void Complain(std::string text);
  void Complain(const Value& field, std::string text);
  bool Expect(bool holds, std::string_view kind);  // "expected <kind>, not <the value>"
  // A check that looks at other rows, which Read must not do. Only the table check runs it, after
  // all tables are read. Let it hold copies: the struct may have moved by then.
  void CheckLater(LateCheck check);
  void CheckLater(const Value& field, LateCheck check);
  bool IsTableCheck() const { return m_TableCheck; }
  // For the table check alone: these fields, if present, have to read as a T, such as an Id of a
  // row that the code finds by name.
  template <class T>
  void CheckAs(std::initializer_list<Name> fields) {
    for (const Name field : fields) {
      T checked{};
      Value known;
      m_TableCheck ? Field(field, checked) : Field(field, known);
    }
  }

  // For the table check alone: these fields may hold no other numbers.
  void CheckWithin(std::initializer_list<Name> fields, double least,
                   double most = std::numeric_limits<double>::infinity());

  // For a value that knows its own lines, as a rule does: what `read` finds wrong, at once or
  // later, is told for this one.
  void AtLine(Name file, int line, const Closure<void()>& read);

  // What the macros, the conversions below and the owner of the rows stand on.

  struct Target {
    void* object;
    void (*read)(RowReader&, void* object);
  };
  template <class T>
  static Target Into(T& target) {
    return {&target, &ReadErased<T>};
  }
  template <class T>
  static void ReadErased(RowReader& in, void* object);

  struct MemberKeys {
    Name own;
    Name capital;
  };
  static std::vector<MemberKeys> KeysOfMembers(std::string_view names);
  template <class... T>
  void Fields(const MemberKeys* keys, bool required, T&... targets) {
    ReadFields(keys, required, {Into(targets)...});
  }

  // Reads a value one level down, or on this level.
  void Enter(const Value& key, const Value& value, Target target, bool down = true);
  // The key and the value of an entry, or an element. False if it is to be left out.
  bool ReadKey(const Value& key, Target target);
  bool ReadElement(const Value& key, const Value& value, Target target);
  bool ExpectList(std::size_t length);
  std::optional<double> Whole(double least, double most);
  std::optional<std::size_t> Word(std::span<const char* const> words);

  std::vector<Mistake> mistakes;
  std::vector<Mistake> lateChecks;
  // If set, an element with a mistake is left out, and that is told here.
  std::vector<Mistake>* leftOut = nullptr;
  Value computed;  // if set, stands for what is only known when a rule runs: it fits any field

 private:
  struct Step {
    const Value& key;
    const Value& value;
    Step* outer;
    bool down;
    std::size_t firstTaken;  // in m_Taken
    bool hasFields = false;
    bool restTaken = false;
  };

  bool ReadField(const Value& key, Target target);
  void ReadFields(const MemberKeys* keys, bool required, std::initializer_list<Target> targets);
  void ReadItems(int required, std::initializer_list<Target> targets);
  void Missing(const Value& key);
  bool IsTaken(const Value& entry) const;
  Value TakeRest();
  void RefuseRest();
  bool IsSound(std::size_t mistakesBefore);
  KeyPath Keys() const;

  const bool m_TableCheck;
  Step* m_Step = nullptr;
  PoolVector<const Value*> m_Taken;  // entries of the open tables that fields have read
};

// At run time, as for the options of a rule or a creation record. A mistake raises an AssertError
// that begins with `what`.
void ReadOrFail(const Value& value, RowReader::Target target, std::string_view what);
template <class T>
T ReadAs(const Value& value, std::string_view what) {
  T result{};
  ReadOrFail(value, RowReader::Into(result), what);
  return result;
}

void ReadInto(RowReader& in, bool& target);
void ReadInto(RowReader& in, double& target);
void ReadInto(RowReader& in, float& target);
void ReadInto(RowReader& in, Name& target);
void ReadInto(RowReader& in, std::string& target);
void ReadInto(RowReader& in, Value& target);
void ReadInto(RowReader& in, Table& target);
void ReadInto(RowReader& in, Vec2& target);
void ReadInto(RowReader& in, Vec3& target);

template <class T>
concept ReadsItself = requires(T& target, RowReader& in) {
  target.Read(in);
};

template <ReadsItself T>
void ReadInto(RowReader& in, T& target) {
  target.Read(in);
}

template <std::integral T>
void ReadInto(RowReader& in, T& target) {
  using Limits = std::numeric_limits<T>;
  const auto number =
      in.Whole(static_cast<double>(Limits::min()), static_cast<double>(Limits::max()));
  if (number) target = static_cast<T>(*number);
}

template <class T>
requires std::is_enum_v<T>
void ReadInto(RowReader& in, T& target) {
  auto number = static_cast<std::underlying_type_t<T>>(target);
  if constexpr (requires { WordsOf(target); }) {
    number = static_cast<decltype(number)>(in.Word(WordsOf(target)).value_or(number));
  } else {
    ReadInto(in, number);
  }
  target = static_cast<T>(number);
}

template <class T>
void ReadInto(RowReader& in, std::optional<T>& target) {
  if (!in.Here().IsNothing()) in.Convert(in.Here(), target.emplace());
}

template <class T>
void ReadInto(RowReader& in, std::shared_ptr<T>& target) {
  auto made = std::make_shared<std::remove_const_t<T>>();
  in.Convert(in.Here(), *made);
  target = std::move(made);
}

template <class A, class B>
void ReadInto(RowReader& in, std::pair<A, B>& target) {
  if (in.ExpectList(2)) in.Items(2, target.first, target.second);
}

template <class T, std::size_t N>
void ReadInto(RowReader& in, std::array<T, N>& target) {
  if (!in.ExpectList(N)) return;
  for (std::size_t i = 0; i < N; ++i) in.Field(i + 1, target[i]);
}

template <class T>
void ReadInto(RowReader& in, std::vector<T>& target) {
  if (!in.Expect(in.Here().IsTable(), "a list")) return;
  target.clear();
  target.reserve(in.Here().AsTable().Size());
  for (const auto& [key, value] : in.Here()) {
    if (!key.IsNumber() && !(ReadsItself<T> && value.IsTable())) {
      in.Complain(key, "expected an entry without a name");
      continue;
    }
    T element{};
    if (in.ReadElement(key, value, RowReader::Into(element))) target.push_back(std::move(element));
  }
}

// A table of plain values is the list, unless it reads as one element, as a point does.
template <class T>
void ReadInto(RowReader& in, OneOrList<T>& target) {
  const Value& value = in.Here();
  bool isList = value[1].IsTable() || (value.IsTable() && value.AsTable().Empty());
  if (!isList && !value[1].IsNothing()) {
    RowReader trial;
    T element{};
    trial.Enter(in.Key(), value, RowReader::Into(element));
    isList = std::same_as<T, Value> || !trial.mistakes.empty();
  }
  if (isList) return ReadInto(in, static_cast<std::vector<T>&>(target));
  target.clear();
  in.Convert(value, target.emplace_back());
}

template <class Key, class Map>
void ReadEntriesInto(RowReader& in, Map& target) {
  if (!in.Expect(in.Here().IsTable(), "a table")) return;
  target = Map();
  for (const auto& [key, value] : in.Here()) {
    Key typed{};
    if (!in.ReadKey(key, RowReader::Into(typed)) ||
        in.ReadElement(key, value, RowReader::Into(target[typed]))) {
      continue;
    }
    if constexpr (requires { target.erase(typed); }) {
      target.erase(typed);
    } else {
      target.Erase(typed);
    }
  }
}

template <class T>
void ReadInto(RowReader& in, NameMap<T>& target) {
  ReadEntriesInto<Name>(in, target);
}

// The maps and sets of the standard library.
template <class T>
requires requires { typename T::key_type; }
void ReadInto(RowReader& in, T& target) {
  if constexpr (requires { typename T::mapped_type; }) {
    ReadEntriesInto<typename T::key_type>(in, target);
  } else {
    std::vector<typename T::key_type> keys;
    ReadInto(in, keys);
    target = T(keys.begin(), keys.end());
  }
}

template <class T>
void RowReader::ReadErased(RowReader& in, void* object) {
  ReadInto(in, *static_cast<T*>(object));
}

template <class Row>
RowSource::Maker MakerOf() {
  return {[]() -> void* { return new Row(); }, &RowReader::ReadErased<Row>,
          [](void* row) { delete static_cast<Row*>(row); }};
}
