/*
 * Plays a skill over and over between figures on a small stage. Both public ways in first empty
 * the stage, then add the figure to be struck and one or two casters, and end in begin(), which
 * keeps the skill and starts the repeating timer. On each beat, perform() lets all casters strike
 * the same figure, by the ids that the stage returned when they were added.
 */
#include "qngame/world/Scene/SkillShow.h"

#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/world/Skill/SkillConsts.h"

void SkillShow::show(i64 wanted, const Cast& how) {
  const auto look = the<RoleController>().dealTheNeedViewData(how.player ? how.player : the<MainPlayData>().playerId);
  constexpr float roomy = 260;
  const float ground = node.height * 0.1f;
  // Figures shrink on a low stage but never grow: a height of 130 gives 0.5, and 260 or more gives
  // 1.
  const float scale = std::min(1.f, node.height / roomy);
  const auto [caster, target] = how.places.value_or(Places{{node.width * 0.25f, ground}, {node.width * 0.75f, ground}});
  const bool isTargetHigher = target.y > caster.y;
  // This has to come before the figures are added and before `size` is set, because it also puts
  // `size` back to 1.
  clear();
  monster = stage.add({.body = how.monster,
                       .x = target.x,
                       .y = target.y,
                       .direction = isTargetHigher ? DIRECTION_LEFT_DOWN : DIRECTION_LEFT,
                       .scale = scale});
  // Without a known look, the caster gets the plain body of this client's player and no weapon.
  casters.push_back(stage.add({.body = look ? bodyOf(*look) : plainBody(the<MainPlayData>().look),
                               .weapon = look ? look->weaponId : 0,
                               .x = caster.x,
                               .y = caster.y,
                               .direction = isTargetHigher ? DIRECTION_RIGHT_UP : DIRECTION_RIGHT,
                               .scale = scale}));
  size = sizeOfAdvanced(how.advance);
  begin(wanted);
}
void SkillShow::showTogether(const Together& how) {
  const auto enter = [&](const CharacterData& who, float x, Direction direction) {
    // Each job has its own items, and each sex its own clothes. `how` has the item types without these two, which are added to them.
    const i64 ofJob = who.job * 1000;
    const i64 ofSex = who.sex;
    // For job 2 and sex 1, this adds 2001 to the clothes, while the weapon below gets only 2000.
    const i64 clothes = how.clothes + ofJob + ofSex;
    const i64 weapon = how.weapon + ofJob;
    casters.push_back(stage.add({.body = lookOfClothes(getItemData(clothes)->animation, who.sex),
                                 .weapon = getItemData(weapon)->animation,
                                 .x = node.width * x,
                                 .y = 20,
                                 .direction = direction,
                                 .scale = how.scale}));
  };
  clear();
  monster = stage.add({.body = how.monster, .x = node.width / 2, .y = node.height * how.y, .scale = how.scale});
  enter(the<MainPlayData>(), how.x, DIRECTION_RIGHT_UP);
  // The hero mirrors the player: with x = 0.2, they stand at 20% and 80% of the width.
  enter(the<MainHeroData>(), 1 - how.x, DIRECTION_LEFT_UP);
  begin(getTheLegendSkillId(), how.strikesAtOnce);
}
void SkillShow::clear() {
  stage.clear();
  casters.clear();
  size = 1;
}
void SkillShow::begin(i64 wanted, bool strikesAtOnce) {
  skill = wanted;
  if (strikesAtOnce) perform();
  again = every(beat, [this] { perform(); });
}
void SkillShow::perform() {
  for (i64 caster : casters) stage.cast(caster, monster, skill, size);
}
