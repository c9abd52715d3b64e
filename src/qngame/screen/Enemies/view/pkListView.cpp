#include "core/data/gamedata.h"
#include "core/ui/view.h"
#include "platform/os/device.h"
#include "qngame/contests/Guild/messages.h"
#include "qngame/dungeons/BossReward/messages.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/screen/Enemies/PkController.h"
#include "qngame/screen/Enemies/PkList.h"
#include "qngame/screen/NoviceGuide/NoviceController.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/tips/view/quiet.h"
#include "qngame/world/NpcView/NpcViewController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/orders.h"

namespace {
Found<ActorVo> actorOf(i64 id) { return the<SceneController>().getActorVo(id); }
i64 chosenTarget() { return the<SceneController>().getMainPlayerTargetId(); }

/// Lists all bosses and people whom the player may fight on this map. A touch on a boss leads to it; a touch on a person begins the fight.
class pkListView : public BaseView {
  struct Tab {
    W self, select, lab;
  };
  struct PersonRow {
    W self, sel, icon, name, lab_tag, hp, sp, flag;
  };
  struct BossRow {
    W sel, imgFlag, bossName;
  };
  struct {
    W mapHead, map_name, pos_map, anquan_map, tlValue, noTarget, frame, tabs, listTouchNode;
    Tab selectBtn_1, selectBtn_2, selectBtn_3;
    RowList<PersonRow, i64> playerList;
    RowList<BossRow, PkBoss> bossList;
  } ui = bound();
  PkPage page = PK_PAGE_BOSS;
  i64 targetId = 0;                  // an actor's id or, on the page of bosses, a PkBoss::index
  std::map<i64, i64> selectActors;   // actors that the player has chosen, and their places in the list
  MapCell cell{-1, -1};              // the player's cell, as last shown
  float offset = 0;                  // how far the list of people was scrolled a moment ago: a change means that the player drags it
  double lockedUntil = 0;            // until then the rows of people keep their places: the player touches the list, or has just done so
  static constexpr double rest = 1;  // how many seconds after a touch the rows still keep their places
  Timer clock = every(0.2, [this] { watchPeopleList(); });

 public:
  pkListView() {
    using Me = pkListView;
    listen<&Me::onMap, &Me::onMove, &Me::onTarget, &Me::onAttackers, &Me::onSafety, &Me::onPlayerCame, &Me::onHeroCame, &Me::onMirrorCame,
           &Me::onStatus, &Me::onStatusEnd, &Me::onGone, &Me::onModule, &Me::onInit, &Me::onBosses, &Me::onKilled, &Me::onRevived,
           &Me::onPlayer, &Me::onGuild>();
    onClick<&Me::openMap>(ui.mapHead);
    for (auto& [tab, number] : tabs()) onClick<&Me::choosePage>(tab->self, number);
    ui.playerList.onDraw([this](PersonRow& row, i64 actor) { draw(row, actor); });
    ui.playerList.onClick([this](i64 actor) { fight(actor); });
    ui.bossList.onDraw([this](BossRow& row, const PkBoss& boss) { draw(row, boss); });
    ui.bossList.onClick([this](const PkBoss& boss) { hunt(boss); });
  }
  /// Opens the page that `how` names, or else the first one. But a player who is reading the page of heroes stays there.
  void updateView(const Open::pkListView& how) {
    const bool hasBossPage = the<PkController>().getPkListViewType() == PkConst::NORMAL;
    ui.selectBtn_1.self->setVisible(hasBossPage);
    const PkPage firstPage = hasBossPage ? PK_PAGE_BOSS : PK_PAGE_PLAYER;
    const PkPage wanted = how.page == PK_PAGE_FIRST ? firstPage : how.page;
    const PkPage before = page;
    show(page == PK_PAGE_HERO ? PK_PAGE_HERO : wanted);
    if (page != before) scrollUp();  // an attack opens the page of players once more, where the player may be scrolling
    showMap();
  }
  void onClose() override { the<PkController>().setOpenTimeSpace(); }

 private:
  std::array<std::pair<Tab*, PkPage>, 3> tabs() {
    return {{{&ui.selectBtn_1, PK_PAGE_BOSS}, {&ui.selectBtn_2, PK_PAGE_PLAYER}, {&ui.selectBtn_3, PK_PAGE_HERO}}};
  }
  bool showsPeople() const { return page != PK_PAGE_BOSS; }
  bool isLockList() const { return gameTime() < lockedUntil; }
  void choosePage(PkPage next) {
    if (next != page) show(next);
  }
  void show(PkPage next) {
    constexpr std::string_view names[] = {"BOSS", "玩家", "英雄"};
    if (page != next) lockedUntil = 0;
    page = next;
    for (auto& [tab, number] : tabs()) {
      const int pictureIfChosen = 2 * number;
      const int picture = number == page ? pictureIfChosen : pictureIfChosen + 1;
      tab->select->setVisible(number == page);
      tab->lab->setPictureName(text("pk_text_%s.png", picture));
      tab->lab->setText(std::string(nth(names, number)));
    }
    showStamina();
    updateNormalList();
  }

