#include "qngame/growth/ForgingSystem/Blessing.h"

#include "qngame/shared/Hud/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

static const Controller<BlessingTip> controller{9000};
static bool isOffered() { return the<setController>().getValueByKey(SET_TYPE_SET_VIEW_EQUIP_LUCKY_VALUE) == 1; }
static const HudNotice notice{ChatViewTips::equip_lucky, "武器祝福", "@use,3,5,1,1,4", isOffered};

Blessing::Blessing(const Grower& who, const Kind& kind) {
  constexpr i64 usualPrice = 50;
  const auto oil = getItemData(BAG_ITEM_TYPE_ID_ZFY);
  price = oil && oil->price_gold ? oil->price_gold : usualPrice;
  diamonds = who.player.owned(Diamond);
  const auto worn = who.worn(kind.worn, POSITION_WEAPON);
  if (worn && BagController::judgeTheEquipIsCanYC(*worn)) weapon = *worn;
  Step step{.place = 1, .level = weapon.exdata[ITEM_FIELD_DATA_EXPIRE_LUCKY]};
  if (!weapon.item_type) step.refuses("没有穿戴合适的武器");
  if (step.level >= maxLuck)
    step.ends("装备幸运值已满级");
  else
    step.takes(who, BAG_ITEM_TYPE_ID_ZFY, 1, kind.hero ? "道具不足" : "");  // if empty, a refusal names the item
  steps.push_back(std::move(step));
}

void BlessingTip::init() { the<FactsController>().addBadge(100061140, isOffered); }
static i64 weaponWorn() {
  const auto worn = the<BagController>().getHasWearEquipByPos(POSITION_WEAPON);
  return worn ? worn->item_type : 0;
}
/// Shows or hides the icon and the badge that invite the player to bless the weapon.
void BlessingTip::setMainEquipLucky(bool on) {
  auto& settings = the<setController>();
  if (settings.getValueByKey(SET_TYPE_SET_VIEW_EQUIP_LUCKY_VALUE) != on) settings.setSetValue(SET_TYPE_SET_VIEW_EQUIP_LUCKY_VALUE, on);
}
/// Notes the weapon that is worn at the login, since only a weapon that is put on later is new.
void BlessingTip::onSynchronised(const Event::BagMoudel_SynchroEnd& e) {
  if (e.package_type == PACKAGE_TYPE_EQUIP_NORMAL) weapon = weaponWorn();
}
void BlessingTip::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_EQUIP_NORMAL || weapon == weaponWorn()) return;
  weapon = weaponWorn();
  constexpr i64 leastLevel = 3;
  const bool isFromTurns = weapon && !judge_is_gj_equip(weapon);  // whether it requires a turn of reincarnation
  const bool deservesOil = isFromTurns && getEquipLevelByItemType(weapon) >= leastLevel;
  const bool showsHint = deservesOil && the<BagController>().getItemCount(BAG_ITEM_TYPE_ID_ZFY) > 0;
  setMainEquipLucky(showsHint);
}
