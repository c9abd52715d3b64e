#pragma once
#include "core/run/controller.h"
#include "core/ui/audio.h"
#include "qngame/growth/Hero/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/attributesChange.h"
#include "qngame/shared/common/Events.h"

/// The hero is the player's companion. A player has only one, but can give them another job later. This controller lets the player choose
/// the hero, and announces when the hero gets stronger. The hero's data is in MainHeroData.
class HeroController : public BaseController {
 public:
  HeroController();
  void reset() override;
  void userInfoReset() override;

  i64 getHeroLook() const { return look.value_or(0); }  // 0 without a hero, or until the server has sent it
  i64 getTargetLockState() const { return target; }
  i64 getMagicSkillId() const;  // the skill that the hero and the player cast together
  void activate(i64 heroLook);  // the chosen hero comes a few seconds later
  void reselect(i64 heroLook);  // gives the hero another job or sex

  enum EquipPage : int { NormalPage = 1, LegendPage };
  EquipPage getEquipPageSelect() const { return page; }
  void setEquipPageSelect(EquipPage wanted);

 private:
  void s2c_hero_look(const s2c::s2c_hero_look& m);
  void s2c_resel_hero_look(const s2c::s2c_resel_hero_look& m);
  void s2c_hero_id(const s2c::s2c_hero_id& m);
  void s2c_hero_lock_state(const s2c::s2c_hero_lock_state& m);
  void active_hero_succ(const s2c::active_hero_succ&) {}  // the message s2c_hero_look follows, and is enough
  void setLook(i64 heroLook);
  void offerChoice();
  void onEnter(const Event::EnterGameEnd&) { offerChoice(); }
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onHero(const Event::HeroDataUpdate& e);
  void onAttributes(const Event::AttributesChange& e);
  void announcePower();
  void announceAttributes();

  std::optional<i64> look;  // empty until the server has sent it, and while a chosen hero is on the way
  i64 target = 0;           // the enemy that the hero fights; 0: none
  EquipPage page = NormalPage;
  Timer activation;
  std::optional<i64> announcedPower;
  std::optional<Attributes> announcedAttributes;
  /// Waits a moment, to play together with the effect of whatever has made the hero stronger. If that effect has the same sound, players
  /// hear it only once.
  Debounce powerSound{this, 0.1, [] { the<Audio>().playEffect("forge_success"); }};
  Debounce announcePowerSoon{this, 0.5, [this] { announcePower(); }}, announceAttributesSoon{this, 0.5, [this] { announceAttributes(); }};
};
