#include "core/data/config.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ShaChengZhaoLing/Sponsorship.h"
#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/screen/Bubbles/messages.h"
#include "qngame/screen/NoviceGuide/GuideOffers.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"
#include "qngame/trade/Privileges/tequanController.h"

/// Offers for new players: bubbles at the buttons of the main screen, and popups. A touch leads to what an offer advertises.
namespace {
struct Offer {
  std::string_view widget;
  std::string command;  // a touch on the widget carries out this command
  bool closes = true;   // whether it also closes the offer
};
class OfferView : public BaseView {
  const Offer offer;

 protected:
  explicit OfferView(const Offer& offer) : offer(offer) { onClick<&OfferView::go>(W{&root().child(offer.widget)}); }
  Widget* getIcon() override {
    const std::string way = offer.command + ",";  // the comma keeps system 6 apart from system 69
    for (auto button : the<HudController>().buttons())
      if (way.starts_with(TransportUtil::wayTo(HudController::systemOf(button)) + ",")) return ask(Ask::getFlightGoal{button});
    return nullptr;
  }

 private:
  void go() {
    if (offer.closes)
      TransportUtil::leave(*this, offer.command);
    else
      TransportUtil::split_event_by_str(offer.command);
  }
};
const std::string firstPayment = TransportUtil::wayTo(SYS_FIRST_CHARGE);
const std::string godArmour = TransportUtil::wayTo(SYS_LEGEND_EQUIP, 1, 1, 2);
/// The command of a row of JumplinkData, where the owner can change it.
std::string commandOf(i64 link) {
  const auto row = TransportUtil::linkOf(link);
  return std::string(row ? row->jump_id : "");
}
constexpr ViewRow bubble{
    .order = UI_ORDER_MAIN + 1, .style = Style::None, .comes = Comes::Beside, .stays = offerStays, .allwayAlive = true, .isSilent = silent};
constexpr ViewRow popup{.order = UI_ORDER_OFFER, .comes = Comes::InTurn, .stays = offerStays, .allwayAlive = true};

/// The look of an item, in the variant for the player's job.
i64 lookOf(i64 item) {
  const i64 ofPlayersJob = getMainPlayerEquip(item);
  const auto row = getItemData(ofPlayersJob);
  return row ? row->animation : 0;
}

// --- bubbles

/// The bubble for the boss feast, one of the opening activities.
struct guide_bossSY_view : OfferView {
  guide_bossSY_view() : OfferView({"tipNode1", TransportUtil::wayTo(SYS_ACTIVITY, 4)}) {}
};
const View<guide_bossSY_view> feast{bubble};
constexpr i64 beforeAll = 0;  // a rank: behind the bubble for the first payment, this one might never come
const Promotion ofFeast{BUTTON_KFHD, "guide_bossSY_view", beforeAll, [] { return the<GuideOffers>().checkGuideBSSYShow(); }};

/// The bubble for the bosses across servers.
struct guide_sgboss_view : OfferView {
  guide_sgboss_view() : OfferView({.widget = "sgNoticeNode", .command = TransportUtil::wayTo(SYS_KUAFU_BOSS, 3), .closes = false}) {}
};
const View<guide_sgboss_view> crossServer{bubble};
const Promotion ofCrossServer{BUTTON_KUAFU, "guide_sgboss_view", 6};

/// The bubble for the god weapon and armour, worn by a figure of the player's job.
class guide_ssz_view : public OfferView {
  struct {
    W item;
  } ui = bound();

 public:
  guide_ssz_view() : OfferView({"tipNode1", godArmour}) {
    constexpr i64 armour = 11022011, weapon = 11011010;
    addRoleShowOnView(ui.item, {.bodyId = lookOf(armour), .weaponId = lookOf(weapon), .sex = the<MainPlayData>().sex});
  }
  Widget* getIcon() override { return ask(Ask::getFlightGoal{BUTTON_SHENZHUANG}); }
  void onClose() override { the<GuideOffers>().isGodSuitSeen = true; }  // otherwise the bubble would come again with each new level
};
const View<guide_ssz_view> godSuit{bubble};
/// The armour opens later than the button, which has other pages, too.
static bool isGodSuitNews() { return !the<GuideOffers>().isGodSuitSeen && TransportUtil::checkCanShowGetWay(godArmour); }
const Promotion ofGodSuit{BUTTON_SHENZHUANG, "guide_ssz_view", 5, isGodSuitNews};

/// The bubble for the weapon that comes with the first payment. The weapon moves in again every six seconds.
class guide_shouchong_view : public OfferView {
  struct {
    W effectNode, fightnum;
  } ui = bound();
  Timer again = every(6, [this] { show(); });

 public:
  guide_shouchong_view() : OfferView({.widget = "tipNode1", .command = firstPayment, .closes = false}) {}
  void onClose() override { the<GuideOffers>().setSCOpenTag(true); }
  void updateView() {
    constexpr i64 weaponOfFirstPayment = 11012000;  // the mage's; getMainPlayerEquip() returns that of the player's job
    const auto weapon = getItemData(getMainPlayerEquip(weaponOfFirstPayment));
    const List ids = weapon ? List(weapon->attribute_id.begin(), weapon->attribute_id.end()) : List();
    ui.fightnum->setText(text("%s", getFightByAttrIds(ids)));
    show();
  }

