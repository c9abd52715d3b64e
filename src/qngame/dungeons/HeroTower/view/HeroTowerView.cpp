/*
 * Draws the two pages of the hero tower, one for its floors and ranking and one for the bosses of
 * the secret area, and sends the player's challenges to the server. Both pages work out the
 * progress anew from the player's facts when they draw, and draw again when those facts change, so
 * the outcome of a fight or a sweep reaches them that way and not as a reply to the click. The
 * same checks, canClimb and canEnter, decide how a button looks and whether a click sends
 * anything. The ranking comes separately: the page asks for it and redraws when the events arrive.
 */
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "qngame/contests/Rank/RankList.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/dungeons/HeroTower/HeroTowerController.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/growth/Hero/OtherPlayer.h"
#include "qngame/shared/TargetTask/TargetTaskController.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
using namespace HeroTowerConst;
// A snapshot of the facts at the moment of the call. A method that compares several of its numbers
// takes one copy, so that they belong together.
TowerProgress progress() { return TowerProgress(myself()); }

/// The page of the hero tower: the next floors, the prize and the requirement of the first of them, and the leading players.
class HeroTowerView : public BaseView {
  struct Floor {
    W lab, select;
  };
  // The widgets of one place in the ranking, used for the rows of the list and for the player's
  // own line, so that draw can fill both.
  struct Rank {
    W picture, order, name, value, time;
  };
  // The tests find widgets by paths made of these names, such as floors.0.lab or myRank.time, so a
  // renamed field has to be renamed there too.
  struct {
    RowList<Floor, i64> floors;
    AwardList awardList;
    RowList<Rank, RankEntry> rankList;
    Rank myRank;
    W myDesc, mine, prizeTitle, condition1, condition2, btnChallenge, btnMj, btnShop, rlab1, effectNode;
  } ui = bound();

 public:
  HeroTowerView() {
    using Me = HeroTowerView;
    listen<&Me::onRanks, &Me::onMyRank, &Me::onFacts, &Me::onDay>();
    onClick<&Me::challenge>(ui.btnChallenge);
    onClick<&Me::openSecret>(ui.btnMj);
    onClick<&Me::openShop>(ui.btnShop);
    ui.floors.onDraw([](Floor& row, i64 floor) {
      row.lab->setText(text("第%s层", floor));
      // Marks the floor that a challenge would lead to. After the last floor no row matches, so
      // none is marked.
      row.select->setVisible(floor == progress().highest + 1);
    });
    ui.rankList.onDraw([](Rank& row, const RankEntry& entry) { draw(row, entry); });
    ui.rankList.onClick([](const RankEntry& entry) { lookAtPlayer(entry.playerId); });
    // The answers arrive later as events. Until then the page shows what RankController already
    // holds.
    askForRanks();
  }
  void updateView() {
    const auto now = progress();
    // Begins with the next floor, but early enough for three rows to fit. In a tower of 100
    // floors, 40 passed gives 41 to 43, while 99 passed gives min(100, 98) and so 98 to 100.
    const i64 first = std::min(now.highest + 1, now.lastFloor - 2);
    ui.floors.show({first, first + 1, first + 2});
    showNext(now);
    const bool isSecretOpen = now.highest >= floorsPerLayer;
    const bool canEnterSecret = isSecretOpen && now.entriesLeft() > 0;
    ui.rlab1->setText(isSecretOpen
                          ? text("<font align = center>今日可挑战%s次</font>", now.entriesLeft())
                          : text("<font align = center>通关<font color = #4fb417>第%s层</font>解锁秘境Boss</font>", floorsPerLayer));
    ui.btnMj->redDot = canEnterSecret;
    constexpr int glow = 79435;
    // This runs on each change of the facts, so the glow must also be taken away, for example once
    // the last entry of the day is used.
    if (canEnterSecret)
      addEffect(ui.effectNode, glow);
    else
      removeEffect(ui.effectNode, glow);
    // Whether the player counts as ranked depends on the highest floor, so a change of progress
    // affects this part too.
    showRanks();
  }