  // ---- the rows ----

  List getPeople() const { return page == PK_PAGE_HERO ? the<PkController>().getHeroData() : the<PkController>().getPlayerData(); }
  /// Names the other page if the opponents are there: an attack opens the page of players, even if only a hero attacks.
  std::string_view whyEmpty() const {
    if (the<MainPlayData>().pkMode == PK_MODE_PEACE) return "和平模式下不攻击他人";
    if (page == PK_PAGE_PLAYER && !the<PkController>().getHeroData().empty()) return "对手在“英雄”页";
    if (page == PK_PAGE_HERO && !the<PkController>().getPlayerData().empty()) return "对手在“玩家”页";
    return "附近没有可攻击的对手";
  }
  void updateNormalList() {
    const bool isNobodyThere = the<PkController>().getPlayerData().empty() && the<PkController>().getHeroData().empty();
    const bool hasBossPage = ui.selectBtn_1.self->visible;
    fold(isNobodyThere && !hasBossPage);
    if (showsPeople())
      listPeople(orderPkActors(getPeople(), selectActors));
    else
      listBosses(getPkBosses());
  }
  void listPeople(const List& people) {
    ui.bossList->setVisible(false);
    ui.playerList->setVisible(!people.empty());
    ui.noTarget->setVisible(people.empty());
    ui.noTarget->setText(std::string(whyEmpty()));
    const bool isDragged = isLockList();  // the player is dragging the list, so its rows must stay where they are
    if (people.empty() || isDragged) return;
    ui.playerList.show(people);
    offset = ui.playerList->scrolling->offset;  // a shorter list slides back by itself, which must not count as dragging
  }
  void listBosses(std::vector<PkBoss> bosses) {
    ui.playerList->setVisible(false);
    ui.noTarget->setVisible(false);
    ui.bossList->setVisible(!bosses.empty());
    if (bosses.empty()) return;
    // On this page, targetId is the index of a boss, which stays the same when the list is sorted.
    const bool isBossMarked = targetId && targetId <= std::ssize(bosses);
    if (!isBossMarked) markFoughtBoss(bosses);
    sortPkBosses(bosses);
    ui.bossList.show(std::move(bosses));
  }
  void markFoughtBoss(const std::vector<PkBoss>& bosses) {
    for (auto& row : bosses)
      if (isFought(row)) targetId = row.index;
  }
  /// Whether the player fights the boss to which this row leads.
  static bool isFought(const PkBoss& row) {
    const auto next = the<BossSystemController>().findNeerByRoleBoss(row.bossList);
    if (!next || !next->monster_id) return false;
    const i64 monster = the<TargetController>().getNearestMonsterById(next->monster_id);
    return monster && monster == chosenTarget();
  }
  /// Folds the list while it is empty, so that more of the map can be seen.
  void fold(bool isEmpty) {
    constexpr float whole = 306, folded = 78;
    ui.frame->setSize(ui.frame->width, isEmpty ? folded : whole);
    ui.tabs->setVisible(!isEmpty);
    ui.listTouchNode->setVisible(!isEmpty);
  }
  /// Shows who is there now. But while the player drags the list of people, it stays as it is, since the player would choose the wrong one.
  /// It changes only when everybody whom the player had chosen is gone.
  void updateData() {
    if (showsPeople() && isLockList()) {
      const bool isChosenThere = std::ranges::any_of(getPeople(), [this](i64 actor) { return selectActors.contains(actor); });
      if (isChosenThere || selectActors.empty()) return;
      unlockWithoutTarget();
    }
    updateNormalList();
  }
  void unlockWithoutTarget() {
    lockedUntil = 0;
    the<TipController>().showTip("当前目标远离");
  }
  void updatePeople() {
    if (showsPeople()) updateData();
  }
  void scrollUp() {
    ui.playerList.scrollTo(0);
    offset = ui.playerList->scrolling->offset;
  }
  /// Runs all the time while people are listed. Notices when the player drags the list, and when they have stopped.
  void watchPeopleList() {
    if (!showsPeople()) return;
    const bool wasLocked = lockedUntil > 0;
    const bool isDragged = offset != ui.playerList->scrolling->offset;
    offset = ui.playerList->scrolling->offset;
    if (isDragged) lockedUntil = gameTime() + rest;
    if (wasLocked && !isLockList()) {
      lockedUntil = 0;
      updateData();
    }
    ui.playerList.redraw();  // shows how much life each opponent has now
  }

