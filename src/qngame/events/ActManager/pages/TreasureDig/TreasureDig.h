#pragma once
#include "qngame/events/ActManager/Act.h"

/// The uncovered cells of the current floor.
struct DigGrid {
  std::map<i64, Goods> cells;
  i64 best = 0;  // the cell with the floor's best prize; 0 while that is hidden
  bool operator==(const DigGrid&) const = default;
};
/// A mine with floors of covered cells. Players get hoes for payments, and each hoe uncovers a prize. Once all prizes of a floor are taken,
/// the next floor opens.
struct TreasureDig {
  enum Places { Floor, Taken, HoesToday };
  enum Press : int { TakeHoes = 1, NextFloor, TakePrize, Dig };
  static constexpr i64 size = 20;
  const std::vector<Goods>* floors;
  DigGrid grid;
  i64 floor, hoeType, hoes;
  i64 hoesToday, hoesToFetch;  // how many hoes the player has been given today, and how many are still to be had for today's payments
  i64 mostHoes, priceOfHoe;    // how many hoes a player can get in a day, and how many diamonds they must buy for each
  i64 paid;                    // how many diamonds the player has bought today
  std::vector<bool> taken;

  explicit TreasureDig(const Act& act)
      : floors(&act.table<Goods>("x_qmwb_cfg")),
        grid(act.player->told<DigGrid>()),
        floor(std::max<i64>(1, std::min<i64>(act.number(act.keys[Floor]), std::ssize(*floors)))),
        hoeType(act["hoe_item_type"].number()),
        hoes(act.player->owned(hoeType)),
        hoesToday(act.number(act.keys[HoesToday])),
        mostHoes(act["max_hoe_get_num"].number()),
        priceOfHoe(act["exchange_rate"].number(0)),
        paid(act.player->paid(DEPOSIT_DIAMONDS_TODAY)) {
    hoesToFetch = priceOfHoe ? std::max<i64>(0, std::min(paid / priceOfHoe, mostHoes) - hoesToday) : 0;
    for (i64 cell = 1; cell <= size; ++cell) taken.push_back(act.player->numbers(act.module).claimed(act.keys[Taken], cell));
  }
  bool isLast() const { return floor == std::ssize(*floors); }
  bool isCleared() const { return std::ranges::all_of(taken, std::identity()); }
  bool isReady(i64 cell) const { return grid.cells.contains(cell) && !nth(taken, cell); }
  bool hasReady() const {
    return std::ranges::any_of(grid.cells, [this](auto& cell) { return isReady(cell.first); });
  }
  Can canTakeHoes() const {
    if (hoesToFetch) return {};
    return hoesToday >= mostHoes ? "今日已达到矿锄领取上限" : text("每充值%s钻石可领取一个矿锄", priceOfHoe);
  }
  Can canDig() const { return hoes ? Can() : "您的矿锄不足"; }
  Can canTakePrizes() const { return hasReady() ? Can() : "挖宝后才可领取奖励"; }
  bool isRed(const Act&) const {
    const bool canGoOn = isCleared() ? !isLast() : bool(canDig());
    return canTakeHoes() || hasReady() || canGoOn;
  }
  bool operator==(const TreasureDig&) const = default;
};
