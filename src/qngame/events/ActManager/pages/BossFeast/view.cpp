/*
 * Shows the boss of the feast with its drops and the state of the feast, and sends the player to
 * the fight. The text and the button both follow from the BossFeast given to show, and join checks
 * the shown one again before its request.
 */
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/BossFeast/BossFeast.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The page 魔神降世.
class ActTypeMSXS : public ActPage<BossFeast> {
  struct {
    W model, name, when, btnGo;
    AwardList dropList;
  } ui = bound();

 public:
  ActTypeMSXS() { onClick<&ActTypeMSXS::join>(ui.btnGo); }

 private:
  void show(const BossFeast& now) override {
    const i64 boss = now.conf->monster_type;
    if (const auto row = getMonster(boss)) {
      addModelInWidget(ui.model, row->look);
      ui.name->setText(text("Lv.%s  %s", row->level, row->name));
    }
    std::vector<Item> drops;
    if (const auto shown = getDropShowData(boss))
      for (i64 item : shown->drop_show_item) drops.push_back({.item_type = item, .item_num = 1});
    ui.dropList.show(std::move(drops), {.bgPath = "common_item_high_bg_8.png"});
    ui.when->setText(stateOf(now));
    const bool canFight{now.canFight()};
    ui.btnGo->grey = !canFight;
    ui.btnGo->flash(canFight);
  }
  // The order of the checks matters: a dead boss implies a running feast, so it must be tested
  // first. At the last line, slot is the number of the next feast, counted from 1 as nth expects.
  static std::string stateOf(const BossFeast& now) {
    if (now.isBossDead) return "魔神已被击败";
    if (now.isRunning()) return "魔神已降世";
    if (!now.slot) return "今日已结束";
    return Time::getTimeByString2(nth(now.conf->start_time, now.slot)) + "降世";
  }
  void join() {
    if (const Can can = shown().canFight(); !can) return refuse(can);
    constexpr i64 toFight = 0;  // the page's only operation
    request(ui.btnGo, toFight);
    closeOnArrival();
  }
};
const ActView<ActTypeMSXS> page;
}  // namespace
