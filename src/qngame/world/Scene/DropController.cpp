/*
 * Mirrors the server's list of items on the ground: drop_info() adds or replaces an entry,
 * drop_disappear() takes it out, and a map change empties the list. Both messages are passed on as
 * events after the list has changed. Picking up is a mere request, so the entry stays until the
 * server reports it gone. A drop that the player failed to get is put off by a time stamp, which
 * canTake() checks.
 */
#include "qngame/world/Scene/DropController.h"

#include "core/data/gamedata.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"

static const Controller<DropController> controller{92};
constexpr double patience = 15;  // seconds until the player tries again to get a drop

DropController::DropController() {
  receive<&DropController::drop_info, &DropController::drop_disappear>();
  listen<&DropController::onMap>();
}
Found<Drop> DropController::getDropVoById(i64 id) const {
  const auto d = drops.find(id);
  return d == drops.end() ? nullptr : &d->second;
}
bool DropController::canTake(const Drop& d) const {
  const bool belongsToOther = d.owner && d.owner != the<MainPlayData>().playerId;
  // args_time is compared with the server's clock, but ignoredUntil with the game clock; the two
  // must not be mixed.
  const bool isReserved = belongsToOther && double(d.args_time) > the<GameData>().getCurServerTime();  // until args_time
  return !isReserved && d.ignoredUntil <= gameTime() && the<BagController>().hasRoomFor(d.item_type);
}
void DropController::ignoreForAWhile(i64 id) {
  // An id that is no longer in the list is skipped. A drop put off at game time 100 can be taken
  // again from 115 on.
  if (const auto d = drops.find(id); d != drops.end()) d->second.ignoredUntil = gameTime() + patience;
}
void DropController::getSelf(i64 id) const { send<c2s::pick_drop>(id); }
/// Requests the drops on the player's cell and around it. A step takes them by itself, but the player may already stand there, for example
/// after the bag was full.
void DropController::takeWhatLiesHere() const {
  const auto& scene = the<SceneController>();
  const auto me = scene.getMainPlayerVo();
  for (auto& [id, d] : drops)
    if (me && cellsBetween(MapUtil::getGridByPixel(scene.getCurMapId(), d.at), me->getGridPos()) <= 1) getSelf(id);
}
void DropController::markOutOfReach(MapCell cell) {
  const i64 map = the<SceneController>().getCurMapId();
  for (auto& [id, d] : drops)
    if (MapUtil::getGridByPixel(map, d.at) == cell) ignoreForAWhile(id);
}
void DropController::drop_info(const s2c::drop_info& m) {
  const i64 map = the<SceneController>().getCurMapId();
  // Without a map there is no grid to turn the cell into a place.
  if (!map) return;
  const auto at = MapUtil::getPixelByGrid(map, {m.pos_x, m.pos_y});
  // Replaces the whole entry, so a repeated id also sets ignoredUntil back to 0.
  drops[m.drop_id] = {.id = m.drop_id, .item_type = m.item_type, .count = m.count, .owner = m.owner_id, .args_time = m.args_time, .at = at};
  dispatch(Event::DropAppeared{m.drop_id});
}
void DropController::drop_disappear(const s2c::drop_disappear& m) {
  // The entry leaves the list before the event goes out, but the extracted node still holds its
  // type and count. An unknown id causes no event.
  if (const auto gone = drops.extract(m.drop_id))
    dispatch(Event::DropRemoved{m.drop_id, m.taker_id, gone.mapped().item_type, gone.mapped().count});
}
void DropController::onMap(const Event::MapChange&) { drops.clear(); }
