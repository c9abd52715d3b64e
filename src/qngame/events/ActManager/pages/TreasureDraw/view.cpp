/*
 * Shows the draw page and plays the animation of the drawn prizes. show fills prices, buttons and
 * circling items from a TreasureDraw, while a press on a draw button only sends a request. The
 * prizes come back as an event: onDrawn hides the passing lines and starts the flight, a rare
 * prize interrupts it with a tip, and onClosed lets it go on. Once the prizes have landed, endShow
 * brings the lines back. The log takes its own path, from the RecordController through onLog to
 * the Barrage.
 */
#include "base/chance.h"
#include "core/ui/format.h"
#include "core/ui/reddot.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/DrawPrize.h"
#include "qngame/events/ActManager/messages.h"
#include "qngame/events/ActManager/pages/TreasureDraw/Barrage.h"
#include "qngame/events/ActManager/pages/TreasureDraw/Orbit.h"
#include "qngame/events/ActManager/pages/TreasureDraw/TreasureDraw.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/PrizeFlight.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/trade/Record/RecordController.h"

namespace {
/// The page 热血寻宝.
class ActSubTypeRXQB : public ActPage<TreasureDraw> {
  struct Chest {
    W self, actionBox, posImg;
    std::array<W, 15> award_;
  };
  struct Plane {
    W self;
    std::array<W, 8> special_;
  };
  struct Prize {
    W icon, img3;
  };
  // Must stay above flight, specials and drawn: members are initialised in the order of their
  // declaration, and those three take their widgets from ui.
  struct {
    RowList<Prize, DrawPrize> Reward_show;
    W passing;
    std::array<W, 7> passing_;
    W btnGo_1, btnGo_2, lab_yuanbao, lab_diamond, dsLab, dsLab2, lab_release, btn_help, btn_bag, btn_auto, all_reward;
    W chest, forDiamonds;  // forDiamonds holds btnGo_2 and its labels
    Chest img_MB2;
    Plane CactionPlane;
  } ui = bound();
  PrizeFlight flight{ui.img_MB2.actionBox, ui.img_MB2.posImg, ui.img_MB2.award_, {.middle = 7, .centresFew = true, .stopsAlways = true}};
  Orbit specials{ui.CactionPlane.self, ui.CactionPlane.special_};
  Barrage drawn{ui.passing_};

 public:
  ActSubTypeRXQB() {
    listen<&ActSubTypeRXQB::onLog, &ActSubTypeRXQB::onDrawn, &ActSubTypeRXQB::onClosed>();
    // Old records go first, then the log is asked for. onLog already listens at this point, so it
    // hears of the change when the answer arrives.
    the<RecordController>().clearRecordByType(RECORD_TYPE_RXQB_DRAW);
    the<RecordController>().queryRecordInfo(RECORD_TYPE_RXQB_DRAW);
    ui.Reward_show.onDraw(
        [this](Prize& row, const DrawPrize& prize) { showDrawPrize(row.icon, row.img3, prize, {shown().doubled, "ops_pic_35.png"}); });
    onClick<&ActSubTypeRXQB::draw>(ui.btnGo_1, TreasureDraw::ForGold);
    onClick<&ActSubTypeRXQB::draw>(ui.btnGo_2, TreasureDraw::ForDiamonds);
    onClick<&ActSubTypeRXQB::endShow>(ui.img_MB2.self);
    // The flight waits while this tip is open; onClosed resumes it.
    flight.onRare = [this](const Item& item) { open(Open::RXQBAwardTip{{item}}, this); };
    constexpr int idle = 78780;
    ui.chest->loop(ifPictured(idle));
    ui.btn_help->clicked = [this] { the<TipController>().showTextTips(getHelp()); };
    ui.btn_auto->checked = prizesGoIntoBag();
    ui.btn_auto->clicked = [this] {
      the<setController>().setSetValue(SET_TYPE_RXQB_CQYS, !prizesGoIntoBag());
      // Read back from the setting, so that the box shows what is stored there.
      ui.btn_auto->checked = prizesGoIntoBag();
    };
    ui.all_reward->clicked = [this] { open(Open::ActSubType_QBAwardView{getAct().badge}, this); };
    constexpr i64 prizesWait = 101300000;  // a badge
    the<RedDotManager>().bandRedDot(prizesWait, ui.btn_bag);
    ui.btn_bag->clicked = [] { the<ViewManager>().open("ActSubType_QBCK"); };
  }

