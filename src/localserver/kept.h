#pragma once
#include <charconv>

#include "base/parts.h"
#include "base/typeindex.h"
#include "core/data/value.h"

/// How accounts are written: as table literals, where each value of a struct stands under its field's name. So a newer server can read
/// older accounts. Fields may be numbers, texts, structs, and collections of these.
namespace kept {
template <class T>
concept Fixed = requires { std::tuple_size<T>::value; };  // pairs, arrays
template <class T>
concept Keyed = requires { typename T::mapped_type; } || requires(T t) { t.set(t.begin()->first, t.begin()->second); };
template <class T>
concept Collection = requires(const T& t) { t.begin(), t.end(); };

std::string inQuotes(std::string_view text);
template <class T> std::string write(const T& v) {
  std::string all;
  const auto add = [&](const std::string& words) {
    all += all.empty() ? "{" : ",";
    all += words;
  };
  if constexpr (std::is_same_v<T, bool>) {
    return v ? "true" : "false";
  } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
    return std::to_string(within(i64(v), -greatestNumber, greatestNumber));
  } else if constexpr (std::is_floating_point_v<T>) {
    constexpr double most = greatestNumber;  // larger numbers, and NaN, couldn't be read again
    char digits[32];
    return {digits, std::to_chars(digits, std::end(digits), std::isnan(v) ? 0 : within(v, -most, most)).ptr};
  } else if constexpr (std::is_same_v<T, std::string>) {
    return inQuotes(v);
  } else if constexpr (std::is_same_v<T, Written>) {
    return inQuotes(v.raw());
  } else if constexpr (Keyed<T>) {
    for (auto& [key, value] : v) { add("[" + write(key) + "]=" + write(value)); }
  } else if constexpr (Fixed<T>) {
    std::apply([&](auto&... each) { (add(write(each)), ...); }, v);
  } else if constexpr (Collection<T>) {
    for (auto&& each : v) { add(write<std::decay_t<decltype(each)>>(each)); }
  } else {
    [&]<size_t... I>(std::index_sequence<I...>) {
      using boost::pfr::get;
      (add(std::string(reflect::fieldName<reflect::Ptr{&get<I>(reflect::fake<T>.value)}>()) + "=" + write(get<I>(v))), ...);
    }(std::make_index_sequence<boost::pfr::tuple_size_v<T>>{});
  }
  return all.empty() ? "{}" : all + "}";
}
/// Adds the names and kinds of all fields that write() may write, also those within collections: existing accounts hold them in this form.
template <class T> void listFields(std::string& all) {
  if constexpr (std::is_same_v<T, bool>) {
    all += ":b";
  } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
    all += ":i";
  } else if constexpr (std::is_floating_point_v<T>) {
    all += ":f";
  } else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Written>) {
    all += ":s";
  } else if constexpr (Keyed<T>) {
    all += "{";
    listFields<std::decay_t<decltype(std::declval<T>().begin()->second)>>(all);
    all += "}";
  } else if constexpr (Fixed<T>) {
    std::apply(
        [&]<class... E>(const E&...) {
          all += "(";
          (listFields<E>(all), ...);
          all += ")";
        },
        T());
  } else if constexpr (Collection<T>) {
    all += "[";
    listFields<typename T::value_type>(all);
    all += "]";
  } else if constexpr (std::is_aggregate_v<T>) {  // a struct: the name of each field, and then what it holds
    [&]<size_t... I>(std::index_sequence<I...>) {
      using boost::pfr::get;
      ((all += " " + std::string(reflect::fieldName<reflect::Ptr{&get<I>(reflect::fake<T>.value)}>()),
        listFields<boost::pfr::tuple_element_t<I, T>>(all)),
       ...);
    }(std::make_index_sequence<boost::pfr::tuple_size_v<T>>{});
  }
}
/// For a struct whose field has been renamed, so that accounts with the old name lose nothing:
///   struct Practice { i64 turns = 0; static constexpr kept::Renamed renamed[]{{.was = "rounds", .is = "turns"}}; };
struct Renamed {
  std::string_view was, is;
};
template <class T> const Value& fieldOf(const Value& from, std::string_view name) {
  if constexpr (requires { T::renamed; })
    if (!from[name])
      for (auto& field : T::renamed)
        if (field.is == name && from[field.was]) return from[field.was];
  return from[name];
}
template <class T> void read(T& to, const Value& from);
/// Reads a map or the like. Values without a key have the keys 1, 2 and so on.
template <Keyed T> void readEntries(T& to, const Value& from) {
  using Key = std::decay_t<decltype(to.begin()->first)>;
  using Entry = std::decay_t<decltype(to.begin()->second)>;
  const auto add = [&](const auto& key, const Value& value) {
    Entry entry{};
    read(entry, value);
    if constexpr (requires { typename T::mapped_type; }) {
      to[Key(key)] = std::move(entry);
    } else {
      to.set(Key(key), entry);
    }
  };
  if constexpr (std::is_convertible_v<Key, std::string_view>) {
    for (auto& [key, value] : from.entries().named) { add(key, value); }
  } else {
    for (size_t i = 0; i < from.list().size(); ++i) { add(i + 1, from.list()[i]); }
    for (auto& [key, value] : from.entries().numbered) { add(key, value); }
  }
}
template <class T> void readFields(T& to, const Value& from) {
  [&]<size_t... I>(std::index_sequence<I...>) {
    using boost::pfr::get;
    (read(get<I>(to), fieldOf<T>(from, reflect::fieldName<reflect::Ptr{&get<I>(reflect::fake<T>.value)}>())), ...);
  }(std::make_index_sequence<boost::pfr::tuple_size_v<T>>{});
}
/// Fields that the account doesn't have keep their values. Flags and numbers can be read as each other: a flag may have become a count
/// since.
template <class T> void read(T& to, const Value& from) {
  if (!from) return;
  if constexpr (std::is_same_v<T, bool>) {
    to = from.isNumber() ? from.number() != 0 : from.truth();
  } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
    to = T(from.isNumber() ? from.number() : from.truth());
  } else if constexpr (std::is_floating_point_v<T>) {
    to = from.fraction();
  } else if constexpr (std::is_same_v<T, std::string> || std::is_same_v<T, Written>) {
    to = from.text();
  } else if constexpr (Keyed<T>) {
    readEntries(to, from);
  } else if constexpr (Fixed<T>) {
    i64 place = 0;
    std::apply([&](auto&... each) { (read(each, from[++place]), ...); }, to);
  } else if constexpr (Collection<T>) {
    to.clear();
    for (auto& value : from.list()) {
      typename T::value_type entry{};
      read(entry, value);
      to.insert(to.end(), std::move(entry));
    }
  } else {
    readFields(to, from);
  }
}
}  // namespace kept

