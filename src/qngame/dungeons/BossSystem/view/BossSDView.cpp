/*
 * Draws one camp's temple page: a tab for each floor tier, up to three boss heads for the chosen
 * floor, the camp's public boss and the box earned by kills. curMenuIndex and isSelectPublic hold
 * the selection. Choosing a floor sets the one and clears the other; choosing the public boss sets
 * isSelectPublic and keeps the index. Both paths store the selection first, then call
 * showFloorOrPublicBoss for the widgets and tick for heads and timers. The box doesn't depend on
 * the selection: showBox reads two counters and runs again when the boss module data changes.
 */
#include <numeric>

#include "base/texts.h"
#include "core/data/language.h"
#include "core/data/time.h"
#include "core/ui/format.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/tips/TipController.h"

namespace {
using BossSystemConst::SD_lq_max_count, BossSystemConst::SD_s_max_count;

/// The page of one camp's temple: floors that open one after the other, the camp's public boss, and a box for every three kills.
class BossSDView : public BossBase {
  struct FloorTab {
    W text, lab, select;
  };
  struct Head {
    W self, bossName, icon, refreshTime;
  };
  struct PublicHead {
    W self, icon, bossName, refreshTime;
  };
  struct Drops {
    W self;
    AwardList dropList;
  };
  struct PublicDrops {
    W self, rlab2;
    AwardList dropList_2;
  };
  struct PublicButton {
    W self, img9, img10, select;
  };
  struct {
    RowList<FloorTab, size_t> menuList;  // its rows are indices of tiers
    Head boss_head1, boss_head2, boss_head3;
    PublicHead boss_head4;
    Drops dropNode_1;
    PublicDrops dropNode_2;
    W condition1, condition2, btn_reward, lq_state, pro_text, btnChallenge, btnChallenge2;
    PublicButton publicBoss;
  } ui = bound();
  // Const, because the rows of menuList and curMenuIndex are indices into it and must keep meaning
  // the same floor while the page lives.
  const std::vector<BossTier> tiers;
  // publicId is the first boss of publicMap, or 0 if that map has none; showPublic then fills
  // nothing in.
  const i64 publicMap, publicId;
  // May lie outside tiers when there are no tiers, so methods reach the floor through getTier and
  // check for null.
  size_t curMenuIndex = 0;
  bool isSelectPublic = false;

 public:
  BossSDView(i64 camp, i64 publicMap)
      : tiers(getReachedAndNextTiers(BossSystemConst::BOSS_VIEW_GROUP(SDBOSS, camp))),
        publicMap(publicMap),
        publicId(firstOf(getBossByMapId(publicMap))) {
    using Me = BossSDView;
    on<Event::ModuleInfoChange, MODULE_TYPE_BOSS_DATA, &Me::showBox>();
    onClick<&Me::enterFloor>(ui.btnChallenge);
    onClick<&Me::enterPublic>(ui.btnChallenge2);
    onClick<&Me::choosePublic>(ui.publicBoss.self);
    onClick<&Me::takeBox>(ui.btn_reward);
    ui.menuList.onDraw([this](FloorTab& tab, size_t index) { draw(tab, index); });
    ui.menuList.onClick([this](size_t index) { showFloor(index); });
    if (tiers.empty()) ui.menuList->setText(closedText(SDBOSS));
    showTabs();
    // The starting floor is picked by the level check of its first map, while the button in
    // showDemands uses the fuller checkEnterBossMap. The button can therefore be grey on the floor
    // that opens first.
    showFloor(lastBeforeFirstClosed(tiers, [](auto& tier) { return bool(checkEnterBossMapLevel(tier.mapIds.front())); }));
    // Floor index 5 scrolls to 4, and index 0 stays 0. The max comes before the subtraction
    // because an unsigned 0 - 1 would wrap to a huge row.
    ui.menuList.scrollTo(std::max<size_t>(curMenuIndex, 1) - 1);  // the floor above stays in sight, too
    showPublic();
    showBox();
  }

