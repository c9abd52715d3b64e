#pragma once
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/SkillRows.h"

/// A dragon-slayer piece on the right half of a page: what it is worth, and what the step to it takes.
class DragonPanel : public Composite {
  struct Material {
    W icon, num;
  };
  struct {
    W targetItem, name, special, fightBG, condition;
    AttributeRows attrList;
    SkillRows skills;
    RowList<Material, Demand> materials;
  } ui = bound();

 public:
  explicit DragonPanel(Widget& holder);
  void show(const PieceStep& piece, bool hero);
};
/// Shows a piece as it looks when it is worn.
void dealTheEffectShow(W node, i64 item_type);
