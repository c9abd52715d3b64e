#include "core/run/game.h"
#include "core/ui/sample.h"
#include "core/ui/view.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
class ChangeTipView : public BaseView {
  struct {
    W title, icon, mark, name, gain, btnOk, byItself, closeBtn;
  } ui = bound();

 public:
  ChangeTipView() {
    listen<&ChangeTipView::onFacts>();
    onClick<&ChangeTipView::accept>(ui.btnOk);
    onClick<&ChangeTipView::decline>(ui.closeBtn);
  }
  void updateView(const Open::ChangeTipView& how) { update(how.tip); }
  void onStepAside() override { the<changeTipController>().onUnanswered(tip); }

 protected:
  void update(const ChangeTip& shown) {
    tip = shown;
    if (!the<changeTipController>().makesSense(tip)) return lapse();
    const bool mustRest = !the<changeTipController>().admit(tip);  // an offer of this sort was shown a short time ago
    if (mustRest) return close();
    show();
  }

 private:
  void onFacts(const Event::FactsChange&) {
    the<changeTipController>().admit(tip);  // notes what the offer is worth by now: later ones are compared with that
    if (!the<changeTipController>().makesSense(tip)) return lapse();
    show();
  }
  /// For an offer that no longer makes sense: others of its sort may take its place.
  void lapse() {
    close();
    the<changeTipController>().offerTheRest(tip);
  }
  void show() {
    const auto items = the<changeTipController>().getOffered(tip);
    const Item& first = items.empty() ? tip.item : items.front();
    const bool isSkill = tip.kind == ChangeTip::Skill;
    const i64 thing = isSkill ? tip.skill_id : first.item_type;
    if (thing != shownThing) keepReadable();  // gives the player time to read about the new thing
    shownThing = thing;
    ui.title->setText(titleFor(first));
    showMark(ui.mark, tip.mark);
    ui.btnOk->setText(tip.btnTxt.empty() ? usualButtonText(items.size() > 1) : tip.btnTxt);
    ui.byItself->setVisible(changeTipController::isWornByItself(tip));
    if (isSkill)
      showSkill();
    else
      showItem(first, std::ssize(items));
  }
  /// areMany: whether several pieces or items are offered together. News are always about a single thing.
  std::string usualButtonText(bool areMany) const {
    if (tip.kind == ChangeTip::Wear) return areMany ? "全部穿戴" : "穿  戴";
    if (tip.kind == ChangeTip::Use) return areMany ? "全部使用" : "使  用";
    return "确  定";
  }
  std::string titleFor(const Item& first) const {
    const bool isLearnt = tip.kind == ChangeTip::Skill && tip.skill_lv == 1 && tip.name.empty();
    if (isLearnt) return "学会新技能";
    if (isForHero(first)) return "英雄的更好装备";
    constexpr std::string_view titles[] = {"更好的装备", "快捷使用", "装备提升", "技能提升"};  // by kind
    return std::string(titles[tip.kind]);
  }
  bool isForHero(const Item& item) const {
    const auto place = tip.kind == ChangeTip::Wear ? wearableNow(item).package : std::nullopt;
    return place && isHeroPackage(*place);
  }
  void showItem(const Item& item, i64 kinds) {
    ui.icon->setPictureName(getItemIcon(item.item_type));
    const std::string name = the<BagController>().getEquipNameByItemData(item);  // also says how often the piece was fused
    ui.name->setText(Color::getItemNameTxt(name, getItemColor(item.item_type)));
    const auto gainOf = [&](bool hero) { return tip.kind == ChangeTip::Wear ? the<changeTipController>().getGain(tip, hero) : 0; };
    const i64 ofPlayer = gainOf(OfPlayer);
    const i64 ofHero = gainOf(OfHero);
    const i64 heap = tip.kind == ChangeTip::Use ? item.item_num : 0;
    const bool isOneOfMany = tip.kind == ChangeTip::Use && kinds > 1;
    std::string gain;
    if (isOneOfMany)
      gain = text("等%s种物品", kinds);
    else if (ofPlayer + ofHero > 0)
      gain = text("%s +%s", ofPlayer && ofHero ? "两人战力" : "战斗力", ofPlayer + ofHero);
    else if (heap > 1)
      gain = text("×%s", heap);
    ui.gain->setText(gain);
  }
  void showSkill() {
    if (!tip.skill_id) return;
    const auto skill = getMagicByLv(tip.skill_id, tip.skill_lv);
    ui.icon->setPictureName(std::string(skill->icon));
    const bool hasAdvanced = !tip.name.empty();  // an advanced skill has a new name
    ui.name->setText(hasAdvanced ? tip.name : std::string(skill->name));
    ui.gain->setText(hasAdvanced ? "进阶成功" : text("%s级", tip.skill_lv));
  }
  void accept() {
    const auto accepted = tip;
    close();
    the<changeTipController>().accept(accepted);
  }
  void decline() {
    the<changeTipController>().decline(tip);
    close();
  }
  ChangeTip tip;
  i64 shownThing = 0;  // the item type or skill that is shown
};
/// Stands in front of the page where the player has pressed a button: until they press another one, but at most ten seconds.
class RaisedTipView : public ChangeTipView {
 public:
  RaisedTipView() { listen<&RaisedTipView::onPress>(); }
  void updateView(const Open::RaisedTipView& how) {
    update(how.tip);
    constexpr double longEnough = 10;
    end = after(longEnough, [this] { close(); });  // ViewRow::stays wouldn't count while a window is open
  }

 private:
  void onPress(const Event::ClickWidget& e) {
    if (!e.widget->isWithin(root())) close();
  }
  Timer end;
};
const View<RaisedTipView> raised{{.order = UI_ORDER_TIP, .allwayAlive = true, .isSilent = silent}};
const Sample raisedSample{Open::RaisedTipView{{.kind = ChangeTip::Raised, .item = {.item_type = 1011090}}}};
const View<ChangeTipView> view{{.order = UI_ORDER_USE, .comes = Comes::InTurn, .stays = 10, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::ChangeTipView{{.item = {.item_type = 1011090}}}};
}  // namespace
