#include "qngame/growth/ChangeJob/view/ClassChangePage.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// The hero's class change: reached tasks count at once, and the player claims the rewards one by one.
class HeroChangeJobView : public ClassChangePage {
  struct {
    W btnGet;
  } ui = bound();

 public:
  HeroChangeJobView() {
    ui.btnGet->setVisible(true);
    onClick<&HeroChangeJobView::takeReward>(ui.btnGet);
  }

 private:
  void show(const ClassChange& now, const Step& step) override {
    ClassChangePage::show(now, step);
    const auto& reward = now.reward;
    ui.btnGet->setText(reward.refusal.empty() ? "立即领取" : reward.refusal == "已满级" ? reward.refusal : text("%s阶领取", reward.stage));
    ui.btnGet->flash(reward.refusal.empty());
  }
  Strip getStrip() const override { return {std::clamp<i64>(shown().stage - 6, 0, 4) + 1, 11}; }
  std::string getGains(const Step&) const override { return ""; }
  std::vector<Item> getAwards() const override {
    const auto& who = the<MainHeroData>();
    if (!shown().reward.item) return {};
    return {{.item_type = getMainPlayerEquip(shown().reward.item, {who.job, who.sex})}};
  }
  void takeReward() {
    const auto& refusal = shown().reward.refusal;
    if (!refusal.empty()) return the<TipController>().showTip(refusal);
    request<c2s::hero_take_lw_equip>(ui.btnGet);
  }
  void leadTo(const Task& task, W) override { TransportUtil::leave(getWindow(), task.jump); }
  void raise(const Step&) override { send<c2s::hero_finish_turn_post>(); }
};
const GrowthPages<HeroChangeJobView> page{ClassChange::kinds[1], {.layout = "ChangeJobView"}};
}  // namespace
