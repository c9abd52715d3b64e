/*
 * Builds a text from a format and its values, taken in order: any letter after a percent sign
 * stands for the next value.
 */
#include "base/base.h"

std::string TextArg::number(double d, i64 n, bool whole) {
  if (whole) return std::to_string(n);
  char buffer[32];
  return {buffer, size_t(std::snprintf(buffer, sizeof buffer, "%.14g", d))};
}

std::string text(std::string_view format, std::initializer_list<TextArg> args) {
  std::string out;
  auto arg = args.begin();
  for (size_t i = 0; i < format.size(); ++i) {
    if (format[i] != '%') {
      out += format[i];
      continue;
    }
    // A percent sign that ends the format counts as a doubled one, so "5%" stays "5%".
    const char kind = i + 1 < format.size() ? format[++i] : '%';
    if (kind == '%')
      out += '%';
    else if (arg == args.end())
      throw Error("too few values for the text \"" + std::string(format) + '"');
    else
      out += (arg++)->str();
  }
  if (arg != args.end()) throw Error("too many values for the text \"" + std::string(format) + '"');
  return out;
}
