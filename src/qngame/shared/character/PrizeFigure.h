#pragma once
#include "core/data/literal.h"
#include "qngame/shared/character/Figures.h"

/// What a hand-written table shows beside prizes: an effect, the look of an item, a model or a picture.
///   struct Tier { ...; PrizeFigure figure; };              in the struct that reads the table
///   showFigure(ui.figure, tier.figure);                    in place of the last one
/// Some tables list the same by place, such as {"a.png", 0, 20, 1.2, true}, or have an entry for each job or sex. Their page chooses the
/// entry, and fills in this struct by itself.
struct PrizeFigure {
  static constexpr Also also[] = {
      {"effect", "effectid"}, {"effect", "effect_id"}, {"item_type", "show_item"}, {"picture", "item_pic_path"}};
  std::optional<i64> effect{}, item_type{}, model{};  // item_type: as warriors wear it; an item without a look shows its icon
  std::optional<std::string> picture{};               // in its own size, once the owner has brought it
  std::optional<double> offx{}, offy{}, scale{};      // offy counts upwards
  std::optional<bool> flipX{};
  std::optional<bool> need_sex{};     // whether the player's sex is added to the number of the effect
  std::optional<bool> need_weapon{};  // whether the effect shows somebody in clothes, who is to carry the player's weapon
  bool operator==(const PrizeFigure&) const = default;
};

/// A figure for which only place and size are set, as a list has them from that entry on: x, y, scale, whether it is mirrored.
PrizeFigure figurePlaced(const Value& list, i64 first);

/// Shows the figure in the middle of the widget, in place of the last one. middle: the offy that stands for this middle in the table, such
/// as 220 if the table counts from a lower edge. Returns what the figure stands on, which can move:
///   runArrowAction({&showFigure(...)}, {.x = 0, .y = 10});
Widget& showFigure(W node, const PrizeFigure& figure, double middle = 0);
void removeFigure(W node);
