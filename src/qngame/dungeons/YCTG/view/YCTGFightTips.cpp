#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/messages.h"

/// The windows before and after the fight for a level.
namespace {
using namespace YCTGConst;
HeavenPass pass() { return HeavenPass(myself()); }
/// Shows the time limits for the stars. Those for stars that the player has are green.
void showStars(std::span<const W> lines, const HeavenPassData& row, i64 stars) {
  for (size_t i = 0; i < lines.size(); ++i)
    lines[i]->setText(text("<font color='%s'>%s秒通关</font>", stars > i64(i) ? "#00ff00" : "#6c6c6c", row.limits()[i]));
}

/// Shows the requirements and the prizes of a level, with the button for the fight.
class YCTGFightTips : public BaseView {
  struct {
    W btnGoTo, btnFight, chapterTitle, difFlag, iconBg, icon, name, hookStr, unlockStr, reqStr;
    std::array<W, 3> star_;
    AwardList awardList;
  } ui = bound();
  Found<HeavenPassData> row;

 public:
  YCTGFightTips() {
    using Me = YCTGFightTips;
    onClick<&Me::goTo>(ui.btnGoTo);
    onClick<&Me::fight>(ui.btnFight);
  }
  void updateView(const Open::YCTGFightTips& how) {
    row = table<HeavenPassData>().find(how.level);
    if (!row) return close();
    const i64 stars = pass().getTheLvStarNum(row->level);
    const i64 chapter = getViewChapter(row->level);
    const i64 stage = difficultyOf(row->level);
    ui.btnFight->setText(stars == 3 ? "完美通关" : "挑  战");
    ui.btnFight->setEnabled(stars < 3);
    ui.btnFight->flash(bool(pass().canFight(*row)));
    ui.btnFight->grey = !pass().canFight(*row);
    showWay(ui.btnGoTo, REQ_TYPE_TO_JUMPID(row->req_type));
    ui.chapterTitle->setText(text("第%s章 %s", chapter, nth(CHAPTER_NAME, chapter)));
    ui.difFlag->setPictureName(text("yctg_s_stage_%s.png", stage));
    ui.difFlag->setText(std::string(nth(DIFFICULTY, stage).name));
    const auto monster = getMonster(row->mon_type);
    ui.iconBg->setVisible(!row->isBoss());
    ui.icon->setPictureName(row->isBoss() ? getMonsterBigIcon(row->mon_type) : "yctg_default_icon.png");
    ui.name->setText(row->isBoss() && monster ? text("%s %s", viewName(row->level), monster->name) : viewName(row->level));
    ui.hookStr->setText(grailUnlockedBy(row->level));
    ui.unlockStr->setText(stars ? "" : std::string(row->unlockStr));
    showStars(ui.star_, *row, stars);
    showAwards();
    ui.reqStr->setText(text("需求:%s", setTextColorExp(text("转职%s阶", row->req_level), bool(pass().hasClassChangeFor(*row)))));
  }

