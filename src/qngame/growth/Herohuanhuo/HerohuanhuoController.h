/*
 * Messages fill a map of shown skins by player, and queries about looks are answered from it or
 * from the own player's data.
 */
#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/RoleController.h"

/// Keeps which skins the heroes of all players show.
class HerohuanhuoController : public BaseController {
 public:
  HerohuanhuoController();
  void reset() override { skinShow.clear(); }
  i64 getSkinShow(const Ask::getSkinShow& q);
  // Takes only the type from the query, since the answer is about myself().
  i64 getRoleSkin(const Ask::getRoleSkin& q) { return ownSkinLook(myself(), q.type); }

 private:
  void S2C_HERO_SKIN_INFO(const s2c::S2C_HERO_SKIN_INFO& m) { the<FactsController>().keep(m); }
  void S2C_HERO_SKIN_SHOW(const s2c::S2C_HERO_SKIN_SHOW& m);
  std::map<i64, List> skinShow;  // by player id
};
