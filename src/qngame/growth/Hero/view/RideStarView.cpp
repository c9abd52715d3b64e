/*
 * Lists the places of a ride with the worn piece and stars of each, and shows the chosen place in
 * detail with its costs and the bonus for all stars together. A click on a row chooses a place;
 * the button leads to raise(), which sends a request. The base class supplies the chosen place
 * through getStep().
 */
#include "core/ui/stars.h"
#include "qngame/growth/Hero/RideStars.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"

namespace {
const Told<s2c::ride_stars> known;

class RideStarView : public GrowthPage<RideStars> {
  using Place = RideStars::Place;
  struct Line {
    W self, icon, name, stars, select;
  };
  struct {
    RowList<Line, Place> places;
    W stars, costs, btnUp, total, suitTitle, nextTitle;
    AttributeRows now, next, suit, nextSuit;
  } ui = bound();

 public:
  RideStarView() {
    raisesBy(ui.btnUp);
    ui.places.onClick([this](const Place& place) { choose(place.place); });
    ui.places.onDraw([this](Line& row, const Place& place) { draw(row, place); });
  }

 private:
  void draw(Line& row, const Place& place) {
    addGloabItemToNode(row.icon, place.worn);
    row.name->setText(place.worn.item_type ? getItemNameTxt(place.worn.item_type) : text("第%s件", place.place));
    // An open place of level 3 reads "3星"; a closed one that opens at stage 5 reads "5阶开启".
    row.stars->setText(place.isOpen ? text("%s星", place.level) : text("%s阶开启", place.opensAt));
    row.select->setVisible(place.place == getStep().place);
    row.self->redDot = place.invites();
  }
  void show(const RideStars& now, const Place& place) override {
    const int job = int(characterOf(kind.hero).job);
    ui.places.show(now.steps);
    updataXingXing(ui.stars, {.lit = place.level, .count = RideStars::mostStars, .side = 28, .of = place.place});
    ui.now.showNow(place, job);
    ui.next.show(place.nextAttrId, job);
    std::string costs;
    for (auto& demand : place.demands)
      if (demand.itemtype) costs += text("%s：%s<br/>", getItemName(demand.itemtype), demand.text());
    ui.costs->setText(costs);
    ui.btnUp->setText(place.top ? "已满星" : "升  星");
    ui.total->setText(text("全身%s星", now.stars));
    ui.suitTitle->setText(now.suitAttrId ? "套装加成" : "尚未激活套装");
    ui.suit.show(now.suitAttrId, job);
    // With 0 stars for a next suit there is nothing further to reach, and the title stays empty.
    ui.nextTitle->setText(now.starsForNextSuit ? text("全身%s星", now.starsForNextSuit) : "");
    ui.nextSuit.show(now.nextSuitAttrId, job);
  }
  // Sends only the ride's number and the place; no stars are changed here.
  void raise(const Place& place) override { send<c2s::raise_ride_star>(i64(kind.no), place.place); }
  Widget* raisedRow() override {
    Widget* const row = ui.places.rowOf(getStep());
    // The list may have no row for the chosen place, so the row is checked before its icon is
    // looked up.
    return row ? row->find("icon") : nullptr;
  }
};
const GrowthPages<RideStarView> pages;
}  // namespace
