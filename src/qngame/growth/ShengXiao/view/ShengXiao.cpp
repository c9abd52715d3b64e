/*
 * Draws the twelve zodiac signs in two views that share signsOf() and drawSign(). One shows the
 * pieces of the player, the hero or another player, and can let a new piece fly to its place
 * first. The other presents a complete suit with its attributes and combat power. Own pieces are
 * read from the bag at each drawing, whereas another player's come with the opening message.
 */
#include "core/ui/motion.h"
#include "core/ui/view.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/WornSuit.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
// A sign without a piece keeps an empty Item, whose item_type of 0 marks the place as empty.
struct Sign {
  i64 number = 0;
  Item worn{};
  bool operator==(const Sign&) const = default;
  // Compares the number alone, whereas == also notices a changed piece.
  bool isSame(const Sign& o) const { return number == o.number; }
};
struct SignCell {  // sxzbtag: the sign's picture while its place is empty
  W item, word, sxzbtag;
};
// Returns an entry for each sign in order, worn or not, so that sign 3 is at index 2 whatever the
// bag holds.
std::vector<Sign> signsOf(const Package& worn) {
  std::vector<Sign> signs;
  for (i64 number = 1; number <= zodiacSigns; ++number) {
    const auto piece = worn.find(number);
    signs.push_back({number, piece == worn.end() ? Item{} : piece->second});
  }
  return signs;
}
void drawSign(SignCell& cell, const Sign& sign) {
  constexpr std::string_view names[] = {"鼠", "牛", "虎", "兔", "龙", "蛇", "马", "羊", "猴", "鸡", "狗", "猪"};
  const bool filled = sign.worn.item_type;
  const std::string name(nth(names, sign.number));
  addGloabItemToNode(cell.item, sign.worn, {.noEnable = true, .not_showJob = true});
  // Sign 3 takes shengxiao_font_s3.png with a piece and shengxiao_font_n3.png without one.
  cell.word->setPictureName(text("shengxiao_font_%s%s.png", filled ? "s" : "n", sign.number));
  cell.word->setText(name);
  cell.word->grey = !filled;
  cell.sxzbtag->setPictureName(text("shengxiao_icon_n%s.png", sign.number));
  cell.sxzbtag->grey = true;
  cell.sxzbtag->setVisible(!filled);
}
const Package& wornBy(bool hero) { return the<BagController>().getItemDatasByPackageType(zodiacPackage(hero)); }
/// The combat power of the pieces, and of the suit that they make.
i64 powerOf(const Package& pieces, int job) {
  i64 power = 0;
  for (auto& [sign, piece] : pieces)
    for (i64 id : getItemAttributes(piece.item_type)) power += fightCapacity(id, job);
  // The suit's attributes count once, on top of those of the single pieces; without a suit the
  // pieces count alone.
  if (const auto suit = WornSuit(pieces, zodiacSigns).suit(job)) power += fightCapacity(suit->attribute_id, job);
  return power;
}

/// Shows the twelve signs with somebody's zodiac pieces.
class ShengXiao : public BaseView {
  struct {
    W btnGo, flyNode;
    RowList<SignCell, Sign> signs;
  } ui = bound();
  // Kept because clicks and item updates arrive after updateView() and need to know whose pieces
  // are shown.
  Open::ShengXiao how;
  // Read from the layout before any flight moves the node. Members are initialised in the order of
  // declaration, so ui has to stay above this line.
  const float flightX = ui.flyNode->x, flightY = ui.flyNode->y;  // where a new piece begins to fly to its place, which is empty until then

