#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TargetPrizes/TargetPrizes.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page 全民挑战 or 助力目标.
class ActTypeQMTZ : public ActPage<TargetPrizes> {
  using Row = TargetPrizes::Row;
  using Group = TargetPrizes::Group;
  struct Tab {
    W self, name;
  };
  struct Line {
    W req_str, req_value, limitCount, btn_lq;
    AwardList awards;
  };
  struct {
    RowList<Tab, const Group*> type_list;
    RowList<Line, Row> stage_list;
    W img_top_bg;  // the picture behind the heading
  } ui = bound();
  const float tabsFrom = ui.type_list->x;

 public:
  ActTypeQMTZ() {
    ui.type_list.onDraw([this](Tab& tab, const Group* group) {
      tab.name->setText(group->btnName);
      tab.self->redDot = shown().hasReady(*group->index);
    });
    ui.type_list.onSelect([this](const Group* group) { choose(*group); });
    ui.stage_list.onDraw([this](Line& line, const Row& row) { draw(line, row); });
  }

 private:
  void show(const TargetPrizes& now) override {
    if (!TargetPrizes::isChallenge(getAct())) adornAssist();
    ui.type_list.show(now.groups);
    if (const auto chosen = ui.type_list.selected())
      choose(**chosen);
    else
      ui.type_list.selectFirst([&](const Group* group) { return now.hasReady(*group->index) || group == now.groups.back(); });
  }
  /// The table of 助力目标 may name the picture behind the heading, and move the tabs to the left.
  void adornAssist() {
    ui.type_list->x = tabsFrom - float(getAct()["list_offsetX"].number(0));
    ui.img_top_bg->elsePicture = std::string(getAct().title);
    ui.img_top_bg->setPictureName(std::string(getAct()["top_bg"].text("ui/jpg/open_server_act/st_ops_pic_17.jpg")));
  }
  void choose(const Group& group) {
    std::vector<Row> rows;
    std::ranges::copy_if(shown().rows, std::back_inserter(rows), [&](auto& row) { return row.group == *group.index; });
    sortBySupply(rows, [](auto& row) { return row.conf->index; });
    ui.stage_list.show(std::move(rows));
  }
  void draw(Line& line, const Row& row) {
    const auto [have, need] = progressOf(row);
    line.req_str->setText(row.conf->req_des);
    line.req_value->setText(text("<font align=center>%s</font>", setTextColorExp(text("(%s/%s)", have, need), have >= need)));
    // The number shown for a large supply falls from day to day. After ten days it begins anew.
    constexpr i64 daysOfRound = 10;
    line.limitCount->setText(getSupplyText(row, row.conf->limitNum, row.day % daysOfRound));
    line.awards.show(itemsOf(row.goods));
    drawButton(line.btn_lq, row);
  }
  struct Progress {
    i64 have, need;
  };
  /// The player's progress as the page shows it: levels of samsara as the stages to which they belong.
  static Progress progressOf(const Row& row) {
    constexpr i64 samsara = 87;
    if (row.conf->req_type != samsara) return {row.have, row.conf->req_value};
    return {getLunHuiJieAndStar(row.have).tier, getLunHuiJieAndStar(row.conf->req_value).tier};
  }
  /// The button takes a prize that is ready. Before that, it leads to where the player can earn the prize, unless none are left.
  void drawButton(W button, const Row& row) {
    const i64 link = (*std::ranges::find(shown().groups, row.group, &Group::index))->jump_id;
    showGoal(button, row, {"领取奖励", row.isSoldOut() ? "已领完" : "前往完成", "已领取"}, link);
    if (row.isSoldOut()) button->setEnabled(false);
    button->clicked = [this, button, row, link] {
      if (the<BagController>().pakageIsFull()) return refuse("你背包已满，请整理");
      if (!isReady(row)) return leadTo(link);
      take(button, row);
    };
  }
  void take(W button, const Row& row) {
    const bool hasOwnMessage = TargetPrizes::isChallenge(getAct());
    if (hasOwnMessage)
      ::request<c2s::take_target_prize>(button, row.group, row.conf->index);
    else  // on ActSubType_105, the other page of this class
      request(button, row.operation);
  }
};
const ActView<ActTypeQMTZ> challenge, assist{{.name = "ActSubType_105"}};
}  // namespace
