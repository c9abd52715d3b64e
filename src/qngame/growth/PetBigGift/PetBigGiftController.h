#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Pet/messages.h"
#include "qngame/growth/PetBigGift/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Events.h"

constexpr i64 PET_GIFTS_BOUGHT = 1;  // key in MODULE_TYPE_LEGEND_ITEM; other features use the other keys

/// A gift for the battle pet, which can be bought once.
struct PetBigGift {
  std::string_view title;
  i64 gift;      // its number in messages
  i64 skill;     // the skill that the pet can learn from it; 0: it brings a holy beast
  i64 vip;       // the VIP level that it needs
  i64 req_gold;  // its price in diamonds
  i64 itemtype;  // the item that it contains
};
namespace PetBigGiftConst {
constexpr PetBigGift PET_BIG_GIFT_INFO_2[] = {{"战宠狂暴", 1, 2010005, 1, 500, 60061201},
                                              {"战宠咆哮", 3, 2010006, 3, 1000, 60061203},
                                              {"战宠免伤", 2, 1000203, 5, 2000, 60061202},
                                              {"传说圣兽", 4, 0, 7, 5000, 60061107}};  // in the order of the pages
}

/// The window that sells the gifts for the battle pet, one on each page.
class PetBigGiftController : public BaseController {
 public:
  PetBigGiftController();
  static const PetBigGift& giftOfPage(i64 page);
  static i64 pageOfGift(i64 gift);
  static bool getIsHaveBuyByType(i64 gift) { return myself().numbers(MODULE_TYPE_LEGEND_ITEM).claimed(PET_GIFTS_BOUGHT, gift); }
  static bool lacksSkill(const PetBigGift& gift);  // whether it is about a skill that the table of skills doesn't have
  /// Whether the gift would bring nothing: its skill is missing, or the player already has its beast or the beast's egg.
  static bool isNeedless(const PlayerFacts& who, const PetBigGift& gift);
  i64 getNextCanBuy() const;  // the next page with a gift that can be bought; beyond the last page if there is none
  bool isSellOut() const { return getNextCanBuy() > i64(std::size(PetBigGiftConst::PET_BIG_GIFT_INFO_2)); }
  void openPetBigGiftView(std::optional<i64> page = {});  // without a page, shows the next one that can be bought
  /// Uses the item that teaches the skill, or shows the gift that sells it.
  void learn(i64 skill);

 private:
  void onLearn(const Ask::learnGodSkill& q) { learn(q.skill); }
  void onModule(const Event::ModuleSingleChange& e);
};
