/*
 * Draws the legend membership: a tab that compares the current level with the next, a tab with the
 * goals and prizes of each chapter, and a tip that presents a level just reached. The tabs receive
 * the player's facts in show and read them again through shown() when a click or a drawn row needs
 * them. Clicks only send requests; levels, counts and prizes are never changed here, so the tabs
 * follow whatever facts come back.
 */
#include <numeric>

#include "base/texts.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/LegendVip/LegendVip.h"

namespace {
// clang-format off
const TabWindow window{{.name = "LegendVipBaseView", .sys_id = {SYS_LEGEND_VIP}, .red_dot = 100010000}, Frame::Window, "传奇会员", {
    {"会  员", "LegendVipView", 100011000},
    {"声  望", "PrestigeView", 100012000}}};
// clang-format on

struct Line {
  W des;
};
/// What a level of the membership gives.
struct LevelPanel {
  W self, name;
  AwardList awardList;
  RowList<Line, std::string> tqDesList;
  // picture is a pattern whose %s takes the level, so that the same panel can show the current
  // level's picture or the next one's.
  void show(std::string_view picture, i64 level) {
    const auto row = table<LegendVipData>().find(level);
    std::vector<std::string> lines;
    for (auto line : split(row ? row->vip_tq_des : "", ";")) lines.emplace_back(line);
    tqDesList.onDraw([](Line& ui, const std::string& line) { ui.des->setText(line); });
    tqDesList.show(std::move(lines));
    // Without a row the lines have been replaced by now, while the name, picture and awards stay
    // as they were.
    if (!row) return;
    name->setPictureName(textOf(picture, level));
    name->setText(std::string(row->name));
    awardList.show(awardsOf(row->prize_types, row->prize_nums));
  }
};

class LegendVipView : public FactsView<LegendVip> {
  struct {
    LevelPanel curView, nextView;
    W flag, arrow, scoreDes, swGetPro, scoreText, dealBtn;
  } ui = bound();

 public:
  LegendVipView() { onClick<&LegendVipView::upgrade>(ui.dealBtn); }

 private:
  // top is the number of rows in the table, so the levels must be numbered from 1 without gaps.
  static bool isTop(const LegendVip& now) { return now.level >= now.top; }
  void show(const LegendVip& now) override {
    showLevels(now);
    showWayUp(now);
  }
  /// Shows what the current level and the next one give. Before the first level and on the last one, there is only one to show.
  void showLevels(const LegendVip& now) {
    const bool hasOnePanel = !now.level || isTop(now);
    // Level 0 has nothing to show, so level 1 stands in as a preview, and the flag below says that
    // it isn't active yet.
    ui.curView.show("legendVip_name_type_1_%s.png", std::max<i64>(1, now.level));
    ui.flag->setPictureName(now.level ? "legendVip_cur_lv.png" : "legendVip_unact.png");
    ui.flag->setText(now.level ? "当前等级" : "未激活");
    ui.arrow->setVisible(!hasOnePanel);
    ui.nextView.self->setVisible(!hasOnePanel);
    constexpr float left = 40;
    // A single panel is centred: in a root 1000 wide, a panel of 400 stands at 300. With two, this
    // one moves to the left edge to make room.
    ui.curView.self->x = hasOnePanel ? (root().width - ui.curView.self->width) / 2 : left;
    // Must follow the line above, as the flag is placed relative to the panel's new position.
    ui.flag->x = ui.curView.self->x + 16;
    if (!hasOnePanel) ui.nextView.show("legendVip_name_type_2_%s.png", now.level + 1);
  }
  /// Shows how much prestige the next level still needs. The button leads to where players earn prestige or, with enough of it, buys the
  /// level.
  void showWayUp(const LegendVip& now) {
    ui.dealBtn->setEnabled(!isTop(now));
    ui.dealBtn->flash(now.canUpgrade());
    if (isTop(now)) {
      ui.scoreDes->setText("传奇会员已满级");
      // There is no further requirement to measure against, so the bar is simply full.
      ui.swGetPro->setProgress(1, 1);
      ui.scoreText->setText(text("%s", now.prestige));
      return ui.dealBtn->setText("已满级");
    }
    // Used without a check, which the return above allows: below the top, level + 1 has a row.
    const auto next = now.next();
    ui.scoreDes->setText(text("再获得<font color='#00ff00'>%s声望</font>即可激活<font color='#ffff00'>%s会员</font>",
                              std::max<i64>(0, next->req_value - now.prestige), next->name));
    // With 130 prestige and 100 required, the text asks for 0 more and the bar stops at 100 of
    // 100, while the numbers below still read 130/100.
    ui.swGetPro->setProgress(double(std::min(now.prestige, next->req_value)), double(next->req_value));
    ui.scoreText->setText(text("%s/%s", now.prestige, next->req_value));
    ui.dealBtn->setText(now.canUpgrade() ? "升级会员" : "获取声望");
  }
  void upgrade() {
    // The same condition picks the button's caption in showWayUp, so the click does what the
    // caption says.
    if (!shown().canUpgrade()) {
      TransportUtil::go(SYS_LEGEND_VIP, 2);  // where players earn prestige
      return;
    }
    send<c2s::up_legend_vip_level>();
    // The tip is tied to a change of the level, not to the click, since the server may still
    // refuse the request.
    restUntilAnswer({ui.dealBtn},
                    ifChanges([] { return LegendVip(myself()).level; }, [] { the<ViewManager>().open("LegendVipUpgradeTip"); }));
  }
};
const View<LegendVipView> membership;

class LegendVipUpgradeTip : public BaseView {
  struct {
    LevelPanel viewBase;
    W btnSure;
  } ui = bound();

