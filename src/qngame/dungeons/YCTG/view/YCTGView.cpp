/*
 * Shows one difficulty of the heaven pass at a time and registers the windows that contain this
 * page. The controller holds the chosen difficulty: updateView() sets it to the player's own,
 * YCTGDiffSelect may change it and announce that, and updateTheDiff() copies it to shownDifficulty
 * and fills the lists. Selecting a chapter then fills the levels. Events about the pass, the
 * grail, the player or the day refresh just the parts they concern, unless the player's difficulty
 * has risen above the one shown, which starts the page afresh.
 */
#include "core/data/language.h"
#include "core/ui/stars.h"
#include "core/ui/tabs.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
using namespace YCTGConst;
/// The map of levels: chapters at the left, the levels of the chosen chapter, the prizes for stars below them, and other prizes for
/// progress.
class YCTGView : public BaseView {
  struct Chapter {
    W self, name, stars, select;
  };
  struct Level {
    W self, icon, name, stars, now;
  };
  struct StarPrize {
    W self, icon, need, taken;
  };
  struct Bottle {
    W self, tier;
  };
  struct {
    RowList<Chapter, i64> chapters;
    RowList<Level, i64> levels;
    RowList<StarPrize, i64> prizes;
    Bottle expBottle;
    W difficulty, stars, btnDiff, btnDayBox, btnChapterBox, btnRelics, btnRank, btnHelp, btnCall;
  } ui = bound();
  // The difficulty that the lists currently show. It is a copy of the controller's choice, so
  // onModule() can notice that the player has moved beyond it; 0 until the first updateView().
  i64 shownDifficulty = 0;

 public:
  YCTGView() {
    using Me = YCTGView;
    listen<&Me::onModule, &Me::onFacts, &Me::onDifficulty, &Me::onGrail, &Me::onDay>();
    onClick<&Me::openPopup>(ui.btnDiff, std::string_view("YCTGDiffSelect"));
    onClick<&Me::openPopup>(ui.btnDayBox, std::string_view("YCTGDayBoxAwardView"));
    onClick<&Me::openPopup>(ui.btnRelics, std::string_view("YCTGUnlockView"));
    onClick<&Me::openPopup>(ui.btnRank, std::string_view("YCTGRankView"));
    onClick<&Me::openChapterBox>(ui.btnChapterBox);
    onClick<&Me::openBottle>(ui.expBottle.self);
    onClick<&Me::help>(ui.btnHelp);
    onClick<&Me::askForHelp>(ui.btnCall);
    ui.chapters.onDraw([this](Chapter& row, i64 chapter) { drawChapter(row, chapter); });
    // The selection drives the levels: updateTheDiff() doesn't fill them itself but selects a
    // chapter, which ends up here.
    ui.chapters.onSelect([this](i64 chapter) { showChapter(chapter); });
    ui.levels.onDraw([](Level& cell, i64 level) { drawLevel(cell, level); });
    ui.levels.onClick([](i64 level) { open(Open::YCTGFightTips{level}); });
    ui.prizes.onDraw([](StarPrize& cell, i64 tier) { drawPrize(cell, tier); });
    ui.prizes.onClick([this](i64 tier) { take(tier); });
  }
  void updateView() {
    // Drops an earlier choice, so the page opens at the player's current difficulty.
    the<YCTGController>().setDiffSlectStage(pass().difficulty());
    updateTheDiff();
  }