struct KeptBase : Registered<KeptBase> {
  struct How {  // functions for the part's struct, whose type they alone know
    std::shared_ptr<void> (*make)();
    std::string (*write)(const void*);
    void (*read)(void*, const Value&);
    void (*listFields)(std::string& all);
  };
  KeptBase(TypeKey type, std::string_view name, std::string_view before, How how)
      : Registered(0), type(type), name(name), before(before), how(how) {}
  TypeKey type;
  std::string_view name, before;
  How how;
  static const KeptBase* find(TypeKey type);                 // null if accounts don't have the type
  static std::string_view nameOf(std::string_view written);  // the part's name, from its name in an account, which is longer in old ones
  static void check();                                       // throws when two parts share a name or a type
};
/// Makes a struct a part of every account, under a short name that stays when the struct is renamed or moved:
///   const Kept<Tasks> tasks{"Tasks"};
///   s.character.part<Tasks>()
/// The client gets no copy by itself: s.send() the part after each change, and in an OnEnter. Old accounts have the file and the struct in
/// place of the name: "qngame/Task/server.cpp Tasks". If that doesn't end in the part's name, `before` says how it ends.
template <class T> struct Kept : KeptBase {
  Kept(std::string_view name, std::string_view before = {})
      : KeptBase(typeKey<T>(), name, before,
                 {[]() -> std::shared_ptr<void> { return std::make_shared<T>(); },
                  [](const void* data) { return kept::write(*static_cast<const T*>(data)); },
                  [](void* data, const Value& from) { kept::read(*static_cast<T*>(data), from); }, kept::listFields<T>}) {}
};
