/*
 * Turns what the client shows and what a player owns into plain values that a test can compare
 * before and after an action. linesOf() flattens a tree of widgets into lines of text, and
 * onlyIn() gives the difference between two such lists. wealthOf() reads the server's session
 * instead of the screen. tipsSeen() reads the tips and then closes their windows, so it must not
 * be called twice for the same tips.
 */
#include "seen.h"

#include <regex>

#include "platform/widget/widget.h"

static void addLines(Widget& w, const std::string& path, std::vector<std::string>& lines) {
  if (!w.visible) return;
  w.fill();
  // The word for "ended" counts as a time too, so a countdown that runs out between two looks
  // makes no difference: "3天" and "已结束" both become "~".
  static const std::regex time("已结束|\\d+(:\\d\\d)+|\\d+(天|时|小时|分|分钟|秒)");
  std::string shown = std::regex_replace(*w.text, time, "~");
  if (!w.picture->empty()) shown += ::text(" [%s]", *w.picture);
  if (w.kind == Widget::Kind::Progress) shown += ::text(" %s/%s", float(w.value), float(w.maximum));
  for (auto [is, word] : {std::pair(!w.enabled, " disabled"), {w.grey, " grey"}, {w.redDot, " badge"}, {w.flashing, " flashes"}})
    if (is) shown += word;
  if (!shown.empty()) lines.push_back(path + w.name + ": " + shown);
  // Children of a widget without a name get their index as path, so the text "Bag" in "title",
  // child 2 of a nameless root, gives "2.title: Bag".
  for (size_t i = 0; i < w.children.size(); ++i)
    addLines(*w.children[i], path + (w.name.empty() ? std::to_string(i) : w.name) + ".", lines);
}
std::vector<std::string> linesOf(Widget& widget) {
  std::vector<std::string> lines;
  addLines(widget, "", lines);
  return lines;
}
std::vector<std::string> linesOf(std::string_view view) {
  auto* open = the<ViewManager>().getOpenedUI(view);
  return open ? linesOf(open->root()) : std::vector<std::string>();
}
// Repetitions aren't counted: a line that occurs twice here and once in `others` is left out.
std::string onlyIn(const std::vector<std::string>& lines, const std::vector<std::string>& others) {
  std::string only;
  for (auto& line : lines)
    if (std::ranges::find(others, line) == others.end()) only += "\n" + line;
  return only;
}

Wealth wealthOf(Session& session) {
  Wealth all;
  Belongings own(session);
  for (auto& [type, package] : own.packages())
    for (auto& [cell, item] : package) all[item.item_type] += item.item_num;
  constexpr i64 kindsOfMoney = 40;
  // Kinds 1 to 39 share the map with the item types. A kind with the amount 0 gets no entry.
  for (i64 kind = 1; kind < kindsOfMoney; ++kind)
    if (const i64 amount = own.money(Money(kind))) all[kind] = amount;
  return all;
}

std::vector<std::string> tipsSeen(TestClient& client) {
  std::vector<std::string> seen;
  auto& views = the<ViewManager>();
  if (views.isOpened("FloatingTips"))
    for (int i = 1; i <= 4; ++i)
      if (const auto line = text("line_%s", i); client.widget("FloatingTips", line).visible)
        seen.push_back(client.text("FloatingTips", line + ".lab"));
  if (views.isOpened("GetWayView")) seen.push_back(client.text("GetWayView", "title"));
  dropTips(client);  // the next call returns only later tips
  return seen;
}
void dropTips(TestClient&) {
  the<ViewManager>().close("FloatingTips");
  the<ViewManager>().close("GetWayView");  // tipsSeen() counts its title as a tip, too
}
