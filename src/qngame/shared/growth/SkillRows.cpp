/*
 * Turns one piece into at most two rows, its own skill first and then that of its suit, and hands
 * them to the list, which draws them.
 */
#include "qngame/shared/growth/SkillRows.h"

#include "core/ui/format.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"

void SkillRows::show(i64 item_type, const Package& worn, std::string_view title) {
  std::vector<SkillWords> skills;
  // Leaves out a skill whose type is 0 or for which getSkillData() finds nothing, so the list may
  // end up with one row or none.
  const auto add = [&](std::string_view heading, i64 type, i64 level) {
    if (!type) return;
    if (const auto skill = getSkillData(type, level))
      skills.push_back(
          {std::string(heading), std::string(skill->name), std::string(skill->desc), getSquareSkillIcon(skill->icon), type, level});
  };
  if (const auto magic = getEquipMagicData(item_type)) add(title, magic->magic_type, magic->magic_level);

  const auto row = getItemData(item_type);
  const bool isOfSuit = row && row->suit_idx;
  const auto suit = isOfSuit ? getSuitEquipAttr(row->suit_idx) : Found<SuitTypeData>();
  if (suit) {
    const auto pieces =
        getTheSuitShowInfo({.item_type = item_type, .equipData = &worn, .posNum = {suit->suit_pos.begin(), suit->suit_pos.end()}});
    const auto count = text("(%s/%s)", pieces.have, pieces.max);
    // The suit's skill is listed even while pieces are missing: with 3 of 5 worn, the heading ends
    // in (3/5), and the colour for a whole suit needs 5.
    add("套装技能:" + (coloursCount ? setTextColorExp(count, pieces.have >= pieces.max) : count), suit->magic_type, suit->magic_level);
  }

  onDraw([](SkillRow& line, const SkillWords& skill) {
    line.title_skill->setText(skill.title);
    line.lab_skill_name->setText(skill.name);
    line.skill_des->setText(skill.desc);
    line.skill_icon->setPictureName(skill.icon);
  });
  RowList::show(std::move(skills));
}
