#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/InfoPanels.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/item/SuitTip.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/tips/tipViews.h"
#include "qngame/shared/tips/view/FittedArea.h"

namespace {
/// What a piece requires of its wearer: a line for each, green if it is met, else red.
std::string requirements(const Item& item) {
  Needs needs;
  const auto row = getItemData(item.item_type);
  const CharacterData& who = wearerOf(item);
  if (row && row->level_require) {
    const auto level = check_level(row->level_require, who);
    needs.add(level.met, text("%s等级：%s", isHerosPiece(item) ? "英雄" : "", level.need));
  }
  if (const i64 job = getJobByItemType(item.item_type)) needs.add(job == who.job, text("职业：%s", JOB_NAME(job)));
  return needs.text();
}
/// The lines for all that the item strengthens.
std::string attributesOf(const Item& item) {
  const List gains = attributeIdsOf(item);
  if (gains.empty()) return "";
  const i64 job = getJobByItemType(item.item_type);
  const AttrShow show{.job = int(job ? job : wearerOf(item).job), .multi = attributeTimes(item)};
  const std::string lines = getTheAttrFormatStr(gains, show).text + "<br/>";
  // Luck has a line of its own, since attributeTimes() doesn't count for it.
  const std::string luck = formatTheStrTabToStr(formatTheAttrTabToStrTab(getTheAttrFormatTable(luckOf(item))));
  return luck.empty() ? lines : lines + luck + "<br/>";
}

/// The skill that the piece itself carries, as some rings do. The skill of a suit stands with the suit.
std::string skillOf(i64 item_type) {
  const auto magic = getEquipMagicData(item_type);
  const auto skill = magic ? getSkillData(magic->magic_type, magic->magic_level) : nullptr;
  return skill ? text("<font color='#dd68ff'>%s：%s</font><br/>", skill->name, skill->desc) : "";
}
/// How many items of this type the player has, counting the storages of gems and runes, and this piece if it is worn.
i64 heldOf(const Item& item) {
  const i64 type = item.item_type;
  const auto stored = [type](PackageType storage) { return the<BagController>().getItemCount(type, storage); };
  return myself().owned(type) + stored(PACKAGE_TYPE_GEM_STORAGE) + stored(PACKAGE_TYPE_RUNE_STORAGE) + judge_is_ondress_equip(item);
}

/// Combat power, requirements, attributes, skill and description of an item.
std::string factsOf(const Item& item) {
  const i64 fight = the<BagController>().getEquipAllFightValue(item);
  return (fight ? text("<font color = #f0cf7e>战斗力 %s</font><br/>", fight) : "") + requirements(item) + attributesOf(item) +
         skillOf(item.item_type) + getItemDesc(item.item_type);
}
/// Where the other pieces of the item's suit are counted: where it is worn itself, or on the hero if only the hero could wear it. Nothing:
/// on the player.
std::optional<PackageType> packageOfSuit(const Item& item) {
  if (judge_is_ondress_equip(item)) return item.package_type;
  return isHerosPiece(item) ? packageFor(item.item_type, OfHero) : std::nullopt;
}

class ItemTipView : public BaseView {
  struct Worn {  // the piece to compare with
    W self, wornIcon, wornName, wornSort, wornArea, wornFacts;
  };
  struct {
    W icon, name, sort, bound, area, all, facts, suits, btnLeft, btnRight;
    Worn worn;
  } ui = BaseView::bound();
  FittedArea fitted{root(), *ui.area}, fittedWorn{*ui.worn.self, *ui.worn.wornArea};

 public:
  ItemTipView() {
    onClick<&ItemTipView::left>(ui.btnLeft);
    onClick<&ItemTipView::right>(ui.btnRight);
  }
  void updateView(const Open::ItemTipView& how) {
    item = how.item;
    options = how.options;
    const auto& bag = the<BagController>();
    root().setIntParam("quality", getItemColor(item.item_type));
    showItemIcon(ui.icon, item, options.icon);
    ui.name->setText(Color::getItemNameTxt(bag.getEquipNameByItemData(item), getItemColor(item.item_type)));
    ui.sort->setText(judge_is_equip(item) ? text("装备 %s阶", getEquipLevelByItemType(item.item_type)) : text("拥有：%s", heldOf(item)));
    ui.bound->setVisible(bag.isBandItem(item));
    ui.facts->setText(factsOf(item));
    ui.suits->own<widgetSuitTip>().updateSuitInfo({.item_type = item.item_type,
                                                   .package = packageOfSuit(item),
                                                   .packageData = options.packageData,
                                                   .isDress = judge_is_ondress_equip(item),
                                                   .atOwnLevel = true});
    chooseButtons();
    constexpr float heightOfButtons = 66;
    const bool hasButtons = ui.btnLeft->visible || ui.btnRight->visible;
    const float emptyBelow = hasButtons ? 0 : heightOfButtons;  // the window becomes lower by that
    fitted.fit(*ui.all, emptyBelow);
    compare();
  }

