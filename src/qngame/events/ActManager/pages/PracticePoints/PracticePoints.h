#pragma once
#include "qngame/dungeons/PracticeRoom/PracticeRoomController.h"
#include "qngame/events/ActManager/Act.h"
#include "qngame/shared/character/CharacterData.h"

/// Points for the drill ground, where players train. Some points are free each day, more can be bought with diamonds.
struct PracticePoints {
  struct Tier {
    i64 practice_val, req_diamond;  // req_diamond: price of a batch, until practice_val points have been bought that day
  };
  struct Conf {
    i64 map_id, count;  // map_id: the lowest drill ground that takes these points; count: points in a batch
    std::vector<Tier> practice_price;
    List max_limit;  // how many points are sold on each day
  };
  enum Places { FreeTaken, Bought };   // both are counted for today only
  static constexpr i64 heldKey = 100;  // this key of MODULE_TYPE_START_SERVER_G stores the player's points
  enum Operation : int { TakeFree, Buy };
  static constexpr RequestNumber pointsWanted{"new_index2"};  // asks for points; a request with the page's own number begins the drill
  const Conf* conf;
  bool freeTaken;
  Can admitted;  // whether the drill ground lets the player in
  i64 bought, limit, held, price, diamonds;
  i64 level;  // the player's level; the page shows how many levels the points would add to it

  explicit PracticePoints(const Act& act)
      : conf(&literal<Conf>(*act.conf)),
        freeTaken(act.number(act.keys[FreeTaken]) == 1),
        admitted(PracticeRoomController::getLgfConfByMap(conf->map_id).admits(*act.player)),
        bought(act.number(act.keys[Bought])),
        limit(valueAt(conf->max_limit, size_t(act.day() - 1))),
        held(act.player->numbers(MODULE_TYPE_START_SERVER_G)[heldKey]),
        diamonds(act.player->owned(Diamond)),
        level(act.player->character(OfPlayer).getAllLevel()) {
    const auto tier = std::ranges::find_if(conf->practice_price, [this](auto& t) { return bought + conf->count <= t.practice_val; });
    price = (tier == conf->practice_price.end() ? nearest(conf->practice_price, std::ssize(conf->practice_price)) : *tier).req_diamond;
  }
  bool isSoldOut() const { return bought >= limit; }
  Can canDrill() const { return held ? admitted : "练功点不足"; }
  bool isRed(const Act&) const { return canDrill() || (!freeTaken && !isSoldOut()); }
  bool operator==(const PracticePoints&) const = default;
};
