/*
 * Three modal windows for the combo set: exchanging essence for pieces, taking surplus pieces
 * apart and raising worn ones. Each draws a snapshot type from Combine.h in its show method, and a
 * click sends a request instead of changing the snapshot. What the player then sees comes from
 * later facts, or from the result event when pieces are taken apart.
 */
#include "core/ui/format.h"
#include "qngame/growth/CombineEquip/Combine.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Makes pieces of the combo set out of essence.
class CombineDuiHuan : public FactsView<ComboExchange> {
  using Offer = ComboExchange::Offer;
  struct Row {
    W itemBg, name, have, icon, need, btn;
  };
  struct {
    RowList<Row, Offer> gemList;
  } ui = bound();

 public:
  CombineDuiHuan() {
    ui.gemList.onDraw([this](Row& row, const Offer& offer) {
      addGloabItemToNode(row.itemBg, {.item_type = offer.item_type});
      row.name->setText(getItemNameTxt(offer.item_type));
      row.have->setText(wornText(offer));
      addGloabItemToNode(row.icon, {.item_type = offer.material.itemtype});
      row.need->setText(offer.material.text());
      row.btn->flash(offer.hasBadge());
      // Row and offer are captured by value because the click comes after this callback has
      // returned, when references to its parameters could dangle.
      row.btn->clicked = [this, row, offer] { exchange(row, offer); };
    });
  }
  void updateView() {
    // The base call comes first, because the offers are read through shown() and the list must
    // have its rows before it can scroll. The position of the first lit offer is also its row,
    // since show passes the offers on unchanged.
    FactsView::updateView();
    const auto& offers = shown().offers;
    const auto lit = std::ranges::find_if(offers, &Offer::hasBadge);
    if (lit != offers.end()) ui.gemList.scrollInto(size_t(lit - offers.begin()));
  }

 private:
  void show(const ComboExchange& now) override { ui.gemList.show(now.offers); }
  static std::string wornText(const Offer& offer) {
    // Level 0 reads as not worn and level 15 as complete. Anything between shows what the worn
    // piece needs to rise, not what the offered one costs.
    if (!offer.worn) return "未穿戴";
    return offer.worn >= CombineEquipConst::topLevel ? "身上穿戴已满阶" : text("升阶所需：%s", offer.rise.text());
  }
  void exchange(const Row& row, const Offer& offer) {
    // This check has to precede isReady, which also fails for a low hero level. In the other order
    // the player would be told that materials are lacking.
    if (!offer.canHeroWear) return refuse(offer.canHeroWear);
    if (!offer.isReady()) return refuse(lackOf(offer.material.itemtype, "材料不足"));
    // The materials are picked from the player's facts at the time of the click, not from the
    // offer captured when the row was drawn.
    const List materials = materialsOf(stepOfFormula({myself(), OfHero}, offer.item_type));
    constexpr i64 times = 1;
    send<c2s::item_formula>(offer.item_type, materials, times, OfHero);
    celebrateAnswer(row.btn, row.itemBg, Success::BurstAndBlow);
  }
};
const View<CombineDuiHuan> exchange{{.layout = "HeJiDuiHuan", .style = Style::Modal}};

/// Takes surplus pieces of the combo set apart.
class CombineFenJieView : public FactsView<ComboScrap> {
  struct Cell {
    W itemBg, select;
  };
  struct {
    W have1, have2, btnSynth;
    RowList<Cell, Item> gemList;
  } ui = bound();
  List chosen;                        // item ids
  std::array<i64, 2> gains{};         // what the chosen pieces yield
  // Kept apart from gains, which is recomputed whenever the pieces or the ticks change and may no
  // longer match the request when its answer arrives.
  std::array<i64, 2> awaitedGains{};  // what the pieces of the last request yield

 public:
  CombineFenJieView() {
    listen<&CombineFenJieView::onResult>();
    onClick<&CombineFenJieView::takeApart>(ui.btnSynth);
    ui.gemList.onDraw([this](Cell& cell, const Item& item) {
      addGloabItemToNode(cell.itemBg, item, {.noEnable = true, .bgPath = "common_item_bg_1.png"});
      cell.select->setVisible(std::ranges::count(chosen, item.item_id));
    });
    ui.gemList.onClick([this](const Item& item) { toggle(item); });
  }

