/*
 * Draws the popups from the player's state as pass() gives it at that moment, so the windows hold
 * little state of their own. The buttons that collect a prize send one request and close their
 * window without waiting for the answer. The rank asks for its data when it is built, shows what
 * is already stored, and redraws when the answers arrive as events. The flying grail notes the
 * tier that the player has seen, and then announces it. The button of a relic takes a detour
 * through the links of the game and comes back in jump(), which sends the request.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/contests/Rank/RankList.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/growth/Hero/OtherPlayer.h"
#include "qngame/shared/character/AttributeText.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/Success.h"
#include "qngame/shared/world/TransportUtil.h"

/// The popups of the heaven pass for boxes, the rank, the grail and the relics.
namespace {
using namespace YCTGConst;
// Makes the HeavenPass anew on each call, so a window that draws again after an event works with
// the current state.
HeavenPass pass() { return HeavenPass(myself()); }

/// The box that players can open each day.
class YCTGDayBoxAwardView : public BaseView {
  struct {
    AwardList awardList;
    W btnGet, twice, cur_str, next_str;
  } ui = bound();

 public:
  YCTGDayBoxAwardView() {
    listen<&YCTGDayBoxAwardView::onDay>();
    onClick<&YCTGDayBoxAwardView::take>(ui.btnGet);
  }
  void updateView() {
    // Null before the first tier. Otherwise it has to point into YCTG_DAILY_PRIZE itself, because
    // the next line reaches the following tier by pointer arithmetic.
    const auto* tier = pass().dayPrize();
    // At the last tier this is the end of the table and must not be read, hence the comparison
    // before next_str is set. The line below may read it freely: it does so without a tier, when
    // next is the first row.
    const auto* next = tier ? tier + 1 : std::begin(YCTG_DAILY_PRIZE);
    const auto& shown = tier ? *tier : *next;  // before the first tier, the page shows that tier's contents
    ui.awardList.show(awardsOf(shown.prize_item, shown.prize_num));
    ui.cur_str->setText(tier ? text("当前通过关卡：%s", describe(*tier)) : "");
    ui.next_str->setText(next != std::end(YCTG_DAILY_PRIZE) ? text("奖励提升关卡：%s", describe(*next)) : "");
    showClaim(ui.btnGet, pass().dayBox(), {.ready = "领取奖励"});
    ui.twice->setVisible(ask(Ask::isActiveZanZu{sponsorshipForTwice}));
  }

 private:
  // The box belongs to a day, so a window that stays open into the next one has to show its button
  // and prizes again.
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
  static std::string describe(const DailyPrize& tier) {
    return text("<font color=#eba73d>%s</font><font color=#43e428>%s</font><font color=#eba73d>关</font>", tier.unlockStr,
                viewName(tier.range));
  }
  void take() {
    // Boxes of chapters use the same request with their chapter, which counts from 1. That leaves
    // 0 for the daily box.
    constexpr i64 dailyBox = 0;
    sendPassRequest(HEAVEN_PASS_BOX, dailyBox);
    close();
  }
};
const View<YCTGDayBoxAwardView> dayBox{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The box of a chapter.
class YCTGBoxAwardView : public BaseView {
  struct {
    AwardList awardList;
    W btnGet, lab;
  } ui = bound();
  // Set by updateView() and kept for take(), which has to name the chapter whose box is on view.
  i64 chapter = 1;

 public:
  YCTGBoxAwardView() { onClick<&YCTGBoxAwardView::take>(ui.btnGet); }
  void updateView(const Open::YCTGBoxAwardView& how) {
    chapter = how.chapter;
    // A chapter without a row leaves the list of prizes as it is; the text and the button are
    // still set.
    if (const auto row = table<HPChapterData>().find(chapter)) ui.awardList.show(awardsOf(row->prize_type, row->prize_num));
    // For chapter 3 this names level 3-9, not the tenth level, which players may skip.
    ui.lab->setText(text("通关%s-9后可领取奖励", chapter));
    showClaim(ui.btnGet, pass().chapterBox(chapter), {.ready = "领取奖励"});
  }

 private:
  void take() {
    sendPassRequest(HEAVEN_PASS_BOX, chapter);
    close();
  }
};
const View<YCTGBoxAwardView> chapterBox{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The hundred players with the most stars.
class YCTGRankView : public BaseView {
  struct Row {
    W rank1, rank2, name, floor;
  };
  struct {
    RowList<Row, i64> s_leftBtnList;
    W s_myValue, s_myRank, mypm;
  } ui = bound();
  // Serves both as the number of rows and as the end of the range that askForRanks() requests, so
  // the list and the data stay equally long.
  static constexpr i64 places = 100;

 public:
  YCTGRankView() {
    listen<&YCTGRankView::onRanks, &YCTGRankView::onMyRank, &YCTGRankView::onDay>();
    ui.s_leftBtnList.onDraw([](Row& row, i64 place) { draw(row, place); });
    // Looks up the entry at the time of the touch, since the ranks may have changed after the row
    // was drawn. Rows without a player exist too, so hasPlace() has to come before nth().
    ui.s_leftBtnList.onClick([](i64 place) {
      const auto& ranks = the<RankController>().getRankData(RANK_TYPE_HEAVEN_PASS);
      if (hasPlace(ranks, place)) lookAtPlayer(nth(ranks, place).playerId);
    });
    // The answers come later, as events. Until then updateView() shows whatever the RankController
    // already has.
    askForRanks();
  }
  // The rows are mere place numbers from 1 to 100, not entries of the rank. So the list is
  // complete before the data arrive, and onRanks() can simply redraw it.
  void updateView() {
    std::vector<i64> all(places);
    for (size_t i = 0; i < all.size(); ++i) all[i] = i64(i) + 1;
    ui.s_leftBtnList.show(std::move(all));
    showMine();
  }

 private:
  static void askForRanks() {
    the<RankController>().query_rank_info(RANK_TYPE_HEAVEN_PASS, 1, places);
    the<RankController>().query_my_rank_info(RANK_TYPE_HEAVEN_PASS);
  }
  void onDay(const Event::IsOtherDayChange&) { askForRanks(); }
  // The event tells of other ranks as well, so the type decides whether this list is concerned.
  void onRanks(const Event::RankDataChange2& e) {
    if (e.rank_type == RANK_TYPE_HEAVEN_PASS) ui.s_leftBtnList.redraw();
  }
  void onMyRank(const Event::MyRankChangge& e) {
    if (e.rank_type == RANK_TYPE_HEAVEN_PASS) showMine();
  }
  void showMine() {
    const auto mine = the<RankController>().getMyRankData(RANK_TYPE_HEAVEN_PASS);
    ui.s_myValue->setText(text("%s星", mine.value));
    ui.s_myRank->setText(the<MainPlayData>().playerName);
    // An order of 0 means that the player has no place in the rank.
    ui.mypm->setText(mine.order ? std::to_string(mine.order) : "未入榜");
  }
  static void draw(Row& row, i64 place) {
    const auto& ranks = the<RankController>().getRankData(RANK_TYPE_HEAVEN_PASS);
    // With 37 entries, places 38 to 100 are free and show the text for a vacant place. The cast
    // keeps the comparison signed, like place itself.
    const bool taken = place <= i64(ranks.size());
    showPlace(row.rank1, row.rank2, place);
    row.name->setText(taken ? nth(ranks, place).name : "虚位以待");
    row.floor->setText(taken ? text("%s星", nth(ranks, place).value) : "虚位以待");
  }
};
const View<YCTGRankView> ranks{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The grail. It collects experience by itself, for up to twelve hours.
class YCTGExpBottle : public BaseView {
  struct {
    W btnGet, bottleIcon, liquid, effectNode, flyLabel, curExpNum, cur_value, nextValue;
  } ui = bound();
  static constexpr int hoursToFill = 12;
  static constexpr int secondsBetweenUpdates = 5;  // after how many seconds the window updates the experience in the grail
  i64 ticks = secondsBetweenUpdates;               // seconds since the last update; begins so that the first tick updates it
  // Declared after ui and ticks, which tick() uses, so that both are initialised before the timer
  // starts.
  Timer clock = every(1, [this] { tick(); });

 public:
  YCTGExpBottle() {
    onClick<&YCTGExpBottle::take>(ui.btnGet);
    constexpr int grail = 79181;
    addEffect(ui.bottleIcon, grail);
  }
  void updateView() {
    const i64 level = pass().passed();
    // A chapter has ten levels, so a player who has passed level 23 sees the rate of level 33 as
    // the next one. If there is no rate that far on, the line is hidden.
    const i64 aChapterLater = level + 10;
    const auto now = YCTGController::getHookStrShow(level);
    const auto next = YCTGController::getHookStrShow(aChapterLater);
    ui.cur_value->setText(text("当前效率:<font color=#00ce27>%s/分钟</font>", now.value_or("0经验")));
    ui.nextValue->setText(next ? text("下级效率:<font color=#868686>%s/分钟</font>", *next) : "");
    ui.nextValue->setVisible(next.has_value());
    showLevel(pass().getHavePassTimeByLastTime());
    ui.btnGet->setEnabled(pass().getYCTGHookExpNum() > 0);
    // Fills the number at once when the window first opens, because ticks still has its initial
    // value; otherwise it would stay blank until the timer's first second.
    tick();
  }

 private:
  /// A liquid rises in the grail, a step for each hour. Until the owner brings its pictures, a bar below the grail fills instead.
  void showLevel(i64 hoursCollected) {
    constexpr int liquid = 79180;
    constexpr float wholeWay = 170;
    const bool hasLiquid = hasPictures(liquid);
    ui.effectNode->setVisible(!hasLiquid);
    ui.effectNode->setProgress(double(hoursCollected), hoursToFill);
    const i64 hoursMissing = hoursToFill - hoursCollected;
    // The offset is the part of the way that is still missing: after 3 of 12 hours it is 170 * 9 /
    // 12 = 127.5, and 0 when the grail is full. The product is a float before the division, so the
    // fraction survives.
    if (hasLiquid) addEffect(ui.liquid, liquid, {.y = wholeWay * float(hoursMissing) / hoursToFill});
  }
  // Whole units only, the rest is cut off: 3656100 becomes 365w and 250000000 becomes 2y. Both
  // limits are exclusive, so exactly 100000 is still written out in full.
  static std::string shortExp(i64 exp) {  // y stands for 亿, w for 万
    if (exp > 100'000'000) return text("%sy", exp / 100'000'000);
    return exp > 100'000 ? text("%sw", exp / 10'000) : std::to_string(exp);
  }
  // Runs once a second, and once more for each updateView(). Every call may let a gain fly up, but
  // the total changes on every fifth: ticks goes from 0 to 5, and is then set back.
  void tick() {
    const auto row = table<HeavenPassData>().find(pass().passed());
    // Before the first level there is no row, and a full grail collects nothing more; in both
    // cases no gain appears.
    if (row && !pass().isGrailFull()) showGain(row->exp_per_secs);
    ++ticks;
    if (ticks < secondsBetweenUpdates) return;
    ticks = 0;
    ui.curExpNum->setText(shortExp(pass().getYCTGHookExpNum()));
  }
  // Works on a clone, so several gains can be under way while flyLabel stays in place as the
  // pattern. The clone removes itself as the last step of its action; without that, another label
  // would be left behind each second.
  void showGain(i64 exp) {
    Widget& gain = root().add(ui.flyLabel->clone());
    gain.setText(text("+%s", exp));
    gain.setVisible(true);
    gain.runAction(Action::sequence({Action::moveBy(0.5, 0, -80), Action::call([&gain] { gain.removeSelf(); })}));
  }
  void take() {
    send<c2s::take_onhook_exp>();
    close();
  }
};
const View<YCTGExpBottle> bottle{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// Shows a new tier of the grail, which then flies to its place.
class YCTGExpBottleFly : public BaseView {
  struct {
    W BG, bottleIcon, unlock_pic, unlock_des;
  } ui = bound();
  // Set by the first touch. The flight takes a second, and further touches during it must not
  // start another one.
  bool leaving = false;

 public:
  void updateView() {
    // No tier has been noted yet, so this is the player's first grail: it gets a picture, and
    // later tiers get a text with their number.
    const bool first = !the<setController>().getValueByKey(SET_TYPE_YCTG_FLAG);
    constexpr int newGrail = 79000;
    addEffect(ui.bottleIcon, newGrail, {.y = -50});
    ui.unlock_pic->setVisible(first);
    ui.unlock_des->setVisible(!first);
    ui.unlock_des->setText(text("恭喜您成功解锁<font color=#00cd27>%s阶圣杯</font>", pass().getUnlockSWLevel()));
  }

 private:
  // A touch beside the window starts the flight instead of closing the window; close() follows
  // when the grail has arrived.
  void onBeside() override { fly(); }
  void fly() {
    if (leaving) return;
    leaving = true;
    ui.BG->setVisible(false);
    const auto done = guard([this] {
      const i64 tierSeen = pass().getUnlockSWLevel();
      // Has to come before GrailSeen, so that listeners who check whether the tier has been seen
      // find the new value.
      the<setController>().setSetValue(SET_TYPE_YCTG_FLAG, tierSeen);
      dispatch(Event::GrailSeen{});
      close();
    });
    // Waits 0.2 seconds, then shrinks and moves for 0.8 seconds. The setting is written after
    // that, so a window that goes away earlier leaves the tier unseen.
    ui.bottleIcon->runAction(Action::sequence(
        {Action::delay(0.2), Action::together({Action::scaleTo(0.8, 0.4), Action::moveBy(0.8, 420, 220)}), Action::call(done)}));
  }
};
const View<YCTGExpBottleFly> newBottle{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Prop}};

/// Whether each relic is locked, waits to be unlocked, or has been.
struct Relics {
  // One entry for each row of RelicData, in the order of the table.
  std::vector<Claim> claims;
  explicit Relics(const PlayerFacts& who) {
    for (auto& relic : table<RelicData>().all()) claims.push_back(HeavenPass(who).relic(relic));
  }
  // Two states are equal if no relic's claim differs, whatever else has changed about the player.
  bool operator==(const Relics&) const = default;
};
/// The relics, with what each gives and what it needs.
class YCTGUnlockView : public FactsView<Relics> {
  struct Relic {
    W self, effectNode, nameLab, gives, btnUnlock, unlock_flag, unlock_cond;
  };
  struct {
    // The rows are the addresses of the table's entries, and rowOf() finds a cell by the same
    // address. A copy of a relic wouldn't match.
    RowList<Relic, const RelicData*> relics;
    W btnBack;
  } ui = bound();

 public:
  YCTGUnlockView() {
    onClick<&YCTGUnlockView::close>(ui.btnBack);
    ui.relics.onDraw([](Relic& cell, const RelicData* relic) { draw(cell, *relic); });
  }
  /// "@use,3,80,1,N" unlocks relic N.
  void jump(std::span<const i64> path) override {
    // The path holds the part after the system's number: for relic N it is 1, N. A path without a
    // relic just opens the window.
    const auto relic = path.size() > 1 ? table<RelicData>().find(path[1]) : nullptr;
    // A link can name a relic that is locked or already taken, so the claim is checked here and
    // not just at the button.
    if (relic && pass().relic(*relic) == Claim::Ready) unlock(*relic);
  }

 private:
  // Uses the state merely as a signal to draw again; draw() asks pass() for each relic's claim
  // itself.
  void show(const Relics&) override {
    std::vector<const RelicData*> all;
    for (auto& relic : table<RelicData>().all()) all.push_back(&relic);
    ui.relics.show(std::move(all));
  }
  void unlock(const RelicData& relic) {
    send<c2s::unlock_relic>(relic.type);
    Widget* const cell = ui.relics.rowOf(&relic);
    if (!cell) return;
    // The button rests until the answer comes, and the effect shines if the claim has changed by
    // then. The relic is captured by reference, so it must be the table's own row and not a local
    // copy.
    restUntilAnswer({W{&cell->child("btnUnlock")}},
                    ifChanges([&relic] { return pass().relic(relic); }, [effect = W{&cell->child("effectNode")}] { shine(effect); }));
  }
  static void draw(Relic& cell, const RelicData& relic) {
    const Claim claim = pass().relic(relic);
    const auto named = table<HalUnlockData>().find(relic.type);
    cell.nameLab->setText(std::string(named ? named->name : ""));
    const bool isShield = relic.type == 3;  // its effect is larger than those of the other relics
    addEffect(cell.effectNode, relic.effect_id, {.scale = isShield ? 0.7f : 0.8f});
    // A relic whose attr names no attribute is described as one that collects experience.
    const auto attr = attrByName(relic.attr);
    Attributes set;
    if (attr) set[*attr] = double(relic.value);
    // The set holds a single attribute, so the first line of the formatted text is the whole
    // description.
    cell.gives->setText(attr ? valueAt(formatTheAttrTabToStrTab(getTheAttrFormatTable(set)), 0) : "积攒经验");
    cell.btnUnlock->setVisible(claim == Claim::Ready);
    cell.btnUnlock->flash(claim == Claim::Ready);
    // Goes through the link, which leads back to jump() with the path 1, type. So a touch and a
    // link from elsewhere unlock a relic in the same way.
    cell.btnUnlock->clicked = [type = relic.type] { TransportUtil::go(SYS_SHENGWU, 1, type); };
    cell.unlock_flag->setVisible(claim == Claim::Taken);
    cell.unlock_cond->setText(claim == Claim::Locked ? std::string(relic.condition) : "");
  }
};
constexpr i64 menuBadge = 101800000, badgeInPass = 100271300;
const View<YCTGUnlockView> relics{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal, .sys_id = {SYS_SHENGWU}, .red_dot = menuBadge}};
// Both badges ask the same question, so the one in the menu and the one in the pass appear and
// vanish together.
const Badges badges{[] {
  for (const i64 badge : {menuBadge, badgeInPass}) the<FactsController>().addBadge(badge, [] { return pass().canUnlockRelic(); });
}};
}  // namespace