 private:
  /// Shows the selected difficulty: the current one at the chapter that the player has reached, an earlier one at its first chapter.
  void updateTheDiff() {
    // Must come first, because the rows of chapters and levels drawn below depend on it.
    shownDifficulty = the<YCTGController>().getDiffSelectStage();
    ui.chapters.show({1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    constexpr i64 first = 1;
    ui.chapters.select(showsCurrentDifficulty() ? getViewChapter(pass().getTheAllLastSection()) : first);
    showProgress();
    ui.prizes.show(claimsFirst());
  }
  bool showsCurrentDifficulty() const { return shownDifficulty == pass().difficulty(); }
  void updateYCTGViewExpBottomNode() {
    const i64 tier = pass().getUnlockSWLevel();
    // Tier 0 means that no grail is unlocked yet, so the label goes without a number.
    ui.expBottle.tier->setText(tier ? text("%s阶圣杯", tier) : "圣杯");
    const bool hasSeenTier = YCTGController::getCacheIsHaveRemind();
    // Calls for a touch in two cases: a new tier that the player hasn't looked at, or a full
    // grail, which collects nothing until it is emptied.
    ui.expBottle.self->flash(!hasSeenTier || pass().isGrailFull());
  }
  void onFacts(const Event::FactsChange&) { ui.levels.redraw(); }  // the next level may ask for a class change
  // YCTGDiffSelect stores the choice in the controller before it sends this event, so
  // updateTheDiff() can read it there.
  void onDifficulty(const Event::PassDifficultyChosen&) { updateTheDiff(); }
  void onGrail(const Event::GrailSeen&) { updateYCTGViewExpBottomNode(); }
  // A new day can make the daily box ready again.
  void onDay(const Event::IsOtherDayChange&) { showProgress(); }
  static HeavenPass pass() { return HeavenPass(myself()); }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_ONHOOK_EXP) return updateYCTGViewExpBottomNode();
    if (e.type != MODULE_TYPE_HEAVEN_PASS) return;
    // Since an earlier difficulty is also below the current one, a change of the pass leads back
    // from there too.
    if (shownDifficulty < pass().difficulty()) return updateView();  // goes on to the player's current difficulty
    ui.chapters.redraw();
    ui.levels.redraw();
    // Shown anew rather than redrawn, because a claimed prize moves to another place in the order.
    // Chapters and levels keep their rows, so a redraw is enough for them.
    ui.prizes.show(claimsFirst());
    showProgress();
  }
  /// All prizes for stars, beginning with those that the player can claim.
  static std::vector<i64> claimsFirst() {
    std::vector<i64> tiers(STAR_AWARD_BOX_NUM);
    for (size_t i = 0; i < tiers.size(); ++i) tiers[i] = i64(i) + 1;
    // Sorts the tiers' numbers, not their contents; drawing and touching a prize work with the
    // number, wherever its row stands.
    sortByClaim(tiers, [](i64 tier) { return pass().starPrize(tier); });
    return tiers;
  }
  void showProgress() {
    ui.difficulty->setText(text("%s难度", nth(DIFFICULTY, shownDifficulty).name));
    // An earlier difficulty has all its stars: without them, the next one wouldn't have opened.
    const i64 own = showsCurrentDifficulty() ? pass().getCurDiffcultStarNum() : STAGE_TOTAL_STAR_NUM;
    ui.stars->setText(text("★ %s/%s", own, STAGE_TOTAL_STAR_NUM));
    ui.btnDiff->redDot = bool(pass().canRaiseDifficulty());
    ui.btnDayBox->redDot = pass().dayBox() == Claim::Ready;
    ui.btnRelics->redDot = pass().canUnlockRelic();
    ui.btnChapterBox->redDot = pass().chapterBox(chapter()) == Claim::Ready;
    ui.btnCall->setEnabled(pass().mayAskForHelp());
    updateYCTGViewExpBottomNode();
  }
  // Falls back to the first chapter while none is selected.
  i64 chapter() const { return ui.chapters.selected() ? *ui.chapters.selected() : 1; }

  void drawChapter(Chapter& row, i64 chapter) {
    row.name->setText(text("第%s章", toChineseNumber(chapter)));
    // Ten levels with three stars each make 30.
    row.stars->setText(text("★%s/30", pass().getChapterStars(shownDifficulty, chapter)));
    // chapterBox() isn't told a difficulty, so its answer concerns the player's current one and
    // would mislead beside the chapters of an earlier one.
    row.self->redDot = showsCurrentDifficulty() && pass().chapterBox(chapter) == Claim::Ready;
  }
  void showChapter(i64 chapter) {
    std::vector<i64> levels;
    // Turns difficulty, chapter and round into the level's number, which identifies a level
    // everywhere else on this page.
    for (i64 round = 1; round <= levelsOfChapter; ++round) levels.push_back(levelAt(shownDifficulty, chapter, round));
    ui.levels.show(std::move(levels));
    ui.btnChapterBox->redDot = showsCurrentDifficulty() && pass().chapterBox(chapter) == Claim::Ready;
  }
  static void drawLevel(Level& cell, i64 level) {
    const auto row = table<HeavenPassData>().find(level);
    const bool open{pass().mayFight(level)};
    cell.name->setText(viewName(level));
    std::string icon = "yctg_lock.png";
    // An open level shows its boss, or the default picture if it has none or its row is missing. A
    // locked level keeps the lock, so its boss isn't revealed.
    if (open) icon = row && row->isBoss() ? getMonsterCircleIcon(row->mon_type) : "yctg_default_icon.png";
    cell.icon->setPictureName(icon);
    const bool isNext = level == pass().getTheAllStageLastSection();
    cell.now->setVisible(isNext);
    // An open level can still lack its class change, which mayFight() doesn't settle;
    // YCTGFightTips checks it separately. So the next level is marked as next in either case, but
    // it flashes only if canFight() agrees.
    const bool canFightNext = isNext && row && pass().canFight(*row);
    cell.self->redDot = canFightNext;
    cell.self->flash(canFightNext);
    cell.self->grey = !open;
    updataXingXing(cell.stars, {.lit = pass().getTheLvStarNum(level), .count = 3, .side = 24});
  }

