/*
 * Shows two privileged bosses side by side, one panel for each tier. updateView fills both panels
 * from their config rows and runs again whenever the player's facts change, so attempts,
 * conditions and buttons stay current. A press on a button goes through enter, which repeats the
 * checks.
 */
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The page of the bosses for VIPs and for holders of the month card.
class BossTqView : public BossBase {
  struct Panel {
    W self, rate, bossName, modelNode, labDrops, condition1, condition2, btnEnter;
    AwardList awardList;
  };
  struct {
    Panel img1, img2;
  } ui = bound();

 public:
  BossTqView() { listen<&BossTqView::onFacts>(); }
  void updateView() {
    showTier(ui.img1, BossSystemConst::PRIVILEGED_TIERS[0]);
    showTier(ui.img2, BossSystemConst::PRIVILEGED_TIERS[1]);
  }

 private:
  void onFacts(const Event::FactsChange&) { updateView(); }
  void showTier(Panel& panel, i64 tier) {
    const auto& row = BossSystemConst::X_CFG(tier);
    const auto monster = getMonster(row.monster_id);
    const i64 left = getTqUseCount(tier).left();
    const bool met{meetTheTqCondition(tier)};
    const auto colour = [](bool good) { return good ? "#00bd16" : "#ff0000"; };
    panel.self->setPictureName(std::string(row.bgPath));
    panel.rate->setPictureName(std::string(row.rate));
    panel.bossName->setText(text("%s[%s级]", monster->name, monster->level));
    showBossModel(panel.modelNode, row.monster_id);
    const auto drops = dropsOf(row.monster_id);
    // Hides the heading when the boss has no drops to list below it.
    panel.labDrops->setVisible(!drops.empty());
    panel.awardList.show(drops);
    panel.condition1->setText(text("<font align=left>挑战次数：<font color=%s>%s次</font>", colour(left), left));
    panel.condition2->setText(text("<font align=left>进入条件：<font color=%s>%s</font>", colour(met), row.req_str));
    // The dot and the grey exclude each other: 2 attempts left with the condition unmet gives a
    // grey button without a dot.
    panel.btnEnter->redDot = left && met;
    panel.btnEnter->grey = !left || !met;  // a press says why
    onClick<&BossTqView::enter>(panel.btnEnter, panel.btnEnter, tier);
  }
  void enter(W button, i64 tier) {
    constexpr i64 levels = 1, cards = 3;  // pages of the membership
    // Leads to the membership page if the condition is the sole obstacle. With no attempts left,
    // joining wouldn't help, so just the challenge below answers.
    if (getTqUseCount(tier).left() && !meetTheTqCondition(tier)) TransportUtil::go(SYS_VIP, tier == 1 ? levels : cards);
    challenge<c2s::enter_privilege_boss>(button, canFightTqBoss(tier), tier);  // also says what the player lacks
  }
};
const View<BossTqView> view;
}  // namespace
