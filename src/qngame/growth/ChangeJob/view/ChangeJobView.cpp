#include "core/data/levels.h"
#include "qngame/growth/ChangeJob/view/ClassChangePage.h"
#include "qngame/growth/ChangeJob/view/StageWords.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
struct CfgEtc {
  i64 zz_yz_rate;
};

/// The player's class change: the player commits each task, and gets all rewards with the stage.
class ChangeJobView : public ClassChangePage {
  struct {
    W middleBG, goToZhuanShen, skill_icon, skill_des, imgCurStageBig;
  } ui = bound();

 public:
  ChangeJobView() {
    for (W only : {ui.middleBG, ui.goToZhuanShen, ui.skill_icon}) only->setVisible(true);
    ui.goToZhuanShen->clicked = [] { TransportUtil::go(SYS_ROLE, 3); };  // the page of reincarnation
    ui.skill_des->setText(text("[防御压制] %s<br/>[转职制裁] %s", ChangeJobConst::ZHICAI_TXT_FORMAT(constants<CfgEtc>().zz_yz_rate),
                               ChangeJobConst::ZHICAI_TXT_FORMAT2));
  }

 private:
  void show(const ClassChange& now, const Step& step) override {
    ClassChangePage::show(now, step);
    std::string words;  // the stage, one letter below the other
    const std::string stage = now.stage ? numberOfStage(now.stage) + "阶" : "";
    for (auto letter : StringToTable(stage)) words += std::string(letter) + "<br/>";
    ui.imgCurStageBig->setText(words);
  }
  StageLook getStageLook(i64 stage) const override {
    constexpr i64 lastOfJobs = 5;  // above this stage, all jobs share a picture
    return {.back = stage > lastOfJobs ? text("changeJob_%s.png", stage) : text("changeJob_%s_%s.png", the<MainPlayData>().job, stage)};
  }
  Strip getStrip() const override {
    constexpr i64 count = 4;
    // The list begins with the reached stage. Only at stage 13 it begins with the one before: a quirk of this page without further reason.
    const i64 first = shown().stage == 13 ? 12 : shown().stage;
    const i64 lastFirst = std::max<i64>(shown().top - count + 1, 1);  // a later start would leave gaps at the end of the list
    return {within(first, 1, lastFirst), count};
  }
  bool isClosed(i64 stage) const override { return stage > shown().stage + 1; }
  std::string getGains(const Step& step) const override {
    const auto rows = table<TurnPostData>();
    const auto now = rowOfLevel(rows, std::max<i64>(shown().stage, 1));
    if (step.top) return gainsOf(*now, 0, 0);  // the whole values, as there is no next stage to gain from
    return gainsOf(*rows.find(shown().stage + 1), now->phy_limit, now->phy_cd_reduce);
  }
  std::vector<Item> getAwards() const override {
    std::vector<Item> awards;
    if (const auto row = table<TurnPostData>().find(std::min(shown().stage + 1, shown().top)))
      for (i64 type : row->award_item_types) awards.push_back({.item_type = type});
    return awards;
  }
  bool mayRise() const override { return std::ranges::all_of(shown().tasks, &Task::committed); }
  void leadTo(const Task& task, W button) override {
    constexpr i64 secondTrial = 202, secondStage = 2;  // secondTrial: a type of tasks; the first trial is of another type
    const bool isTrialOfSecondStage = task.type == secondTrial && shown().stage + 1 == secondStage;
    if (!isTrialOfSecondStage) return showSources(button, task.jump);
    send<c2s::enter_zz_chall_fb>(secondStage);
    closeOnArrival();
  }
  void raise(const Step&) override { send<c2s::finish_turn_post>(); }
};
const GrowthPages<ChangeJobView> page{ClassChange::kinds[0], {}};
}  // namespace
