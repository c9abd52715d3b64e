#include <charconv>
#include <cmath>

#include "base/base.h"

/// Up to 14 digits, without zeros at the end.
static std::string withoutZeros(double number) {
  char buffer[32];
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.14g", number))};
}
static std::string withDecimals(double number, int decimals) {
  char buffer[400];  // the longest double has 309 digits before its point
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.*f", std::min(decimals, 17), number))};
}
static i64 withoutFraction(double number) {
  constexpr double most = 9.2e18;  // an i64 can't hold much more
  return std::isnan(number) ? 0 : i64(std::clamp(number, -most, most));
}

/// A number as text, for a placeholder of that type: 's', 'd' or 'f'.
std::string TextArg::toDigits(char type, int decimals) const {
  if (type == 'f') return withDecimals(real, decimals);
  if (kind == Kind::Whole) return std::to_string(whole);
  return type == 's' ? withoutZeros(real) : std::to_string(withoutFraction(real));
}
/// Makes the number at least that wide.
static std::string padded(std::string number, int width, bool withZeros) {
  const size_t wanted = size_t(std::clamp(width, 0, 99));
  if (number.size() >= wanted) return number;
  const size_t place = withZeros && number[0] == '-' ? 1 : 0;  // zeros stand behind the sign, blanks before it
  return number.insert(place, wanted - number.size(), withZeros ? '0' : ' ');
}
void TextArg::appendTo(std::string& out, std::string_view placeholder) const {
  if (kind == Kind::Text) {
    out += view;
    return;
  }
  const char type = placeholder.back();
  if (kind == Kind::Whole && placeholder.size() == 2 && type != 'f') {  // a fast path for whole numbers, which are formatted in each frame
    char digits[20];
    out.append(digits, std::to_chars(std::begin(digits), std::end(digits), whole).ptr);
    return;
  }
  const auto format = placeholder.substr(1, placeholder.size() - 2);  // "02" of "%02d"
  const char* const end = format.data() + format.size();
  int width = 0, decimals = 6;
  const char* const dot = std::from_chars(format.data(), end, width).ptr;
  if (dot < end) std::from_chars(dot + 1, end, decimals);
  const bool withZeros = format.starts_with('0');
  out += padded(toDigits(type, decimals), width, withZeros);
}

void throwNoPlace(i64 n, size_t size) { throw MissingError(text("a list with %s entries has no entry %s (the first is 1)", size, n)); }
std::string escapeMarkup(std::string_view words) {
  std::string out;
  for (char c : words)
    if (c == '<')
      out += "<lt>";
    else
      out += c;
  return out;
}
std::string text(std::string_view format, std::initializer_list<TextArg> args) {
  std::string out;
  auto arg = args.begin();
  for (size_t i = 0; i < format.size();) {
    const size_t percent = std::min(format.find('%', i), format.size());
    out += format.substr(i, percent - i);
    i = percent;
    if (i == format.size()) break;
    const size_t length = placeholderLength(format, i);
    if (!length) {  // "%%", or a single percent sign in a text from a table
      out += '%';
      i += format.substr(i).starts_with("%%") ? 2 : 1;
      continue;
    }
    if (arg == args.end()) throw Error("there are more placeholders than values in the text \"" + std::string(format) + '"');
    (arg++)->appendTo(out, format.substr(i, length));
    i += length;
  }
  if (arg != args.end()) throw Error("there are more values than placeholders in the text \"" + std::string(format) + '"');
  return out;
}
