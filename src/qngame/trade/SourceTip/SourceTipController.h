#pragma once
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/item/bagMessages.h"

struct SourceGain {
  i64 item_type = 0, num = 1;
  HudButton button{};  // the button to which the first drop of a piece flies
};
enum SourceTipType : int {
  QUEUE_1 = 1,  // pieces of god costume
  QUEUE_2,      // the first drop of a piece
  QUEUE_3       // what was in boxes
};

namespace Open {
struct SourceTipView {
  SourceGain gain{};
};
}  // namespace Open

/// Shows some gains in a way of their own, one after the other, while the player looks at the main screen. While the popup of a type is
/// busy, further gains of that type wait.
class SourceTipController : public BaseController {
 public:
  SourceTipController();
  void reset() override;
  void addSource(SourceTipType type, const SourceGain& gain);
  void setQueueRemoveMark(SourceTipType type, bool on) { of(type).isPaused = on; }  // on: further gains of that type wait

 private:
  struct Queue {
    std::deque<SourceGain> waiting;
    bool isPaused = false;
  };
  Queue& of(SourceTipType type) { return nth(queues, type); }
  void synchro_item_num(const s2c::synchro_item_num& m);
  void show(SourceTipType type, const SourceGain& gain);
  void drain();
  std::array<Queue, 3> queues;
  Timer draining;  // runs while gains wait
  Timer flight;    // ends when the picture of a first drop has flown off
};
