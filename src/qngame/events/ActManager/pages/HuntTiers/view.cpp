/*
 * Two pages share one list of prizes for hunts, and differ in where they lead the player and how a
 * prize is requested. HuntPage draws the count, the figure and the rows, and calls showButton() of
 * the derived page for each row it draws. One page leaves its button to showDeal(), while the
 * other sends a message of its own once the prize is ready.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/HuntTiers/HuntTiers.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
using Tier = HuntTiers::Tier;

/// A page with prizes for hunting treasure. Each page decides which hunts count.
class HuntPage : public ActPage<HuntTiers> {
 protected:
  struct Line {
    W dest, btn_lq, getFlag;
    AwardList awards;
  };

 private:
  struct {
    RowList<Line, Tier> stage_list;
    W lab_xbcnt, leftModelNode;
  } ui = bound();

 protected:
  explicit HuntPage(std::string_view treasure, const CellOptions& cells = {}) {
    ui.stage_list.onDraw([this, treasure, cells](Line& line, const Tier& tier) {
      const i64 hunts = shown().hunts;
      const i64 needs = tier.conf->req_times;
      line.dest->setText(text("开启%s%s次", treasure, setTextColorExp(text("%s/%s", hunts, needs), hunts >= needs)));
      line.awards.show(itemsOf(tier.goods), cells);
      showButton(line, tier);
    });
  }
  // Reached only through the row callback. It must not be called in the constructor of HuntPage,
  // when the derived part doesn't exist yet.
  virtual void showButton(const Line& line, const Tier& tier) = 0;

 private:
  /// Beside the list stands what the table names for the group, or else the icon of its last prize.
  void showBest(const HuntTiers& now) {
    constexpr double middle = 220;
    const Value& figure = getAct().staged("left_effect_cfg")[now.group];
    // The figure of the previous group has to go even if the new group has only an icon.
    removeFigure(ui.leftModelNode);
    // Takes the last tier in the order of the table, so it needs now.tiers and not the sorted copy
    // that show() makes. The picture is cleared if there is a figure, or if there are no tiers to
    // take an icon from.
    ui.leftModelNode->setPictureName(figure || now.tiers.empty() ? "" : getItemIcon(nth(now.tiers.back().goods, 1).itemtype));
    if (figure) showFigure(ui.leftModelNode, literal<PrizeFigure>(figure), middle);
  }
  void show(const HuntTiers& now) override {
    ui.lab_xbcnt->setText(text("已累计寻宝：%s", setTextColorExp(text("%s次", now.hunts), now.hunts > 0)));
    showBest(now);
    // Sorting a copy keeps the model in the order of the table. A row's place therefore says
    // nothing about its prize, which is identified by tier.operation.
    auto tiers = now.tiers;
    sortByClaim(tiers, [](auto& tier) { return tier.claim; });
    ui.stage_list.show(std::move(tiers));
  }
};

/// Counts every treasure hunt.
class ActSubType_42 : public HuntPage {
  struct {
    W btn_go;
  } ui = bound();

 public:
  ActSubType_42() : HuntPage("宝藏") {
    constexpr i64 hunt = 74000001;
    // The layout is shared with ActTypeRXQB, whose class doesn't touch this button, so this page
    // shows it itself.
    ui.btn_go->setVisible(true);
    ui.btn_go->clicked = [this] { leadTo(hunt); };
  }

 private:
  void showButton(const Line& line, const Tier& tier) override {
    showDeal(line.btn_lq, tier, {.ready = "领取奖励"}, "寻宝次数不足无法领取");
  }
};
const ActView<ActSubType_42> merged{{.layout = "ActTypeRXQB"}};

/// Counts only treasure draws. Its prizes have a message of their own.
class ActTypeRXQB : public HuntPage {
 public:
  ActTypeRXQB() : HuntPage("卧龙宝藏", {.bgPath = "common_item_bg_1.png"}) {}

 private:
  void showButton(const Line& line, const Tier& tier) override {
    const W button = line.btn_lq;
    button->setVisible(tier.claim != Claim::Taken);
    line.getFlag->setVisible(tier.claim == Claim::Taken);
    showDeal(button, tier, {"领取奖励", "前往完成", "已领取"}, [this] {
      constexpr i64 draw = 66, drawOnMergedServers = 68;  // pages of the activity hall
      leadTo(TransportUtil::wayTo(SYS_ACTIVITY, the<GameData>().getServerMergetCnt() ? drawOnMergedServers : draw));
    });
    if (!isReady(tier)) return;
    // Set after showDeal(), so that pressing a ready prize sends this page's own message. The
    // button and the number are copied, because line and tier are only references for the time of
    // drawing.
    button->clicked = [button, id = tier.operation] { ::request<c2s::take_rxqb_times_prize>(button, id); };
  }
};
const ActView<ActTypeRXQB> staged;
}  // namespace
