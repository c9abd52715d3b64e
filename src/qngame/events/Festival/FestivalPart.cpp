#include "qngame/events/Festival/FestivalPart.h"

#include <set>

#include "core/data/config.h"

namespace {

FestivalPart partOf(const Value& conf, const Festival& festival, const PlayerFacts& player) {
  FestivalPart part{.type = conf["type"].number(),
                    .festival = festival.id,
                    .conf = &conf,
                    .begin = festival.begin + double(std::max<i64>(0, conf["start_day"].number(0) - 1)) * Time::day,
                    .end = festival.end};
  if (const i64 days = conf["open_day"].number(0)) part.end = part.begin + double(days) * Time::day;
  part.sentStage = player.shared(SystemType(SYSTEMDATA_TYPE_FESTIVAL_STAGE + festival.id))[part.type];
  const auto isOn = [now = player.now()](auto& period) { return period.begin <= now && now < period.end; };
  part.open = part.sentStage > 0 && isOn(festival) && isOn(part);
  return part;
}
}  // namespace

std::vector<FestivalPart> getFestivalParts(const PlayerFacts& player) {
  constexpr bool isEntry = true;
  const ReturningPlayer who(player);
  std::vector<FestivalPart> parts;
  for (auto& festival : player.festivals()) {
    i64 place = 0;
    for (auto& conf : getFestivalTable(festival.id)["modules"].list())
      tryPage({festival.id, ++place, isEntry}, player.now(), "a part of a festival", [&] {
        auto& part = parts.emplace_back(partOf(conf, festival, player));
        part.open = part.open && who.sees(part.type);
      });
  }
  return parts;
}

// ---- returning players

namespace {
/// The types of the parts that only some players see.
enum ReturningParts : i64 { FirstPayment = 39, Welcome = 42, Payments, Joining = 46 };
}  // namespace

ReturningPlayer::ReturningPlayer(const PlayerFacts& player) {
  constexpr i64 week = 7, firstPaymentTaken = 2;
  const Numbers& numbers = player.numbers(festivalModule(callingFriends));
  isBack = numbers[Confirmed] || player.told<OldPlayerInfo>().isAuth;
  // CallState is always 0 on old servers. On new ones it is 1 only while the player can call friends back.
  isOnNewServer = numbers[CallState] != 0;
  isServerPastWeek = player.openDay() > week;
  canCallFriends = numbers[CallState] == 1;
  hasFirstPaymentPrize = player.numbers(festivalModule(FirstPayment))[firstPaymentTaken] == 1;
}
/// Some parts are only for players who have come back, either to their old server or to a new one. Another part is only for those who
/// haven't been away.
bool ReturningPlayer::sees(i64 type) const {
  static const std::set<i64> backOnOldServer{FirstPayment, Welcome, Payments};
  static const std::set<i64> backOnNewServer{FirstPayment, Welcome};
  static const std::set<i64> neverAway{Joining};
  if (type == callingFriends) return canCallFriends;
  if (type == FirstPayment && hasFirstPaymentPrize) return false;
  const bool isForEverybody = !backOnOldServer.contains(type) && !backOnNewServer.contains(type) && !neverAway.contains(type);
  if (isForEverybody) return true;
  if (isOnNewServer) return backOnNewServer.contains(type);
  if (isBack) return backOnOldServer.contains(type);
  return isServerPastWeek && neverAway.contains(type);
}
