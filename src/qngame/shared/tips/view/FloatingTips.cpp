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

/// Refusals and answers: lines one below the other that vanish by themselves, the oldest first. Over a window there is room for one, above
/// the window or on its title. News that come at the same moment, such as those of the days when the player was away, are read line by
/// line.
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
      draw();  // hides the lines of the layout that have no text yet
      return;
    }
    const double now = the<Screen>().getAge();
    // Whether the same text comes again at once, as while the player holds a button.
    const bool isRepeated = !shown.empty() && shown.back().text == how.text && isAtOnce(shown.back(), now);
    std::erase_if(shown, [&](auto& tip) { return tip.text == how.text; });
    const double until = endOf(how.text, now);
    shown.push_back({how.text, now, until, after(until - now, [this, text = how.text] { removeTip(text); })});
    const size_t drawn = draw();
    if (isRepeated) return;
    Widget& line = *all[drawn - 1]->self;
    line.opacity = 0;
    line.runAction(Action::fadeIn(0.15));
  }

 private:
  /// Whether something has come together with that tip: no player could touch twice so quickly.
  static bool isAtOnce(const Tip& tip, double moment) { return moment - tip.came < 0.25; }
  /// When a text that comes now is to vanish. If it has come together with the last one, the player reads it after that one.
  double endOf(const std::string& text, double now) const {
    constexpr double aLetter = 0.15;  // seconds to read a letter
    constexpr double leastAlone = 2.5, leastAfterAnother = 1.5;
    const double reading = aLetter * double(countLetters(removeHtml(text)));
    const double end = now + std::max(leastAlone, reading);
    if (shown.empty() || !isAtOnce(shown.back(), now)) return end;
    return std::max(end, shown.back().until + std::max(leastAfterAnother, reading));
  }
  void removeTip(std::string text) {
    std::erase_if(shown, [&](auto& tip) { return tip.text == text; });
    if (shown.empty()) return close();
    draw();
  }
  void onWindow(const Event::UIShow& e) {
    if (e.row.isWindow() && !shown.empty()) draw();  // moves the tips above the window
  }
  void onWindowGone(const Event::UIHideEnd& e) {
    if (e.row.isWindow() && !shown.empty()) draw();
  }
  /// Draws as many tips as have room, and returns how many these are. If all came together, the first ones are drawn, else the newest.
  size_t draw() {
    const bool cameTogether = !shown.empty() && isAtOnce(shown.front(), shown.back().came);
    const size_t room = moveToWindow();
    const size_t count = std::min(room, shown.size());
    const size_t first = cameTogether ? 0 : shown.size() - count;
    for (size_t i = 0; i < lines; ++i) {
      all[i]->self->setVisible(i < count);
      if (i < count) write(*all[i], shown[first + i].text);
    }
    return count;
  }
  /// Puts the lines above an open window, or back beside the fight. Returns how many lines have room.
  size_t moveToWindow() {
    auto* window = the<ViewManager>().isWindowOpen() ? the<ViewManager>().getFrontWindow() : nullptr;
    root().setPosition(overTheFight.x, overTheFight.y);
    if (!window) return lines;
    constexpr float gap = 24;  // leaves room for the window's title
    const Rect at = window->root().getWorldRect();
    const float x = at.x + (at.width - root().width) / 2;
    const float y = at.y - ui.line_1.self->height - gap;
    root().setPosition(within(x, 0.f, root().parent->width - root().width), std::max(0.f, y));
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
    Line line_1, line_2, line_3;
  } ui = bound();
  std::array<Line*, 3> all{&ui.line_1, &ui.line_2, &ui.line_3};
  static constexpr double stays = 3, rhythm = 0.25;  // seconds
  struct Entry {
    Open::GainTips what;
    double left = stays;  // seconds
    double since = 0;     // when it came, by gameTime()
  };
  std::vector<Entry> gains;
  const Rect column{root().x, root().y, root().width, root().height};
  Timer tick = every(rhythm, [this] { pass(); });

 public:
  void updateView(const Open::GainTips& how) {
    if (!how.gain.item_type && how.name.empty()) return;
    auto entry = std::ranges::find_if(
        gains, [&](auto& other) { return other.what.gain.item_type == how.gain.item_type && other.what.name == how.name; });
    if (entry == gains.end())
      entry = gains.insert(entry, {how});
    else
      entry->what.gain.item_num += how.gain.item_num;
    entry->left = stays;
    entry->since = gameTime();
    const bool isOnlyFirstSeen = isWindowInColumn();  // over a window there is room for one line
    if (entry != gains.begin() && isOnlyFirstSeen) bringForward(entry);
    draw();
  }

 private:
  bool isWindowInColumn() const { return the<ViewManager>().isWindowOpen(column); }
  /// Moves a new gain ahead of all older ones, except the first of the list, which the player is reading.
  void bringForward(std::vector<Entry>::iterator entry) {
    const auto isOlder = [&](const Entry& other) { return other.since < entry->since; };
    const auto firstOlder = std::find_if(gains.begin() + 1, entry, isOlder);
    std::rotate(firstOlder, entry, entry + 1);
  }
  /// How many lines have room: none while a result is shown, one over a window, none where a popup stands in the column.
  size_t room() const {
    if (the<ViewManager>().isShowingResult()) return 0;
    if (isWindowInColumn()) return 1;
    return the<PopupTurns>().isTaken(column) ? 0 : all.size();
  }
  /// Lines pass twice as quickly while others wait for their place.
  void pass() {
    const size_t shown = std::min(room(), gains.size());
    const bool othersWait = gains.size() > shown;
    for (size_t i = 0; i < shown; ++i) gains[i].left -= othersWait ? 2 * rhythm : rhythm;
    const bool dropsAttributes = room() == 1;  // over a window, which shows them itself
    std::erase_if(gains, [&](auto& entry) { return entry.left <= 0 || (dropsAttributes && entry.what.isAttribute); });
    if (gains.empty()) return close();
    draw();
  }
  void draw() {
    const size_t shown = std::min(room(), gains.size());
    for (size_t i = 0; i < all.size(); ++i) {
      all[i]->self->setVisible(i < shown);
      if (i < shown) fill(*all[i], gains[i].what);
    }
    takePlace();
  }
  /// The lines stand in their column. Over a window, there is only one line, which ends at the window's upper right corner.
  void takePlace() {
    auto* window = the<ViewManager>().getFrontWindow();
    const bool isOverWindow = window && isWindowInColumn();
    if (!isOverWindow) return root().setPosition(column.x, column.y);
    const Rect end = endOfTextOver(window->root().getWorldRect());
    const float textBegins = ui.line_1.lab->x;
    const float textWidth = ui.line_1.lab->getTextBlock().width;
    root().setPosition(end.x - textBegins - textWidth, end.y);
  }
  /// Where the text of a gain ends that is shown over this window: left of the button that closes the window or, if the window doesn't fill
  /// the screen, above its corner.
  Rect endOfTextOver(const Rect& window) const {
    const float right = window.x + window.width;
    constexpr float nearTop = 20, closeButton = 66, edge = 6, lineHeight = 30;
    const bool fillsScreen = window.y < nearTop;
    if (fillsScreen) return {right - closeButton, window.y + edge};
    return {right, std::max(0.f, window.y - lineHeight)};
  }
  static void fill(Line& line, const Open::GainTips& what) {
    const i64 item = what.gain.item_type;
    const i64 num = what.gain.item_num;
    line.icon->setPictureName(item ? getItemIcon(item) : "");
    const std::string risen = num ? text("%s +%s", what.name, num) : what.name;
    line.lab->setText(item ? text("获得 %s ×%s", getItemNameTxt(item), num) : text("<font color = #3ce50e>%s</font>", risen));
  }
};
const View<GainTips> gains{{.order = UI_ORDER_TIP + 80, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
const Sample sample2{Open::GainTips{{60020001, 5}}};
}  // namespace