 private:
  static void askForRanks() {
    constexpr i64 firstPlace = 1, lastPlace = 10;
    the<RankController>().query_rank_info(RANK_TYPE_MONSTER_TOWER, firstPlace, lastPlace);
    the<RankController>().query_my_rank_info(RANK_TYPE_MONSTER_TOWER);
  }
  void onDay(const Event::IsOtherDayChange&) { askForRanks(); }
  void onFacts(const Event::FactsChange&) { updateView(); }
  // The event comes for rankings of other types as well, and those don't concern this page.
  void onRanks(const Event::RankDataChange2& e) {
    if (e.rank_type == RANK_TYPE_MONSTER_TOWER) showRanks();
  }
  void onMyRank(const Event::MyRankChangge& e) {
    if (e.rank_type == RANK_TYPE_MONSTER_TOWER) showRanks();
  }
  // The unit behind the numbers of a requirement. Any type other than turns and wing grade is
  // counted in levels.
  static const char* unitOf(i64 req_type) {
    if (req_type == TARGET_HERO_TURNS) return "转";
    return req_type == TARGET_HERO_WING_GRADE ? "阶" : "级";
  }
  void showNext(const TowerProgress& now) {
    const auto next = table<MonsterTowerData>().find(now.highest + 1);
    // The button is disabled only when no floor is left. If just the requirement isn't met it
    // turns grey, and a click still reaches challenge, which tells the reason.
    ui.btnChallenge->setEnabled(bool(next));
    ui.btnChallenge->flash(bool(canClimb(myself())));
    ui.btnChallenge->grey = !canClimb(myself());
    ui.btnChallenge->setText(next ? "挑  战" : "已通关");
    ui.awardList.show(next ? awardsOf(next->prize_types, next->prize_nums) : std::vector<Item>());
    for (W only : {ui.prizeTitle, ui.condition1, ui.condition2}) only->setVisible(bool(next));
    // Everything below reads the row of the next floor, which doesn't exist once the tower is
    // finished.
    if (!next) return;
    auto& targets = the<TargetTaskController>();
    const i64 have = targets.getTargetTaskPro(next->req_type);
    const char* unit = unitOf(next->req_type);
    // For a requirement of 84 levels and a player with 80 this reads 80级/84级, in the colour for a
    // requirement that isn't met.
    const auto value = setTextColorExp(text("%s%s/%s%s", have, unit, next->req_value, unit), have >= next->req_value);
    ui.condition1->setText(text("<font align = center>%s: %s</font>",
                                targets.getTheReqValueDes({.req_type = next->req_type, .req_value = next->req_value}), value));
    ui.condition2->setText(text("<font align = center>当前挑战：<font color = #3ce50e>%s层</font></font>", now.highest + 1));
  }

  static void draw(Rank& row, const RankEntry& entry) {
    showPlace(row.picture, row.order, entry.order);
    row.name->setText(entry.name);
    row.value->setText(text("%s层", entry.value));
    row.time->setText(text("%s秒", entry.value1));
  }
  void showRanks() {
    constexpr i64 firstRanked = 5;  // players are ranked once they have passed this floor
    ui.rankList.show(the<RankController>().getRankData(RANK_TYPE_MONSTER_TOWER));
    // A copy, so filling in the name doesn't change what RankController holds.
    auto mine = the<RankController>().getMyRankData(RANK_TYPE_MONSTER_TOWER);
    mine.name = the<MainPlayData>().playerName;
    const bool ranked = progress().highest >= firstRanked;
    ui.mine->setVisible(ranked);
    ui.myDesc->setText(
        ranked ? "<font align = center>我的排名</font>"
               : text("<font align = center>我的排名<br/>通关<font color ='#4fb417'>第%s层</font>参与排名</font>", firstRanked));
    draw(ui.myRank, mine);
  }

  // The message goes out from the callback of the entrance effect, not from the click itself. It
  // names no floor: the server takes the one after the highest passed and checks the requirement
  // again.
  void challenge() {
    if (const Can can = canClimb(myself()); !can) return refuse(can);
    the<RiChangFuBenController>().showFubenEnterEffect({.func = [] { send<c2s::enter_monster_tower>(); }});
  }
  void openSecret() { the<ViewManager>().open("HeroMysteryView"); }
  void openShop() { TransportUtil::go(SYS_MALL, 2); }
};
const View<HeroTowerView> page;

/// The page of the secret area, with one boss on each layer. A boss that the player has beaten can be swept: its loot comes without a
/// fight.
class HeroMysteryView : public BaseView {
  struct Layer {
    W icon, lab, select;
  };
  struct {
    RowList<Layer, i64> bossList;
    AwardList dropList;
    W modelNode, bossName, condition, count, btnAdd, btnLeft, btnRight, btnChallenge;
  } ui = bound();

