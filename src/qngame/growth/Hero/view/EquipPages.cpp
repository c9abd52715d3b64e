#include "core/ui/view.h"
#include "qngame/growth/Achievement/messages.h"
#include "qngame/growth/ForgingSystem/ForgingSuit.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// A place for a worn piece, at one side of the figure.
struct Slot {
  PackageType package{};
  i64 position = 0;
  std::string_view name{};
  bool operator==(const Slot&) const = default;
};
struct EquipPage {
  std::string_view view;
  bool hero;
  HeroController::EquipPage kind;
  PackageType package;       // the package of the ten main pieces
  std::vector<Slot> others;  // places for all other pieces
};
const std::vector<EquipPage>& pages() {
  static const std::vector<EquipPage> all{
      {"RoleNormalEquipPage",
       OfPlayer,
       HeroController::NormalPage,
       PACKAGE_TYPE_EQUIP_NORMAL,
       {{PACKAGE_TYPE_LWZB, 1, "龙纹"},
        {PACKAGE_TYPE_RING, 1, "特戒"},
        {PACKAGE_TYPE_RING, 2, "特戒"},
        {PACKAGE_TYPE_RING, 3, "特戒"},
        {PACKAGE_TYPE_RING, 4, "特戒"},
        {PACKAGE_TYPE_RING, 5, "特戒"},
        {PACKAGE_TYPE_MEDAL, 1, "勋章"}}},
      {"RoleLegendEquipPage",
       OfPlayer,
       HeroController::LegendPage,
       PACKAGE_TYPE_RXSZ,
       {{PACKAGE_TYPE_RXSZ, 11, "斗笠"},
        {PACKAGE_TYPE_RXSZ, 12, "龙盾"},
        {PACKAGE_TYPE_RXSZ, 15, "披风"},
        {PACKAGE_TYPE_RXSZ, 14, "龙翼"},
        {PACKAGE_TYPE_RXSZ, 16, "战旗"},
        {PACKAGE_TYPE_RXSZ, 17, "面具"}}},
      {"HeroNormalEquipPage",
       OfHero,
       HeroController::NormalPage,
       PACKAGE_TYPE_HERO_ZSZB,
       {{PACKAGE_TYPE_HERO_LWZB, 1, "龙纹"},
        {PACKAGE_TYPE_HERO_RING, 1, "特戒"},
        {PACKAGE_TYPE_HERO_RING, 2, "特戒"},
        {PACKAGE_TYPE_HERO_RING, 3, "特戒"},
        {PACKAGE_TYPE_HERO_RING, 4, "特戒"},
        {PACKAGE_TYPE_HERO_RING, 5, "特戒"}}},
      {"HeroLegendEquipPage", OfHero, HeroController::LegendPage, PACKAGE_TYPE_HERO_SZ, {}},  // only the player has supreme pieces
  };
  return all;
}

/// The figure of the player or the hero between the worn pieces.
class RoleEquipPage : public BaseView {
  struct Cell {
    W icon, item_bg, lv;
  };
  using Cells = RowList<Cell, Slot>;
  struct {
    W playName, level, supreme_btn, btn_ShengXiao, roleImg;
    Cells left, right, others;
  } ui = bound();
  const EquipPage& page = *std::ranges::find(pages(), getName(), &EquipPage::view);
  const CharacterData& who = characterOf(page.hero);
  Debounce showPiecesSoon{this, 0.5, [this] { showPieces(); }};  // draws only once if several changes come together

 public:
  RoleEquipPage() {
    using Me = RoleEquipPage;
    listen<&Me::onItems, &Me::onPlayer, &Me::onHero>();
    onClick<&Me::showOtherPage>(ui.supreme_btn);
    onClick<&Me::showZodiac>(ui.btn_ShengXiao);
    if (page.hero) ui.roleImg->clicked = [] { the<ViewManager>().open("HeroActTips"); };
    for (Cells* cells : {&ui.left, &ui.right, &ui.others}) {
      cells->onDraw([this](Cell& cell, const Slot& slot) { draw(cell, slot); });
      cells->onClick([this, cells](const Slot& slot) { touch({cells->rowOf(slot)}, slot); });
    }
  }
  void updateView() {
    ui.supreme_btn->setText(page.kind == HeroController::NormalPage ? "神  装" : "装  备");
    ui.supreme_btn->lettering = page.kind == HeroController::NormalPage ? "role_btn_dragon.png" : "role_btn_fight.png";
    ui.btn_ShengXiao->setVisible(page.kind == HeroController::NormalPage);
    showPieces();
  }
  void onShow() override {
    ui.supreme_btn->setVisible(bool(TransportUtil::is_open_sys({SYS_LEGEND_EQUIP, 2, 2, 1})));
    showWho();  // another tab may have given the figure a skin
  }

