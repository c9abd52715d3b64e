/*
 * Presents inscription suits in a filtered preview and in a celebration, announces a lucky merge,
 * and offers the choice of one item from a gift. The preview and the celebration share two
 * helpers, which turn a suit into items by place and into lines of bonuses. The preview rebuilds
 * its list from the ticked qualities on each click. The gift page keeps one chosen entry across
 * all its sections, redraws them when it changes, and sends it to the server when the player
 * confirms.
 */
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/growth/MingWen/MingWenController.h"
#include "qngame/growth/MingWen/suitText.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using namespace MingWenConst;
/// The members by their places in the suit. A place without a member is an item without an item_type.
std::vector<Item> membersOf(const InscriptionSuit& suit) {
  // The members are sorted by place, counted from 1, so the last key is the size needed. Members
  // at 1 and 3 give three items, the second without an item_type. A suit must have at least one
  // member.
  std::vector<Item> items(size_t(suit.members.rbegin()->first), Item{.item_type = 0});
  for (auto& [order, type] : suit.members) nth(items, order).item_type = type;
  return items;
}
/// A line for each level of the suit, behind a bullet if one is given.
std::string bonusText(i64 suit, bool hero, std::string_view colour, std::string_view bullet = "") {
  const int job = int(characterOf(hero).job);
  constexpr size_t perLine = 2;
  const size_t indent = bullet.empty() ? 17 : 22;
  std::string words;
  // Each level ends with a break, even the last one. The row height in the preview is calculated
  // from these breaks.
  for (auto& row : getMingWenSuitConf(suit))
    words += text("%s<font color=%s>%s字铭文：</font>%s<br/>", bullet, colour, row.req_num,
                  getSuitAttr(row.attr_id, job, colour, perLine, indent));
  return words;
}

/// All suits of inscriptions, ordered by quality.
class MingWenPreView : public BaseView {
  struct Row {
    W self, IBg, title, attrDes;
    AwardList members;
  };
  struct {
    std::array<W, 4> selectBtn_;
    RowList<Row, i64> MWlist;
  } ui = bound();

 public:
  explicit MingWenPreView(bool hero) {
    for (size_t i = 0; i < ui.selectBtn_.size(); ++i) {
      const i64 quality = i64(i) + 1;
      const auto name = ColorName(quality);
      ui.selectBtn_[i]->setText(name.empty() ? "其他" : std::string(name));
      // A quality without suits has no visible button. It stays checked, which has no effect, as
      // there is nothing to list for it.
      ui.selectBtn_[i]->setVisible(std::ranges::any_of(getMWSuitData(), [&](auto& suit) { return suit.second.quality == quality; }));
      ui.selectBtn_[i]->checked = true;
      ui.selectBtn_[i]->clicked = [this] { refresh(); };
    }
    ui.MWlist.onHeight([hero](i64 type) {
      constexpr float leastHeight = 176, margins = 28, line = 22;
      const std::string words = wordsOf(type, hero);
      // Eight lines need 28 + 22 * 8 = 204, which becomes the height. Six need only 160, so the
      // row keeps the least height of 176. The text must be the same as the one that onDraw sets.
      return std::max(leastHeight, margins + line * float(split2(words, "<br/>").size() - 1));  // the last line has a break, too
    });
    ui.MWlist.onDraw([hero](Row& row, i64 type) {
      const auto& suit = getMWSuitData().at(type);
      const auto colour = getItemTextColor(suit.members.begin()->second);
      constexpr bool withQuality = false;
      row.title->setText(getMWSuitName(suit, membersOf(suit), {.there = colour}, withQuality));
      row.members.show(membersOf(suit), {.not_showJob = true});
      row.attrDes->setText(wordsOf(type, hero));
      row.IBg->height = row.self->height;
    });
  }
  void updateView() { refresh(); }

 private:
  static std::string wordsOf(i64 suit, bool hero) {
    return bonusText(suit, hero, "#e2af00", "<img src=mingwen_xfk.png valign=center></img>");
  }
  void refresh() {
    std::vector<std::pair<i64, i64>> suits;
    // The qualities 1 to 4 have a button each. hasPlace comes first, because nth needs an existing
    // button; a suit of any other quality is left out.
    for (auto& [type, suit] : getMWSuitData())
      if (hasPlace(ui.selectBtn_, suit.quality) && nth(ui.selectBtn_, suit.quality)->checked) suits.emplace_back(suit.quality, type);
    // Pairs compare by quality, then by type: (3, 1), (1, 7) and (1, 2) give the types 2, 7, 1.
    std::ranges::sort(suits);
    std::vector<i64> types;
    for (auto& [quality, type] : suits) types.push_back(type);
    ui.MWlist.show(types);
  }
};
const View<MingWenPreView, OfPlayer> role;
const View<MingWenPreView, OfHero> hero{{.name = "HeroMingWenPreView", .layout = "MingWenPreView"}};

/// Celebrates a complete suit.
class MingWenSuitActView : public BaseView {
  struct Cell {
    W icon, proBG;
  };
  struct {
    W img_tag, suitName1, suitAttr;
    RowList<Cell, Item> members;
  } ui = bound();

