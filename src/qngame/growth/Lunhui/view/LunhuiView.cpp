#include "core/data/config.h"
#include "core/data/language.h"
#include "core/ui/format.h"
#include "core/ui/motion.h"
#include "qngame/growth/Lunhui/LunhuiController.h"
#include "qngame/growth/Lunhui/view/Piece.h"
#include "qngame/shared/character/Experience.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using namespace LunhuiConst;
/// The level after paying that much experience, with the progress to the next one.
std::string levelAfter(const CharacterData& who, i64 cost) {
  i64 level = who.level;
  i64 rest = who.exp - cost;
  if (rest < 0) level = std::min(level, i64(table<LevelExpData>().size()));  // levels beyond the table would give nothing back
  while (rest < 0 && level > 0) {
    --level;
    rest += expToNextLevel(std::max<i64>(level, 1));
  }
  const i64 need = std::max<i64>(1, expToNextLevel(level));
  const i64 percent = i64(100 * double(rest) / double(need));
  return text("%s级 %s%%", level, within(percent, 0, 100));
}
/// Remembers a request to the server for a few seconds. If what was requested arrives within them, the page celebrates it.
class Awaited {
 public:
  void begin(i64 what = 0) {  // what: tells several requests apart, such as the places to unlock
    this->what = what;
    constexpr double longest = 3;
    until = gameTime() + longest;
  }
  bool isPending(i64 which = 0) const { return which == what && gameTime() < until; }
  void end() { until = 0; }

 private:
  i64 what = 0;
  double until = 0;
};

/// The samsara level, the exchange that pays for it, and the six places for pieces.
class LunhuiView : public GrowthPage<Samsara> {
  struct Place {
    W self, eqicon, starplane, eqname, lock;
  };
  struct {
    W lab_sm, lunhuiLevel, curmetemlevel, nextmetemlevel, req1, req2, lab_dhcnt, fightPower, ProEffct, btnUp, btnDh, lab_buy, starbg;
    AttributeRows cur_attr_value, next_attr_value;
    RowList<Place, Samsara::Place> places;
  } ui = bound();

 public:
  LunhuiView() {
    using Me = LunhuiView;
    raisesBy(ui.btnUp);
    listen<&Me::onPlayer, &Me::onHero>();
    onClick<&Me::exchange>(ui.btnDh);
    onClick<&Me::buy>(ui.lab_buy);
    ui.lab_sm->setText(lang(kind.hero ? 560 : 525));
    ui.places.onDraw([](Place& row, const Samsara::Place& place) {
      const Item shown = place.unlocked ? place.worn : Item{};
      showPiece(row.eqicon, row.starplane, shown, {.noEnable = true});
      const auto name = nth(EQUIP_NAME_FONT, place.place);
      row.eqname->setText(shown.item_type ? text("%s·%s阶", name, getEquipLevelByItemType(shown.item_type)) : std::string(name));
      row.lock->setVisible(!place.unlocked);
      row.self->redDot = place.unlockable || (place.unlocked && place.offered.item_type);
    });
    ui.places.onClick([this](const Samsara::Place& place) { touch(place); });
    for (auto* list : {&ui.cur_attr_value, &ui.next_attr_value}) list->colours = {"#a7815e", "#e1e1e1"};
    // If the pictures of these effects are missing, the client would draw something else, which covers the words.
    for (auto [node, effect] : {std::pair(ui.ProEffct, 78992), {ui.btnUp, 78990}, {ui.btnUp, 78991}})
      if (hasPictures(effect)) addEffect(node, effect);
  }
  void onShow() override { the<LunhuiController>().setFirstOpenFlag(kind.hero); }