 private:
  void showWho() {
    ui.playName->setText(nameOfCharacter(page.hero));
    ui.level->setText(getReqLevelStr(who.getAllLevel()));
    showRole(ui.roleImg, who.playerId);
  }
  void showPieces() {
    std::vector<Slot> sides[2];
    for (size_t i = 0; i < NORMAL_INDEX_TO_POSITION.size(); ++i) {
      const i64 position = NORMAL_INDEX_TO_POSITION[i];
      sides[i % 2].push_back({page.package, position, EQUIP_PART_NAME(position)});
    }
    ui.left.show(sides[0]);
    ui.right.show(sides[1]);
    ui.others.show(page.others);
  }
  static Found<Item> wornAt(const Slot& slot) { return the<BagController>().getHasWearEquipByPos(slot.position, slot.package); }
  void draw(Cell& cell, const Slot& slot) const {
    const auto worn = wornAt(slot);
    cell.item_bg->setVisible(!worn);
    cell.item_bg->setText(std::string(slot.name));
    const bool isMain = slot.package == page.package && slot.position <= std::ssize(NORMAL_INDEX_TO_POSITION);
    const i64 pictured = isTwoParts(slot.position - 1) ? slot.position - 1 : slot.position;  // both places of a pair have one picture
    cell.item_bg->lettering = isMain ? text("normal_equip_%s.png", pictured) : waysTo(slot) ? "role_add.png" : "";
    addGloabItemToNode(cell.icon, worn ? *worn : Item{},
                       {.noEnable = true, .not_showJob = true, .bgPath = isMain ? "role_wpz_1.png" : "role_wpz_2.png"});
    const bool canBeEnhanced = slot.package == PACKAGE_TYPE_EQUIP_NORMAL || slot.package == PACKAGE_TYPE_HERO_ZSZB;
    const i64 level = canBeEnhanced && worn ? enhancementOf({myself(), page.hero}).at(slot.position) : 0;
    cell.lv->setText(level ? text("+%s", level) : "");
  }
  /// Shows the worn piece, or for an empty place the ways to get its first piece.
  void touch(W cell, const Slot& slot) {
    if (const auto worn = wornAt(slot)) return the<TipController>().showItemCommTips(*worn);
    if (const i64 ways = waysTo(slot)) the<TipController>().showTipJumpView({.parent = cell, .id = ways, .offx = 342, .offy = 35});
  }
  /// The ways to the first piece for a place; 0: there are none.
  i64 waysTo(const Slot& slot) const {
    for (int sort = ITEM_SORT_NORMAL_EQUIPMENT; sort < ITEM_SORT_GEM; ++sort) {  // finds the sort of pieces that is worn here
      if (packageOf(ItemSort(sort), page.hero) != slot.package) continue;
      const i64 firstLevel = slot.position > 10 ? 5 : 1;  // places above 10 hold supreme pieces, which begin at level 5
      const auto row = getItemData(getTheLegendEquipIdByRules(ItemSort(sort), slot.position, firstLevel));
      return row ? row->bottom_id : 0;
    }
    return 0;
  }
  void showOtherPage() {
    the<HeroController>().setEquipPageSelect(page.kind == HeroController::NormalPage ? HeroController::LegendPage
                                                                                     : HeroController::NormalPage);
  }
  void showZodiac() { open(Open::ShengXiao{.hero = page.hero}); }
  /// Pieces that were just put on fly to their places.
  void flyToPlaces(const Event::UpdateItemEnd& e) {
    for (Cells* cells : {&ui.left, &ui.right, &ui.others})
      for (auto& slot : cells->data())
        for (auto& item : e.items) {
          const bool isPutOnHere = item.type == ITEM_INFO_ADD && slot.package == e.package_type && slot.position == item.grid;
          if (!isPutOnHere) continue;
          constexpr i64 landing = 79240;
          if (Widget* cell = cells->rowOf(slot))
            open(Open::EffectLayer{.show = TipPicture{.picture = getItemIcon(item.item_type), .to = {cell}, .effect = landing}});
        }
  }
  /// Shows what the player or the hero has put on or taken off.
  void onItems(const Event::UpdateItemEnd& e) {
    const bool isBag = e.package_type == PACKAGE_TYPE_NORMAL;
    const bool isOfHero = isHeroPackage(e.package_type);
    if (isBag || isOfHero != page.hero) return;
    if (isShow()) flyToPlaces(e);
    const bool areMainPieces = e.package_type == page.package;
    if (areMainPieces) {
      showPieces();  // at once
      showWho();     // the figure wears them
    }
    showPiecesSoon();  // ui.others holds pieces of other packages: if several of these change together, they are drawn only once
  }
  void onPlayer(const Event::PlayerDataUpdate& e) { onAttribute(OfPlayer, e.key); }
  void onHero(const Event::HeroDataUpdate& e) { onAttribute(OfHero, e.key); }
  void onAttribute(bool hero, RoleAttribute key) {
    if (hero == page.hero && (isLevel(key) || key == ROLEATTRIB_LOOK)) showWho();
  }
};
struct Views {
  std::deque<View<RoleEquipPage>> all;
  Views() {
    for (auto& page : pages()) all.emplace_back(ViewRow{.name = page.view, .layout = "RoleEquipPage"});
  }
};
const Views views;
}  // namespace
