#include "core/ui/format.h"
#include "core/ui/sample.h"
#include "qngame/dungeons/YCTG/YCTGController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/messages.h"

/// The windows before and after the fight for a level.
namespace {
using namespace YCTGConst;
HeavenPass pass() { return HeavenPass(myself()); }
void showStars(std::span<const W> lines, const HeavenPassData& row, i64 stars) {
  for (size_t i = 0; i < lines.size(); ++i)
    lines[i]->setText(text("<font color='%s'>%s秒通关</font>", stars > i64(i) ? "#00ff00" : "#6c6c6c", row.limits()[i]));
}

class YCTGFightTips : public BaseView {
  struct {
    W btnGoTo, btnFight, chapterTitle, difFlag, icon, name, hookStr, reqStr;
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
    const i64 stars = pass().getTheLvStarNum(row->level), chapter = getViewChapter(row->level), stage = difficultyOf(row->level);
    ui.btnFight->setText(stars == 3 ? "完美通关" : "挑  战");
    ui.btnFight->setEnabled(stars < 3);
    ui.btnFight->flash(pass().canFight(*row));
    ui.chapterTitle->setText(text("第%s章 %s", chapter, nth(CHAPTER_NAME, chapter)));
    ui.difFlag->setPictureName(text("yctg_s_stage_%s.png", stage));
    ui.difFlag->setText(std::string(nth(DIFFICULTY, stage).name));
    const auto monster = getMonster(row->mon_type);
    ui.icon->setPictureName(row->isBoss() ? getMonsterBigIcon(row->mon_type) : "yctg_default_icon.png");
    ui.name->setText(row->isBoss() && monster ? text("%s %s", viewName(row->level), monster->name) : viewName(row->level));
    ui.hookStr->setText(grailOf(row->level));
    showStars(ui.star_, *row, stars);
    showAwards();
    ui.reqStr->setText(text("需求:%s", setTextColorExp(text("转职%s阶", row->req_level), pass().isReached(*row))));
  }

 private:
  struct HalLevelData {
    i64 type, level, req_level;
  };
  static std::string grailOf(i64 level) {
    for (auto& tier : table<HalLevelData>().group(1))
      if (tier.req_level == level && pass().getUnlockSWLevel() < tier.level) return text("解锁%s阶圣杯", tier.level);
    return "";
  }
  void showAwards() {
    auto awards = itemsOf(row->prize_types, row->prize_nums);
    for (i64 drop : row->drop_show) awards.push_back({.item_type = drop});
    ui.awardList.show(std::move(awards));
    const bool taken = pass().getTheLvStarNum(row->level) > 0;  // not passed(): the tenth level of a chapter may have been left out
    for (auto& cell : ui.awardList.cells()) cell->own<ItemCell>().showState(taken ? "common_ylq.png" : "");
  }
  void goTo() {
    const i64 link = REQ_TYPE_TO_JUMPID(row->req_type);
    if (!link) return;
    close();
    YCTGController::closeWindows();
    TransportUtil::jump(link);
  }
  void fight() {
    if (!pass().mayFight(row->level)) return the<TipController>().showTip("请通关前一关");
    auto& controller = the<YCTGController>();
    if (!pass().isReached(*row)) {
      if (!YCTGController::getCacheIsHaveRemind()) return the<TipController>().showTip("不满足挑战条件");
      return controller.showNotEnoughTips(*row, guard([this] { close(); }));
    }
    controller.enterFuben(row->level, true);
  }
};
const View<YCTGFightTips> before{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};

/// The window with the result of a fight. It leads on by itself after some seconds, and closes when the player leaves the map of the fight.
class PassResult : public BaseView {
 protected:
  PassResult() { listen<&PassResult::onMap>(); }
  virtual void act() = 0;
  void count(W shown, i64 seconds) {
    label = shown;
    left = seconds;
    tick();
    clock = every(1, [this] { tick(); });
  }
  /// Whether the player is still on the map of the fight. Players who have left it, or lost the connection, aren't taken anywhere.
  static bool isThere() { return std::ranges::count(table<HeavenPassData>().all(), the<MainPlayData>().mapId, &HeavenPassData::map_id); }
  void leave() {
    if (isThere()) send<c2s::leave_map>();
    close();
  }

