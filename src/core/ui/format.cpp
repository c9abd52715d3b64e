#include "core/ui/format.h"

#include <cmath>

#include "base/texts.h"
#include "core/data/config.h"
#include "core/data/time.h"
#include "platform/draw/font.h"

constexpr i64 wan = 10000, yi = 100000000;

static std::string withDecimal(i64 tenths, std::string_view unit) { return text("%s.%s%s", tenths / 10, tenths % 10, unit); }
static std::string rounded(i64 n, i64 unit, std::string_view name) {  // to one decimal, but without a ".0"
  const i64 tenths = (n * 10 + unit / 2) / unit;
  return tenths % 10 ? withDecimal(tenths, name) : text("%s%s", tenths / 10, name);
}
/// Large numbers are cut off: 129999 becomes 12万, 129999999 1.2亿. With `cutsOff` false, they are rounded to one decimal: 13万, 1.3亿.
std::string getFormatNum(i64 n) { return getFormatNum(n, {}); }
std::string getFormatNum(i64 n, std::optional<bool> cutsOff, bool showsNegative) {
  constexpr i64 nearlyTenWan = 99999, nearlyYi = 99999999;
  if (n <= 0) return showsNegative ? std::to_string(n) : "0";
  if (n < nearlyTenWan) return std::to_string(n);
  if (n == nearlyTenWan && !cutsOff) return "10万";  // as players are used to: by default, only this number is rounded
  const bool isCutOff = cutsOff.value_or(true);
  if (n < nearlyYi) return isCutOff ? text("%s万", n / wan) : rounded(n, wan, "万");
  return isCutOff ? withDecimal(n / (yi / 10), "亿") : rounded(n, yi, "亿");
}
/// For money, which players want to read more exactly than by getFormatNum(): 123.4万 and 1.24亿.
std::string getFormatNum2(i64 n) {
  if (n <= 0) return "0";
  if (n >= yi) {
    i64 hundredths = n / (yi / 100);
    const i64 thirdDecimal = n / (yi / 1000) % 10;
    if (thirdDecimal > 0) ++hundredths;  // as players are used to: 1.231 becomes 1.24, but 1.2309 becomes 1.23
    return text("%s亿", double(hundredths) / 100);
  }
  return n >= 100 * wan ? withDecimal(n / (wan / 10), "万") : std::to_string(n);
}

