#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/common/Item.h"

struct SkillRow {
  W title_skill, lab_skill_name, skill_des, skill_icon;
};
struct SkillWords {
  std::string title, name, desc, icon;
  i64 type = 0, level = 0;
  bool operator==(const SkillWords&) const = default;
};
/// A list in a layout: the skill of a piece, and the skill of its suit with how many pieces of the suit are worn.
class SkillRows : public RowList<SkillRow, SkillWords> {
 public:
  bool coloursCount = false;  // whether the number of worn pieces is green for a whole suit and otherwise red
  void show(i64 item_type, const Package& worn, std::string_view title = "神兵技能");
};
template <> inline constexpr reflect::Kind reflect::kindOf<SkillRows> = reflect::Kind::Rows;
