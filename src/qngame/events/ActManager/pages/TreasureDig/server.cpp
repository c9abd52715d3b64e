#include "qngame/events/ActManager/server.h"
#include "localserver/earned.h"
#include "localserver/serverplayer.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TreasureDig/TreasureDig.h"

namespace {
using Mine = TreasureDig;

const Kept<DigGrid> digGrid{"DigGrid"};
void sendGrid(Session& s) {
  const auto& grid = s.character.part<DigGrid>();
  s2c::activity_qmwb_info info{.jp_index = grid.best};
  for (auto& [cell, prize] : grid.cells) {
    info.index.push_back(cell);
    info.itemtypes.push_back(prize.itemtype);
    info.itemnums.push_back(prize.num);
  }
  s.send(info);
}
Can takeHoes(ActDesk desk, i64 = 0, const std::string& = {}) {
  const Mine now(desk.act);
  if (const Can can = now.canTakeHoes(); !can) return can;
  desk.raise(desk.act.keys[Mine::HoesToday], now.hoesToFetch);
  desk.give({{{now.hoeType, now.hoesToFetch}}});
  return {};
}
/// Decides by chance whether the next cell holds the floor's best prize, which hasn't been found yet. All covered cells are equally likely
/// to hold it.
bool drawsBest(const DigGrid& grid) {
  const i64 covered = Mine::size - std::ssize(grid.cells);
  return upTo(size_t(covered)) == 1;
}
Can dig(ActDesk desk, i64, const std::string& where) {
  const Mine now(desk.act);
  const i64 cell = std::atoll(where.c_str());
  const bool isCovered = cell >= 1 && cell <= now.size && !now.grid.cells.contains(cell);
  if (!isCovered) return "这里已经挖过了";
  if (const Can can = now.canDig(); !can) return can;
  auto& grid = desk.session.character.part<DigGrid>();
  const auto& pool = literal<std::vector<Goods>>(desk.act.supply("pool"));
  const bool findsBest = !grid.best && drawsBest(grid);
  const Goods prize = findsBest ? nth(*now.floors, now.floor) : oneOf(pool);
  if (const Can paid = desk.pay({{{now.hoeType, 1}}}); !paid) return paid;
  grid.cells[cell] = prize;
  desk.set(desk.act.keys[Mine::Floor], now.floor);  // it was 0 before the first cell: see fillIn()
  if (findsBest) {
    grid.best = cell;
    desk.session.send(s2c::open_jp_result{ITEM_GET_MERGR_FOURTH_WEEK_QMWB_PRIZE, {prize.itemtype}, {prize.num}});
  }
  sendGrid(desk.session);
  return {};
}
Can takePrize(ActDesk desk, i64, const std::string& which) {
  const Mine now(desk.act);
  if (const Can can = now.canTakePrizes(); !can) return can;
  const i64 wanted = std::atoll(which.c_str());  // 0 stands for all prizes
  i64 flags = desk.act.number(desk.act.keys[Mine::Taken]);
  for (auto& [cell, prize] : now.grid.cells)
    if ((!wanted || cell == wanted) && now.isReady(cell)) {
      flags |= i64(1) << cell;
      desk.give({{prize}});
    }
  if (flags == desk.act.number(desk.act.keys[Mine::Taken])) return "没有可领取的奖励";
  desk.set(desk.act.keys[Mine::Taken], flags);
  return {};
}
Can goDown(ActDesk desk, i64, const std::string&) {
  const Mine now(desk.act);
  if (!now.isCleared() || now.isLast()) return "本层尚未挖完";
  desk.session.character.part<DigGrid>() = {};
  desk.set(desk.act.keys[Mine::Taken], 0);
  desk.set(desk.act.keys[Mine::Floor], now.floor + 1);
  sendGrid(desk.session);
  return {};
}
/// Covers all cells again when a mine closes, since a later merge may bring another mine.
void fillIn(ActDesk desk) {
  const bool hasDugHere = desk.act.number(desk.act.keys[Mine::Floor]) != 0;  // otherwise the open cells belong to another mine
  if (!hasDugHere) return;
  desk.session.character.part<DigGrid>() = {};
  for (auto place : {Mine::Floor, Mine::Taken}) desk.set(desk.act.keys[place], 0);
  sendGrid(desk.session);
}
const ActServer steps{
    {"ActSubType_43"},
    {.answers = {{i64(Mine::TakeHoes), takeHoes}, {i64(Mine::NextFloor), goDown}, {i64(Mine::TakePrize), takePrize}, {i64(Mine::Dig), dig}},
     .day = [](ActDesk desk) { desk.set(desk.act.keys[Mine::HoesToday], 0); },
     .closed = fillIn}};
/// Players can take the hoes for a day's payments only on that day. At midnight, they get those that are left.
const LastMinute hoes{[](Session& s, const PlayerFacts& yesterday) {
  bool wereSomeLeft = false;
  for (auto& act : getActsOpenTo(yesterday)) {
    const bool isMine = steps.serves(act);
    if (isMine && takeHoes({s, act})) wereSomeLeft = true;
  }
  return wereSomeLeft;
}};
/// The prizes that were dug up but not taken before the mine closed.
const Earned dug{[](const PlayerFacts& player, std::vector<EarnedPrize>& all) {
  for (auto& act : getActsOpenTo(player)) {
    if (!steps.serves(act)) continue;
    const Mine now(act);
    for (auto& [cell, prize] : now.grid.cells)
      if (now.isReady(cell)) all.push_back({text("dug %s", cell), {prize}});
  }
}};
const OnEnter grid{OnEnter::Features, sendGrid};  // sends the grid at login, since the client never asks for it
}  // namespace
