#include "base/chance.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Draws/DrawParts.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"

namespace {
DrawLog getGreatOnes() {  // among all that have been won
  constexpr size_t greatMark = 3;
  auto entries = the<RecordController>().getRecordInfo(RECORD_TYPE_FESTIVAL);
  std::erase_if(entries, [](auto& entry) { return valueAt(entry.data, greatMark) != 1; });
  return entries;
}

/// One of three things shakes for each wish and brings what it has to bring.
class FestivalType13 : public ActPage<Wishes> {
  struct {
    W parts, lab_cost, btnGo;
    std::array<W, 3> item;
  } ui = bound();
  DrawParts parts{*ui.parts, {RECORD_TYPE_FESTIVAL, 50, false, "大奖记录", getGreatOnes}};
  Timer shaking;

 public:
  FestivalType13() {
    listen<&FestivalType13::onResult>();
    onClick<&FestivalType13::wish>(ui.btnGo);
  }
  void onShow() override { parts.onShow(); }

 private:
  void show(const Wishes& now) override {
    parts.show(getAct());
    ui.lab_cost->setText(
        text("<font align=center>消耗:%s<img src ='%s'  valign = center color='#ffffff' width=45 height=45></img>%s</font>",
             getItemName(now.item), getItemIcon(now.item), setTextColorExp(text("%s/%s", now.owned, now.price), now.canWish())));
    ui.btnGo->flash(now.canWish());
  }
  void wish() {
    if (!getAct().festival) return;  // its days are over
    if (!shown().canWish()) return refuse(shown().item);
    parts.holdsBack = !DrawParts::isSkipping();
    request(ui.btnGo, 0);
  }
  void onResult(const Event::PuzzleResult& e) {
    if (!takesResult()) return;
    if (!parts.holdsBack) return celebrate(e);
    shake(ui.item[size_t(below(std::ssize(ui.item)))], e);
  }
  void shake(W thing, const Event::PuzzleResult& e) {
    constexpr double swing = 0.3, rise = 0.5, away = 0.5, all = 4 * swing + rise + away;
    constexpr float height = 120;
    const auto turn = [](double degrees) { return Action::rotateBy(swing, degrees).smooth(); };
    ui.btnGo->setEnabled(false);
    thing->runAction(Action::sequence({turn(15), turn(-30), turn(30), turn(-30), Action::moveBy(rise, 0, -height), Action::show(false),
                                       Action::rotateBy(0, 15), Action::moveBy(0, 0, height), Action::delay(away), Action::show(true)}));
    shaking = after(all, [this, e] { celebrate(e); });
    the<Gains>().waitFor(all);
  }
  void celebrate(const Event::PuzzleResult& e) {
    parts.holdsBack = false;
    parts.showLog();
    ui.btnGo->setEnabled(true);
    showWon(e);
  }
};
const ActView<FestivalType13> page;
}  // namespace
