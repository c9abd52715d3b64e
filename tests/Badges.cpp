/*
 * Searches breadth first, for a warrior logged in with each of three parameters, for badges that
 * lead to nothing. The queue starts with the windows that call. follow() replays a way from town
 * touch by touch, and the checks after it read the windows and badges it leaves behind. A way is
 * settled when a touch achieves something, its badge goes out or a button has an effect;
 * leadsFurther() queues longer ways. All ways share one login, so what one has used up stays used
 * up for the next.
 */
#include <set>

#include "localserver/world.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/screen/Hud/view/namedIcon.h"
#include "seen.h"

/// Follows the badges by touches, from each window that calls to the last badge, and looks for something to do there.
struct BadgeWalk : testing::TestWithParam<i64>, TestClient {
  struct Place {
    std::string name;
    Widget* widget;
  };
  using Way = std::vector<std::string>;  // a window, then the badges touched
  ViewManager& views = the<ViewManager>();
  std::deque<Way> ways;
  std::set<std::string> known, before;  // all badges; those that were there at the last touch

  static std::string titleOf(const Widget& w) {
    if (!w.text->empty()) return w.text;
    for (auto& child : w.children)
      if (auto title = titleOf(*child); !title.empty()) return title;
    return "";
  }
  // Skips hidden subtrees. Rows of a scrolling widget go by their first text instead of their
  // name, so a button "btn" in the row "Sword" of "list" in window "Bag" becomes
  // "Bag.list.Sword.btn". Children without a name add nothing to the path, so two places may share
  // one.
  template <class Test> static void collect(Widget& w, const std::string& path, Test test, std::vector<Place>& found) {
    if (!w.visible) return;
    if (test(w)) found.push_back({path, &w});
    for (auto& child : w.children) {
      const std::string name = w.scrolling ? titleOf(*child) : child->name;
      collect(*child, name.empty() ? path : path + "." + name, test, found);
    }
  }
  template <class Test> std::vector<Place> places(Test test) {
    std::vector<Place> all;
    if (auto* window = views.getFrontWindow()) collect(window->root(), std::string(window->getName()), test, all);
    return all;
  }
  std::vector<Place> lit() {
    return places([](Widget& w) { return w.redDot; });
  }

  /// Whether it has led into another system, or has done something: the server was asked, and had no objection.
  bool touch(Widget& w) {
    takeSent();
    // Serves only for comparison below, since the click may close this window.
    const auto* window = views.getFrontWindow();
    the<Screen>().click(w);
    step(0.5);
    const auto asksOnly = [](auto& m) { return m.first->name.starts_with("query"); };
    const auto isRefusal = [](const std::string& tip) {
      constexpr std::string_view words[] = {"不足", "未", "不能", "没有", "无", "已满"};
      return std::ranges::any_of(words, [&](auto word) { return tip.find(word) != tip.npos; });
    };
    const auto sent = takeSent();
    const auto tips = tipsSeen(*this);
    const auto* now = views.getFrontWindow();
    if (now && now != window && !now->getRow().sys_id.empty()) return true;
    // Without any request all_of is true, so the touch counts as nothing. One request besides the
    // queries is enough, unless a tip contains a refusal such as "不足".
    return !std::ranges::all_of(sent, asksOnly) && std::ranges::none_of(tips, isRefusal);
  }
  enum Outcome { Gone, Shown, Done };
  // Only the last touch decides between Shown and Done. Gone means that the window didn't open or
  // a badge on the way is no longer lit.
  Outcome follow(const Way& way) {
    constexpr i64 town = 103;
    World(session()).enterMap(town);
    while (auto* window = views.getFrontWindow()) window->close(), step(0.05);
    Outcome outcome = views.open(way[0]) ? Shown : Gone;
    step(0.5);
    tipsSeen(*this);
    before.clear();
    for (auto& name : std::span(way).subspan(1)) {
      // Looked up anew for each touch, because the previous one may have replaced the widgets.
      const auto now = lit();
      const auto at = std::ranges::find(now, name, &Place::name);
      if (at == now.end()) return Gone;
      for (auto& place : now) before.insert(place.name);
      outcome = touch(*at->widget) ? Done : Shown;
    }
    return outcome;
  }
  bool leadsFurther(const Way& way) {
    bool further = false;
    for (auto& next : lit()) {
      // A badge that is already known still counts as further, but isn't queued again. This keeps
      // badges that lead to each other from going in circles.
      further |= !before.contains(next.name);
      if (!known.insert(next.name).second) continue;
      ways.push_back(way);
      ways.back().push_back(next.name);
    }
    return further;
  }
  /// It only wanted to be looked at.
  bool hasGoneOut(const Way& way) {
    for (int turns = 0; turns < 100; ++turns) the<RedDotManager>().update();  // every check has had its own
    const auto now = lit();
    return way.size() == 1 ? !isCalling(*views.all().at(way[0])) : std::ranges::find(now, way.back(), &Place::name) == now.end();
  }
  bool hasSomethingToDo(const Way& way) {
    const auto isButton = [](Widget& w) { return w.kind == Widget::Kind::Button && w.isUsable(); };
    auto buttons = places(isButton);
    // Must come before the first follow(), which closes these windows; after that only the names
    // are used.
    std::ranges::stable_partition(buttons, [](auto& place) { return bool(place.widget->flashing); });
    for (auto& [name, widget] : buttons) {
      if (follow(way) == Gone) return true;  // the touch before has done it
      const auto now = places(isButton);
      const auto at = std::ranges::find(now, name, &Place::name);
      if (at != now.end() && touch(*at->widget)) return true;
    }
    return way.size() > 2 && hasSomethingToDo({way.begin(), way.end() - 1});  // a thing may wear a badge beside the button that it is for
  }
};
TEST_P(BadgeWalk, leadToSomethingToDo) {
  login(Warrior, GetParam());
  step(10);
  for (auto& [name, row] : views.all())
    if (row->sys_id.size() == 1 && isCalling(*row)) ways.push_back({std::string(name)});
  for (; !ways.empty(); ways.pop_front()) {
    const Way way = ways.front();
    // The order matters: follow() fills `before` for leadsFurther(), and hasSomethingToDo() comes
    // last because it presses buttons and replays the way.
    if (follow(way) != Shown || leadsFurther(way) || hasGoneOut(way) || hasSomethingToDo(way)) continue;
    std::string line;
    for (auto& place : way) line += place + " / ";
    ADD_FAILURE() << "nothing to do at " << line;
  }
  EXPECT_EQ(errors(), std::vector<std::string>());
}
INSTANTIATE_TEST_SUITE_P(, BadgeWalk, testing::Values(20, 60, 300));
