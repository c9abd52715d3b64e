#pragma once
#include "core/data/config.h"

/// Reads a hand-written table into plain structs: literal<std::vector<Tier>>(conf["prize_cfg"]). The result is kept as long as the table. A
/// value that is missing or of another kind is an error that names it.
///   struct Tier {
///     i64 id, req_rmb;
///     std::optional<i64> limit;  // may be absent
///     std::vector<Goods> items;
///   };
/// If a table has entries with and without names, a field called `list` takes the entries without.
namespace literals {
template <class T> inline constexpr bool isList = false;
template <class T> inline constexpr bool isList<std::vector<T>> = true;
template <class T> inline constexpr bool isOptional = false;
template <class T> inline constexpr bool isOptional<std::optional<T>> = true;

template <class T> void read(T& to, const Value& from);
template <class T, size_t I> void readField(T& to, const Value& from) {
  using boost::pfr::get;
  constexpr std::string_view name = reflect::fieldName<reflect::Ptr{&get<I>(reflect::fake<T>.value)}>();
  auto& field = get<I>(to);
  const Value& value = name == "list" ? from : from[name];  // read() takes the entries without a name from the whole value
  if (!value && !isOptional<std::remove_reference_t<decltype(field)>>) throw Error(text("%s is missing in %s", name, from.toText()));
  read(field, value);
}
template <class T> void read(T& to, const Value& from) {
  if constexpr (std::is_same_v<T, i64>) {
    to = from.number();
  } else if constexpr (std::is_same_v<T, bool>) {
    to = from.truth();
  } else if constexpr (std::is_same_v<T, std::string>) {
    to = from.text();
  } else if constexpr (isOptional<T>) {
    if (from) { read(to.emplace(), from); }
  } else if constexpr (isList<T>) {
    for (auto& entry : from.list()) { read(to.emplace_back(), entry); }
  } else {
    [&]<size_t... I>(std::index_sequence<I...>) {
      (readField<T, I>(to, from), ...);
    }(std::make_index_sequence<boost::pfr::tuple_size_v<T>>{});
  }
}
}  // namespace literals

template <class T> const T& literal(const Value& from) {
  auto& known = derived<std::map<const Value*, T>>();
  if (const auto at = known.find(&from); at != known.end()) return at->second;
  if (!from) throw Error(text("the value that should be read as %s is missing", reflect::typeName<T>()));
  T read{};
  literals::read(read, from);
  return known.emplace(&from, std::move(read)).first->second;
}
