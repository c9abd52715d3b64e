#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/PrizeFigure.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/HuntTiers/HuntTiers.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
class ActTypeRXQB : public ActPage<HuntTiers> {
  using Tier = HuntTiers::Tier;
  struct Line {
    W dest, btn_lq;
    AwardList awards;
  };
  struct {
    RowList<Line, Tier> stage_list;
    W lab_xbcnt, btn_go, leftModelNode;
  } ui = bound();

 public:
  ActTypeRXQB() {
    constexpr i64 hunt = 74000001;
    ui.btn_go->setVisible(!isDraw());
    ui.btn_go->clicked = [this] { leadTo(hunt); };
    ui.stage_list.onDraw([this](Line& line, const Tier& tier) {
      const i64 needs = tier.conf->req_times;
      line.dest->setText(
          text("开启%s%s次", isDraw() ? "卧龙宝藏" : "宝藏", setTextColorExp(text("%s/%s", shown().hunts, needs), shown().hunts >= needs)));
      line.awards.show(itemsOf(tier.goods));
      if (isDraw())
        showDeal(line.btn_lq, tier, {"领取奖励", "前往完成", "已领取"},
                 [this] { leadTo(the<GameData>().getServerMergetCnt() ? "@use,3,35,68" : "@use,3,35,66"); });
      else
        showDeal(line.btn_lq, tier, {.ready = "领取奖励"}, [] { refuse("寻宝次数不足无法领取"); });
      if (isReady(tier) && isDraw())
        line.btn_lq->clicked = [button = line.btn_lq, id = tier.operation] {
          button->rest();
          send<c2s::take_rxqb_times_prize>(id);
        };
    });
  }

 private:
  bool isDraw() const { return getName() == "ActTypeRXQB"; }  // only the treasure draw counts, else every hunt
  void show(const HuntTiers& now) override {
    ui.lab_xbcnt->setText(text("已累计寻宝：%s", setTextColorExp(text("%s次", now.hunts), now.hunts > 0)));
    showFigure(ui.leftModelNode, literal<PrizeFigures>(getAct()["figure"]), 0);
    auto tiers = now.tiers;
    sortByClaim(tiers, [](auto& tier) { return tier.claim; });
    ui.stage_list.show(std::move(tiers));
  }
};
const ActView<ActTypeRXQB> staged, merged{{.name = "ActSubType_42"}};
}  // namespace
