/*
 * A small window that advertises the current stage of the members' gifts, either with a glowing
 * item or with a short looping fight. updateView() picks the Praise for the stage, shows the
 * matching nodes and, for a fight, starts a timer that calls fight() at each beat. fight() puts
 * the two figures on the stage when they are missing and plays one beat. A click opens the VIP
 * window.
 */
#include "qngame/Privileges/tequanController.h"
#include "qngame/Scene/FightStage.h"
#include "qngame/VipActive/VipActiveController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/view/quiet.h"

namespace {
/// How a stage of the gifts for members is praised: by a thing that glows, or by a fight that shows what it does.
struct Praise {
  enum Fight { None, Shield, Blows, Patience } fight;
  i64 weapon;  // shown where nobody fights, its combat power told; 0: none
  std::string_view title;
};
constexpr Praise praises[] = {{Praise::None, 1011590, "专享神兵"},
                              {Praise::Shield, 0, "专享护盾"},
                              {Praise::Blows, 1011590, "专享切割"},
                              {Praise::Patience, 0, "专享减伤"}};

class guide_vipzc_view : public BaseView {
  struct {
    W tipNode1, effectNode, fightContainer, topPic, fightNum;
  } ui = bound();
  const Praise* praise = nullptr;
  i64 hero = 0, monster = 0;
  double shown = 0;  // seconds of the fight
  Timer next;

 public:
  guide_vipzc_view() { onClick<&guide_vipzc_view::go>(ui.tipNode1); }
  void updateView() {
    const i64 stage = std::max<i64>(1, the<VipActiveController>().getVipActiveStage());
    // Stages count from 1 and wrap around: stage 4 takes index 3, stage 5 index 0 again. The lower
    // bound of 1 above keeps the index from going negative.
    praise = &praises[size_t(stage - 1) % std::size(praises)];
    const bool fights = praise->fight != Praise::None;
    ui.topPic->setText(std::string(praise->title));
    ui.fightNum->setVisible(praise->weapon);
    ui.effectNode->setVisible(!fights);
    ui.fightContainer->setVisible(fights);
    if (const auto row = getItemData(getMainPlayerEquip(praise->weapon))) {
      ui.fightNum->setText(text("战力 +%s", getFightByAttrIds(row->attribute_id)));
      if (!fights) addShowTimeAct(ui.effectNode, row->animation, {.scale = 0.6f});
    }
    // Has to precede the return below, or a fight from an earlier stage would keep beating behind
    // a gift that has none.
    next.stop();
    if (!fights) return;
    // The first beat is played at once, since the timer only brings the following ones.
    fight();
    next = every(pause(), [this] { fight(); });
  }

 private:
  double pause() const { return praise->fight == Praise::Blows ? 0.3 : 1; }
  void enter(FightStage& stage) {
    constexpr i64 warrior = 10, beast = 3112;
    constexpr float floor = -38, size = 0.55f;  // below the title
    const i64 sex = the<MainPlayData>().look % 10;
    // The last digit of the look is the sex; 0 is raised to 1, so the body is never plain 10.
    hero = stage.add({.body = plainBody(warrior + std::max<i64>(1, sex)),
                      .weapon = 1011590,
                      .x = 70,
                      .y = floor,
                      .direction = DIRECTION_RIGHT,
                      .scale = size});
    monster = stage.add({.body = beast, .x = 190, .y = floor, .direction = DIRECTION_LEFT, .scale = size});
  }
  void fight() {
    constexpr i64 shield = 54;
    auto& stage = ui.fightContainer->own<FightStage>();
    // The figures are added only when the stage lacks them, so later beats reuse the same pair.
    if (!stage.has(hero)) enter(stage);
    // Counts seconds, not beats: Blows adds 0.3 each time, the other fights 1.
    shown += pause();
    switch (praise->fight) {
      case Praise::None: return;
      case Praise::Shield:
        if (shown == 4) stage.dealBuffEffect(hero, shield, true);
        // Counted from 0, the shield goes up at 4 and down at 8. Going back to 3 makes the next
        // beat 4, so it rises again one second after it fell.
        if (shown == 8) stage.dealBuffEffect(hero, shield, false), shown = 3;
        return stage.doAttack(monster);
      case Praise::Blows: stage.say(monster, "-65000", Color::RED); return stage.doAttack(hero);
      case Praise::Patience:
        // Both figures stand idle for the first three beats, then the monster strikes at each one.
        if (shown >= 4) stage.doAttack(monster);
    }
  }
  void go() { open(Open::VipActive{}); }
};
const View<guide_vipzc_view> view{{.order = UI_ORDER_MAIN + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
// Offered from stage 1 on; the window's own lower bound only matters if it is updated at stage 0.
const Promotion gift{MODULE_VIPZC, "guide_vipzc_view", 3, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
}  // namespace
