/*
 * Lets the player tick items, shows what recycling them would bring and sends them off. Three
 * lists of item ids steer this: ticked, spared (unticked by hand) and known (already listed).
 * begin() forgets all three, judgeAnew() keeps spared, and readAgain() keeps all earlier decisions
 * and judges only new items. Each of these ends in showAward(), which counts the ticks among the
 * items on show.
 */
#include "qngame/shared/item/RecyclePage.h"

#include "base/color.h"
#include "core/data/language.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/tips/TipController.h"

static constexpr std::string_view qualities[] = {"绿色", "蓝色", "紫色", "橙色", "红色"};  // from 1
static std::string nameOf(i64 quality) { return Color::getItemNameTxt(text("%s及以下", nth(qualities, quality)), quality); }

// A stored 0 means that nothing has been chosen, so the usual quality applies. The limits keep the
// result a valid place in qualities.
i64 TickedQuality::get() const {
  const i64 chosen = the<setController>().getValueByKey(setting);
  return within(chosen ? chosen : usual, 1, std::size(qualities));
}
// With 3 chosen, qualities up to 3 are covered. With 5 chosen, quality 6 is covered only if
// redIsAll is set.
bool TickedQuality::covers(const Item& item) const {
  const i64 most = get();
  const bool isRed = most == std::ssize(qualities);  // the highest that players can choose, though there are still better items
  const bool coversAll = redIsAll && isRed;
  return coversAll || getItemColor(item.item_type) <= most;
}

RecyclePage::RecyclePage(Rules rules) : rules(rules) {
  listen<&RecyclePage::onResult, &RecyclePage::onItems>();
  ui.items.onDraw([this](Cell& cell, const Item& item) { draw(cell, item); });
  onClick<&RecyclePage::chooseQuality>(ui.recyleSetBtn);
  ui.btn_help->setIntParam("help", rules.help);
  onClick<&RecyclePage::recycle>(ui.btn_huishou);
}
std::vector<Item> RecyclePage::getAward(const std::vector<Item>& items) const { return getRecycleAward(myself(), items); }

void RecyclePage::begin() {
  spared.clear();
  judgeAnew();
}
void RecyclePage::judgeAnew() {
  ticked.clear();
  known.clear();
  readAgain();
}
void RecyclePage::readAgain() {
  celebrated = false;  // the next success may be shown again
  ui.quality->setText(nameOf(rules.quality.get()));
  std::vector<Item> items = getItems();
  // Items that were listed before, or that the player has unticked, keep their tick as it is.
  const auto keepsTick = [this](const Item& item) {
    return std::ranges::count(known, item.item_id) || std::ranges::count(spared, item.item_id);
  };
  // This must run before known is refilled, or no item would count as new. If 7 and 8 were known
  // and 9 has arrived, only 9 is judged. Doubtful items are left for the player to tick.
  for (auto& item : items)
    if (!keepsTick(item) && rules.quality.covers(item) && !isDoubtful(item)) ticked.push_back(item.item_id);
  known.clear();
  for (auto& item : items) known.push_back(item.item_id);
  const bool hasPlaces = rules.showsPlaces && !items.empty();  // an empty list says where items come from
  // Twelve items in a bag of 40 places are followed by 28 empty ones; a longer list isn't cut. The
  // padding comes after known is filled, so empty places don't get into it.
  if (hasPlaces) items.resize(std::max(items.size(), size_t(the<BagController>().getClientCapacity())));
  ui.items.show(std::move(items));
  showAward();
}
void RecyclePage::draw(Cell& cell, const Item& item) {
  CellOptions options{.noEnable = !item.item_type, .bgPath = rules.bgPath};
  // The click holds its own copy of the item, so it doesn't depend on the list, which a later
  // show() replaces.
  if (item.item_type) options.onClickFunc = [this, item] { toggle(item); };
  addGloabItemToNode(cell.node, item, options);
  if (item.item_type) the<BagController>().setItemState(cell.node, item);
  cell.tick->setVisible(std::ranges::count(ticked, item.item_id));
}
// Only ticking a doubtful item asks first; unticking takes effect at once.
void RecyclePage::toggle(const Item& item) {
  const bool on = !std::ranges::count(ticked, item.item_id);
  if (!on || !isDoubtful(item)) return setTicked(item.item_id, on);
  the<TipController>().showConfirm(this, {.text = std::string(rules.doubt), .onFirst = [this, id = item.item_id] { setTicked(id, true); }});
}
void RecyclePage::setTicked(i64 item_id, bool on) {
  // Removing the id from both lists first keeps it in one list at most, and only once there. An
  // unticked id goes to spared, so that readAgain() doesn't tick it again.
  for (auto* list : {&ticked, &spared}) std::erase(*list, item_id);
  (on ? ticked : spared).push_back(item_id);
  ui.items.redraw();
  showAward();
}
// Ids of items that have left the list may linger in ticked. Going through the list on show leaves
// them out of the count, the award and the request.
std::vector<Item> RecyclePage::getTicked() const {
  std::vector<Item> chosen;
  for (auto& item : ui.items.data())
    if (std::ranges::count(ticked, item.item_id)) chosen.push_back(item);
  return chosen;
}
// Call this after ui.items has its new rows, since both the ticks and the visibility depend on
// them. The award row disappears when nothing is listed, not when nothing is ticked.
void RecyclePage::showAward() {
  const auto chosen = getTicked();
  ui.chosen->setText(text("已选%s件", chosen.size()));
  ui.awards.show(getAward(chosen), {.bgPath = rules.bgPath});
  ui.btn_huishou->flash(!chosen.empty());
  ui.btn_huishou->grey = chosen.empty();
  ui.awards->setVisible(!ui.items.data().empty());
}

