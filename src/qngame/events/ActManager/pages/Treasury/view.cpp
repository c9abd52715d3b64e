/*
 * Shows a list of goals and lets the player claim their prizes one after the other. For each act,
 * Treasury turns the configured goals into stages, combining the player's progress with a single
 * stored number, that of the last prize taken. The page draws one row for each stage, and a click
 * on a ready one requests its prize by number.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Goals whose prizes must be taken in order.
struct Treasury {
  struct Conf {
    std::string des;
    i64 req_type, req_value;
    List prize_types, prize_nums;
  };
  struct Stage : Deal {
    const Conf* conf = nullptr;
    i64 have = 0;
    // Needs conf, which is null in a Stage that is made without one.
    bool isReached() const { return have >= conf->req_value; }
    bool operator==(const Stage&) const = default;
  };
  enum Places { Taken };
  std::vector<Stage> stages;

  explicit Treasury(const Act& act) {
    const i64 taken = act.number(act.keys[Taken]);
    for (auto& conf : act.table<Conf>("x_zzbk_cfg")) {
      // Numbers start at 1, so that a stored 0 means that nothing has been taken.
      const i64 number = std::ssize(stages) + 1;
      const i64 have = getTargetTaskPro(*act.player, conf.req_type, {conf.req_value}, act.module);
      const bool isTaken = number <= taken;
      const bool isNext = number == taken + 1;
      // With 2 taken, stages 1 and 2 are done and 3 can be claimed once its goal is reached; 4
      // must wait even if its goal is reached too.
      const bool canBeTaken = isNext && have >= conf.req_value;
      // The value that goes with the claim is the stage's own number: storing 3 makes 4 the next
      // one.
      const Deal prize{.operation = number,
                       .claim = claimOf(canBeTaken, isTaken),
                       .goods = {{nth(conf.prize_types, 1), nth(conf.prize_nums, 1)}},
                       .isPrize = true,
                       .key = act.keys[Taken],
                       .value = number};
      stages.push_back({prize, &conf, have});
    }
  }
  const auto& deals() const { return stages; }
  bool operator==(const Treasury&) const = default;
};

/// The page 至尊宝库.
class ActSubType_31 : public ActPage<Treasury> {
  using Stage = Treasury::Stage;
  struct Cell {
    W self, icon, des, progress, isget;
  };
  struct {
    RowList<Cell, Stage> items;
  } ui = bound();

 public:
  ActSubType_31() {
    ui.items.onDraw([this](Cell& cell, const Stage& stage) {
      CellOptions how{.hidItemEffect = !stage.isReached(), .bgPath = ""};
      // Node and number are copied, since the click comes after this call, when the references
      // cell and stage may no longer hold.
      if (isReady(stage)) how.onClickFunc = [this, node = cell.icon, n = stage.operation] { request(node, n); };
      addGloabItemToNode(cell.icon, nth(itemsOf(stage.goods), 1), how);
      // The colour tells only whether the goal is reached. A stage that still waits for an earlier
      // one is coloured too, but has no red dot.
      cell.icon->grey = !stage.isReached();
      cell.self->redDot = isReady(stage);
      cell.des->setText(stage.conf->des);
      cell.progress->setText(
          text("<font align=center color=%s>%s/%s</font>", stage.isReached() ? "#06ff00" : "#ff0000", stage.have, stage.conf->req_value));
      cell.isget->setVisible(stage.claim == Claim::Taken);
    });
  }

 private:
  void show(const Treasury& now) override { ui.items.show(now.stages); }
};
const ActView<ActSubType_31> page;
}  // namespace
