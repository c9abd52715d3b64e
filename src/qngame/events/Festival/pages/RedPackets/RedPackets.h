#pragma once
#include "qngame/events/ActManager/Act.h"

/// Red packets with diamonds. Each can be opened only on its own day.
struct RedPackets {
  struct Conf {
    i64 day, item_value;
    std::string item_desc;
  };
  struct Packet {
    const Conf* conf;
    i64 place;     // from 1
    i64 sum;       // how many diamonds the player got; 0: it wasn't opened
    i64 daysLeft;  // days until it can be opened; below 0, its day is over
    Can canOpen() const {
      if (sum) return "已经领取过了";
      return !daysLeft ? Can() : daysLeft > 0 ? text("%s天后可领取", daysLeft) : "红包已过期";
    }
    bool operator==(const Packet&) const = default;
  };
  static constexpr i64 most = 4;
  std::vector<Packet> packets;

  explicit RedPackets(const Act& act) {
    const i64 today = i64(std::ceil((act.player->now() - act.begin) / Time::day));
    for (auto& conf : act.table<Conf>("awardConf"))
      if (const i64 place = std::ssize(packets) + 1; place <= most)
        packets.push_back({.conf = &conf, .place = place, .sum = act.number(place), .daysLeft = conf.day - today});
  }
  bool isRed(const Act& act) const {
    return !act.seen || std::ranges::any_of(packets, [](auto& p) { return bool(p.canOpen()); });
  }
  bool operator==(const RedPackets&) const = default;
};
