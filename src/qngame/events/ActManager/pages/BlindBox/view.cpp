/*
 * Shows today's blind box with its price, lets the player open, renew or buy it, and lists the
 * prizes for gained items. A press is checked against the shown state, sets renewing and awaited,
 * and goes to the server. When show then finds another box than shownBox, it plays openBox instead
 * of changing the card at once. onBox announces a renewal, and onEnter asks for the box again
 * after a reconnection.
 */
#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/BlindBox/BlindBox.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// The page 每日盲盒.
class ActSubType_4 : public ActPage<BlindBox> {
  using Row = BlindBox::Row;
  struct Line {
    W desc, btn;
    AwardList awards;
  };
  struct {
    RowList<Line, Row> list;
    W picture, content, discount, left, btnOpen, btnRenew, btnBuy;
  } ui = bound();
  bool renewing = false;              // whether the player has paid for other contents, which are still to come
  bool awaited = false;               // whether a press has yet to change the contents of the box
  s2c::cz_blind_box_info shownBox{};  // the box that the page shows

 public:
  ActSubType_4() {
    listen<&ActSubType_4::onBox, &ActSubType_4::onEnter>();
    send<c2s::query_cz_blind_box>();
    ui.list.onDraw([this](Line& line, const Row& row) {
      const bool isReached = shown().gainedItems >= row.needs;
      const std::string progress = setTextColorExp(text("%s/%s", shown().gainedItems, row.needs), isReached);
      line.desc->setText(text("今日获得%s%s个", getItemName(shown().today->item()), progress));
      line.awards.show(itemsOf(row.goods));
      showDeal(line.btn, row, {.ready = "领取奖励"});
      if (!isReady(row)) return;
      // Prizes aren't requested by their operation, but by their number, under an index of their own.
      const i64 prize = row.operation - BlindBox::prizesFrom;
      // Operation 103, for example, asks for prize 3; handPrize on the server adds the 100 again.
      line.btn->clicked = [this, btn = line.btn, prize] { request(btn, prize, {.index = prizeOfBox}); };
    });
    onClick<&ActSubType_4::press>(ui.btnOpen, BlindBox::Open);
    onClick<&ActSubType_4::press>(ui.btnRenew, BlindBox::Renew);
    onClick<&ActSubType_4::press>(ui.btnBuy, BlindBox::Buy);
  }

 private:
  std::string getTimeText() const override { return Color::getGreenTxt(Time::getRemainTime8(Time::getZoreTime(Time::now()) + Time::day)); }
  void show(const BlindBox& now) override {
    ui.left->setText(text("<font align=center>剩余盲盒:%s</font>", setTextColorExp(text("%s", now.left), now.left > 0)));
    if (awaited && now.box != shownBox) {
      awaited = false;
      openBox();
    } else if (!ui.picture->isActing()) {
      // While the box is still moving, the card is left alone, or the new contents would appear
      // before the burst.
      showCard(now);
    }
    auto rows = now.rows;
    sortByClaim(rows, [](auto& row) { return row.claim; });
    ui.list.show(std::move(rows));
  }
  /// The box swells, bursts, and leaves its contents.
  void openBox() {
    constexpr double swells = 0.15, lands = 0.2;
    constexpr int burst = 78779;
    // This runs later, so it reads shown() again instead of keeping the state from the start of
    // the animation. After a purchase the box is empty, and the card closes without a burst.
    const auto change = [this] {
      showCard(shown());
      if (shown().isOpened()) ui.content->effect(burst);
    };
    for (W part : {ui.picture, ui.content})
      part->runAction(Action::sequence({Action::scaleTo(swells, 1.25).smooth(), Action::scaleTo(lands, 1).smooth()}));
    // Runs beside the scaling and waits exactly as long as the swelling, so the card changes at
    // its largest size.
    ui.picture->runAction(Action::sequence({Action::delay(swells), Action::call(change)}));
  }
  void showCard(const BlindBox& now) {
    const bool opened = now.isOpened();
    shownBox = now.box;
    ui.picture->setPictureName(opened ? "ui/jpg/open_server_act/st_ops_pic_9.png" : "ui/jpg/open_server_act/st_ops_pic_8.png");
    ui.content->setVisible(opened);
    if (opened)
      addGloabItemToNode(ui.content, itemOf({nth(now.box.item_types, 1), valueAt(now.box.item_nums, 0, 1)}),
                         {.bgPath = "common_item_high_bg_3.png"});
    // The discount is the percentage to pay, written in tenths: 70 becomes "7.0折".
    ui.discount->setText(opened ? text("%s.%s折", now.box.discount / 10, now.box.discount % 10) : "");
    ui.btnOpen->setVisible(!opened);
    ui.btnOpen->grey = !now.left;
    for (W button : {ui.btnRenew, ui.btnBuy}) button->setVisible(opened);
    const i64 renewal = getAct()["cost_gold"].number();
    const i64 price = now.box.buy_price;
    ui.btnRenew->setText(text("%s%s刷新", coinOf(YuanBao), setTextColorExp(text("%s", renewal), now.gold >= renewal)));
    ui.btnBuy->setText(text("%s%s购买", coinOf(Diamond), setTextColorExp(text("%s", price), now.diamonds >= price)));
  }
  void press(BlindBox::Press what) {
    const auto& now = shown();
    // Each refusal returns before the flags below are set, so a press that sends nothing leaves no
    // announcement or animation pending.
    if (const Can can = now.canOpen(); !can && what == BlindBox::Open) return refuse(can);
    if (what == BlindBox::Renew && now.gold < getAct()["cost_gold"].number()) return refuse(YuanBao);
    if (what == BlindBox::Buy && now.diamonds < now.box.buy_price) return refuse(Diamond);
    renewing = what == BlindBox::Renew;
    awaited = true;
    request(buttonOf(what), what);
  }
  W buttonOf(BlindBox::Press what) const {
    if (what == BlindBox::Open) return ui.btnOpen;
    return what == BlindBox::Renew ? ui.btnRenew : ui.btnBuy;
  }
  // Boxes also arrive after opening, buying and a plain query, so only the first one after a
  // renewal request is announced.
  void onBox(const Event::BlindBoxInfo&) {
    if (!renewing) return;
    renewing = false;
    the<TipController>().showTip("盲盒刷新成功");
  }
  void onEnter(const Event::EnterGameEnd&) {  // the answer to a press may have been lost with the connection
    // Cleared so that the answer to this query isn't announced as a renewal. awaited stays set: if
    // the box did change meanwhile, show still plays the opening.
    renewing = false;
    send<c2s::query_cz_blind_box>();
  }
};
const ActView<ActSubType_4> page;
}  // namespace
