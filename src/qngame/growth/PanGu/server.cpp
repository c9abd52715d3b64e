#include "core/data/levels.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/growth/PanGu/GodPower.h"
#include "qngame/shared/world/WorldData.h"

static const Answer<c2s::up_god_power_lv> up{[](Session& s, const c2s::up_god_power_lv&) {
  const ServerPlayer player(s);
  const Step step = GodPower({player}).steps.front();  // there is only one
  if (!payStep(s, step)) return;
  setModule(s, MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL, step.level + 1);
  updateAttributes(s);
}};
static Found<GodPowerData> rowOf(Session& s) { return table<GodPowerData>().find(moduleValue(s, MODULE_TYPE_GOD_POWER, GOD_POWER_LEVEL)); }
static const GivesAttributes power{[](Session& s, bool hero) {
  const auto row = rowOf(s);
  return row ? List{row->attributesFor(hero, ServerPlayer(s).character(hero).job)} : List();
}};
/// The skill of god power strengthens every hit of the player and the hero.
static const GivesAttributes skill{[](Session& s, bool) {
  struct Skill {
    std::optional<i64> power;  // in ten-thousandths
  };
  Attributes given;
  if (const auto row = rowOf(s))
    if (const auto magic = rowOfLevel(table<Skill>("MagicTypeData").group(row->magic_type), row->magic_level))
      given[Attr::damage_deepen] = double(magic->power.value_or(0));
  return given;
}};

namespace {
constexpr i64 blood = 60036701;  // the material of the creator's equipment
/// Monsters that drop this blood also drop the creator's weapon and armour until the player has both, since no exchange offers them.
const OnKill creatorsArms{[](Session& s, i64 monster) {
  const auto drops = getDropShowData(monster, playerOf(s));
  if (!drops || !std::ranges::count(drops->drop_show_item, blood)) return;
  Belongings own(s);
  for (const i64 place : {POSITION_WEAPON, POSITION_ARMOR}) {
    const i64 piece = getTheLegendEquipIdByRules(ITEM_SORT_PG_SZ, place, 1, playerOf(s));
    const bool isOwned = Grower{ServerPlayer(s)}.worn(PACKAGE_TYPE_PG_SZ, place) || own.count(piece);
    if (!isOwned && own.takesIn(piece)) return own.give(piece);
  }
}};
const ReadyWith outfit{[](Session& s, Belongings& own) {
  own.give(blood, 200);
  own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_PG_SZ, POSITION_WEAPON, 1, playerOf(s)),
           .grid = POSITION_WEAPON,
           .package_type = PACKAGE_TYPE_PG_SZ});
}};
}  // namespace
