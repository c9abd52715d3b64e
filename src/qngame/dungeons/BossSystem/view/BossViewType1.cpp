/*
 * Shows the maps of one boss kind as tabs and puts a marker on the chosen map's picture for each
 * boss position. Selecting a tab runs chooseMap, which stores the map, redraws the tabs, places
 * the markers and then puts the wanted boss's box beside its marker; tick keeps the revival times
 * current. LockedRealmView adds a cover that hides the realm until its battle is won, described by
 * a Lock. The small structs at the end choose kind, background, ground and lock.
 */
#include <numeric>
#include <ranges>

#include "base/texts.h"
#include "platform/draw/pictures.h"
#include "qngame/dungeons/BossSystem/view/BossMapSheet.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/world/Scene/view/LandPicture.h"

namespace {
/// A page with a tab for each map of a kind. The picture of the chosen map shows where its bosses stand.
class BossViewType1 : public BossMapSheet {
  struct MapTab {
    W self, lab;
  };
  struct Marker {
    W self, icon, bossName, refreshTime;
  };
  struct Placed {
    Marker marker;
    i64 boss;  // the boss that the marker stands for; 0: the marker is hidden
  };
  struct WantedBox {
    W self, flag, wt1;
  };
  struct {
    W imgBg, none, mapNode;
    RowList<MapTab, size_t> menu;  // its rows are indices of maps
    WantedBox boxItem;
  } ui = bound();
  // Taken out of the page and kept as the pattern that makeMarker clones, so the original doesn't
  // show up as a marker itself.
  const std::unique_ptr<Widget> sample = root().child("bossBase").removeFromParent();
  // Grows to the largest number of positions met so far and doesn't shrink. Spare markers are
  // hidden and used again for the next map.
  std::vector<Placed> markers;
  const i64 series;  // of wanted bosses, a BossWantedKey; 0: none lives here
  const GroundLook ground;
  // Must be declared after ui, because members are initialised in the order of their declaration
  // and this one needs ui.mapNode.
  LandPicture& land = ui.mapNode->own<LandPicture>();

 public:
  void updateView() {
    std::vector<size_t> tabs(getMaps().size());
    std::iota(tabs.begin(), tabs.end(), 0);
    ui.menu.show(std::move(tabs));
    ui.menu.selectAt(lastBeforeFirstClosed(getMaps(), [](auto& map) { return bool(checkEnterBossMapLevel(map)); }));
  }

 protected:
  BossViewType1(BossType kind, std::string background, GroundLook ground) : BossMapSheet(kind), series(seriesOf(kind)), ground(ground) {
    alignTabs();
    // The drawn land is a substitute for a missing background picture. The question is asked at
    // each painting, so it doesn't matter that the picture's name is set further down.
    ui.mapNode->paint = [this](Brush& brush) {
      if (!hasPicture()) land.draw(brush);
    };
    on<Event::ModuleInfoChange, MODULE_TYPE_TJ_BOX_DAILY, &BossViewType1::onBoxes>();
    onClick<&BossViewType1::clickBox>(ui.boxItem.self);
    ui.imgBg->setPictureName(std::move(background));
    ui.menu.onDraw([this](MapTab& tab, size_t index) {
      const auto& map = *getMaps()[index];
      // Reads the index that showMap stores, so the tabs have to be redrawn after showMap, not
      // before.
      const bool chosen = index == getMapIndex();
      tab.self->setPictureName(chosen ? "common_fy_btn3_s.png" : "common_fy_btn3_n.png");
      tab.lab->setText(nameWithinRealm(map));
      tab.lab->setColour(chosen ? Color::GREEN : Color::GRAY);
      const auto wanted = wantedOn(map);
      tab.self->redDot = wanted && wanted->state == BOX_WAITS;
    });
    ui.menu.onSelect([this](size_t index) { chooseMap(index); });
    if (getMaps().empty()) sayClosed(*ui.none, closedText(kind));
  }
  // Registered by a pointer to a virtual method, so the event reaches the override in
  // LockedRealmView without a second registration.
  virtual void onBoxes() {
    ui.menu.redraw();
    showBox();
  }
  void tick() override {
    BossMapSheet::tick();
    for (auto& [marker, boss] : markers)
      if (boss) showRevival(marker.refreshTime, boss);
  }

