#include "core/path/findpath.h"
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/world/Fields.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/orders.h"
#include "qngame/world/Scene/view/LandPicture.h"
#include "qngame/world/Scene/view/MapGround.h"

namespace {
/// An NPC, or all bosses or monsters of the same name and level.
struct Inhabitant {
  enum Kind { Boss, Monster, Npc, Stone } kind;  // Stone: an NPC who leads to another land
  std::string name;
  struct Spot {
    i64 id;  // of the monster or NPC that stands there
    MapCell cell;
  };
  std::vector<Spot> spots{};
  bool isSame(const Inhabitant& o) const { return kind == o.kind && name == o.name; }
};
/// Remembers where the player has come to the present land, and which monsters they have met there.
class Arrival : public Owner {
 public:
  Arrival() { listen<&Arrival::onMap, &Arrival::onMonster>(); }
  MapCell cell{};
  std::set<i64> met;

 private:
  void onMap(const Event::MapChange&) {
    const auto& scene = the<SceneController>();
    if (const auto me = scene.getMainPlayerVo()) cell = me->getGridPos();
    met.clear();
    for (auto* monster : scene.getAllMonstersVo()) met.insert(monster->getConfigID());
  }
  void onMonster(const Event::AddMonsterEntity& e) {
    if (const auto monster = the<SceneController>().getActorVo(e.role_id)) met.insert(monster->getConfigID());
  }
};
const Service<Arrival> service{Life::Game, 231};

/// Whether the land's monsters come to the player, wherever the table puts them. These are lands for fights of the player's own: the table
/// lists the foes of all these fights together, so their places say nothing about the present one.
bool comeToPlayer(const MapData& land) {
  constexpr i64 huntsAtOnce = 1, caveOfFeast = 708;
  return land.isFoughtOnTheSpot() || land.ai_type == huntsAtOnce || land.id == caveOfFeast;
}
/// Where monsters are on a land on which they come to the player. Fallen bosses who will be back are listed at the player's own place. If
/// the player has walked out of sight of all monsters, these are listed where the player came to the land: they have stayed there.
std::vector<Inhabitant::Spot> monstersAroundPlayer(const MapData& land) {
  std::vector<Inhabitant::Spot> all;
  for (auto* monster : the<SceneController>().getAllMonstersVo())
    if (monster->getHp() > 0) all.push_back({monster->getConfigID(), monster->getGridPos()});
  const auto me = the<SceneController>().getMainPlayerVo();
  if (!me) return all;
  constexpr i64 inSight = 12;  // cells
  const auto& arrival = the<Arrival>();
  const bool hasLeftFight =
      all.empty() && cellsBetween(me->getGridPos(), arrival.cell) > inSight && !myself().told<s2c::fight_state>().isOver;
  for (auto& at : table<BossPosition>().group(land.id)) {
    if (revivalOf(at.monsterId).left > 0)
      all.push_back({at.monsterId, me->getGridPos()});
    else if (hasLeftFight && arrival.met.contains(at.monsterId))
      all.push_back({at.monsterId, arrival.cell});
  }
  std::ranges::stable_sort(all, {}, &Inhabitant::Spot::id);  // so that rows keep their order while monsters come and go
  return all;
}
std::vector<Inhabitant::Spot> monstersOn(const MapData& land) {
  if (comeToPlayer(land)) return monstersAroundPlayer(land);
  std::vector<Inhabitant::Spot> all;
  for (auto& at : table<BossPosition>().group(land.id)) all.push_back({at.monsterId, {at.x, at.y}});
  return all;
}
/// Everybody who lives on the player's land: first bosses, then other monsters, then NPCs, and last the stones.
std::vector<Inhabitant> inhabitantsOf(const MapData& land) {
  std::vector<Inhabitant> all;
  for (auto& spot : monstersOn(land)) {
    constexpr i64 boss = 2;  // a type of MonsterTypeData
    const auto monster = getMonster(spot.id);
    if (!monster) continue;
    const std::string name = text("%s[%s]", monster->name, monster->level);
    auto known = std::ranges::find(all, name, &Inhabitant::name);
    if (known == all.end()) known = all.insert(known, {monster->type == boss ? Inhabitant::Boss : Inhabitant::Monster, name});
    known->spots.push_back(spot);
  }
  for (auto& npc : getMapNpc(land.id))
    all.push_back(
        {leadsToField(npc->id) ? Inhabitant::Stone : Inhabitant::Npc, std::string(npc->name), {{npc->id, {npc->posx, npc->posy}}}});
  std::ranges::stable_sort(all, {}, &Inhabitant::kind);
  return all;
}

/// The land on which the player is, with all who live there. A touch leads to a place, an NPC or a fight.
class mapBaseView : public BaseView {
  using Spot = Inhabitant::Spot;
  struct Row {
    W icon, point, name, state;
  };
  struct Marker {
    W self, icon, state;
  };
  struct {
    W land, me, landName;
    RowList<Row, Inhabitant> list;
  } ui = bound();
  const std::unique_ptr<Widget> sample = root().child("boss").removeFromParent();
  LandPicture& land = ui.land->own<LandPicture>();
  std::vector<std::pair<Marker, i64>> bosses;  // the markers on the picture, each with its boss
  static constexpr double eachFrame = 0;
  Timer walk = every(eachFrame, [this] { showPlayer(); });
  Timer clock = every(1, [this] { showChanges(); });

