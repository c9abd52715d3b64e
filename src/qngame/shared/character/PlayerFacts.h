#pragma once

#include "core/ask/ask.h"
#include "core/data/gamedata.h"
#include "core/data/time.h"
#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/Events.h"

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
namespace Event {
struct FactsChange {};  // something that pages and badges judge by has changed
}  // namespace Event

/// Where the server keeps how often something was done on the day when it was last done, as for what can be bought so many times a day.
struct DailyCount {
  ModuleType type;
  i64 date = 1, count = 2;  // keys
};
/// The days of an offer, counted from the server's opening and both included; without a last one it stays.
struct DayWindow {
  i64 first = 1, last = 0;
  bool has(i64 day) const { return day >= first && (!last || day <= last); }
};

constexpr bool isMoney(i64 itemtype) { return itemtype < 1000; }

/// A player as rules see one: the client asks its copy of what the server says, the local server its own. Rules that ask nothing else
/// judge alike for a page, its badge and the server.
class PlayerFacts {
 public:
  virtual ~PlayerFacts() = default;
  virtual const Numbers& numbers(ModuleType type) const = 0;
  virtual const Numbers& shared(SystemType type) const = 0;  // by all players
  virtual i64 owned(i64 itemtype) const = 0;                 // money, too, under its number
  virtual double now() const = 0;
  virtual GameData::Calendar calendar() const = 0;
  virtual std::vector<Festival> festivals() const = 0;
  virtual const CharacterData& who(bool hero) const = 0;  // job, sex and levels
  virtual const Package& package(PackageType type) const = 0;
  i64 today() const { return Time::yyyymmdd(now()); }
  i64 openDay() const;   // of the server, from 1
  i64 mergeDay() const;  // since its last merge, from 1; 0: it has had none
  i64 timesToday(const DailyCount& what) const { return numbers(what.type)[what.date] == today() ? numbers(what.type)[what.count] : 0; }
  i64 paid(Deposit what) const { return numbers(MODULE_TYPE_DEPOSIT)[what]; }
  /// What the server keeps for a feature and tells whole: its message. Before the first one, as the message is made.
  template <class M> const M& told() const {
    static const M none{};
    const void* message = find(typeKey<M>());
    return message ? *static_cast<const M*>(message) : none;
  }

 private:
  virtual const void* find(TypeKey message) const = 0;
};
const PlayerFacts& myself();  // the client's

/// Tells when facts have changed, and keeps the messages that rules read. Badges are judged when they are next asked after a change.
class FactsController : public BaseController {
 public:
  FactsController();
  void init() override;
  void reset() override;
  void change();
  i64 getChanges() const { return changes; }
  void addBadge(i64 badge, std::function<bool()> isLit);
  template <class M> void keep(const M& message) {
    messages[typeKey<M>()] = std::make_shared<M>(message);
    change();
  }
  const void* find(TypeKey message) const;

 private:
  void onModule(const Event::ModuleInfoChange&) { change(); }
  void onSystem(const Event::SystemInfoChange&) { change(); }
  void onItems(const Event::UpdateItemEnd&) { change(); }
  void onBag(const Event::BagMoudel_SynchroEnd&) { change(); }
  void onDay(const Event::IsOtherDayChange&) { change(); }
  void onPlayer(const Event::PlayerDataUpdate& e) { onCharacter(e.key); }
  void onHero(const Event::HeroDataUpdate& e) { onCharacter(e.key); }
  void onCharacter(RoleAttribute key);
  std::unordered_map<TypeKey, std::shared_ptr<void>> messages;
  i64 changes = 1;
  Debounce tell{this, 0, [] { dispatch(Event::FactsChange{}); }};
};

/// A message that nobody but rules reads: const Told<s2c::hero_horse_info> horse;
struct ToldMessage : Registered<ToldMessage> {
  explicit ToldMessage(Network::Handler handler) : Registered(0), handler(handler) {}
  Network::Handler handler;
};
template <class M> struct Told : ToldMessage {
  Told()
      : ToldMessage({&messageInfo<M>, nullptr,
                     [](void* facts, std::string_view bytes) { static_cast<FactsController*>(facts)->keep(codec::decode<M>(bytes)); }}) {}
};
/// Adds the badges of a feature when the controllers are there.
struct Badges : Registered<Badges> {
  explicit Badges(void (*add)()) : Registered(0), add(add) {}
  void (*add)();
};
