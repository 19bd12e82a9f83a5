#pragma once

#include <algorithm>

#include "base/row/rowReader.h"
#include "base/rule/ruleNode.h"

// How C++ parameters and results meet the values of rules. ruleBook.h lists the types.

// A shared object inside a value, so that it can pass from one entry to another or wait in a table.
template <class T>
struct Boxed {
  std::shared_ptr<T> object;

  Value operator()(const Args&) const { return {}; }
};

template <class T>
Value Box(std::shared_ptr<T> object) {
  return object ? Value(Function(Boxed<T>{std::move(object)})) : Value();
}

template <class T>
std::shared_ptr<T> Unbox(const Value& value) {  // null if it holds none
  const Boxed<T>* boxed = value.Target<Boxed<T>>();
  return boxed ? boxed->object : nullptr;
}

struct RuleParameter {
  RuleType type;
  bool optional;
  // Converts an argument that is known at load. Null where it stays a value.
  std::shared_ptr<const void> (*convert)(RowReader&, const Value& label, const Value& argument);
};

namespace rule {

template <class T, template <class...> class Template>
inline constexpr bool kIs = false;
template <template <class...> class Template, class... T>
inline constexpr bool kIs<Template<T...>, Template> = true;

template <class T>
concept Worded = requires(T value) {
  WordsOf(value);
};
template <class T>
concept Text =
    std::same_as<T, Name> || std::same_as<T, std::string> || std::same_as<T, std::string_view>;
template <class T>
concept GameClass = std::same_as<typename T::Self, T>;

template <class T>
constexpr RuleClass DescribeClass() {
  RuleClass described{&typeid(T), nullptr, nullptr};
  if constexpr (std::is_base_of_v<Tracked, T>) {
    described.isOne = [](Tracked* object) { return dynamic_cast<T*>(object) != nullptr; };
  }
  if constexpr (GameClass<T>) described.info = []() -> const ClassInfo& { return T::Class(); };
  return described;
}

template <class T>
inline constexpr RuleClass kClass = DescribeClass<T>();

template <class T>
T* ThingAs(void* thing) {
  if constexpr (std::is_base_of_v<Tracked, T>) {
    return static_cast<T*>(static_cast<Tracked*>(thing));
  } else {
    return static_cast<T*>(thing);
  }
}

template <class T>
constexpr RuleType TypeOf() {
  using Kind = RuleType::Kind;
  if constexpr (std::is_void_v<T>) {
    return {Kind::Nothing};
  } else if constexpr (std::is_pointer_v<T>) {
    return {Kind::Thing, &kClass<std::remove_cv_t<std::remove_pointer_t<T>>>};
  } else if constexpr (kIs<T, Ref>) {
    return TypeOf<decltype(std::declval<T>().Get())>();
  } else if constexpr (kIs<T, std::optional>) {
    return TypeOf<typename T::value_type>();
  } else if constexpr (std::same_as<T, bool>) {
    return {Kind::Bool};
  } else if constexpr (kIs<T, Id> || Worded<T>) {
    return {Kind::Key};
  } else if constexpr (std::is_arithmetic_v<T> || std::is_enum_v<T>) {
    return {Kind::Number};
  } else if constexpr (Text<T>) {
    return {Kind::Text};
  } else if constexpr (std::same_as<T, Table> || kIs<T, std::vector>) {
    return {Kind::Table};
  } else {
    return {};
  }
}

// Results.

template <class T>
Value Give(const T& result, RuleFrame& frame) {
  if constexpr (std::is_pointer_v<T>) {
    using Thing = std::remove_pointer_t<T>;
    using Carried = std::conditional_t<std::is_base_of_v<Tracked, Thing>, Tracked, void>;
    frame.thing = const_cast<Carried*>(static_cast<const Carried*>(result));
    return result ? Value(true) : Value();
  } else if constexpr (kIs<T, Ref>) {
    return Give(result.Get(), frame);
  } else if constexpr (kIs<T, std::optional>) {
    return result ? Give(*result, frame) : Value();
  } else if constexpr (kIs<T, std::pair>) {
    static_assert(!TypeOf<typename T::second_type>().thing, "give the object first");
    frame.second = Give(result.second, frame);
    return Give(result.first, frame);
  } else if constexpr (kIs<T, std::vector>) {
    Table list;
    for (const auto& item : result) {
      if constexpr (TypeOf<typename T::value_type>().kind == RuleType::Kind::Thing) {
        list.Push(item);
      } else {
        list.Push(Give(item, frame));
      }
    }
    return list;
  } else if constexpr (kIs<T, std::shared_ptr>) {
    return Box(result);
  } else if constexpr (kIs<T, Id>) {
    return result.Key();
  } else if constexpr (Worded<T>) {
    static const std::vector<Name> words = [all = WordsOf(result)] {
      return std::vector<Name>(all.begin(), all.end());
    }();
    return words.at(static_cast<std::size_t>(result));
  } else if constexpr (std::is_enum_v<T>) {
    return static_cast<std::underlying_type_t<T>>(result);
  } else if constexpr (std::same_as<T, Vec3>) {
    return Table::List({result.x, result.y, result.z});
  } else {
    return result;
  }
}

template <class T>
concept Givable = std::is_convertible_v<T, Value> || std::same_as<T, Vec3> || kIs<T, std::pair> ||
    kIs<T, std::shared_ptr> || TypeOf<T>()
.kind != RuleType::Kind::Any;

// A reference to any other struct is handed on as a thing.
template <class Result>
concept GivesStruct = std::is_reference_v<Result> && !Givable<std::remove_cvref_t<Result>>;

template <class Result>
constexpr RuleType ResultType() {
  using T = std::remove_cvref_t<Result>;
  if constexpr (GivesStruct<Result>) {
    return TypeOf<T*>();
  } else if constexpr (kIs<T, std::pair>) {
    RuleType first = TypeOf<typename T::first_type>();
    first.twoResults = true;
    return first;
  } else {
    return TypeOf<T>();
  }
}

template <class Result>
Value GiveResult(const std::remove_reference_t<Result>& result, RuleFrame& frame) {
  if constexpr (GivesStruct<Result>) {
    return Give(&result, frame);
  } else {
    return Give(result, frame);
  }
}

// Parameters.

// What holds the argument of a parameter that only views it.
template <class T>
struct Owning {
  using Type = T;
};
template <class Parameter>
using Held = typename Owning<std::remove_cvref_t<Parameter>>::Type;
template <>
struct Owning<std::string_view> {
  using Type = std::string;
};
template <class T>
struct Owning<std::span<const T>> {
  using Type = std::vector<T>;
};
template <class T>
struct Owning<std::optional<T>> {
  using Type = std::optional<Held<T>>;
};

template <class T>
inline constexpr bool kStaysValue = std::is_pointer_v<T> || std::same_as<T, Value> ||
                                    std::same_as<T, Table> || kIs<T, std::shared_ptr>;
template <class T>
inline constexpr bool kStaysValue<std::optional<T>> = kStaysValue<T>;

template <class T>
std::shared_ptr<const void> ConvertConstant(RowReader& in, const Value& label, const Value& value) {
  T* const constant = new T();
  std::shared_ptr<const void> held(
      static_cast<const void*>(constant),
      +[](const void* own) { delete static_cast<const T*>(own); });
  constexpr bool kTakesNothing = std::same_as<T, bool> || kIs<T, Id>;
  if (!kTakesNothing || !value.IsNothing()) in.Enter(label, value, RowReader::Into(*constant));
  return held;
}

template <class T>
constexpr RuleParameter DescribeParameter() {
  RuleParameter parameter{TypeOf<T>(), kIs<T, std::optional>, nullptr};
  if constexpr (!kStaysValue<T>) parameter.convert = &ConvertConstant<T>;
  return parameter;
}

// An argument that was computed just now.
template <class T>
T FromComputed(const RuleNode& node, const Value& value, RuleFrame& frame) {
  if constexpr (std::is_pointer_v<T>) {
    return value ? ThingAs<std::remove_pointer_t<T>>(frame.thing) : nullptr;
  } else if constexpr (kIs<T, std::optional>) {
    if (value.IsNothing()) return std::nullopt;
    return FromComputed<typename T::value_type>(node, value, frame);
  } else if constexpr (std::same_as<T, Value>) {
    return value;
  } else if constexpr (std::same_as<T, bool>) {
    return static_cast<bool>(value);
  } else if constexpr (std::is_floating_point_v<T>) {
    return static_cast<T>(NumberOf(node, value));
  } else if constexpr (std::is_integral_v<T>) {
    constexpr double kExact = 1ull << 53;
    constexpr double kLeast = std::max<double>(std::numeric_limits<T>::min(), -kExact);
    constexpr double kMost = std::min<double>(std::numeric_limits<T>::max(), kExact);
    return static_cast<T>(std::min(kMost, std::max(kLeast, NumberOf(node, value))));
  } else if constexpr (std::same_as<T, Name>) {
    if (!value.IsText()) FailRuleValue(node, value, "text");
    return value.AsName();
  } else if constexpr (std::same_as<T, Table>) {
    if (!value.IsTable()) FailRuleValue(node, value, "table");
    return value.AsTable();
  } else if constexpr (kIs<T, std::shared_ptr>) {
    T object = Unbox<typename T::element_type>(value);
    if (value && !object) FailRuleValue(node, value, "result of a fitting entry");
    return object;
  } else {
    if (kIs<T, Id> && value.IsNothing()) return T();
    return ReadAs<T>(value, node.text.Text());
  }
}

template <class T>
concept Small = kStaysValue<T> || std::is_trivially_copyable_v<T>;

template <Small T>
T Argument(const RuleNode& node, RuleFrame& frame) {
  if constexpr (!kStaysValue<T>) {
    if (node.constant) return *static_cast<const T*>(node.constant.get());
  }
  return FromComputed<T>(node, node(frame), frame);
}

// `room` lasts as long as the call that gets the argument.
template <class T>
requires(!Small<T>) const T& Argument(const RuleNode& node, RuleFrame& frame,
                                      std::optional<T>&& room = std::nullopt) {
  if (node.constant) return *static_cast<const T*>(node.constant.get());
  return room.emplace(FromComputed<T>(node, node(frame), frame));
}

// Functions.

// "Burst" for &BuffEffects::Burst.
template <auto function>
constexpr std::string_view OwnName() {
  std::string_view text = __PRETTY_FUNCTION__;  // it ends in "[function = &BuffEffects::Burst]"
  text.remove_suffix(1);
  return text.substr(text.find_last_of(":&") + 1);
}

// `Given` is the context, as a list of one type or none.
template <class Signature, class Places, class... Given>
struct Caller;

template <class Result, class... Parameters, std::size_t... places, class... Given>
struct Caller<Result(Parameters...), std::index_sequence<places...>, Given...> {
  // Made with braces, it has its arguments computed from left to right.
  template <auto function>
  struct Call {
    Call(Value& result, [[maybe_unused]] RuleFrame& frame, const Held<Parameters>&... arguments) {
      if constexpr (std::is_void_v<Result>) {
        function(*static_cast<Given*>(frame.context)..., arguments...);
      } else {
        std::construct_at(
            &result,  // it holds nothing yet
            GiveResult<Result>(function(*static_cast<Given*>(frame.context)..., arguments...),
                               frame));
      }
    }
  };