 private:
  struct HalLevelData {
    i64 type, level, req_level;
  };
  /// The tier of the grail that this level unlocks; "" if it unlocks none, or the player has that tier already.
  static std::string grailUnlockedBy(i64 level) {
    for (auto& tier : table<HalLevelData>().group(typeOfGrail))
      if (tier.req_level == level && pass().getUnlockSWLevel() < tier.level) return text("解锁%s阶圣杯", tier.level);
    return "";
  }
  void showAwards() {
    auto awards = awardsOf(row->prize_types, row->prize_nums);
    for (auto& drop : awardsOf(row->drop_show)) awards.push_back(drop);
    ui.awardList.show(std::move(awards));
    // Only a star proves that the player has won this level: they may skip the tenth level of a chapter, and passed() counts that, too.
    const bool taken = pass().getTheLvStarNum(row->level) > 0;
    for (auto& cell : ui.awardList.cells()) cell->own<ItemCell>().showState(taken ? "common_ylq.png" : "");
  }
  void goTo() { YCTGController::leaveFor(row->req_type, *this); }
  void fight() {
    if (const Can can = pass().mayFight(row->level); !can) return refuse(can);
    auto& controller = the<YCTGController>();
    if (!pass().hasClassChangeFor(*row)) {
      // the way to a class change is only offered once the player has looked at the newest tier of the grail
      if (!YCTGController::getCacheIsHaveRemind()) return the<TipController>().showTip("不满足挑战条件");
      return controller.showNotEnoughTips(*row, *this);
    }
    constexpr bool throughCurtain = true;
    controller.enterFuben(row->level, throughCurtain);
  }
};
const View<YCTGFightTips> before{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The window with the result of a fight. If the player presses nothing for some seconds, it takes them away from the fight. It closes when
/// the player comes to another map.
class PassResult : public BaseView {
 protected:
  PassResult() { listen<&PassResult::onMap>(); }
  virtual void leaveFight() = 0;  // takes the player to the next level, or out of the map; also runs when the time is up
  void countDown(W shown, i64 seconds) {
    label = shown;
    left = seconds;
    tick();
    clock = every(1, [this] { tick(); });
  }
  /// Whether the player is still on the map of the fight. Players who have left it, or lost the connection, aren't taken anywhere.
  static bool isOnMapOfFight() {
    return std::ranges::count(table<HeavenPassData>().all(), the<MainPlayData>().mapId, &HeavenPassData::map_id);
  }
  void leaveMap() {
    if (isOnMapOfFight()) send<c2s::leave_map>();
    close();
  }

 private:
  void tick() {
    --left;
    label->setText(text("%s秒", left));
    if (left <= 0) leaveFight();
  }
  void onMap(const Event::MapChange&) { close(); }
  W label;
  i64 left = 0;
  Timer clock;
};

class YCTGSuccess : public PassResult {
  struct {
    W btnNext, exitBtn, timeStr, haveGetLab, wcState, levelStr, nextReqStr;
    std::array<W, 3> star_;
    AwardList awardList;
  } ui = bound();
  Found<HeavenPassData> next;  // the level to which the window leads on; null: it leads out

 public:
  YCTGSuccess() {
    onClick<&YCTGSuccess::leaveFight>(ui.btnNext);
    onClick<&YCTGSuccess::leaveMap>(ui.exitBtn);
  }
  void updateView(const Open::YCTGSuccess& how) {
    const auto& result = how.result;
    const auto row = table<HeavenPassData>().find(result.level);
    if (!row) return close();
    showStars(ui.star_, *row, result.star);
    ui.wcState->setPictureName(text("yctg_star_num_%s.png", result.star));
    ui.wcState->setText(text("%s星通关", toChineseNumber(result.star)));
    ui.levelStr->setText(viewName(result.level));
    ui.awardList.show(how.awards);
    ui.haveGetLab->setVisible(!result.is_first);
    chooseNext(result.level);
    constexpr i64 timeToRead = 5;
    countDown(ui.timeStr, timeToRead);
  }

 private:
  void chooseNext(i64 level) {
    const auto following = table<HeavenPassData>().find(level + 1);
    const bool isReached = following && pass().hasClassChangeFor(*following);
    const bool isTooEarly = following && !isReached;
    ui.nextReqStr->setText(isTooEarly ? text("下一关:%s", Color::getRedTxt(text("转职%s阶", following->req_level))) : "");
    const bool isLastOfDifficulty = placeOf(level) == levelsEach;
    constexpr i64 allStars = 3;  // a level can't be fought again once the player has all its stars
    const bool canFightNext = isReached && !isLastOfDifficulty && pass().getTheLvStarNum(level + 1) < allStars;
    next = canFightNext && isOnMapOfFight() ? following : nullptr;
    ui.btnNext->setVisible(bool(next));
    ui.exitBtn->setIntParam("main", !next);  // stands out if it is the only way on
  }
  void leaveFight() override {
    if (!next) return leaveMap();
    the<YCTGController>().enterFuben(next->level);
    close();
  }
};
const View<YCTGSuccess> won{{.order = UI_ORDER_TIP, .style = Style::Modal, .sound = 1}};
/// With the prizes of the first level: a token, and experience for the player and the hero.
const Sample firstWin{Open::YCTGSuccess{{.star = 3, .is_first = true}, asListed(List{60371001, 7, 27}, List{8, 3656100, 3656100})}};

class YCTGFail : public PassResult {
  struct Shortcut {
    W name, icon, gotoBtn, tuijian;
  };
  struct {
    W exitBtn, s_time;
    RowList<Shortcut, i64> itemLiset;  // its rows are links
  } ui = bound();
  struct BottomData {
    i64 bottom_id;
    std::span<const i64> link_id;
  };

 public:
  YCTGFail() {
    onClick<&YCTGFail::leaveFight>(ui.exitBtn);
    ui.itemLiset.onDraw([this](Shortcut& row, i64 link, size_t place) { draw(row, link, place); });
  }
  void updateView(const Open::YCTGFail&) {
    constexpr i64 packs = 93000001;
    constexpr size_t most = 4;
    constexpr int timeToChoose = 10;
    std::vector<i64> links;
    if (const auto ways = table<BottomData>().find(listOfWays()))
      for (i64 link : ways->link_id) {
        if (links.size() == most) break;
        if (link != packs || TransportUtil::is_open_sys(SYS_GIFT_PACKS)) links.push_back(link);
      }
    ui.itemLiset.show(std::move(links));
    countDown(ui.s_time, timeToChoose);
  }

 private:
  static constexpr i64 withSponsorship = 10402, withoutSponsorship = 10403;  // lists of ways to grow stronger, rows of BottomData
  static i64 listOfWays() {
    for (i64 tier = 1; tier <= 5; ++tier)
      if (!ask(Ask::isActiveZanZu{tier})) return withSponsorship;  // the player can still buy this tier
    return withoutSponsorship;
  }
  void draw(Shortcut& row, i64 link, size_t place) {
    const auto data = TransportUtil::linkOf(link);
    row.name->setText(data ? std::string(data->name) : "");
    row.icon->setPictureName(data ? std::string(data->icon) : "");
    row.tuijian->setVisible(place == 0 && listOfWays() == withSponsorship);  // the sponsorship comes first, and is recommended
    row.gotoBtn->clicked = [this, link] {
      if (!TransportUtil::linkOf(link)) return;
      leaveMap();
      TransportUtil::jump(link);
    };
  }
  void leaveFight() override {
    const bool isBeaten = the<MainPlayData>().getAttr(ROLEATTRIB_HP) <= 0;  // otherwise the time was up
    if (!isBeaten) return leaveMap();
    send<c2s::reborn>(i64(REVIVE_TOWN));
    close();
  }
};
const View<YCTGFail> lost{{.order = UI_ORDER_TIP, .style = Style::Modal, .sound = 1}};
}  // namespace
