#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/growth/Pet/PetDemo.h"
#include "qngame/growth/Pet/Pets.h"
#include "qngame/growth/PetBigGift/PetBigGiftController.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr bool anew = true;  // refresh(anew) draws the page even if its record is still the same

/// The window of the gifts. It opens on the next gift that can be bought.
class PetBigGiftBaseView : public TabView {
 public:
  PetBigGiftBaseView() { ask(Ask::closeADView{BUTTON_PET_BIG_GIFT}); }

 private:
  i64 getFirstPage() const override {
    const auto& gifts = the<PetBigGiftController>();
    return gifts.isSellOut() ? 1 : gifts.getNextCanBuy();
  }
};
// clang-format off
const TabWindow window{{.name = "PetBigGiftBaseView", .sys_id = {SYS_PET_GIFT}}, Frame::Window, "神宠礼包", {
        {"战宠狂暴", "PetBigGiftChildView"},
        {"战宠咆哮", "PetBigGiftChildView"},
        {"战宠免伤", "PetBigGiftChildView"},
        {"传说圣兽", "PetBigGiftChildView"}}, madeOf<PetBigGiftBaseView>};
// clang-format on

struct GiftOffer {
  bool bought = false;
  bool needless = false;  // whether it would bring nothing
  bool hasVip = false;    // whether the player's VIP level is high enough
  i64 diamonds = 0;       // how many the player has
  bool operator==(const GiftOffer&) const = default;
};
/// One gift: its effect on the pet, and its price.
class PetBigGiftChildView : public FactsView<GiftOffer> {
  struct {
    W btnBuy, vipReq, ybReq, destBG, itemBG, showPanel_1, showPanel_2, plasyBG, fightContainer, skillName, damage_show;
  } ui = bound();
  PetDemo demo{PetDemoStages::gift, ui.fightContainer, ui.damage_show, ui.skillName};
  PetBigGift gift = PetBigGiftController::giftOfPage(1);

 public:
  PetBigGiftChildView() { onClick<&PetBigGiftChildView::buy>(ui.btnBuy); }
  void changPageIndex(i64 index) override {
    gift = PetBigGiftController::giftOfPage(index);
    // After a purchase, the same button sells the next gift. As it is now about something else, the second press of a double click is
    // ignored.
    ui.btnBuy->setIntParam("about", index);
    ui.showPanel_1->setVisible(!gift.skill);
    ui.showPanel_2->setVisible(gift.skill);
    demonstrate();
    refresh(anew);
  }
  void onShow() override { demonstrate(); }
  void onHide() override { demo.stop(); }

 private:
  bool hasSkill() const { return gift.skill && !PetBigGiftController::lacksSkill(gift); }
  void demonstrate() {
    if (hasSkill()) return demo.play(gift.skill);
    demo.stop();
    if (gift.skill) return;
    const auto beast = getPetType(getItemData(gift.itemtype)->value);
    addModelInWidget(ui.showPanel_1, beast->look);
    ui.plasyBG->setVisible(beast->palsy_rate > 0);
    ui.plasyBG->setText(text("麻痹%s%%", beast->palsy_rate / 100));
  }
  GiftOffer workOut() const override {
    const auto& me = myself();
    return {.bought = PetBigGiftController::getIsHaveBuyByType(gift.gift),
            .needless = PetBigGiftController::isNeedless(me, gift),
            .hasVip = me.character(OfPlayer).getAttr(ROLEATTRIB_VIP_LEVEL) >= gift.vip,
            .diamonds = me.owned(Diamond)};
  }
  void show(const GiftOffer& now) override {
    const bool rich = now.diamonds >= gift.req_gold;
    ui.destBG->setText(hasSkill() ? std::string(getSkillData(gift.skill)->desc) : getItemDesc(gift.itemtype));
    addGloabItemToNode(ui.itemBG, {.item_type = gift.itemtype});
    ui.vipReq->setText(text("<font align='center'>VIP等级：%s</font>", setTextColorExp(text("VIP%s", gift.vip), now.hasVip)));
    ui.ybReq->setText(
        text("<font align='center'><font color=#ffe87f>消耗</font><img src ='common_diamond.png'  valign = center></img>：%s</font>",
             setTextColorExp(std::to_string(gift.req_gold), rich)));
    const bool offered = !now.bought && !now.needless;
    ui.btnBuy->setText(offered ? "立刻购买" : now.bought ? "已购买" : gift.skill ? "暂未开放" : "已拥有");
    ui.btnBuy->setEnabled(offered);
    ui.btnBuy->flash(offered && now.hasVip && rich);
  }
  void buy() {
    if (!shown().hasVip)
      return the<TipController>().showMessage(this, {.text = "vip等级不足，前往充值",
                                                     .onOk = [this] { TransportUtil::leave(getWindow(), TransportUtil::toRecharge); },
                                                     .okText = "前往充值"});
    if (shown().diamonds < gift.req_gold) return the<TipController>().showTipsGetItem(Diamond);
    request<c2s::buy_pet_gift>(ui.btnBuy, gift.gift);
  }
};
const View<PetBigGiftChildView> page;

/// For each god skill, whether the pet has learned it, and how many of its books the player has.
struct GodSkillOffer {
  List learned, books;
  explicit GodSkillOffer(const PlayerFacts& who) {
    for (auto& skill : PetConst::PET_GOD_SKILL_INDEX) {
      learned.push_back(PetFacts(who).isPassivesActive(std::ssize(learned) + 1));
      books.push_back(who.owned(skill.req_item_type));
    }
  }
  bool operator==(const GodSkillOffer&) const = default;
};
/// One god skill of the battle pet, and the item that teaches it.
class PetBigGiftTipView : public FactsView<GodSkillOffer> {
  struct {
    W btn, imgDesc, title, viplab;
  } ui = bound();
  i64 index = 1;

 public:
  PetBigGiftTipView() { onClick<&PetBigGiftTipView::learn>(ui.btn); }
  void updateView(const Open::PetBigGiftTipView& how) {
    index = within(how.index, 1, std::size(PetConst::PET_GOD_SKILL_INDEX));
    refresh(anew);
  }

 private:
  const GodSkill& skill() const { return nth(PetConst::PET_GOD_SKILL_INDEX, index); }
  void show(const GodSkillOffer& now) override {
    const bool active = nth(now.learned, index);
    const bool held = nth(now.books, index) > 0;
    const auto row = getSkillData(skill().skill);
    ui.title->setText(std::string(row->name));
    ui.imgDesc->setPictureName(text("pet_skill_des_%s.png", index));
    ui.imgDesc->setText(std::string(row->desc));
    ui.viplab->setVisible(!active);
    ui.viplab->setText(text("<font align='center'>需要道具: %s</font>", setTextColorExp(getItemName(skill().req_item_type) + "*1", held)));
    ui.btn->setText(active ? "已激活" : "永久激活");
    ui.btn->setEnabled(!active);
    ui.btn->flash(held && !active);
  }
  void learn() {
    const i64 wanted = skill().skill;
    close();
    the<PetBigGiftController>().learn(wanted);
  }
};
const View<PetBigGiftTipView> tip{{.style = Style::Modal}};
}  // namespace
