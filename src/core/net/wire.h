#pragma once
#include <cstring>

#include "base/reflect.h"

/// The bytes of messages: all fields in their order. A number takes eight bytes, the lowest first, and a bool one. Before a text or a list
/// stands its length, as a number. Texts are UTF-8. Only code that makes or reads these bytes includes this.
namespace wire {
inline void put(std::string& out, bool v) { out += char(v); }
inline void put(std::string& out, i64 v) { out.append(reinterpret_cast<const char*>(&v), sizeof v); }
inline void put(std::string& out, const std::string& v) {
  put(out, i64(v.size()));
  out += v;
}
inline void put(std::string& out, const List& v) {
  put(out, i64(v.size()));
  out.append(reinterpret_cast<const char*>(v.data()), v.size() * sizeof(i64));
}
inline void put(std::string& out, const Written& v) { put(out, v.raw()); }
template <class Words> void put(std::string& out, const std::vector<Words>& v) {
  put(out, i64(v.size()));
  for (auto& e : v) put(out, e);
}

class Reader {
 public:
  explicit Reader(std::string_view in) : in(in) {}
  size_t left() const { return in.size(); }
  void get(bool& v) { v = *take(1); }
  void get(i64& v) {
    std::memcpy(&v, take(sizeof v), sizeof v);
    check(v);
  }
  void get(std::string& v) {
    const size_t length = getLength(sizeof(char));
    v.assign(take(length), length);
  }
  void get(List& v) {
    const size_t n = getLength(sizeof(i64));
    v.resize(n);
    if (n) std::memcpy(v.data(), take(n * sizeof(i64)), n * sizeof(i64));
    for (i64 e : v) check(e);
  }
  void get(Written& v) {
    std::string words;
    get(words);
    v = std::move(words);
  }
  template <class Words> void get(std::vector<Words>& v) {
    constexpr size_t emptyText = sizeof(i64);  // even an empty text has its length before it
    v.resize(getLength(emptyText));
    for (auto& e : v) get(e);
  }

 private:
  static void check(i64 v) {
    if (v > greatestNumber || v < -greatestNumber) [[unlikely]]
      throw Error("the number is out of range");
  }
  const char* take(size_t n) {
    if (n > in.size()) [[unlikely]]
      throw Error("the message ends too early");
    const char* at = in.data();
    in.remove_prefix(n);
    return at;
  }
  /// The length of a text or list. Throws if the bytes that are left can't hold so many elements of at least that size.
  size_t getLength(size_t leastSize) {
    i64 n;
    std::memcpy(&n, take(sizeof n), sizeof n);
    if (n < 0 || std::uint64_t(n) > in.size() / leastSize) [[unlikely]]
      throw Error("its length goes beyond the end of the message, or is negative");
    return size_t(n);
  }
  std::string_view in;
};

/// Calls f with the type of a field's value.
template <class F> decltype(auto) withType(const reflect::Field& field, F&& f) {
  using reflect::Kind;
  switch (field.kind) {
    case Kind::Bool: return f(std::type_identity<bool>());
    case Kind::Int: return f(std::type_identity<i64>());
    case Kind::Text: return f(std::type_identity<std::string>());
    case Kind::Ints: return f(std::type_identity<List>());
    case Kind::Texts: return f(std::type_identity<std::vector<std::string>>());
    case Kind::Written: return f(std::type_identity<Written>());
    case Kind::Writings: return f(std::type_identity<std::vector<Written>>());
    default: throw Error(text("the field %s has a type that can't be sent", field.name));
  }
}
}  // namespace wire
