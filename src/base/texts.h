#pragma once
#include "base/base.h"

/// The functions below take texts apart. The parts are views of the given text.
using Parts = std::vector<std::string_view>;
Parts split(std::string_view text, std::string_view separators);  // splits at each of these characters, and leaves out empty parts
/// Splits at each occurrence of the whole delimiter, and keeps empty parts. Returns only the first `most` parts; 0: all.
Parts split2(std::string_view text, std::string_view delimiter, size_t most = 0);
// A temporary text can't be split: it would be gone before its parts are read.
template <std::same_as<std::string> S> Parts split(S&& temporary, std::string_view separators) = delete;
template <std::same_as<std::string> S> Parts split2(S&& temporary, std::string_view delimiter, size_t most = 0) = delete;
std::optional<i64> toNumber(std::string_view text);  // the text as a whole number; nothing if any of it is something else

/// The functions below work on whole letters, however many bytes each letter takes.
Parts StringToTable(std::string_view text);  // splits the text into its letters
std::string GetMaxLenString(std::string_view text, size_t letters);
std::string GetMaxLenStrWithDot(std::string_view text, size_t letters);
bool isName(std::string_view text);  // whether a player or a guild may have this name: visible letters, blanks only between them, no markup
/// How many bytes of the text fill that width, of which a Chinese letter takes 2. A width of -1 means the whole text.
size_t GetUTFLenWithCount(std::string_view text, i64 width);
struct WordNum {
  size_t letters = 0, digits = 0, latin = 0;
};
WordNum GetStringWordNum(std::string_view text);
std::string stringInsert(std::string_view text, std::string_view between);  // between all letters; "\n" makes the text run downwards

std::string toChineseNumber(i64 n);                   // for 0 to 50; empty for other numbers
std::string numberOfStage(i64 n);                     // the Chinese number, and digits where toChineseNumber() has none
std::string getChineseNum(i64 n);                     // for 0 to 20; empty for other numbers
double getRounding(double number, int decimals = 0);  // without decimals, 2.5 becomes 3, but -2.5 becomes -2

/// Replaces "{0}" by the first value, "{1}" by the second. A placeholder without a value stays.
std::string fillPlaces(std::string_view text, std::span<const std::string> values);
template <class... A> std::string strArgSub(std::string_view t, const A&... values) {
  return fillPlaces(t, std::array<std::string, sizeof...(A)>{text("%s", values)...});
}
