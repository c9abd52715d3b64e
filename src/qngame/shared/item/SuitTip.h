#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/common/GameConsts.h"

/// Whose suits are told of, and who counts the pieces.
struct SuitTipOptions {
  i64 item_type = 0;                     // its suit comes first
  List suitIds{};                        // and these
  std::optional<PackageType> package{};  // where it is worn; the player's of that sort without it
  bool isDress = false;                  // worn: pieces are counted, and the level is that which all of them reach
  bool atOwnLevel = false;               // or the item's own: lesser pieces don't count
  struct Count {
    i64 have = 0, need = 0;  // need 0: as the suit's table says
  };
  std::function<Count(i64 suit)> checkFunc{};  // counts in place of the worn equipment
};
/// The suits that an item belongs to, how far each is complete, and what it gives. What is not in force is grey.
///   ui.suits->own<widgetSuitTip>().updateSuitInfo({.item_type = type, .isDress = true});
class widgetSuitTip : public Composite {
  struct Block {
    W suitDesc, suitSkillNode, skill_icon, skill_des;
  };
  struct {
    RowList<Block, i64> blocks;
  } ui = bound();

 public:
  explicit widgetSuitTip(Widget& parent);
  void updateSuitInfo(const SuitTipOptions& options);  // one without a suit shows nothing

 private:
  void draw(Block& block, i64 suit) const;
  SuitTipOptions options;
};