 private:
  void show() {
    constexpr i64 giftOfFirstPayment = 11014000;
    const i64 weapon = lookOf(giftOfFirstPayment);
    const bool isWeaponTaken = ask(Ask::IsgetSCAwardByType{1});
    if (!isWeaponTaken) addShowTimeAct(ui.effectNode, weapon, {.x = middleOf(weapon), .scale = 0.6f, .z = 3});
  }
  /// Where to put a weapon's picture, since some aren't centred.
  static float middleOf(i64 weapon) {
    if (weapon == 1101991) return 120;
    return weapon == 1101992 || weapon == 1101994 ? 110 : 70;
  }
};
const View<guide_shouchong_view> first{bubble};
const Promotion ofFirstPayment{BUTTON_SC, "guide_shouchong_view", 1, [] { return the<GuideOffers>().checkShouChongIsShow(); }};

// --- popups

/// The lowest first payment that brings the gifts: the smallest amounts aren't enough.
static i64 firstPaymentYuan() { return table<FirstchargePrizeData>().find(1)->req_rmb; }

/// A popup for the gifts of the first payment. It closes once the player has taken them, which may happen while it waits for its turn.
class FirstPaymentView : public OfferView {
 protected:
  FirstPaymentView() : OfferView({"btnGoto", firstPayment}) {
    on<Event::ModuleInfoChange, MODULE_TYPE_TOTAL_FIRST_CHARGE, &FirstPaymentView::closeIfTaken>();
  }
  void closeIfTaken() {
    if (ask(Ask::IsgetSCAwardByType{1})) close();
  }
};

/// Appears when a weapon that was lent to the player is taken back. Says how to get one for good.
struct guide_xsty_tip : FirstPaymentView {
  guide_xsty_tip() { root().child("btnGoto").flash(true); }
  void updateView() {
    constexpr i64 lent = 11011000;
    root().child("weapon").setPictureName(getItemIcon(getMainPlayerEquip(lent)));
    root().child("condition").setText(text("神兵体验已结束，充值%s元即可永久拥有", firstPaymentYuan()));
    closeIfTaken();
  }
};
const View<guide_xsty_tip> trialWeapon{popup};

/// Shows a figure in legendary equipment; a touch leads to where it is made.
class guide_cssj_view : public OfferView {
  static constexpr i64 toLegendaryEquipment = 18000001;
  static constexpr i64 armour = 11021011, weapon = 11011010, dragonMark = 20010050;
  struct {
    W effectNode;
  } ui = bound();

 public:
  guide_cssj_view() : OfferView({.widget = "imgBG", .command = commandOf(toLegendaryEquipment), .closes = false}) {
    addRoleShowOnView(ui.effectNode, {.bodyId = lookOf(armour),
                                      .weaponId = lookOf(weapon),
                                      .longwenId = getItemData(dragonMark)->animation,
                                      .sex = the<MainPlayData>().sex});
  }
};
const View<guide_cssj_view> legend{popup};

/// Shows what a new player's first payment brings.
class guide_equip_gift_tip : public FirstPaymentView {
  struct {
    W condition;
    AwardList awardList;
  } ui = bound();

 public:
  void updateView() {
    ui.condition->setText(text("充值%s元即可获得", firstPaymentYuan()));
    ui.awardList.show(awardsOf(table<FirstchargePrizeData>().find(1)->prize_item), {.bgPath = "common_item_high_bg_8.png"});
    closeIfTaken();
  }
};
const View<guide_equip_gift_tip> pack{popup};

/// The trial of the first sponsorship: one popup when it begins, one when it ends.
class guide_byhy_get_tip : public BaseView {
  struct {
    W releaseTime, node_effct, token, btnSure;
    AwardList awardGridList;
  } ui = bound();

 public:
  guide_byhy_get_tip() { onClick<&guide_byhy_get_tip::close>(ui.btnSure); }
  void updateView() {
    constexpr i64 card = 2101;
    const auto& sponsorship = getSponsorshipTier(1);
    showTime();
    ui.awardGridList.show(itemsOf(sponsorship.awards()));
    if (hasPictures(showEffectOf(card)))
      addEffect(ui.node_effct, showEffectOf(card), {.x = 80, .z = 3});
    else
      ui.token->setPictureName(sponsorship.figure.value_or(""));  // in place of the effect, the client would draw a person
  }

 private:
  /// Shows how much of the trial is left, since it runs on while this popup waits for its turn.
  void showTime() {
    const i64 end = the<MainPlayData>().getModuleData(MODULE_TYPE_TRIALS, TRIAL_MEMBERSHIP);
    const i64 now = i64(the<GameData>().getCurServerTime());
    const bool hasBegun = end != 0;  // false if the popup is shown without a trial, as in the gallery
    const i64 left = hasBegun ? std::min(trialSeconds, end - now) : trialSeconds;  // a slow clock must not show more than the whole trial
    if (left <= 0) return close();
    ui.releaseTime->setText(text("<font align=center>免费体验%s秒</font>", left));
  }
  Timer clock = everySecondShown([this] { showTime(); });
};
const View<guide_byhy_get_tip> trialBegins{popup};

class guide_byhy_lost_tip : public OfferView {
  static constexpr i64 toSponsorship = 81000003;
  struct {
    AwardList awardList;
  } ui = bound();

 public:
  guide_byhy_lost_tip() : OfferView({"btnGoto", commandOf(toSponsorship)}) {}
  void updateView() { ui.awardList.show(itemsOf(getSponsorshipTier(1).awards())); }
};
const View<guide_byhy_lost_tip> trialEnds{popup};
}  // namespace
