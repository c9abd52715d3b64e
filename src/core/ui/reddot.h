#pragma once
#include "core/run/game.h"
#include "core/ui/widget.h"

/// The small badges that say where something can be done. They form a tree, a row of RedDotConfig each: a row is lit while its own check
/// or any row below it is. Nobody reports changes: the checks run in turn, as many as fit into a millisecond, 30 times a second.
///
/// A feature says in its controller what lights a row, and a view which widget shows it:
///   the<RedDotManager>().addCheck(100061110, [this] { return checkRoleCanEnhance(); });
///   the<RedDotManager>().bandRedDot(100061110, ui.btnEnhance);
/// A check reads what its controller knows already; one that takes long or fails runs less often, and holds up no other.
class RedDotManager : public Owner {
 public:
  RedDotManager();
  ~RedDotManager();
  void addCheck(i64 red_id, std::function<bool()> isLit);
  void start();
  void fini() { timer.stop(); }  // all dots stay as they are
  void update();
  bool isRedById(i64 red_id) const;
  void set_no_check(i64 red_id, bool suspended);  // it stays as it is

  /// One widget an id, and one id a widget. The binding ends with the widget.
  void bandRedDot(i64 red_id, W node);
  void unBandRedDot(i64 red_id);
  /// For rows of lists, whose widgets are used again: this widget shows that dot from now on, whatever it showed before.
  void showRedDot(i64 red_id, W node);

  /// Dots without a row of their own, numbered below a row whose check switches them. They don't light it.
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
  Binding& bindingOf(Widget& node);
  void forget(Widget& node, const Binding& binding);
  void run(Check& check);
  void change(Dot& dot, bool lit);
  void onGameStart(const Event::GAME_START&) { start(); }
  std::map<i64, Dot> dots;
  std::vector<Check> checks;
  size_t cursor = 0;
  i64 tick = 0;
  Timer timer;
};
