#include "localserver/earned.h"

#include "core/data/time.h"
#include "localserver/belongings.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
/// The last day on which the player was in the game.
struct LastDay {
  double end = 0;
  // on that day; merges: how often the server had been merged; merge: the date of the last merge; open: the server's opening day
  i64 merges = 0, merge = 0, open = 0;
};
const Kept<LastDay> lastDay{"LastDay"};

/// The player in the last moment of their last day. The calendar has to be that day's, too: after a long absence the server goes on as if
/// it had opened later.
class LateThen : public ServerPlayerAt {
 public:
  explicit LateThen(Session& s) : ServerPlayerAt(s, s.character.part<LastDay>().end - 1), day(s.character.part<LastDay>()) {}
  GameData::Calendar calendar() const override {
    auto dates = ServerPlayer::calendar();
    dates.mergeCount = day.merges;
    dates.merge = day.merge;
    if (day.open) dates.open = day.open;  // older accounts don't have the opening day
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

struct LeftThere {
  bool taken = false;  // whether a LastMinute has brought something already
  std::vector<EarnedPrize> prizes{};
};
const OnDay before{OnDay::Yesterday, [](Session& s) {
                     auto& left = s.character.temporary<LeftThere>() = {};
                     const double end = s.character.part<LastDay>().end;
                     if (!end || end > s.server.calendar.now()) return;
                     const LateThen then(s);
                     for (auto* feature : LastMinute::inOrder()) left.taken |= feature->take(s, then);
                     left.prizes = prizesOf(then);
                   }};
const OnDay after{OnDay::Prizes, [](Session& s) {
                    const auto dates = s.server.calendar.dates();
                    const double end = Time::getZoreTime(s.server.calendar.now()) + Time::day;
                    s.character.part<LastDay>() = {end, dates.mergeCount, dates.merge, dates.open};
                    auto [taken, lost] = std::exchange(s.character.temporary<LeftThere>(), {});
                    const auto stillThere = prizesOf(ServerPlayer(s));
                    std::erase_if(lost, [&](auto& prize) { return std::ranges::count(stillThere, prize) > 0; });
                    for (auto& prize : lost) giveGoods(s, prize.goods);
                    if (taken || !lost.empty()) s.send(s2c::server_tip{"未领取的活动奖励已发放"});
                  }};
}  // namespace
