/*
 * Draws the rewards for points as bars, the chains of goals as a list, and the next reward on its
 * own. show hands over the lists, whose callbacks read the shown state and the act's table, and
 * showNext picks the first reward not yet taken. A reward is known by its place, which must mean
 * the same in prizes and in extra_cfg.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/Carnival/Carnival.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 合服狂欢.
class ActSubType_112 : public ActPage<Carnival> {
  using Row = Carnival::Row;
  struct Node {
    W self, back, pro, req;
    AwardList awards;
  };
  struct Line {
    W desc, prize, btn;
  };
  struct {
    RowList<Node, size_t> rewards;
    RowList<Line, Row> list;
    W proIcon, value, nextIcon, btnGet;
  } ui = bound();
  // Empty until the first show, so the comparison in showNext then always differs and the list
  // scrolls once.
  std::optional<size_t> shownNext;  // the place of the reward that was shown as the next one

 public:
  ActSubType_112() {
    ui.rewards.onDraw([this](Node& node, size_t i) { drawReward(node, i); });
    ui.list.onDraw([this](Line& line, const Row& row) {
      line.desc->setText(textOf(row.chain->desc, row.step->req_value) +
                         setTextColorExp(text("(%s/%s)", row.have, row.step->req_value), row.have >= row.step->req_value));
      addGloabItemToNode(line.prize, nth(itemsOf(row.goods), 1), {.icon = row.step->prize_icon});
      showGoal(line.btn, row, {"领取奖励", "前往", "已完成"}, row.chain->jump_id);
    });
  }

 private:
  const std::vector<Carnival::Reward>& rewards() const { return getAct().table<Carnival::Reward>("extra_cfg"); }
  void show(const Carnival& now) override {
    // The rows hold places rather than rewards, because drawReward also needs the requirements of
    // the neighbours.
    std::vector<size_t> places(now.prizes.size());
    for (size_t i = 0; i < places.size(); ++i) places[i] = i;
    ui.rewards.show(std::move(places));
    // Only this copy of the chains is sorted; the prizes keep the order of the table, or their
    // places would no longer match rewards().
    auto rows = now.rows;
    sortByClaim(rows, &Row::claim);
    ui.list.show(std::move(rows));
    ui.proIcon->setPictureName(std::string(getAct()["pro_icon"].text("")));
    showNext(now);
  }
  void showNext(const Carnival& now) {
    const auto at = std::ranges::find_if(now.prizes, [](auto& prize) { return prize.claim != Claim::Taken; });
    const bool any = at != now.prizes.end();
    const size_t place = any ? size_t(at - now.prizes.begin()) : 0;
    const bool isOther = shownNext != place;
    shownNext = place;
    if (isOther) ui.rewards.scrollTo(place);
    for (W part : {ui.value, ui.nextIcon}) part->setVisible(any);
    showDeal(ui.btnGet, any ? *at : nearest(now.prizes, std::ssize(now.prizes)), {"领取大礼", "领取大礼", "已领完"}, "狂欢值不足");
    if (!any) return;
    const auto& reward = rewards()[place];
    ui.value->setText(setTextColorExp(text("%s/%s", now.points, reward.req_times), now.points >= reward.req_times));
    ui.nextIcon->setPictureName(reward.prize_icon);
  }
  /// How full a bar is, in percent: half full once the points reach `middle`.
  static double filledPart(double points, double low, double middle, double high) {
    if (points <= low) return 0;
    // Needs high above middle, so the requirements must rise from one reward to the next.
    if (points > middle) return 50 + 50 * (points - middle) / (high - middle);
    return 50 * (points - low) / (middle - low);
  }
  /// Each reward has a bar, which is half full when its requirement is met. The next bar begins halfway between the two requirements.
  void drawReward(Node& node, size_t i) {
    const auto& all = rewards();
    const auto at = [&](size_t n) { return double(nth(all, i64(n) + 1).req_times); };
    const double here = at(i);
    // With requirements 100 and 200, the bars span 0 to 150 and 150 to 250. At 120 points the
    // first is at 50 + 50 * 20 / 50 = 70 percent, and the second is still empty.
    const double low = i ? (at(i - 1) + here) / 2 : 0;
    const double high = i + 1 < all.size() ? (here + at(i + 1)) / 2 : here + (here - low);  // the last bar has two equal halves
    // Points beyond the bar's end give more than 100, hence the cap: 200 points in a bar with
    // middle 100 and end 150 come to 150 percent.
    node.pro->setProgress(std::min(filledPart(double(shown().points), low, here, high), 100.), 100);
    node.req->setText(text("%s", all[i].req_times));
    const bool isLast = i + 1 == all.size();
    node.back->setPictureName(isLast ? "msa_pic_18.png" : "msa_pic_17.png");
    node.awards.show(itemsOf(all[i].award), {.taken = shown().prizes[i].claim == Claim::Taken});
    node.self->redDot = isReady(shown().prizes[i]);
  }
};
const ActView<ActSubType_112> page;
}  // namespace
