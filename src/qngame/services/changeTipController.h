#pragma once
#include "core/controller.h"
#include "qngame/services/Events.h"

/// Offers to wear or use what has just come, one after the other, and the popups of something new.
struct ChangeTip {
  enum Kind { Wear, Use, Skill } kind = Wear;
  Item item{};
  std::string btnTxt = "确定";
  std::function<void()> callFunc{};
  i64 skill_id = 0, skill_lv = 1, pos = 0, advencelv = 0;
};
class changeTipController : public BaseController {
 public:
  changeTipController();
  void reset() override;
  void dealOneTypeEquipData(const Item& item);  // offered if it suits somebody and is better
  void saveShowTipData(ChangeTip tip);
  void checkHaveDataNeedShow();  // shows the next one unless one shows
  void showTipView(ChangeTip tip);

 private:
  void onItems(const Event::UpdateItemEnd& e);
  std::vector<ChangeTip> waiting;
};
