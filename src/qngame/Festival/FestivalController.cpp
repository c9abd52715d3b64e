/*
 * Keeps the festivals the server announced and tells the game when one begins or ends. Messages,
 * stage changes and a timer for the next boundary all lead to update, which sets the timer again,
 * refreshes the facts and sends the event.
 */
#include "qngame/Festival/FestivalController.h"

#include "core/data/config.h"

static const Module<FestivalController> module{221};

const Value& getFestivalTable(i64 festival) {
  // Lives on, since callers get a reference even for a festival without a table.
  static const Value none;
  const auto name = text("Festival%s", festival);
  return the<ConfigManager>().has(name, "table") ? getLiteral(name, festival) : none;
}

FestivalController::FestivalController() {
  receive<&FestivalController::festival_info>();
  listen<&FestivalController::onSystem>();
  replies<&FestivalController::getFestivals>(this);
}
void FestivalController::reset() {
  festivals.clear();
  boundary.stop();
}
void FestivalController::festival_info(const s2c::festival_info& m) {
  festivals.clear();
  // Lists of uneven length are cut to the shortest.
  for (size_t i = 0; i < std::min({m.festivals.size(), m.begins.size(), m.ends.size()}); ++i)
    festivals.push_back({m.festivals[i], double(m.begins[i]), double(m.ends[i])});
  update();
}
void FestivalController::onSystem(const Event::SystemInfoChange& e) {
  constexpr int most = 31;
  // Each festival's stages have their own type, the base plus the festival's id, so this covers
  // ids 1 to 31.
  if (e.type > SYSTEMDATA_TYPE_FESTIVAL_STAGE && e.type <= SYSTEMDATA_TYPE_FESTIVAL_STAGE + most) update();
}
void FestivalController::update() {
  awaitBoundary();
  the<FactsController>().change();
  dispatch(Event::FestivalInfoUpdate{});
}
void FestivalController::awaitBoundary() {
  const double now = the<GameData>().getCurServerTime();
  double next = 0;
  // At time 100, festivals over 50-300 and 200-400 give 200 as the next moment.
  for (auto& festival : festivals)
    for (double moment : {festival.begin, festival.end})
      if (moment >= now && (!next || moment < next)) next = moment;
  boundary.stop();
  // One second past the boundary, so that it is no longer picked as the next one.
  if (next) boundary = after(next - now + 1, [this] { update(); });
}
i64 FestivalController::get_act_type_by_index(i64 slot) {
  const double now = the<GameData>().getCurServerTime();
  // The slot counts down only for open festivals, so slot 2 skips a closed one in between.
  for (auto& festival : festivals)
    if (festival.begin <= now && now < festival.end && --slot == 0) return festival.id;
  return 0;
}
