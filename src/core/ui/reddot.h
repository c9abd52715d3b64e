#pragma once
#include "core/ask/gates.h"
#include "core/run/game.h"
#include "core/ui/widget.h"

/// The small badges that say where something can be done. They form a tree, a row of RedDotConfig each: a row is lit while one of its
/// checks says so, or any row below it is. Nobody reports changes: 30 times a second some of the checks run, each in its turn, for a
/// millisecond at most.
///
/// CheckFunction.tsv says which method of which controller answers a check, which system must be open for it, and which badges it lights.
/// The controller says in its constructor that it answers, and a view says which widget shows a badge:
///   redDots<&JueXueController::checkJueXueRed>(this);          // a bool(), or a bool(i64) for what the table says `with`
///   the<RedDotManager>().bandRedDot(100031000, ui.btnUp);
/// While the window or the tab that shows a badge is closed for the player, it stays dark.
/// A check only reads what its controller knows already; one that takes long or fails runs less often, and holds up no other.
class RedDotManager : public Owner {
 public:
  using Gate = Ask::isSystemClosed;  // kept ready to be asked: building the question anew for each check would be slow
  /// The gates on the way to a badge, all of which must be open: that of the window, and those of the tabs that lead to the badge.
  struct Way {
    std::vector<Gate> gates{};
    std::vector<std::string (*)()> refusals{};  // the secondCheck of these tabs: each says why its tab can't be opened yet
    bool isOpen() const;
  };
  RedDotManager();
  ~RedDotManager();
  void addWay(i64 red_id, Way way);
  // If the tables lack a badge, the next two functions report that, and the caller goes on without it.
  void addCheck(i64 red_id, std::function<bool()> isLit);  // lights one badge by its number; answer() does so for rows of CheckFunction
  void answer(std::string_view method, std::function<bool(i64)> isLit);
  bool isRedByCheck(std::string_view check) const;  // asks a check of the table; false while its gate is closed
  bool hasCheck(i64 red_id) const;
  std::vector<List> getLitBadges() const;  // a list for each check that is lit: its badge, and all badges above that one
  /// Fills `lit` with badges whose own checks are lit, but only with those for which isMeant() is true, or is true for a badge above them.
  /// Allocates nothing once the list is large enough.
  void collectLit(List& lit, const std::function<bool(i64)>& isMeant) const;
  void start();
  void fini() { timer.stop(); }  // ends the checks: all dots stay as they are
  void update();
  bool isRedById(i64 red_id) const;
  void set_no_check(i64 red_id, bool suspended);  // a suspended badge stays as it is: its checks don't run

  /// Lets a widget show a badge: one widget for each badge, and one badge for each widget. This ends with the widget.
  void bandRedDot(i64 red_id, W node);
  void unBandRedDot(i64 red_id);
  /// For rows of lists, whose widgets are used again: this widget shows that dot from now on, whatever it showed before.
  void showRedDot(i64 red_id, W node);

  /// For dots that have no row of their own, but belong to a row of the table. updateChildState() switches them; they don't light that row.
  void bandRedDotToParent(i64 parent_id, i64 red_id, W node);
  void unBandRedDotToParent(i64 parent_id, i64 red_id);
  void updateChildState(i64 parent_id, i64 red_id, bool lit);

 private:
  struct Dot;
  struct Check;
  struct Binding;
  struct Child {
    bool lit = false;
    Widget* node = nullptr;
  };
  Dot* find(i64 red_id);
  Dot& get(i64 red_id);  // throws if there is none
  Binding& bindingOf(Widget& node);
  void forget(Widget& node, const Binding& binding);
  void run(Check& check);
  void countLit(Dot& dot, bool lit);  // one of the dot's checks has been lit, or has gone out
  void onGameStart(const Event::GAME_START&) { start(); }
  std::map<i64, Dot> dots;
  std::vector<Check> checks;
  std::map<std::string_view, std::function<bool(i64)>> answers;  // by the name of the method that answers
  size_t cursor = 0;                                             // the check whose turn it is
  i64 tick = 0;                                                  // how many times update() has run
  Timer timer;
};

namespace reddots {
/// The name of a method with its class: "JueXueController::checkJueXueRed".
template <auto Method> consteval std::string_view methodName() {
  std::string_view s = __PRETTY_FUNCTION__;
  s = s.substr(s.find("Method = ") + 9);
  s = s.substr(0, s.find_first_of(";]"));
  const auto outer = s.rfind("::", s.rfind("::") - 1);  // cuts namespaces off
  return s.substr(outer == s.npos ? s.find_first_not_of("(& ") : outer + 2);
}
}  // namespace reddots
template <auto... Checks, class C> void redDots(C* self) {
  const auto add = [self]<auto Check>() {
    the<RedDotManager>().answer(reddots::methodName<Check>(), [self](i64 with) {
      if constexpr (std::is_invocable_v<decltype(Check), C*>)
        return bool((self->*Check)());
      else
        return bool((self->*Check)(with));
    });
  };
  (add.template operator()<Checks>(), ...);
}
