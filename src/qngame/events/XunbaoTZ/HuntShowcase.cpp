#include "qngame/events/XunbaoTZ/HuntShowcase.h"

#include "core/ui/motion.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/item/ItemData.h"

/// Whether nobody could see that piece of equipment on its wearer: a helmet, jewellery, a belt or shoes.
static bool isHidden(i64 item_type) {
  const i64 position = getEquipPosByItemType(item_type);
  return position >= POSITION_HELMET && position <= POSITION_RING_R;
}
void HuntShowcase::show(W node) const {
  PrizeFigure figure{.offx = offx, .offy = offy, .scale = scale};
  const bool isWorn = show_item && !isHidden(*show_item);
  if (show_item && !isWorn)
    figure.item_type = show_item;
  else if (!show_item && effect)
    figure.effect = effect;
  else if (!show_item && img2)
    figure.picture = "ui/jpg/vipxg/" + *img2;
  Widget& stage = showFigure(node, figure);
  if (figure.picture) runArrowAction({&stage}, {.x = 0, .y = 10});
  if (isWorn) showWorn(stage);
}
/// Shows a skin or a piece of equipment on its wearer, who has on nothing else but clothes and weapon.
void HuntShowcase::showWorn(Widget& stage) const {
  const bool isForHero = id == 3 || id == 4;
  const RoleShow wearer = roleShowOf(isForHero ? the<MainHeroData>().playerId : the<MainPlayData>().playerId);
  const EffectHow place{.x = float(offx.value_or(0)), .y = -float(offy.value_or(0)), .scale = float(scale.value_or(1))};
  RoleShow who{.bodyId = wearer.bodyId,
               .weaponId = wearer.weaponId,
               .sex = wearer.sex,
               .job = wearer.job,
               .offx = place.x,
               .offy = place.y,
               .scale = place.scale};
  const i64 item = getMainPlayerEquip(*show_item);
  const auto skin = skinOfItem(item);
  const i64 skinLook = skin ? skin->lookFor(wearer.job) : 0;
  if (skin && skin->type == SKIN_WEAPON)
    who.weaponId = skinLook;
  else if (skin && skin->type == SKIN_CLOTHES)
    who.bodyId = lookOfClothes(skinLook, wearer.sex);
  else if (skin)
    return addMountShow({&stage}, skinLook, place);  // a skin of another kind, such as a footprint
  else
    putOn(who, item);
  if (who.mj) who.pf = LONGWEN_EFFECT;
  addRoleShowOnView({&stage}, who);
}
