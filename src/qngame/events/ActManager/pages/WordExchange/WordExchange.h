#pragma once
#include "qngame/events/ActManager/Act.h"

/// Items that are Chinese characters. Players exchange a set that forms a phrase for a reward, a limited number of times a day.
struct WordExchange {
  struct Conf {
    List req_items;
    i64 exchange_times;
    std::vector<Goods> award;
  };
  struct Phrase : Deal {
    i64 left = 0;
    List owned{};  // how many the player has of each character
    bool operator==(const Phrase&) const = default;
  };
  enum Places { Exchanged };  // keys[Exchanged] + n counts how often phrase n was exchanged
  std::vector<Phrase> phrases;

  explicit WordExchange(const Act& act) {
    for (auto& conf : act.table<Conf>("word_items")) {
      const i64 number = i64(phrases.size()) + 1;
      const i64 key = act.keys[Exchanged] + number;
      const i64 done = act.number(key);
      Phrase phrase{{.operation = number, .goods = conf.award, .key = key, .value = done + 1},
                    std::max<i64>(0, conf.exchange_times - done)};
      for (i64 item : conf.req_items) {
        phrase.cost.push_back({item, 1});
        phrase.owned.push_back(act.player->owned(item));
      }
      phrase.claim = claimOf(std::ranges::all_of(phrase.owned, [](i64 n) { return n > 0; }), !phrase.left);
      phrases.push_back(std::move(phrase));
    }
  }
  const auto& deals() const { return phrases; }
  bool operator==(const WordExchange&) const = default;
};
