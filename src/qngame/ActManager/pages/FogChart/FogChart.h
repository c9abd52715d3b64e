#pragma once
#include "qngame/ActManager/Act.h"

/// A sea under fog. Each stroke of an oar clears a cell of it, and one hides a lighthouse, from where one sails on to the next sea.
struct FogChart {
  struct Conf {
    std::string name;
    std::vector<Goods> beacon, finds;
  };
  enum Keys { Sea, Cells };  // seas left behind; the number before the first cell's
  static constexpr i64 size = 24, beacon = 1000;
  const Conf* conf;  // the last sea comes again and again
  List cells;        // what was found there: 0 fog, the number of a find, or the beacon
  i64 oar, oars;

  explicit FogChart(const Act& act);
  i64 fog() const { return std::ranges::count(cells, 0); }
  bool isBeaconFound() const { return std::ranges::count(cells, beacon) > 0; }
  Goods goodsAt(i64 cell) const { return cell == beacon ? conf->beacon.front() : conf->finds.at(size_t(cell - 1)); }
  bool isRed(const Act&) const { return isBeaconFound() || oars > 0; }
  bool operator==(const FogChart&) const = default;
};
