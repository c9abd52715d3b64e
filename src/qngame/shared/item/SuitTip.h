#pragma once
#include "core/ui/composite.h"
#include "qngame/shared/common/GameConsts.h"

/// Which suits to show, and how to count their pieces.
struct SuitTipOptions {
  i64 item_type = 0;                     // the item whose suit comes first
  List suitIds{};                        // further suits
  std::optional<PackageType> package{};  // where the pieces are worn; nothing: the player's package for that sort
  std::optional<Package> packageData{};  // what another player wears there; nothing: the player's own pieces count
  bool isDress = false;                  // counts the worn pieces, and shows the suit at the level that all of them reach
  bool atOwnLevel = false;               // with isDress: shows the suit at the item's own level, and doesn't count lower pieces
  size_t perLine = 1;                    // how many names of pieces stand side by side
  bool isOutline = false;                // a bullet stands before each suit, and blanks before its pieces and attributes
  struct Count {
    i64 have = 0, need = 0;  // need 0: as the suit's table says
  };
  std::function<Count(i64 suit)> checkFunc{};  // counts something else than the worn equipment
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
  void updateSuitInfo(const SuitTipOptions& options);  // shows nothing for an item without a suit

 private:
  void draw(Block& block, i64 suit) const;
  SuitTipOptions options;
};
