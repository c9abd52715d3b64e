#include "qngame/events/ActManager/pages/OpenServerActController.h"

#include "core/ui/view.h"
#include "qngame/events/ActManager/pages/TreasureDig/TreasureDig.h"
#include "qngame/shared/character/FactsController.h"

static const Controller<OpenServerActController> controller{87};

OpenServerActController::OpenServerActController() {
  using Me = OpenServerActController;
  receive<&Me::start_server_boss_status, &Me::cz_blind_box_info, &Me::activity_qmwb_info>();
  on<Event::ModuleInfoChange, MODULE_TYPE_FOURTH_WEEK_EVENT, &Me::forgetCellsOfLastFloor>();
}
void OpenServerActController::gameStartCallback() {
  constexpr double seconds = 5;
  clock = every(seconds, [this] { offerFeast(); });
}
void OpenServerActController::reset() {
  clock.stop();
  wasRunning = hasOpenedPage = isInviting = false;
  floorsBefore = 0;
}
/// Shows a bubble at the activity hall's button during a feast, until the player has opened its page.
void OpenServerActController::offerFeast() {
  const auto feast = getBSSYOpenIndex();
  const bool isRunning = feast && feast->isRunning();
  if (wasRunning != isRunning) {
    wasRunning = isRunning;
    hasOpenedPage = false;
    the<FactsController>().change();  // updates the feast's page and badge
  }
  if (isRunning && the<ViewManager>().isOpened("ActTypeMSXS")) hasOpenedPage = true;
  const bool shouldInvite = isRunning && !feast->isBossDead && !hasOpenedPage;
  if (isInviting == shouldInvite) return;
  isInviting = shouldInvite;
  dispatch(Event::FeastInvites{shouldInvite});
}

bool OpenServerActController::checkOpenSerAct() const {
  return std::ranges::any_of(the<ActManagerController>().getActs(), [](auto& act) { return act.open && !act.festival; });
}
std::optional<BossFeast> OpenServerActController::getBSSYOpenIndex() const {
  const auto& acts = the<ActManagerController>().getActs();
  const auto act = std::ranges::find_if(acts, [](auto& a) { return a.open && a.view == "ActTypeMSXS"; });
  return act == acts.end() ? std::nullopt : std::optional<BossFeast>(*act);
}
void OpenServerActController::start_server_boss_status(const s2c::start_server_boss_status& m) {
  const auto feast = getBSSYOpenIndex();
  if (!feast || !feast->isRunning()) return;
  const bool isBossDead = m.status == 1;
  the<FactsController>().keep(isBossDead ? BossFeastDeath{Time::yyyymmdd(myself().now()), feast->slot} : BossFeastDeath{});
}
void OpenServerActController::cz_blind_box_info(const s2c::cz_blind_box_info& m) {
  the<FactsController>().keep(m);
  dispatch(Event::BlindBoxInfo{});
}
/// The sum of the player's floors in all mines, which changes whenever the player reaches the next floor. Each merge may bring another
/// mine.
static i64 floorsNow() {
  i64 floors = 0;
  for (auto& act : the<ActManagerController>().getActs())
    if (act.view == "ActSubType_43") floors += act.number(act.keys[TreasureDig::Floor]);
  return floors;
}
/// Forgets the uncovered cells once the player has reached the next floor. Before the first floor there were none to forget: a server may
/// send the cells of that floor before its number.
void OpenServerActController::forgetCellsOfLastFloor() {
  const i64 now = floorsNow();
  const i64 before = std::exchange(floorsBefore, now);
  if (before && before != now) clearQMWBAwardInfo();
}
/// Covers all cells of the mine again.
void OpenServerActController::clearQMWBAwardInfo() { the<FactsController>().keep(DigGrid{}); }
void OpenServerActController::activity_qmwb_info(const s2c::activity_qmwb_info& m) {
  forgetCellsOfLastFloor();
  DigGrid grid = myself().told<DigGrid>();  // the message may contain only new cells
  grid.best = m.jp_index;
  for (size_t i = 0; i < m.index.size(); ++i)
    if (m.index[i] >= 1 && m.index[i] <= TreasureDig::size) grid.cells[m.index[i]] = {valueAt(m.itemtypes, i), valueAt(m.itemnums, i, 1)};
  the<FactsController>().keep(grid);
}
