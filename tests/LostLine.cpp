#include "closeall.h"
#include "core/ui/sample.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "noerrors.h"
#include "playing.h"
#include "presses.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/character/globalMessages.h"
#include "seen.h"
#include "veteran.h"

struct LostLine : Playing {};

/// Without a line there is no fight to watch, and before it there is none to lose.
static bool isOver(std::string_view view) { return view == "SuperKingRaceScene" || view == "LoginView"; }

/// The server tells all anew: whoever reads meanwhile notices nothing.
TEST_F(LostLine, leavesWindowsAsTheyWere) {
  loginVeteran(*this);
  goToTown();
  constexpr double reconnecting = 6;
  int read = 0;
  for (auto& [name, row] : the<ViewManager>().all()) {
    sitBeforeTheScreen();
    closeAllBut();
    if (!row->isWindow() || row->isModal() || isOver(name) || !openSample(name)) continue;
    step(reconnecting);
    const auto before = linesOf(name);
    step(reconnecting);
    if (!isOpen(name) || linesOf(name) != before) continue;  // it changes by itself
    line().cut();
    step(reconnecting);
    EXPECT_TRUE(isOpen(name)) << name;
    const auto after = linesOf(name);
    EXPECT_EQ(onlyIn(before, after) + onlyIn(after, before), "") << name;
    ++read;
  }
  EXPECT_GT(read, 300);
  expectNoErrors(*this);
}
/// Who goes on with the next press forges that piece, enters that dungeon and pays for that gift.
TEST_F(LostLine, leavesChosenWhatThePlayerHasChosen) {
  loginVeteran(*this);
  goToTown();
  Belongings(session()).give(enhancementStone, 1000);
  constexpr double reconnecting = 6;
  for (auto [name, choice] :
       {std::pair("EnhancedView", "partList.4"), {"MaterialFuben", "mapList.2"}, {"PetBigGiftBaseView", "fengye.2"}}) {
    the<ViewManager>().open(name);
    step(0.5);
    const auto usual = linesOf(name);
    click(name, choice);
    step(1);
    const auto before = linesOf(name);
    EXPECT_NE(before, usual) << name;
    line().cut();
    step(reconnecting);
    const auto after = linesOf(name);
    EXPECT_EQ(onlyIn(before, after) + onlyIn(after, before), "") << name;
    closeAllBut();
  }
}

/// An item's tip or a question that a press has called up is answered with its main button.
static void confirm(std::string_view pressed) {
  for (std::string_view asks : {"ItemTipView", "QuestionView"}) {
    auto* view = asks == pressed ? nullptr : the<ViewManager>().getOpenedUI(asks);
    if (!view) continue;
    const auto& all = view->root().children;
    const auto yes = std::ranges::find_if(all, [](auto& w) { return w->visible && w->clicked && w->getIntParam("main"); });
    if (yes != all.end()) (*yes)->clicked();
  }
}
/// Whoever presses in a tunnel sees that something is on its way: a press that showed nothing would be made again and again.
TEST_F(LostLine, whatAPressAsksForIsAwaited) {
  loginVeteran(*this);
  goToTown();
  for (Money m : {YuanBao, Diamond, GoldCoin}) Belongings(session()).give(m, 100000000);
  constexpr i64 betterRune = 31020020;
  Belongings(session()).give(betterRune);
  setModule(session(), MODULE_TYPE_HEAVEN_PASS, 0, 200);  // which opens the places of runes
  step(0.5);
  const auto onward = the<Network>().transmit;
  std::vector<std::string> orders;
  the<Network>().transmit = [&](const MessageInfo& info, const Bytes& bytes) {  // nothing is done, but the line goes on
    if (info.id == messageId<c2s::query_module_info>()) return onward(info, bytes);
    static const std::regex quiet("query_.*|set_module_data|talk");  // what is only asked, stands there at once, or is paid for elsewhere
    if (!std::regex_match(std::string(info.name), quiet)) orders.emplace_back(info.name);
  };
  std::set<std::string> unseen;
  for (auto& [name, row] : the<ViewManager>().all()) {
    Presses presses(1);
    for (;;) {
      sitBeforeTheScreen();
      closeAllBut(name);
      if (row->onMain || isOver(name) || (!isOpen(name) && !openSample(name))) break;
      auto& view = *the<ViewManager>().getOpenedUI(name);
      unrollLists(view.root());
      const auto next = presses.next(view.root(), !row->tabs);
      if (!next) break;
      if (next->widget->kind == Widget::Kind::Check) continue;  // it is ticked at once
      const std::string button = next->widget->name;
      const auto before = linesOf(name);
      orders.clear();
      next->run();
      confirm(name);
      const bool isHeard = orders.empty() || isAnswerAwaited();
      const std::string order = isHeard ? "" : orders.front();
      step(0.1);
      if (!isHeard && isOpen(name) && linesOf(name) == before && tipsSeen(*this).empty())
        unseen.insert(::text("%s %s: %s", name, button, order));
    }
  }
  for (auto& one : unseen) ADD_FAILURE() << one << " is sent, and he sees nothing: request<>() or restUntilAnswer() would tell";
  expectNoErrors(*this);
}
