/*
 * Splits texts, works on them letter by letter, and turns numbers into text and back. The
 * functions for letters all rest on StringToTable(), whose views point into the caller's text, so
 * they build a new string for what they return. Nothing here keeps state between calls. Bad input
 * mostly gives an empty or unchanged result instead of an error.
 */
#include "base/texts.h"

#include <charconv>
#include <cmath>

Parts split(std::string_view s, std::string_view separators) {
  Parts parts;
  size_t at = s.find_first_not_of(separators);
  while (at != s.npos) {
    // The last part has no separator behind it: the minimum turns npos into the text's end. So
    // ",a,,b" split at "," gives "a" and "b".
    const size_t end = std::min(s.find_first_of(separators, at), s.size());
    parts.push_back(s.substr(at, end - at));
    at = s.find_first_not_of(separators, end);
  }
  return parts;
}
// Splitting "a,,b" at "," gives "a", "" and "b", and an empty text gives one empty part. The
// delimiter needs at least one character, as the loop moves on by its length.
Parts split2(std::string_view s, std::string_view delimiter, size_t most) {
  Parts parts;
  for (size_t end = s.find(delimiter); end != s.npos; end = s.find(delimiter)) {
    parts.push_back(s.substr(0, end));
    if (parts.size() == most) return parts;  // without the rest; never happens if `most` is 0
    s.remove_prefix(end + delimiter.size());
  }
  parts.push_back(s);
  return parts;
}
std::optional<i64> toNumber(std::string_view s) {
  i64 n = 0;
  const auto [end, error] = std::from_chars(s.data(), s.data() + s.size(), n);
  // from_chars() stops at the first character that doesn't fit, and would accept the 12 of "12a";
  // hence the check of the end. An empty text, a leading blank or plus sign, and a number too
  // large for i64 give nothing.
  return error == std::errc() && end == s.data() + s.size() ? std::optional(n) : std::nullopt;
}

