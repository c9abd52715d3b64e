#include "core/data/language.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/menu.h"
#include "core/ui/view.h"
#include "qngame/growth/ForgingSystem/Props.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/growth/PieceStep.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr int madeEffect = 79812;

/// The workshop: a menu of products at the left, and the chosen product with its materials at the right.
class FurnacePropFusion : public BaseView {
  struct MenuRow {
    W desc;
  };
  struct ProductRow {
    W item, name, num;
  };
  struct Material {
    W icon, num;
  };
  struct {
    struct {
      W self, fusionItem, fusionNum, btnFusion, condition, tips;
      RowList<Material, Demand> materials;
    } right;
    widgetMenu<MenuRow, i64, ProductRow, i64> menuList;  // groups are keyed by menu id, their entries by item type
  } ui = bound();

 public:
  explicit FurnacePropFusion(Props::Kind kind) : kind(kind) {
    listen<&FurnacePropFusion::onChange, &FurnacePropFusion::onSuccess>();
    onClick<&FurnacePropFusion::make>(ui.right.btnFusion);
    onClick<&FurnacePropFusion::showHelp>(ui.right.tips);
    ui.menuList.onDrawFirst([this](MenuRow& row, i64 id) {
      const auto& menu = *menuOf(id);
      const bool isAnyReady = std::ranges::any_of(menu.products, &Step::isReady);
      row.desc->setText(text("%s%s", menu.data->name, isAnyReady ? Color::getColorTxt("#4fb417", "（可合成）") : ""));
    });
    ui.menuList.onDrawSecond([this](ProductRow& row, i64 type) {
      const auto [menu, made] = productOf(type);
      addGloabItemToNode(row.item, {.item_type = type}, {.noEnable = true});
      const auto nameOf = [](const Props::Product& product) { return getItemName(product.item_type); };
      const bool isTwin = std::ranges::count(menu->products, nameOf(*made), nameOf) > 1;  // one for the player, one for the hero
      row.name->setText(isTwin ? text("%s(%s)", nameOf(*made), JOB_NAME(getJobByItemType(type))) : nameOf(*made));
      row.num->setText(text("可合成:%s", setTextColorExp(text(" %s", made->count), made->count > 0, "#4fb417", "#ff0000")));
    });
    ui.menuList.onOpen([this](i64 id) {
      const auto& menu = *menuOf(id);
      const bool holdsChosen = productOf(chosen).first == &menu;
      if (!holdsChosen) ui.menuList.select(firstChoiceOf(menu));
    });
    ui.menuList.onSelect([this](i64 type) { choose(type); });
    ui.right.materials.onDraw([](Material& row, const Demand& demand) {
      addGloabItemToNode(row.icon, {.item_type = demand.itemtype});
      row.num->setText(isMoney(demand.itemtype) ? demand.text({.number = getFormatNum}) : demand.text({.number = std::to_string}));
    });
  }
  void updateView() {
    shown.clear();  // so that refresh() builds the menu again
    mostBefore = 0;
    refresh();
  }
  void jump(std::span<const i64> path) override {
    if (path.empty() || now.menus.empty()) return;
    const auto menu = menuOf(path.front());
    ui.menuList.select((menu ? *menu : now.menus.front()).products.front().item_type);
  }

