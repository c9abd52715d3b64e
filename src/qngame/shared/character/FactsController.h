#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Events.h"

namespace Event {
struct FactsChange {};  // something that pages and badges judge by has changed
}  // namespace Event

/// What pages show things by, beside their records.
struct Measures {
  i64 strength = 0;  // the player's, by which the combat power of things is weighed
  i64 heroLook = 0;  // with his job, by which his attributes differ
  bool operator==(const Measures&) const = default;
};

/// Tells when facts have changed, and keeps the messages that rules read. Badges are judged when they are next asked after a change. Time
/// is a fact, too: all is judged anew every ten seconds, also where nothing happens.
class FactsController : public BaseController {
 public:
  FactsController();
  void init() override;
  void reset() override;
  void gameStartCallback() override;
  void change();
  i64 getChanges() const { return changes; }
  Measures getMeasures() const;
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
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) { change(); }
  void onPlayer(const Event::PlayerDataUpdate& e) { onCharacter(e.key); }
  void onHero(const Event::HeroDataUpdate& e) { onCharacter(e.key); }
  void onCharacter(RoleAttribute key);
  std::unordered_map<TypeKey, std::shared_ptr<void>> messages;
  i64 changes = 1;
  Timer clock;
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
