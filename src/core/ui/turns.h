#pragma once
#include "core/ui/view.h"

/// Says when a view may show that the player has not asked for: its row names how it comes. Popups wait here for their turn. One that is
/// interrupted, by a window or a fight, comes back.
class Turns : public Owner {
 public:
  Turns();
  void call(const ViewRow& row, const void* how);
  void forget(std::string_view view);  // its reason is gone
  void forgetAll() { waiting.clear(); }
  bool isTaken(const Rect& place) const;  // something on the main screen stands there

 private:
  struct Popup {
    const ViewRow* row = nullptr;
    std::shared_ptr<const void> how{};
    bool says(const ViewRow& what, const void* words) const;
  };
  void look();
  void giveTurn();
  bool isFree(const BaseView* forWhom = nullptr) const;
  void arrange();
  void stepAside(BaseView& view);
  void onShow(const Event::UIShow&);
  void onHide(const Event::UIHideEnd&) { arrange(); }
  void onClose(const Event::UICloseEnd& e);
  std::vector<Popup> waiting;
  Popup current;  // whose turn it is
  bool arranging = false;
  Timer tick, soon;
};