 private:
  void tick() {
    label->setText(text("%s秒", --left));
    if (left <= 0) act();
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
  Found<HeavenPassData> next;

 public:
  YCTGSuccess() {
    onClick<&YCTGSuccess::act>(ui.btnNext);
    onClick<&YCTGSuccess::leave>(ui.exitBtn);
  }
  void updateView(const Open::YCTGSuccess& how) {
    const auto& result = how.result;
    const auto row = table<HeavenPassData>().find(result.level);
    if (!row) return close();
    showStars(ui.star_, *row, result.star);
    ui.wcState->setPictureName(text("yctg_star_num_%s.png", result.star));
    ui.wcState->setText(text("%s星通关", toChineseNumber(result.star)));
    ui.levelStr->setText(viewName(result.level));
    auto awards = itemsOf(row->prize_types, row->prize_nums);
    for (auto& drop : itemsOf(result.drop_item_types, result.drop_item_nums)) awards.push_back(drop);
    ui.awardList.show(result.is_first ? std::move(awards) : std::vector<Item>());
    ui.haveGetLab->setVisible(!result.is_first);
    chooseNext(result.level);
    count(ui.timeStr, 5);
  }

 private:
  void chooseNext(i64 level) {
    next = table<HeavenPassData>().find(level + 1);
    const bool reached = next && pass().isReached(*next);
    ui.nextReqStr->setText(next && !reached ? text("下一关:%s", Color::getRedTxt(text("转职%s阶", next->req_level))) : "");
    if (!isThere() || !reached || placeOf(level) == levelsEach || pass().getTheLvStarNum(level + 1) == 3) next = nullptr;
    ui.btnNext->setVisible(bool(next));
    ui.exitBtn->setIntParam("main", !next);
  }
  void act() override {
    if (!next) return leave();
    the<YCTGController>().enterFuben(next->level);
    close();
  }
};
const View<YCTGSuccess> won{{.order = UI_ORDER_TIP, .style = Style::Modal, .sound = 1}};
const Sample firstWin{Open::YCTGSuccess{{.star = 3, .is_first = true}}};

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
    onClick<&YCTGFail::act>(ui.exitBtn);
    ui.itemLiset.onDraw([this](Shortcut& row, i64 link, size_t place) { draw(row, link, place); });
  }
  void updateView(const Open::YCTGFail&) {
    constexpr i64 packs = 93000001;
    std::vector<i64> links;
    if (const auto bar = table<BottomData>().find(bottom()))
      for (i64 link : bar->link_id)
        if (links.size() < 4 && (link != packs || TransportUtil::is_open_sys(SysId{91}))) links.push_back(link);
    ui.itemLiset.show(std::move(links));
    count(ui.s_time, 10);
  }

 private:
  static i64 bottom() {
    constexpr i64 withSponsorship = 10402, without = 10403;
    for (i64 tier = 1; tier <= 5; ++tier)
      if (!ask(Ask::isActiveZanZu{tier})) return withSponsorship;
    return without;
  }
  void draw(Shortcut& row, i64 link, size_t place) {
    constexpr i64 recommended = 10402;  // in this list of ways, the first one is marked
    const auto data = TransportUtil::linkOf(link);
    row.name->setText(data ? std::string(data->name) : "");
    row.icon->setPictureName(data ? std::string(data->icon) : "");
    row.tuijian->setVisible(place == 0 && bottom() == recommended);
    row.gotoBtn->clicked = [this, link] {
      leave();
      TransportUtil::jump(link);
    };
  }
  void act() override {
    if (the<MainPlayData>().getAttr(ROLEATTRIB_HP) > 0) return leave();
    send<c2s::reborn>(i64(REVIVE_TOWN));
    close();
  }
};
const View<YCTGFail> lost{{.order = UI_ORDER_TIP, .style = Style::Modal, .sound = 1}};
}  // namespace
