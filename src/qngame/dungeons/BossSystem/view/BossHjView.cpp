#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/growth/ChangeJob/messages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/trade/FirstCharge/chongzhiController.h"

namespace {
constexpr i64 toFirstPayments = 10021, toPayment = 12000004, toMonthCard = 10041;  // numbers of links

/// The gifts for the first payments as long as the player can still get one, else the page of payments.
i64 wayToVip() { return isAnyFirstGiftLeft() ? toFirstPayments : toPayment; }

/// A high-drop boss. Its map can ask for a VIP level, a card or a level. Challenges on VIP maps and on card maps are counted separately
/// from those on the others.
struct HighBoss {
  Found<BossMapData> map;
  bool isVip() const { return map->req_vip; }
  bool isCard() const { return !isVip() && map->req_privilege; }
  bool hasVip() const { return vipLevelAtDoors(myself()) >= map->req_vip; }
  bool hasCard() const { return !map->req_privilege || ask(Ask::isJhZkorYk{map->req_privilege}); }
  bool hasLevel() const { return !map->req_level || check_level(map->req_level); }
  bool inReach() const { return hasVip() && hasCard() && hasLevel(); }
  i64 level() const { return getMonster(map->monster_id)->level; }
  /// Where the map comes in the list, the lowest rank first: VIP maps and then card maps, while challenges are left there; then the maps
  /// for everybody; then VIP maps and card maps without challenges left.
  int rank() const {
    const bool left = getHighBossCount(*map).left();
    if (isVip()) return left ? -2 : 1;
    if (isCard()) return left ? -1 : 2;
    return 0;
  }
  bool operator==(const HighBoss&) const = default;
};
std::string levelName(const HighBoss& boss) { return check_level(boss.map->req_level).need; }

/// The page of high-drop bosses.
class BossHjView : public BossBase {
  struct Line {
    W self, flag, imgIcon, labBossLevel, labBossName, labTime, tjFlag;
  };
  struct {
    RowList<Line, HighBoss> bossList;
    W labMonsterName, modelNode;
    AwardList dropList, dropList2;
    W condition1, condition2, btnChallenge, btnTips;
  } ui = bound();
  const i64 select_map = recommendedMap();

 public:
  BossHjView() {
    onClick<&BossHjView::enter>(ui.btnChallenge);
    onClick<&BossHjView::openNoticeSettings>(ui.btnTips);
    listen<&BossHjView::onNotices>();
    ui.bossList.onSelect([this](const HighBoss& boss) { showBoss(boss); });
    ui.bossList.onDraw([this](Line& line, const HighBoss& boss) { drawLine(line, boss); });
    bosses().setGBBossTipsShow(false);  // closes the announcement of such a boss
    ui.bossList.show(inOrder());
    if (ui.bossList.data().empty()) sayClosed(*ui.bossList, closedText(GBBOSS));
  }
  void jump(std::span<const i64> path) override {
    selectByLevel(ui.bossList, path, [](auto& boss) { return boss.level(); });
  }

 private:
  /// The highest map above lastOfBeginners that the player may enter; 0: none.
  static i64 recommendedMap() {
    constexpr i64 lastOfBeginners = 349;
    i64 last = 0;
    for (auto& map : getBossMapDataByBossType(GBBOSS))
      if (HighBoss{map}.inReach() && map->mapId > lastOfBeginners) last = std::max(last, map->mapId);
    return last;
  }
  /// All bosses, beginning with the recommended one.
  std::vector<HighBoss> inOrder() const {
    std::vector<HighBoss> all;
    for (auto& map : getBossMapDataByBossType(GBBOSS)) all.push_back({map});
    std::ranges::stable_sort(all, {}, [this](auto& boss) { return std::tuple(boss.map->mapId != select_map, boss.rank(), boss.level()); });
    return all;
  }
  /// Selects the highest boss that the player may fight, each time the page is shown.
  void onShow() override {
    const auto& all = ui.bossList.data();
    size_t best = 0;
    for (size_t i = 0; i < all.size(); ++i)
      if (all[i].inReach() && (!all[best].inReach() || all[i].level() > all[best].level())) best = i;
    ui.bossList.selectAt(best);
  }
  void tick() override {
    ui.bossList.redraw();
    if (const auto boss = ui.bossList.selected()) showDemandsOf(*boss);  // while the boss is dead, entering takes no challenge
  }
  void onNotices(const Event::BossNoticeRed&) { ui.bossList.redraw(); }

