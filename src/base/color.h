#pragma once
#include "base/base.h"

struct Colour {
  std::uint8_t r = 255, g = 255, b = 255, a = 255;
  bool operator==(const Colour&) const = default;
  constexpr Colour with(double alpha) const { return {r, g, b, std::uint8_t(a * alpha)}; }
  constexpr Colour mix(Colour o, double share) const {  // share: 0 gives this colour, 1 the other one
    const auto channel = [share](int from, int to) { return std::uint8_t(from + (to - from) * share); };
    return {channel(r, o.r), channel(g, o.g), channel(b, o.b), channel(a, o.a)};
  }
};
constexpr Colour rgb(unsigned hex) { return {std::uint8_t(hex >> 16), std::uint8_t(hex >> 8), std::uint8_t(hex)}; }
constexpr int hexOf(Colour c) { return c.r << 16 | c.g << 8 | c.b; }  // the reverse of rgb(), without the alpha
/// Finds a colour that is written anywhere in the text, as "#ffcc00" or "255,204,0".
std::optional<Colour> findColour(std::string_view text);

/// The colours that the whole client shares, and the markup that colours a part of a label.
namespace Color {
Colour parseStr(std::string_view text);  // throws if the text names no colour

inline std::string getColorTxt(std::string_view colour, std::string_view t) { return text("<font color='%s'>%s</font>", colour, t); }
inline std::string getGreenTxt(std::string_view t) { return getColorTxt("#00ff00", t); }
inline std::string getBlueTxt(std::string_view t) { return getColorTxt("#1396e9", t); }
inline std::string getGrayTxt(std::string_view t) { return getColorTxt("#969696", t); }
inline std::string getRedTxt(std::string_view t) { return getColorTxt("#ff0505", t); }
inline std::string getWhiteTxt(std::string_view t) { return getColorTxt("#ffffff", t); }
inline std::string getPurpleTxt(std::string_view t) { return getColorTxt("#dc3dff", t); }
inline std::string getOrangeTxt(std::string_view t) { return getColorTxt("#ff8C00", t); }
std::string getItemNameTxt(std::string_view name, i64 quality);

constexpr Colour BLACK = rgb(0x000000), WHITE = rgb(0xffffff), GREEN = rgb(0x00ff00), BLUE = rgb(0x1396e9), YELLOW = rgb(0xffff00),
                 RED = rgb(0xff0000), PURPLE = rgb(0xdc3dff), ORANGE = rgb(0xff8c00), GRAY = rgb(0x969696);
constexpr Colour PKCOLOR = rgb(0xf05d20);  // for players who may be attacked
constexpr Colour GOLDEN = rgb(0xffff00), PURPLE_GOLDEN = rgb(0xff0066);
// the colours of tabs (BTN) and of horizontal menus (HPBTN), each in two sets; _N: normal, _S: selected
constexpr Colour COLOR_BTN1_N = rgb(0xffeb68), COLOR_BTN1_S = rgb(0xd6b780), N_COLOR_BTN1_N = rgb(0xbea359), N_COLOR_BTN1_S = rgb(0x83744a);
constexpr Colour COLOR_HPBTN1_N = rgb(0x1c4a7b), COLOR_HPBTN1_S = rgb(0x7b6857), COLOR_HPBTN2_N = rgb(0xa18c6b),
                 COLOR_HPBTN2_S = rgb(0xf1d589);

/// A list that counts from 1; a number beyond its ends gets the nearest entry.
template <class T, size_t N> struct Scale {
  T entries[N];
  constexpr const T& operator[](i64 n) const { return entries[std::clamp(n, i64(1), i64(N)) - 1]; }
  static constexpr size_t size() { return N; }
};
template <class T, class... U> Scale(T, U...) -> Scale<T, 1 + sizeof...(U)>;

constexpr Colour colourOf(std::string_view text) {  // such as "#ffcc00", in small letters
  unsigned n = 0;
  for (char c : text.substr(1)) n = n * 16 + unsigned(c <= '9' ? c - '0' : c - 'a' + 10);
  return rgb(n);
}
template <size_t N> constexpr Scale<Colour, N> coloursOf(const Scale<std::string_view, N>& texts) {
  Scale<Colour, N> out{};
  for (size_t i = 0; i < N; ++i) out.entries[i] = colourOf(texts.entries[i]);
  return out;
}

namespace NEW_ITEM_COLOR {
constexpr std::string_view GREEN = "#3ce50e", BLUE = "#2888ff", PURPLE = "#e240ff", ORANGE = "#fb6002", RED = "#ff0505",
                           ROSERED = "#ff69a9", YELLOW = "#fcff00", MAN_PINK = "#fc04f3";
inline constexpr Scale COLOR_ITEM_STR{GREEN, BLUE, PURPLE, ORANGE, RED, ROSERED, YELLOW, MAN_PINK, RED, RED, RED};  // for items, by quality
inline constexpr Scale COLOR_ITEM_VALUE = coloursOf(Scale{GREEN, BLUE, PURPLE, ORANGE, RED, YELLOW, RED, RED, RED});  // also by quality
inline constexpr Scale RARE_COLOR{GREEN, GREEN, BLUE, BLUE, PURPLE, PURPLE, ORANGE, ORANGE, RED, RED};  // for collected pieces, by rarity
inline constexpr Scale COLOR_NEED{GREEN, RED};  // for a demand that is met, and for one that isn't
inline constexpr Scale COLOR_TASK_TITLE = coloursOf(Scale{ORANGE, PURPLE, GREEN});
}  // namespace NEW_ITEM_COLOR
using NEW_ITEM_COLOR::COLOR_ITEM_STR, NEW_ITEM_COLOR::COLOR_ITEM_VALUE, NEW_ITEM_COLOR::RARE_COLOR, NEW_ITEM_COLOR::COLOR_NEED,
    NEW_ITEM_COLOR::COLOR_TASK_TITLE;
inline std::string getNeedTxt(bool met, std::string_view t) { return getColorTxt(COLOR_NEED[met ? 1 : 2], t); }
inline constexpr Scale COLOR_ITEM = coloursOf(COLOR_ITEM_STR);
// for places 1 to 3 of a ranking, and for all others
inline constexpr Scale RANK_COLOR{rgb(0xd3b75f), rgb(0xd11ec7), rgb(0x0595b2), rgb(0xdac3a5)};
// by the kind of a task
inline constexpr Scale COLOR_TASK{rgb(0xd7cb81), rgb(0xd7cb81), rgb(0xd7cb81)};
inline constexpr Scale COLOR_TASK_NAME{rgb(0xffc561), rgb(0x34c7db), rgb(0x34c7db)};
inline constexpr Scale TIP_FONT_COLOR{std::string_view("#ffc13d"), std::string_view("#3ce50e"), std::string_view("#ff0000")};
// for objects in no special state, and for poisoned, bleeding and charged ones
inline constexpr std::array<Colour, 4> OBJECT_COLOR{WHITE, rgb(0x18a01c), rgb(0xff0000), rgb(0xaa00ff)};
}  // namespace Color
