/*
 * Fills two small panels from game data and collects requirement lines for a third use. Both
 * panels take their size from the holder once, in the constructor; the update methods then replace
 * texts, colours and icon, so they can be called again for other data.
 */
#include "qngame/shared/character/InfoPanels.h"

#include "qngame/shared/character/SkillData.h"

widgetAttr::widgetAttr(Widget& holder) : Composite(holder, "widgetAttr") {
  root().setSize(holder.width, holder.height);
  ui.nameLab->width = holder.width * 0.5f;
  ui.attrLab->x = holder.width * 0.5f;
  ui.attrLab->width = holder.width * 0.5f;
}
void widgetAttr::updateByParam(const AttrPanel& how) {
  constexpr std::string_view grey = "#888888", next = "#46b038", plain = "#ececec";
  AttrShow show = how.show;
  if (how.isGray) show.colorName = grey;
  // A value colour from the caller wins even over grey, while grey replaces the caller's name
  // colour. If both flags are set, isGray goes before isNext.
  if (show.colorValue.empty()) show.colorValue = how.isGray ? grey : how.isNext ? next : plain;
  const bool hasAttributes = !how.ids.empty() && how.ids != List{0};  // the id 0 stands for no attributes
  const auto [names, values] = hasAttributes ? getTheNameAndTheValue(how.ids, show) : TwoTexts{"<font color='#978570'>无</font>", ""};
  ui.nameLab->setText(names);
  ui.attrLab->setText(values);
}

std::string getSquareSkillIcon(std::string_view icon) {
  constexpr std::string_view end = ".png";
  const size_t at = icon.find(end);
  return at == icon.npos ? std::string(icon) : text("%s_s%s", icon.substr(0, at), icon.substr(at));
}
widgetSkill::widgetSkill(Widget& holder) : Composite(holder, "widgetSkill") {
  root().setSize(holder.width, holder.height);
  ui.skill_des->width = holder.width - ui.skill_des->x;
}
void widgetSkill::updateSkill(i64 skillId, i64 level, bool isAct, const std::string& title, std::string_view colour) {
  // Id 0 skips the lookup and ends like a skill that isn't found: no picture and no text.
  const auto skill = skillId ? getMagicByLv(skillId, level) : Found<MagicTypeData>();
  ui.skill_icon->setPictureName(skill ? getSquareSkillIcon(skill->icon) : "");
  ui.skill_icon->grey = !isAct;
  if (!skill) return ui.skill_des->setText("");
  constexpr std::string_view grey = "#6C6C6C";
  const std::string_view ofName = isAct ? "#efca4b" : grey;
  const std::string_view usualOfWords = isAct ? "#29dc44" : grey;
  const std::string_view ofWords = colour.empty() ? usualOfWords : colour;
  const auto usual = ::text("<font color=%s>%s·Lv%s</font>", ofName, skill->name, skill->level);
  // A title gets no font tag here, so it must bring its own colour.
  ui.skill_des->setText(::text("%s<br/><font color=%s>%s</font>", title.empty() ? usual : title, ofWords, skill->desc));
}

void Needs::add(Can can, std::string_view line) {
  lines += Color::getNeedTxt(bool(can), line) + "<br/>";
  // Comes last because it moves `can` away. Once `first` holds a refusal it tests false, so later
  // refusals don't replace it.
  if (!can && first) first = std::move(can);
}
