/*
 * Finds a colour written in a text, and puts item names into the markup of their quality's colour.
 */
#include "base/color.h"

#include <charconv>

// Needs six hex digits in a row: "#fc0" alone fails, and anything after the sixth is ignored.
static std::optional<Colour> colourFromHex(std::string_view s) {
  unsigned n = 0;
  const auto [end, error] = std::from_chars(s.data(), s.data() + std::min<size_t>(6, s.size()), n, 16);
  return error == std::errc() && end == s.data() + 6 ? std::optional(rgb(n)) : std::nullopt;
}
static std::optional<Colour> colourFromNumbers(std::string_view s) {
  std::array<unsigned, 3> n{};
  const char* at = s.data();
  const char* const last = s.data() + s.size();
  for (size_t i = 0; i < 3; ++i) {
    if (i > 0) {
      if (at == last || *at != ',') return {};
      ++at;
    }
    const auto [end, error] = std::from_chars(at, last, n[i]);
    if (error != std::errc()) return {};
    at = end;
  }
  const auto channel = [](unsigned v) { return std::uint8_t(std::min(v, 255u)); };
  return Colour{channel(n[0]), channel(n[1]), channel(n[2])};
}
std::optional<Colour> findColour(std::string_view s) {
  // A hex colour wins even over numbers that stand before it.
  for (size_t at = s.find('#'); at != s.npos; at = s.find('#', at + 1))
    if (auto c = colourFromHex(s.substr(at + 1))) return c;
  for (size_t i = 0; i < s.size(); ++i) {
    const auto isDigit = [&](size_t k) { return s[k] >= '0' && s[k] <= '9'; };
    const bool beginsNumber = isDigit(i) && (i == 0 || !isDigit(i - 1));
    if (!beginsNumber) continue;
    // In "5 255,204,0" the 5 fails for want of a comma, and the search goes on at 255.
    if (auto c = colourFromNumbers(s.substr(i))) return c;
  }
  return {};
}

Colour Color::parseStr(std::string_view s) {
  if (const auto found = findColour(s)) return *found;
  throw Error(text("parse color str fail: %s", s));
}
// A quality outside the list gets the nearest entry, so 0 is coloured like 1.
std::string Color::getItemNameTxt(std::string_view name, i64 quality) { return getColorTxt(COLOR_ITEM_STR[quality], name); }
