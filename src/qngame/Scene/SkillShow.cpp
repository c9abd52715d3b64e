/*
 * Plays a skill over and over on a small stage, cast by the player alone or together with the
 * hero. The first call places the monster and the casters; later calls find casters there and only
 * change the skill and restart the beat. That goes for both ways of showing, as they share the
 * same list of casters.
 */
#include "qngame/Scene/SkillShow.h"

#include "qngame/Skill/SkillConsts.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/ItemData.h"

void SkillShow::show(i64 wanted) {
  if (casters.empty()) {
    const auto look = the<RoleController>().dealTheNeedViewData(the<MainPlayData>().playerId);
    const float ground = node.height * 0.3f;
    constexpr i64 dummy = 3101;
    monster = stage.add({.body = dummy, .x = node.width * 0.75f, .y = ground, .direction = DIRECTION_LEFT});
    // Without view data, the plain body of the player's look is used, with no weapon.
    casters.push_back(stage.add({.body = look ? look->bodyId : plainBody(the<MainPlayData>().look),
                                 .weapon = look ? look->weaponId : 0,
                                 .x = node.width * 0.25f,
                                 .y = ground,
                                 .direction = DIRECTION_RIGHT}));
  }
  begin(wanted, 2);
}
void SkillShow::showTogether(const Together& how) {
  if (casters.empty()) {
    const auto enter = [&](const CharacterData& who, float x, Direction direction) {
      const i64 ofJob = who.job * 1000;
      // Clothes differ by job and sex, weapons by job alone: job 2 and sex 1 add 2001 to the
      // clothes id and 2000 to the weapon id. Items must exist under the resulting ids, since the
      // rows are used unchecked.
      casters.push_back(stage.add({.body = getItemData(how.clothes + ofJob + who.sex)->animation,
                                   .weapon = getItemData(how.weapon + ofJob)->animation,
                                   .x = node.width * x,
                                   .y = 20,
                                   .direction = direction,
                                   .scale = 0.8f}));
    };
    monster = stage.add({.body = how.monster, .x = node.width / 2, .y = node.height * 0.4f, .scale = 0.8f});
    enter(the<MainPlayData>(), 0.2f, DIRECTION_RIGHT_UP);
    enter(the<MainHeroData>(), 0.8f, DIRECTION_LEFT_UP);
  }
  begin(getTheLegendSkillId(), 2);
}
void SkillShow::begin(i64 wanted, double beat) {
  skill = wanted;
  // Casts at once, so the viewer needn't wait a full beat for the first one.
  perform();
  again = every(beat, [this] { perform(); });
}
void SkillShow::perform() {
  // Reads the skill at each beat, and all casters aim at the one monster.
  for (i64 caster : casters) stage.cast(caster, monster, skill);
}
