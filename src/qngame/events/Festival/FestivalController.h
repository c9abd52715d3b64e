#pragma once
#include <ranges>

#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/events/ActManager/ActManagerController.h"
#include "qngame/events/Festival/FestivalPart.h"
#include "qngame/events/Festival/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/gift.h"
#include "qngame/trade/Record/messages.h"

/// Knows which festivals are open, and announces when one begins or ends. getFestivalParts() returns their parts.
class FestivalController : public BaseController {
 public:
  FestivalController();
  void reset() override;
  List get_act_types() const;  // the open festivals; a slot is a place in this list, from 1
  i64 get_act_type_by_index(i64 slot) const { return valueAt(get_act_types(), size_t(slot - 1)); }  // 0 if the slot is empty
  i64 get_open_day(i64 festival) const;                    // 1 on its first day, 2 after midnight, and so on
  std::optional<FestivalPart> get_module(i64 type) const;  // the part of that type; nothing if no open festival has one
  bool is_module_open(i64 type) const;

  // the place of the boss to visit next, from 1; all pages that lead to their bosses in turn share it
  i64 getModule7FindIndex() const { return nextBoss; }
  void setModule7FindIndex(i64 place) { nextBoss = place; }
  /// What the player's own fortune sticks have brought.
  const std::vector<s2c::record_info>& getMyRrecord14() const { return prizesOfSticks; }

  // returning players
  void setOldPlayerInfo(const OldPlayerInfo& info);  // takes what the platform says about the account, and continues the login
  void gotoOldServer() { dispatch(Event::OpenMyServer{}); }
  void auth_old_user() { send<c2s::auth_old_user>(); }

 private:
  void festival_info(const s2c::festival_info& m);
  void fest_qq_result(const s2c::fest_qq_result& m);
  void onSystem(const Event::SystemInfoChange& e);
  void onMap(const Event::MapChange& e);
  std::vector<Festival> getFestivals(const Ask::getFestivals&) {
    return the<GameData>().isKuaFu() ? std::vector<Festival>() : festivals;  // on the cross server there are none
  }
  bool isAfterItsFestival(const Ask::isAfterItsFestival& use);
  void onBosses(const Event::Battle_BossFrush&) { the<FactsController>().change(); }
  void setOldPlayerInfoByServer();
  void gotoNewServer();
  void announceFestivals();
  auto openFestivals() const {
    return festivals | std::views::filter([now = the<GameData>().getCurServerTime()](auto& festival) {
             return festival.begin <= now && now < festival.end;
           });
  }
  std::vector<Festival> festivals;
  List announced;  // the festivals that were open at the last Event::FestivalInfoUpdate
  std::vector<s2c::record_info> prizesOfSticks;
  OldPlayerInfo returningPlayer;  // what the platform says about the account; reset() keeps it
  i64 nextBoss = 1;
  bool wasOnCrossServer = false;
  Timer clock;  // checks whether a festival has begun or ended
};
