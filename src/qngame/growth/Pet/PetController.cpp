#include "qngame/growth/Pet/PetController.h"

#include "core/data/gamedata.h"
#include "core/ui/audio.h"
#include "core/ui/reddot.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<PetController> controller{14};
static const HudNotice canFight{ChatViewTips::pet, "宠物出战", "PetBaseView"};

PetController::PetController() : PetFacts(myself()) {
  using Me = PetController;
  receive<&Me::user_pet_data, &Me::pet_skin_active>();
  listen<&Me::onPlayer, &Me::onItems, &Me::onMap>();
  redDots<&Me::isPetUpLevelOrFightRed, &Me::isPetSkinCanActOrUpLevel, &Me::isPetSkillCanActive>(this);
}

/// Keeps the pet data that the server sends, with the levels of beasts that the message leaves out, and celebrates what has risen. The
/// first message contains only what the player already had.
void PetController::user_pet_data(const s2c::user_pet_data& m) {
  const auto before = getPetInfo();
  auto now = m;
  now.pet_skin_lvs.resize(now.pet_skin_types.size());
  for (size_t i = 0; i < before.pet_skin_types.size(); ++i) {
    if (std::ranges::count(m.pet_skin_types, before.pet_skin_types[i])) continue;
    now.pet_skin_types.push_back(before.pet_skin_types[i]);
    now.pet_skin_lvs.push_back(before.pet_skin_lvs[i]);
  }
  the<FactsController>().keep(now);
  if (before.level && getLvstr(before.level).tier != getLvstr(m.level).tier)
    showPetUpTipView({Open::PetUpTipView::Tier, getCurNormalPetType()});
  if (before.level && before.level != m.level) dispatch(Event::TIP_NOVIECE{TIP_TYPE_PET_UP});
}
/// Shows a popup for a new pet or tier. It closes together with the page on which the player has raised the pet.
void PetController::showPetUpTipView(const Open::PetUpTipView& how) {
  open(how, the<ViewManager>().getOpenedUI(how.utype == Open::PetUpTipView::Beast ? "PetShengShouView" : "PetView"));
}
void PetController::sendPetDo(i64 fight_type) {
  if (the<SceneController>().getSceneInfo().noPet) return the<TipController>().showTip("当前活动禁止召唤战宠");
  send<c2s::pet_do>(fight_type);
}

void PetController::onPlayer(const Event::PlayerDataUpdate& e) {
  if (e.key < ROLEATTRIB_PET_ATK_MODE || e.key > ROLEATTRIB_CUR_PET_TYPE) return;
  the<FactsController>().change();  // pages that show these attributes must be updated
  const bool isCalledOut = e.key == ROLEATTRIB_PET_IS_FIGHT && e.value;
  if (isCalledOut && the<GameData>().isInScene) the<Audio>().playEffect("skill_30011");  // the roar of a pet
}
void PetController::onItems(const Event::UpdateItemEnd& e) {
  if (e.package_type != PACKAGE_TYPE_NORMAL) return;
  const auto gained =
      std::ranges::find_if(e.items, [](auto& item) { return item.type == ITEM_INFO_ADD && juegeIsPetSkinItem(item.item_type); });
  if (gained != e.items.end()) checkNeedShowFirstActTip(gained->item_type);
}
/// Offers to use an item that brings a holy beast, unless the player has that beast already.
void PetController::checkNeedShowFirstActTip(i64 item_type) {
  if (!TransportUtil::is_open_sys(SYS_PET)) return;
  const auto row = getItemData(item_type);
  if (row && getPetType(row->value) && !getPetIsActByType(row->value)) open(Open::PetFirstActTip{item_type});
}

bool PetController::isPetFightRed() const {
  return hasActiveAnyPet() && !petIsInFight() && !the<SceneController>().getSceneInfo().noPet && !isPetRebornInCD();
}
void PetController::updateMainTipIcon() {
  if (isPetFightRed())
    the<HudController>().addMainTipIcon(ChatViewTips::pet);
  else
    the<HudController>().removeMainTipIcon(ChatViewTips::pet);
}
