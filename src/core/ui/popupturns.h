#pragma once
#include "core/run/game.h"
#include "core/ui/view.h"

/// Decides when views may open that the player hasn't asked for, by the field `comes` of their rows. Waiting popups get their turns, and a
/// popup that a window or a fight interrupts comes back later. A window that opened without a touch, such as at the end of a countdown, is
/// closed after a while, as it would keep popups away.
class PopupTurns : public Owner {
 public:
  PopupTurns();
  bool isTaken(const Rect& place) const;  // whether something on the main screen stands there

 private:
  void look();
  void giveTurn();                     // opens the next popup that waits, if the player is free to read it
  void makeRoom(const ViewRow& next);  // perhaps closes the current popup, so that the next one can come
  void letTouchesThrough(BaseView& view);
  bool isFree(const BaseView* forWhom = nullptr) const;  // forWhom: the popup to be read, which isn't in its own way
  void arrange();
  bool isOfferedBefore(const BaseView& view, const Rect& place) const;
  void stepAside(BaseView& view);  // closes a view that nobody has answered in its time
  void giveWay(BaseView& popup);   // hides a popup until the player can read it again
  void onWaits(const Event::UIWaits&);
  void onOpen(const Event::UIOpenEnd& e);
  void closeUntouched();
  void onShow(const Event::UIShow& e);
  void onClick(const Event::ClickWidget& e);
  void onHide(const Event::UIHideEnd&) { arrange(); }
  void onClose(const Event::UICloseEnd& e);
  std::set<const ViewRow*> unanswered;  // popups that were shown without an answer: all others come first
  double freeFor = 1e9;                 // seconds for which nothing has kept the player from reading
  double sinceUnanswered = 1e9;         // seconds since the last popup was left unanswered
  double cameAt = -1e9;                 // when the current popup was shown
  bool onlyTipsHidePopup = false;       // tips, such as that of a prize: after these the popup comes back at once
  bool arranging = false;
  std::vector<BaseView*> looked;               // the open views, while arrange() goes through them; a member only to save allocations
  std::map<std::string_view, Timer> arrivals;  // views that have just come: touches pass through them until the timer ends
  std::map<const ViewRow*, double> untouched;  // windows that closeUntouched() may close, with the seconds since the last touch
  Timer tick, soon;
};
