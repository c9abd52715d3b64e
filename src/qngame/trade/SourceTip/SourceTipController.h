#pragma once
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/common/Events.h"

/// How an item came to the player. Some ways are told in a way of their own.
struct SourceGain {
  i64 item_type = 0, num = 1, source = 0;  // an ItemSource
  HudButton button{};                      // to which the first drop of a piece flies
};
enum SourceTipType : int { QUEUE_1 = 1, QUEUE_2, QUEUE_3 };  // god costume, the first drop of a piece, awards of treasure boxes

namespace Open {
struct SourceTipView {
  SourceGain gain{};
};
}  // namespace Open

/// Tells such gains one after the other, of each type one at a time. A type waits while it is marked (its popup is busy) or blocked (a box
/// is being opened).
class SourceTipController : public BaseController {
 public:
  SourceTipController();
  void reset() override;
  void addSource(SourceTipType type, const SourceGain& gain);
  void setQueueRemoveMark(SourceTipType type, bool on) { of(type).marked = on; }
  void setQueueRemoveBlock(SourceTipType type, bool on) { of(type).blocked = on; }

 private:
  struct Queue {
    std::deque<SourceGain> waiting;
    bool marked = false, blocked = false;
  };
  Queue& of(SourceTipType type) { return nth(queues, type); }
  void onItems(const Event::UpdateItemEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void drain();
  std::array<Queue, 3> queues;
  Timer draining;
  i64 diamonds = 0;  // as last told
};
