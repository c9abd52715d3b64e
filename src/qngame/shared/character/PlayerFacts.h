#pragma once
#include "base/typeindex.h"
#include "core/ask/ask.h"
#include "core/data/calendar.h"
#include "core/data/gamedata.h"
#include "qngame/shared/character/Numbers.h"
#include "qngame/shared/common/Item.h"

class CharacterData;

/// Keys of MODULE_TYPE_VIP_PRIVILEGE.
enum VipPrivilege : int { VIP_WEEK_CARD_END = 1, VIP_MONTH_CARD_END, VIP_FREE_LEVEL, VIP_SCORE, VIP_BOSS_BLAST_LEFT };
/// Keys of MODULE_TYPE_DEPOSIT: what the player has paid.
enum Deposit : int { DEPOSIT_DIAMONDS = 1, DEPOSIT_DIAMONDS_TODAY, DEPOSIT_YUAN, DEPOSIT_YUAN_TODAY };

/// A festival that the server has announced.
struct Festival {
  i64 id = 0;
  double begin = 0, end = 0;
};
namespace Ask {
struct getFestivals {
  using Answer = std::vector<Festival>;
};
}  // namespace Ask

/// Keys under which the server keeps how often something was done today, such as buying a thing that is sold a few times a day: one for the
/// date and, mostly right behind it, one for the count. The count can also hold a bit for each prize that can be taken once a day
/// (claimedToday). Each DailyCount has two keys of its own, and so has each row of a table:
///   DailyCount{MODULE_TYPE_WELL, WELL_OFFERS + 2 * id}
struct DailyCount {
  ModuleType type;
  i64 date = 1, count = date + 1;  // keys
};
/// The first and the last day of an offer, counted from the server's opening; last 0: the offer stays.
struct DayWindow {
  i64 first = 1, last = 0;
  bool has(i64 day) const { return day >= first && (!last || day <= last); }
};

constexpr bool isMoney(i64 itemtype) { return itemtype < 1000; }

/// What rules read about a player: on the client what the server has sent, on the local server its own data. A rule that reads nothing else
/// gives the same answer to a page, its badge (the red dot on its button) and the server. On the server, ask() and the<BagController>() are
/// errors. Client and server find out in different ways whether an event is on, so rules don't judge that.
class PlayerFacts {
 public:
  virtual ~PlayerFacts() = default;
  virtual const Numbers& numbers(ModuleType type) const = 0;
  virtual const Numbers& shared(SystemType type) const = 0;  // numbers that all players share
  virtual i64 owned(i64 itemtype) const = 0;                 // how many of an item, or how much of a Money or FeatureMoney
  virtual double now() const = 0;
  virtual GameData::Calendar calendar() const = 0;
  virtual std::vector<Festival> festivals() const = 0;
  virtual const CharacterData& character(bool hero) const = 0;  // job, sex and levels
  virtual const Package& package(PackageType type) const = 0;
  i64 today() const { return Time::yyyymmdd(now()); }
  i64 openDay() const { return calendar().openDay(now()); }    // the day since the server's opening, from 1
  i64 mergeDay() const { return calendar().mergeDay(now()); }  // the day since the server's last merge, from 1; 0: no merge yet
  i64 timesToday(const DailyCount& what) const { return numbers(what.type)[what.date] == today() ? numbers(what.type)[what.count] : 0; }
  bool claimedToday(const DailyCount& prizes, i64 n) const {  // whether prize n, from 1, has been taken today
    return numbers(prizes.type)[prizes.date] == today() && numbers(prizes.type).claimed(prizes.count, n);
  }
  i64 paid(Deposit what) const { return numbers(MODULE_TYPE_DEPOSIT)[what]; }
  /// Data of a feature that the server keeps, and always sends as a whole: on the client the last message of type M, on the server the
  /// character's part of type M (a Kept). Before there is one, all fields have their defaults.
  template <class M> const M& told() const {
    static const M none{};
    const void* message = find(typeKey<M>());
    return message ? *static_cast<const M*>(message) : none;
  }

 private:
  virtual const void* find(TypeKey message) const = 0;
};
const PlayerFacts& myself();  // the player of this client
