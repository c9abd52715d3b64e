#pragma once
#include "qngame/growth/LegendTuLong/Dragon.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/SkillRows.h"

/// The right half of a page: the attributes of a dragon-slayer piece, and the price of the step to it.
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
  enum class PowerPlate { Hidden, Shown };  // whether the combat power stands on a plate
  DemandLook priceLook{.coin = "vip_dian.png"};
  std::optional<std::string> background = "";  // behind the icon at the top, as CellOptions::bgPath
  bool namesMaterials = true;                  // whether the name of a material stands before its number
  explicit DragonPanel(Widget& holder);
  void show(const PieceStep& piece, bool hero, PowerPlate plate = PowerPlate::Hidden);
};
/// Shows what a worn piece looks like: by its effect, or by its icon if the effect has no pictures.
void dealTheEffectShow(W node, i64 item_type);
