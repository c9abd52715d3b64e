#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

using i64 = std::int64_t;
using List = std::vector<i64>;

/// A double holds every whole number up to this one exactly. Greater ones from outside are refused.
constexpr i64 greatestNumber = i64(1) << 53;

/// A text's FNV-1a hash, which is the same on every machine.
constexpr std::uint32_t hashOf(std::string_view name) {
  std::uint32_t h = 2166136261u;
  for (char c : name) h = (h ^ std::uint8_t(c)) * 16777619u;
  return h;
}

struct Error : std::runtime_error {
  using std::runtime_error::runtime_error;
};
/// A fault in a table. Code may run into it in each frame, so the ErrorLog takes each of these only once.
struct TableError : Error {
  using Error::Error;
};
/// Code has read something that isn't there, such as the first entry of an empty list. As it may do so in each frame, the ErrorLog takes
/// this error only once from each place in the code.
struct MissingError : Error {
  using Error::Error;
};

/// Another name that tables may use for the field of a struct, see core/data/literal.h.
struct Also {
  std::string_view field, name;
};

/// Whether the list has an n-th entry, counted from 1.
template <class L> constexpr bool hasPlace(const L& list, i64 n) { return n >= 1 && std::uint64_t(n) <= std::size(list); }
[[noreturn]] void throwNoPlace(i64 n, size_t size);
/// The n-th entry of a list, counted from 1: nth(chapters, m.chapter). Throws a MissingError if the list has no such entry.
template <class L> constexpr decltype(auto) nth(L&& list, i64 n) {
  if (!hasPlace(list, n)) [[unlikely]]
    throwNoPlace(n, std::size(list));
  return (list[size_t(n - 1)]);
}
/// The entry at place i, counted from 0, or `otherwise` if the list is too short: valueAt(nums, i, 1).
template <class L> typename L::value_type valueAt(const L& list, size_t i, typename L::value_type otherwise = {}) {
  return i < list.size() ? list[i] : otherwise;
}

/// How many times `have` is enough to pay the price; 0 if the price isn't above 0.
constexpr i64 timesPaid(i64 have, i64 price) { return price > 0 ? have / price : 0; }
/// The value, or the limit that it is beyond: within(level, 1, top). If `most` is less than `least`, the result is `least`.
template <class T> constexpr T within(T value, std::type_identity_t<T> least, std::type_identity_t<T> most) {
  return std::max(least, std::min(value, most));
}

/// Makes words from outside safe for a text with markup: tags in them are shown as written, and have no effect.
std::string escapeMarkup(std::string_view words);
/// Text that players wrote, or that came from outside in another way. In text() and in labels its tags are shown as written, and have no
/// effect.
class Written {
 public:
  Written() = default;
  Written(std::string words) : words(std::move(words)) {}
  Written(std::string_view words) : words(words) {}
  Written(const char* words) : words(words) {}
  const std::string& raw() const { return words; }  // the words as written: to compare, send or store them
  std::string toText() const { return escapeMarkup(words); }
  bool empty() const { return words.empty(); }
  auto operator<=>(const Written&) const = default;

 private:
  std::string words;
};

/// A value for one placeholder of a format: a number or a text.
class TextArg {
 public:
  TextArg(std::string_view s) : view(s) {}
  TextArg(const std::string& s) : view(s) {}
  TextArg(const char* s) : view(s) {}
  template <class N>
    requires std::is_integral_v<N>
  TextArg(N n) : kind(Kind::Whole), whole(i64(n)), real(double(n)) {}
  TextArg(double n) : kind(Kind::Real), real(n) {}
  template <class F>
    requires requires(const F& f) { f.toText(); }
  TextArg(const F& f) : made(f.toText()), view(made) {}
  TextArg(const TextArg&) = delete;
  /// Adds the value to `out` as the placeholder asks for it: "%s", "%d", "%02d", "%.2f". %d cuts off fractions; texts always stay as they
  /// are.
  void appendTo(std::string& out, std::string_view placeholder) const;

 private:
  std::string toDigits(char type, int decimals) const;
  enum class Kind : char { Text, Whole, Real } kind = Kind::Text;
  i64 whole = 0;
  double real = 0;
  std::string made;  // holds the text of a value that has toText()
  std::string_view view;
};
std::string text(std::string_view format, std::initializer_list<TextArg> args);
/// The length of the placeholder that begins with the '%' at `at`: 4 for "%02d". 0 if no placeholder begins there.
constexpr size_t placeholderLength(std::string_view format, size_t at) {
  const size_t end = format.find_first_not_of("0123456789.", at + 1);
  return end != format.npos && (format[end] == 's' || format[end] == 'd' || format[end] == 'f') ? end + 1 - at : 0;
}
/// text("%s/%s", have, need), text("%02d:%02d", minutes, seconds); "%%" is a percent sign.
/// The compiler checks the number of placeholders. For formats that come from tables there is textOf().
template <class... A> struct Format {
  consteval Format(const char* s) : format(s) {
    size_t placeholders = 0;
    for (size_t i = 0; i < format.size(); ++i) {
      if (format[i] != '%') continue;
      if (i + 1 < format.size() && format[i + 1] == '%')
        ++i;
      else if (placeholderLength(format, i))
        ++placeholders;
      else
        throw "write %% for a percent sign";
    }
    if (placeholders != sizeof...(A)) throw "the text needs one value for each %s, %d or %f";
  }
  std::string_view format;
};
template <class... A> std::string textOf(std::string_view format, const A&... args) { return text(format, {TextArg(args)...}); }
template <class... A> std::string text(std::type_identity_t<Format<A...>> f, const A&... args) {
  return text(f.format, {TextArg(args)...});
}
