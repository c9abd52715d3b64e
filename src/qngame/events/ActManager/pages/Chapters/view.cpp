/*
 * Draws the list of chapters and, for the chosen one, its goals, the prize for the whole chapter,
 * a figure or picture, and a button that leads to the deals. show() refills the list and settles
 * which chapter is chosen; choose() then draws the rest for that chapter. The handlers look
 * chapters up by number in shown() when they run. Taking a prize only sends a request: nothing
 * here marks a row as taken.
 */
#include <numeric>

#include "core/data/time.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/Chapters/Chapters.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 屠龙至尊.
class TuLongZhiZunAct : public ActPage<Chapters> {
  using Row = Chapters::Row;
  struct Part {
    W self, partName, icon, flag;
  };
  struct Line {
    W des, btnGet;
    AwardList awards;
  };
  struct {
    RowList<Part, i64> part_list;  // its data are the numbers of the chapters
    RowList<Line, Row> targetList;
    W modelNode, img_equip_big, showItem, showDes, targetFlag, btnGo;
  } ui = bound();

 public:
  TuLongZhiZunAct() {
    ui.part_list.onDraw([this](Part& part, i64 n) {
      const auto& chapter = nth(*shown().chapters, n);
      part.partName->setText(chapter.title.value_or(""));
      part.icon->setPictureName(chapter.icon);
      // prizes holds one entry for each chapter in the order of the table, so the n-th belongs to
      // chapter n.
      part.flag->setVisible(nth(shown().prizes, n).claim == Claim::Taken);
      part.self->redDot = shown().hasReady(n);
    });
    ui.part_list.onSelect([this](i64 n) { choose(n); });
    ui.part_list.onClick([this](i64 n) {
      const i64 from = nth(*shown().chapters, n).unlocksOn();
      // A click on a locked chapter ends here with the day on which it unlocks, and the selection
      // stays. For an open_day of 5, that day is 4.
      if (shown().day < from) return refuse(text("开服第%s天开启", from));
      ui.part_list.select(n);
    });
    ui.targetList.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  std::string getTimeText() const override {
    const double now = getAct().player->now();
    if (now >= getAct().end) return getAct().getTimeText();
    const auto left = Time::getDHMSByTime(getAct().end - now);
    // 93784 seconds are 1 day, 2 hours, 3 minutes and 4 seconds; with less than a day left, the
    // days are left out. The time is a double, so the cast drops a fraction of a second.
    return text("活动时间:<font color='#00bd16'>%s%02d时%02d分%02d秒</font>", left.day ? text("%2d天", left.day) : "", left.hour, left.min,
                i64(left.sec));
  }
  void show(const Chapters& now) override {
    List chapters(now.chapters->size());
    std::iota(chapters.begin(), chapters.end(), 1);
    i64 newest = 1;  // the last chapter that has begun by today
    // With open days 1, 3 and 5, day 4 gives chapter 2. Chapter 3 can already be clicked then, but
    // isn't chosen by itself yet.
    for (i64 n : chapters)
      if (now.day >= nth(*now.chapters, n).open_day) newest = n;
    ui.part_list.show(std::move(chapters));
    // A chapter chosen before stays chosen and is drawn again with the new numbers. Otherwise the
    // first match is the lowest chapter with a ready prize, or newest if there is none: hasReady()
    // is false for chapters that begin after today, so none beyond newest can match.
    if (const auto chosen = ui.part_list.selected())
      choose(*chosen);
    else
      ui.part_list.selectFirst([&](i64 n) { return now.hasReady(n) || n == newest; });
  }
  void choose(i64 n) {
    const auto& now = shown();
    const auto& chapter = nth(*now.chapters, n);
    std::vector<Row> rows;
    std::ranges::copy_if(now.rows, std::back_inserter(rows), [n](auto& row) { return row.chapter == n; });
    // a goal no longer counts if the player has less again since taking its prize
    const auto isFinished = [](auto& row) { return row.claim == Claim::Taken && row.have >= row.conf->req_value; };
    // goalsTaken() looks at the claim alone, so the prize of the chapter can be ready while this
    // text shows 4/5. Both counts must be taken before rows is moved into the list.
    const i64 finished = std::ranges::count_if(rows, isFinished);
    const i64 all = std::ssize(rows);
    sortByClaim(rows, [](auto& row) { return row.claim; });
    ui.targetList.show(std::move(rows));
    showPrize(nth(now.prizes, n));
    showModel(chapter.modelId.value_or(0));
    showPicture(chapter.modelId ? "" : chapter.picture.value_or(""));
    ui.showDes->setText(text("<font align=center>%s进度：%s</font>", chapter.title.value_or(""),
                             setTextColorExp(text("%s/%s", finished, all), finished == all)));
    // leads to the packs of the day with the chapter's number
    ui.btnGo->clicked = [this, toDeals = text("%s,%s", chapter.jum_act.value_or(TransportUtil::wayTo(SYS_ACTIVITY, 2)), n)] {
      leadTo(toDeals);
    };
  }
  /// Shows how the hero would look in these clothes, or how the player would as long as there is no hero.
  void showModel(i64 clothes) {
    const bool hasHero = characterOf(OfHero).getAttr(ROLEATTRIB_LOOK) != 0;
    const CharacterData& who = characterOf(hasHero ? OfHero : OfPlayer);
    const auto row = getItemData(getMainPlayerEquip(clothes, {who.job, who.sex}));
    addRoleShowOnView(ui.modelNode, {.bodyId = row ? row->animation : 0, .sex = who.sex});
  }
  /// Shows the large picture of a chapter without clothes. It floats up by 20 pixels and down again, in 0.8 seconds each.
  void showPicture(const std::string& name) {
    ui.img_equip_big->setPictureName(name);
    if (!name.empty()) runArrowAction(ui.img_equip_big, {.x = 0, .y = 10, .time = 0.4});
  }
  void showPrize(const Row& prize) {
    static constexpr i64 wholeChapter = 0;  // instead of one of its goals
    CellOptions how;
    if (isReady(prize)) how.onClickFunc = [this, n = prize.chapter] { ::request<c2s::take_target_prize>(ui.showItem, n, wholeChapter); };
    addGloabItemToNode(ui.showItem, nth(itemsOf(prize.goods, prize.forHero), 1), how);
    ui.showItem->redDot = isReady(prize);
    ui.showItem->flash(isReady(prize));
    ui.targetFlag->setVisible(prize.claim == Claim::Taken);
  }
  // Only rows of goals may come here, because conf is null in the rows for whole chapters.
  void draw(Line& line, const Row& row) {
    line.awards.show(itemsOf(row.goods));
    line.des->setText(text("%s<br/>%s", row.conf->req_des,
                           setTextColorExp(text("(%s/%s)", row.have, row.conf->req_value), row.have >= row.conf->req_value)));
    showGoal(line.btnGet, row, {"领取奖励", "前往完成", "已领取"}, nth(*shown().chapters, row.chapter).jump_id);
    if (isReady(row))
      line.btnGet->clicked = [button = line.btnGet, row] {
        // The list is sorted by claim, so a line's place doesn't tell the goal. Operation 305
        // gives 305 % 100 = 5, goal 5 of chapter 3, which works as long as a chapter has fewer
        // than 100 goals.
        const i64 target = row.operation % Chapters::perChapter;  // its number in the chapter
        ::request<c2s::take_target_prize>(button, row.chapter, target);
      };
  }
};
const ActView<TuLongZhiZunAct> page;
}  // namespace