 private:
  void showTabs() {
    std::vector<size_t> tabs(tiers.size());
    std::iota(tabs.begin(), tabs.end(), 0);
    ui.menuList.show(std::move(tabs));
  }
  // Index 14 becomes floor 15. No tab is marked while the public boss is selected, although
  // curMenuIndex still points to a floor.
  void draw(FloorTab& tab, size_t index) {
    const i64 floor = i64(index) + 1;
    tab.text->setText(inPictureFont(floor));
    tab.lab->setText(::text("第%s层", toChineseNumber(floor)));
    tab.select->setVisible(index == curMenuIndex && !isSelectPublic);
  }
  /// The floor's name, such as 第十五层, for a font whose letters s and c show 第 and 层.
  static std::string inPictureFont(i64 floor) {
    const bool isShort = floor <= 20;  // 十五 instead of 一十五
    std::string letters = "s";
    for (auto& part : getLineNumTab(floor, "c", isShort)) letters += part;
    return letters;
  }
  static i64 firstOf(const List& ids) { return ids.empty() ? 0 : ids.front(); }
  // Cuts the list to six items and leaves shorter ones alone: 9 drops become 6, 4 stay 4. Without
  // the size check, resize would pad a short list with empty items.
  static std::vector<Item> firstDrops(i64 boss) {
    constexpr size_t shown = 6;
    auto drops = dropsOf(boss);
    if (drops.size() > shown) drops.resize(shown);
    return drops;
  }
  std::array<Head*, 3> heads() { return {&ui.boss_head1, &ui.boss_head2, &ui.boss_head3}; }

  // the floors
  const BossTier* getTier() const { return curMenuIndex < tiers.size() ? &tiers[curMenuIndex] : nullptr; }
  // The two selection fields must be set before the calls below, which read them. The drops shown
  // are those of the tier's first boss, so a tier needs at least one boss and one map.
  void showFloor(size_t index) {
    curMenuIndex = index;
    isSelectPublic = false;
    if (getTier()) ui.dropNode_1.dropList.show(firstDrops(getTier()->bossIds.front()));
    showDemands();
    showFloorOrPublicBoss();
    tick();
  }
  void showDemands() override {
    if (!getTier()) return;
    const auto map = getMapDataByMapId(getTier()->mapIds.front());
    ui.condition1->setText(text("<font align=center>%s</font>", detector_req_spend_type(*map)));
    ui.condition2->setText(text("<font align=center>%s</font>", detector_min_condition(*map)));
    ui.btnChallenge->grey = !checkEnterBossMap(map);  // a press says why
  }
  void tick() override {
    const auto* tier = getTier();
    const auto all = heads();
    for (size_t i = 0; i < all.size(); ++i) {
      // Head i stands for bossIds[i], and 0 means that it has no boss. A tier with two bosses
      // gives 0 for the third head, which is hidden before the loop moves on.
      const i64 boss = tier && i < tier->bossIds.size() ? tier->bossIds[i] : 0;
      all[i]->self->setVisible(boss && !isSelectPublic);
      if (!boss) continue;
      const auto monster = getMonster(boss);
      all[i]->bossName->setText(text("%s[%s]", monster->name, monster->level));
      all[i]->icon->setPictureName(getMonsterCircleIcon(boss));
      showRevival(all[i]->refreshTime, boss);
    }
    // Runs while a floor is selected, too, because the public boss's button also carries its state
    // as a grey picture and a red dot.
    tickPublic();
  }
  void showFloorOrPublicBoss() {
    for (W widget : {ui.boss_head4.self, ui.dropNode_2.self, ui.publicBoss.select}) widget->setVisible(isSelectPublic);
    ui.dropNode_1.self->setVisible(!isSelectPublic && getTier());
    // draw reads isSelectPublic, so the tabs need a redraw to gain or lose their selection mark.
    ui.menuList.redraw();
  }
  void enterFloor() {
    if (!getTier()) return;
    // Depends on curMenuIndex alone, not on isSelectPublic. The check is made afresh at the press
    // instead of relying on the colour of the button.
    const i64 map = getTier()->mapIds.front();
    challenge<c2s::enter_boss_map>(ui.btnChallenge, checkEnterBossMap(map), map);
  }