 public:
  LegendVipUpgradeTip() { onClick<&LegendVipUpgradeTip::close>(ui.btnSure); }
  // Starts at 1, because level 0 has no row to fill the panel with.
  void updateView() { ui.viewBase.show("legendVip_name_type_2_%s.png", std::max<i64>(1, LegendVip(myself()).level)); }
};
const View<LegendVipUpgradeTip> risen{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

class PrestigeView : public FactsView<Prestige> {
  struct ChapterRow {
    W chapterName;
  };
  struct TargetRow {
    W targetName, des, flag, itemBG, btnJump, condition;
  };
  struct StageRow {
    W item, reqScore, flag;
  };
  struct {
    W labCount, btnGetAll;
    RowList<ChapterRow, i64> chapterList;  // the places of the chapters, from 1
    RowList<TargetRow, Prestige::Target> targetList;
    RowList<StageRow, Prestige::StagePrize> stageAwardList;
  } ui = bound();

 public:
  PrestigeView() {
    ui.chapterList.onDraw([this](ChapterRow& row, i64 place) {
      // A place is not a chapter's type: types may have gaps, so the second place can hold type 3.
      const auto& drawn = nth(shown().chapters, place);
      constexpr std::array<std::string_view, 6> names{"游戏人生", "角色成长", "降妖除魔", "装备达人", "财源滚滚", "养成达人"};
      // Types count from 1, so type 1 takes the first name. After the sixth the names start over,
      // which keeps the index within the array: type 7 takes the first again.
      row.chapterName->setText(std::string(names[size_t(drawn.type - 1) % names.size()]));
      row.chapterName->redDot = drawn.hasPrize();
    });
    ui.chapterList.onSelect([this](i64) { showChapter(); });
    ui.targetList.onDraw([this](TargetRow& row, const Prestige::Target& target) { draw(row, target); });
    ui.stageAwardList.onDraw([this](StageRow& row, const Prestige::StagePrize& prize) { draw(row, prize); });
    onClick<&PrestigeView::takeAll>(ui.btnGetAll);
  }
  void updateView() {
    FactsView::updateView();
    // The base's update comes first, so that the list has its chapters when the first is selected.
    ui.chapterList.selectAt(0);
  }

 private:
  // Until a chapter is selected, the first one stands in. There must be at least one chapter.
  const Prestige::Chapter& chapter() const {
    const auto chosen = ui.chapterList.selected();
    return nth(shown().chapters, chosen ? *chosen : 1);
  }
  void show(const Prestige& now) override {
    List places(now.chapters.size());
    std::iota(places.begin(), places.end(), 1);
    ui.chapterList.show(std::move(places));
    // Without chapters, chapter() would have nothing to refer to.
    if (!now.chapters.empty()) showChapter();
  }
  void showChapter() {
    const auto& c = chapter();
    ui.labCount->setText(text("%s/%s", c.claimed, c.all));
    ui.targetList.show(c.targets);
    // The button only looks disabled; takeAll answers a click on it with a tip.
    ui.btnGetAll->grey = !std::ranges::count(c.targets, Claim::Ready, &Prestige::Target::claim);
    ui.stageAwardList.show(c.prizes);
  }
  void draw(TargetRow& row, const Prestige::Target& target) {
    const auto& goal = *target.row;
    const bool isTaken = target.claim == Claim::Taken;
    const bool isReady = target.claim == Claim::Ready;
    row.targetName->setText(text("目标%s-%s", goal.sub_type, goal.stage));
    row.des->setText(std::string(goal.task_des));
    row.flag->setVisible(isTaken);
    row.itemBG->setVisible(!isTaken);
    // Offered only while the goal is unfinished and its jump_id leads somewhere.
    row.btnJump->setVisible(target.claim == Claim::Locked && TransportUtil::leadsAnywhere(goal.jump_id));
    row.condition->setText(setTextColorExp(text("(%s/%s)", target.have, goal.req_value), target.have >= goal.req_value));
    // The click keeps its own copy of the goal and its state as drawn. A finished goal is claimed
    // by clicking its item; otherwise the click just explains the item.
    addGloabItemToNode(row.itemBG, {.item_type = prestigeItem, .item_num = goal.prize_num}, {.onClickFunc = [goal, isReady] {
                         if (!isReady) return the<TipController>().showItemCommTips(prestigeItem);
                         send<c2s::take_legend_task_prize>(goal.type, List{goal.sub_type});
                       }});
    row.itemBG->flash(isReady);
    row.btnJump->clicked = [this, jump = goal.jump_id] { TransportUtil::leave(getWindow(), jump); };
  }
  void draw(StageRow& row, const Prestige::StagePrize& prize) {
    const auto awards = awardsOf(prize.row->prize_types, prize.row->prize_nums);
    // The icon stands for the first award only, though the server gives all of them. A prize
    // without awards gets an empty item.
    const Item first = awards.empty() ? Item{} : awards.front();
    addGloabItemToNode(row.item, first, {.bgPath = "common_item_bg_3.png", .onClickFunc = [prize, first] {
                                           if (prize.claim != Claim::Ready) return the<TipController>().showItemCommTips(first);
                                           send<c2s::take_legend_stage_prize>(prize.row->type, prize.row->stage);
                                         }});
    // The count comes from the chosen chapter, which is also the one whose prizes are listed. With
    // 12 stages claimed, a prize that requires 10 is coloured as reached and one that requires 15
    // is not.
    row.reqScore->setText(setTextColorExp(text("%s", prize.row->req_num), chapter().claimed >= prize.row->req_num));
    row.item->redDot = prize.claim == Claim::Ready;
    row.flag->setVisible(prize.claim == Claim::Taken);
  }
  // Claims one stage of each finished goal in the chosen chapter. If a goal's next stage has been
  // reached as well, it becomes ready in turn and takes another click.
  void takeAll() {
    List ready;
    for (auto& target : chapter().targets)
      if (target.claim == Claim::Ready) ready.push_back(target.row->sub_type);
    if (ready.empty()) return the<TipController>().showTip("暂无奖励可领取");
    request<c2s::take_legend_task_prize>(ui.btnGetAll, chapter().type, ready);
  }
};
const View<PrestigeView> prestige;
}  // namespace
