#include "base/chance.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/Festival/pages/Draws/DrawParts.h"
#include "qngame/events/Festival/pages/Draws/Draws.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"

namespace {
/// Returns those log entries that are about grand prizes.
DrawLog getGrandPrizes() {
  constexpr size_t grandMark = 3;  // the place in the data that holds 1 for a grand prize
  auto entries = the<RecordController>().getRecordInfo(RECORD_TYPE_FESTIVAL);
  std::erase_if(entries, [](auto& entry) { return valueAt(entry.data, grandMark) != 1; });
  return entries;
}

/// For a single wish, one of three lamps shakes before the prize is shown, unless the player skips that.
class FestivalType13 : public ActPage<Wishes> {
  struct {
    W parts, lab_cost, btnGo, btnTen;
    std::array<W, 3> item;
  } ui = bound();
  DrawParts parts{
      *ui.parts,
      {.type = RECORD_TYPE_FESTIVAL, .maxLines = 50, .showsCounts = false, .secondTab = "大奖记录", .ofSecondTab = getGrandPrizes}};
  Timer untilNext;            // runs until the shaking lamp shows its prize, or until the next wish of a series
  i64 wanted = 0;             // how many wishes the last press makes
  i64 left = 0;               // how many of them are still to be made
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
  /// Makes that many wishes one after the other. Their prizes are shown together.
  void begin(i64 wishes) {
    if (untilNext) return;  // the last press still goes on
    wanted = left = wishes;
    won = {.part = Wishes::Ordinary};
    wish();
  }
  /// Sends a single wish, also as part of a series.
  void wish() {
    if (!getAct().festival) return;  // no festival has this page any more
    if (!shown().canWish()) return refuse(shown().item);
    const bool isSingle = wanted == 1;
    constexpr double longest = 2;  // seconds until a distant server has answered
    if (!isSingle) the<Gains>().waitFor(longest);
    parts.holdsBack = isSingle && !DrawParts::isSkipping();  // the log waits until the shaking lamp has shown its prize
    constexpr i64 onlyOperation = 0;
    request(isSingle ? ui.btnGo : ui.btnTen, onlyOperation);
    restUntilAnswer({isSingle ? ui.btnTen : ui.btnGo});  // a press on the other button would begin anew before the prize has come
  }
  /// Makes the next wish of a series, which ends early if the player has too few lamps.
  void goOn() {
    if (shown().canWish())
      wish();
    else
      celebrate();
  }
  void onResult(const Event::PuzzleResult& e) {
    constexpr double moment = 0.1;  // seconds until the used lamp has left the bag
    if (!acceptResult()) return;
    won.part = std::min(won.part, e.part);  // Great if any of the prizes is a great one
    won.awards.insert(won.awards.end(), e.awards.begin(), e.awards.end());
    --left;
    if (left > 0)
      untilNext = after(moment, [this] { goOn(); });
    else if (parts.holdsBack)  // a single wish: the lamp shakes before it shows the prize
      shake(ui.item[size_t(below(std::ssize(ui.item)))]);
    else
      celebrate();
  }
  void shake(W lamp) {
    constexpr double swing = 0.3;
    constexpr double rise = 0.5;
    constexpr double away = 0.5;
    constexpr double all = 4 * swing + rise + away;
    constexpr float height = 120;
    const auto turn = [](double degrees) { return turnToStop(swing, degrees); };
    ui.btnGo->setEnabled(false);
    lamp->runAction(Action::sequence({turn(15), turn(-30), turn(30), turn(-30), moveOff(rise, 0, -height), Action::show(false),
                                      Action::rotateBy(0, 15), Action::moveBy(0, 0, height), Action::delay(away), Action::show(true)}));
    untilNext = after(all, [this] { celebrate(); });
    the<Gains>().waitFor(all);
  }
  void celebrate() {
    parts.holdsBack = false;
    parts.showLog();
    ui.btnGo->setEnabled(true);
    constexpr int perLine = 5, asManyAsFit = 0;
    showPrizesOf(won, wanted > 1 ? perLine : asManyAsFit);
  }
};
const ActView<FestivalType13> page;
}  // namespace
