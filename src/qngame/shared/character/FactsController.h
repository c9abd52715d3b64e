#pragma once
#include "core/run/controller.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Events.h"

namespace Event {
struct FactsChange {};  // something that pages and badges judge by has changed
}  // namespace Event

/// Pages show combat power, attributes and figures, which aren't in their records. So they are also drawn anew when one of these changes.
struct Measures {
  i64 strength = 0;                          // the player's combat power; when it changes, so does what things would add to it
  i64 heroLook = 0;                          // it contains the hero's job, on which attributes depend
  std::optional<RoleLook> player{}, hero{};  // what their figures wear
  bool operator==(const Measures&) const = default;
};

/// Announces changes of facts, which are all that rules read about the player, and keeps the messages that rules read. After a change, each
/// badge (the red dot on a button) is computed anew when it is next needed. Time is a fact, too: every ten seconds count as a change, even
/// if nothing happens.
class FactsController : public BaseController {
 public:
  FactsController();
  void init() override;
  void reset() override;
  void gameStartCallback() override;
  void change();
  i64 getChanges() const { return changes; }  // how many there have been: while it stays the same, answers stay valid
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
  void onDay(const Event::IsOtherDayChange&) { change(); }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) { change(); }
  void onPlayer(const Event::PlayerDataUpdate& e) { onCharacter(e.key); }
  void onHero(const Event::HeroDataUpdate& e) { onCharacter(e.key); }
  void onCharacter(RoleAttribute key);
  std::unordered_map<TypeKey, std::shared_ptr<void>> messages;
  i64 changes = 1;
  Timer clock;
  Debounce announce{this, 0, [] { dispatch(Event::FactsChange{}); }};  // once for all changes of a moment
};

struct ToldMessage : Registered<ToldMessage> {
  explicit ToldMessage(Network::Handler handler) : Registered(0), handler(handler) {}
  Network::Handler handler;
};
/// Keeps a message that only rules read (by PlayerFacts::told): const Told<s2c::hero_horse_info> horse;
template <class M> struct Told : ToldMessage {
  Told()
      : ToldMessage({&messageInfo<M>, nullptr,
                     [](void* facts, std::string_view bytes) { static_cast<FactsController*>(facts)->keep(codec::decode<M>(bytes)); }}) {}
};
/// Adds the badges of a feature as soon as the controllers exist.
struct Badges : Registered<Badges> {
  explicit Badges(void (*add)()) : Registered(0), add(add) {}
  void (*add)();
};
