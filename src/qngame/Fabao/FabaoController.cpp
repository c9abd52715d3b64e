/*
 * Stores the levels of magic weapons by role and answers queries for one position.
 */
#include "qngame/Fabao/FabaoController.h"

#include "qngame/shared/character/PlayerFacts.h"

static const Module<FabaoController> module{227};

void FabaoController::S2C_MAGIC_WEAPON_INFO(const s2c::S2C_MAGIC_WEAPON_INFO& m) {
  levels[m.roleid] = m.level;
  // Only the player's own levels also go into the player's facts.
  if (m.roleid == the<MainPlayData>().playerId) the<FactsController>().keep(m);
}
i64 FabaoController::getJinglanLevel(i64 pos, i64 roleid) const {
  const auto role = levels.find(roleid);
  // Positions count from 1; an unknown role has level 0.
  return role == levels.end() ? 0 : valueAt(role->second, size_t(pos - 1));
}
