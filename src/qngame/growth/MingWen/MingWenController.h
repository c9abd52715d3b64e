#pragma once
#include "core/run/controller.h"
#include "qngame/growth/MingWen/Inscriptions.h"
#include "qngame/shared/item/gift.h"

/// Receives the server's messages about inscriptions, and celebrates complete suits.
class MingWenController : public BaseController {
 public:
  MingWenController();
  void init() override;
  void reset() override { isFirstMessage[0] = isFirstMessage[1] = true; }
  bool checkCanHC(const MingWenConst::Formula& row) const;           // whether the bag holds enough materials for the formula
  bool IsActiveMWSuitByColor(i64 quality, bool hero = false) const;  // whether a suit of that quality is complete; quality 0 stands for any

 private:
  void mw_suit_info(const s2c::mw_suit_info& m);
  void mw_suit_active_info(const s2c::mw_suit_active_info& m);
  void hero_ming_wen_suit_info(const s2c::hero_ming_wen_suit_info& m);
  void hero_ming_wen_suit_active_info(const s2c::hero_ming_wen_suit_active_info& m);
  void mwzb_formula_result(const s2c::mwzb_formula_result& m);
  template <class All> void keepAll(bool hero, const All& m);
  template <class All> void keepOne(bool hero, i64 suit, i64 level, i64 special);
  void celebrateIfComplete(bool hero, i64 suit, i64 level);
  bool chooseFromGift(const Ask::chooseFromGift& q);
  /// For the player, then for the hero: true until the first message, whose complete suits aren't celebrated.
  bool isFirstMessage[2] = {true, true};
};
