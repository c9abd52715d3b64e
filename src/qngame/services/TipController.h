/*
 * Collects tips as lines of text in log, in the order they come. The callback of a jump tip is
 * kept apart in jump, where the latest one replaces the one before.
 */
#pragma once
#include "core/controller.h"
#include "core/widget.h"
#include "qngame/services/Item.h"

struct JumpTip {
  W parent;
  i64 id;
  int offx = 0, offy = 0;
  std::function<void()> callFunc{};
};

class TipController : public BaseController {
 public:
  void showTip(std::string text) { log.push_back(std::move(text)); }
  void showTipsGetItem(i64 item) { log.push_back(text("get %s", item)); }
  void showEffect(int id, int x = 0, int y = 0) { log.push_back(text("effect %s at %s,%s", id, x, y)); }
  // Taken by value, so that callFunc can be moved out of it.
  void showTipJumpView(JumpTip tip) {
    log.push_back(text("sources %s", tip.id));
    jump = std::move(tip.callFunc);
  }
  void showItemCommTips(const Item& item) { log.push_back(text("item %s", item.item_type)); }
  std::vector<std::string> log;  // what the player has seen
  std::function<void()> jump;
};
