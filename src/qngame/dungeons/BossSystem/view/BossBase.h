#pragma once
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

/// Base classes and parts of the boss pages.

inline BossSystemController& bosses() { return the<BossSystemController>(); }

/// Returns numbers that change as soon as boss pages would list other maps or elites. They are only meant to be compared with earlier ones.
List fingerprintOfLists();
/// A page with countdowns and requirements, which it checks again when something has changed.
class BossBase : public BaseView {
 protected:
  BossBase() { listen<&BossBase::onBosses, &BossBase::onDay, &BossBase::onFacts>(); }
  virtual void tick() {}         // runs each second, and when the server sends news of bosses
  virtual void showDemands() {}  // shows the requirements and the price of the chosen map
  /// For a page without any open map. Shows `why` in place of the list, and hides all that follows the list in the layout: its headings and
  /// buttons would be useless.
  void sayClosed(Widget& list, std::string why = "暂未开放") {
    bool follows = false;
    for (auto& part : root().children) {
      if (follows) part->setVisible(false);
      follows |= part.get() == &list;
    }
    list.setText(std::move(why));
  }
  /// Asks the server to let the player in. The page closes when they arrive.
  template <class Request, class... A> void requestEntry(W button, const A&... fields) {
    request<Request>(button, fields...);
    closeOnArrival();
  }
  /// Does the same as requestEntry() if the player can enter; otherwise shows why they can't.
  template <class Request, class... A> void challenge(W button, const Can& can, const A&... fields) {
    if (!can) return refuse(can);
    requestEntry<Request>(button, fields...);
  }

 private:
  void onBosses(const Event::Battle_BossFrush&) { tick(); }
  void onFacts(const Event::FactsChange&) { showDemands(); }
  void onDay(const Event::IsOtherDayChange&);
  const List fingerprintWhenBuilt = fingerprintOfLists();
  Timer clock = every(1, [this] { tick(); });
};

/// Selects a row and scrolls to it. For one of the first rows, scrolls to the top instead: the row is in sight from there.
template <class List> void selectInSight(List& list, size_t row) {
  constexpr size_t inSight = 5;
  list.selectAt(row);
  list.scrollTo(row < inSight ? 0 : row);
}
/// Selects and scrolls to the first row for which `is` returns true. Without such a row, nothing changes.
template <class List, class Is> void selectWhere(List& list, Is is) {
  const auto found = std::ranges::find_if(list.data(), is);
  if (found != list.data().end()) selectInSight(list, size_t(found - list.data().begin()));
}
/// Selects the row to which a link leads. Links name these bosses by their level, which levelOf returns for a row.
template <class List, class LevelOf> void selectByLevel(List& list, std::span<const i64> path, LevelOf levelOf) {
  if (!path.empty()) selectWhere(list, [&](auto& row) { return levelOf(row) == path[0]; });
}

/// The number of the last row before the first closed one; 0 if the first row itself is closed.
template <class Rows, class IsOpen> size_t lastBeforeFirstClosed(const Rows& rows, IsOpen isOpen) {
  const auto end = size_t(std::ranges::find_if_not(rows, isOpen) - std::ranges::begin(rows));
  return end ? end - 1 : 0;
}

/// When a boss is back: "已刷新" if it is alive, the time until then, or "未刷新" if that isn't known.
struct Revival {
  bool isBack;
  std::string text;
  i64 left = 0;  // seconds until the boss is back, if known
};
Revival revivalOf(i64 boss);
void setColoured(W label, std::string text, std::string_view colour);
inline std::string_view colourOfDemand(bool isMet) { return Color::COLOR_NEED[isMet ? 1 : 2]; }
inline void showRevival(W label, i64 boss, std::string_view green = "#41db21") {
  const auto back = revivalOf(boss);
  setColoured(label, back.text, back.isBack ? green : "#ff0000");
}

/// What the map asks for, as a text: green if the player meets it, otherwise red; without words if it asks for nothing of that sort.
std::string detector_req_level(const BossMapData& map);
std::string detector_min_condition(const BossMapData& map);
std::string detector_req_data(const BossMapData& map);
std::string detector_req_spend_type(const BossMapData& map);  // the stamina that the map asks for
std::string textOfTokens(const BossMapData& map);             // the challenge tokens that the map asks for

/// The line for the scrolls that a map asks for: how many the player has, or for how long the player needs none, and a button to buy more.
class EntryItem {
 public:
  enum Offer { Always, WhenShort };  // when the button is shown; WhenShort: only if the player has too few scrolls
  struct Words {
    std::string_view free = "%s<font color='#f0f0f0'>内进入免卷轴</font>";  // its %s: the time
    std::string_view held = "<font color = %s>%s: %s/%s</font>";            // its %s: colour, scroll, owned, needed
    std::string_view line = "%s";                                           // its %s: `free` or `held`
  };
  EntryItem(W line, W btnAdd, const Words& words, Offer offer = Always) : line(line), btnAdd(btnAdd), words(words), offer(offer) {
    btnAdd->clicked = [this] { buy(); };
  }
  void show(const BossMap& asked);  // hides the line if the map asks for no scroll
  void hide() { show(Found<BossMapData>()); }
  void tick() {  // each second: the line counts down for how long the player needs no scroll
    if (isFree) show(map);
  }

 private:
  std::string scrollText() const;
  void buy();
  const W line, btnAdd;
  const Words words;
  const Offer offer;
  BossMap map{Found<BossMapData>()};
  bool isFree = false;  // whether the player needs no scroll for now
};

/// A recommended boss: its rows of TuijianbossData, one for each open map. `type` is the column of that name.
using Recommended = std::vector<Found<TuijianbossData>>;
std::vector<Recommended> getRecommendedBosses(i64 type);
BossMaps getRecommendedMaps(i64 type);  // all maps of these bosses, including closed ones

/// A tier of boss maps, with the bosses of all its maps.
struct BossTier {
  size_t number;  // its place among all tiers, from 1; closed tiers count, too
  List mapIds, bossIds;
};
/// The open tiers that the player has reached, and the next one.
std::vector<BossTier> getReachedAndNextTiers(const std::vector<List>& groups);

/// The top boss of a map, which comes last in `bosses`, the list from getBossByMapId(); 0: the map has no bosses.
inline i64 topBossOf(const List& bosses) { return bosses.empty() ? 0 : bosses.back(); }
std::vector<Item> dropsOf(i64 boss);
struct LabelButton {
  W self, lab;
};
void showBossModel(W modelNode, i64 boss);
void showBossName(W picture, i64 boss);  // shows the name as a picture

/// The ways to a boss map.
enum class Road {
  Link,    // the map's teleport, if the player walks on from there to an NPC or a fight
  Event,   // the map's teleport, in any case
  Place,   // the map's teleport, and the NPC there shows this map first
  Kind,    // to the NPC for this kind of bosses
  Elite,   // to the NPC of a field map
  Copy,    // into the player's own copy
  Inside,  // directly onto the map
};
/// Takes the first of these ways that the map has.
void travelTo(const BossMapData& map, std::initializer_list<Road> roads);