  static void showBar(W bar, i64 now, i64 most) { bar->setProgress(double(now), double(std::max<i64>(1, most))); }
  /// A row must not change its place below a finger.
  void onTouch(const Touch& touch) {
    const bool isHeld = touch.phase == Touch::Began || touch.phase == Touch::Moved;
    lockedUntil = isHeld ? std::numeric_limits<double>::infinity() : gameTime() + rest;
  }
  void draw(PersonRow& row, i64 id) {
    row.self->touched = [this](const Touch& touch) { onTouch(touch); };
    row.sel->setVisible(targetId == id);
    row.flag->setVisible(the<PkController>().checkIsAttack(id));
    row.sp->setPictureName(page == PK_PAGE_HERO ? "pk_pic_11.png" : "pk_pic_6.png");
    const auto actor = actorOf(id);
    if (!actor) {  // has just left the map: the row keeps the name until the list changes
      for (W bar : {row.hp, row.sp}) showBar(bar, 0, 100);
      row.lab_tag->setVisible(false);
      return;
    }
    showBar(row.hp, actor->getHp(), actor->getMaxHp());
    showBar(row.sp, actor->getSp(), actor->getMaxSp());
    const i64 times = actor->getJQPaoDianBuffLevel();  // by what a box multiplies this player's passion points; 0: no box
    row.lab_tag->setVisible(times > 0);
    row.lab_tag->setText(text("<font color=%s>%s倍</font>", NpcViewConst::ACTIVITY_PASSIONPOINT_COLOR(times), times));
    const bool isNameHidden = the<NpcViewController>().isActivityRange();
    row.name->setText(isNameHidden ? "神秘人" : actor->getName());
    row.icon->setPictureName(PkConst::JOB_ICON(actor->getJob()));
    row.icon->setText(GetMaxLenString(std::string(JOB_NAME(actor->getJob())), 1));
  }
  struct Flag {
    int picture;
    std::string_view word;
  };
  /// The flag of a boss that is wanted, that the main task asks for, or that counts for the lord road.
  static Flag flagOf(const PkBoss& boss) {
    if (boss.isTj) return {.picture = 3, .word = "悬赏"};
    if (boss.isMT) return {.picture = 6, .word = "任务"};
    return {.picture = 7, .word = "目标"};
  }
  void draw(BossRow& row, const PkBoss& boss) {
    const bool marked = boss.isTj || boss.isMT || boss.isWZZL;  // wanted, or asked for by the main task or the lord road
    const Flag flag = flagOf(boss);
    row.sel->setVisible(targetId == boss.index);
    row.imgFlag->setVisible(marked);
    row.imgFlag->setPictureName(text("ui/jpg/bossWanted/pk_img%s.png", flag.picture));
    row.imgFlag->setText(std::string(flag.word));
    row.bossName->setText(text("<font align=%s color=%s>%s</font>", marked ? "left" : "center", boss.color, boss.desc));
  }
  void showMarks() {
    ui.playerList.redraw();
    ui.bossList.redraw();
  }

  // ---- choosing ----

  /// Fights the chosen opponent. A hunt that was under way continues afterwards.
  void fight(i64 actor) {
    selectActors.erase(targetId);
    targetId = actor;
    selectActors[actor] = i64(ui.playerList.indexOf(actor)) + 1;  // the list keeps the opponent at this place
    showMarks();
    if (!actorOf(actor)) return;
    the<SceneController>().setMainPlayerTargetId(actor);
    const AIStata hunt = ask(Ask::getHunt{});
    ask(Ask::setAIState{.state = AI_STATA_KILLLTARGET, .targetId = actor, .then = hunt ? std::optional(hunt) : std::nullopt});
  }
  void hunt(const PkBoss& boss) {
    targetId = boss.index;
    showMarks();
    if (boss.isKill) return;
    const auto next = the<BossSystemController>().findNeerByRoleBoss(boss.bossList);
    if (!next || !next->monster_id) return the<TipController>().showTip("该Boss已全部被击杀");
    the<SceneController>().addMainCommandFunc([place = *next] { walkToFight(place); });
  }
  static void walkToFight(const BossPlace& place) {
    constexpr i64 reach = 3;
    const auto fight = [boss = place.monster_id](bool) {  // runs when the walk ends, even if the way to the boss is blocked
      const i64 monster = the<TargetController>().getNearestMonsterById(boss);
      if (monster) the<SceneController>().setMainPlayerTargetId(monster);
      the<BossSystemController>().setHaveReachIndex(boss);  // the next touch on this row leads to another boss of the group
      ask(Ask::setAIState{.state = AI_STATA_KILLLMONSTER, .targetId = monster});
    };
    the<SceneController>().orderTo(place.map_id, {place.x, place.y}, fight, reach);
  }
  /// The player has chosen somebody on the map, or a hunt has turned to the next monster, which has no row.
  void onTarget(const Event::MainPlayerTargetChange&) {
    if (!showsPeople()) {
      targetId = 0;
      return updateData();
    }
    targetId = chosenTarget();
    const auto& rows = ui.playerList.data();
    const bool hasPlaceInList = selectActors.contains(targetId) || std::ranges::find(rows, targetId) != rows.end();
    const bool belongsInList = std::ranges::count(getPeople(), targetId);
    if (belongsInList && !hasPlaceInList) {
      constexpr i64 top = 1;
      selectActors[targetId] = top;  // the list keeps the opponent at this place
      updateData();
      scrollUp();
    }
    showMarks();
  }

