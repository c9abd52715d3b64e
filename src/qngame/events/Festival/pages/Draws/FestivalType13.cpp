#include "base/chance.h"
#include "core/ui/format.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Draws/DrawParts.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"

namespace {
DrawLog getGreatOnes() {  // the best prizes in the log
  constexpr size_t greatMark = 3;
  auto entries = the<RecordController>().getRecordInfo(RECORD_TYPE_FESTIVAL);
  std::erase_if(entries, [](auto& entry) { return valueAt(entry.data, greatMark) != 1; });
  return entries;
}

/// For each wish, one of three lamps shakes and then shows its prize.
class FestivalType13 : public ActPage<Wishes> {
  struct {
    W parts, lab_cost, btnGo, btnTen;
    std::array<W, 3> item;
  } ui = bound();
  DrawParts parts{*ui.parts, {RECORD_TYPE_FESTIVAL, 50, false, "大奖记录", getGreatOnes}};
  Timer shaking;
  i64 wanted = 0, left = 0;   // wanted: wishes requested by the last press; left: how many of them are still to be made
  Event::PuzzleResult won{};  // the prizes of these wishes so far

 public:
  FestivalType13() {
    listen<&FestivalType13::onResult>();
    onClick<&FestivalType13::begin>(ui.btnGo, 1);
    onClick<&FestivalType13::begin>(ui.btnTen, 10);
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
  /// Makes several wishes one after the other. Their prizes are shown together, and no lamp shakes.
  void begin(i64 wishes) {
    if (shaking) return;  // the last prize hasn't appeared yet
    wanted = left = wishes;
    won = {Wishes::Ordinary};
    constexpr double longest = 3;
    if (wanted > 1) the<Gains>().waitFor(longest);
    wish();
  }
  void wish() {
    if (!getAct().festival) return;  // no festival has this page
    if (!shown().canWish()) return refuse(shown().item);
    parts.holdsBack = wanted == 1 && !DrawParts::isSkipping();
    request(wanted == 1 ? ui.btnGo : ui.btnTen, 0);
    restUntilAnswer({wanted == 1 ? ui.btnTen : ui.btnGo});  // the other button would stop the series
  }
  void onResult(const Event::PuzzleResult& e) {
    constexpr double moment = 0.1;  // seconds until the used lamp has left the bag
    if (!takesResult()) return;
    won.part = std::min(won.part, e.part);
    won.awards.insert(won.awards.end(), e.awards.begin(), e.awards.end());
    if (--left > 0)
      shaking = after(moment, [this] {
        if (shown().canWish())
          wish();
        else
          celebrate();
      });
    else if (parts.holdsBack)
      shake(ui.item[size_t(below(std::ssize(ui.item)))]);
    else
      celebrate();
  }
  void shake(W thing) {
    constexpr double swing = 0.3, rise = 0.5, away = 0.5, all = 4 * swing + rise + away;
    constexpr float height = 120;
    const auto turn = [](double degrees) { return Action::rotateBy(swing, degrees).smooth(); };
    ui.btnGo->setEnabled(false);
    thing->runAction(Action::sequence({turn(15), turn(-30), turn(30), turn(-30), Action::moveBy(rise, 0, -height), Action::show(false),
                                       Action::rotateBy(0, 15), Action::moveBy(0, 0, height), Action::delay(away), Action::show(true)}));
    shaking = after(all, [this] { celebrate(); });
    the<Gains>().waitFor(all);
  }
  void celebrate() {
    parts.holdsBack = false;
    parts.showLog();
    ui.btnGo->setEnabled(true);
    constexpr int side = 5;
    showWon(won, wanted > 1 ? side : 0);
  }
};
const ActView<FestivalType13> page;
}  // namespace
