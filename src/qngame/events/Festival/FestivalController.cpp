#include "qngame/events/Festival/FestivalController.h"

#include "base/texts.h"
#include "core/account/connection.h"
#include "core/account/webutil.h"
#include "core/data/time.h"
#include "platform/os/userdefaults.h"
#include "qngame/shared/Hud/HudController.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/world/TransportUtil.h"

static const Controller<FestivalController> controller{221};
/// The button stands on the main screen while any part of a festival is open. On the cross server, where players of several servers meet,
/// none is.
static const HudOffer offer{BUTTON_FESTIVAL, SYS_FESTIVAL_1, "节日活动",
                            [] { return std::ranges::any_of(getFestivalParts(myself()), &FestivalPart::open); }};
static const Told<s2c::old_boys_call_info> calledBack;

FestivalController::FestivalController() {
  using Me = FestivalController;
  receive<&Me::festival_info, &Me::fest_qq_result>();
  listen<&Me::onSystem, &Me::onBosses, &Me::onMap>();
  on<Event::ModuleInfoChange, festivalModule(ReturningPlayer::callingFriends), &Me::setOldPlayerInfoByServer>();
  replies<&Me::getFestivals, &Me::isAfterItsFestival>(this);
}
void FestivalController::reset() {
  festivals.clear();
  prizesOfSticks.clear();
  nextBoss = 1;
  wasOnCrossServer = false;
  clock.stop();
}
void FestivalController::festival_info(const s2c::festival_info& m) {
  festivals.clear();
  for (size_t i = 0; i < std::min({m.festivals.size(), m.begins.size(), m.ends.size()}); ++i)
    if (getFestivalTable(m.festivals[i]))  // a newer server may hold festivals that this client doesn't know
      festivals.push_back({m.festivals[i], double(m.begins[i]), double(m.ends[i])});
  the<FactsController>().keep(returningPlayer);  // again after each login: FactsController forgets it when the player leaves the game
  announceFestivals();
}
/// The player has drawn fortune sticks (求签), which bring prizes.
void FestivalController::fest_qq_result(const s2c::fest_qq_result& m) {
  const auto won = itemsOf(goodsIn(m.itemtypes, m.nums));
  for (auto& item : won)
    prizesOfSticks.push_back({RECORD_TYPE_FESTIVAL_1, the<MainPlayData>().playerName, {item.item_type, item.item_num}});
  dispatch(Event::SticksDrawn{won});
}
void FestivalController::onSystem(const Event::SystemInfoChange& e) {
  constexpr int lastFestival = 31;
  const bool isOfFestival = e.type > SYSTEMDATA_TYPE_FESTIVAL_STAGE && e.type <= SYSTEMDATA_TYPE_FESTIVAL_STAGE + lastFestival;
  if (isOfFestival) announceFestivals();
}
/// No festivals are open on the cross server, so they change when the player goes there or comes back, even by dying there.
void FestivalController::onMap(const Event::MapChange&) {
  const bool isOnCrossServer = the<GameData>().isKuaFu();
  if (isOnCrossServer == wasOnCrossServer) return;
  wasOnCrossServer = isOnCrossServer;
  announceFestivals();
  the<HudController>().checkOpen();
}
/// Announces which festivals are open now, and does so again as soon as one begins or ends.
void FestivalController::announceFestivals() {
  announced = get_act_types();
  clock = every(1, [this] {
    if (!std::ranges::equal(openFestivals(), announced, {}, &Festival::id)) announceFestivals();
  });
  the<FactsController>().change();
  dispatch(Event::FestivalInfoUpdate{});
}

// ---- open festivals and parts

List FestivalController::get_act_types() const {
  List types;
  for (auto& festival : openFestivals()) types.push_back(festival.id);
  return types;
}
/// Which day of the festival it is today: 1 on its first day. 0 if the server has announced no such festival.
i64 FestivalController::get_open_day(i64 id) const {
  const auto festival = std::ranges::find(festivals, id, &Festival::id);
  return festival == festivals.end() ? 0 : Time::daysBetween(festival->begin, the<GameData>().getCurServerTime()) + 1;
}
bool FestivalController::isAfterItsFestival(const Ask::isAfterItsFestival& use) {
  constexpr int windows[] = {SYS_FESTIVAL_1, SYS_FESTIVAL_2, SYS_FESTIVAL_3};
  const bool leadsToFestival =
      std::ranges::any_of(windows, [&](int system) { return use.use_jump.starts_with(TransportUtil::wayTo(system)); });
  const auto lists = [&](i64 festival) { return getFestivalTable(festival)["festival_items"][use.item_type].truth(); };
  return leadsToFestival && std::ranges::none_of(get_act_types(), lists);
}
std::optional<FestivalPart> FestivalController::get_module(i64 type) const {
  const List open = get_act_types();
  for (auto& part : getFestivalParts(myself()))
    if (part.type == type && std::ranges::count(open, part.festival)) return part;
  return {};
}
bool FestivalController::is_module_open(i64 type) const {
  // no festival lists this part, so get_module() wouldn't find it
  if (type == ReturningPlayer::callingFriends) return !the<GameData>().isKuaFu() && ReturningPlayer(myself()).canCallFriends;
  const auto part = get_module(type);
  return part && part->open;
}

// ---- returning players

/// Takes what the platform says about the account. The login has waited for that, and now goes on. But a former player whose return isn't
/// confirmed is offered a new server instead, unless they are already entering a server.
void FestivalController::setOldPlayerInfo(const OldPlayerInfo& info) {
  returningPlayer = info;
  the<FactsController>().keep(returningPlayer);
  const bool isPlaying = the<GameData>().isInScene;
  if (isPlaying) return;
  const bool isUnconfirmed = info.isOldPlayer && !info.isAuth;
  if (!isUnconfirmed) return dispatch(Event::StartLogin{});
  const bool isEnteringServer = the<Connection>().isConnected();
  if (!isEnteringServer) gotoNewServer();
}
/// Offers the recommended server: it becomes the only one in the login's list. The player enters it by hand.
void FestivalController::gotoNewServer() {
  constexpr i64 recommended = 0;
  the<WebUtil>().requestUpdateLogin(recommended, [] {
    auto& game = the<GameData>();
    const ServerInfo server = game.g_serverInfo;
    game.serverListIndex = {server.sid};
    game.serverList = {{server.sid, server}};
    game.serverId = 0;  // not the former server: the login now offers the only one in the list
    dispatch(Event::ServerListChange{});
  });
}
/// Saves on the device that the server has confirmed this account as a returning player's.
void FestivalController::setOldPlayerInfoByServer() {
  constexpr i64 version = 1, confirmed = 2;
  if (myself().numbers(festivalModule(ReturningPlayer::callingFriends))[ReturningPlayer::Confirmed] != 1) return;
  const std::string& account = the<GameData>().account;
  auto& device = the<UserDefaults>();
  device.setInteger(text("op_isplayer%s%d", account, version), confirmed);
  device.setInteger(text("op_isauth%s%d", account, version), confirmed);
  device.flush();
}
