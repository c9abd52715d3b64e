#include "core/data/language.h"
#include "core/ui/format.h"
#include "qngame/growth/ForgingSystem/Blessing.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
constexpr i64 oilSources = 10604;
constexpr i64 asksFrom = 6;  // from this luck on, the page asks before a blessing
constexpr int help = 5, risenEffect = 79811;
constexpr double pause = 0.5;  // seconds between automatic blessings

class LuckyView : public GrowthPage<Blessing> {
  struct {
    W equipBox, roleNode, luckyValue, hasPropsNum, imgGold, labNum, btnEnter, btnAuto, cbAuto, tips, btnAdd;
  } ui = bound();

 public:
  LuckyView() {
    using Me = LuckyView;
    onClick<&Me::blessOrStop>(ui.btnEnter);
    onClick<&Me::switchAutomatic>(ui.btnAuto);
    onClick<&Me::showBuying>(ui.cbAuto);
    ui.tips->clicked = [] { the<TipController>().showTextTips(lang(help)); };
    ui.btnAdd->clicked = [this] {
      const bool isListed = !TransportUtil::openLinks(oilSources).empty();  // the owner's table may lack this list
      showSources(ui.btnAdd, isListed ? oilSources : getItemData(BAG_ITEM_TYPE_ID_ZFY)->bottom_id);
    };
  }
  void onShow() override {
    if (!kind.hero) the<BlessingTip>().setMainEquipLucky(false);  // removes the icon and the badge that invite the player to this page
  }
  void onHide() override { stop(); }

 private:
  void show(const Blessing& now, const Step& step) override {
    const bool hasWeapon = now.weapon.item_type;
    const auto showTip = [weapon = now.weapon] { the<TipController>().showItemCommTips(weapon, {.hideboth = true}); };
    addGloabItemToNode(ui.equipBox, now.weapon, {.not_showJob = true, .onClickFunc = showTip});
    addRoleShowOnView(ui.roleNode, plainFigure(now.weapon));
    ui.luckyValue->setText(hasWeapon ? std::to_string(step.level) : "");
    if (hasWeapon) showChange(now.weapon.item_id, step.level);
    ui.hasPropsNum->setText(Color::getColorTxt("#54b85e", std::to_string(myself().owned(BAG_ITEM_TYPE_ID_ZFY))));
    ui.btnEnter->flash(step.isReady());
    showBuying();
  }
  /// The player or the hero in their armour, with the weapon that is to be blessed. Ordinary pieces stand in for missing ones.
  RoleShow plainFigure(const Item& weapon) const {
    const auto& who = characterOf(kind.hero);
    const Wearer wearer{who.job, who.sex};
    const auto armour = the<BagController>().getHasWearEquipByPos(POSITION_ARMOR, kind.worn);
    RoleShow figure{.sex = who.sex, .job = who.job};
    putOn(figure, armour ? armour->item_type : ordinaryPieceAt(POSITION_ARMOR, wearer));
    putOn(figure, weapon.item_type ? weapon.item_type : ordinaryPieceAt(POSITION_WEAPON, wearer));
    return figure;
  }
  void showChange(i64 weapon, i64 luck) {
    const bool isOtherWeapon = std::exchange(lastWeapon, weapon) != weapon;
    const i64 old = isOtherWeapon ? luck : lastLuck.value_or(luck);
    if (luck > old) ui.equipBox->effect(risenEffect);
    if (luck < old) reportFailure();
    lastLuck = luck;
  }
  void showBuying() {
    const Blessing now({myself(), kind.hero}, kind);
    ui.imgGold->setVisible(ui.cbAuto->checked);
    ui.labNum->setText(ui.cbAuto->checked ? setTextColorExp(text("　 %s/%s", now.price, now.diamonds), now.diamonds >= now.price)
                                          : "材料不足自动购买");
  }

  void blessOrStop() {
    if (automatic)
      stop();
    else
      attempt();
  }
  void switchAutomatic() {
    if (automatic)
      stop();
    else
      start();
  }
  void start() {
    automatic = every(pause, [this] {
      if (!isAnswerAwaited()) attempt();  // waits for the last answer: otherwise a slow connection would use up much oil unseen
    });
    ui.btnAuto->setText("取消自动");
  }
  void stop() {
    automatic.stop();
    ui.btnAuto->setText("自动祝福");
  }
  void attempt() {
    const Blessing now({myself(), kind.hero}, kind);
    const Step& step = now.steps.front();
    const bool lacksOil = step.cost().need && !step.cost().met();
    const bool buys = ui.cbAuto->checked && lacksOil && now.weapon.item_type;
    const Can canBuy = now.diamonds >= now.price ? Can() : Can(Diamond);
    const Can can = buys ? canBuy : step.can();
    if (!can) {
      stop();
      refuse(can);
      return;
    }
    if (step.level < asksFrom) return request(now.weapon.item_id);
    confirm(step.level, now.weapon.item_id);
  }
  /// Asks whether to go on, since a failed blessing can lower the luck. Automatic blessings stop until the player agrees. If the player has
  /// silenced the question, the blessing happens at once.
  void confirm(i64 level, i64 weapon) {
    constexpr auto question = "EquipLucky";
    const bool isSilenced = the<TipController>().getInitTag(question);
    if (isSilenced) return request(weapon);
    const bool wasAutomatic{automatic};
    the<TipController>().showOnceAgainToday(
        this, {.des = text("<font align = 'center'>当前幸运值为%s,<br/><font color = '#b7954d'>是否继续祝福？</font></font>", level),
               .key = question,
               .confirmCall =
                   [this, wasAutomatic, weapon] {
                     if (!isShow()) return;
                     if (wasAutomatic) start();
                     request(weapon);
                   },
               .hideLogin = true});
    stop();
  }
  void request(i64 weapon) {
    const List oils = the<BagController>().getItemsById(BAG_ITEM_TYPE_ID_ZFY);
    send<c2s::weapon_lucky>(i64(kind.worn), weapon, valueAt(oils, 0), bool(ui.cbAuto->checked));
    if (automatic) return showIfConnectionHangs();  // the button stays enabled, since a press ends automatic blessings
    // show() reports luck that has fallen. If the luck has stayed the same, the blessing has failed, too.
    const auto luck = [this] { return Blessing({myself(), kind.hero}, kind).steps.front().level; };
    restUntilAnswer({ui.btnEnter}, ifChanges(luck, {}, [this] { reportFailure(); }));
  }
  void reportFailure() {
    if (isShow()) showFailure({228, -147});
  }
  void raise(const Step&) override { attempt(); }
  i64 lastWeapon = 0;           // the item_id of the weapon that was shown last
  std::optional<i64> lastLuck;  // its luck
  Timer automatic;
};
const GrowthPages<LuckyView> pages;
}  // namespace
