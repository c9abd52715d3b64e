#include <charconv>
#include <cmath>

#include "base/base.h"

static std::string plain(double number) {
  char buffer[32];
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.14g", number))};
}
static std::string fixed(double number, int decimals) {
  char buffer[400];  // the longest double has 309 digits before its point
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.*f", std::min(decimals, 17), number))};
}
static i64 cut(double number) {
  constexpr double most = 9.2e18;
  return std::isnan(number) ? 0 : i64(std::clamp(number, -most, most));
}

void TextArg::appendTo(std::string& out, std::string_view place) const {
  if (kind == Kind::Text) {
    out += view;
    return;
  }
  const char type = place.back();
  if (kind == Kind::Whole && place.size() == 2 && type != 'f') {  // a fast path for whole numbers, which are formatted in each frame
    char digits[20];
    out.append(digits, std::to_chars(std::begin(digits), std::end(digits), whole).ptr);
    return;
  }
  const auto number = place.substr(1, place.size() - 2);  // "02" of "%02d"
  int width = 0, decimals = 6;
  const auto dot = std::from_chars(number.data(), number.data() + number.size(), width).ptr;
  if (dot < number.data() + number.size()) std::from_chars(dot + 1, number.data() + number.size(), decimals);

  const bool fraction = kind == Kind::Real && type == 's';
  std::string digits = type == 'f' ? fixed(real, decimals)
                       : fraction  ? plain(real)
                                   : std::to_string(kind == Kind::Real ? cut(real) : whole);
  const size_t wanted = size_t(std::clamp(width, 0, 99)), missing = wanted - std::min(wanted, digits.size());
  const bool zeros = number.starts_with('0');
  digits.insert(zeros && digits[0] == '-' ? 1 : 0, missing, zeros ? '0' : ' ');
  out += digits;
}

void throwNoPlace(i64 n, size_t size) { throw Error(text("a list with %s entries has no entry %s (the first is 1)", size, n)); }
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
    const size_t length = placeLength(format, i);
    if (!length) {  // "%%", or a single percent sign in a text from a table
      out += '%';
      i += format.substr(i).starts_with("%%") ? 2 : 1;
      continue;
    }
    if (arg == args.end()) throw Error("there are more places than values in the text \"" + std::string(format) + '"');
    (arg++)->appendTo(out, format.substr(i, length));
    i += length;
  }
  if (arg != args.end()) throw Error("there are more values than places in the text \"" + std::string(format) + '"');
  return out;
}
