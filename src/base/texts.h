#pragma once
#include "base/base.h"

/// Taking texts apart. The parts are views of the text that was given.
using Parts = std::vector<std::string_view>;
Parts split(std::string_view text, std::string_view separators);  // at each of these characters; leaves out empty parts
/// Splits at each whole delimiter. Empty parts stay; those after the first `most` are dropped, unless that is 0.
Parts split2(std::string_view text, std::string_view delimiter, size_t most = 0);
template <std::same_as<std::string> S> Parts split(S&& dies, std::string_view separators) = delete;
template <std::same_as<std::string> S> Parts split2(S&& dies, std::string_view delimiter, size_t most = 0) = delete;
std::optional<i64> toNumber(std::string_view text);  // a whole number and nothing else

/// These work on whole letters, however many bytes each takes.
Parts StringToTable(std::string_view text);
std::string GetMaxLenString(std::string_view text, size_t letters);
std::string GetMaxLenStrWithDot(std::string_view text, size_t letters);
bool isName(std::string_view text);  // whether a player or a guild may have it: visible letters, blanks only between them, no markup
size_t GetUTFLenWithCount(std::string_view text, i64 width);  // how many bytes fill that width: Chinese letters take 2 of it; -1: all
struct WordNum {
  size_t letters = 0, digits = 0, latin = 0;
};
WordNum GetStringWordNum(std::string_view text);
std::string stringInsert(std::string_view text, std::string_view between);  // "\n" between all letters writes downwards

std::string toChineseNumber(i64 n);  // 0 to 50, else nothing
std::string getChineseNum(i64 n);    // 0 to 20, else nothing
double getRounding(double number, int decimals = 0);

/// "{0}" stands for the first value, "{1}" for the second; a place without a value stays.
std::string fillPlaces(std::string_view text, std::span<const std::string> values);
template <class... A> std::string strArgSub(std::string_view t, const A&... values) {
  return fillPlaces(t, std::array<std::string, sizeof...(A)>{text("%s", values)...});
}