  static std::string stateOf(const HighBoss& boss) {
    if (!boss.hasVip()) return text("<font color = '#ff0000'>VIP%s专享</font>", boss.map->req_vip);
    if (!boss.hasCard()) return "<font color='#ff0000'>月卡专享</font>";
    if (!boss.hasLevel()) return text("<font color='#ff0000'>主角%s</font>", levelName(boss));
    const auto back = revivalOf(boss.map->monster_id);
    return back.isBack ? back.text : text("<font color='#ff0000'>%s</font>", back.text);
  }
  void drawLine(Line& line, const HighBoss& boss) {
    const i64 id = boss.map->monster_id;
    std::string flag, words;
    if (boss.isVip()) {
      flag = "common_vip.png";
      words = text("VIP%s", boss.map->req_vip);
    } else if (boss.isCard()) {
      flag = "common_yk.png";
      words = "月卡";
    }
    line.flag->setPictureName(flag);
    line.flag->setText(words);
    line.imgIcon->setPictureName(text("ui/boss_name/boss_head_%s.png", id));
    showBossName(line.labBossName, id);
    line.labBossLevel->setText(text("%s级", boss.level()));
    line.labTime->setText(text("<font align=right>%s</font>", stateOf(boss)));
    const bool isRecommended = boss.map->mapId == select_map;
    line.tjFlag->setVisible(isRecommended);
    line.self->redDot = bosses().check_is_show_noticRed(GBBOSS, id);
  }
  void showBoss(const HighBoss& boss) {
    const auto& map = *boss.map;
    ui.labMonsterName->setText(std::string(getMonster(map.monster_id)->name));
    showBossModel(ui.modelNode, map.monster_id);
    ui.dropList.show(awardsOf(map.shared_prize_types, map.shared_prize_nums));
    ui.dropList2.show(awardsOf(map.owner_prize_types, map.owner_prize_nums));
    showDemandsOf(boss);
    ui.btnChallenge->setText(mustDoTrial() ? "一转试炼" : "挑  战");
    ui.btnChallenge->flash(mustDoTrial());
  }
  void showDemands() override {
    if (auto all = inOrder(); all != ui.bossList.data()) ui.bossList.show(std::move(all));  // a new day has brought back the challenges
    if (const auto boss = ui.bossList.selected()) showDemandsOf(*boss);
  }
  static std::string demandOf(const HighBoss& boss) {
    if (boss.isVip()) return Color::getNeedTxt(boss.hasVip(), text("VIP%s专享", boss.map->req_vip));
    if (boss.isCard()) return Color::getNeedTxt(boss.hasCard(), "月卡专享");
    return "进入条件：" + Color::getNeedTxt(boss.hasLevel(), text("主角等级%s", levelName(boss)));
  }
  void showDemandsOf(const HighBoss& boss) {
    showUses(boss);
    ui.condition2->setText(text("<font align = center>%s</font>", demandOf(boss)));
    ui.btnChallenge->grey = !canEnter(boss);  // a press says why
  }
  void showUses(const HighBoss& boss) {
    const i64 left = getHighBossCount(*boss.map).left();
    const auto colour = left ? "#00ff55" : "#ff0000";
    const auto name = boss.isVip() || boss.isCard() ? "今日专享" : "挑战次数";
    ui.condition1->setText(text("<font align = center><font color=%s>%s：%s次</font></font>", colour, name, left));
  }

  /// Whether the player still has to do the trial for the first change of class, which comes before all bosses.
  static bool mustDoTrial() {
    constexpr i64 trial = 203;  // a type of tasks
    // Despite its name, the question is answered with true as long as such a task is left.
    return ask(Ask::getSubTaskFinishedNum{.level = 1, .reqType = trial});
  }
  static bool isAlive(const HighBoss& boss) { return !bosses().getBossRefreshTime(boss.map->monster_id); }
  static bool canEnter(const HighBoss& boss) {
    const bool takesUse = boss.isVip() || boss.isCard() || isAlive(boss);  // to wait for a dead boss uses up no challenge
    return mustDoTrial() || (boss.inReach() && (!takesUse || getHighBossCount(*boss.map).left()));
  }
  void enter() {
    const auto boss = ui.bossList.selected();
    constexpr i64 firstClassChange = 1;
    if (mustDoTrial()) return requestEntry<c2s::enter_zz_chall_fb>(ui.btnChallenge, firstClassChange);
    if (!boss) return;
    const Can hasUse = hasHighBossUse(*boss->map);
    const bool isForMembers = boss->isVip() || boss->isCard();
    if (isForMembers && !hasUse) return refuse(hasUse);
    if (!boss->hasVip()) return offer("VIP等级不足，请前往充值", "前往充值", wayToVip());
    if (!boss->hasCard()) return offer("开通月卡后可进入，是否前往开通？", "确  定", toMonthCard);
    if (!boss->hasLevel()) return refuse(text("主角等级%s可进入", levelName(*boss)));
    if (!canEnter(*boss)) return refuse(hasUse);
    requestEntry<c2s::enter_high_boss>(ui.btnChallenge, boss->map->mapId);
  }
  void offer(std::string question, std::string yes, i64 link) {
    the<TipController>().showConfirm(
        this,
        {.text = std::move(question), .onFirst = [this, link] { TransportUtil::leave(getWindow(), link); }, .firstText = std::move(yes)});
  }
  void openNoticeSettings() {
    auto all = ui.bossList.data();
    std::ranges::stable_sort(all, {}, [](auto& boss) { return std::pair(boss.rank(), boss.level()); });
    List ids;
    for (auto& boss : all) ids.push_back(boss.map->monster_id);
    the<TipController>().showSetBoss(ids);
  }
};
const View<BossHjView> view;
}  // namespace
