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

struct Error : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// "%s/%s" filled with numbers and texts alike; "%%" is a percent sign.
class TextArg {
 public:
  TextArg(std::string_view s) : text_(s) {}
  TextArg(const std::string& s) : text_(s) {}
  TextArg(const char* s) : text_(s) {}
  template <class N>
  requires std::is_arithmetic_v<N> TextArg(N n) : text_(number(double(n), i64(n), std::is_integral_v<N>)) {}
  template <class F>
  requires requires(const F& f) { f.toText(); }
  TextArg(const F& f) : text_(f.toText()) {}
  const std::string& str() const { return text_; }

 private:
  static std::string number(double d, i64 n, bool whole);
  std::string text_;
};
std::string text(std::string_view format, std::initializer_list<TextArg> args);
/// The number of places is checked while compiling; for texts that come from tables there is textOf().
template <class... A> struct Format {
  consteval Format(const char* s) : format(s) {
    size_t places = 0;
    for (size_t i = 0; i < format.size(); ++i)
      if (format[i] == '%' && format[++i] != '%') ++places;
    if (places != sizeof...(A)) throw "another number of values than places";
  }
  std::string_view format;
};
template <class... A> std::string textOf(std::string_view format, const A&... args) { return text(format, {TextArg(args)...}); }
template <class... A> std::string text(std::type_identity_t<Format<A...>> f, const A&... args) {
  return text(f.format, {TextArg(args)...});
}
