/*
 * Turns auction messages into listings, works out the next bid and the prices a seller may ask,
 * and lists the kinds of goods a player can watch for. An AskingPrice holds a low and a fixed
 * price, and its setters keep the low one between 1 and the fixed one.
 */
#include "qngame/trade/PaiMai/Listing.h"

#include "qngame/shared/item/BagController.h"

Listing listingOf(const s2c::auction_item_info_synchro& m) {
  Item item{.item_id = m.item_id, .item_type = m.item_type};
  // The data are pairs of field and value; an unpaired last number is ignored. The pile number
  // below is read from these fields, so this loop must come first.
  for (size_t i = 0; i + 1 < m.data.size(); i += 2) item.exdata.set(ItemField(m.data[i]), m.data[i + 1]);
  item.item_num = std::max<i64>(1, item.exdata[ITEM_FIELD_DATA_PILE_NUM]);
  return {std::move(item), m.from_id, m.owner_id, m.low_price, m.cur_price, m.fixed_price, m.timeout};
}

static i64 upDivided(i64 a, i64 b) { return (a + b - 1) / b; }
// Bids climb from low_price in tenths of the span to fixed_price, which caps them. From 100 to 200
// a step is 10: a current price of 125 counts as 3 steps, so the next bid is 140.
i64 nextBid(const Listing& l) {
  if (!l.cur_price) return l.low_price;
  const i64 step = upDivided(std::max<i64>(l.fixed_price - l.low_price, 0), 10);
  // Without a span the step is 0, and dividing by it below would crash.
  if (!step) return l.fixed_price;
  const i64 stepsSoFar = upDivided(l.cur_price - l.low_price, step);
  return std::min(l.low_price + (stepsSoFar + 1) * step, l.fixed_price);
}

AskingPrice::AskingPrice(i64 reference, i64 stack)
    : reference(reference), stack(std::max<i64>(stack, 1)), fixed(std::max<i64>(reference, 1)) {
  setLowToHalf();
  updateSteps();
}
// A step is a tenth of the price but at least 1, so that a price of 7 can still move.
void AskingPrice::updateSteps() {
  lowStep = std::max<i64>(low / 10, 1);
  fixedStep = std::max<i64>(fixed / 10, 1);
}
// The step size isn't renewed here, so presses move evenly: 100, 110, 120.
void AskingPrice::stepLow(int by) { low = within(low + by * lowStep, 1, fixed); }
void AskingPrice::stepFixed(int by) {
  fixed = within(fixed + by * fixedStep, 1, most());
  setLowToHalf();
}
void AskingPrice::setLowShare(double share) {
  low = within(i64(std::ceil(double(fixed) * share)), 1, fixed);
  updateSteps();
}
// This overwrites the low price, so a share for the low one must be set afterwards.
void AskingPrice::setFixedShare(double share) {
  fixed = within(i64(std::ceil(double(most()) * share)), 1, most());
  setLowToHalf();
  updateSteps();
}

template <ItemSort... Sorts> static bool isBetter(const Item& item) {
  return checkTheEquipIsFitByType(item.item_type, Sorts...) && the<BagController>().isBetter(item);
}
// The span stays valid because the table is static. Skill books are matched by job at each call:
// job 2 accepts types 60060200 to 60060299.
std::span<const WatchKind> watchKinds() {
  static constexpr WatchKind kinds[] = {
      // key, name, req_days, byDefault, accepts
      // The numbers of all 战令 begin with 60035, those of skill books with 60060 and the job.
      {101, "祝福油", 0, 0, [](const Item& item) { return item.item_type == BAG_ITEM_TYPE_ID_ZFY; }},
      {102, "战令", 0, 0, [](const Item& item) { return item.item_type / 1000 == 60035; }},
      {103, "技能书", 0, 0, [](const Item& item) { return item.item_type / 100 == 600600 + the<MainPlayData>().getJob(); }},
      {201, "转生装备", 0, 1,
       [](const Item& item) { return judge_is_normal_equip(item.item_type) && the<BagController>().isBetter(item); }},
      {202, "神器装备", 0, 0, isBetter<ITEM_SORT_ZZZB>},
      {203, "生肖装备", 0, 1, isBetter<ITEM_SORT_SXZB>},
      {204, "翅膀副装", 3, 0, isBetter<ITEM_SORT_WINGS, ITEM_SORT_WINGS_ZS, ITEM_SORT_WINGS_HS>},
      {205, "坐骑副装", 5, 0, isBetter<ITEM_SORT_HORSE, ITEM_SORT_HORSE_ZS, ITEM_SORT_HORSE_HS>},
      {206, "神魂装备", 15, 0, isBetter<ITEM_SORT_PG_SH>},
      {207, "魂骨装备", 15, 0, isBetter<ITEM_SORT_BONE>},
  };
  return kinds;
}
