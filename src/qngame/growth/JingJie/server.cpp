/*
 * Answers the requests for a breakthrough of the player or the hero, and gives the attributes of
 * the realm they have reached. Both requests run through raise(), which changes nothing unless the
 * step can be paid.
 */
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/growth/JingJie/messages.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
void setRealm(Session& s, bool hero, i64 level) { setAttributes(s, hero, {ROLEATTRIB_JINGJIE_LEVEL}, {level}); }
void raise(Session& s, bool hero) {
  const ServerPlayer player(s);
  // The bool serves as the index: false takes the player's kind and true the hero's first one,
  // which differ in the column of the power needed.
  const Step step = Breakthrough({player, hero}, Breakthrough::kinds[hero]).steps.front();
  if (!payStep(s, step)) return;
  setRealm(s, hero, step.level + 1);
  // Follows the new level, because the client reads that level on this message to tell whether a
  // stage begins.
  s.send(s2c::option_suc{hero ? OP_HERO_JINGJIE_SUC : OP_JINGJIE_SUC});
  updateAttributes(s);
  countForTask(s, TASK_REALM);
}
const Answer<c2s::up_jing_jie_level> role{[](Session& s, const c2s::up_jing_jie_level&) { raise(s, OfPlayer); }};
const Answer<c2s::hero_up_jing_jie_level> hero{[](Session& s, const c2s::hero_up_jing_jie_level&) { raise(s, OfHero); }};
const GivesAttributes attributes{
    [](Session& s, bool hero) { return List{Breakthrough({ServerPlayer(s), hero}, Breakthrough::kinds[hero]).steps.front().attrId}; }};
/// Sets both realms to what they already are, which sends them to the client.
const OnEnter levels{OnEnter::Features, [](Session& s) {
                       for (bool hero : {false, true}) setRealm(s, hero, s.character.part<Characters>().of(hero).jingJieLevel);
                     }};
}  // namespace
