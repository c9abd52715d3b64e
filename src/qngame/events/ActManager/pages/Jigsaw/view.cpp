#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "platform/draw/pictures.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Jigsaw/Jigsaw.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Gains.h"
#include "qngame/shared/tips/Success.h"

namespace {
/// The page 拼图有礼 or a festival's 节日拼图.
class ActSubType_95 : public ActPage<Jigsaw> {
  struct {
    std::array<W, 8> part, whole;  // each part is a small window, through which players see their piece of a whole picture
    W itemBig, doneMark, cost, btnDo, btnGet;
    AwardList awards;
  } ui = bound();
  i64 marked = 1;            // the part with the frame
  Timer wandering, slowing;  // wandering: moves the frame from part to part; slowing: makes the frame slower after a while
  /// Runs from the press until the part lights and the prize comes: meanwhile, the page stays as it was, and its button does nothing.
  Timer lighting;

 public:
  ActSubType_95() {
    listen<&ActSubType_95::onResult>();
    onClick<&ActSubType_95::go>(ui.btnDo);
    ui.btnGet->clicked = [this] {
      the<TipController>().showTipJumpView({.parent = ui.btnGet, .id = getAct()["jump_id"].number(), .offx = 400});
    };
  }

 private:
  void show(const Jigsaw& now) override {
    if (lighting) return;  // light() shows the new state
    const CellOptions plain{.bgPath = ""};
    addGloabItemToNode(ui.itemBig, itemOf(now.conf().prize()), plain);
    ui.doneMark->setVisible(now.done);
    ui.awards.show(itemsOf(now.conf().items2), plain);
    const i64 puzzle = std::min(now.current, std::ssize(*now.puzzles));
    for (i64 n = 1; n <= now.parts; ++n) {
      W part = nth(ui.part, n);
      W pictureBehind = nth(ui.whole, n);
      part->setPictureName(getAct().festival ? text("fs_yp_%s_%s.png", puzzle, n)
                                             : text("ui/jpg/open_server_act/ptdl_%s_%s_%s.png", getAct().id, puzzle, n));
      pictureBehind->setPictureName(text("puzzle_scene_%s.jpg", puzzle));
      const bool hasOwnPicture = the<Pictures>().has(part->picture);
      pictureBehind->visible = !hasOwnPicture;
      (hasOwnPicture ? part : pictureBehind)->grey = !now.done && !now.isLit(n);
    }
    const Goods& cost = now.conf().cost();
    ui.cost->setText(
        text("<font align='center'>消耗%s：<img src ='%s'  valign = center color='#ffffff' width=45 height=45></img> %s</font>",
             getItemName(cost.itemtype), getItemIcon(cost.itemtype),
             setTextColorExp(text("%s/%s", now.owned, cost.num), now.owned >= cost.num)));
    ui.btnDo->setText(now.isWhole() ? "领取大奖" : "点亮拼图");
    ui.btnDo->lettering = now.isWhole() ? "fs_text_10.png" : "fs_text_1.png";
    ui.btnDo->grey = now.done;
    ui.btnDo->flash(now.isRed(getAct()));
  }
  void go() {
    if (lighting) return;
    if (const Can can = shown().canGo(); !can) return refuse(can);
    constexpr i64 takePrize = 0, lightPart = 1;
    if (shown().isWhole()) return request(ui.btnDo, takePrize);
    constexpr double patience = 3;  // seconds after which the page shows its present state even without an answer
    lighting = after(patience, [this] { show(shown()); });
    request(ui.btnDo, lightPart);
  }
  W partAt(i64 n) { return nth(ui.part, n); }
  void markNext() {  // the frame runs around the picture, as the parts are numbered
    removeSelect(partAt(marked));
    marked = marked % Jigsaw::parts + 1;
    addSelect(partAt(marked));
  }
  /// The frame runs around three times, slows down, and stays at the part that was lit.
  void onResult(const Event::PuzzleResult& e) {
    if (!acceptResult()) return;
    const bool hasLitPart = e.part >= 1 && e.part <= Jigsaw::parts;
    if (!hasLitPart) {
      removeSelect(partAt(marked));  // the great prize was taken: the next picture begins dark
      return showPrizesOf(e);
    }
    // in seconds
    constexpr double untilPrize = 2;
    constexpr double quick = 0.03;
    constexpr double threeRounds = 3 * double(Jigsaw::parts) * quick;
    the<Gains>().waitFor(untilPrize);
    ui.btnDo->flash(false);
    lighting = after(untilPrize, [this, e] { light(e); });
    wandering = every(quick, [this] { markNext(); });
    slowing = after(threeRounds, [this, part = e.part, start = marked] {
      while (marked != start) markNext();  // a device that draws slowly has left out some of the quick steps
      slowDown(part);
    });
  }
  void slowDown(i64 part) {
    constexpr double slow = 0.15;
    wandering = every(slow, [this, part] {
      markNext();
      if (marked == part) wandering.stop();
    });
  }
  void light(const Event::PuzzleResult& e) {
    lighting.stop();
    show(shown());
    shine(partAt(e.part));
    showPrizesOf(e);
  }
};
const ActView<ActSubType_95> hall, festival{{.name = "FestivalType06"}};
}  // namespace
