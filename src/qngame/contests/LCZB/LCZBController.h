#pragma once
#include "core/run/controller.h"
#include "qngame/contests/LCZB/LCZBConst.h"
#include "qngame/contests/LCZB/messages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/Scene/messages.h"

struct DragonCityRank {
  i64 id = 0, score = 0;
  Written name{};
  bool operator==(const DragonCityRank&) const = default;
};
/// The war for the dragon city, in which guilds fight for flags: the scores of guilds and players, and who holds the city afterwards.
class LCZBController : public BaseController {
 public:
  LCZBController();
  void reset() override { announcedFlags = {}; }
  void userInfoReset() override {
    guilds.clear();
    players.clear();
    flags = {};
    over = false;
  }

  std::vector<DragonCityRank> getHHRankInfo() const;  // guilds, the best first
  std::vector<DragonCityRank> getGrRankInfo() const;  // players, the best first
  /// The guild that holds a flag.
  struct Flag {
    i64 id = 0;
    Written name{};
  };
  void setQZHH(i64 index, i64 guildId, Written name);  // notes that a guild has taken a flag; index: from 1
  Found<Flag> getQZHH(i64 monsterType) const;          // the guild that holds this flag; nothing if none does

  // who holds the city, as the server last sent it
  Written getLcHHName() const;           // the name of the guild that holds it
  bool isLcHHMember(i64 guildId) const;  // whether this guild holds it
  bool isLCHZ(const Ask::isLCHZ& who) { return who.roleId > 0 && getLCMemberInfo()[0] == who.roleId; }
  Written getFirstKingName(const Ask::getFirstKingName&);
  std::array<i64, 5> getLCMemberInfo() const;  // player ids of the leader, two vice leaders and two elders; 0: nobody
  std::vector<Written> getRankNames() const;   // the ten best players of the last war; empty until the server has sent them

  void randPlayFire(i64 num = 15);  // that many fireworks, at random places

 private:
  using Ranks = std::map<i64, DragonCityRank>;
  void cdc_all_rank_info(const s2c::cdc_all_rank_info& m);
  void cdc_one_rank_info(const s2c::cdc_one_rank_info& m);
  void cdc_all_urank_info(const s2c::cdc_all_urank_info& m);
  void cdc_one_urank_info(const s2c::cdc_one_urank_info& m);
  void cdc_flag_info(const s2c::cdc_flag_info& m);
  void cdc_end(const s2c::cdc_end&);
  void continue_kill_rumor(const s2c::continue_kill_rumor& m);
  void onMap(const Event::MapChange& e);
  void onActivity(const Event::SYNC_ACTIVITY_STATUS& e);
  void forgetWarIfOver();
  Ranks guilds, players;
  std::array<Flag, LCZBConst::LQ_TYPE.size()> flags;
  std::array<i64, LCZBConst::LQ_TYPE.size()> announcedFlags{};  // the guild that holds each flag, as last announced to the player
  bool over = false;                                            // whether the scores are those of the last war
};
