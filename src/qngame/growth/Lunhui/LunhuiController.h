#pragma once
#include "core/run/controller.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/shared/common/Events.h"

/// Announces each new samsara tier of the player and the hero, and keeps what the server sends about recasting.
class LunhuiController : public BaseController {
 public:
  LunhuiController();
  void init() override;
  void reset() override { state = {}; }
  i64 getLunhuiLevel(bool hero = false) const { return myself().numbers(samsaraSides[hero].module)[SAMSARA_LEVEL]; }
  bool getFirstOpenFlag(bool hero) const { return state.isfirstopen[hero]; }
  bool checkLunhuiRed3();            // whether the player's samsara level can rise; lights the badges that RedDotConfig gives this check
  void setFirstOpenFlag(bool hero);  // the player has seen the page, so a possible exchange no longer lights its badge

  // what the server has sent about any player, or about their hero
  i64 getOtherLunhuilevel(i64 roleId, bool hero = false) const { return knownOf(roleId, hero).level; }
  bool getOtherLockState(i64 roleId, i64 place, bool hero = false) const;  // whether the place is unlocked
  std::vector<SamsaraRecast::Line> getOtherChongzhuAttTab(i64 roleId, i64 place, i64 job, bool hero = false) const;

 private:
  void samsara_addition_info(const s2c::samsara_addition_info& m) { keepPlace(m, OfPlayer); }
  void S2C_HERO_SAMSARA_ADDITION_INFO(const s2c::S2C_HERO_SAMSARA_ADDITION_INFO& m) { keepPlace(m, OfHero); }
  template <class M> void keepPlace(const M& m, bool hero);
  void onModule(const Event::ModuleInfoChange& e);
  void onSuccess(const Event::OPTION_SUC& e);
  struct Known {  // what the server has sent about a player, or about their hero
    i64 level = 0;
    std::map<i64, bool> unlocked{};    // by place
    std::map<i64, Numbers> recasts{};  // by place
  };
  const Known& knownOf(i64 roleId, bool hero) const;
  struct State {
    std::array<std::optional<i64>, 2> oldJie{};     // the last known tiers of the player and the hero
    std::array<bool, 2> isfirstopen{};              // whether the player has seen their own page, and the hero's
    std::map<std::pair<i64, bool>, Known> roles{};  // by id of the player, and whether it is about their hero
  } state;
};
