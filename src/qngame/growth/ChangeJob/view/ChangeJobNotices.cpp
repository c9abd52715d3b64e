#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/growth/ChangeJob/view/StageWords.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct CfgEtc {
  i64 boss_default_phy_power;
};

/// Celebrates a new stage of the class change, and lists what it gives.
class ChangeJobSucView : public BaseView {
  struct {
    W title_pic, attrStr, btn_ck;
  } ui = bound();

 public:
  ChangeJobSucView() { onClick<&ChangeJobSucView::close>(ui.btn_ck); }
  void updateView(const Open::ChangeJobSucView& how) {
    const auto& risen = ClassChange::kinds[how.isHero];
    const i64 stage = std::max<i64>(myself().numbers(risen.module)[TURNPOST_STAGE], 1);
    const i64 job = characterOf(how.isHero).job;
    showTitle(ui.title_pic, job, stage);
    if (how.isHero) {
      const auto reached = table<ClassStage>(risen.stages).find(stage);
      return ui.attrStr->setText(reached ? attributesOf(reached->attr_id, job) : "");
    }
    const auto row = table<TurnPostData>().find(stage);
    const auto before = table<TurnPostData>().find(stage - 1);
    if (!row) return;
    const i64 stamina = before ? before->phy_limit : constants<CfgEtc>().boss_default_phy_power;
    ui.attrStr->setText(attributesOf(row->attr_id, job) + gainsOf(*row, stamina, before ? before->phy_cd_reduce : 0));
  }
};
const View<ChangeJobSucView> success{{.order = UI_ORDER_TIP, .style = Style::Modal}};

/// Announces that all tasks of the next stage are reached. Its button leads to the NPC who opens their page. Closes after some seconds.
class ChangeJobReachView : public BaseView {
  struct {
    W model, reachStr, btn_ck;
  } ui = bound();

 public:
  ChangeJobReachView() {
    onClick<&ChangeJobReachView::leadToTasks>(ui.btn_ck);
    root().clicked = [this] { leadToTasks(); };
  }
  void updateView() {
    const auto row = table<TurnPostData>().find(myself().numbers(MODULE_TYPE_TURNPOST)[TURNPOST_STAGE] + 1);
    if (!row) return;
    if (const auto award = getItemData(getMainPlayerEquip(row->award_item)))
      addEffect(ui.model, showEffectOf(award->animation), {.scale = 0.8f});
    ui.reachStr->setText(text("转职%s目标全部达成<font color='#00ff00'>(4/4)</font>", nameOfClassStage(row->level)));
  }

 private:
  void leadToTasks() {
    constexpr i64 teacher = 76;  // the NPC who opens the window with the tasks
    TransportUtil::leave(*this, TransportUtil::wayToPlace(teacher));
  }
};
const View<ChangeJobReachView> reached{{.order = UI_ORDER_TIP, .style = Style::None, .comes = Comes::InTurn, .stays = 5}};
}  // namespace
