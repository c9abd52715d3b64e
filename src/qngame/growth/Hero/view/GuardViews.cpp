/*
 * Shows the guards of the hero's mount or wings, and announces their suit when it reaches a higher
 * stage. One flag, wing, selects the ride, and from it follow the sort of the guards and the
 * package that holds them. The main page compares the worn guards with those it showed last, lets
 * a new one fly to its place and draws itself again after the landing. Independently of that page,
 * a service watches the same packages, remembers the stage of each suit and opens the popup with
 * the pieces when the stage rises.
 */
#include "core/data/levels.h"
#include "core/ui/motion.h"
#include "core/ui/view.h"
#include "qngame/growth/Hero/Ride.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
// The highest stage follows the length of the table of shares, so a further entry there also moves
// the point where the page says that the top is reached.
constexpr i64 guardPlaces = 4, SHOUHU_MAX = guardShares.size();  // SHOUHU_MAX: the highest stage
ItemSort sortOf(bool wing) { return rides[wing ? HeroWings : HeroMount].guards(); }
PackageType guardPackage(bool wing) { return *packageOf(sortOf(wing), OfHero); }

/// The guards of the hero's mount or wings. Their places can't be opened yet, but guards that the hero already wears count.
class HeroJinjiSHView : public BaseView {
  struct Place {
    W icon, img_name, lab2, lock;
  };
  struct {
    W fight_bg, lab_suit, lab_suit2, hfbg, btn_back, flyimg;
    AttributeRows curAtrrList;
    RowList<Place, i64> places;
  } ui = bound();

 public:
  HeroJinjiSHView() {
    listen<&HeroJinjiSHView::onFacts>();
    ui.curAtrrList.colours = {"#a7815e", "#e1e1e1"};
    onClick<&HeroJinjiSHView::close>(ui.btn_back);
    ui.places.onDraw([this](Place& row, i64 place) { draw(row, place); });
    ui.places.onClick([](i64) { the<TipController>().showTip("未开启"); });
  }
  // Landing at once takes the guards worn now as known, so opening the page doesn't let them fly
  // in.
  void updateView(const Open::HeroJinjiSHView& how) {
    wing = how.wing;
    land();
  }

