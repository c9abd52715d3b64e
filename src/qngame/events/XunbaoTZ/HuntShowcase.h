#pragma once
#include "core/ui/widget.h"

/// What stands beside the gifts of a stage: an item as somebody wears it, an effect or a picture.
struct HuntShowcase {
  std::optional<std::string> word2;  // a picture with words above the list
  std::optional<i64> show_item, effect;
  std::optional<std::string> img2;          // a picture in ui/jpg/vipxg, which floats up and down
  std::optional<double> offx, offy, scale;  // offy counts upwards
  std::optional<i64> id;                    // 3 and 4: the hero wears the item, not the player
  bool isEmpty() const { return !show_item && !effect && !img2; }
  void show(W node) const;  // in place of what it has shown before

 private:
  void showWorn(Widget& stage) const;
};
