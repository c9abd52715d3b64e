/*
 * Draws the pages for making runes and for recycling stored ones. The exchange list holds only
 * item types; drawing, choosing and making each look up the entry in the facts now shown, so that
 * amounts are never taken from an older state. Making a rune sends a request with the materials
 * picked from the bag. The recycling page leaves the work to RecyclePage and supplies its
 * settings, the runes and the test for doubtful ones.
 */
#include "core/data/language.h"
#include "core/ui/format.h"
#include "qngame/growth/Achievement/Runes.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/Cost.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/RecyclePage.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Makes runes out of materials.
class RuneDhView : public FactsView<RuneExchange> {
  using Entry = RuneExchange::Entry;
  struct Row {
    W icon, name, up;
  };
  struct {
    W fightBG, title, preview, gold, material, btnHeCheng, btnHelp;
    AttributeRows attributes;
    RowList<Row, i64> gemList;
  } ui = bound();

 public:
  RuneDhView() {
    ui.gemList.onDraw([this](Row& row, i64 itemtype) {
      const Entry& entry = entryOf(itemtype);
      addGloabItemToNode(row.icon, {.item_type = itemtype}, {.noEnable = true});
      row.name->setText(getItemNameTxt(itemtype));
      row.icon->redDot = entry.hasBadge();
      // The arrow needs both: a better rune that can't be made yet gets none, nor does one that
      // can be made but is no better.
      row.up->setVisible(entry.canMake() && entry.isBetter);
    });
    ui.gemList.onSelect([this](i64 itemtype) { showEntry(entryOf(itemtype)); });
    onClick<&RuneDhView::make>(ui.btnHeCheng);
    ui.btnHelp->clicked = [] { the<TipController>().showTextTips(lang(521)); };
  }

 private:
  // The type must be among the shown entries, as the result of the search is used unchecked. This
  // holds for the list because show fills it from those same entries.
  const Entry& entryOf(i64 itemtype) const { return *std::ranges::find(shown().entries, itemtype, &Entry::itemtype); }
  // Needs a selection, which show makes the first time it fills the list.
  const Entry& chosen() const { return entryOf(*ui.gemList.selected()); }
  void show(const RuneExchange& now) override {
    // Must be read before the selection is made below. It tells the first showing, where an entry
    // has to be picked, from later ones, where the player's choice is kept.
    const bool isFirst = !ui.gemList.selected();
    List types;
    for (auto& entry : now.entries) types.push_back(entry.itemtype);
    ui.gemList.show(std::move(types));
    // The choice stays the same, but its amounts may have changed, so the details are drawn again
    // directly.
    if (!isFirst) return showEntry(chosen());
    // Prefers an entry with a badge. This path doesn't call showEntry itself: the details are
    // drawn by the onSelect handler.
    ui.gemList.selectFirst([this](i64 itemtype) { return entryOf(itemtype).hasBadge(); });
    ui.gemList.scrollTo(ui.gemList.indexOf(*ui.gemList.selected()));
  }
  void showEntry(const Entry& entry) {
    const i64 attributes = attributeIdOfRune(entry.itemtype);
    const int job = int(the<MainPlayData>().job);
    addGloabItemToNode(ui.preview, {.item_type = entry.itemtype});
    ui.title->setText(getItemNameTxt(entry.itemtype));
    ui.fightBG->own<widgetFightValue>().updateFight({.showFightValue = getFightFromItemType(entry.itemtype), .hideBg = true});
    ui.attributes.show(attributes, job);
    const auto& formula = *entry.formula;
    // A formula that costs no money clears the text, so nothing remains from the entry shown
    // before.
    ui.gold->setText(!formula.spend_money
                         ? ""
                         : text("<font color=#cca349>消耗元宝：</font><img src ='common_gold.png'  valign = center></img>%s",
                                setTextColorExp(getFormatNum(formula.spend_money), entry.hasGold())));
    // Shows the first material only, as held/needed: 3 held of 5 needed reads "3/5", coloured by
    // whether that is enough.
    ui.material->setText(formula.req_id.empty()
                             ? ""
                             : text("%s：%s", getItemName(formula.req_id[0]),
                                    setTextColorExp(text("%s/%s", entry.material, valueAt(formula.req_num, 0)), entry.hasMaterial())));
    ui.btnHeCheng->flash(entry.hasBadge());
  }
  // Gold is checked before material, so a player who lacks both is first told about the gold. Each
  // failed check names the missing item and sends nothing.
  void make() {
    const Entry& entry = chosen();
    if (!entry.hasGold()) return the<TipController>().showTipsGetItem(YuanBao);
    // Reads the first material, so it relies on hasMaterial being true for a formula that asks for
    // none.
    if (!entry.hasMaterial()) return the<TipController>().showTipsGetItem(entry.formula->req_id[0]);
    // The request names actual items from the bag, not just a type and a number, so they are
    // picked at the moment of the press.
    const List materials = the<BagController>().getItemsByIdCountReq(entry.formula->req_id, entry.formula->req_num);
    constexpr i64 times = 1;
    request<c2s::item_formula>(ui.btnHeCheng, entry.itemtype, materials, times, OfPlayer);
  }
};
const View<RuneDhView> exchange;

/// Recycles stored runes into essence.
class RuneRecyleView : public RecyclePage {
 public:
  // The doubt text is the question for runes that isDoubtful picks out, so the two have to be
  // changed together.
  RuneRecyleView()
      : RecyclePage({.quality = {.setting = RUNE_RECYLE},
                     .help = 162,
                     .doubt = "<font align=center>该符文比已穿戴的符文品质更高，确定要勾选回收吗?</font>",
                     .showsPlaces = true,
                     .bgPath = "common_item_bg_1.png"}) {}

 private:
  // Hands over every rune in the storage package, whatever its quality. Worn runes are not
  // included, as each kind is worn in a package of its own.
  std::vector<Item> getItems() const override {
    std::vector<Item> runes;
    for (auto& [cell, rune] : myself().package(PACKAGE_TYPE_RUNE_STORAGE)) runes.push_back(rune);
    return runes;
  }
  // The check answers whether a rune may go without a question, so its result is turned round
  // here.
  bool isDoubtful(const Item& rune) const override { return !checkRuneCanRecyle(myself(), rune.item_type); }
};
const View<RuneRecyleView> recycling;
}  // namespace
