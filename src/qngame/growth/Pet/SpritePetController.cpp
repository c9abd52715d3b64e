/*
 * Keeps the client's record of spirit pets and reacts to their changes. The server's list of
 * levels goes to FactsController, and the level lookup, the badge and the answer about loot pickup
 * draw on the facts kept there. The two event handlers only add a sound and a popup.
 */
#include "qngame/growth/Pet/SpritePetController.h"

#include "core/data/gamedata.h"
#include "core/ui/audio.h"
#include "core/ui/reddot.h"
#include "core/ui/view.h"
#include "qngame/growth/Hero/messages.h"

static const Controller<SpritePetController> controller{231};

SpritePetController::SpritePetController() {
  using Me = SpritePetController;
  receive<&Me::user_pet_info>();
  listen<&Me::onPlayer, &Me::onSuccess>();
  replies<&Me::isAutoPickupPetActive>(this);
  redDots<&Me::checkSpritePetRed>(this);
}
i64 SpritePetController::getSpritePetLevel(i64 type) const {
  const auto all = SpritePet_getList();
  const auto pet = std::ranges::find(all, type, &PetSkin::type);
  // A type missing from the list gives 0, just like a pet not yet owned, so callers need only test
  // for > 0.
  return pet == all.end() ? 0 : pet->level;
}
void SpritePetController::onPlayer(const Event::PlayerDataUpdate& e) {
  // The value 0 means that no pet follows, so sending one away stays silent.
  const bool isCalled = e.key == ROLEATTRIB_CUR_PET_TYPE && e.value;
  if (isCalled && the<GameData>().isInScene) the<Audio>().playEffect("skill_30011");  // the roar of a pet
}
void SpritePetController::onSuccess(const Event::OPTION_SUC& e) {
  // The local server sends OP_PET_ACT when a pet reaches level 1; later levels come as OP_PET_UP
  // and open no popup.
  if (e.opt_id != OP_PET_ACT) return;
  // So 0 becomes type 1, while 3 stays 3. A type without data opens nothing.
  if (const auto pet = getPetType(std::max<i64>(e.opt_value, 1)))  // without a value, it is the first pet
    open(Open::ride_huanActive{.look = pet->look,
                               .name = std::string(pet->name),
                               .nameImage = std::string(pet->img_name2),
                               .description = std::string(pet->tf_img_des)});
}
