#pragma once
#include "core/run/controller.h"
#include "core/ui/view.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"

/// The battle pet fights beside the player. Holy beasts strengthen it, and can lend it their looks. This class sends the player's requests
/// about them, and celebrates new beasts and tiers.
class PetController : public BaseController, public PetFacts {
 public:
  PetController();
  void gameStartCallback() override {
    poll = every(0.5, [this] { updateMainTipIcon(); });  // the icon also depends on the time: a fallen pet rests for a while
  }

  void change_hero_mode(i64 mode) { send<c2s::change_pet_att_mode>(mode); }
  void sendPetDo(i64 fight_type);
  void showPetUpTipView(const Open::PetUpTipView& how);
  void checkNeedShowFirstActTip(i64 item_type);

  bool isPetFightRed() const;  // whether the battle pet could fight now but isn't called out
  bool isPetUpLevelOrFightRed() { return canRise(); }
  bool isPetSkinCanActOrUpLevel() { return canRaiseBeast(); }
  bool isPetSkillCanActive() { return canLearn(); }

 private:
  void user_pet_data(const s2c::user_pet_data& m);
  void pet_skin_active(const s2c::pet_skin_active& m) { showPetUpTipView({Open::PetUpTipView::Beast, m.skin_type}); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onItems(const Event::UpdateItemEnd& e);
  void onMap(const Event::MapChange&) { updateMainTipIcon(); }
  void updateMainTipIcon();
  Judged canRise{[] { return PetFacts(myself()).getThePetCanUpLv(); }};
  Judged canRaiseBeast{[] { return std::ranges::any_of(HolyBeasts({myself()}).steps, &PetSkin::isReady); }};
  Judged canLearn{[] { return std::ranges::any_of(PetFacts(myself()).getGodSkills(), &GodSkillState::offered); }};
  Timer poll;
};