 private:
  const SamsaraSide& getSide() const { return samsaraSides[kind.hero]; }
  void show(const Samsara& now, const Step& step) override {
    const int job = int(characterOf(kind.hero).job);
    const auto [tier, star] = getLunHuiJieAndStar(step.level);
    ui.lunhuiLevel->setText(text("%s重%s境", tier, nth(LunhuistarName, std::max<i64>(star, 1))));
    constexpr int glowOfStar = 78993;
    updataXingXing(ui.starbg, {.lit = star,
                               .count = 6,
                               .litPicture = "lunui_star%s_s.png",
                               .unlitPicture = "lunui_star%s_n.png",
                               .litEffect = ifPictured(glowOfStar),
                               .raisedEffect = 79459,
                               .side = 36});
    ui.fightPower->own<widgetFightValue>().updateFight({.showFightValue = fightCapacity(step.attrId, job)});
    ui.cur_attr_value.show(step.attrId, job);
    ui.next_attr_value.show(step.nextAttrId, job);
    showExchange(now);
    showCultivation(now, step);
    ui.places.show(now.places);
    for (auto& place : now.places)
      if (place.unlocked && unlocking.isPending(place.place)) {
        unlocking.end();
        if (Widget* cell = ui.places.rowOf(place)) cell->effect(79242);
      }
  }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (!kind.hero && e.key == ROLEATTRIB_EXP && isShow()) showLevels();
  }
  void onHero(const Event::HeroDataUpdate& e) {
    if (kind.hero && e.key == ROLEATTRIB_EXP && isShow()) showLevels();
  }
  void showLevels() {
    const auto& who = characterOf(kind.hero);
    ui.curmetemlevel->setText(text("当前等级：%s", levelAfter(who, 0)));
    ui.nextmetemlevel->setText(text("兑换后：%s", levelAfter(who, shown().costsExp)));
  }
  void showExchange(const Samsara& now) {
    constexpr std::string_view enough = "#43e428", lacking = "#ec1f1f";
    showLevels();
    ui.req1->setText(text("获得修为：<font color='#e1e1e1'>%s</font>", now.gains));
    ui.req2->setText(priceText(now.exchange.price(), {.enough = enough, .lacking = lacking}));
    ui.lab_dhcnt->setText(text("今日还可兑换%s", setTextColorExp(text("%s次", now.exchangesLeft), now.exchangesLeft > 0, enough, lacking)));
    ui.btnDh->redDot = invitesToExchange && now.exchange.isReady();
    const bool isAtHighestLevel = now.steps.front().top;  // then the player needs no further exchanges
    ui.btnDh->grey = isAtHighestLevel || now.exchangesLeft <= 0;
    ui.lab_buy->setVisible(now.purchasesLeft > 0 && !isAtHighestLevel);
  }
  /// The cultivation from an exchange flies into the gauge, which fills up. The number and the button follow once it is there.
  void showCultivation(const Samsara& now, const Step& step) {
    const i64 need = step.top ? 0 : step.demands.front().need;
    if (now.exp == gauge.held && need == gauge.need) return;
    const i64 before = gauge.held;
    gauge = {now.exp, need};
    arriving.stop();
    counting.stop();
    stopProEffect(ui.ProEffct);
    ui.ProEffct->setProgress(double(now.exp), double(std::max<i64>(1, need)));
    if (now.exp <= before || !exchanging.isPending()) return showNumber();
    exchanging.end();
    counting = after(1.6, [this] { showNumber(); });
    const FillUp fill{
        .value = double(std::min(now.exp, need)), .maximum = double(std::max<i64>(1, need)), .start = double(before), .speed = 0.03};
    constexpr double flight = 0.6;
    ui.ProEffct->setProgress(fill.start, fill.maximum);
    arriving = after(flight, [this, fill] { playProEffect(ui.ProEffct, fill); });
    the<TipController>().showPointFlyEffect({.from = ui.btnDh, .to = ui.ProEffct, .iconPath = "ui/other/fly_point1.png"});
    the<TipController>().showTip(text("成功兑换%s修为", now.exp - before));
  }
  /// The button for the next level is only there while the cultivation suffices, and at the highest level.
  void showNumber() {
    ui.ProEffct->setText(gauge.need ? text("%s/%s", gauge.held, gauge.need) : "已满级");
    ui.btnUp->setVisible(gauge.held >= gauge.need);
  }
  void raise(const Step&) override { getSide().rise(); }
  void exchange() {
    const Step& step = shown().exchange;
    if (!step.isReady()) return refuse(step.can());
    exchanging.begin();
    invitesToExchange = false;  // no badge after the first exchange
    getSide().exchange();
    restUntilAnswer({ui.btnDh});
  }
  void buy() {
    if (!the<MainPlayData>().has(Diamond, BUY_NEED_COST)) return refuse(Can(Diamond));
    the<TipController>().showOnceAgainToday(
        this, {.des = text("<font align=center>确定花费<font color='#43e428'>%s钻石</font>购买1次兑换次数吗？<br/>"
                           "今日还可购买<font color='#43e428'>%s次</font></font>",
                           BUY_NEED_COST, shown().purchasesLeft),
               .key = "lunhui",
               .confirmCall =
                   [this] {
                     getSide().buy();
                     restUntilAnswer({ui.lab_buy});
                   },
               .labShow = "本次登录不再提示",
               .hideLogin = true});
  }
  /// Unlocks the place, puts on the offered piece, or shows the worn one. While the server answers, a further touch is ignored.
  void touch(const Samsara::Place& place) {
    if (gameTime() < (place.unlocked ? wearsFrom : unlocksFrom)) return;
    if (place.unlockable) {
      unlocksFrom = gameTime() + 0.2;
      unlocking.begin(place.place);
      getSide().unlock(place.place);
    } else if (!place.unlocked) {
      refuse(place.canUnlock());
    } else if (place.offered.item_type) {
      wearsFrom = gameTime() + 1;
      send<c2s::put_on_equip>(place.offered.item_id, i64(getSide().package), place.place);
    } else if (place.worn.item_type) {
      the<TipController>().showItemCommTips(place.worn);
    }
  }
  Awaited exchanging;
  Awaited unlocking;                      // begins with the number of the place
  double unlocksFrom = 0, wearsFrom = 0;  // the game time from which a touch unlocks a place or puts on a piece again
  Timer arriving, counting;
  struct {
    i64 held = -1, need = -1;  // the player's cultivation, and how much the next level needs
  } gauge;                     // as it was shown last
  bool invitesToExchange = !the<LunhuiController>().getFirstOpenFlag(kind.hero);  // by a badge, on the first visit
};
const GrowthPages<LunhuiView> pages;

/// Announces a new tier.
class LunhuiSucView : public BaseView {
  struct {
    W lastLevel, curLevel, effectNode;
  } ui = bound();

 public:
  void updateView(const Open::LunhuiSucView& how) {
    ui.lastLevel->setText(text("%s重", how.tier - 1));
    ui.curLevel->setText(text("%s重", how.tier));
    for (int effect : {79105, 78994}) ui.effectNode->effect(effect);
  }
};
const View<LunhuiSucView> risen{{.order = UI_ORDER_TIP, .style = Style::Prop}};
}  // namespace
