#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/JingJie/messages.h"
#include "qngame/shared/common/Events.h"

/// Celebrates each breakthrough, and the new title at every new stage.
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