  // ---- the map ----

  void showMap() {
    const auto map = getScene(the<MainPlayData>().mapId);
    const bool isForDevelopers = the<Device>().isWin32();
    ui.map_name->setText(map ? text("%s%s", map->name, isForDevelopers ? std::to_string(the<MainPlayData>().mapId) : "") : "");
    showZone(the<SceneController>().isInSafeArea());
    cell = {-1, -1};  // no cell, so that the player's cell on the new map is shown in any case
    showCell();
  }
  void showZone(bool safe) {
    const bool calm = safe || the<SceneController>().getSceneInfo().noPK;
    ui.anquan_map->setText(calm ? "安全区域" : "危险区域");
    ui.anquan_map->setColour(calm ? rgb(0x08c300) : Color::RED);
  }
  void showCell() {
    const auto me = the<SceneController>().getMainPlayerVo();
    if (!me || me->getGridPos() == cell) return;
    cell = me->getGridPos();
    ui.pos_map->setText(text("%d,%d", cell.x, cell.y));
  }
  void showStamina() {
    if (showsPeople()) return;
    const auto [current, maximum] = getTlData();
    const auto colour = current ? Color::NEW_ITEM_COLOR::GREEN : Color::NEW_ITEM_COLOR::RED;
    ui.tlValue->setText(text("<font align=center>体力值:<font color=%s>%s/%s</font>", colour, current, maximum));
  }
  void openMap() { the<ViewManager>().open("mapBaseView"); }

  // ---- events ----

  void onMap(const Event::MapChange&) {
    page = PK_PAGE_BOSS;
    targetId = 0;
    lockedUntil = 0;
    selectActors.clear();
    updateView({});
    scrollUp();
  }
  void onMove(const Event::MainPlayerMove&) { showCell(); }
  void onAttackers(const Event::AttackerUpdate&) { ui.playerList.redraw(); }
  void onSafety(const Event::SafeChange& e) {
    showZone(e.result);
    updatePeople();
  }
  void onPlayerCame(const Event::AddPlayerEntity&) { updatePeople(); }
  void onHeroCame(const Event::AddHeroEntity&) { updatePeople(); }
  void onMirrorCame(const Event::AddMirrorEntity&) { updatePeople(); }
  void onStatus(const Event::AddStatus& e) { updateAfter(e.id); }
  void onStatusEnd(const Event::RemoveStatus& e) { updateAfter(e.id); }
  /// The list also shows by how much a status multiplies a player's passion points: passionFactorOf().
  void updateAfter(i64 status) {
    constexpr std::array shown{STATUS_INVISIBLE, STATUS_YELLOWNAME, STATUS_CRIME, STATUS_REDNAME};  // these change who is in the list
    if (passionFactorOf(status) || std::ranges::find(shown, status) != shown.end()) updatePeople();
  }
  void onGone(const Event::RemoveEntity& e) {
    if (!showsPeople()) return;
    const bool wasLastChosen = selectActors.erase(e.role_id) && selectActors.empty();
    if (wasLastChosen && isLockList()) unlockWithoutTarget();
    updateData();
  }
  void onGuild(const Event::GuildMemberUpdate&) { updatePeople(); }
  void onModule(const Event::ModuleInfoChange& e) { updateBosses(e.type); }
  void onInit(const Event::InitFinished& e) { updateBosses(e.type); }
  void updateBosses(ModuleType type) {
    if (type == MODULE_TYPE_BOSS_COMMON) showStamina();
    if (!showsPeople() && (type == MODULE_TYPE_MONSTER_WANTED || type == MODULE_TYPE_BOSS_REWARD || type == MODULE_TYPE_LORD_ROAD))
      updateData();
  }
  void onBosses(const Event::Battle_BossFrush&) {
    if (!showsPeople()) updateData();
  }
  void onKilled(const Event::Killed&) { updatePeople(); }
  void onRevived(const Event::Revived&) { updatePeople(); }
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.key == ROLEATTRIB_PK_MODE || e.key == ROLEATTRIB_CAMP) updatePeople();
  }
};
const View<pkListView> view{{.order = UI_ORDER_MAIN, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
}  // namespace