 private:
  /// Shows the piece that the player or the hero wears where this one would go.
  void compare() {
    const auto& bag = the<BagController>();
    const auto place = options.isShowCompire ? bag.getEquipUsedData(item) : BagController::Use();
    const auto worn = place.package ? bag.getHasWearEquipByPos(place.position, *place.package) : Found<Item>();
    ui.worn.self->setVisible(bool(worn));
    if (!worn) return;
    ui.worn.self->setIntParam("quality", getItemColor(worn->item_type));
    showItemIcon(ui.worn.wornIcon, *worn);
    ui.worn.wornName->setText(Color::getItemNameTxt(bag.getEquipNameByItemData(*worn), getItemColor(worn->item_type)));
    ui.worn.wornSort->setText(text("%s已穿戴 %s阶", isHeroPackage(*place.package) ? "英雄" : "", getEquipLevelByItemType(worn->item_type)));
    ui.worn.wornFacts->setText(factsOf(*worn));
    fittedWorn.fit(*ui.worn.wornFacts);
    ui.worn.self->y = 0;  // level with the other piece
  }
  struct Button {
    std::string text;
    Call call;
  };
  /// Whether the player owns this very item. Some tips show what an item may become.
  bool isOwn() const {
    const auto held = the<BagController>().getItemDataByItemId(item.item_id);
    return held && held->item_type == item.item_type && held->exdata == item.exdata;
  }
  void offerUse() {
    if (item.package_type == PACKAGE_TYPE_NORMAL) {
      leftButton = {"出  售", [item = item] { sell(item); }};
      rightButton = judge_is_equip(item) ? Button{"穿  戴", [item = item] { wear(item); }} : useOf(item);
    } else if (judge_is_ondress_equip(item) && judge_is_equip(item)) {  // runes and the like are taken out on their own page
      rightButton = {"卸  下", [item = item] { the<BagController>().equipPutOff(item); }};
    }
  }
  void offerSources() {
    const auto row = getItemData(item.item_type);
    const bool hasSource = row && (row->bottom_id || the<BagController>().getQuickBuy(item.item_type).left);
    if (!hasSource) return;
    leftButton = {"获取途径", [type = item.item_type, ways = row->bottom_id, onJump = options.jumpCallFunc] {
                    open(Open::GetWayView{.title = "获取途径", .item_type = type, .ways = ways, .beside = {.callFunc = onJump}});
                  }};
  }
  /// Shows the caller's buttons, or what the player can do with an item of their own, or where to get one.
  void chooseButtons() {
    leftButton = {options.leftBtnTxt, options.leftCallBack};
    rightButton = {options.rightBtnTxt, options.rightCallBack};
    if (!options.leftCallBack && !options.rightCallBack && isOwn())
      offerUse();
    else if (!options.leftCallBack)
      offerSources();
    ui.btnLeft->setVisible(!options.hideboth && !options.showOneBtn && leftButton.call);
    ui.btnRight->setVisible(!options.hideboth && rightButton.call);
    ui.btnLeft->setText(leftButton.text);
    ui.btnRight->setText(rightButton.text);
    constexpr float left = 34, right = 198, middle = 120;
    ui.btnLeft->x = ui.btnRight->visible ? left : middle;
    ui.btnRight->x = ui.btnLeft->visible ? right : middle;
  }
  /// Puts the piece on. Asks first if it would replace something as good: a piece that is meant for the hero, who can't wear it yet, would
  /// go to the player, and the other way round.
  static void wear(const Item& item) {
    const auto meant = the<BagController>().getEquipUsedData(item);
    const auto now = wearableNow(item);
    const auto putOn = [item] { the<BagController>().equipPutOn(item); };
    const bool goesToTheOther = meant.isBetter && now.package && !now.isBetter;
    if (!goesToTheOther) return putOn();
    const auto nameOf = [](const BagController::Use& use) { return isHeroPackage(*use.package) ? "英雄" : "主角"; };
    const Can can = mayWear(myself(), isHeroPackage(*meant.package), item);
    the<TipController>().showConfirm(
        {.text = text("%s%s，还不能穿戴。<br/>%s穿戴的不比它差，仍要换上吗？", nameOf(meant), can.why, nameOf(now)), .onFirst = putOn});
  }
  /// The button that uses an item, or leads to the page where it is used. Materials without such a page have no button.
  static Button useOf(const Item& item) {
    const auto row = getItemData(item.item_type);
    if (!row) return {};
    const bool isTakenByPage = row->use_bottom;  // and can't be used from the bag
    const bool isMaterial = isTakenByPage || getNewItemType(item.item_type) != NEW_ITEM_TYPE_ITEM;
    const bool leadsToPage = !row->use_jump.empty();
    if (isMaterial && !leadsToPage) return {};
    const bool usesWholePile = item.item_num > 1 && changeTipController::isUsedUpByOnePress(item.item_type);
    if (usesWholePile) return {"全部使用", [item] { the<BagController>().useItem(item, item.item_num); }};
    return {leadsToPage ? "前  往" : "使  用", [item] { the<BagController>().useItem(item, 1); }};
  }
  static void sell(const Item& item) {
    const i64 price = getItemData(item.item_type)->price_money * item.item_num;
    the<TipController>().showConfirm({.text = text("确定出售%s×%s，换取%s%s吗？", getItemNameTxt(item.item_type), item.item_num,
                                                   Color::getOrangeTxt(std::to_string(price)), Money_Name(GoldCoin)),
                                      .onFirst = [item] { the<BagController>().sell(item, item.item_num); }});
  }
  void left() { press(leftButton); }
  void right() { press(rightButton); }
  void press(const Button& button) {
    const auto call = button.call;
    close();
    if (call) call();
  }
  Item item;
  ItemTipOptions options;
  Button leftButton, rightButton;
};
const View<ItemTipView> view{{.order = UI_ORDER_TIP, .style = Style::Prop}};
const Sample sample{Open::ItemTipView{{.item_type = 1011090}}};
}  // namespace
