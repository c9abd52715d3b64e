#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PiecePower.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/GiftPacks/GiftPacks.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
/// The gifts that only players of a VIP level can buy, and how far the player is from that level.
class VipActive : public BaseView {
  struct {
    W title, topDesc, showImg, desc, fightPower, btnGoto;
    std::array<W, 3> figure;
    AwardList list1, list2;
  } ui = bound();
  Timer intro;
  i64 stage = 0;

 public:
  VipActive() {
    the<VipActiveController>().closeADView(BUTTON_VIPZC);  // the bubble that has led here
    listen<&VipActive::onFacts>();
  }
  void updateView(const Open::VipActive& how) {
    stage = how.stage ? how.stage : the<VipActiveController>().getVipActiveStage();
    if (!hasPlace(getVipStages(), stage)) return close();
    show(nth(getVipStages(), stage));
  }

 private:
  /// The player pays for the level, or buys the gift, in another window. Once this gift is bought, this window closes.
  void onFacts(const Event::FactsChange&) {
    const VipStage& gift = nth(getVipStages(), stage);
    if (isGiftLeft(gift))
      showWay(gift);
    else
      close();
  }
  void show(const VipStage& gift) {
    ui.title->setPictureName(text("vipzs_title_%s.png", gift.vipLevel));
    ui.title->setText(text("VIP%s专享", gift.vipLevel));
    ui.topDesc->setPictureName(text("vipzs_topDesc_%s.png", gift.vipLevel));
    ui.showImg->setVisible(true);
    intro = after(5, [this] { ui.showImg->setVisible(false); });
    ui.list1->setVisible(!gift.awards.empty());
    if (gift.awards.size() > 0) ui.list1.show(itemsOf(gift.awards[0]));
    if (gift.awards.size() > 1) ui.list2.show(itemsOf(gift.awards[1]));
    for (size_t i = 0; i < std::min(ui.figure.size(), gift.figures.size()); ++i) showFigure(ui.figure[i], gift.figures[i]);
    ui.fightPower->setVisible(gift.fightItype.has_value());
    if (gift.fightItype)
      ui.fightPower->own<widgetFightValue>().updateFight(
          {.showFightValue = getFightFromItemType(getMainPlayerEquip(*gift.fightItype)), .hideBg = true});
    showWay(gift);
  }
  void showWay(const VipStage& gift) {
    const i64 own = the<MainPlayData>().vipLevel;
    const bool canBuy = own >= gift.vipLevel;
    std::string way, words;
    if (canBuy) {
      ui.btnGoto->setText("查看礼包");
      way = text("@use,3,12,1,%s", gift.vipLevel);  // the page of VIP levels
      words = text("尊敬的<font color='#63ea19'>VIP%s</font>玩家, 您的专享礼包已可购买!", own);
    } else {
      ui.btnGoto->setText("前往充值");
      way = TransportUtil::toRecharge;
      words = text("再充值<font color='#63ea19'>%s元</font>尊享所有福利!", missingYuan(gift.vipLevel));
    }
    ui.btnGoto->lettering = canBuy ? "vipzs_lab_2.png" : "vipzs_lab_1.png";
    ui.btnGoto->flash(canBuy);
    ui.btnGoto->clicked = [way] { TransportUtil::split_event_by_str(way); };
    ui.desc->setText(words + priceOf(gift.vipLevel));
  }
  /// The gift has a price, too, which players should know before they pay for the VIP level.
  static std::string priceOf(i64 level) {
    const auto packs = table<GiftPackData>().all();
    const auto pack = std::ranges::find(packs, level, &GiftPackData::req_vip);
    return pack == packs.end() ? "" : text(" 礼包售价%s%s", pack->price, Money_Name(Money(pack->price_type)));
  }
  static double missingYuan(i64 level) {
    const auto row = table<VipPrivilegeData>().find(level);
    return row ? double(std::max<i64>(0, row->deposit - ask(Ask::getVipScore{}))) / 100 : 0;  // both are in hundredths of a yuan
  }
  static void showFigure(W node, const VipStage::Figure& figure) {
    ::showFigure(node, {.effect = figure.effect, .item_type = figure.item, .model = figure.model, .picture = figure.picture});
    node->clicked = [link = figure.link] { TransportUtil::split_event_by_str(link); };
  }
};
const View<VipActive> view{{.style = Style::Modal}};
}  // namespace
