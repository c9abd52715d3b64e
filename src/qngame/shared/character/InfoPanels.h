#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/common/Can.h"

/// Attributes in two columns, names and values, as high as they need. Layouts give them a holder.
///   ui.attrBG->own<widgetAttr>().updateByParam({.ids = {attribute_id}, .isNext = true});
struct AttrPanel {
  List ids{};  // the attributes of these ids are added up
  AttrShow show{};
  bool isGray = false, isNext = false;  // isGray: the player doesn't have them yet; isNext: the next level gives them
};
class widgetAttr : public Composite {
  struct {
    W nameLab, attrLab;
  } ui = bound();

 public:
  explicit widgetAttr(Widget& holder);
  void updateByParam(const AttrPanel& how);
};

std::string getSquareSkillIcon(std::string_view icon);  // "fire.png" is "fire_s.png"
/// A skill: its icon, name, level and what it does; grey until the player has it.
///   ui.skill->own<widgetSkill>().updateSkill(id, level, known);
class widgetSkill : public Composite {
  struct {
    W skill_icon, skill_des;
  } ui = bound();

 public:
  explicit widgetSkill(Widget& holder);
  /// skillId 0: shows nothing. title: replaces the skill's name and level; empty: doesn't. colour: of the text that says what the skill
  /// does; empty: green, or grey if the skill isn't active.
  void updateSkill(i64 skillId, i64 level = 1, bool isAct = true, const std::string& title = {}, std::string_view colour = {});
};

/// What something requires of the player, as lines of text: green if the requirement is met, else red. The first one that isn't met is the
/// reason for refusing.
///   Needs needs;
///   needs.add(check_level(row->level), "等级");
///   needs.add(check_req_id(item, count), text("消耗%s", getItemName(item)));
///   ui.condition->setText(needs.text());
///   if (!needs.can()) return refuse(needs.can());
class Needs {
 public:
  void add(Can can, std::string_view line);
  void add(bool met, std::string_view line, std::string_view refusal = {}) {  // refusal: the reason, if it isn't the line itself
    add(met ? Can() : Can(std::string(refusal.empty() ? line : refusal)), line);
  }
  const Can& can() const { return first; }
  const std::string& text() const { return lines; }

 private:
  Can first;
  std::string lines;
};
