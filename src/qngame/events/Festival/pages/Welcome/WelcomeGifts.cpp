/*
 * Builds one offer for each login gift and a last one for today's red packet, with claims that
 * follow from the player's numbers.
 */
#include "qngame/events/Festival/pages/Welcome/WelcomeGifts.h"

#include "qngame/events/ActManager/pages/LoginGifts/LoginGifts.h"

WelcomeGifts::WelcomeGifts(const Act& act) : packetFrom(act["act_open_time_day"][3].number()), today(act.day()) {
  constexpr i64 loginGifts = 1;
  Act logins = act;
  // Only the table is exchanged: the gifts come from the login page, while keys and numbers are
  // still those of this page.
  logins.conf = &confOfPage(loginGifts, act.festival);
  for (auto& ofDay : logins.table<std::vector<LoginGifts::Conf>>("stageConf")) {
    const i64 day = std::ssize(offers) + 1;
    // If keys[Taken] is 20, the gift of day 3 is recorded at 22.
    const i64 key = act.keys[Taken] + day - 1;
    const bool wasThere = act.number(act.keys[LoggedIn] + day - 1);
    offers.push_back({.operation = day,
                      .claim = claimOf(wasThere, act.number(key) == 1, day <= today),
                      .goods = nth(ofDay, 1).list,
                      .isPrize = true,
                      .key = key,
                      .value = 1});
  }
  // The packet is added after the loop, which derives each day from the size of offers.
  const i64 key = act.keys[PacketTaken];
  const bool isPacketDay = today >= packetFrom && today <= act["act_close_time_day"][3].number();
  offers.push_back({.operation = packetOperation,
                    .claim = claimOf(isPacketDay, act.number(key) == 1, today >= packetFrom),
                    .goods = {{Diamond, act["diamonds"].number()}},
                    .isPrize = true,
                    .key = key,
                    .value = 1});
}
