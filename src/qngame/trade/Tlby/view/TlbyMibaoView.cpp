#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/Record/RecordController.h"
#include "qngame/trade/Tlby/TlbyController.h"
#include "qngame/trade/Tlby/view/huntDraw.h"

namespace {
constexpr std::string_view colourOfVerb = "#aeaa89";  // in lists of what all players have found

/// The prizes of the open stage, and the buttons that draw them.
class TlbyMibaoView : public BaseView {
  struct {
    AwardList award, ActList;
    FindList msg, sysmsg;
    W spAward, lastTime, count, timesCount, btnOne, btnTen, one, ten, btn_bq, link_act, btnHelp, btnBoard, btnRecord;
  } ui = bound();
  Timer clock = every(1, [this] {
    showTime();
    showAutoBuy();
  });

 public:
  TlbyMibaoView() {
    using Me = TlbyMibaoView;
    listen<&Me::onFacts, &Me::onDrawn, &Me::onClosed, &Me::onLog, &Me::onDay>();
    on<Event::ModuleInfoChange, MODULE_TYPE_XBXT_DATA, &Me::showPool>();
    onClick<&Me::startDraws>(ui.btnOne, i64(1));
    onClick<&Me::startDraws>(ui.btnTen, TlbyConst::drawsAtOnce);
    onClick<&Me::toggleAutoBuy>(ui.btn_bq);
    onClick<&Me::goToActivity>(ui.link_act);
    onClick<&Me::help>(ui.btnHelp);
    onClick<&Me::openBoard>(ui.btnBoard);
    onClick<&Me::openRecords>(ui.btnRecord);
    ui.lastTime->elementClicked = [](const std::string& item) {
      if (const auto type = toNumber(item)) the<TipController>().showItemCommTips(*type);
    };
    ui.btn_bq->setText(text("寻龙令不足自动购买（每个%s钻石）", TlbyConst::tokenPrice));
    the<RecordController>().clearRecordByType(RECORD_TYPE_XUNBAO_DRAW);  // the answer brings all entries again
    the<RecordController>().queryRecordInfo(RECORD_TYPE_XUNBAO_DRAW);
  }
  void updateView() {
    showPool();
    showAutoBuy();
    ui.msg.show(ownFinds());
    showDraws();
    showTime();
  }
  /// A link with a further number leads to the chapter with that number, which another window shows.
  void jump(std::span<const i64> path) override {
    constexpr i64 chapters = 1;  // the first page of that window
    if (!path.empty()) openAt("baseXBEmptyView", List{chapters, path[0]});
  }

 private:
  /// Also runs when another stage begins while the player looks on.
  void showPool() {
    const auto row = hunt().row();
    const CellOptions plain{.bgPath = ""};
    ui.award.show(row ? awardsOf(row->pool_types, row->pool_nums) : std::vector<Item>(), plain);
    if (row) addGloabItemToNode(ui.spAward, {.item_type = getMainPlayerEquip(row->up_item_type)}, plain);
    const auto extra = the<TlbyController>().getExtraPool();
    ui.ActList.show(extra.items);
    ui.link_act->setVisible(!extra.link.empty());
  }
  void onDay(const Event::IsOtherDayChange&) { showPool(); }
  void showDraws() {
    for (W button : {ui.btnOne, ui.btnTen}) button->grey = !hunt().stage();
    const auto& badges = the<TlbyController>();
    ui.btnOne->flash(badges.checkTlmbViewRed());
    const bool canTakePrize = badges.checkTlbyViewRed() || badges.rxdrRed() || badges.checkXBZZRed();
    ui.btnBoard->redDot = canTakePrize;
    ui.one->setText(priceLabel(1));
    ui.ten->setText(priceLabel(TlbyConst::drawsAtOnce));
    ui.count->setText(text("寻宝次数：<font color='#4fb417'>%s</font>", hunt()[HUNT_DRAWS]));
    ui.timesCount->setText(certainLabel());
  }
  void showTime() {
    const auto row = hunt().row();
    if (!row) return ui.lastTime->setText(hunt().isOpen().why);
    const i64 item = getMainPlayerEquip(row->up_item_type);
    ui.lastTime->setText(text(
        "<font color=%s underline = '1' touch = 'true' value =%s >%s</font>概率提升  <font color='#4fb417' underline='2'>倒计时：%s</font>",
        getItemTextColor(item), item, getItemName(item), Time::getRemainTime5(hunt().getTlmbOverTime())));
  }
  void onFacts(const Event::FactsChange&) { showDraws(); }
  static constexpr std::string_view chest = "TlbyAwardShowView";
  /// What the chest holds isn't listed here before its window has closed.
  static bool isChestOpen() { return the<ViewManager>().isOpened(chest); }
  void onClosed(const Event::UICloseEnd& e) {
    if (e.name != chest) return;
    ui.msg.show(ownFinds());
    showLog();
  }
  void onDrawn(const Event::HuntDrawn&) {
    if (!isChestOpen()) ui.msg.show(ownFinds());
  }
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type == RECORD_TYPE_XUNBAO_DRAW && !isChestOpen()) showLog();
  }
  void showLog() {
    ui.sysmsg.show(findingsOf(the<RecordController>().getRecordInfo(RECORD_TYPE_XUNBAO_DRAW), {.verbColour = colourOfVerb}));
  }

  void startDraws(i64 times) {
    if (const Can open = hunt().isOpen(); !open) return refuse(open);
    for (W button : {ui.btnOne, ui.btnTen}) button->rest(1);  // a double click counts once, also if a question comes before the draw
    requestDraws(this, times, [this] { restWhileDrawing({ui.btnOne, ui.btnTen}); });
  }
  void toggleAutoBuy() {
    auto& tips = the<TipController>();
    tips.setInitTag(autoBuyTokens, !tips.getInitTag(autoBuyTokens));
    showAutoBuy();
  }
  /// Shows whether lacking tokens are bought without a question. The player may have changed this in the question before a draw.
  void showAutoBuy() { ui.btn_bq->checked = the<TipController>().getInitTag(autoBuyTokens); }
  void goToActivity() {
    const auto link = the<TlbyController>().getExtraPool().link;
    TransportUtil::leave(getWindow(), link);
  }
  void help() { the<TipController>().showTextTips(lang(585)); }
  void openBoard() { the<ViewManager>().open("baseXBEmptyView"); }
  void openRecords() { the<ViewManager>().open("TlbyRecord"); }
};
const View<TlbyMibaoView> page;

