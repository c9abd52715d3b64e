/*
 * Reacts to a successful breakthrough of the player or the hero. If it begins a new stage, a
 * window shows the title with its attributes, and for the player a flag is kept until the windows
 * are closed, when the title flies to its place. The level is read from the character's data, so
 * it must be up to date before the event comes.
 */
#include "qngame/growth/JingJie/JingJieController.h"

#include "core/data/levels.h"
#include "qngame/growth/JingJie/Breakthrough.h"
#include "qngame/shared/character/RoleController.h"

static const Controller<JingJieController> controller{210};

void JingJieController::onSuccess(const Event::OPTION_SUC& e) {
  if (e.opt_id != OP_JINGJIE_SUC && e.opt_id != OP_HERO_JINGJIE_SUC) return;
  const bool hero = e.opt_id == OP_HERO_JINGJIE_SUC;
  const CharacterData& who = characterOf(hero);
  // With three levels to a stage, levels 1, 4 and 7 begin one: 4 % 3 is 1, while 5 and 6 only add
  // layers.
  const bool isNewStage = who.jingJieLevel % levelsOfStage == 1;
  if (isNewStage) {
    if (!hero) titleIsNew = true;
    const auto row = rowOfLevel(table<JingjieData>(), who.jingJieLevel);
    the<RoleController>().showGetTitleView({.img_title_path = getJingJieTitleImgByType(who.jingJieLevel),
                                            .getPicPath = "ui/jpg/jingjie/st_jj_up_title.png",
                                            .btnText = hero ? "英雄穿戴" : "角色穿戴",
                                            .words = text("境界%s重", numberOfStage(realmStageOf(who.jingJieLevel))),
                                            .attr_id = row ? row->attribute_id + who.job * 10000 : 0,  // the ids differ by job
                                            .job = who.job});
  }
}
/// Once all windows are closed, shows how the player's new title flies to its place above the head.
void JingJieController::wearNewTitle(const Event::UICloseEnd&) {
  if (!titleIsNew || the<ViewManager>().isWindowOpen()) return;
  // Cleared before the view opens, so that closing that view later doesn't start it again.
  titleIsNew = false;
  the<ViewManager>().open("TitleFlyView");
}

std::string JingJieController::getJingJieTitleImgByType(i64 level) { return level > 0 ? text("scene_jingjie_%s.png", level) : ""; }
i64 JingJieController::getJingJieTitleEffectByType(i64 level) {
  const auto row = rowOfLevel(table<JingjieData>(), level);
  return row ? row->look : 0;
}