  template <auto function>
  static Value Step([[maybe_unused]] const RuleNode& node, RuleFrame& frame) {
    Value result;
    Call<function>{result, frame, Argument<Held<Parameters>>(node.parts[places], frame)...};
    return result;
  }

  static constexpr RuleType kResult = ResultType<Result>();
  static constexpr std::array<RuleParameter, sizeof...(Parameters)> kParameters{
      DescribeParameter<Held<Parameters>>()...};
};

template <class Context, class Result, class... Parameters>
auto CallerOf(Result (*)(Parameters...))
    -> Caller<Result(Parameters...), std::index_sequence_for<Parameters...>>;

template <class Context, class Result, class First, class... Parameters>
requires std::is_base_of_v<First, Context>
auto CallerOf(Result (*)(First&, Parameters...))
    -> Caller<Result(Parameters...), std::index_sequence_for<Parameters...>, Context>;

// What a member, a member function or a function of one reference reads from.
template <class Member, class Owner>
Owner* OwnerOf(Member Owner::*);
template <class Result, class Owner>
std::remove_const_t<Owner>* OwnerOf(Result (*)(Owner&));

template <auto read, class Owner>
using ReadResult = std::invoke_result_t<decltype(read), Owner&>;

template <auto read, class Context>
Value ReadContext(const RuleNode&, RuleFrame& frame) {
  Context& context = *static_cast<Context*>(frame.context);
  return GiveResult<ReadResult<read, Context>>(std::invoke(read, context), frame);
}

template <auto read, class Owner>
Value ReadThing(const RuleNode& node, RuleFrame& frame) {
  if (!node.parts[0](frame)) return {};
  return GiveResult<ReadResult<read, Owner>>(std::invoke(read, *ThingAs<Owner>(frame.thing)),
                                             frame);
}

}  // namespace rule
