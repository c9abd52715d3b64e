#include "qngame/growth/LegendTuLong/view/DragonPanel.h"

#include "platform/draw/pictures.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"

void dealTheEffectShow(W node, i64 item_type) {
  addGloabItemToNode(node, {.item_type = item_type}, {.noEnable = true, .hidItemEffect = true});
  const auto row = getItemData(item_type);
  const i64 look = row ? row->animation : 0, place = getEquipPosByItemType(item_type);
  const i64 effect = look && place == POSITION_WEAPON ? showEffectOf(look) : look;
  const bool isDrawn = row && the<Pictures>().has(std::string(row->icon)) && !hasPictures(effect);
  const bool hides = place == POSITION_ARMOR || isDrawn;  // the effect shows a figure or any sword, which would cover the picture
  node->loop(hides ? 0 : int(effect));
}

/// What a piece does besides its own attributes. The hero's pieces also raise each attribute by a few percent.
static std::string specialLines(const ItemTypeData& row, bool hero, int job) {
  const auto values = splitStr(row.value);
  std::vector<std::string> raises, lines;
  if (hero)
    for (auto& entry : getTheAttrFormatTableByKeys(row.attribute_id, {.job = job})) {
      std::string name(entry.name);
      if (const auto colon = name.find("："); colon != name.npos) name.resize(colon);
      raises.push_back(text("<font color='#3e7bea'>%s增加：%s%%</font>", name, values[0]));
    }
  for (size_t i = 0; i < raises.size(); i += 2) lines.push_back(raises[i] + (i + 1 < raises.size() ? "　" + raises[i + 1] : ""));
  for (size_t i = 0; i < values.size(); ++i)
    lines.push_back(textOf(LegendTuLongConst::TULONG_SP_ATTR_TAB[i], EQUIP_PART_NAME(getEquipPosByItemType(row.id)), values[i]));
  return formatTheStrTabToStr(lines, {});
}

DragonPanel::DragonPanel(Widget& holder) : Composite(holder, "DragonPanel") {
  ui.materials.onDraw([](Material& row, const Demand& demand) {
    addGloabItemToNode(row.icon, {.item_type = demand.itemtype});
    row.num->setText(demand.text());
  });
}
void DragonPanel::show(const PieceStep& piece, bool hero) {
  const auto row = getItemData(piece.made);
  root().setVisible(bool(row));
  if (!row) return;
  const int job = int(characterOf(hero).job);
  addGloabItemToNode(ui.targetItem, {.item_type = piece.made});
  ui.name->setText(getItemNameTxt(piece.made));
  ui.attrList.show(row->attribute_id, job);
  ui.special->setText(specialLines(*row, hero, job));
  ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(piece.made, hero), .hideBg = true});
  ui.skills.show(piece.made, myself().package(dragonPackage(hero)), "装备技能");
  std::vector<Demand> materials;
  for (auto& demand : piece.demands)
    if (demand.itemtype && !isMoney(demand.itemtype)) materials.push_back(demand);
  ui.materials.show(std::move(materials));
  const auto &price = piece.price(), &level = piece.levelAsked();
  ui.condition->setText(piece.top    ? "已满级"
                        : price.need ? text("消耗元宝：%s", price.text())
                        : level.need ? text("等级需求：%s", level.text())
                                     : "");
}
