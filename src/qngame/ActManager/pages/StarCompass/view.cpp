/*
 * Shows the ten stars with their chances, and turns the pointer to the one that came. A press only
 * sends the request; the turning starts in show, when the new model has more turns than the one
 * before. While it lasts the button stays off, and the end of the turning sets it again by the
 * price.
 */
#include "qngame/ActManager/pages/StarCompass/StarCompass.h"

#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/ActManager/ActPage.h"

namespace {
class StarCompassPage : public ActPage<StarCompass> {
  struct {
    std::array<W, StarCompass::size> star, chance;
    W draw, left, price, owned;
  } ui = bound();
  std::optional<i64> turns;  // that have been seen
  size_t pointer = 0;
  Timer turning;

 public:
  StarCompassPage() { onClick<&StarCompassPage::turn>(ui.draw); }

 private:
  void show(const StarCompass& now) override {
    // The first model is only remembered, so opening the page doesn't set the pointer going.
    // Neither does a new day, when the turns fall back to 0.
    const bool turned = turns && now.turns > *turns;
    turns = now.turns;
    for (size_t i = 0; i < ui.star.size(); ++i) drawStar(i);
    const i64 size = i64(now.stars.size());
    ui.left->setText(text("还亮着：%s/%s颗", size - now.turns, size));
    ui.price->setText(now.price ? text("拨动一次：%s萤火", now.price) : "明晚再来");
    ui.owned->setText(text("持有萤火：%s", setTextColorExp(text("%s", now.owned), now.owned >= now.price)));
    if (turned) point(size_t(now.last - 1));
    if (!turning) ui.draw->setEnabled(now.price > 0);
  }
  void drawStar(size_t i) {
    const auto& star = shown().stars.at(i);
    addGloabItemToNode(ui.star[i], itemsOf(star.conf->goods).front());
    ui.star[i]->grey = star.taken;
    // In thousandths, rounded down: a weight of 5 out of 40 gives 125, shown as 12.5%. A taken
    // star doesn't divide, which matters once the last is gone and the weight left is 0.
    const i64 permille = star.taken ? 0 : star.conf->weight * 1000 / shown().weight();
    ui.chance[i]->setText(star.taken ? "已取走" : text("%s.%s%%", permille / 10, permille % 10));
  }
  /// Once around, and on to the star that came.
  void point(size_t star) {
    const size_t size = ui.star.size();
    ui.draw->setEnabled(false);
    // With ten stars, the pointer at 7 and the star at 2 it takes 10 + 5 = 15 steps. The size is
    // added before the subtraction because these numbers have no sign and mustn't go below 0.
    turning = every(0.06, [this, left = size + (star + size - pointer) % size]() mutable {
      if (left--) {
        pointer = (pointer + 1) % ui.star.size();
        return addSelect(ui.star[pointer]);
      }
      breathShow(ui.star[pointer]);
      // Asks the model as it is now, which may have changed during the turning.
      ui.draw->setEnabled(shown().price > 0);
      turning = {};
    });
  }
  void turn() {
    if (shown().owned < shown().price) return refuse(StarCompass::glowItem);
    request(ui.draw, 0);
  }
};
const ActView<StarCompassPage> page{{.name = "StarCompass", .layout = "StarCompass"}};
}  // namespace