  // Takes the player's current difficulty and not the one shown, as starPrize() does without being
  // given either. Null if the table has no such row, which both callers handle.
  static Found<HPChapterData> goodsOf(i64 tier) { return table<HPChapterData>().find(prizeRowOf(pass().difficulty(), tier)); }
  static void drawPrize(StarPrize& cell, i64 tier) {
    const Claim claim = pass().starPrize(tier);
    const auto goods = goodsOf(tier);
    // The cell has room for one item, so it shows the first of the prize; take() lists the rest.
    // Without a row it gets an empty item.
    addGloabItemToNode(cell.icon, goods ? nth(awardsOf(goods->prize_type, goods->prize_num), 1) : Item(), {.noEnable = true});
    cell.need->setText(text("★%s", STAR_NUM_REQ(tier)));
    cell.taken->setVisible(claim == Claim::Taken);
    cell.self->flash(claim == Claim::Ready);
  }
  void take(i64 tier) {
    // For 45 stars this gives level 15, which lies in the second chapter.
    const i64 level = STAR_NUM_REQ(tier) / 3;  // about the level where players can have this many stars; only its chapter matters
    // Claims the prize if it is ready. Otherwise the touch just shows what the prize contains,
    // whether it is still out of reach or already taken.
    if (pass().starPrize(tier) == Claim::Ready) return sendPassRequest(HEAVEN_PASS_STAR_PRIZE, getViewChapter(level), tier);
    std::vector<ItemGain> award;
    if (const auto goods = goodsOf(tier))
      for (auto& item : awardsOf(goods->prize_type, goods->prize_num)) award.push_back({item.item_type, item.item_num});
    the<TipController>().showBoxAwards({.parent = W{ui.prizes.rowOf(tier)}, .award = std::move(award), .offy = -110});
  }

  void openPopup(std::string_view view) { the<ViewManager>().open(view); }
  void openChapterBox() { open(Open::YCTGBoxAwardView{chapter()}); }
  // A tier that the player hasn't seen is presented first. That window notes it as seen, so the
  // next touch opens the grail itself.
  void openBottle() { the<ViewManager>().open(YCTGController::getCacheIsHaveRemind() ? "YCTGExpBottle" : "YCTGExpBottleFly"); }
  void help() { the<TipController>().showTextTips(lang(584)); }
  void askForHelp() {
    sendPassRequest(HEAVEN_PASS_HELP);
    // Keeps the player from sending the same call again while the first is unanswered.
    restUntilAnswer({ui.btnCall});
  }
};
// Has no order or style of its own, because it appears as a tab inside the windows below, which
// find it by its name.
const View<YCTGView> page;

/// The heaven pass's window. It also closes the choice of a difficulty, which stands in front of it.
class PassWindow : public TabView {
  void onClose() override { the<ViewManager>().close("YCTGDiffSelect"); }
};
// clang-format off
const TabWindow windows[] = {
    {{.name = "ChallengelBaseView", .sys_id = {SYS_CHALLENGE}, .red_dot = 100270000}, Frame::Window, "挑    战", {
        {"勇闯天关", "YCTGView", 100271000, {SYS_CHALLENGE, 1}},
        {"英雄塔", "HeroTowerView", 100272000, {SYS_CHALLENGE, 2}},
        {"练功房", "PracticeRoomView", 100273000, {SYS_CHALLENGE, 3}},
        {"王者争霸", "SuperKingRaceView", 100274000, {SYS_CHALLENGE, 4}}}, madeOf<PassWindow>},
    {{.name = "YCTGBaseView"}, Frame::Window, "勇闯天关", {{"勇闯天关", "YCTGView"}}, madeOf<PassWindow>},
    {{.name = "HeroTowerBaseView"}, Frame::Window, "英雄塔", {{"英雄塔", "HeroTowerView"}}, madeOf<PassWindow>},
};
// clang-format on
}  // namespace
