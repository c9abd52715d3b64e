#pragma once
#include "base/color.h"
#include "core/run/timer.h"
#include "core/ui/widget.h"

/// How windows write numbers.
/// 12万, 1.2亿; with `cutsOff` false rounded to one decimal: 12.3万. A number below 0 is written as 0, unless `showsNegative` is true.
std::string getFormatNum(i64 n, std::optional<bool> cutsOff, bool showsNegative = false);
std::string getFormatNum(i64 n);
std::string getFormatNum2(i64 n);  // money, more exactly: in full below 100万, then 123.4万, then 1.24亿
std::string changeNumShow(i64 n);  // I to XXII; empty for other numbers
/// Keeps that many digits at the front, and makes the others 0: 1200000 for 1234567 and 2.
i64 numbPosCeilOrFloor(i64 n, size_t digits, bool up = false);
/// The characters by which picture fonts write 0 to 99; their "0" is drawn as 十. 23 is {"2", "0", "3", tail}. noLead: 15 is 十五, not
/// 一十五.
std::array<std::string, 4> getLineNumTab(i64 n, std::string_view tail = "", bool noLead = false);
struct Discount {
  std::string whole = "0", tenths = "0";  // "7" and "5" for 7.5折
};
Discount getDiscountTab(double price, double before);

/// The letters from `first` to `last`, counted from 1; negative numbers count from the end.
std::string SubStringUTF8(std::string_view text, i64 first, i64 last = -1);
std::string joinChar(std::string_view text, std::string_view after);  // puts `after` behind each letter
/// The part that begins at letter `first` and has `shorterBy` letters fewer than the whole text.
std::string getStrSplit(std::string_view text, size_t first, size_t shorterBy);
std::string removeHtml(std::string_view text);
std::string checkWords(std::string_view text);  // masks forbidden words in what players write
bool isNameAllowed(std::string_view name);      // whether a player or a guild may have this name: it has no forbidden words

/// Colours a text green if there is enough, else red. A page may have a green and a red of its own.
constexpr std::string_view usualGreen = "#00ff00", usualRed = "#ff0505";
inline std::string setTextColorExp(std::string_view t, bool enough, std::string_view green = usualGreen, std::string_view red = usualRed) {
  return Color::getColorTxt(enough ? green : red, t);
}
inline void setTextColor(W label, bool enough) { label->setColour(enough ? Color::GREEN : Color::RED); }
std::string get_txt_by_need_and_have(i64 have, i64 need, std::string_view before = "需要: ");
void setTextOutLine(W label, Colour colour = Color::GREEN);
void removeTextOutLine(W label);

/// Lets a label count down once a second. `end` is a moment of server time, or a number of seconds from now:
///   setItemRefreshTime(ui.labTime, info.endTime, "%s秒后刷新", [this] { refresh(); });
///   setItemRefreshTime(ui.labTime, info.endTime, Time::getHMSByTime);  // a function of the seconds left, so not getRemainTime
/// If the moment has passed already, onEnd runs at once. A further call replaces the countdown; stopRefreshTime ends it, and so does the
/// end of the label.
using SecondsText = std::function<std::string(double seconds)>;
void setItemRefreshTime(W label, double end, SecondsText format, std::function<void()> onEnd = {});
void setItemRefreshTime(W label, double end, const char* format, std::function<void()> onEnd = {});
void stopRefreshTime(W label);
