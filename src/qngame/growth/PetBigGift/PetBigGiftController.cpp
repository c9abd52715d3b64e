#include "qngame/growth/PetBigGift/PetBigGiftController.h"

#include "core/data/gamedata.h"
#include "core/ui/tabs.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<PetBigGiftController> controller{199};
static const HudOffer offer{BUTTON_PET_BIG_GIFT, SYS_PET_GIFT, "神宠礼包", [] { return !the<PetBigGiftController>().isSellOut(); }};
using PetBigGiftConst::PET_BIG_GIFT_INFO_2;

PetBigGiftController::PetBigGiftController() {
  listen<&PetBigGiftController::onModule>();
  replies<&PetBigGiftController::onLearn>(this);
}
const PetBigGift& PetBigGiftController::giftOfPage(i64 page) {
  return PET_BIG_GIFT_INFO_2[within(page, 1, std::size(PET_BIG_GIFT_INFO_2)) - 1];
}
i64 PetBigGiftController::pageOfGift(i64 gift) {
  return std::ranges::find(PET_BIG_GIFT_INFO_2, gift, &PetBigGift::gift) - std::begin(PET_BIG_GIFT_INFO_2) + 1;
}
bool PetBigGiftController::lacksSkill(const PetBigGift& gift) { return gift.skill && table<MagicTypeData>().group(gift.skill).empty(); }
bool PetBigGiftController::isNeedless(const PlayerFacts& who, const PetBigGift& gift) {
  if (gift.skill) return lacksSkill(gift);
  return who.owned(gift.itemtype) || PetFacts(who).getPetIsActByType(getItemData(gift.itemtype)->value);
}
i64 PetBigGiftController::getNextCanBuy() const {
  const auto next =
      std::ranges::find_if(PET_BIG_GIFT_INFO_2, [](auto& gift) { return !getIsHaveBuyByType(gift.gift) && !isNeedless(myself(), gift); });
  return next - std::begin(PET_BIG_GIFT_INFO_2) + 1;  // beyond the last page if there is no such gift
}
void PetBigGiftController::openPetBigGiftView(std::optional<i64> page) {
  const List path{page.value_or(isSellOut() ? 1 : getNextCanBuy())};
  openAt("PetBigGiftBaseView", path);
}
/// Uses the book of the skill. If the player has none, leads to the gift that contains it.
void PetBigGiftController::learn(i64 skill) {
  const auto gift = std::ranges::find(PET_BIG_GIFT_INFO_2, skill, &PetBigGift::skill);
  const auto books = the<BagController>().getItemDataByTypeId(gift->itemtype);
  if (books.empty()) {
    TransportUtil::go(SYS_PET_GIFT, pageOfGift(gift->gift));
    return;
  }
  constexpr i64 num = 0, param = 0;  // a book needs neither
  send<c2s::use_item>(books.front().item_id, num, param);
}

/// After a purchase, the open window shows the next gift. Numbers that the server sends again after a lost connection don't count as a
/// purchase.
void PetBigGiftController::onModule(const Event::ModuleSingleChange& e) {
  if (e.type != MODULE_TYPE_LEGEND_ITEM || e.IntKey != PET_GIFTS_BOUGHT || !the<GameData>().isInScene) return;
  if (!isSellOut() && the<ViewManager>().isOpened("PetBigGiftBaseView")) openPetBigGiftView();
}