/// The number as a Roman numeral: 4 becomes IV.
std::string changeNumShow(i64 n) {
  static constexpr std::string_view ones[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  constexpr i64 most = 22;  // greater numbers have no text
  return n < 1 || n > most ? "" : std::string(size_t(n / 10), 'X') + std::string(ones[n % 10]);
}
/// With 2 digits, 1234567 becomes 1200000, or 1300000 if it is rounded up.
i64 numbPosCeilOrFloor(i64 n, size_t digits, bool up) {
  i64 unit = 1;
  for (size_t length = std::to_string(n).size(); length > digits; --length) unit *= 10;
  const i64 rest = n % unit;
  const i64 cut = n - rest;
  return up && rest > 0 ? cut + unit : cut;
}
/// The letters by which a picture font writes a number up to 99.
std::array<std::string, 4> getLineNumTab(i64 n, std::string_view behindNumber, bool noLead) {
  const std::string ten = "0";  // this font draws it as 十
  const std::string tens = std::to_string(n / 10);
  const std::string units = std::to_string(n % 10);
  const std::string tail(behindNumber);
  if (n > 0 && n < 10) return {"", units, tail, ""};        // 五
  if (n == 10) return {"", ten, tail, ""};                  // 十
  if (n > 10 && n % 10 == 0) return {tens, ten, tail, ""};  // 二十
  if (noLead) return {ten, units, tail, ""};                // 十五: only for numbers below 20
  return {tens, ten, units, tail};                          // 一十五
}
Discount getDiscountTab(double price, double before) {
  if (before <= 0) return {};
  const std::string tenth = text("%.1f", price / before * 10);
  const size_t point = tenth.find('.');
  return {tenth.substr(0, point), tenth.substr(point + 1)};
}

// ---- letters ----

static Parts letters(std::string_view s) { return StringToTable(s); }
static std::string join(std::span<const std::string_view> parts) {
  std::string all;
  for (auto part : parts) all += part;
  return all;
}
std::string SubStringUTF8(std::string_view s, i64 first, i64 last) {
  const Parts all = letters(s);
  const i64 size = i64(all.size());
  const auto fromFront = [size](i64 n) { return n < 0 ? size + n + 1 : n; };
  const i64 from = std::max<i64>(1, fromFront(first));
  const i64 to = std::min(size, fromFront(last));
  return from > to ? "" : join(std::span(all).subspan(size_t(from - 1), size_t(to - from + 1)));
}
/// Puts `after` behind each letter, also behind the last one: "ab" and "|" become "a|b|".
std::string joinChar(std::string_view s, std::string_view after) {
  std::string out;
  for (auto letter : letters(s)) {
    out += letter;
    out += after;
  }
  return out;
}
/// A piece of the text that begins with the letter of that number, and has `shorterBy` letters less than the whole text: with 2 and 3,
/// "abcdef" becomes "bcd".
std::string getStrSplit(std::string_view s, size_t first, size_t shorterBy) {
  const size_t size = letters(s).size();
  if (shorterBy >= size) return "";
  const size_t length = size - shorterBy;
  const size_t last = first + length - 1;
  return SubStringUTF8(s, i64(first), i64(last));
}
std::string removeHtml(std::string_view s) {
  std::string out;
  while (true) {
    const size_t open = s.find('<');
    const size_t close = s.find('>', open);
    if (close == s.npos) return out.append(s);  // no tag is left
    const bool isTag = close > open + 1;        // "<>" is text
    out += s.substr(0, isTag ? open : close + 1);
    s.remove_prefix(close + 1);
  }
}

namespace {
struct MaskedWords {
  std::string_view word;
};
}  // namespace
/// The text with an asterisk for each letter of a forbidden word.
std::string checkWords(std::string_view s) {
  std::string out(s);
  for (auto& [word] : table<MaskedWords>().all()) {
    if (word.empty()) continue;  // an owner's table may have an empty line
    for (size_t at = out.find(word); at != out.npos; at = out.find(word, at)) {
      const std::string mask(countLetters(word), '*');
      out.replace(at, word.size(), mask);
      at += mask.size();
    }
  }
  return out;
}
bool isNameAllowed(std::string_view name) { return isName(name) && checkWords(name) == name; }

// ---- labels ----

/// What the player has comes first, as in 需要: 3/5 for 3 of the 5 that are needed.
std::string get_txt_by_need_and_have(i64 have, i64 need, std::string_view before) {
  return setTextColorExp(text("%s%s/%s", before, have, need), have >= need);
}
void setTextOutLine(W label, Colour colour) {
  label->restyle([colour](TextStyle& s) { s.edge = colour; });
}
void removeTextOutLine(W label) { setTextOutLine(label, {0, 0, 0, 0}); }

namespace {
class Countdown {
 public:
  explicit Countdown(Widget& label) : label(label) {}
  void start(double given, SecondsText text, std::function<void()> atEnd) {
    constexpr double mostSeconds = 100000;  // a greater number is a moment of server time
    format = std::move(text);
    onEnd = std::move(atEnd);
    endsAt = given > mostSeconds ? given : 0;
    left = endsAt > 0 ? endsAt - std::floor(Time::now()) : given;
    if (left <= 0) {
      write();  // only over the text of an earlier countdown: any other text in the label stays
      return finish();
    }
    replaceable = *label.text;
    write();
    timer = Timer(1, [this] { tick(); });
  }

 private:
  void tick() {
    const bool isEndKnown = endsAt > 0;  // otherwise it counts the seconds itself
    left = isEndKnown ? endsAt - std::floor(Time::now()) : left - 1;
    write();
    if (left <= 0) finish();
  }
  void write() {
    if (*label.text != replaceable) return;  // something else has been written since, and is meant to stay
    replaceable = format(std::max(0., left));
    label.setText(*replaceable);
  }
  void finish() {
    timer.stop();
    // onEnd may show its page anew, which starts the countdown again for the same moment. Then onEnd must not run a second time.
    const bool isStartedByItsOwnEnd = !endingMoments->empty() && endingMoments->back() == endsAt;
    if (isStartedByItsOwnEnd) return;
    const auto moments = endingMoments;  // keeps the list alive, as onEnd may remove the label, and this object with it
    const auto fn = std::exchange(onEnd, {});
    moments->push_back(endsAt);
    if (fn) fn();
    moments->pop_back();
  }
  Widget& label;
  SecondsText format;
  std::optional<std::string> replaceable;  // the only text in the label that write() replaces
  std::function<void()> onEnd;
  double endsAt = 0;  // the moment when it ends; 0: only the seconds were given
  double left = 0;    // seconds
  /// The moments for which onEnd is running right now. There are several if onEnd has started a countdown that was over at once.
  std::shared_ptr<std::vector<double>> endingMoments = std::make_shared<std::vector<double>>();
  Timer timer;
};
}  // namespace
/// Starts a countdown in a label, whatever it counts down to.
void setItemRefreshTime(W label, double end, SecondsText format, std::function<void()> onEnd) {
  label->own<Countdown>().start(end, std::move(format), std::move(onEnd));
}
void setItemRefreshTime(W label, double end, const char* format, std::function<void()> onEnd) {
  setItemRefreshTime(label, end, [f = std::string(format)](double seconds) { return textOf(f, seconds); }, std::move(onEnd));
}
void stopRefreshTime(W label) { label->disown<Countdown>(); }
