/*
 * Decides when the red dots for the role's and the hero's realm light up, and celebrates a
 * successful rise. Bag and combat power events recompute the stored flags, and the red dot
 * callbacks just read them. OPTION_SUC leads to the title window and the effect. The title helpers
 * turn a level into a picture name or an effect id.
 */
#include "qngame/JingJie/JingJieController.h"

#include "core/ui/reddot.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Ask.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

static const Module<JingJieController> module{210};

constexpr int riseEffect = 79249;

JingJieController::JingJieController() {
  listen<&JingJieController::onItems, &JingJieController::onSynchronised, &JingJieController::onPlayer, &JingJieController::onHero,
         &JingJieController::onSuccess>();
  redDots<&JingJieController::getRoleJingJieRedState, &JingJieController::getHeroJingJieRedState>(this);
}

// A row holds the demands for reaching its own level, so level 4 is tested against row 5. At the
// top there is no such row and the answer is false. The member pointer picks the role's or the
// hero's power column; the item demand is the same for both.
static bool canRise(i64 level, i64 power, i64 JingjieData::*required) {
  const auto next = table<JingjieData>().find(level + 1);
  return next && power >= (*next).*required && the<BagController>().getItemCount(next->req_item_type) >= next->req_item_num;
}
void JingJieController::checkUpRoleJingJieRed() {
  red.role = canRise(the<MainPlayData>().jingJieLevel, the<MainPlayData>().fight, &JingjieData::req_user_combat);
}
void JingJieController::checkUpHeroJingJieRed() {
  red.hero = canRise(the<MainHeroData>().jingJieLevel, the<MainHeroData>().fight, &JingjieData::req_hero_combat);
}

void JingJieController::onItems(const Event::UpdateItemEnd& e) {
  // Matches the item types 60035000 to 60035999, since the division drops the last three digits.
  const auto isRealmItem = [](const Item& item) { return item.item_type / 1000 == 60035; };
  // Role and hero pay with the same items from the same bag, so both flags are worked out again.
  if (e.package_type == PACKAGE_TYPE_NORMAL && std::ranges::any_of(e.items, isRealmItem)) checkUpRoleJingJieRed(), checkUpHeroJingJieRed();
}
void JingJieController::onSynchronised(const Event::BagMoudel_SynchroEnd& e) {
  if (e.package_type == PACKAGE_TYPE_NORMAL) checkUpRoleJingJieRed(), checkUpHeroJingJieRed();
}
void JingJieController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key == ROLEATTRIB_COMBAT_POWER) checkUpRoleJingJieRed();
}
void JingJieController::onHero(const Event::HeroDataUpdate& e) {
  // The hero's power has no bearing on the role's flag, so one check is enough.
  if (e.key == ROLEATTRIB_COMBAT_POWER) checkUpHeroJingJieRed();
}

void JingJieController::onSuccess(const Event::OPTION_SUC& e) {
  // OPTION_SUC also reports other operations, which are passed over here.
  if (e.opt_id != OP_JINGJIE_SUC && e.opt_id != OP_HERO_JINGJIE_SUC) return;
  const bool hero = e.opt_id == OP_HERO_JINGJIE_SUC;
  const CharacterData& who = characterOf(hero);
  // Three levels make one realm, and levels 1, 4 and 7 each open a new one. Just these show the
  // title window: level 4 gives (4 + 2) / 3 = 2. The level read here must already be the new one,
  // which is why the server sends the attribute before the success message.
  if (who.jingJieLevel % 3 == 1) {
    const auto row = table<JingjieData>().find(who.jingJieLevel);
    the<RoleController>().showGetTitleView({.img_title_path = getJingJieTitleImgByType(who.jingJieLevel),
                                            .getPicPath = "ui/jpg/jingjie/st_jj_up_title.png",
                                            .btnText = hero ? "英雄穿戴" : "角色穿戴",
                                            .words = text("境界%s重", (who.jingJieLevel + 2) / 3),
                                            .attr_id = row ? row->attribute_id + who.job * 10000 : 0,
                                            .job = who.job});
  }
  // Played for each rise, including those within a realm.
  the<TipController>().showEffect(riseEffect, -140, 56);
}

// Level 0 has no title, so the name is empty.
std::string JingJieController::getJingJieTitleImgByType(i64 level) { return level > 0 ? text("scene_jingjie_%s.png", level) : ""; }
i64 JingJieController::getJingJieTitleEffectByType(i64 level) {
  const auto row = table<JingjieData>().find(level);
  return row ? row->look : 0;
}
