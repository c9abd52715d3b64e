#include "core/ui/format.h"

#include <cmath>

#include "base/texts.h"
#include "core/data/config.h"
#include "core/data/time.h"
#include "platform/draw/font.h"

constexpr i64 wan = 10000, yi = 100000000;

static std::string inUnits(i64 n, i64 unit, std::string_view name) {  // one decimal, but no ".0"
  const i64 tenths = (n * 10 + unit / 2) / unit;
  return tenths % 10 ? text("%s.%s%s", tenths / 10, tenths % 10, name) : text("%s%s", tenths / 10, name);
}
std::string getFormatNum(i64 n, std::optional<bool> whole, bool force) {
  if (n <= 0) return force ? std::to_string(n) : "0";
  const bool cut = whole.value_or(n >= 10 * wan);
  if (n >= yi - 1) return cut ? text("%s.%s亿", n / yi, n / (yi / 10) % 10) : inUnits(n, yi, "亿");
  if (n >= 10 * wan - 1) return cut ? text("%s万", n / wan) : inUnits(n, wan, "万");
  return std::to_string(n);
}
std::string getFormatNum2(i64 n) {
  if (n <= 0) return "0";
  if (n >= yi) {
    const i64 thousandths = n / (yi / 1000), hundredths = thousandths / 10 + (thousandths % 10 != 0);
    return text("%s亿", double(hundredths) / 100);
  }
  return n >= 100 * wan ? text("%s.%s万", n / wan, n % wan / 1000) : std::to_string(n);
}

std::string changeNumShow(i64 n) {
  static constexpr std::string_view ones[] = {"", "I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  constexpr i64 most = 22;
  return n < 1 || n > most ? "" : std::string(size_t(n / 10), 'X') + std::string(ones[n % 10]);
}
i64 numbPosCeilOrFloor(i64 n, size_t digits, bool up) {
  i64 unit = 1;
  for (size_t length = std::to_string(n).size(); length > digits; --length) unit *= 10;
  return (n / unit + (up && n % unit > 0)) * unit;
}
std::array<std::string, 4> getLineNumTab(i64 n, std::string_view given, bool noLead) {
  const i64 tens = n / 10, units = n % 10;
  const std::string tail(given), t = std::to_string(tens), u = std::to_string(units);
  if (tens >= 1 && !units) return {tens > 1 ? t : "", "0", tail, ""};
  if (!tens && units) return {"", u, tail, ""};
  if (noLead) return {"0", u, tail, ""};
  return {t, "0", u, tail};
}
Discount getDiscountTab(double price, double before) {
  if (before <= 0) return {};
  const std::string tenth = text("%.1f", price / before * 10);
  const size_t point = tenth.find('.');
  return {tenth.substr(0, point), tenth.substr(point + 1)};
}

// letters

static Parts letters(std::string_view s) { return StringToTable(s); }
static std::string join(std::span<const std::string_view> parts) {
  std::string all;
  for (auto part : parts) all += part;
  return all;
}
std::string SubStringUTF8(std::string_view s, i64 first, i64 last) {
  const Parts all = letters(s);
  const i64 size = i64(all.size()), from = std::max<i64>(1, first < 0 ? size + first + 1 : first),
            to = std::min(size, last < 0 ? size + last + 1 : last);
  return from > to ? "" : join(std::span(all).subspan(size_t(from - 1), size_t(to - from + 1)));
}
std::string joinChar(std::string_view s, std::string_view after) {
  std::string out;
  for (auto letter : letters(s)) (out += letter) += after;
  return out;
}
std::string getStrSplit(std::string_view s, size_t first, size_t shorterBy) {
  const size_t size = letters(s).size();
  return size <= shorterBy ? "" : SubStringUTF8(s, i64(first), i64(first + size - shorterBy - 1));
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
bool mayBeCalled(std::string_view name) { return isName(name) && checkWords(name) == name; }

// labels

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
      write();  // only if the label still shows the countdown: any other text is newer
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
    // Shared, since onEnd may remove the label. It may also start the countdown again for the same moment, if its page is shown anew: then
    // it isn't called a second time.
    const auto now = ending;
    if (*now == end) return;
    const auto before = std::exchange(*now, end);
    if (const auto fn = std::exchange(onEnd, {})) fn();
    *now = before;
  }
  Widget& label;
  SecondsText format;
  std::optional<std::string> written;
  std::function<void()> onEnd;
  double end = 0, left = 0;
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