 private:
  static bool prizesGoIntoBag() { return the<setController>().getValueByKey(SET_TYPE_RXQB_CQYS) == 1; }
  std::string getHelp() const {
    std::string help = lang(shown().conf->activityID) + "<br/>";
    const Value& chances = getAct()["rate_conf"];
    // Not every number of merges needs an entry: if there are only entries for 0 and 1, 12 merges
    // go down to 1. The search ends at 0 at the latest, so the entry for 0 is the fallback.
    i64 merges = the<GameData>().getServerMergetCnt();
    while (merges && !chances[merges]) --merges;  // the last entry counts for all further merges
    for (auto& rate : chances[merges].list()) {
      const auto prizes = rate[1].text();
      const auto colour = rate[2].text();
      const auto chance = rate[3].text();
      help += text("<br/>   <font color='%s'>%s</font><br/> %s", colour, prizes, chance);
    }
    return help;
  }
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type != RECORD_TYPE_RXQB_DRAW) return;
    drawn.show(newestOf(the<RecordController>().getRecordInfo(RECORD_TYPE_RXQB_DRAW)));
  }
  // The last price in the list counts as the full one. If that is 200, a price of 150 reads 7.5折,
  // and 200 gives no text. The list must not be empty.
  static std::string discountOf(i64 price, const List& prices) {
    const auto [whole, tenths] = getDiscountTab(double(price), double(prices.back()));
    return price < prices.back() ? text("%s.%s折", whole, tenths) : "";
  }
  static std::string priceOf(Money money, i64 price, i64 owned) {
    return text("<font align=center>%s%s</font>", coinOf(money), setTextColorExp(text("%s", price), owned >= price));
  }
  static std::string priceInTokensOrDiamonds(const TreasureDraw& now) {
    // A single token is enough to switch to tokens, even if a draw costs more: with 2 tokens and a
    // cost of 5, the label reads 2/5 and no price in diamonds appears. The server chooses the
    // currency by the same rule.
    if (now.usesTokens()) {
      const auto& token = now.conf->cost_itemtype;
      const auto held = setTextColorExp(text("%s/%s", now.tokens, token.num), now.tokens >= token.num);
      return text("<font align=center>%s%s</font>", coinOf(token.itemtype), held);
    }
    const i64 price = now.diamondPrice();
    return priceOf(Diamond, price, now.diamonds);
  }
  void show(const TreasureDraw& now) override {
    ui.Reward_show.show(*now.prizes);
    const i64 price = now.goldPrice();
    ui.dsLab->setText(discountOf(price, now.conf->x_req_gold_cfg));
    ui.dsLab2->setText(now.hasDiamondDraw && !now.usesTokens() ? discountOf(now.diamondPrice(), now.conf->x_req_diamond_cfg) : "");
    ui.lab_yuanbao->setText(priceOf(YuanBao, price, now.gold));
    // An absent limit and a limit of 0 both leave the counter empty, though they mean opposite
    // things; isSpent tells them apart for the button below.
    const i64 most = now.conf->x_gold_daily_max_times.value_or(0);
    ui.lab_release->setText(most ? text("今日次数:%s/%s", now.goldDrawsToday, most) : "");
    ui.btnGo_1->setEnabled(!now.isSpent());
    ui.btnGo_1->flash(now.offersGold());
    ui.forDiamonds->setVisible(now.hasDiamondDraw);
    ui.btnGo_2->flash(now.offersDiamondDraw());
    ui.lab_diamond->setText(now.hasDiamondDraw ? priceInTokensOrDiamonds(now) : "");
    ui.btn_bag->redDot = now.stored;
    // Without special prizes the list is empty, which makes Orbit hide all its seats.
    specials.show(now.special ? awardsOf(now.special->itemtypes, now.special->itemnums) : std::vector<Item>());
  }
  void onDrawn(const Event::TreasureDrawn& e) {
    constexpr double opens = 0.1;  // seconds that the chest takes to open
    std::vector<PrizeFlight::Prize> prizes;
    // The list names the pieces for male warriors. getMainPlayerEquip turns each into the one that
    // this player gets; compared directly, a woman's armour would not be found to be rare.
    const auto rare = shown().rareItems();
    for (auto& item : e.awards)
      prizes.push_back({item, std::ranges::any_of(rare, [&](i64 type) { return getMainPlayerEquip(type) == item.item_type; })});
    constexpr size_t stayInOrder = 2;  // more prizes than that are shuffled, so that the best one may come at any moment
    if (prizes.size() > stayInOrder) std::ranges::shuffle(prizes, dice());
    ui.passing->setVisible(false);
    // Must be read before the next line makes the widget visible, or each draw would look like a
    // repeated one and skip the start with the opening chest.
    const bool drawsAgain = ui.img_MB2.self->visible;  // the prizes of the last draw are still there
    ui.img_MB2.self->setVisible(true);
    if (drawsAgain)
      flight.showAll(std::move(prizes));
    else
      flight.start(std::move(prizes), opens);
  }
  void onClosed(const Event::UICloseEnd& e) {
    if (e.name == "RXQBAwardTip") flight.resume();
  }
  /// Puts the drawn prizes away, so that the page shows other players' prizes again.
  void endShow() {
    // A press while prizes are still on their way does nothing, so none can be dismissed before it
    // was seen.
    if (!flight.hasLanded()) return;
    flight.hide();
    ui.img_MB2.self->setVisible(false);
    ui.passing->setVisible(true);
  }
  // The prizes aren't known here; they arrive later in onDrawn. The number sent is the kind by
  // which the server chooses price and number of prizes.
  void draw(TreasureDraw::Draw kind) { ::request<c2s::rxqb_draw>(kind == TreasureDraw::ForGold ? ui.btnGo_1 : ui.btnGo_2, i64(kind)); }
};
const ActView<ActSubTypeRXQB> page;
}  // namespace
