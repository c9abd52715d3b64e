/*
 * Shows the tiers of the race with their remaining prizes, the prize for the leader, the leader
 * and the player's own rank. The tiers come from the LevelRace state, but the ranks come from
 * RankController, which show() asks for them. Its two events redraw only the rank part, so the
 * list stays untouched when they arrive.
 */
#include "core/ui/format.h"
#include "qngame/contests/Rank/RankController.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/LevelRace/LevelRace.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 全民冲级 or 战力比拼.
class ActTypeQMCJ : public ActPage<LevelRace> {
  using Row = LevelRace::Row;
  struct Line {
    W req_str, req_value, limitCount, btn_lq;
    AwardList awards;
  };
  struct {
    RowList<Line, Row> stage_list;
    AwardList firstAward;
    W big_bg, req_str_first, headIcon, first_name, rlab_lj;
  } ui = bound();

 public:
  ActTypeQMCJ() {
    listen<&ActTypeQMCJ::onRanks, &ActTypeQMCJ::onOwnRank>();
    ui.stage_list.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  i64 rankType() const { return getAct()["req_rank_type"].number(); }
  void onRanks(const Event::RankDataChange2&) { showRanks(); }
  void onOwnRank(const Event::MyRankChangge&) { showRanks(); }
  void show(const LevelRace& now) override {
    // Sorting works on a copy, because a tier's place in the state's own rows is also the key of
    // its shared count.
    auto rows = now.rows;
    sortBySupply(rows, [](auto& row) { return row.conf->index; });
    ui.stage_list.show(std::move(rows));
    ui.firstAward.show(itemsOf(getAct().table<Goods>("firstAward")), {.bgPath = "common_item_high_bg_8.png"});
    ui.big_bg->setPictureName(std::string(getAct()["view_bg_path"].text("")));
    ui.req_str_first->setText(std::string(getAct()["req_str_first_str"].text("")));
    // Draws what is known of the ranks so far; the events that follow the two queries draw this
    // part again.
    showRanks();
    the<RankController>().query_rank_info(rankType(), 1, 1);
    the<RankController>().query_my_rank_info(rankType());
  }
  void draw(Line& line, const Row& row) {
    // Looked up by the tier's index, as the row's position in the list changes with the supply.
    line.req_str->setText(std::string(getAct()["item_req_str"][row.conf->index].text("")));
    const i64 goal = LevelRace::goalOf(getAct(), *row.conf);
    const i64 needs = row.conf->req_value;
    const std::string reached =
        the<TargetTaskController>().getTheHaveValueDes({.req_type = goal, .req_value = needs, .haveValue = row.have});
    line.req_value->setText(text("<font align=center>%s</font>", setTextColorExp(reached, row.have >= needs)));
    line.limitCount->setText(getSupplyText(row, row.conf->limitNum, shown().day));
    line.awards.show(itemsOf(row.goods), {.bgPath = "common_item_bg_1.png"});
    constexpr i64 experienceDungeon = 35000024;
    showGoal(line.btn_lq, row, {"领取奖励", row.isSoldOut() ? "已领完" : "前往完成", "已领取"},
             getAct()["jump_id"].number(experienceDungeon));
    // With no prizes left, reaching the goal would bring nothing, so the button must not lead
    // there.
    if (row.isSoldOut()) line.btn_lq->setEnabled(false);
  }
  void showRanks() {
    const auto& ranks = the<RankController>().getRankData(rankType());
    // Being first isn't enough: if rank_req_value is 100 and the first player has level 90, the
    // page shows 虚位以待 and no portrait.
    const bool hasLeader = !ranks.empty() && isHighEnoughToLead(ranks.front());
    ui.headIcon->setPictureName(hasLeader ? text("main_head_%s%s.png", ranks.front().profession, ranks.front().sex) : "");
    ui.first_name->setText(hasLeader ? ranks.front().name : "虚位以待");
    constexpr i64 listed = 50;
    const i64 own = the<RankController>().getMyRankData(rankType()).order;
    // An order of 50 still shows 第50名, while 0 and 51 both show 未上榜.
    const bool isListed = own >= 1 && own <= listed;
    ui.rlab_lj->setText(
        text("%s<font color='#00bd16'>%s</font>", getAct()["rank_prefix_str"].text(""), isListed ? text("第%s名", own) : "未上榜"));
  }
  // Levels and power stand in different fields of an entry, so the ranking's type decides which
  // one is compared. Without rank_req_value the bar is 0.
  bool isHighEnoughToLead(const RankEntry& player) const {
    const bool isRaceOfLevels = rankType() == RANK_TYPE_LEVEL;
    if (!isRaceOfLevels && rankType() != RANK_TYPE_COMBAT_POWER) return false;  // other rankings have no leader here
    return (isRaceOfLevels ? player.level : player.value) >= getAct()["rank_req_value"].number(0);
  }
};
const ActView<ActTypeQMCJ> page;
}  // namespace