void RecyclePage::chooseQuality() {
  std::vector<std::string> names;
  for (i64 quality = 1; quality <= i64(std::size(qualities)); ++quality) names.push_back(nameOf(quality));
  const auto choose = guard([this](i64 quality) {
    // The setting must be stored before begin(), which reads it again to judge the items. Choosing
    // a quality also drops what the player had unticked.
    the<setController>().setSetValue(rules.quality.setting, quality);
    begin();
  });
  the<TipController>().showGlobalSelectTip({.parent = ui.recyleSetBtn, .showTab = std::move(names), .callFunc = choose});
}
void RecyclePage::recycle() {
  // Each request names a single package, so ticks from two packages go out as two requests.
  std::map<PackageType, List> chosen;
  for (auto& item : getTicked()) chosen[item.package_type].push_back(item.item_id);
  if (chosen.empty()) return the<TipController>().showTip("请选择需要回收的装备");
  for (auto& [package, ids] : chosen) send<c2s::equipment_recycling>(i64(package), ids);
  restUntilAnswer({ui.btn_huishou});
}
/// Celebrates the first success. For an award of stones without diamonds, a picture appears for each stone, at most twenty. Awards with
/// diamonds have no such pictures.
void RecyclePage::onResult(const Event::RecycleEquipResult& e) {
  const bool isDone = e.flag == 1;
  // Several requests can bring several results; after the first success the others stop here,
  // until readAgain() clears the flag.
  if (!isDone || celebrated) return;
  celebrated = true;
  constexpr i64 stone = 60020001, most = 20;
  const auto& award = ui.awards.data();
  const auto stones = std::ranges::find(award, stone, &Item::item_type);
  const bool hasDiamonds = std::ranges::count(award, i64(Diamond), &Item::item_type);
  // The number comes from the award still on show: 35 stones give 20 pictures, 3 give 3. It is
  // read before changed(), as a call of readAgain() would replace that award.
  if (stones != award.end() && !hasDiamonds)
    for (i64 n = 0; n < std::min(stones->item_num, most); ++n) the<TipController>().showGetEffect(stone);
  changed();
}
