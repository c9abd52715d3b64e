#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/screen/Bubbles/VipStage.h"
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
/// The stage that the owner wants to try out: the window shows it in place of the stage that is due. 0: none.
i64 getTestStage() { return the<ConfigManager>().handWrittenTable("VipActive")["TEST_STAGE"].number(0); }

/// The gifts that only players of a VIP level can buy, and how far the player is from that level.
class VipActive : public BaseView {
  struct {
    W title, topDesc, propDesc, leftDesc, rightDesc, topFlag, leftFlag, rightFlag, showImg, desc, fightPower, btnGoto;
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
    if (const i64 test = getTestStage()) stage = test;
    const VipStage* gift = findVipStage(stage);
    const auto awards = getVipAwards(stage);
    if (!gift || awards.empty()) return close();
    show(*gift, awards);
  }

 private:
  /// The player pays for the level, or buys the gift, in another window. Once this gift is bought, this window closes.
  void onFacts(const Event::FactsChange&) {
    const VipStage& gift = *findVipStage(stage);
    if (isGiftLeft(gift) || getTestStage())
      showWay(gift);
    else
      close();
  }
  void show(const VipStage& gift, const std::vector<std::vector<Item>>& awards) {
    showPictures(gift);
    ui.showImg->setVisible(true);
    intro = after(5, [this] { ui.showImg->setVisible(false); });
    ui.list1.show(awards[0]);
    ui.list2.show(awards.size() > 1 ? awards[1] : std::vector<Item>());
    showProp(ui.figure[0], gift.leftProp, gift.leftLink);
    showProp(ui.figure[1], gift.middleProp, gift.middleLink);
    showProp(ui.figure[2], gift.rightProp, gift.rightLink);
    ui.fightPower->setVisible(gift.fightItype.has_value());
    if (gift.fightItype)
      ui.fightPower->own<widgetFightValue>().updateFight(
          {.showFightValue = getFightFromItemType(getMainPlayerEquip(*gift.fightItype)), .hideBg = true});
    showWay(gift);
  }
  void showPictures(const VipStage& gift) {
    ui.title->setText(text("VIP%s专享", gift.vipLevel));
    const std::pair<W, std::string_view> ofLevel[] = {
        {ui.title, "title"}, {ui.topDesc, "topDesc"}, {ui.propDesc, "propDesc"}, {ui.leftDesc, "leftDesc"}, {ui.rightDesc, "rightDesc"}};
    for (auto& [picture, name] : ofLevel) picture->setPictureName(text("vipzs_%s_%s.png", name, gift.vipLevel));
    ui.topFlag->setPictureName(gift.topFlag.value_or(""));
    ui.leftFlag->setPictureName(gift.leftFlag.value_or(""));
    ui.rightFlag->setPictureName(gift.rightFlag.value_or(""));
  }
  void showWay(const VipStage& gift) {
    const i64 own = the<MainPlayData>().vipLevel;
    const bool canBuy = own >= gift.vipLevel;
    std::string way, words;
    if (canBuy) {
      ui.btnGoto->setText("查看礼包");
      way = TransportUtil::wayTo(SYS_VIP, 1, gift.vipLevel);  // the page of VIP levels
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
  static void showProp(W node, const Value& prop, const std::optional<std::string>& link) {
    showFigure(node, figureOf(prop));
    node->clicked = nullptr;
    if (link) node->clicked = [way = *link] { TransportUtil::split_event_by_str(way); };
  }
};
const View<VipActive> view{{.style = Style::Modal}};
}  // namespace