 public:
  ShengXiao() {
    listen<&ShengXiao::onItems>();
    onClick<&ShengXiao::leadToCraft>(ui.btnGo);
    ui.signs.onDraw([](SignCell& cell, const Sign& sign) { drawSign(cell, sign); });
    ui.signs.onClick([this](const Sign& sign) {
      // A job of 0 means that none was given, so the own character's job decides which level 1
      // piece stands in for an empty sign.
      const i64 job = how.job ? how.job : characterOf(how.hero).job;
      const Item first{.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, sign.number, 1, {job})};
      const bool isOfOtherPlayer = how.packageData.has_value();
      the<TipController>().showItemCommTips(sign.worn.item_type ? sign.worn : first,
                                            {.hideboth = isOfOtherPlayer, .packageData = how.packageData});
    });
  }
  void updateView(const Open::ShengXiao& wanted) {
    how = wanted;
    const bool isOfOtherPlayer = how.packageData.has_value();
    ui.btnGo->setVisible(!isOfOtherPlayer);
    showWay(ui.btnGo, wayToCraft());
    const auto flying = wornBy(how.hero).find(how.newSign);
    // The view can be updated again during a flight, which must end before the node is reused.
    ui.flyNode->stopAllActions();
    // Nothing flies for another player's pieces, for newSign 0, or if the piece has left the bag
    // since. Past this line, flying points to a piece.
    if (isOfOtherPlayer || flying == wornBy(how.hero).end()) return showAll();
    auto signs = signsOf(wornBy(how.hero));
    Sign& empty = nth(signs, how.newSign);
    empty = {how.newSign};  // until the piece has arrived
    ui.signs.show(signs);
    ui.flyNode->setPictureName(std::string(getItemIcon(flying->second.item_type)));
    // An earlier flight has left the node elsewhere, so each one starts from the remembered place.
    ui.flyNode->setPosition(flightX, flightY);
    ui.flyNode->setVisible(true);
    // The target is measured on the row itself, so the list has to be shown before this.
    const Rect place = ui.signs.rowOf(empty)->child("item").getWorldRect();
    // The piece arrives after 0.3 + 0.5 = 0.8 seconds; showAll() then hides the flying picture and
    // draws the piece on its sign.
    flyInto(*ui.flyNode, place, [this] { showAll(); }, {.wait = 0.3, .takes = 0.5, .arrivesAt = 1});
  }

 private:
  void showAll() {
    ui.flyNode->setVisible(false);
    ui.signs.show(signsOf(how.packageData ? *how.packageData : wornBy(how.hero)));
  }
  void onItems(const Event::UpdateItemEnd& e) {
    // The picture's visibility doubles as the flag for a running flight. Redrawing now would hide
    // it midway and fill the sign too early.
    const bool isPieceFlying = ui.flyNode->visible;  // showAll() follows when the piece arrives
    if (e.package_type == zodiacPackage(how.hero) && !isPieceFlying) showAll();
  }
  std::string wayToCraft() const { return TransportUtil::wayTo(SYS_LEGEND_EQUIP, how.hero ? 2 : 1, 5, 3); }
  void leadToCraft() { TransportUtil::leave(*this, wayToCraft()); }
};
const View<ShengXiao> worn{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};

/// Celebrates that all twelve signs are worn, and lists what the suit gives.
class ShengXiaoActive : public BaseView {
  struct {
    W lab_title, desc, fight;
    RowList<SignCell, Sign> signs;
  } ui = bound();

 public:
  void updateView(const Open::ShengXiaoActive& how) {
    const int job = int(characterOf(how.hero).job);
    const Package& pieces = wornBy(how.hero);
    ui.signs.onDraw([](SignCell& cell, const Sign& sign) { drawSign(cell, sign); });
    ui.signs.onClick([](const Sign& sign) {
      if (sign.worn.item_type) the<TipController>().showItemCommTips(sign.worn);
    });
    ui.signs.show(signsOf(pieces));
    // Reverses the split made by ShengXiaoController: type 7 and level 2, for example, give 70002.
    const i64 suitId = how.suittype * idsOfSuitType + how.suitlv;
    // If the id and job have no suit, the title is only the character's name and the description
    // stays empty.
    const auto suit = getSuitEquipAttr(suitId, job);
    ui.lab_title->setText(text("%s%s", nameOfCharacter(how.hero), suit ? suit->name : ""));
    ui.desc->setText(suit ? getTheAttrFormatStr(suit->attribute_id, {.job = job, .colorName = "#a7815e", .colorValue = "#e1e1e1"}).text
                          : "");
    // The power is worked out from the pieces worn now, not from the suit id in the message.
    ui.fight->own<widgetFightValue>().updateFight({.showFightValue = powerOf(pieces, job)});
  }
};
const View<ShengXiaoActive> active{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
