#pragma once
#include "base/base.h"

struct ColourValue {
  float r = 0, g = 0, b = 0, a = 1;  // 0 to 1
  bool operator==(const ColourValue&) const = default;
};
struct Color3B {
  std::uint8_t r = 0, g = 0, b = 0;
  bool operator==(const Color3B&) const = default;
};

/// The colours that the whole client shares, and the markup that colours a part of a label.
/// A colour text is "#ff8c00", anywhere in the text, or "255,140,0".
namespace Color {
constexpr std::optional<std::array<int, 3>> channels(std::string_view text);
constexpr ColourValue parseStr(std::string_view text);
constexpr Color3B covertHtml2c3b(std::string_view text);
Color3B covertColourValue2c3b(const ColourValue& colour);

inline std::string getColorTxt(std::string_view colour, std::string_view t) { return text("<font color='%s'>%s</font>", colour, t); }
inline std::string getGreenTxt(std::string_view t) { return getColorTxt("#00ff00", t); }
inline std::string getBlueTxt(std::string_view t) { return getColorTxt("#1396e9", t); }
inline std::string getGrayTxt(std::string_view t) { return getColorTxt("#969696", t); }
inline std::string getRedTxt(std::string_view t) { return getColorTxt("#ff0505", t); }
inline std::string getWhiteTxt(std::string_view t) { return getColorTxt("#ffffff", t); }
inline std::string getPurpleTxt(std::string_view t) { return getColorTxt("#dc3dff", t); }
inline std::string getOrangeTxt(std::string_view t) { return getColorTxt("#ff8C00", t); }
std::string getItemNameTxt(std::string_view name, i64 quality);

constexpr std::optional<std::array<int, 3>> channels(std::string_view s) {
  const auto hex = [](char c) {
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
  };
  const auto digit = [](char c) { return c >= '0' && c <= '9'; };
  std::array<int, 3> rgb{};
  for (size_t at = s.find('#'); at != s.npos; at = s.find('#', at + 1)) {
    size_t good = 0;
    for (; good < 6 && at + 1 + good < s.size() && hex(s[at + 1 + good]) >= 0; ++good)
      rgb[good / 2] = good % 2 ? rgb[good / 2] * 16 + hex(s[at + 1 + good]) : hex(s[at + 1 + good]);
    if (good == 6) return rgb;
  }
  for (size_t from = 0; from < s.size(); ++from) {
    size_t at = from, channel = 0;
    for (; channel < 3; ++channel) {
      if (channel && (at >= s.size() || s[at++] != ',')) break;
      if (at >= s.size() || !digit(s[at])) break;
      for (rgb[channel] = 0; at < s.size() && digit(s[at]); ++at) rgb[channel] = std::min(rgb[channel] * 10 + s[at] - '0', 9999);
    }
    if (channel == 3) return rgb;
  }
  return {};
}
constexpr ColourValue rgb(int r, int g, int b) { return {float(r) / 255, float(g) / 255, float(b) / 255}; }
constexpr ColourValue parseStr(std::string_view s) {
  const auto c = channels(s);
  if (!c) throw Error("parse color str fail: " + std::string(s));
  return rgb((*c)[0], (*c)[1], (*c)[2]);
}
constexpr Color3B covertHtml2c3b(std::string_view s) {
  const auto c = channels(s);
  if (!c) throw Error("covert color str fail: " + std::string(s));
  const auto byte = [](int n) { return std::uint8_t(std::min(n, 255)); };
  return {byte((*c)[0]), byte((*c)[1]), byte((*c)[2])};
}

constexpr ColourValue BLACK = rgb(0, 0, 0), WHITE = rgb(255, 255, 255), GREEN = rgb(0, 255, 0), BLUE = rgb(19, 150, 233),
                      YELLOW = rgb(255, 255, 0), RED = rgb(255, 0, 0), PURPLE = rgb(220, 61, 255), ORANGE = rgb(255, 140, 0),
                      GRAY = rgb(150, 150, 150);
constexpr ColourValue PKCOLOR = rgb(240, 93, 32);  // who may be attacked
constexpr ColourValue GOLDEN = rgb(255, 255, 0), PURPLE_GOLDEN = rgb(255, 0, 102);
// buttons of tabs and menus, normal and selected
constexpr ColourValue COLOR_BTN1_N = rgb(255, 235, 104), COLOR_BTN1_S = rgb(214, 183, 128);
constexpr ColourValue N_COLOR_BTN1_N = rgb(190, 163, 89), N_COLOR_BTN1_S = rgb(131, 116, 74);
constexpr ColourValue COLOR_HPBTN1_N = rgb(28, 74, 123), COLOR_HPBTN1_S = rgb(123, 104, 87);
constexpr ColourValue COLOR_HPBTN2_N = rgb(161, 140, 107), COLOR_HPBTN2_S = rgb(241, 213, 137);

/// A list that counts from 1; a number beyond its ends gets the nearest entry.
template <class T, size_t N> struct Scale {
  T entries[N];
  constexpr const T& operator[](i64 n) const { return entries[std::clamp(n, i64(1), i64(N)) - 1]; }
  static constexpr size_t size() { return N; }
};
template <class T, class... U> Scale(T, U...) -> Scale<T, 1 + sizeof...(U)>;
template <class F, class T, size_t N> constexpr auto each(const Scale<T, N>& texts, F parse) {
  Scale<decltype(parse(T())), N> out{};
  for (size_t i = 0; i < N; ++i) out.entries[i] = parse(texts.entries[i]);
  return out;
}

namespace NEW_ITEM_COLOR {
constexpr std::string_view GREEN = "#3ce50e", BLUE = "#2888ff", PURPLE = "#e240ff", ORANGE = "#fb6002", RED = "#ff0505",
                           ROSERED = "#ff69a9", YELLOW = "#fcff00", MAN_PINK = "#fc04f3";
inline constexpr Scale COLOR_ITEM_STR{GREEN, BLUE, PURPLE, ORANGE, RED, ROSERED, YELLOW, MAN_PINK, RED, RED, RED};  // by quality
inline constexpr Scale COLOR_ITEM_VALUE = each(Scale{GREEN, BLUE, PURPLE, ORANGE, RED, YELLOW, RED, RED, RED}, covertHtml2c3b);
inline constexpr Scale RARE_COLOR{GREEN, GREEN, BLUE, BLUE, PURPLE, PURPLE, ORANGE, ORANGE, RED, RED};  // of a collection's piece
inline constexpr Scale COLOR_NEED{GREEN, RED};                                                          // met, not met
inline constexpr Scale COLOR_TASK_TITLE = each(Scale{ORANGE, PURPLE, GREEN}, parseStr);
}  // namespace NEW_ITEM_COLOR
using NEW_ITEM_COLOR::COLOR_ITEM_STR, NEW_ITEM_COLOR::COLOR_ITEM_VALUE, NEW_ITEM_COLOR::RARE_COLOR, NEW_ITEM_COLOR::COLOR_NEED,
    NEW_ITEM_COLOR::COLOR_TASK_TITLE;
inline constexpr Scale COLOR_ITEM = each(COLOR_ITEM_STR, parseStr);
inline constexpr Scale RANK_COLOR{rgb(211, 183, 95), rgb(209, 30, 199), rgb(5, 149, 178), rgb(218, 195, 165)};  // of the first places
inline constexpr Scale COLOR_TASK{rgb(215, 203, 129), rgb(215, 203, 129), rgb(215, 203, 129)};
inline constexpr Scale COLOR_TASK_NAME{rgb(255, 197, 97), rgb(52, 199, 219), rgb(52, 199, 219)};
inline constexpr Scale TIP_FONT_COLOR{std::string_view("#ffc13d"), std::string_view("#3ce50e"), std::string_view("#ff0000")};
inline constexpr std::array<Color3B, 4> OBJECT_COLOR{
    {{255, 255, 255}, {24, 160, 28}, {255, 0, 0}, {170, 0, 255}}};  // none, poisoned, bleeding, charged
}  // namespace Color