 public:
  HeroMysteryView() {
    using Me = HeroMysteryView;
    listen<&Me::onFacts>();
    onClick<&Me::turn>(ui.btnLeft, -1);
    onClick<&Me::turn>(ui.btnRight, 1);
    onClick<&Me::challenge>(ui.btnChallenge);
    onClick<&Me::toSponsorship>(ui.btnAdd);
    ui.bossList.onDraw([](Layer& row, i64 layer) {
      row.icon->setPictureName(getMonsterCircleIcon(bossOf(layer)));
      row.lab->setText(text("秘境%s层", layer));
    });
    // Selecting a layer is what draws it. That is why updateView and turn only select and don't
    // call show themselves.
    ui.bossList.onSelect([this](i64 layer) { show(layer); });
  }
  void updateView() {
    // These must be the layers from 1 to HeroTowerConst::layers, since turn moves within that
    // range and bossOf looks each of them up.
    ui.bossList.show({1, 2, 3, 4, 5, 6, 7, 8, 9, 10});
    // Begins at the deepest open layer: 45 floors passed open 45 / 20 = 2. With fewer than 20 none
    // is open, and layer 1 is shown as locked.
    ui.bossList.select(std::max<i64>(progress().openLayers(), 1));
    ui.bossList.scrollTo(ui.bossList.indexOf(layer()));
  }

 private:
  static i64 bossOf(i64 layer) { return nth(X_SA_BOSS_LIST, layer); }
  // Needs a selected layer, which updateView provides.
  i64 layer() const { return *ui.bossList.selected(); }
  // Redraws the layer that the player is looking at. Calling updateView here would jump back to
  // the deepest open one.
  void onFacts(const Event::FactsChange&) { show(layer()); }
  void show(i64 layer) {
    const auto now = progress();
    const i64 boss = bossOf(layer);
    const auto monster = getMonster(boss);
    const auto at = BossSystemConst::MODEL_POS(monster->look);
    addModelInWidget(ui.modelNode, monster->look, {.x = float(at.x), .y = float(at.y)});
    ui.bossName->setText(std::string(monster->name));
    const bool isOpen = now.openLayers() >= layer;
    const bool isBeaten = layer <= now.beatenLayer;
    ui.condition->setText(isOpen ? "" : text("通关英雄塔%s层解锁", floorsPerLayer * layer));
    ui.btnChallenge->setText(isOpen && isBeaten ? "一键扫荡" : "挑  战");
    // Grey covers whatever canEnter refuses, so an open layer can be grey too, for instance when
    // no entries are left.
    ui.btnChallenge->grey = !now.canEnter(layer);
    const auto drops = getDropShowData(boss);
    auto loot = drops ? awardsOf(drops->drop_show_item) : std::vector<Item>();
    // The server counts its loot with the same function, so the page promises what the boss drops:
    // on layer 4, four of an essence and one of any other item.
    for (auto& thing : loot) thing.item_num = dropCount(layer, thing.item_type);
    ui.dropList.show(std::move(loot));
    ui.count->setText(text("今日挑战次数：<font color=%s>%s</font>", now.entriesLeft() ? "#3ce50e" : "#ff0000", now.entriesLeft()));
    // The button leads to the sponsorship that gives one more entry, so it goes away once the
    // player has it.
    ui.btnAdd->setVisible(!ask(Ask::isHaveActSCZLTeQuan{TowerProgress::sponsorshipForMore}));
  }
  void turn(int by) {
    // Keeps the layer between 1 and 10. At either end the result is the current layer, and the
    // click does nothing.
    const i64 next = within(layer() + by, 1, layers);
    if (next == layer()) return;
    ui.bossList.select(next);
    ui.bossList.scrollInto(ui.bossList.indexOf(next));
  }
  void toSponsorship() { TransportUtil::leave(*this, TransportUtil::wayTo(SYS_SCZL, TowerProgress::sponsorshipForMore)); }
  void challenge() {
    const auto now = progress();
    const i64 wanted = layer();
    // Checked before choosing between fight and sweep, since both use up an entry. The server
    // repeats the check for either message.
    if (const Can can = now.canEnter(wanted); !can) return refuse(can);
    const bool isBeaten = wanted <= now.beatenLayer;
    // A beaten layer doesn't get here, so the sweep below is only sent for a layer that the server
    // accepts as beaten.
    if (!isBeaten)
      return the<RiChangFuBenController>().showFubenEnterEffect({.func = [wanted] { send<c2s::enter_mt_secret_area>(wanted); }});
    send<c2s::sd_mt_secret_area>(wanted);  // brings the loot without a fight
    // Comes after the last use of the page's own state: the selected layer was read into wanted
    // before.
    close();
    the<ViewManager>().close("ChallengelBaseView");  // the window with the tower's page, which is behind this one
  }
};
const View<HeroMysteryView> secret{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
}  // namespace