 public:
  MingWenSuitActView() {
    ui.members.onDraw([](Cell& cell, const Item& item, size_t index) {
      addGloabItemToNode(cell.icon, item, {.isCircleBg = true});
      cell.proBG->setVisible(index > 0);  // joins the member to the one before it
    });
  }
  void updateView(const Open::MingWenSuitActView& how) {
    const auto known = getMWSuitData().find(how.suitType);
    // It must live as long as the reference below, which may refer to it. Its one member is
    // needed, since the colour comes from the first member.
    const InscriptionSuit fallback{.quality = 5, .members = {{1, 3195002}}};  // for a suit that the tables don't contain
    const InscriptionSuit& suit = known == getMWSuitData().end() ? fallback : known->second;
    const auto colour = getItemTextColor(suit.members.begin()->second);
    ui.img_tag->setPictureName(text("mingwen_tag%s.png", suit.quality));
    ui.img_tag->setText("套装激活");
    ui.suitName1->setText(getMWSuitName(suit, membersOf(suit), {.missing = colour, .there = colour}));
    ui.suitAttr->setText(bonusText(how.suitType, how.hero, "#eab871"));
    ui.members.show(membersOf(suit));
  }
};
const View<MingWenSuitActView> complete{{.order = UI_ORDER_TIP, .style = Style::Prop}};

/// Announces that a merge has brought an inscription of the next quality.
class MingWenGetTips : public BaseView {
  struct {
    W itembg, des, btn;
  } ui = bound();

 public:
  MingWenGetTips() { onClick<&MingWenGetTips::close>(ui.btn); }
  void updateView(const Open::MingWenGetTips& how) {
    addGloabItemToNode(ui.itembg, {.item_type = how.itemType});
    const auto quality = ColorName(getMWPZByItemType(how.itemType));
    ui.des->setText(text("<font align=center>人品爆发，合成时意外获得<font color=%s>%s</font>铭文！</font>", getItemTextColor(how.itemType),
                         quality.empty() ? "经典" : quality));
  }
};
const View<MingWenGetTips> lucky{{.order = UI_ORDER_TIP, .style = Style::Modal}};
const Sample better{Open::MingWenGetTips{.itemType = 3195002}};

/// Lets the player choose one item from a gift.
class MingWenSelfSelectionView : public BaseView {
  struct Cell {
    W icon, name, up, select;
  };
  struct Section {
    W title;
    // A section fills only the list that fits the gift's view_type, so the row height counts the
    // cells of one list.
    RowList<Cell, i64> viewType_1, viewType_2;  // the cells for each GiftLook::view_type
  };
  struct {
    W btnOpen;
    RowList<Section, GiftSection> showList;
  } ui = bound();
  Open::MingWenSelfSelectionView gift;
  const GiftEntry& entry(i64 id) const { return nth(x_gift_cfg(gift.item_type), id); }

 public:
  MingWenSelfSelectionView() {
    onClick<&MingWenSelfSelectionView::take>(ui.btnOpen);
    ui.showList.onHeight([this](const GiftSection& section) {
      constexpr float title = 34, highLine = 160, lowLine = 134;
      const size_t perLine = hasLargeCells() ? 3 : 7;
      // Both ends of the section belong to it. Entries 1 to 7 take 6 / 3 + 1 = 3 lines of large
      // cells, so the height is 34 + 160 * 3 = 514. As small cells they take 6 / 7 + 1 = 1 line,
      // and the height is 168.
      const size_t lines = (section.last - section.first) / perLine + 1;
      return title + (hasLargeCells() ? highLine : lowLine) * float(lines);
    });
    ui.showList.onDraw([this](Section& row, const GiftSection& section) {
      row.title->setText(std::string(section.title));
      std::vector<i64> ids;
      for (size_t id = section.first; id <= section.last; ++id) ids.push_back(i64(id));
      auto& entries = hasLargeCells() ? row.viewType_1 : row.viewType_2;
      entries.onDraw([this](Cell& cell, i64 id) { draw(cell, id); });
      entries.onClick([this](i64 id) { choose(id); });
      entries.show(ids);
    });
  }
  void updateView(const Open::MingWenSelfSelectionView& how) {
    gift = how;
    // Must be set before the list is shown, because the callbacks for height and drawing read the
    // look to choose the cell size.
    look = client_show_conf(gift.item_type);
    ui.showList.show({look.award_show_conf.begin(), look.award_show_conf.end()});
  }

 private:
  bool hasLargeCells() const { return look.view_type == 1; }
  void draw(Cell& cell, i64 id) const {
    const i64 type = adaptationEquipJob(entry(id).itemtype);
    addGloabItemToNode(cell.icon, {.item_type = type, .item_num = entry(id).num}, {.noEnable = true});
    cell.name->setText(look.isshowItemName ? getItemNameTxt(type) : "");
    const bool isInscription = getNewItemType(type) == ITEM_SORT_MWZB;
    // Inscriptions are compared with those of the player, not of the hero, from facts read anew
    // for each cell. Other items are left to the bag's comparison.
    const bool isBetterThanWorn =
        isInscription ? Inscriptions({myself()}, ofRole).isCanThMw2(type) : the<BagController>().isBetter({.item_type = type});
    cell.up->setVisible(isBetterThanWorn);
    cell.select->setVisible(id == chosen);
  }
  /// The first click on an entry selects it, the second shows its tip.
  void choose(i64 id) {
    if (id == chosen) return the<TipController>().showItemCommTips(adaptationEquipJob(entry(id).itemtype));
    chosen = id;
    // Redraws all sections, since the entry that loses its mark may be in a different one from the
    // new choice.
    ui.showList.redraw();
  }
  void take() {
    if (!chosen) return the<TipController>().showTip("请选中所要兑换的道具");
    // Sends the number of the entry, not its item type, and closes without waiting for an answer.
    request<c2s::use_optional_gift>(ui.btnOpen, gift.item_id, chosen);
    close();
  }
  // Zero means that nothing is chosen, which is unambiguous because entries are numbered from 1.
  i64 chosen = 0;
  GiftLook look;
};
const View<MingWenSelfSelectionView> choice{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