 private:
  void show(const ComboScrap& now) override {
    constexpr size_t least = 25;
    // Pieces that have left the bag lose their tick. Otherwise the next request would still name
    // them, and the button would stay enabled with nothing visibly chosen.
    std::erase_if(chosen, [&](i64 id) { return std::ranges::find(now.pieces, id, &Item::item_id) == now.pieces.end(); });
    auto cells = now.pieces;
    // Fills the grid with empty cells: 3 pieces get 22 more, while 30 pieces stay 30. Taking the
    // larger number keeps resize from cutting pieces off.
    cells.resize(std::max(least, cells.size()));
    ui.gemList.show(std::move(cells));
    showYields();
  }
  void toggle(const Item& item) {
    // The empty cells that fill the grid have no item id and can't be ticked.
    if (!item.item_id) return;
    const bool wasChosen = std::erase(chosen, item.item_id) > 0;
    if (!wasChosen) chosen.push_back(item.item_id);
    // The ticks live in chosen and not in the list's items, so the rows have to be drawn again to
    // show them.
    ui.gemList.redraw();
    showYields();
  }
  void showYields() {
    // A copy, so that filtering leaves the snapshot whole.
    std::vector<Item> pieces = shown().pieces;
    std::erase_if(pieces, [this](auto& item) { return !std::ranges::count(chosen, item.item_id); });
    // The loop below adds up, so old sums must go first. Awards of other types than the two yields
    // are passed over.
    gains = {};
    for (auto& gain : getRecycleAward(myself(), pieces))
      for (size_t i = 0; i < gains.size(); ++i)
        if (gain.item_type == ComboScrap::yields[i]) gains[i] += gain.item_num;
    ui.have1->setText(heldAndGained(0));
    ui.have2->setText(heldAndGained(1));
    ui.btnSynth->setEnabled(!chosen.empty());
  }
  std::string heldAndGained(size_t yield) const {
    const auto held = Color::getWhiteTxt(std::to_string(shown().held[yield]));
    const auto words = text("拥有%s：%s", getItemName(ComboScrap::yields[yield]), held);
    return gains[yield] ? words + Color::getGreenTxt(text(" +%s", gains[yield])) : words;
  }
  void takeApart() {
    awaitedGains = gains;  // the answer will announce them
    request<c2s::equipment_recycling>(ui.btnSynth, i64(PACKAGE_TYPE_NORMAL), chosen);
  }
  void onResult(const Event::RecycleEquipResult& e) {
    // Emptied on failure too, so that a later result can't announce the gains of a request that
    // came to nothing.
    const auto gained = std::exchange(awaitedGains, {});
    const bool isSuccess = e.flag == 1;
    if (!isSuccess) return;
    for (size_t i = 0; i < gained.size(); ++i) {
      if (!gained[i]) continue;
      the<TipController>().showTip(text("分解成功，获得%s%s", gained[i], getItemName(ComboScrap::yields[i])));
      the<Gains>().hideGain({ComboScrap::yields[i], gained[i]});  // the tip has named this gain
    }
  }
};
const View<CombineFenJieView> scrap{{.layout = "HeJiFenJie", .style = Style::Modal}};

/// Raises a worn piece of the combo set.
class HeJiUpLevel : public GrowthPage<ComboRise> {
  using Piece = ComboRise::Piece;
  struct Row {
    W name, select;
  };
  struct {
    W none, btnExchange, chosen, needBg, item1, item2, item3, needCount, proImg, itemname, need, need2, btnUp;
    RowList<Row, Piece> gemList;
  } ui = bound();

 public:
  HeJiUpLevel() {
    raisesBy(ui.btnUp);
    celebratesBy(Success::Burst);
    onClick<&HeJiUpLevel::leadToExchange>(ui.btnExchange);
    ui.gemList.onClick([this](const Piece& piece) { choose(piece.place); });
    ui.gemList.onDraw([this](Row& row, const Piece& piece) {
      row.name->setText(getItemNameTxt(piece.item.item_type));
      row.name->redDot = piece.isRed;
      row.select->setVisible(piece.place == getStep().place);
    });
  }

 private:
  // Goes by the player's level like the badge in the row, whereas the button below flashes by the
  // hero's.
  bool flashesFor(const Piece& piece) const override { return piece.isRed; }
  void show(const ComboRise& now, const Piece& piece) override {
    const bool isWorn = piece.isWorn();  // false if no piece of the set is worn
    ui.none->setVisible(!isWorn);
    ui.chosen->setVisible(isWorn);
    // With nothing worn, steps still holds one placeholder. The list gets no rows then, and
    // showNextLevel is skipped, since there is no piece to describe.
    ui.gemList.show(isWorn ? now.steps : std::vector<Piece>());
    bringIntoSight(ui.gemList);
    if (isWorn) showNextLevel(piece);
  }
  void showNextLevel(const Piece& piece) {
    const Demand& material = piece.cost();
    const Demand& price = piece.price();
    const Demand& level = piece.levelAsked();
    // A piece at the top has no next level, so the demands are hidden and the button is disabled
    // and says so.
    ui.needBg->setVisible(!piece.top);
    addGloabItemToNode(ui.item1, piece.item);
    addGloabItemToNode(ui.item2, {.item_type = material.itemtype});
    ui.needCount->setText(material.text());
    ui.proImg->grey = !material.met();
    addGloabItemToNode(ui.item3, {.item_type = piece.made});
    ui.itemname->setText(getItemNameTxt(piece.made));
    ui.need->setText(level.need ? text("英雄等级：%s", level.text({.own = true})) : "");
    ui.need2->setText(priceText(price, {.own = true, .number = getFormatNum}));
    ui.btnUp->setEnabled(!piece.top);
    ui.btnUp->setText(piece.top ? "已满级" : "升 阶");
    ui.btnUp->flash(piece.isReady());
  }
  // The step is sent for the hero, in keeping with the kind of growth that ComboRise declares.
  void raise(const Piece& piece) override { sendPieceStep(piece, OfHero); }
  void leadToExchange() {
    close();
    the<ViewManager>().open("CombineDuiHuan");
  }
};
const GrowthPages<HeJiUpLevel> rise{{.style = Style::Modal}};
}  // namespace
