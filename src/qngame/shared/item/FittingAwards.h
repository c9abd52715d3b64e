#pragma once
#include "qngame/shared/item/ItemCell.h"

/// A panel of the layout with two lists at the same place, of which one shows: up to `mostLarge` awards stand in large cells, more in small
/// ones.
struct FittingAwards {
  AwardList large, small;
  void show(std::vector<Item> awards, const CellOptions& options = {}, size_t mostLarge = 1) {
    std::vector<Item> few, many;
    (awards.size() > mostLarge ? many : few) = std::move(awards);
    large.show(std::move(few), options);
    small.show(std::move(many), options);
  }
};
