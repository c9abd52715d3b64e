#pragma once
#include "core/data/literal.h"
#include "core/run/controller.h"
#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/trade/Privileges/tequanController.h"

constexpr HudButton BUTTON_LIMITED_PACKS{39};

/// Keys of MODULE_TYPE_CHARGE_TYPE_6: the date of the last limited pack, and how many were bought on that day.
enum LimitedPacks : int { PACKS_DAY = 1, PACKS_BOUGHT };

/// Packs that are sold for money, one after the other. During a server's first weeks, each day has its own packs.
struct LimitedPack {
  struct Goods {
    i64 itemtype, num;
    std::optional<i64> must_buy;
    bool operator==(const Goods&) const = default;
  };
  static constexpr i64 rechargeType = 6;
  i64 index;  // its place among the recharges of that type
  std::vector<Goods> gift;
  i64 recharge() const { return rechargeId(rechargeType, index); }
};
const std::vector<LimitedPack>* limitedPacksOf(i64 openDay);  // null if that day has no packs

/// What stands beside a pack. A list has an entry for each job.
struct LimitedPackShow {
  std::optional<List> fight, effectID;                 // fight: the combat power that the pack brings
  std::optional<std::vector<std::string>> skill_name;  // a picture; not shown if there is a `fight`
  std::optional<std::string> path;                     // a picture that floats up and down
  std::optional<std::vector<double>> effectPos;        // moves effect and picture to the right and up
  std::optional<double> scale;
};
const LimitedPackShow& showOfPack(i64 openDay, size_t place);  // place: from 0
struct TodaysPacks {
  const std::vector<LimitedPack>* packs = nullptr;  // null if today has no packs
  size_t bought = 0;                                // how many of today's packs the player has bought
  explicit TodaysPacks(const PlayerFacts& who);
  const LimitedPack* next() const { return packs && bought < packs->size() ? &(*packs)[bought] : nullptr; }
  size_t placeOfOffer() const { return std::min(bought, packs ? packs->size() - 1 : 0); }  // of the next pack or, after all, the last one
  const LimitedPack* nextOrLast() const { return packs ? &(*packs)[placeOfOffer()] : nullptr; }
  bool operator==(const TodaysPacks&) const = default;
};

class XianShiTeHuiController : public BaseController {
 public:
  XianShiTeHuiController();
  void reset() override { isNew = true; }
  bool checkXianShiBuyRed() const { return isNew && TodaysPacks(myself()).next(); }
  void setXianShiBuyRed(bool on) { isNew = on; }

 private:
  bool isNew = true;  // whether the player hasn't opened the window since the login
};
