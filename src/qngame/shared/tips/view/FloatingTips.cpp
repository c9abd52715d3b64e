#include "core/ui/format.h"
#include "core/ui/popupturns.h"
#include "core/ui/sample.h"
#include "platform/draw/font.h"
#include "platform/widget/screen.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
constexpr size_t lines = 4;

/// Refusals and answers: lines one below the other that go by themselves, the oldest first. Over a window there is room for one, above the
/// window or on its title. News that come at the same moment, such as those of the days when the player was away, are read line by line.
class FloatingTips : public BaseView {
  struct Line {
    W self, lab;
  };
  struct {
    Line line_1, line_2, line_3, line_4;
  } ui = bound();
  std::array<Line*, lines> all{&ui.line_1, &ui.line_2, &ui.line_3, &ui.line_4};
  struct Tip {
    std::string text;
    double came, until;
    Timer end;
  };
  std::vector<Tip> shown;
  const Rect overTheFight{root().x, root().y, root().width, root().height};

 public:
  FloatingTips() { listen<&FloatingTips::onWindow, &FloatingTips::onWindowGone>(); }
  void updateView(const Open::FloatingTips& how) {
    if (how.text.empty()) {
      draw();
      return;
    }
    // Seconds. stays: the least for a single line; reading: the least for a line that follows another one; aLetter: the time to read a
    // letter.
    constexpr double stays = 2.5, reading = 1.5, aLetter = 0.15;
    const double now = the<Screen>().getAge();
    // The same text again, as while the player holds a button.
    const bool isRepeated = !shown.empty() && shown.back().text == how.text && isAtOnce(shown.back(), now);
    std::erase_if(shown, [&](auto& tip) { return tip.text == how.text; });
    const double whole = aLetter * double(countLetters(removeHtml(how.text)));
    const bool follows = !shown.empty() && isAtOnce(shown.back(), now);
    const double until = std::max(now + std::max(stays, whole), follows ? shown.back().until + std::max(reading, whole) : 0);
    shown.push_back({how.text, now, until, after(until - now, [this, text = how.text] { leave(text); })});
    Widget& line = *all[draw() - 1]->self;
    if (isRepeated) return;
    line.opacity = 0;
    line.runAction(Action::fadeIn(0.15));
  }

