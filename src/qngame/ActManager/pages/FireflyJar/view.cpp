/*
 * Shows how full the jar is and offers the deal that empties it. What hangs on the model is filled
 * in by show, while tick writes the time until the next firefly.
 */
#include "core/data/time.h"
#include "qngame/ActManager/ActPage.h"
#include "qngame/ActManager/pages/FireflyJar/FireflyJar.h"

namespace {
class FireflyJarPage : public ActPage<FireflyJar> {
  struct {
    W glow, caught, bar, next, take;
  } ui = bound();

 private:
  void show(const FireflyJar& now) override {
    addGloabItemToNode(ui.glow, {.item_type = now.take.goods.front().itemtype});
    ui.caught->setText(text("%s/%s", now.caught, now.size));
    ui.bar->setProgress(double(now.caught), double(now.size));
    showDeal(ui.take, now.take, {"收下萤火", "瓶子还空着", ""});
  }
  void tick() override {
    const auto& jar = shown();
    // The deal's value is the end of the last whole interval: with 1900, 300 seconds for one and
    // now at 1950, 250 seconds are left. A jar without a stored start is full, so it doesn't get
    // here.
    ui.next->setText(jar.isFull() ? "瓶子满了"
                                  : text("下一只：%s", Time::getMSByTime(double(jar.take.value + jar.seconds) - getAct().player->now())));
  }
};
const ActView<FireflyJarPage> page{{.name = "FireflyJar", .layout = "FireflyJar"}};
}  // namespace
