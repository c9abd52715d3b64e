#pragma once
#include "base/color.h"
#include "core/run/timer.h"
#include "core/ui/widget.h"

/// How windows write numbers.
/// 12万, 1.2亿; with `whole` false rounded to one decimal: 12.3万. A number below 0 is written as 0, unless `force` is true.
std::string getFormatNum(i64 n, std::optional<bool> whole = {}, bool force = false);
std::string getFormatNum2(i64 n);                               // money: 123.4万, 1.24亿
std::string changeNumShow(i64 n);                               // I to XXII, else nothing
i64 numbPosCeilOrFloor(i64 n, size_t digits, bool up = false);  // keeps the first digits: 1234567, 2 is 1200000
/// The characters by which picture fonts write 0 to 99; their "0" is drawn as 十. 23 is {"2", "0", "3", tail}. noLead: 15 is 十五, not
/// 一十五.
std::array<std::string, 4> getLineNumTab(i64 n, std::string_view tail = "", bool noLead = false);
struct Discount {
  std::string whole = "0", tenths = "0";  // 7.5折
};
Discount getDiscountTab(double price, double before);

/// The letters from `first` to `last`, counted from 1; negative numbers count from the end.
std::string SubStringUTF8(std::string_view text, i64 first, i64 last = -1);
std::string joinChar(std::string_view text, std::string_view after);             // "|" after each letter
std::string getStrSplit(std::string_view text, size_t first, size_t shorterBy);  // from `first` on, `shorterBy` letters fewer than it has
std::string removeHtml(std::string_view text);
std::string checkWords(std::string_view text);  // what players write, with words that they may not use masked
bool mayBeCalled(std::string_view name);        // whether a player or a guild may have this name: without such words

/// Green is enough, red is not.
inline std::string setTextColorExp(std::string_view t, bool enough) { return enough ? Color::getGreenTxt(t) : Color::getRedTxt(t); }
inline void setTextColor(W label, bool enough) { label->setColour(enough ? Color::GREEN : Color::RED); }
std::string get_txt_by_need_and_have(i64 have, i64 need, std::string_view before = "需要: ");
void setTextOutLine(W label, Colour colour = Color::GREEN);
void removeTextOutLine(W label);

/// Lets a label count down once a second. `end` is a moment of server time, or a number of seconds from now:
///   setItemRefreshTime(ui.labTime, info.endTime, "%s秒后刷新", [this] { refresh(); });
///   setItemRefreshTime(ui.labTime, info.endTime, Time::getHMSByTime);  // of the seconds left, not getRemainTime, which takes the end
/// If the moment has passed already, onEnd runs at once. A further call replaces the countdown; stopRefreshTime ends it, and so does the
/// end of the label.
using SecondsText = std::function<std::string(double seconds)>;
void setItemRefreshTime(W label, double end, SecondsText format, std::function<void()> onEnd = {});
void setItemRefreshTime(W label, double end, const char* format, std::function<void()> onEnd = {});
void stopRefreshTime(W label);