 private:
  const Props::Menu* menuOf(i64 id) const {
    const auto at = std::ranges::find(now.menus, id, [](auto& menu) { return menu.data->id; });
    return at == now.menus.end() ? nullptr : &*at;
  }
  std::pair<const Props::Menu*, const Props::Product*> productOf(i64 type) const {
    for (auto& menu : now.menus)
      for (auto& made : menu.products)
        if (made.item_type == type) return {&menu, &made};
    return {};
  }
  /// The first product that can be made, else the one that was last chosen in this menu.
  i64 firstChoiceOf(const Props::Menu& menu) const {
    const auto ready = std::ranges::find_if(menu.products, [](auto& made) { return made.invites(); });
    if (ready != menu.products.end()) return ready->item_type;
    const auto last = lastChoices.find(menu.data->id);
    const bool isStillThere = last != lastChoices.end() && productOf(last->second).first == &menu;
    return isStillThere ? last->second : menu.products.front().item_type;
  }
  void onChange(const Event::FactsChange&) {
    if (isShow()) refresh();
  }
  /// Builds the menu again only if its products have changed.
  void refresh() {
    now = Props({myself()}, kind);
    List products;
    for (auto& menu : now.menus)
      for (auto& made : menu.products) products.push_back(made.item_type);
    ui.right.self->setVisible(!products.empty());
    if (products != shown) {
      shown = products;
      return buildMenu();
    }
    ui.menuList.redraw();
    if (chosen) choose(chosen);
  }
  void buildMenu() {
    std::vector<decltype(ui.menuList)::Group> groups;
    for (auto& menu : now.menus) {
      List types;
      for (auto& made : menu.products) types.push_back(made.item_type);
      groups.push_back({menu.data->id, std::move(types)});
    }
    ui.menuList.show(std::move(groups));
    ui.menuList.selectFirst([this](i64 type) { return productOf(type).second->invites(); });
  }
  /// How many of the product fit into the bag. Equipment needs a cell for each piece, and gets half of the free cells: the rest is for
  /// loot.
  static i64 roomFor(i64 type) { return isSingle(type) ? (the<BagController>().getFreeCells() + 1) / 2 : INT64_MAX; }
  void choose(i64 type) {
    const auto [menu, made] = productOf(type);
    if (!made) return;
    const bool isNewChoice = type != chosen;
    chosen = type;
    lastChoices[menu->data->id] = type;
    addGloabItemToNode(ui.right.fusionItem, {.item_type = type});
    showMaterials(*made);
    const i64 affordable = std::min(made->count, made->price().need ? made->price().have / made->price().need : INT64_MAX);
    const i64 most = std::max<i64>(1, std::min(affordable, roomFor(type)));
    const bool needsOnlyOne = menu->data->id == Props::booksReadOnce;
    const i64 usual = needsOnlyOne ? 1 : most;
    showNumber(isNewChoice, usual, most);
    ui.right.condition->setText(affordable > most ? text("背包空位有限，每次最多合成%s件", most) : made->condition);
    ui.right.btnFusion->flash(made->invites());
  }
  /// Shows how many are made at once. If the player has chosen fewer than possible, that number stays.
  void showNumber(bool isNewChoice, i64 usual, i64 most) {
    if (!isNewChoice && most == mostBefore) return;
    auto& number = ui.right.fusionNum->own<Stepper>();
    const bool hasChosenFewer = !isNewChoice && number.getValue() < mostBefore;
    number.show(hasChosenFewer ? number.getValue() : usual, 1, most);
    mostBefore = most;
  }
  void showMaterials(const Props::Product& made) {
    std::vector<Demand> paid;
    for (auto& d : made.demands)
      if (d.itemtype) paid.push_back(d);
    std::ranges::stable_partition(paid, [](auto& d) { return !isMoney(d.itemtype); });  // items come first, then money
    ui.right.materials.show(std::move(paid));
  }
  void make() {
    auto& tips = the<TipController>();
    const i64 times = ui.right.fusionNum->own<Stepper>().getValue();
    const Step step = Props::stepFor({myself()}, chosen, times);
    if (the<BagController>().pakageIsFull()) return tips.showTip("背包空间不足");
    if (!step.price().met()) return refuse(YuanBao);
    if (!step.levelAsked().met()) return tips.showTip(text("%s可合成", levelNeeded(step)));
    if (const Can can = step.can(); !can) return refuse(can);
    constexpr bool forHero = false;
    request<c2s::item_formula>(ui.right.btnFusion, chosen, materialsOf(step), times, forHero);
  }
  std::string levelNeeded(const Step& step) const {
    constexpr i64 perClassChange = 1000000;  // a requirement from this number on counts class changes
    const i64 level = getItemFormulaData(chosen)->req_level;
    return level < perClassChange ? step.levelAsked().levelText : text("转职%s级", level / perClassChange);
  }
  void onSuccess(const Event::OPTION_SUC& e) {
    if (isShow() && e.opt_id == OP_HC_SUC) ui.right.fusionItem->effect(madeEffect);
  }
  void showHelp() {
    if (const auto menu = productOf(chosen).first) the<TipController>().showTextTips(lang(int(menu->data->lang)));
  }
  const Props::Kind kind;
  Props now{{myself()}, kind};
  List shown;  // the products in the menu
  i64 chosen = 0;
  std::map<i64, i64> lastChoices{};  // the product that was last chosen in each menu
  i64 mostBefore = 0;                // how many of the chosen product could be made when its number was last shown
};
const View<FurnacePropFusion, Props::Bag> bag;
const View<FurnacePropFusion, Props::SkillBooks> books{{.name = "FurnacePropFusion2", .layout = "FurnacePropFusion"}};
}  // namespace