 private:
  /// A guard that has just come flies into its place first. The page shows it once it is there.
  void onFacts(const Event::FactsChange&) {
    const List now = typesOfWorn();
    for (i64 place = 1; place <= guardPlaces; ++place)
      if (nth(now, place) && nth(now, place) != nth(known, place)) {
        // Stored before the flight starts, so that further events during it don't take the same
        // guard for a new one. If several guards change together, only the one at the lowest place
        // flies; the others appear with the landing.
        known = now;
        return flyTo(place);
      }
    // During a flight the redraw is left to the landing, since it would hide the flying picture
    // and show the guard too early. A guard that was taken off has type 0 and never flies, so it
    // ends up here as well.
    const bool isFlying = ui.flyimg->visible;
    if (!isFlying) land();
  }
  void land() {
    known = typesOfWorn();
    ui.flyimg->setVisible(false);
    refresh();
  }
  // Gives one item type for each of the four places, with 0 for an empty one. Pieces at positions
  // outside these places are skipped.
  List typesOfWorn() const {
    List types(size_t(guardPlaces), 0);
    for (auto& [place, item] : getWorn())
      if (hasPlace(types, place)) nth(types, place) = item.item_type;
    return types;
  }
  // Expects that known already holds the new guard, as its picture is taken from there. An earlier
  // flight may have left the picture moved, shrunk and faded, so position, scale and opacity are
  // all set back before it is shown.
  void flyTo(i64 place) {
    constexpr int success = 99992;
    ui.flyimg->stopAllActions();
    ui.flyimg->setPictureName(std::string(getItemIcon(nth(known, place))));
    ui.flyimg->setPosition(startX, startY);
    ui.flyimg->scale = ui.flyimg->opacity = 1.f;
    ui.flyimg->setVisible(true);
    const auto settle = [this, place] {
      ui.flyimg->runAction(Action::sequence(
          {Action::scaleTo(0.1, 0.1), Action::delay(0.2), Action::scaleTo(0.4, 0.8), Action::fadeOut(0.3), Action::call([this, place] {
             // Draws the rows with the new guard first, so the effect plays on the icon as it is
             // after the redraw.
             land();
             iconAt(place).effect(success);
           })}));
    };
    flyInto(*ui.flyimg, iconAt(place).getWorldRect(), settle, {.wait = 0.2, .takes = 0.5, .arrivesAt = 1});
  }
  Widget& iconAt(i64 place) { return ui.places.rowOf(place)->child("icon"); }
  const Package& getWorn() const { return the<BagController>().getItemDatasByPackageType(guardPackage(wing)); }
  // An empty place shows the guard of the first level in grey, as a preview. The name pictures are
  // numbered through both rides: place 3 uses number 3 for the mount and 7 for the wings. The
  // label for opening place 3 names stage 6.
  void draw(Place& row, i64 place) {
    constexpr i64 stagesPerPlace = 2;  // the page says that every second stage of the ride opens a place
    const auto worn = getWorn().find(place);
    const bool isWorn = worn != getWorn().end();
    const i64 type = isWorn ? worn->second.item_type : getTheLegendEquipIdByRules(sortOf(wing), place, 1);
    addGloabItemToNode(row.icon, {.item_type = type}, {.noEnable = true});
    row.icon->grey = !isWorn;
    row.img_name->setText(getItemName(type));
    row.img_name->lettering = text("shEquip_EName%s.png", wing ? place + guardPlaces : place);
    row.lab2->setText(isWorn ? text("<font color=#d6a100>守护·%s阶</font>", getEquipLevelByItemType(type))
                             : "<font color=#c80000>未开启</font>");
    row.lock->setText(text("%s阶10星开启", place * stagesPerPlace));
  }
  void refresh() {
    const i64 suit = the<BagController>().getSuitLvByType(sortOf(wing), OfHero);  // its stage; 0 if it isn't complete
    ui.places.show({1, 2, 3, 4});
    showAttributes();
    ui.fight_bg->own<widgetFightValue>().updateFight({.showFightValue = getPower(suit)});
    ui.hfbg->grey = !suit;
    // Without a complete suit the page describes stage 1 and, below it, stage 2. With a suit of
    // stage 3 it describes 3 and 4, and at the top stage the second text stays empty.
    const i64 stage = std::max<i64>(suit, 1);
    const bool isTop = stage >= SHOUHU_MAX;
    ui.lab_suit->setText(suitText(stage, isTop ? "<font color = '#00ff00'>（已满级）</font>" : ""));
    ui.lab_suit2->setText(isTop ? "" : suitText(stage + 1));
  }
  /// Lists what the worn guards give. If none is worn, lists what those of the first stage would give, each with the value 0.
  void showAttributes() {
    List ids;
    for (auto& [place, item] : getWorn())
      for (i64 id : getItemAttributes(item.item_type)) ids.push_back(id);
    // Judged by the attributes found, not by the number of guards. It decides both which ids are
    // listed and whether their values are multiplied by 1 or by 0.
    const bool isAnyWorn = !ids.empty();
    if (!isAnyWorn)
      for (i64 place = 1; place <= guardPlaces; ++place)
        for (i64 id : getItemAttributes(getTheLegendEquipIdByRules(sortOf(wing), place, 1))) ids.push_back(id);
    ui.curAtrrList.show(ids, int(the<MainHeroData>().job), isAnyWorn ? 1 : 0);
  }
  /// The combat power of the guards, and of the share by which their suit strengthens the mount or the wings.
  i64 getPower(i64 suit) const {
    const int job = int(the<MainHeroData>().job);
    const auto& ride = rides[wing ? HeroWings : HeroMount];
    const auto level = rowOfLevel(table<RideData>(ride.levels), ride.state(myself()).level);
    // The share is a percentage of the power that the ride's current level gives. Multiplying
    // comes first to keep the precision: 250 with a share of 10 gives 25, while dividing whole
    // numbers first would give 20. If the ride has no row for its level, only the guards count.
    i64 power = level ? fightCapacity(level->attribute_id, job) * guardShareOf(suit) / 100 : 0;
    for (auto& [place, item] : getWorn())
      for (i64 id : getItemAttributes(item.item_type)) power += fightCapacity(id, job);
    return power;
  }
  // Describes the suit of one level: its pieces, then its attributes if it has any, then the share
  // for the ride. The text after the title is passed on to the piece list, which places it.
  std::string suitText(i64 level, std::string afterTitle = {}) const {
    constexpr i64 anyPlace = 1;  // the guards of a level at all places belong to one suit
    constexpr int perLine = 2;
    const i64 piece = getTheLegendEquipIdByRules(sortOf(wing), anyPlace, level);
    const auto shown = getTheSuitShowInfo({.item_type = piece,
                                           .equipData = &getWorn(),
                                           .posNum = {1, 2, 3, 4},
                                           .col = perLine,
                                           .wornColour = "#4fb417",
                                           .afterTitle = std::move(afterTitle)});
    const auto unlessGrey = [&](std::string_view colour) { return shown.complete() ? colour : "#6C6C6C"; };  // an incomplete suit is grey
    const AttrShow how{.job = int(the<MainHeroData>().job), .colorName = unlessGrey("#a78157"), .colorValue = unlessGrey("#b7b78e")};
    std::string words = shown.text;
    if (const auto row = getSuitEquipAttr(getItemData(piece)->suit_idx); row && row->attribute_id)
      words += getTheAttrFormatStr(row->attribute_id, how).text + "<br/>";
    return words + text("<font color=%s>%s属性：<font color=%s>+%s％</font></font>", unlessGrey("#a7815e"), wing ? "翅膀" : "坐骑",
                        unlessGrey("#c244d5"), guardShareOf(level));
  }
  bool wing = false;
  List known;  // item types of the worn guards, by place
  // Where the layout puts the flying picture, read before any flight moves it. These must stay
  // declared after ui, because members are initialised in the order of their declaration.
  const float startX = ui.flyimg->x, startY = ui.flyimg->y;
};
const View<HeroJinjiSHView> guards{{.style = Style::Modal}};

