#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/JingJie/messages.h"
#include "qngame/shared/common/Events.h"

/// Celebrates the new title that each new stage of the realm brings.
class JingJieController : public BaseController {
 public:
  JingJieController() {
    listen<&JingJieController::onSuccess>();
    listen<&JingJieController::wearNewTitle>();
  }
  static std::string getJingJieTitleImgByType(i64 level);
  static i64 getJingJieTitleEffectByType(i64 level);

 private:
  void onSuccess(const Event::OPTION_SUC&);
  void wearNewTitle(const Event::UICloseEnd&);
  bool titleIsNew = false;
};
