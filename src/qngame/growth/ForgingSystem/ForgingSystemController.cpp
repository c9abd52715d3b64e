/*
 * Turns the server's forging messages into stored facts and events. The constructor subscribes the
 * handlers; enhancement, infusion and zodiac levels go to FactsController, while a finished fusion
 * only raises events. Zodiac levels are also kept in `known` by player id, for other players too,
 * and the two level getters read them from there until reset() clears them.
 */
#include "qngame/growth/ForgingSystem/ForgingSystemController.h"

#include "qngame/growth/ForgingSystem/Zodiac.h"
#include "qngame/shared/TargetTask/Targets.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"

static const Controller<ForgingSystemController> controller{183};
using Me = ForgingSystemController;

Me::ForgingSystemController() {
  receive<&Me::addition_info, &Me::hero_addition_info, &Me::item_addtion_result, &Me::spirit_etc, &Me::hero_spirit_etc,
          &Me::item_merge_succ, &Me::user_sx_addition_info, &Me::hero_sx_addition_info>();
}

/// Keeps the enhancement levels, and announces which places have risen: none after the first message, which has no older levels to compare
/// with.
template <class M> static void takeEnhancement(const M& m, bool hero) {
  // Copied before keep() stores the new message, since the comparison below needs the older
  // levels.
  const List old = myself().told<M>().level;
  List raised;
  // Places count from 1: levels {3, 5} followed by {3, 6} give raised = {2}. Places that only one
  // of the lists has are not compared.
  for (size_t i = 0; i < std::min(old.size(), m.level.size()); ++i)
    if (m.level[i] > old[i]) raised.push_back(i64(i) + 1);
  the<FactsController>().keep(m);
  dispatch(Event::EnhancedLevels{hero, std::move(raised)});
}
void Me::addition_info(const s2c::addition_info& m) { takeEnhancement(m, OfPlayer); }
void Me::hero_addition_info(const s2c::hero_addition_info& m) { takeEnhancement(m, OfHero); }

static bool isOwn(i64 role_id) { return role_id == the<MainPlayData>().playerId; }
void Me::spirit_etc(const s2c::spirit_etc& m) {
  if (isOwn(m.role_id)) the<FactsController>().keep(m);
}
void Me::hero_spirit_etc(const s2c::hero_spirit_etc& m) { the<FactsController>().keep(m); }
void Me::item_merge_succ(const s2c::item_merge_succ&) {
  dispatch(Event::FusionDone{});
  dispatch(Event::TIP_NOVIECE{TIP_TYPE_RH});
}
void Me::user_sx_addition_info(const s2c::user_sx_addition_info& m) {
  // Kept for whichever player the message is about. The facts describe this player alone, so the
  // levels of others must not reach them.
  known.zodiac[m.role_id] = m;
  if (isOwn(m.role_id)) the<FactsController>().keep(m);
}
void Me::hero_sx_addition_info(const s2c::hero_sx_addition_info& m) {
  known.heroZodiac[m.role_id] = m;
  if (isOwn(m.role_id)) the<FactsController>().keep(m);
}

template <class M> static i64 levelOf(const std::map<i64, M>& all, i64 role_id, i64 pos) {
  // A player whose levels haven't been received counts as level 0.
  const auto role = all.find(role_id);
  return role == all.end() ? 0 : Zodiac::levelAt(role->second, pos);
}
i64 Me::getSxqhLevelByPos(i64 role_id, i64 pos) const { return levelOf(known.zodiac, role_id, pos); }
i64 Me::getHeroSxqhLevelByPos(i64 role_id, i64 pos) const { return levelOf(known.heroZodiac, role_id, pos); }
