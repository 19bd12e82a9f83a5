#pragma once

#include <concepts>
#include <map>
#include <memory>
#include <string_view>

#include "base/row/rowWriter.h"

// Stands in a struct and names those of its fields that outlast the program:
//
//   struct MailBox {
//     LASTS(MailBox, mails)
//     std::vector<Table> mails;
//   };
//
// A State without this line begins anew in every run. The struct's name is its key in the file. A
// pointer always leads somewhere: what has lost its row is left out whole.
#define LASTS(Type, ...)                             \
  static constexpr std::string_view kKeptAs = #Type; \
  void Read(RowReader& in) {                         \
    FIELDS(in, __VA_ARGS__);                         \
    ExpectPointers(in, __VA_ARGS__);                 \
    in.IgnoreRest();                                 \
  }                                                  \
  void Write(RowWriter& out) const { WRITE_FIELDS(out, __VA_ARGS__); }

template <class... T>
void ExpectPointers(RowReader& in, const T&... fields) {
  const auto expect = [&in]<class Field>(const Field& field) {
    if constexpr (std::is_pointer_v<Field>) {
      if (!field) in.Complain("lacks what it is about");
    }
  };
  (expect(fields), ...);
}

// One object of each type, made when somebody first asks for it. What was kept of it is read then.
class States {
 public:
  template <class T, class... First>
  T& Get(First&... first) {
    State& state = m_All[&kOf<T>];
    if (!state.object) {
      if constexpr (std::constructible_from<T, First&...>) {
        state.object = std::make_shared<T>(first...);
      } else {
        state.object = std::make_shared<T>();
      }
      if constexpr (requires { T::kKeptAs; }) {
        static_cast<void>(&kIsNoted<T>);
        Claim(T::kKeptAs);
        state.name = T::kKeptAs;
        state.write = [](RowWriter& out, const void* object) {
          out.Write(*static_cast<const T*>(object));
        };
        Recall(state.name, RowReader::Into(*static_cast<T*>(state.object.get())));
      }
    }
    return *static_cast<T*>(state.object.get());
  }

  static bool IsKept(std::string_view name);  // by some feature

  void Read(RowReader& in) { m_Kept = in.Here().AsTable(); }
  void Write(RowWriter& out) const;

 private:
  struct State {
    void Write(RowWriter& out) const { write(out, object.get()); }

    std::shared_ptr<void> object;
    std::string_view name;
    void (*write)(RowWriter& out, const void* object) = nullptr;  // none if it does not last
  };

  void Recall(std::string_view name, RowReader::Target target);

  // Two files may each have a struct of their own under one name. Their type_info would be equal.
  template <class T>
  static constexpr char kOf = 0;
  void Claim(std::string_view name) const;  // fails if another one lasts under it
  static bool Note(std::string_view name);
  template <class T>
  static inline const bool kIsNoted = Note(T::kKeptAs);  // before main, for the table check

  std::map<const void*, State> m_All;
  Table m_Kept;  // by name, until it is asked for
};

// A row is kept by its id.
template <class Row>
concept KeptRow = requires(const Row& row) { Row::kTable.Find(row.id); };

template <KeptRow Row>
Value KeyOf(const Row& row) {
  return row.id;
}

template <KeptRow Row>
void ReadInto(RowReader& in, const Row*& target) {
  target = Row::kTable.Find(in.Here());
  in.Expect(target, "the id of a row");
}
