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
  void update();
  void giveTurn();  // opens the next popup that waits, if the player is free to read it
  using Waiting = std::vector<ViewManager::Popup>::iterator;
  Waiting chooseNext() const;
  void openWaiting(Waiting next);
  void makeRoom(const ViewRow& next);  // perhaps closes the current popup, so that the next one can come
  bool givesWayToMoreImportant(const ViewRow& current, const ViewRow& next) const;
  void letTouchesThrough(BaseView& view);
  bool canRead(const BaseView* popup) const;  // whether the player can read that popup, or a new one if it is null
  void hideUnreadable(BaseView& popup);
  void showOnceReadable(BaseView& popup);
  void countSeconds();
  void arrange();
  void judgeRoom(BaseView& view) const;  // notes whether the view is crowded out by others
  bool hasEarlierOffer(const BaseView& view, const Rect& place) const;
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
  double secondsReadable = 1e9;         // seconds for which nothing has kept the player from reading a popup
  double sinceUnanswered = 1e9;         // seconds since the last popup was left unanswered
  double cameAt = -1e9;                 // when the current popup was shown
  bool onlyTipsHidePopup = false;       // whether only tips, such as that of a prize, cover the popup: after these it comes back at once
  bool arranging = false;
  std::vector<BaseView*> arranged;  // the views that arrange() goes through, in the order of their opening; a member to save allocations
  std::map<std::string_view, Timer> arrivals;   // views that have just come: touches pass through them until the timer ends
  std::map<const ViewRow*, double> closeLater;  // windows that closeUntouched() may close, with the seconds since the last touch
  Timer tick, soon;
};
