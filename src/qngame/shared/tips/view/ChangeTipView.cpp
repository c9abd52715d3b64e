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
  void updateView(const Open::ChangeTipView& how) {
    tip = how.tip;
    const bool mustRest = the<changeTipController>().makesSense(tip) && !the<changeTipController>().takeTurn(tip);
    if (mustRest) return close();
    show();  // closes an offer that no longer makes sense
  }
  void onStepAside() override { the<changeTipController>().onUnanswered(tip); }

 private:
  void onFacts(const Event::FactsChange&) {
    the<changeTipController>().takeTurn(tip);  // notes what the offer is worth by now: later ones are compared with that
    show();
  }
  void show() {
    if (!the<changeTipController>().makesSense(tip)) {
      close();
      return the<changeTipController>().offerTheRest(tip);
    }
    const auto items = the<changeTipController>().getOffered(tip);
    const Item& first = items.empty() ? tip.item : items.front();
    const i64 before = std::exchange(shownThing, tip.kind == ChangeTip::Skill ? tip.skill_id : first.item_type);
    if (shownThing != before) keepReadable();
    ui.title->setText(titleFor(first));
    ui.mark->setPictureName(tip.mark);
    constexpr std::string_view buttons[] = {"穿  戴", "使  用", "确  定", "确  定"}, forAll[] = {"全部穿戴", "全部使用"};  // by kind
    const auto usual = items.size() > 1 ? forAll[tip.kind] : buttons[tip.kind];
    ui.btnOk->setText(tip.btnTxt.empty() ? std::string(usual) : tip.btnTxt);
    ui.byItself->setVisible(changeTipController::isWornByItself(tip));
    if (tip.kind == ChangeTip::Skill)
      showSkill();
    else
      showItem(first, std::ssize(items));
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
    ui.name->setText(getItemNameTxt(item.item_type));
    const i64 fight = tip.kind == ChangeTip::Wear ? the<changeTipController>().getGain(tip) : 0;
    const i64 heap = tip.kind == ChangeTip::Use ? item.item_num : 0;
    const bool isOneOfMany = tip.kind == ChangeTip::Use && kinds > 1;
    std::string gain;
    if (isOneOfMany)
      gain = text("等%s种物品", kinds);
    else if (fight > 0)
      gain = text("战斗力 +%s", fight);
    else if (heap > 1)
      gain = text("×%s", heap);
    ui.gain->setText(gain);
  }
  void showSkill() {
    if (!tip.skill_id) return;
    const auto skill = getMagicByLv(tip.skill_id, tip.skill_lv);
    ui.icon->setPictureName(std::string(skill->icon));
    ui.name->setText(tip.name.empty() ? std::string(skill->name) : tip.name);
    ui.gain->setText(tip.name.empty() ? text("%s级", tip.skill_lv) : "进阶成功");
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
const View<ChangeTipView> view{{.order = UI_ORDER_USE, .comes = Comes::InTurn, .stays = 10, .allwayAlive = true, .isSilent = silent}};
const Sample sample{Open::ChangeTipView{{.item = {.item_type = 1011090}}}};
}  // namespace
