#pragma once
#include "core/run/controller.h"
#include "qngame/growth/JingJie/messages.h"
#include "qngame/shared/common/Events.h"

/// Celebrates a breakthrough, with each new stage the title that comes with it.
class JingJieController : public BaseController {
 public:
  JingJieController() { listen<&JingJieController::onSuccess>(); }
  static std::string getJingJieTitleImgByType(i64 level);
  static i64 getJingJieTitleEffectByType(i64 level);
  void wearNewTitle();  // the player's flies above his head

 private:
  void onSuccess(const Event::OPTION_SUC&);
  bool titleIsNew = false;
};