 public:
  mapBaseView() {
    listen<&mapBaseView::onMap>();
    ui.land->paint = [this](Brush& brush) { draw(brush); };
    ui.land->touched = [this](const Touch& touch) {
      if (touch.phase == Touch::Ended) goTo({touch.x, touch.y});
    };
    ui.me->paint = [this](Brush& brush) {
      const Rect all{0, 0, ui.me->width, ui.me->height};
      brush.sign(Skin::Sign::Disc, Color::BLUE, all);
      brush.sign(Skin::Sign::Arrow, Color::WHITE, all.grown(-6), {.rotation = ui.me->rotation});
    };
    ui.list.onDraw([](Row& row, const Inhabitant& who) { draw(row, who); });
    ui.list.onClick([this](const Inhabitant& who) { goTo(who.kind, nearestOf(who)); });
  }
  void updateView() {
    const i64 map = the<MainPlayData>().mapId;
    const auto scene = getScene(map);
    if (!scene) return;  // the player hasn't come to any land yet
    land.show(map, groundOf(scene->name));
    ui.landName->setText(std::string(scene->name));
    showInhabitants(*scene);
    showPlayer();
  }

 private:
  void onMap(const Event::MapChange&) { updateView(); }
  void showInhabitants(const MapData& land) {
    ui.list.show(inhabitantsOf(land));
    addMarkers();
    showBosses();
  }
  void showChanges() {
    const auto land = getScene(the<MainPlayData>().mapId);
    if (land && comeToPlayer(*land)) return showInhabitants(*land);
    showBosses();
  }
  void addMarkers() {
    for (auto& [marker, boss] : std::exchange(bosses, {})) marker.self->removeSelf();
    for (auto& who : ui.list.data()) {
      if (who.kind != Inhabitant::Boss) continue;
      for (auto& spot : who.spots) {
        Marker marker;
        bindWidgets(&marker, reflect::fields<Marker>, ui.land->add(sample->clone()));
        marker.icon->setPictureName(getMonsterCircleIcon(spot.id));
        land.place(*marker.self, spot.cell);
        bosses.emplace_back(marker, spot.id);
      }
    }
  }
  void showBosses() {
    for (auto& [marker, boss] : bosses) showRevival(marker.state, boss);
    ui.list.redraw();
  }
  static bool isBack(const Spot& spot) { return revivalOf(spot.id).isBack; }
  static bool isEnemy(Inhabitant::Kind kind) { return kind == Inhabitant::Boss || kind == Inhabitant::Monster; }
  static Colour colourOf(Inhabitant::Kind kind) { return isEnemy(kind) ? Color::RED : Color::GREEN; }
  static std::string whereRowLeads(Inhabitant::Kind kind) {
    switch (kind) {
      case Inhabitant::Npc: return "前往对话";
      case Inhabitant::Stone: return "前往该地图";
      default: return "前往挂机";
    }
  }
  static void draw(Row& row, const Inhabitant& who) {
    const bool isBoss = who.kind == Inhabitant::Boss;
    const i64 first = who.spots.front().id;
    row.name->setText(who.name);
    row.icon->setPictureName(isBoss ? getMonsterCircleIcon(first) : "");
    row.icon->setVisible(isBoss);
    row.point->setVisible(!isBoss);
    row.point->background = colourOf(who.kind);
    if (!isBoss) return setColoured(row.state, whereRowLeads(who.kind), "#a89f8c");
    if (who.spots.size() == 1) return showRevival(row.state, first);
    const auto back = std::ranges::count_if(who.spots, isBack);
    setColoured(row.state, text("已刷新 %s/%s", back, who.spots.size()), colourOfDemand(back));
  }