 private:
  bool hasPicture() const { return the<Pictures>().has(ui.imgBg->picture); }  // an artist's picture of the realm
  // The series is sent with the request for the prize. Kinds without wanted bosses, such as
  // LUNHUIBOSS, get 0.
  static i64 seriesOf(BossType kind) {
    if (kind == ZQBOSS) return WANTED_BY_MOUNTS;
    return kind == WINGBOSS ? WANTED_BY_WINGS : 0;
  }
  /// The map's name without the name of its realm, which has four letters, and with which all these names begin.
  static std::string nameWithinRealm(const BossMapData& map) {
    // Counts letters instead of bytes, because a Chinese character takes several bytes. A name of
    // 7 letters keeps its last 3; one of 4 or fewer is kept whole.
    constexpr size_t realm = 4;
    const auto letters = StringToTable(getScene(map.mapId)->name);
    std::string name;
    for (size_t i = letters.size() > realm ? realm : 0; i < letters.size(); ++i) name += letters[i];
    return name;
  }
  /// Moves the tabs to the right end of the bar if there are only a few.
  void alignTabs() {
    constexpr size_t room = 4;
    constexpr float step = 194;
    // With 2 maps, 2 places are free: the bar moves right by 388 and gets narrower by 388, so its
    // right end stays put. The count is held between 1 and 4, since a fifth map would make the
    // unsigned difference wrap. The shift adds to the current x, so this may run just once, in the
    // constructor.
    const float free = step * float(room - within<size_t>(getMaps().size(), 1, room));
    ui.menu->x = ui.menu->x + free;
    ui.menu->width = ui.menu->width - free;
  }
  // The order matters: showMap sets what getMap returns, and showBox looks for a marker that
  // placeBosses has filled in.
  void chooseMap(size_t index) {
    showMap(index);
    ui.menu.redraw();
    placeBosses(getMap()->mapId);
    showBox();
  }

  Marker makeMarker() {
    Marker marker;
    bindWidgets(&marker, reflect::fields<Marker>, ui.mapNode->add(sample->clone()));
    return marker;
  }
  void placeBosses(i64 mapId) {
    const auto points = table<BossPosition>().group(mapId);
    while (markers.size() < points.size()) markers.push_back({makeMarker(), 0});
    land.isAtLeft = hasPicture();
    land.show(mapId, ground);
    for (size_t i = 0; i < points.size(); ++i) {
      auto& [marker, boss] = markers[i];
      boss = points[i].monsterId;
      const auto monster = getMonster(boss);
      // The last position in the map's group counts as the top boss and gets the other frame; with
      // 5 positions that is i = 4.
      const bool isTopBoss = i + 1 == points.size();
      marker.self->setVisible(true);
      marker.self->setPictureName(isTopBoss ? "bossSystem_icon1.png" : "bossSystem_icon2.png");
      marker.bossName->setText(text("%s[%s]", monster->name, monster->level));
      marker.icon->setPictureName(getMonsterCircleIcon(boss));
      // Needed with an artist's picture, too: then the land isn't painted, but the markers still
      // get their places from it.
      land.place(*marker.self, {points[i].x, points[i].y});
    }
    for (auto& [marker, boss] : markers | std::views::drop(points.size())) {  // left over from a map with more bosses
      // With 6 markers and 4 positions, the last two end up here. The 0 makes tick skip them and
      // keeps showBox from matching a boss of the previous map.
      boss = 0;
      marker.self->setVisible(false);
    }
    // Fills in the revival times at once, so that reused markers don't show those of the previous
    // map until the next tick.
    tick();
  }

  // the box of today's wanted boss
  struct Wanted {
    i64 boss, state;  // state: a WantedBoxState
  };
  // Stops at the first boss with a wanted state, so a map has one box at most.
  static std::optional<Wanted> wantedOn(const BossMapData& map) {
    for (i64 boss : getBossByMapId(map))
      if (const auto state = bosses().getWantedState(boss)) return Wanted{boss, *state};
    return {};
  }
  void showBox() {
    const auto& box = ui.boxItem;
    const auto wanted = getMap() ? wantedOn(*getMap()) : std::nullopt;
    box.self->setVisible(wanted.has_value());
    if (!wanted) return;
    const auto placed = std::ranges::find(markers, wanted->boss, &Placed::boss);
    if (placed == markers.end()) return;
    const auto& at = *placed->marker.self;
    // Judged by the marker's middle. On a map 1000 wide, a marker 60 wide at x = 780 has its
    // middle at 810, beyond 800, so the box goes to its left; at x = 700 it goes to its right.
    const bool atTheEdge = at.x + at.width / 2 > ui.mapNode->width * 0.8f;
    const float beside = atTheEdge ? -*box.self->width : *at.width;  // to the left of the marker, or to the right
    // The marker's position is relative to mapNode, so mapNode's own offset is added for the box.
    box.self->setPosition(ui.mapNode->x + at.x + beside, ui.mapNode->y + at.y);
    const bool isTaken = wanted->state == BOX_TAKEN;
    box.flag->setVisible(isTaken);
    box.wt1->setVisible(!isTaken);
    box.self->setEnabled(!isTaken);
    box.self->redDot = wanted->state == BOX_WAITS;
  }
  // Looks the state up again at the press. A waiting box is requested, a taken one does nothing,
  // and otherwise a tip shows the first prize, if the map has one.
  void clickBox() {
    const auto wanted = getMap() ? wantedOn(*getMap()) : std::nullopt;
    if (!wanted || wanted->state == BOX_TAKEN) return;
    if (wanted->state == BOX_WAITS) return request<c2s::take_monster_tj_box_prize>(ui.boxItem.self, series);
    if (const auto prizes = BossSystemConst::TASK_AWARD(getMap()->mapId); !prizes.empty()) the<TipController>().showItemCommTips(prizes[0]);
  }
};

/// The page of the divine domain.
struct BossSyView : BossViewType1 {
  BossSyView() : BossViewType1(WINGBOSS, "ui/jpg/tzBoss/tzBoss_bg13.jpg", GroundLook::Stone) {}
  std::string getCondition1(const BossMapData&) const override { return ""; }
};

/// A realm that stays closed until the player has won a battle for it.
struct Lock {
  i64 map, boss, picture;
  std::string_view align;  // how the requirement is aligned
  // Plain function pointers, which lambdas without captures convert to; this lets the locks below
  // be constexpr.
  bool (*isOpen)();
  void (*fight)();
};
class LockedRealmView : public BossViewType1 {
  struct Cover {
    W self, unlockMapName, unlockBoss, unlockBossName, unlockChallenge, unlockCond1, unlockCond2;
  };
  struct {
    Cover unlockBg;
  } ui = bound();
  // Held by reference, so the Lock must outlive the page. The ones below are constants at
  // namespace scope and do.
  const Lock& lock;

