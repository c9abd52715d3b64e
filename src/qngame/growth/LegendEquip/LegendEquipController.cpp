#include "qngame/growth/LegendEquip/LegendEquipController.h"

#include "qngame/growth/LegendEquip/LegendEquipConst.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"

static const Controller<LegendEquipController> controller{120};

LegendEquipController::LegendEquipController() { listen<&LegendEquipController::updateItem>(); }
/// Notes in a setting that a god weapon or god armour has been worn. The player and the hero each have a setting.
void LegendEquipController::updateReXueWearTag(PackageType package) {
  if (package != PACKAGE_TYPE_RXSZ && package != PACKAGE_TYPE_HERO_SZ) return;
  const SetKey key = package == PACKAGE_TYPE_RXSZ ? SET_TYPE_REXUE_WEAR_SET : SET_TYPE_HERO_REXUE_WEAR_SET;
  auto& settings = the<setController>();
  const auto isWorn = [package](i64 place) { return bool(the<BagController>().getHasWearEquipByPos(place, package)); };
  if (!settings.getValueByKey(key) && std::ranges::any_of(LegendEquipConst::godPieces, isWorn)) settings.setSetValue(key, 1);
}