 private:
  /// Whether something has come together with that tip: no player could touch twice so quickly.
  static bool isAtOnce(const Tip& tip, double moment) { return moment - tip.came < 0.25; }
  void leave(std::string text) {
    std::erase_if(shown, [&](auto& tip) { return tip.text == text; });
    if (shown.empty()) return close();
    draw();
  }
  void onWindow(const Event::UIShow& e) {
    if (e.row.isWindow() && !shown.empty()) draw();
  }
  void onWindowGone(const Event::UIHideEnd& e) {
    if (e.row.isWindow() && !shown.empty()) draw();
  }
  /// Draws the newest lines for which there is room; if they are news that came together, it begins with the first one. Returns how many it
  /// has drawn.
  size_t draw() {
    const bool areNews = !shown.empty() && isAtOnce(shown.front(), shown.back().came);
    const size_t count = std::min(place(), shown.size()), first = areNews ? 0 : shown.size() - count;
    for (size_t i = 0; i < lines; ++i) {
      all[i]->self->setVisible(i < count);
      if (i < count) write(*all[i], shown[first + i].text);
    }
    return count;
  }
  /// Puts the lines above an open window, or back beside the fight. Returns how many lines have room.
  size_t place() {
    auto* window = the<ViewManager>().isReading() ? the<ViewManager>().getFrontWindow() : nullptr;
    root().setPosition(overTheFight.x, overTheFight.y);
    if (!window) return lines;
    constexpr float gap = 24;  // leaves room for the window's title
    const Rect at = window->root().getWorldRect();
    const float x = at.x + (at.width - root().width) / 2, y = at.y - ui.line_1.self->height - gap;
    root().setPosition(std::clamp(x, 0.f, root().parent->width - root().width), std::max(0.f, y));
    return 1;
  }
  void write(Line& line, const std::string& text) {
    constexpr float margin = 24;
    line.lab->setText(text);
    const float width = std::min<float>(root().width, line.lab->getTextBlock().width + 2 * margin);
    line.self->setSize(width, line.self->height);
    line.self->x = (root().width - width) / 2;
    line.lab->x = (width - line.lab->width) / 2;
  }
};
const View<FloatingTips> tips{{.order = UI_ORDER_TIP + 90, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::FloatingTips{"强化成功"}};

/// Shows what the player has gained, in a quiet column beside the fight; over a window, in one line of its heading. Further gains of the
/// same thing are added up, and gains without room wait. What is bought in a window is shown before the loot of the last fight.
class GainTips : public BaseView {
  struct Line {
    W self, icon, lab;
  };
  struct {
    Line line_1, line_2, line_3, line_4;
  } ui = bound();
  std::array<Line*, lines> all{&ui.line_1, &ui.line_2, &ui.line_3, &ui.line_4};
  static constexpr double stays = 3, rhythm = 0.25;  // seconds
  struct Told {
    Open::GainTips what;
    double left = stays, since = 0;
  };
  std::vector<Told> gains;
  const Rect column{root().x, root().y, root().width, root().height};
  Timer tick = every(rhythm, [this] { pass(); });

 public:
  void updateView(const Open::GainTips& how) {
    if (!how.gain.item_type && how.name.empty()) return;
    auto told = std::ranges::find_if(
        gains, [&](auto& other) { return other.what.gain.item_type == how.gain.item_type && other.what.name == how.name; });
    if (told == gains.end())
      told = gains.insert(told, {how});
    else
      told->what.gain.item_num += how.gain.item_num;
    told->left = stays;
    told->since = gameTime();
    if (told != gains.begin() && the<ViewManager>().isReading(column)) bringOn(told);
    draw();
  }

 private:
  /// Moves a gain forward, right behind the one that is being read and those that came at the same moment as itself.
  void bringOn(std::vector<Told>::iterator told) {
    const auto older = [&](const Told& other) { return other.since < told->since; };
    std::rotate(std::find_if(gains.begin() + 1, told, older), told, told + 1);
  }
  size_t room() const {
    if (the<ViewManager>().isShowingResult()) return 0;
    if (the<ViewManager>().isReading(column)) return 1;
    return the<PopupTurns>().isTaken(column) ? 0 : lines;
  }
  /// Lines pass twice as quickly while others wait for their place.
  void pass() {
    const size_t shown = std::min(room(), gains.size());
    for (size_t i = 0; i < shown; ++i) gains[i].left -= gains.size() > shown ? 2 * rhythm : rhythm;
    const bool isOverWindow = room() == 1;
    std::erase_if(gains, [&](auto& told) { return told.left <= 0 || (isOverWindow && told.what.isAttribute); });
    if (gains.empty()) return close();
    draw();
  }
  void draw() {
    const size_t shown = std::min(room(), gains.size());
    for (size_t i = 0; i < lines; ++i) {
      all[i]->self->setVisible(i < shown);
      if (i < shown) fill(*all[i], gains[i].what);
    }
    auto* window = the<ViewManager>().isReading(column) ? the<ViewManager>().getFrontWindow() : nullptr;
    if (!window) return root().setPosition(column.x, column.y);
    const Rect at = headingOf(window->root().getWorldRect());
    root().setPosition(at.x - ui.line_1.lab->x - ui.line_1.lab->getTextBlock().width, at.y);
  }
  /// Where the line ends: left of the button that closes the window, or above the corner of a window that doesn't fill the screen.
  Rect headingOf(const Rect& window) const {
    constexpr float beside = 66, within = 6, above = 30, high = 20;
    const float right = window.x + window.width;
    return window.y < high ? Rect{right - beside, window.y + within} : Rect{right, std::max(0.f, window.y - above)};
  }
  static void fill(Line& line, const Open::GainTips& what) {
    const i64 item = what.gain.item_type, num = what.gain.item_num;
    line.icon->setPictureName(item ? getItemIcon(item) : "");
    const std::string risen = num ? text("%s +%s", what.name, num) : what.name;
    line.lab->setText(item ? text("获得 %s ×%s", getItemNameTxt(item), num) : text("<font color = #3ce50e>%s</font>", risen));
  }
};
const View<GainTips> gains{{.order = UI_ORDER_TIP + 80, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample2{Open::GainTips{{60020001, 5}}};
}  // namespace