/// The letters of a text in UTF-8. Leaves out bytes that belong to no letter.
Parts StringToTable(std::string_view s) {
  const auto continuesLetter = [](char c) { return (c & 0xc0) == 0x80; };
  // In UTF-8 no letter begins with a byte from 0x80 to 0xc1 or above 0xf4.
  const auto beginsLetter = [](unsigned char c) { return c < 0x80 || (c >= 0xc2 && c <= 0xf4); };
  Parts letters;
  for (size_t at = 0; at < s.size();) {
    size_t end = at + 1;
    while (end < s.size() && continuesLetter(s[end])) ++end;
    if (beginsLetter(static_cast<unsigned char>(s[at]))) letters.push_back(s.substr(at, end - at));
    at = end;
  }
  return letters;
}
// Comparing the bytes is enough, because UTF-8 sorts like the code points: U+200B lies between
// U+2000 and U+200F in both orders.
static bool isVisible(std::string_view letter) {
  using Range = std::pair<std::string_view, std::string_view>;  // the first and the last letter of a range
  static constexpr Range invisible[] = {{"", " "},              // control characters
                                        {"\x7f", "\u00a0"},     // more control characters, and a blank
                                        {"\u00ad", "\u00ad"},   // marks and fillers
                                        {"\u034f", "\u034f"},
                                        {"\u061c", "\u061c"},
                                        {"\u115f", "\u1160"},
                                        {"\u17b4", "\u17b5"},
                                        {"\u180b", "\u180f"},
                                        {"\u2000", "\u200f"},
                                        {"\u2028", "\u202f"},
                                        {"\u205f", "\u206f"},
                                        {"\u2800", "\u2800"},
                                        {"\u3000", "\u3000"},
                                        {"\u3164", "\u3164"},
                                        {"\ue000", "\uf8ff"},  // for private use: each typeface shows something else
                                        {"\ufe00", "\ufe0f"},
                                        {"\ufeff", "\ufeff"},
                                        {"\uffa0", "\uffa0"},
                                        {"\ufff0", "\uffff"},
                                        {"\U000e0000", "\U0010ffff"}};
  return std::ranges::none_of(invisible, [&](const Range& r) { return r.first <= letter && letter <= r.second; });
}
bool isName(std::string_view s) {
  constexpr std::string_view ofMarkup = "<>&";
  size_t bytes = 0;
  for (auto letter : StringToTable(s)) {
    // Blanks pass here wherever they stand; the return below rejects them at either end.
    if (letter != " " && (!isVisible(letter) || ofMarkup.find(letter) != ofMarkup.npos)) return false;
    bytes += letter.size();
  }
  const bool isValid = bytes == s.size();  // StringToTable() leaves out bytes that are no letter
  // The test for an empty text must come first, since front() and back() need a character.
  return !s.empty() && isValid && s.front() != ' ' && s.back() != ' ';
}
static std::string joinFirst(const Parts& letters, size_t count) {
  std::string out;
  // first() must not ask for more letters than there are, so a short text is taken whole.
  for (auto letter : std::span(letters).first(std::min(count, letters.size()))) out += letter;
  return out;
}
std::string GetMaxLenString(std::string_view s, size_t count) { return joinFirst(StringToTable(s), count); }
std::string GetMaxLenStrWithDot(std::string_view s, size_t count) {
  const auto letters = StringToTable(s);
  // The dots come on top of the count: "abcdef" with 3 becomes "abc......".
  return letters.size() > count ? joinFirst(letters, count) + "......" : std::string(s);
}
/// Returns how many bytes of the text are enough to fill the width. A width of -1 means the whole text.
size_t GetUTFLenWithCount(std::string_view s, i64 width) {
  const bool isLimited = width >= 0;
  size_t bytes = 0;
  for (auto letter : StringToTable(s)) {
    bytes += letter.size();
    if (!isLimited) continue;
    // Every letter of more than one byte counts as 2. The letter that reaches or crosses the limit
    // is still included: a width of 3 takes both letters of "中文", which are 6 bytes.
    width -= letter.size() > 1 ? 2 : 1;  // a Chinese letter is twice as wide as a Latin one
    if (width <= 0) break;
  }
  return bytes;
}
WordNum GetStringWordNum(std::string_view s) {
  WordNum n;
  for (auto letter : StringToTable(s)) {
    // The first byte is enough: in a letter of several bytes it is never an ASCII digit or letter.
    const char c = letter[0];
    ++n.letters;
    n.digits += c >= '0' && c <= '9';
    n.latin += (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
  }
  return n;
}
std::string stringInsert(std::string_view s, std::string_view between) {
  std::string out;
  for (auto letter : StringToTable(s)) {
    if (!out.empty()) out += between;
    out += letter;
  }
  return out;
}

std::string toChineseNumber(i64 n) {
  static constexpr std::string_view digits[] = {"零", "一", "二", "三", "四", "五", "六", "七", "八", "九"};
  constexpr i64 largest = 50;
  if (n < 0 || n > largest) return "";
  if (n < 10) return std::string(digits[n]);
  // Leaves out the one before ten and the zero after it: 10 is "十", 15 is "十五", 20 is "二十" and 42
  // is "四十二".
  return text("%s十%s", n < 20 ? "" : digits[n / 10], n % 10 ? digits[n % 10] : "");
}
std::string numberOfStage(i64 n) {
  const std::string chinese = toChineseNumber(n);
  return chinese.empty() ? std::to_string(n) : chinese;
}
std::string getChineseNum(i64 n) { return n > 20 ? "" : toChineseNumber(n); }
double getRounding(double number, int decimals) {
  if (decimals > 0) {
    const std::string format = text("%%.%df", decimals);  // such as "%.2f"
    // Rounds by writing the number and reading it back: 3.14159 with 2 decimals becomes 3.14.
    return std::stod(textOf(format, number));
  }
  const bool isCutOff = number < 0;  // without decimals, negative numbers aren't rounded: -2.7 becomes -2
  return isCutOff ? std::trunc(number) : std::round(number);
}
std::string fillPlaces(std::string_view s, std::span<const std::string> values) {
  std::string out;
  while (!s.empty()) {
    // Only a single digit counts, so "{12}" is copied as it is. The size is tested first, as the
    // other tests read three characters.
    const bool isPlaceholder = s.size() >= 3 && s[0] == '{' && s[1] >= '0' && s[1] <= '9' && s[2] == '}';
    const size_t n = isPlaceholder ? size_t(s[1] - '0') : 0;
    if (isPlaceholder && n < values.size()) {
      // Values go straight to the output and aren't searched again, so a value that contains "{1}"
      // keeps it.
      out += values[n];
      s.remove_prefix(3);
    } else {
      out += s[0];
      s.remove_prefix(1);
    }
  }
  return out;
}
