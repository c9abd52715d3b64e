#include "qngame/growth/LegendTuLong/view/DragonPanel.h"

#include "platform/draw/pictures.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/tips/TipController.h"

void dealTheEffectShow(W node, i64 item_type) {
  const auto row = getItemData(item_type);
  const i64 place = getEquipPosByItemType(item_type);
  EffectHow how;
  i64 effect = row ? row->animation : 0;
  if (place == POSITION_WEAPON || place == POSITION_ARMOR) {
    effect = effectOfWorn(item_type, the<MainPlayData>().sex);
    how = howWornPieceStands(place);
    how.scale = 2;  // of the icon's size, since these are painted for a whole person
  }
  if (showByEffect(node, {.item_type = item_type}, effect, how)) return;
  // If the effect of a weapon has no pictures, the client draws a large sword for it. The sword may cover an icon that the client has
  // drawn, but not a picture that the owner has brought.
  const bool hasOwnIcon = row && the<Pictures>().has(std::string(row->icon));
  if (place == POSITION_WEAPON && !hasOwnIcon) node->loop(int(effect));
}

/// Says for each attribute of the piece that it is raised by so many percent.
static std::vector<std::string> linesOfRaised(const ItemTypeData& row, int job, i64 percent) {
  std::vector<std::string> lines;
  for (auto& entry : getTheAttrFormatTableByKeys(row.attribute_id, {.job = job})) {
    const std::string name(entry.name.substr(0, entry.name.find("：")));
    lines.push_back(text("<font color='#3e7bea'>%s增加：%s%%</font>", name, percent));
  }
  return lines;
}
/// What a piece does besides giving its attributes: a line for each number in its `value`, the first of which is its blessing. For the
/// hero, the blessing is also explained at the top: by how many percent it raises each attribute of the piece.
static std::string specialLines(const ItemTypeData& row, bool hero, int job) {
  const auto values = splitStr(row.value);
  std::vector<std::string> lines;
  const i64 blessing = values[0];
  if (hero) lines = linesOfRaised(row, job, blessing);
  for (size_t i = 0; i < values.size(); ++i)
    lines.push_back(textOf(LegendTuLongConst::TULONG_SP_ATTR_TAB[i], EQUIP_PART_NAME(getEquipPosByItemType(row.id)), values[i]));
  return formatTheStrTabToStr(lines, {});
}

/// What the step to the piece requires besides its materials.
static std::string conditionOf(const PieceStep& piece, const DemandLook& priceLook) {
  const auto& price = piece.price();
  const auto& level = piece.levelAsked();
  if (piece.top) return "已满级";
  if (price.need) return priceText(price, priceLook);
  return level.need ? text("等级需求：%s", level.text()) : "";
}

DragonPanel::DragonPanel(Widget& holder) : Composite(holder, "DragonPanel") {
  ui.materials.onDraw([this](Material& row, const Demand& demand) {
    const std::string name = namesMaterials ? getItemName(demand.itemtype) + "：" : "";
    addGloabItemToNode(row.icon, {.item_type = demand.itemtype});
    row.num->setText(name + demand.text());
  });
}
void DragonPanel::show(const PieceStep& piece, bool hero, PowerPlate plate) {
  const auto row = getItemData(piece.made);
  root().setVisible(bool(row));
  if (!row) return;
  const int job = int(characterOf(hero).job);
  addGloabItemToNode(ui.targetItem, {.item_type = piece.made}, {.bgPath = background});
  ui.name->setText(getItemNameTxt(piece.made));
  if (!hero) ui.attrList.colours = {"#aeaa8a", "#c8c6ba"};
  ui.attrList.show(row->attribute_id, job);
  ui.special->setText(specialLines(*row, hero, job));
  ui.fightBG->own<widgetFightValue>().updateFight(
      {.showFightValue = getFightFromItemType(piece.made, hero), .hideBg = plate == PowerPlate::Hidden});
  ui.skills.coloursCount = true;
  ui.skills.show(piece.made, myself().package(dragonPackage(hero)), "装备技能");
  if (!hero) ui.skills.onClick([](const SkillWords& skill) { the<TipController>().showSkillTip(skill.type, skill.level); });
  std::vector<Demand> materials;
  for (auto& demand : piece.demands)
    if (demand.itemtype && !isMoney(demand.itemtype)) materials.push_back(demand);
  ui.materials.show(std::move(materials));
  ui.condition->setText(conditionOf(piece, priceLook));
}
