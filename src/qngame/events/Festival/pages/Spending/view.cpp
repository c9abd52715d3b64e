/*
 * Shows the prizes for spent diamonds in two lists, one for today and one for the whole festival,
 * whose rows share draw(). A touch on an item reaches press(), which requests the row's prize if
 * it is ready and otherwise explains the item.
 */
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/Spending/SpendRewards.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 消费有礼.
class FestivalType19 : public ActPage<SpendRewards> {
  using Row = SpendRewards::Row;
  struct Line {
    std::array<W, 3> awarditem, isget;
    W lab_diamond, pro;
  };
  struct {
    RowList<Line, Row> daylist, alllist;
    std::array<W, 2> big_icon;
    W lab_lz_cost;
  } ui = bound();
  bool hasScrolled = false;

 public:
  FestivalType19() {
    for (auto* list : {&ui.daylist, &ui.alllist}) list->onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  void show(const SpendRewards& now) override {
    const auto& [types, nums] = literal<SpendRewards::Best>((*getAct().conf)[getAct().stage]["big_award_show"]);
    showInPlaces(ui.big_icon, itemsOf(goodsIn(types, nums)), {.bgPath = ""});
    ui.daylist.show(now.today);
    ui.alllist.show(now.total);
    ui.lab_lz_cost->setText(text("<font align=center>累计消费钻石：<font color='#41db22'>%s</font></font>", now.spent));
    // show() can run again with new numbers, and another scroll would pull the lists away from
    // where the player has moved them.
    if (hasScrolled) return;
    hasScrolled = true;
    scrollToOffer(ui.daylist);
    scrollToOffer(ui.alllist);
  }
  /// Scrolls to the first prize that is ready. If there is none, to the next prize; if all are taken, to the end.
  static void scrollToOffer(RowList<Line, Row>& list) {
    const auto& rows = list.data();
    constexpr std::ptrdiff_t inSight = 4;
    // The claims form the outer loop, so a ready prize in row 6 wins over a locked one in row 2.
    // Rows 0 to 3 need no scrolling; row 4 is the first that moves the list.
    for (Claim wanted : {Claim::Ready, Claim::Locked})
      if (const auto at = std::ranges::find(rows, wanted, &Row::claim); at != rows.end()) {
        if (at - rows.begin() >= inSight) list.scrollTo(size_t(at - rows.begin()));
        return;
      }
    list.scrollToEnd();
  }
  void draw(Line& line, const Row& row) {
    const auto items = itemsOf(row.goods);
    for (size_t i = 0; i < line.awarditem.size(); ++i) {
      const W slot = line.awarditem[i];
      slot->setVisible(i < items.size());
      line.isget[i]->setVisible(i < items.size() && row.claim == Claim::Taken);
      // Must follow the visibility calls, which hide surplus slots; items[i] would be past the end
      // for these.
      if (i >= items.size()) continue;
      // The handler runs after draw() has returned, so it holds its own copies of the row and the
      // item.
      addGloabItemToNode(slot, items[i], {.bgPath = "", .onClickFunc = [this, slot, row, item = items[i]] { press(slot, row, item); }});
      slot->flash(isReady(row));
    }
    line.lab_diamond->setText(text("<font><img src='common_diamond.png' color=#ffffff></img>%s</font>", row.diamonds));
    line.pro->setProgress(row.bar, 100);
  }
  void press(W slot, const Row& row, const Item& item) {
    constexpr i64 explainedByPages[] = {26, 31};    // a touch on these items opens a page about boss blasts instead of a tip
    constexpr i64 freeBlasts = 1, aboutBlasts = 2;  // pages
    // Comes first, so that a ready prize of type 26 or 31 is claimed and not explained.
    if (isReady(row)) return request(slot, row.operation);
    if (std::ranges::count(explainedByPages, item.item_type))
      return leadTo(TransportUtil::wayTo(SYS_BOSSBLAST2, ask(Ask::getFreeVipBossBlastCount{}) > 0 ? freeBlasts : aboutBlasts));
    the<TipController>().showItemCommTips(item);
  }
};
const ActView<FestivalType19> page;
}  // namespace
