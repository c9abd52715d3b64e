#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"
#include "qngame/world/AI/messages.h"

namespace SpritePetConst {
constexpr i64 AUTO_SQ_PET_TYPE = 1;  // this spirit pet picks up loot
}

/// Spirit pets have talents that help the player, and one of them can follow the player.
class SpritePetController : public BaseController {
 public:
  SpritePetController();
  std::vector<PetSkin> SpritePet_getList() const { return SpiritPets({myself()}).steps; }  // ordered by type
  i64 getSpritePetLevel(i64 type) const;                                                   // 0 if the player doesn't have it yet
  bool checkSpritePetRed() { return canRise(); }

 private:
  void user_pet_info(const s2c::user_pet_info& m) { the<FactsController>().keep(m); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onSuccess(const Event::OPTION_SUC& e);
  bool isAutoPickupPetActive(const Ask::isAutoPickupPetActive&) { return getSpritePetLevel(SpritePetConst::AUTO_SQ_PET_TYPE) > 0; }
  Judged canRise{[] { return std::ranges::any_of(SpiritPets({myself()}).steps, &PetSkin::isReady); }};
};
