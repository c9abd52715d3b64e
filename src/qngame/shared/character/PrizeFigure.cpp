/*
 * Draws a prize's figure on a stage of its own inside the given widget. showFigure() removes the
 * last stage, turns the optional fields into one EffectHow, and passes it to the first way of
 * drawing whose field is set: effect, item, model, then picture. figurePlaced() fills in place and
 * size alone, so its caller still has to set what is shown.
 */
#include "qngame/shared/character/PrizeFigure.h"

#include "platform/draw/pictures.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/ItemData.h"

static constexpr std::string_view figureMark = "figure";

static void showPicture(Widget& stage, const std::string& name, const EffectHow& how) {
  Widget& picture = stage.mark("picture");
  // A picture that isn't there yet takes the size of the stage. Otherwise it is centred by its own
  // size: 120 wide on a stage of 200 with x = 10, it starts at 40 + 10 = 50.
  const auto size = the<Pictures>().has(name) ? pictureSize(name) : Pictures::Size{stage.width, stage.height};
  picture.setPictureName(name);
  picture.setSize(size.width, size.height);
  picture.setPosition((stage.width - size.width) / 2 + how.x, (stage.height - size.height) / 2 + how.y);
  picture.scale = how.scale;
  picture.flipped = how.flipx;
}
static void showItem(Widget& stage, i64 item_type, const EffectHow& how) {
  const i64 own = getMainPlayerEquip(item_type);
  const auto row = getItemData(own);
  // Without a row, or with animation 0, there is no look to wear, so the icon is shown.
  if (row && row->animation)
    addMountShow({&stage}, lookOfClothes(row->animation, the<MainPlayData>().sex), how);
  else
    showPicture(stage, getItemIcon(own), how);
}
static void showArmed(Widget& stage, i64 effect, const EffectHow& how) {
  const auto& me = the<MainPlayData>();
  addRoleShowOnView({&stage}, {.bodyId = effect % showEffectOf(0),
                               .weaponId = roleShowOf(me.playerId).weaponId,
                               .sex = me.sex,
                               .BodyFlip = how.flipx,
                               .WeaponFlip = how.flipx,
                               .offx = how.x,
                               .offy = how.y,
                               .scale = how.scale});
}

// Keeps a missing entry apart from 0, so that showFigure() can put in its default: a missing scale
// becomes 1, not 0.
static std::optional<double> fractionOf(const Value& value) { return value ? std::optional(value.fraction()) : std::nullopt; }
PrizeFigure figurePlaced(const Value& list, i64 first) {
  return {.offx = fractionOf(list[first]),
          .offy = fractionOf(list[first + 1]),
          .scale = fractionOf(list[first + 2]),
          .flipX = list[first + 3].truth()};
}

void removeFigure(W node) { node->removeMark(figureMark); }
Widget& showFigure(W node, const PrizeFigure& figure, double middle) {
  removeFigure(node);
  Widget& stage = node->mark(figureMark, Widget::Kind::Holder);
  stage.setSize(node->width, node->height);
  // Table offsets count upwards, widget positions downwards, hence the subtraction: with middle
  // 220, an offy of 250 gives y = -30. A missing offy gives 0, the middle itself.
  const EffectHow how{.x = float(figure.offx.value_or(0)),
                      .y = float(middle - figure.offy.value_or(middle)),
                      .scale = float(figure.scale.value_or(1)),
                      .flipx = figure.flipX.value_or(false)};
  const i64 effect = figure.effect.value_or(0) + (figure.need_sex.value_or(false) ? the<MainPlayData>().sex : 0);
  if (figure.effect && figure.need_weapon.value_or(false))
    showArmed(stage, effect, how);
  else if (figure.effect)
    addEffect({&stage}, effect, how);
  else if (figure.item_type)
    showItem(stage, *figure.item_type, how);
  else if (figure.model)
    addModelInWidget({&stage}, *figure.model, {.x = how.x, .y = how.y, .scale = how.scale, .direction = DIRECTION_RIGHT_DOWN});
  else if (figure.picture)
    showPicture(stage, *figure.picture, how);
  // With no field set the stage is returned empty. The next showFigure() on this node removes it,
  // so don't keep the reference.
  return stage;
}
