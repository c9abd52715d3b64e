#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/useitem.h"
#include "playing.h"
#include "qngame/Lunhui/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/gift.h"

namespace {
struct GiftItemTypeData {
  i64 sort;
};
struct UsedItems : Playing {
  UsedItems() { login(Warrior, 300); }
  static bool isKnown(i64 item_type) {
    const auto has = [&](auto* family) { return item_type >= family->first && item_type <= family->last; };
    return table<GiftItemTypeData>().find(item_type) || std::ranges::any_of(UseItem::inOrder(), has) ||
           std::ranges::any_of(OnUseItem::inOrder(), has) || ask(Ask::chooseFromGift{0, item_type}) || ask(Ask::useCard{item_type});
  }
};
}  // namespace

TEST_F(UsedItems, whateverHasAButtonToUseItDoesSomething) {
  constexpr i64 money = 1000;
  for (auto& row : table<ItemTypeData>().all())
    if (row.id > money && getNewItemType(row.id) == NEW_ITEM_TYPE_ITEM && !row.use_bottom && row.use_jump.empty())
      EXPECT_TRUE(isKnown(row.id)) << row.id << " " << row.name;
}

TEST_F(UsedItems, pillsHoldCultivationForPlayerAndHero) {
  const auto cultivation = [](ModuleType of) { return myself().numbers(of)[SAMSARA_EXP]; };
  for (auto [pill, module, holds] :
       {std::tuple<i64, ModuleType, i64>{60014004, MODULE_TYPE_SAMSARA, 60}, {60014104, MODULE_TYPE_HERO_SAMSARA, 60}}) {
    const i64 before = cultivation(module);
    Belongings(session()).give(pill, 2);
    step(0.5);
    auto& bag = the<BagController>();
    bag.useItem(*bag.getItemDataByItemId(bag.getItemsById(pill).front()), 2);
    step(0.5);
    EXPECT_EQ(cultivation(module), before + 2 * holds);
    EXPECT_EQ(bag.getItemCount(pill), 0);
  }
}
