#include "core/ui/sample.h"
#include "qngame/screen/Bubbles/VipActiveController.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/trade/Privileges/tequanController.h"
#include "qngame/world/Scene/FightStage.h"

namespace {
/// What draws the eye to a stage of the gifts for members: the best thing in it, or a fight.
enum Praise { Thing, Shield, Blows, Patience };
constexpr Praise praises[] = {Thing, Shield, Blows, Patience};

class guide_vipzc_view : public BaseView {
  struct {
    W tipNode1, itemNode, fightContainer, topPic, itemName;
  } ui = bound();
  i64 stage = 0, hero = 0, monster = 0;
  Praise praise = Thing;
  double shown = 0;  // seconds of the fight
  Timer next;

 public:
  guide_vipzc_view() { onClick<&guide_vipzc_view::go>(ui.tipNode1); }
  void updateView(const Open::guide_vipzc_view& how) {
    stage = how.stage ? how.stage : the<VipActiveController>().getVipActiveStage();
    if (stage < 1 || stage > std::ssize(getVipStages())) return close();
    const VipStage& gift = getVipStages()[size_t(stage - 1)];
    praise = praises[size_t(stage - 1) % std::size(praises)];
    ui.topPic->setText(text("VIP%s专享礼包", gift.vipLevel));
    const Item best = itemsOf(gift.awards.front()).front();
    addGloabItemToNode(ui.itemNode, best);
    ui.itemName->setText(getItemNameTxt(best.item_type));
    for (W part : {ui.itemNode, ui.itemName}) part->setVisible(praise == Thing);
    ui.fightContainer->setVisible(praise != Thing);
    next.stop();
    if (praise == Thing) return;
    fight();
    next = every(pause(), [this] { fight(); });
  }

 private:
  double pause() const { return praise == Blows ? 0.3 : 1; }
  void enter(FightStage& scene) {
    constexpr i64 warrior = 10, beast = 3112;
    constexpr float floor = -38, size = 0.55f;  // below the title
    const i64 sex = the<MainPlayData>().look % 10;
    hero = scene.add({.body = plainBody(warrior + std::max<i64>(1, sex)),
                      .weapon = 1011590,
                      .x = 70,
                      .y = floor,
                      .direction = DIRECTION_RIGHT,
                      .scale = size});
    monster = scene.add({.body = beast, .x = 190, .y = floor, .direction = DIRECTION_LEFT, .scale = size});
  }
  void fight() {
    constexpr i64 shield = 54;
    auto& scene = ui.fightContainer->own<FightStage>();
    if (!scene.has(hero)) enter(scene);
    shown += pause();
    switch (praise) {
      case Thing: return;
      case Shield:
        if (shown == 4) scene.dealBuffEffect(hero, shield, true);
        if (shown == 8) scene.dealBuffEffect(hero, shield, false), shown = 3;
        return scene.doAttack(monster);
      case Blows: scene.say(monster, "-65000", Color::RED); return scene.doAttack(hero);
      case Patience:
        if (shown >= 4) scene.doAttack(monster);
    }
  }
  void go() { open(Open::VipActive{stage}); }
};
const View<guide_vipzc_view> view{{.order = UI_ORDER_MAIN + 1,
                                   .style = Style::None,
                                   .comes = Comes::Beside,
                                   .stays = offerStays,
                                   .allwayAlive = true,
                                   .isSilent = silent}};
const Sample sample{Open::guide_vipzc_view{.stage = 1}};
const Promotion gift{BUTTON_VIPZC, "guide_vipzc_view", 3, [] { return the<VipActiveController>().getVipActiveStage() > 0; }};
}  // namespace
