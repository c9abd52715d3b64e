#pragma once
#include <array>
#include <boost/pfr.hpp>
#include "base/base.h"

/// Lets code go through the fields of any plain struct, such as a message, a table's row or the widgets of a view. That code is compiled
/// once, not for each struct.
class Value;
namespace reflect {
enum class Kind : std::uint8_t {
  Bool,
  Int,
  Text,
  Ints,
  Texts,
  Written,
  Writings,
  OptionalInt,
  TextView,
  OptionalTextView,
  IntsView,
  ValueView,
  Widget,
  Numbered,
  Rows,
  Struct
};
struct Field {
  std::string_view name;
  Kind kind;
  std::uint16_t size, align, offset;
  std::span<const Field> inner;
};
using Fields = std::span<const Field>;

template <class F> constexpr Kind kindOf = Kind::Struct;
template <> inline constexpr Kind kindOf<bool> = Kind::Bool;
template <> inline constexpr Kind kindOf<i64> = Kind::Int;
template <> inline constexpr Kind kindOf<std::string> = Kind::Text;
template <> inline constexpr Kind kindOf<List> = Kind::Ints;
template <> inline constexpr Kind kindOf<std::vector<std::string>> = Kind::Texts;
template <> inline constexpr Kind kindOf<::Written> = Kind::Written;
template <> inline constexpr Kind kindOf<std::vector<::Written>> = Kind::Writings;
template <> inline constexpr Kind kindOf<std::optional<i64>> = Kind::OptionalInt;
template <> inline constexpr Kind kindOf<std::string_view> = Kind::TextView;
template <> inline constexpr Kind kindOf<std::optional<std::string_view>> = Kind::OptionalTextView;
template <> inline constexpr Kind kindOf<std::span<const i64>> = Kind::IntsView;
template <> inline constexpr Kind kindOf<const Value*> = Kind::ValueView;

template <class T> struct Holder {
  T value;
};
#pragma clang diagnostic push
#pragma clang diagnostic ignored "-Wundefined-internal"
template <class T> extern const Holder<T> fake;  // never defined: only its members' names are read
#pragma clang diagnostic pop
template <class P> struct Ptr {
  P p;
};
template <class P> Ptr(P) -> Ptr<P>;
template <Ptr P> constexpr std::string_view fieldName() {
  std::string_view s = __PRETTY_FUNCTION__;
  s = s.substr(0, s.find_last_not_of(")", s.rfind('}') - 1) + 1);  // the text ends with "value.Msg::level)}" or "value.level}"
  return s.substr(s.find_last_of(".:") + 1);
}
template <class T> constexpr auto describe();
template <class T> inline constexpr auto fields = describe<T>();
/// Describes the field of `fake` to which P points. The offset is still missing, as it depends on the fields before it.
template <Ptr P> constexpr Field describeField() {
  using F = std::remove_cvref_t<decltype(*P.p)>;
  Field f{.name = fieldName<P>(), .kind = kindOf<F>, .size = sizeof(F), .align = alignof(F), .offset = 0, .inner = {}};
  if constexpr (kindOf<F> == Kind::Struct) {
    static_assert(std::is_aggregate_v<F>,
                  "a field of this type can't be read or sent. Messages can hold i64, bool, texts, lists of these, and structs. Instead of "
                  "a list of structs, use one list for each of their fields");
    f.inner = fields<F>;
  }
  return f;
}
/// Describes all fields of T. Offsets can't be read from pointers while the program is compiled, so this computes them as the compiler
/// does: each field begins where the one before it ends, or a little later if its type needs that.
template <class T> constexpr auto describe() {
  return []<size_t... I>(std::index_sequence<I...>) {
    std::array<Field, sizeof...(I)> all{describeField<Ptr{&boost::pfr::get<I>(fake<T>.value)}>()...};
    unsigned end = 0;  // where the last field ends
    for (auto& f : all) {
      const unsigned begin = (end + f.align - 1) / f.align * f.align;
      f.offset = std::uint16_t(begin);
      end = begin + f.size;
    }
    return all;
  }(std::make_index_sequence<boost::pfr::tuple_size_v<T>>{});
}
/// The name of a class without its namespace: "EnhancedView" for ns::EnhancedView.
template <class T> consteval std::string_view typeName() {
  std::string_view s = __PRETTY_FUNCTION__;
  s = s.substr(s.find("T = ") + 4);
  s = s.substr(0, s.find_first_of(";]"));
  return s.substr(s.find_last_of(':') + 1);
}
static_assert(fieldName<Ptr{&fake<Field>.value.align}>() == "align" && typeName<Field>() == "Field",
              "the names of types and fields can't be found in what this compiler writes for __PRETTY_FUNCTION__");
/// The field f of an object, which has the type F.
template <class F> F& at(void* object, const Field& f) { return *reinterpret_cast<F*>(static_cast<char*>(object) + f.offset); }
template <class F> const F& at(const void* object, const Field& f) {
  return *reinterpret_cast<const F*>(static_cast<const char*>(object) + f.offset);
}

/// Calls the method &C::method through a plain function. The class and the parameter come from the method's type.
template <auto Method> struct Bound;
template <class C, class P, void (C::*Method)(const P&)> struct Bound<Method> {
  using Class = C;
  using Param = P;
  static void call(void* self, const void* p) { (static_cast<C*>(self)->*Method)(*static_cast<const P*>(p)); }
};
template <class C, void (C::*Method)()> struct Bound<Method> {
  using Class = C;
  static void call(void* self) { (static_cast<C*>(self)->*Method)(); }
};
}  // namespace reflect
