#include "localserver/earned.h"

#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
/// The last day on which the player was in the game.
struct LastDay {
  double end = 0;  // the midnight at which that day ended
  // what the server's calendar said on that day
  i64 merges = 0;  // how often the server had been merged
  i64 merge = 0;   // the date of the last merge
  i64 open = 0;    // the date of the server's opening; 0 in older accounts
};
const Kept<LastDay> lastDay{"LastDay"};

/// The player's data as they were at the end of their last day, with that day's calendar. Today's calendar may have other dates: after a
/// long absence of the player, the server changes the date of its opening, so that its days continue where the player left.
class PlayerOnLastDay : public ServerPlayerAt {
 public:
  explicit PlayerOnLastDay(Session& s) : ServerPlayerAt(s, s.character.part<LastDay>().end - 1), day(s.character.part<LastDay>()) {}
  GameData::Calendar calendar() const override {
    auto dates = ServerPlayer::calendar();
    dates.mergeCount = day.merges;
    dates.merge = day.merge;
    if (day.open) dates.open = day.open;  // older accounts don't know it
    return dates;
  }

 private:
  const LastDay day;
};
std::vector<EarnedPrize> prizesOf(const PlayerFacts& player) {
  std::vector<EarnedPrize> prizes;
  Earned::callEach("earned prizes", [&](auto& feature) { feature.add(player, prizes); });
  return prizes;
}

/// What the player hadn't taken when their last day was over.
struct Untaken {
  bool areSomeHandedOut = false;  // whether a LastMinute has already given the player something
  std::vector<EarnedPrize> prizes{};
};
const OnDay collect{OnDay::Yesterday, [](Session& s) {
                      auto& untaken = s.character.temporary<Untaken>();
                      untaken = {};
                      const double end = s.character.part<LastDay>().end;
                      if (!end || end > s.server.calendar.now()) return;
                      const PlayerOnLastDay then(s);
                      // Some features give the player at once what was left to take. The prizes of all others wait for `handOut`.
                      LastMinute::callEach("the end of a day", [&](auto& feature) {
                        if (feature.actForPlayer(s, then)) untaken.areSomeHandedOut = true;
                      });
                      untaken.prizes = prizesOf(then);
                    }};
/// Notes today as the latest day on which the player was in the game.
void noteLastDay(Session& s) {
  const auto dates = s.server.calendar.dates();
  const double midnight = Time::getZoreTime(s.server.calendar.now()) + Time::day;
  s.character.part<LastDay>() = {.end = midnight, .merges = dates.mergeCount, .merge = dates.merge, .open = dates.open};
}
/// Hands out the prizes that `collect` has found untaken, unless the new day still offers them.
const OnDay handOut{OnDay::Prizes, [](Session& s) {
                      noteLastDay(s);  // `collect` will need it when the next day begins
                      const Untaken untaken = std::exchange(s.character.temporary<Untaken>(), {});
                      const auto stillOffered = prizesOf(ServerPlayer(s));
                      bool areSomeHandedOut = untaken.areSomeHandedOut;  // by `collect`
                      for (auto& prize : untaken.prizes) {
                        if (std::ranges::count(stillOffered, prize)) continue;
                        giveGoods(s, prize.goods);
                        areSomeHandedOut = true;
                      }
                      if (areSomeHandedOut) s.send(s2c::server_tip{"未领取的活动奖励已发放"});
                    }};
}  // namespace
