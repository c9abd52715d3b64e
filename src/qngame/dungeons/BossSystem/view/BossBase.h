#pragma once
#include "core/ui/view.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"

/// What the boss pages are made of.

inline BossSystemController& bosses() { return the<BossSystemController>(); }

/// A page with countdowns, and with demands that it judges anew when something has changed.
class BossBase : public BaseView {
 protected:
  BossBase() { listen<&BossBase::onBosses, &BossBase::onDay, &BossBase::onFacts>(); }
  virtual void tick() {}         // each second, and when the server tells of bosses
  virtual void showDemands() {}  // shows what entering takes
  /// Asks the server to let the player in, or tells them why they can't go.
  template <class Request, class... A> void challenge(W button, const Can& can, const A&... fields) {
    if (!can) return refuse(can);
    request<Request>(button, fields...);
    closeOnArrival();
  }

 private:
  void onBosses(const Event::Battle_BossFrush&) { tick(); }
  void onFacts(const Event::FactsChange&) { showDemands(); }
  void onDay(const Event::IsOtherDayChange&) { getWindow().close(); }  // other maps are open then
  Timer clock = every(1, [this] { tick(); });
};

/// Selects a row and scrolls to it, unless it is among the first ones, which are in sight anyway.
template <class List> void selectInSight(List& list, size_t row) {
  constexpr size_t inSight = 5;
  list.selectAt(row);
  list.scrollTo(row < inSight ? 0 : row);
}
/// The same for the first row for which `is` holds. Without one nothing changes.
template <class List, class Is> void selectWhere(List& list, Is is) {
  const auto found = std::ranges::find_if(list.data(), is);
  if (found != list.data().end()) selectInSight(list, size_t(found - list.data().begin()));
}

/// The last row before the first closed one; the first row if that itself is closed.
template <class Rows, class IsOpen> size_t lastOfOpenRun(const Rows& rows, IsOpen isOpen) {
  const auto end = size_t(std::ranges::find_if_not(rows, isOpen) - std::ranges::begin(rows));
  return end ? end - 1 : 0;
}

/// How a boss stands: "已刷新", the time until it is back, or "未刷新" where that isn't known.
struct Revival {
  bool up;
  std::string text;
  i64 left = 0;  // seconds, where they are known
};
Revival revivalOf(i64 boss);
void setColoured(W label, std::string text, std::string_view colour);
inline void showRevival(W label, i64 boss, std::string_view green = "#41db21") {
  const auto back = revivalOf(boss);
  setColoured(label, back.text, back.up ? green : "#ff0000");
}

/// What a map asks of the player: green if they have it, else red; "" where it asks nothing.
std::string detector_req_level(const BossMapData& map);
std::string detector_min_condition(const BossMapData& map);
std::string detector_req_data(const BossMapData& map);
std::string detector_req_spend_type(const BossMapData& map);  // stamina
std::string detector_req_spend_km(const BossMapData& map);    // challenge tokens

/// The line of the scrolls that a map takes: how many the player has, or for how long none is needed, and the button that buys more.
class EntryItem {
 public:
  enum Offer { Always, WhenShort };
  struct Words {
    std::string_view free = "%s<font color='#f0f0f0'>内进入免卷轴</font>";  // its %s: the time
    std::string_view held = "<font color = %s>%s: %s/%s</font>";            // its %s: colour, scroll, owned, needed
    std::string_view line = "%s";                                           // its %s: one of these two
  };
  EntryItem(W line, W btnAdd, const Words& words, Offer offer = Always) : line(line), btnAdd(btnAdd), words(words), offer(offer) {
    btnAdd->clicked = [this] { buy(); };
  }
  void show(const BossMap& asked);  // shows no line where no scroll is taken
  void tick() {                     // each second
    if (free) show(map);
  }

 private:
  std::string say() const;
  void buy();
  const W line, btnAdd;
  const Words words;
  const Offer offer;
  BossMap map{Found<BossMapData>()};
  bool free = false;
};

/// A recommended boss, one row for each open map. The type is that of the table.
using Recommended = std::vector<Found<TuijianbossData>>;
std::vector<Recommended> getRecommendedBosses(i64 type);

/// A tier of boss maps. Only those are listed that the player has reached, and the next one.
struct BossTier {
  size_t number;  // from 1; closed tiers count, too
  List mapIds, bossIds;
};
std::vector<BossTier> getReachedTiers(const std::vector<List>& groups);

std::vector<Item> dropsOf(i64 boss);
struct LabelButton {
  W self, lab;
};
void showBossModel(W modelNode, i64 boss);
void showBossName(W picture, i64 boss);  // as a picture

/// Ways to a boss map.
enum class Road {
  Link,    // the map's teleport, if the player walks on from there
  Event,   // the map's teleport, in any case
  Place,   // the same, and the NPC there shows this map first
  Kind,    // to the NPC for that kind of bosses
  Elite,   // to the NPC of a field map
  Copy,    // into the player's own copy
  Inside,  // straight onto the map
};
/// Takes the first of these roads that the map has.
void travelTo(const BossMapData& map, std::initializer_list<Road> roads);
