/*
 * Files each list of shown skins under its player's id, replacing the former one, and answers
 * queries for a model from there, with 0 for a player who has no list.
 */
#include "qngame/growth/Herohuanhuo/HerohuanhuoController.h"

static const Controller<HerohuanhuoController> controller{232};

HerohuanhuoController::HerohuanhuoController() {
  using C = HerohuanhuoController;
  receive<&C::S2C_HERO_SKIN_INFO, &C::S2C_HERO_SKIN_SHOW>();
  replies<&C::getSkinShow, &C::getRoleSkin>(this);
}
i64 HerohuanhuoController::getSkinShow(const Ask::getSkinShow& q) {
  const auto shown = skinShow.find(q.owner);
  return shown == skinShow.end() ? 0 : shownOf(shown->second, q.type).model();
}
void HerohuanhuoController::S2C_HERO_SKIN_SHOW(const s2c::S2C_HERO_SKIN_SHOW& m) {
  skinShow[m.roleid] = m.ids;
  if (m.roleid == the<MainPlayData>().playerId) the<FactsController>().keep(m);
}
