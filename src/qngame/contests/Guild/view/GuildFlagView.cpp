/*
 * Shows the flag's life, today's best and the prizes of the tiers, and begins the defence. show
 * redraws all this from a FlagDefence, and begin sends the request and leaves the closing of the
 * page to the arrival in the dungeon.
 */
#include "qngame/contests/Guild/FlagDefence.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"

namespace {
struct ActivityRuleLanguageData {
  std::string_view desc;
};
class GuildFlagView : public FactsView<FlagDefence> {
  struct Line {
    W wave, state;
    AwardList awards;
  };
  struct {
    W rules, life, best, btnBegin;
    RowList<Line, FlagDefence::Tier> tiers;
  } ui = bound();

 public:
  GuildFlagView() {
    constexpr i64 rules = 512;
    // Row 512 must be in the table, since it is used without a check.
    ui.rules->setText(std::string(table<ActivityRuleLanguageData>().find(rules)->desc));
    onClick<&GuildFlagView::begin>(ui.btnBegin);
    ui.tiers.onDraw([](Line& row, const FlagDefence::Tier& tier) {
      row.wave->setText(text("击退%s波", tier.wave));
      row.state->setText(tier.isReached ? "<font color='#00ff00'>已达成</font>" : "未达成");
      row.awards.show(asWorn(tier.prize));
    });
  }

 private:
  void show(const FlagDefence& now) override {
    ui.life->setText(text("战旗生命：%s", now.flagLife));
    // best counts tiers from 1, and 0 means that none is reached today, so nth must not be asked
    // then.
    ui.best->setText(now.best ? text("今日最佳：%s波", nth(now.tiers, now.best).wave) : "今日尚未守旗");
    ui.btnBegin->grey = !now.canBegin;
    ui.btnBegin->flash(now.canBegin && !now.best);
    ui.tiers.show(now.tiers);
  }
  void begin() {
    if (!shown().canBegin) return refuse(shown().canBegin);
    request<c2s::guild_flag_defend>(ui.btnBegin);
    closeOnArrival();
  }
};
constexpr i64 badge = 101354000;
const View<GuildFlagView> page;
const Badges badges{[] {
  // Lit under the same condition as the flashing button, so it goes out once the first round is
  // won.
  the<FactsController>().addBadge(badge, [] {
    const FlagDefence now(myself());
    return now.canBegin && !now.best;
  });
}};
}  // namespace