/// The latest finds of all players, as the server has logged them.
class TlbyRecord : public BaseView {
  struct {
    FindList list;
    W none;
  } ui = bound();

 public:
  void updateView() {
    auto finds =
        findingsOf(the<RecordController>().getRecordInfo(RECORD_TYPE_XUNBAO_DRAW), {.verbColour = colourOfVerb, .whoColour = "#e0c36c"});
    for (auto& find : finds) find.item.item_type = getMainPlayerEquip(find.item.item_type);
    ui.none->setVisible(finds.empty());
    ui.list.show(std::move(finds));
  }
};
const View<TlbyRecord> records{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Money and the server's clock above the windows of the hunt.
class XunbaoMoneyView : public BaseView {
  struct {
    struct {
      W self, s_gold_num, s_coin_num, s_jinbi_num, s_img_gold, s_img_coin, s_img_jinbi, add_btn_gold, add_btn_coin, add_btn_jinbi;
    } wt1;
    W btn_cz, lastTime;
  } ui = bound();
  Timer clock = every(1, [this] { showTime(); });

 public:
  XunbaoMoneyView() {
    using Me = XunbaoMoneyView;
    listen<&Me::onFacts, &Me::onShown, &Me::onHidden>();
    const auto& purse = ui.wt1;
    for (W part : {purse.add_btn_gold, purse.s_gold_num, purse.s_img_gold}) onClick<&Me::showSources>(part, Diamond);
    for (W part : {purse.add_btn_coin, purse.s_coin_num, purse.s_img_coin}) onClick<&Me::showSources>(part, YuanBao);
    for (W part : {purse.add_btn_jinbi, purse.s_jinbi_num, purse.s_img_jinbi}) onClick<&Me::showSources>(part, GoldCoin);
    onClick<&Me::recharge>(ui.btn_cz);
  }
  void updateView() {
    const auto& purse = ui.wt1;
    for (auto [label, money] : {std::pair(purse.s_gold_num, Diamond), {purse.s_coin_num, YuanBao}, {purse.s_jinbi_num, GoldCoin}})
      label->setText(getFormatNum2(the<MainPlayData>().getPlayerMoneyByType(money)));
    showPurse();
    showTime();
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void onShown(const Event::UIShow&) { showPurse(); }
  void onHidden(const Event::UIHide&) { showPurse(); }
  /// The page with the score of bosses hides the player's money while it is shown.
  void showPurse() { ui.wt1.self->setVisible(!the<ViewManager>().isOpened("TlbyDaren")); }
  void showTime() { ui.lastTime->setText(Time::getTimeStamp2(the<GameData>().getCurServerTime())); }
  void showSources(Money money) { the<TipController>().showSources(i64(money)); }
  void recharge() {
    if (auto* hunt = the<ViewManager>().getOpenedUI("TlbyBaseView"))
      TransportUtil::leave(*hunt, TransportUtil::toRecharge);
    else
      TransportUtil::goToRecharge();
  }
};
const View<XunbaoMoneyView> money{{.order = UI_ORDER_FRAME_CHILD, .allwayAlive = true}};

/// The windows of the hunt have the money bar above them.
class HuntWindow : public TabView {
  void onShow() override { the<ViewManager>().open("XunbaoMoneyView"); }
  void onClose() override {
    // The money bar stays as long as the other window is open.
    for (auto other : {"TlbyBaseView", "baseXBEmptyView"})
      if (the<ViewManager>().isOpened(other)) return;
    the<ViewManager>().close("XunbaoMoneyView");
  }
};
// clang-format off
const TabWindow windows[] = {
    {{.name = "TlbyBaseView", .sys_id = {SYS_TLBY}, .red_dot = 100290000}, Frame::Window, "寻    宝", {
        {"寻龙秘宝", "TlbyMibaoView", 100292000},
        {.title = "寻宝仓库", .view = "TlbyCangKuView", .red_dot = 100293000, .tag = "common_xunbao_img3.png"}}, madeOf<HuntWindow>},
    {{.name = "baseXBEmptyView"}, Frame::Window, "寻    宝", {
        {"屠龙章节", "TlbyView", 100292100},
        {"BOSS积分", "TlbyDaren", 100292200},
        {"至尊宝藏", "XunBaoZZView", 100292300},
        {"寻宝许愿", "xunBaoBZView"}}, madeOf<HuntWindow>},
};
// clang-format on
}  // namespace
