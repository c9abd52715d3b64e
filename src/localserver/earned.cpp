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

/// The player in the last moment of their last day. The calendar has to be that day's, too: after a long absence the server goes on as if
/// it had opened later.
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
  for (auto* feature : Earned::inOrder()) feature->add(player, prizes);
  return prizes;
}

/// What the player hadn't taken when their last day was over.
struct Untaken {
  bool areSomeHandedOut = false;  // whether a LastMinute has brought something already
  std::vector<EarnedPrize> prizes{};
};
const OnDay collect{OnDay::Yesterday, [](Session& s) {
                      auto& untaken = s.character.temporary<Untaken>();
                      untaken = {};
                      const double end = s.character.part<LastDay>().end;
                      if (!end || end > s.server.calendar.now()) return;
                      const PlayerOnLastDay then(s);
                      for (auto* feature : LastMinute::inOrder())
                        if (feature->take(s, then)) untaken.areSomeHandedOut = true;
                      untaken.prizes = prizesOf(then);
                    }};
/// Hands out the prizes that the new day no longer offers.
const OnDay handOut{OnDay::Prizes, [](Session& s) {
                      const auto dates = s.server.calendar.dates();
                      const double end = Time::getZoreTime(s.server.calendar.now()) + Time::day;
                      s.character.part<LastDay>() = {end, dates.mergeCount, dates.merge, dates.open};
                      auto [areSomeHandedOut, prizes] = std::exchange(s.character.temporary<Untaken>(), {});
                      const auto stillOffered = prizesOf(ServerPlayer(s));
                      std::erase_if(prizes, [&](auto& prize) { return std::ranges::count(stillOffered, prize) > 0; });
                      for (auto& prize : prizes) giveGoods(s, prize.goods);
                      if (areSomeHandedOut || !prizes.empty()) s.send(s2c::server_tip{"未领取的活动奖励已发放"});
                    }};
}  // namespace
