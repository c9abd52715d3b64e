/*
 * Lists the gifts for returning players by claim, and names each after its day or as today's
 * packet.
 */
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Welcome/WelcomeGifts.h"

namespace {
/// The page 回归有礼.
class FestivalType42 : public ActPage<WelcomeGifts> {
  struct Line {
    W name, btnGet;
    AwardList awards;
  };
  struct {
    RowList<Line, Deal> gifts;
  } ui = bound();

 public:
  FestivalType42() {
    ui.gifts.onDraw([this](Line& line, const Deal& gift) { draw(line, gift); });
  }

 private:
  void show(const WelcomeGifts& now) override {
    // Sorted as a copy; offers itself keeps the days in order and the packet last.
    auto gifts = now.offers;
    sortByClaim(gifts, &Deal::claim);
    ui.gifts.show(std::move(gifts));
  }
  static bool isPacket(const Deal& gift) { return gift.operation == WelcomeGifts::packetOperation; }
  void draw(Line& line, const Deal& gift) {
    line.name->setText(isPacket(gift) ? "今日红包" : text("第%s天", gift.operation));
    line.awards.show(itemsOf(gift.goods));
    // A packet's operation is 99 and not a day, so its wait is counted from packetFrom: if that is
    // 5 and today is 3, 2 days remain.
    const i64 daysToCome = (isPacket(gift) ? shown().packetFrom : gift.operation) - shown().today;
    showDeal(line.btnGet, gift, {.locked = "未到时间", .missed = "未登录"}, text("再过%s天可领取", daysToCome));
  }
};
const ActView<FestivalType42> page;
}  // namespace
