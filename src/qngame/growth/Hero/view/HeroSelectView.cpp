#include "base/chance.h"
#include "core/data/language.h"
#include "core/ui/view.h"
#include "qngame/growth/Hero/HeroController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/LookChoice.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/FightStage.h"
#include "qngame/world/Skill/SkillConsts.h"

namespace {
/// A figure in the first weapon and armour of its job.
StageFigure figureOf(i64 look) {
  constexpr i64 maleWarrior = 11;
  if (!look) look = maleWarrior;
  const i64 job = look / 10;
  const i64 sex = look % 10;
  // the item type of a weapon contains the job, that of clothes the sex, too
  const i64 weapon = 1010030 + job * 1000;
  const i64 clothes = weapon + 10000 + sex;
  return {.body = lookOfClothes(getItemData(clothes)->animation, sex), .weapon = getItemData(weapon)->animation, .scale = 0.8f};
}
StageFigure placedAt(StageFigure who, float x, float y, Direction direction) {
  who.x = x;
  who.y = y;
  who.direction = direction;
  return who;
}

/// Lets the player choose a hero. Meanwhile the player's figure and the candidate show the skill that they would cast together.
class HeroChoice : public BaseView {
  struct Skill {
    W icon;
  };

 protected:
  struct {
    W closeBtn, btnSure, btnHelp, fightContainer, skillName, skillDes, desBG, curSelect, curSelectJob, releaseTime;
    Skill skillItem;
  } ui = bound();
  void onClose() override { ask(Ask::startToDoTask{}); }  // ends the pause of auto-battle
  i64 getLook() const { return choice.getLook(); }
  i64 getJob() const { return choice.getJob(); }
  virtual void onChoice() {}  // called when the player has chosen another job or sex

 public:
  HeroChoice() {
    ask(Ask::stopRoute{});  // while this is open, auto-battle fights only monsters nearby, and doesn't walk on
    choice.onNote([](i64 job) { return the<MainHeroData>().exists() && the<MainHeroData>().job == job ? "当前" : ""; });
    choice.onChange([this] { refresh(); });
  }

 protected:
  void begin(i64 firstJob) {
    choice.choose(firstJob, Male + Female - the<MainPlayData>().sex);  // the other sex than the player's
    replay();
    rounds = every(2, [this] { replay(); });
  }

 private:
  void refresh() {
    const auto skill = getMagicByLv(getSkill());
    ui.skillItem.icon->setPictureName(std::string(skill->icon));
    ui.skillName->setText(std::string(skill->name));
    ui.skillDes->setText(text("%s%s", skill->desc, skill->getSpecial()));
    onChoice();
    const bool hasBegun{rounds};  // begin() plays the first skill itself
    if (hasBegun) replay();       // shows the skill at once, without waiting for the next round
  }
  i64 getSkill() const { return comboSkillOf(getJob(), the<MainPlayData>().job); }
  void replay() {
    auto& stage = ui.fightContainer->own<FightStage>();
    if (!monster) {
      monster = stage.add({.body = 3101, .x = 186, .y = 70, .scale = 0.8f});
      player = stage.add(placedAt(figureOf(the<MainPlayData>().look), 60, 10, DIRECTION_RIGHT_UP));
    }
    if (shownLook != getLook()) {
      shownLook = getLook();
      stage.remove(hero);
      hero = stage.add(placedAt(figureOf(getLook()), 312, 10, DIRECTION_LEFT_UP));
    }
    stage.cast(player, monster, getSkill());
    stage.cast(hero, monster, getSkill());
  }
  LookChoice& choice = root().own<LookChoice>();
  i64 shownLook = 0, player = 0, hero = 0, monster = 0;
  Timer rounds;
};

/// The choice of the first hero. If the player waits too long, the selected one comes.
class HeroSelectView : public HeroChoice {
 public:
  HeroSelectView() {
    onClick<&HeroSelectView::confirm>(ui.btnSure);
    for (W ofReselection : {ui.closeBtn, ui.btnHelp, ui.curSelect, ui.curSelectJob}) ofReselection->setVisible(false);
  }
  void updateView() {
    constexpr Job jobs[] = {Warrior, Mage, Taoist};
    begin(oneOf(jobs));
    countDown();
    clock = everySecondShown([this] { countDown(); });
  }

 private:
  void onChoice() override { secondsLeft = patience; }
  void countDown() {
    --secondsLeft;
    ui.releaseTime->setText(text("<font color='#33cc33'>%s秒</font> 后自动选择", secondsLeft));
    if (secondsLeft <= 0) confirm();
  }
  void confirm() {
    close();
    open(Open::guide_force_hero{getLook()});  // this popup activates the hero
  }
  static constexpr i64 patience = 30;
  i64 secondsLeft = patience;
  Timer clock;
};
const View<HeroSelectView> first{{.order = UI_ORDER_TIP, .style = Style::Modal, .comes = Comes::InTurn, .allwayAlive = true}};

/// Gives the player's hero another job.
class HeroReSelectView : public HeroChoice {
 public:
  HeroReSelectView() {
    onClick<&HeroReSelectView::confirm>(ui.btnSure);
    onClick<&HeroReSelectView::explain>(ui.btnHelp);
    ui.releaseTime->setVisible(false);
  }
  void updateView() {
    std::vector<i64> others{Warrior, Mage, Taoist};
    std::erase(others, the<MainHeroData>().job);
    begin(oneOf(others));
  }

 private:
  void onChoice() override {
    const bool hasHero = the<MainHeroData>().exists();
    const bool isSameLook = hasHero && the<MainHeroData>().look == getLook();
    ui.closeBtn->setVisible(hasHero);
    ui.btnHelp->setVisible(hasHero);
    ui.desBG->setVisible(!hasHero);
    ui.curSelectJob->setVisible(isSameLook);
    ui.btnSure->setVisible(!isSameLook);
    ui.curSelect->setVisible(!isSameLook && hasHero);
    ui.curSelect->setText(text("选择职业:%s", JOB_NAME(getJob())));
  }
  void explain() { the<TipController>().showTextTips(lang(518)); }
  void confirm() {
    the<TipController>().showConfirm(
        this,
        {.text = text(
             "<font align=center>当前选择英雄职业为：<font color = '#00ff00'>%s</font><br/>重新选择后英雄保留所有装备以及属性！</font>",
             JOB_NAME(getJob())),
         .onFirst = [this] {
           the<HeroController>().reselect(getLook());
           close();
         }});
  }
};
const View<HeroReSelectView> again{{.layout = "HeroSelectView", .style = Style::Modal}};

/// Announces that the chosen hero is on the way. The hero also comes if the player closes this popup.
class guide_force_hero : public BaseView {
  struct {
    W pro;
  } ui = bound();

 public:
  void updateView(const Open::guide_force_hero& how) {
    ask(Ask::stopRoute{});  // while this is open, auto-battle fights only monsters nearby, and doesn't walk on
    ui.pro->setProgress(100, 100);
    end = after(3, [this] { close(); });
    if (how.look) the<HeroController>().activate(how.look);
  }
  void onClose() override { ask(Ask::startToDoTask{}); }  // ends the pause of auto-battle

 private:
  Timer end;
};
const View<guide_force_hero> coming{{.order = UI_ORDER_TIP, .style = Style::Modal}};
}  // namespace