class HeroSHActiveView : public BaseView {
  struct Piece {
    W icon, name, pro;
  };
  struct {
    W suitName, suitAttr;
    RowList<Piece, i64> nodeGridView;
  } ui = bound();

 public:
  void updateView(const Open::HeroSHActiveView& how) {
    const bool wing = how.suitType == ITEM_SORT_WARD_WINGS;
    // The id of a suit joins the sort and the level: sort 70 with level 3 would give 700003.
    const i64 suitId = how.suitType * 10000 + how.level;
    const auto suit = getSuitEquipAttr(suitId);
    ui.suitName->setText(suit ? std::string(suit->name) : "");
    ui.suitAttr->setText(text("<font align='center' color='#d162ff'>%s属性：<font color='#b7e482'>+%s％</font></font>",
                              wing ? "翅膀" : "坐骑", guardShareOf(how.level)));
    const auto& worn = the<BagController>().getItemDatasByPackageType(guardPackage(wing));
    std::vector<i64> pieces;
    for (i64 place = 1; place <= guardPlaces; ++place) {
      const auto piece = worn.find(place);
      // Shows the guard that is really worn at the place; only an empty place falls back to the
      // piece of the announced level.
      pieces.push_back(piece == worn.end() ? getTheLegendEquipIdByRules(sortOf(wing), place, how.level) : piece->second.item_type);
    }
    ui.nodeGridView.onDraw([](Piece& row, i64 type, size_t index) {
      constexpr int ofPiece = 79869, ofMark = 79870;
      // The first piece has none before it, so four pieces are joined by three marks.
      row.pro->setVisible(index > 0);  // joins the piece to the one before it
      row.pro->loop(ifPictured(ofMark));
      row.icon->loop(ifPictured(ofPiece));
      addGloabItemToNode(row.icon, {.item_type = type}, {.not_showJob = true, .isCircleBg = true, .bgPath = "a_common_roleBg.png"});
      row.name->setText(getItemNameTxt(type));
    });
    ui.nodeGridView.show(pieces);
  }
};
const View<HeroSHActiveView> complete{{.style = Style::Prop}};

/// Announces a suit of the hero's guards once it is complete, and each time it reaches a higher stage.
class GuardSuits : public Owner {
 public:
  GuardSuits() { listen<&GuardSuits::onBag, &GuardSuits::onItems>(); }

 private:
  static i64 levelOf(bool wing) { return the<BagController>().getSuitLvByType(sortOf(wing), OfHero); }
  void onBag(const Event::BagMoudel_SynchroEnd& e) {  // a suit that was complete at the login isn't announced
    for (bool wing : {false, true})
      if (e.package_type == guardPackage(wing)) known[wing] = levelOf(wing);
  }
  void onItems(const Event::UpdateItemEnd& e) {
    for (bool wing : {false, true}) {
      if (e.package_type != guardPackage(wing)) continue;
      const i64 level = levelOf(wing);
      // The new stage is stored even if it is lower. A suit that falls from 2 to 0 when a guard is
      // taken off is therefore announced again when it returns to 2, while a change that leaves
      // the stage as it is opens nothing.
      const i64 old = std::exchange(known[wing], level);
      if (level > old) open(Open::HeroSHActiveView{sortOf(wing), level});
    }
  }
  // The last known stage of each suit, indexed by the flag: 0 for the mount, 1 for the wings.
  std::array<i64, 2> known{};
};
const Service<GuardSuits> suits{Life::Game, 210};
}  // namespace