 public:
  void updateView() {
    BossViewType1::updateView();
    showLock();
  }

 protected:
  LockedRealmView(BossType kind, std::string background, GroundLook ground, const Lock& lock)
      : BossViewType1(kind, std::move(background), ground), lock(lock) {
    onClick<&LockedRealmView::fight>(ui.unlockBg.unlockChallenge);
    on<Event::ModuleInfoChange, MODULE_TYPE_SAMSARA, &LockedRealmView::showLock>();
  }

 private:
  // The flag that opens the demon realm lies in the same module data as the boxes, so this event
  // may also lift the cover.
  void onBoxes() override {
    BossViewType1::onBoxes();
    showLock();
  }
  // The base handles the chosen map; the rest is about the map of the battle, lock.map, which
  // doesn't change with the tabs.
  void showDemands() override {
    BossViewType1::showDemands();
    const auto map = getMapDataByMapId(lock.map);
    ui.unlockBg.unlockCond1->setText(text("<font align=left>%s</font>", getCondition1(*map)));
    ui.unlockBg.unlockCond2->setText(text("<font align=%s>%s</font>", lock.align, detector_min_condition(*map)));
    const bool canFight{checkEnterBossMapLevel(map)};
    ui.unlockBg.unlockChallenge->grey = !canFight;  // a press says why
    // Flashes while the battle is possible and still to be won, and stops once the realm is open.
    ui.unlockBg.unlockChallenge->flash(canFight && !lock.isOpen());
  }
  void showLock() {
    const auto& cover = ui.unlockBg;
    cover.self->setVisible(!lock.isOpen() && !getMaps().empty());  // not shown while the realm is closed to all players
    cover.unlockMapName->setPictureName(text("ui/mapImg/mapImg_%s.png", lock.picture));
    cover.unlockMapName->setText(std::string(getScene(lock.map)->name));
    cover.unlockBoss->setPictureName(getMonsterCircleIcon(lock.boss));
    showBossName(cover.unlockBossName, lock.boss);
    // Also needed when only the lock has changed, because the flashing depends on isOpen.
    showDemands();
  }
  void fight() {
    if (const auto can = checkEnterBossMapLevel(lock.map); !can) return refuse(can);
    if (the<RiChangFuBenController>().refuseToTravel()) return bosses().closeBossPanelView();  // it would hide the button that leads out
    // The battle's message isn't sent here but handed to the entrance effect as its callback.
    the<RiChangFuBenController>().showFubenEnterEffect({.func = lock.fight});
  }
};

constexpr Lock dream{.map = samsaraDreamMap,
                     .boss = 20610200,
                     .picture = 461,
                     .align = "center",
                     .isOpen = [] { return the<MainPlayData>().getModuleData(MODULE_TYPE_SAMSARA, SAMSARA_DREAM_OPEN) == 1; },
                     .fight = [] { send<c2s::challenge_lunhui_fb>(); }};
struct BossLHView : LockedRealmView {
  BossLHView() : LockedRealmView(LUNHUIBOSS, "ui/jpg/tzBoss/tzBoss_bg16.jpg", GroundLook::Snow, dream) {}
};
constexpr Lock demons{.map = demonRealmMap,
                      .boss = 4600200,
                      .picture = 460,
                      .align = "right",
                      .isOpen = [] { return the<MainPlayData>().getModuleData(MODULE_TYPE_TJ_BOX_DAILY, DEMON_REALM_OPEN) == 1; },
                      .fight = [] { send<c2s::challenge_yjjd_fb>(); }};
struct BossYjView : LockedRealmView {
  BossYjView() : LockedRealmView(ZQBOSS, "ui/jpg/tzBoss/tzBoss_bg14.jpg", GroundLook::Ashes, demons) {}
  // Also leaves the first requirement on the cover empty, since showDemands asks this same method
  // for it.
  std::string getCondition1(const BossMapData&) const override { return ""; }
};

constexpr std::string_view layout = "BossViewType1";
const View<BossSyView> divineDomain{{.layout = layout}};
const View<BossLHView> samsaraDream{{.layout = layout}};
const View<BossYjView> demonRealm{{.layout = layout}};
}  // namespace
