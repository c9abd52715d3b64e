#pragma once
#include "core/data/config.h"

/// Reads a hand-written table into plain structs: literal<std::vector<Tier>>(conf["prize_cfg"]). The result is kept as long as the table. A
/// value that is missing or of another kind is an error that names it.
///   struct Tier {
///     static constexpr Also also[] = {{"id", "getIndex"}};  // some tables have `getIndex` in place of `id`
///     i64 id, req_rmb;
///     std::optional<i64> limit;  // may be absent
///     std::vector<Goods> items;  // in the order of their numbers, if the table gives them numbers
///     std::map<i64, i64> odds;   // by their numbers
///     Value show;                // as it stands there, for lists such as {1, "a.png", 0, 20}; may be absent
///     bool double_;              // reads `double`, a name that C++ keeps for itself
///   };
/// A single number, text or record counts as a list of one. If a table has entries with and without names, a field called `list` takes the
/// entries without.
namespace literals {
template <class T> inline constexpr bool isList = false;
template <class T> inline constexpr bool isList<std::vector<T>> = true;
template <class T> inline constexpr bool isMap = false;
template <class T> inline constexpr bool isMap<std::map<i64, T>> = true;
template <class T> inline constexpr bool mayBeAbsent = std::is_same_v<T, Value>;
template <class T> inline constexpr bool mayBeAbsent<std::optional<T>> = true;

/// The field's value in a table, under its own name or another one.
template <class T> const Value& valueOf(std::string_view field, const Value& table) {
  const bool isReserved = field.ends_with('_');
  const Value& own = table[isReserved ? field.substr(0, field.size() - 1) : field];
  if constexpr (requires { T::also; })
    if (!own)
      for (auto& [of, name] : T::also)
        if (of == field && table[name]) return table[name];
  return own;
}
template <class T> void read(T& to, const Value& from);
template <class T> void readNumbered(std::vector<T>& to, const Value& from) {
  for (auto& [number, entry] : from.numbered()) read(to.emplace_back(), *entry);
}
template <class T, size_t I> void readField(T& to, const Value& from) {
  using boost::pfr::get;
  constexpr std::string_view name = reflect::fieldName<reflect::Ptr{&get<I>(reflect::fake<T>.value)}>();
  auto& field = get<I>(to);
  if constexpr (name == "list") {
    readNumbered(field, from);
  } else {
    const Value& value = valueOf<T>(name, from);
    if (!value && !mayBeAbsent<std::remove_reference_t<decltype(field)>>)
      throw TableError(text("%s is missing in %s", name, from.toText()));
    read(field, value);
  }
}
/// Whether a value that stands in place of a list counts as its only entry. A number, a text and a record do.
inline bool isSingle(const Value& from) {
  if (!from.isTable()) return bool(from);
  const auto& e = from.entries();
  return e.list.empty() && e.numbered.empty() && !e.named.empty();
}
template <class T> void read(T& to, const Value& from) {
  if constexpr (std::is_same_v<T, i64>) {
    to = from.number();
  } else if constexpr (std::is_same_v<T, double>) {
    to = from.fraction();
  } else if constexpr (std::is_same_v<T, bool>) {
    to = from.truth();
  } else if constexpr (std::is_same_v<T, std::string>) {
    to = from.text();
  } else if constexpr (std::is_same_v<T, Value>) {
    to = from;
  } else if constexpr (mayBeAbsent<T>) {
    if (from) read(to.emplace(), from);
  } else if constexpr (isList<T>) {
    if (isSingle(from))
      read(to.emplace_back(), from);
    else
      readNumbered(to, from);
  } else if constexpr (isMap<T>) {
    for (auto& [number, entry] : from.numbered()) read(to[number], *entry);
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
  if (!from) throw TableError(text("the value that should be read as %s is missing", reflect::typeName<T>()));
  T read{};
  literals::read(read, from);
  return known.emplace(&from, std::move(read)).first->second;
}

/// A named part of a hand-written table. If it is missing or faulty, the error is reported once, and T is empty: so the fault closes only
/// what reads this part, and keeps nobody from the game. literalOrEmpty<std::vector<Plan>>("XunbaoTZ", "XUNBAO_TZ_DATA")
/// Both names are kept, and must be constants. Badges call this in many frames, so it allocates nothing after the first time.
template <class T> const T& literalOrEmpty(std::string_view table, std::string_view part) {
  struct Known : std::map<std::pair<std::string_view, std::string_view>, const T*> {};
  static const T none{};
  const auto [known, isNew] = derived<Known>().try_emplace(std::pair(table, part), &none);
  if (isNew)
    protect(text("%s.table, %s", table, part), [&] { known->second = &literal<T>(the<ConfigManager>().handWrittenTable(table)[part]); });
  return *known->second;
}
/// The entry with that number in such a part; an empty T if there is none.
template <class T> const T& entryOrEmpty(std::string_view table, std::string_view part, i64 number) {
  static const T none{};
  const auto& all = literalOrEmpty<std::map<i64, T>>(table, part);
  const auto own = all.find(number);
  return own == all.end() ? none : own->second;
}