  // the public boss
  void showPublic() {
    // Fills in what stays the same while the page is open; the changing state of this boss is left
    // to tickPublic.
    if (!publicId) return;
    const auto monster = getMonster(publicId);
    ui.boss_head4.bossName->setText(text("%s[%s]", monster->name, monster->level));
    for (W head : {ui.boss_head4.icon, ui.publicBoss.img9}) head->setPictureName(getMonsterCircleIcon(publicId));
    ui.dropNode_2.dropList_2.show(firstDrops(publicId));
    ui.dropNode_2.rlab2->setText(std::string(BossSystemConst::boss_sd_public_tips(publicMap)));
  }
  void tickPublic() {
    // A refresh time of 0 means that the boss is alive. Otherwise the text counts down to the next
    // temple opening, not to the boss's own refresh time.
    const bool alive = !bosses().getBossRefreshTime(publicId);
    setColoured(ui.boss_head4.refreshTime, alive ? "已刷新" : Time::getRemainTime2(BossSystemConst::nextTempleOpening(Time::now())),
                alive ? "#41db21" : "#ff0000");
    ui.publicBoss.img9->grey = ui.publicBoss.img10->grey = !alive;
    // The red dot also needs the id from the boss controller to match, so a living public boss of
    // another camp gets none.
    const bool isOfOwnCamp = bosses().getSdBfBossId() == publicId;
    ui.publicBoss.self->redDot = alive && isOfOwnCamp;
  }
  void choosePublic() {
    isSelectPublic = true;
    showFloorOrPublicBoss();
    tick();
  }
  // Passes a default check result, where enterFloor computes one for its map.
  void enterPublic() { challenge<c2s::enter_boss_map>(ui.btnChallenge2, {}, publicMap); }

  // the box
  static i64 counter(i64 key) { return the<MainPlayData>().getModuleData(MODULE_TYPE_BOSS_DATA, key); }
  static i64 boxesTaken() { return counter(TEMPLE_BOXES_TAKEN); }
  static i64 kills() { return counter(TEMPLE_KILLS); }
  // Kills are compared with the price of one box, not with that price times the boxes already
  // taken.
  static bool canTakeBox() { return boxesTaken() < SD_lq_max_count && kills() >= SD_s_max_count; }
  void showBox() {
    const bool allTaken = boxesTaken() >= SD_lq_max_count;
    constexpr int shine = 99904;
    ui.btn_reward->loop(canTakeBox() ? shine : 0);
    // Grey means that the limit of boxes is reached. With too few kills the button keeps its
    // colour, since a press then opens the preview.
    ui.btn_reward->grey = allTaken;
    ui.lq_state->setVisible(allTaken);
    ui.pro_text->setText(text("(%s/%s)", kills(), SD_s_max_count));
  }
  // Changes no counter itself; the page follows when the changed module data triggers showBox.
  void takeBox() {
    if (canTakeBox())
      request<c2s::take_temple_box>(ui.btn_reward);
    else
      the<ViewManager>().open("bossSDPreview");
  }
};

// The two numbers are the constructor's camp and publicMap. The three pages differ in these and in
// their names, and share one layout.
const View<BossSDView, 101, 2005> qin{{.name = "BossSDQinView", .layout = "BossSDView"}};
const View<BossSDView, 102, 2006> han{{.name = "BossSDHanView", .layout = "BossSDView"}};
const View<BossSDView, 103, 2007> tang{{.name = "BossSDTanView", .layout = "BossSDView"}};
}  // namespace
