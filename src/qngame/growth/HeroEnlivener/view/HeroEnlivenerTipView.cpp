#include "core/ui/view.h"
#include "qngame/growth/HeroEnlivener/HeroEnlivenerController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Scene/FightStage.h"
#include "qngame/world/Skill/SkillController.h"

namespace {
using namespace HeroEnlivenerConst;

/// A skill of the soul: explains it, shows it on a small stage, and leads to its book.
class HeroEnlivenerTipView : public BaseView {
  struct {
    W skill_name, level, desc1, btnGoto, fightContainer;
  } ui = bound();

 public:
  HeroEnlivenerTipView() {
    listen<&HeroEnlivenerTipView::onSkill>();
    onClick<&HeroEnlivenerTipView::readOrBuyBook>(ui.btnGoto);
  }
  void updateView(const Open::HeroEnlivenerTipView& how) {
    updateSkillID(nth(HEROENLIVENER_GOD_SKILL_INDEX, within(how.index, 1, std::ssize(HEROENLIVENER_GOD_SKILL_INDEX))));
  }

 private:
  /// Explains the skill, and performs it on the stage again and again.
  void updateSkillID(const SoulSkill& wanted) {
    shown = wanted;
    const auto known = the<SkillController>().getHeroSkillInfo(shown.skill);
    const i64 level = known ? known->level : 0;
    const auto row = getShownSkill(shown.skill, level);
    ui.skill_name->setText(std::string(row->name));
    ui.skill_name->lettering = text("hys_skill_name_%s_%s.png", shown.skill, std::max<i64>(level, 1));
    ui.level->setText(level ? text("LV.%s", level) : "");
    ui.desc1->setText(std::string(row->desc));
    const bool isTop = level >= SOUL_SKILL_MAX_LEVEL;
    const char* const action = level ? "升级" : "永久激活";
    ui.btnGoto->setText(isTop ? "已满级" : action);
    ui.btnGoto->setEnabled(!isTop);
    perform();
    showcase = every(getBeat(), [this] { perform(); });
  }
  double getBeat() const { return shown.skill == frenzy ? 0.3 : 1; }  // seconds between two blows
  void addFigures(FightStage& stage) {
    constexpr i64 clothes = 1021691, weapon = 1011650;
    const auto& who = the<MainHeroData>();
    hero = stage.add({.body = lookOfClothes(wornLook(clothes, who.job), who.sex),
                      .weapon = wornLook(weapon, who.job),
                      .x = 110,
                      .y = 40,
                      .direction = DIRECTION_RIGHT});
    monster = stage.add({.body = 3112, .x = 350, .y = 40, .direction = DIRECTION_LEFT});
  }
  void perform() {
    auto& stage = ui.fightContainer->own<FightStage>();
    if (!hero) addFigures(stage);
    clock += getBeat();
    const i64 attacker = shown.skill == frenzy ? hero : monster;
    stage.doAttack(attacker);
    if (shown.skill == frenzy)
      strike(stage);
    else if (shown.skill == rousing)
      strengthen(stage);
    else
      stage.say(hero, "武魂吸收伤害", Color::GREEN);
  }
  void strike(FightStage& stage) const {
    constexpr int blow = 10000106;
    stage.say(monster, "-65000", Color::RED);
    ui.fightContainer->effect(blow);
  }
  /// Runs once a second. Shows attack and both kinds of defence rising one after the other, and falling again.
  void strengthen(FightStage& stage) const {
    constexpr i64 buff = 54;
    constexpr std::string_view gains[] = {"攻击 +10000-15000", "物防 +5000-10000", "魔防 +5000-10000"};
    const auto second = size_t(clock);
    if (second == 1) {
      constexpr int strengthening = 79249;
      ui.fightContainer->effect(strengthening);
      stage.dealBuffEffect(hero, buff, true);
    }
    if (second >= 1 && second <= std::size(gains)) stage.say(hero, std::string(nth(gains, second)), Color::GREEN);
    if (second == 5) stage.dealBuffEffect(hero, buff, false);
  }
  void onSkill(const Event::SkillInfoChange& e) {
    const auto skill = std::ranges::find(HEROENLIVENER_GOD_SKILL_INDEX, e.magic_type, &SoulSkill::skill);
    if (skill != HEROENLIVENER_GOD_SKILL_INDEX.end()) updateSkillID(*skill);
  }
  /// Reads the skill's book if it is in the bag; otherwise opens the shop that sells it.
  void readOrBuyBook() {
    if (const auto books = the<BagController>().getItemDataByTypeId(shown.req_item_type); !books.empty()) {
      the<BagController>().useItem(books.front());
      return;
    }
    TransportUtil::leave(*this, shown.jump);
  }
  SoulSkill shown{};
  double clock = 0;  // for how many seconds the figures have been fighting
  i64 hero = 0, monster = 0;
  Timer showcase;
};
const View<HeroEnlivenerTipView> tip{{.style = Style::Prop}};
}  // namespace
