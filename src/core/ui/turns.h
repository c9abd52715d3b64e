#pragma once
#include "core/run/game.h"
#include "core/ui/view.h"

/// Decides when a view may show that the player has not asked for: its row says how it comes. Popups that wait get their turns; one that a
/// window or a fight interrupts comes back. A window that has come without a touch, such as at the end of a countdown, doesn't keep others
/// away for ever.
class Turns : public Owner {
 public:
  Turns();
  bool isTaken(const Rect& place) const;  // whether something on the main screen stands there

 private:
  void look();
  void giveTurn();
  void makeRoom(const ViewRow& next);
  void comeSoftly(BaseView& view);
  bool isFree(const BaseView* forWhom = nullptr) const;
  void arrange();
  bool isOfferedBefore(const BaseView& view, const Rect& place) const;
  void stepAside(BaseView& view);
  void giveWay(BaseView& popup);
  void onWaits(const Event::UIWaits&);
  void onOpen(const Event::UIOpenEnd& e);
  void closeUntouched();
  void onShow(const Event::UIShow& e);
  void onClick(const Event::ClickWidget& e);
  void onHide(const Event::UIHideEnd&) { arrange(); }
  void onClose(const Event::UICloseEnd& e);
  std::set<const ViewRow*> unanswered;  // popups that have had their time: the others come first
  double freeFor = 1e9;                 // seconds in which nothing has kept the player from reading
  double sinceLetPass = 1e9;            // seconds since the last popup was left unanswered
  double cameAt = -1e9;                 // when the current popup was shown
  bool isGlance = false;                // only a tip hides the popup, such as that of one of its prizes: it is back as soon as that is read
  bool arranging = false;
  std::vector<BaseView*> looked;               // the open views, while arrange() goes through them; kept, as that happens all the time
  std::map<std::string_view, Timer> arrivals;  // of views that have just come: until then touches pass through them
  std::map<const ViewRow*, double> untouched;  // windows that nobody has asked for, and for how many seconds
  Timer tick, soon;
};
