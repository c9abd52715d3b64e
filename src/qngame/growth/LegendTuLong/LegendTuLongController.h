#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/LegendTuLong/messages.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/world/NpcView/messages.h"

/// Announces newly made and raised dragon-slayer pieces, and shows an icon while one can be made or raised.
class LegendTuLongController : public BaseController {
 public:
  LegendTuLongController();
  bool checkTLSZ() { return canRaise(); }
  bool checkTLSBSJ() { return canMake(); }
  bool ckeckTLALL();  // whether an icon on the main screen says that a piece can be raised or made

 private:
  void dragon_inherit_succ(const s2c::dragon_inherit_succ& m);
  void updateItem(const Event::UpdateItemEnd& e);
  void onOpen(const Event::UIOpen& e);
  bool onRise(const Ask::checkTLSZ&) { return canRaise(); }
  bool onMake(const Ask::checkTLSBSJ&) { return canMake(); }
  bool onWorn(const Ask::checkHaveTLEquip&);
  bool onOffer(const Ask::offerToCarry& q);
  Judged canRaise, canMake;
};
