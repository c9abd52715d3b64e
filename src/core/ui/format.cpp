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
std::string getFormatNum(i64 n, std::optional<bool> whole, bool force) {
  if (n <= 0) return force ? std::to_string(n) : "0";
  const bool cut = whole.value_or(n >= 10 * wan);
  // Both limits are one lower than the round number, since 99999 is rounded to 10万, and 99999999 to 1亿.
  if (n >= yi - 1) return cut ? withDecimal(n / (yi / 10), "亿") : rounded(n, yi, "亿");
  if (n >= 10 * wan - 1) return cut ? text("%s万", n / wan) : rounded(n, wan, "万");
  return std::to_string(n);
}
/// For money, which players want to read more exactly than by getFormatNum(): 123.4万 and 1.24亿.
std::string getFormatNum2(i64 n) {
  if (n <= 0) return "0";
  if (n >= yi) {
    const i64 thousandths = n / (yi / 1000);
    const i64 hundredths = (thousandths + 9) / 10;  // rounded up
    return text("%s亿", double(hundredths) / 100);
  }
  return n >= 100 * wan ? withDecimal(n / (wan / 10), "万") : std::to_string(n);
}

std::string changeNumShow(i64 n) {  // a Roman numeral
  static constexpr std::string_view ones[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  constexpr i64 most = 22;  // greater numbers have no text
  return n < 1 || n > most ? "" : std::string(size_t(n / 10), 'X') + std::string(ones[n % 10]);
}
i64 numbPosCeilOrFloor(i64 n, size_t digits, bool up) {
  i64 unit = 1;
  for (size_t length = std::to_string(n).size(); length > digits; --length) unit *= 10;
  return (n / unit + (up && n % unit > 0)) * unit;
}
/// The parts of a number up to 99 in a picture font, whose "0" is drawn as 十.
std::array<std::string, 4> getLineNumTab(i64 n, std::string_view behindNumber, bool noLead) {
  const i64 tens = n / 10, units = n % 10;
  const std::string tail(behindNumber), t = std::to_string(tens), u = std::to_string(units);
  if (tens >= 1 && !units) return {tens > 1 ? t : "", "0", tail, ""};
  if (!tens && units) return {"", u, tail, ""};
  if (noLead) return {"0", u, tail, ""};  // 十五, not 一十五
  return {t, "0", u, tail};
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
  const i64 from = std::max<i64>(1, fromFront(first)), to = std::min(size, fromFront(last));
  return from > to ? "" : join(std::span(all).subspan(size_t(from - 1), size_t(to - from + 1)));
}
std::string joinChar(std::string_view s, std::string_view after) {
  std::string out;
  for (auto letter : letters(s)) {
    out += letter;
    out += after;
  }
  return out;
}
std::string getStrSplit(std::string_view s, size_t first, size_t shorterBy) {
  const size_t size = letters(s).size();
  if (size <= shorterBy) return "";
  const size_t taken = size - shorterBy;
  return SubStringUTF8(s, i64(first), i64(first + taken - 1));
}
std::string removeHtml(std::string_view s) {
  std::string out;
  while (!s.empty()) {
    const size_t open = std::min(s.find('<'), s.size()), close = s.find('>', open);
    out += s.substr(0, open);
    if (close == s.npos || close == open + 1) {  // "<" alone and "<>" are no tags
      const size_t end = close == s.npos ? s.size() : close + 1;
      out += s.substr(open, end - open);
      s.remove_prefix(end);
    } else {
      s.remove_prefix(close + 1);
    }
  }
  return out;
}

namespace {
struct MaskedWords {
  std::string_view word;
};
}  // namespace
std::string checkWords(std::string_view s) {
  std::string out(s);
  for (auto& [word] : table<MaskedWords>().all())
    for (size_t at = out.find(word); at != out.npos; at = out.find(word, at))
      out.replace(at, word.size(), std::string(countLetters(word), '*'));
  return out;
}
bool isNameAllowed(std::string_view name) { return isName(name) && checkWords(name) == name; }

// ---- labels ----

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
    constexpr double moments = 100000;  // smaller numbers are seconds from now, greater ones a moment
    format = std::move(text);
    onEnd = std::move(atEnd);
    end = given > moments ? given : 0;
    left = end > 0 ? end - std::floor(Time::now()) : given;
    if (left <= 0) {
      write();  // does nothing unless the label still shows the last countdown: any other text is newer
      return finish();
    }
    written = *label.text;
    write();
    timer = Timer(1, [this] { tick(); });
  }

 private:
  void tick() {
    left = end > 0 ? end - std::floor(Time::now()) : left - 1;
    write();
    if (left <= 0) finish();
  }
  void write() {
    if (*label.text != written) return;  // something else has been written since, and is meant to stay
    written = format(std::max(0., left));
    label.setText(*written);
  }
  void finish() {
    timer.stop();
    // `ending` is shared, since onEnd may remove the label, and this object with it. If onEnd starts the countdown again for the same
    // moment, as when its page is shown anew, it isn't called a second time.
    const auto runsFor = ending;
    if (*runsFor == end) return;
    const auto before = std::exchange(*runsFor, end);  // the moment whose onEnd has led here, if any
    const auto fn = std::exchange(onEnd, {});
    if (fn) fn();
    *runsFor = before;
  }
  Widget& label;
  SecondsText format;
  std::optional<std::string> written;
  std::function<void()> onEnd;
  double end = 0;   // the moment when it ends; 0: only the seconds were given
  double left = 0;  // seconds
  std::shared_ptr<std::optional<double>> ending = std::make_shared<std::optional<double>>();  // the moment for which onEnd is running
  Timer timer;
};
}  // namespace
void setItemRefreshTime(W label, double end, SecondsText format, std::function<void()> onEnd) {
  label->own<Countdown>().start(end, std::move(format), std::move(onEnd));
}
void setItemRefreshTime(W label, double end, const char* format, std::function<void()> onEnd) {
  setItemRefreshTime(label, end, [f = std::string(format)](double seconds) { return textOf(f, seconds); }, std::move(onEnd));
}
void stopRefreshTime(W label) { label->disown<Countdown>(); }
