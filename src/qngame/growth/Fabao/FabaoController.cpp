#include "qngame/growth/Fabao/FabaoController.h"

#include "qngame/growth/Fabao/Fabao.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/item/ItemData.h"

static const Controller<FabaoController> controller{227};

FabaoController::FabaoController() {
  receive<&FabaoController::S2C_MAGIC_WEAPON_INFO>();
  replies<&FabaoController::iconOfRefined>(this);
}
void FabaoController::S2C_MAGIC_WEAPON_INFO(const s2c::S2C_MAGIC_WEAPON_INFO& m) {
  levels[m.roleid] = m.level;
  if (m.roleid == the<MainPlayData>().playerId) the<FactsController>().keep(m);
}
i64 FabaoController::getJinglanLevel(i64 pos, i64 roleid) const {
  const auto role = levels.find(roleid);
  return role == levels.end() ? 0 : valueAt(role->second, size_t(pos - 1));
}
/// A weapon that is refined to grade 1 or higher has the icon of a higher stage, unless its own stage is that high already.
std::string FabaoController::getIcon(i64 item_type, i64 level) {
  const i64 grade = FabaoGrade::of(level).grade;
  const i64 stage = 1 + 2 * grade;
  if (!grade || stage <= getEquipLevelByItemType(item_type)) return "";
  const auto row = getItemData(getTheLegendEquipIdByRules(ITEM_SORT_MAGIC_WEAPON, getEquipPosByItemType(item_type), stage));
  return row ? std::string(row->icon) : "";
}
std::string FabaoController::iconOfRefined(const Ask::refinedIcon& q) {
  const bool isOwn = q.item.item_id;  // items of other players have no item_id
  const bool isRefined = isOwn && checkTheEquipIsFitByType(q.item.item_type, ITEM_SORT_MAGIC_WEAPON);
  return isRefined ? getIcon(q.item.item_type, getJinglanLevel(q.item.grid, the<MainPlayData>().playerId)) : "";
}
