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
  std::set<const ViewRow*> unanswered;  // popups that were shown without an answer: all others come first
  double freeFor = 1e9;                 // seconds for which nothing has kept the player from reading
  double sinceUnanswered = 1e9;         // seconds since the last popup was left unanswered
  double cameAt = -1e9;                 // when the current popup was shown
  bool isGlance = false;                // whether only a tip, such as that of a prize, hides the popup, which then comes back at once
  bool arranging = false;
  std::vector<BaseView*> looked;               // the open views, while arrange() goes through them; kept, as that happens all the time
  std::map<std::string_view, Timer> arrivals;  // views that have just come: touches pass through them until the timer ends
  std::map<const ViewRow*, double> untouched;  // windows that nobody has asked for, and for how many seconds
  Timer tick, soon;
};