  void draw(Brush& brush) const {
    land.draw(brush);
    constexpr float side = 6;
    for (auto& who : ui.list.data()) {
      if (who.kind == Inhabitant::Boss) continue;  // bosses have markers
      for (auto& spot : who.spots) {
        const auto [x, y] = land.placeOf(spot.cell);
        const Rect point{x - side / 2, y - side / 2, side, side};
        brush.fill(point.grown(1), Color::BLACK);
        brush.fill(point, colourOf(who.kind));
      }
    }
  }
  void showPlayer() {
    const auto* me = the<SceneController>().getMainPlayerSo();
    ui.me->setVisible(me);
    if (!me) return;
    const auto [x, y] = land.placeOf(me->getPosition());
    ui.me->setPosition(std::round(x - ui.me->width / 2), std::round(y - ui.me->height / 2));
    ui.me->rotation = 90 + 45 * float(me->getDirStateConst());  // the sign points to the right
  }

  /// Where the player finds the inhabitant soonest. Bosses that aren't back yet count only if none of them is.
  static Spot nearestOf(const Inhabitant& who) {
    const auto me = the<SceneController>().getMainPlayerVo();
    return *std::ranges::min_element(who.spots, {}, [&](const Spot& spot) {
      return std::pair(who.kind == Inhabitant::Boss && !isBack(spot), me ? cellsBetween(me->getGridPos(), spot.cell) : 0);
    });
  }
  /// Leads to whoever stands where the player has touched the picture, or else to the place itself.
  void goTo(Brush::Place touched) {
    if (!the<SceneController>().getMainPlayerVo()) return;  // the player is on the way to another land
    constexpr float reach = 12, reachOfBoss = 24;
    for (auto& who : ui.list.data())
      for (auto& spot : who.spots) {
        const auto [x, y] = land.placeOf(spot.cell);
        if (std::hypot(x - touched.x, y - touched.y) < (who.kind == Inhabitant::Boss ? reachOfBoss : reach)) return goTo(who.kind, spot);
      }
    const auto wanted = land.pointAt(touched);
    const auto free = the<FindPath>().findNearestVilidPoint(wanted).value_or(wanted);
    close();
    the<SceneController>().orderTo(thisMap, MapUtil::getGridByPixel(the<MainPlayData>().mapId, free));
  }
  void goTo(Inhabitant::Kind kind, Spot spot) {
    constexpr i64 closeEnough = 3;  // cells
    close();
    auto& scene = the<SceneController>();
    if (isEnemy(kind)) return scene.orderToFight(thisMap, spot.cell, closeEnough);
    dispatch(Event::PlayerLeads{});
    scene.playerGotoNpc(thisMap, spot.id, MapUtil::getPixelByGrid(the<MainPlayData>().mapId, spot.cell));
  }
  static constexpr i64 thisMap = 0;
};
const View<mapBaseView> view;
}  // namespace
