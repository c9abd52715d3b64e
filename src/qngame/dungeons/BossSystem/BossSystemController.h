#pragma once
#include <set>

#include "core/run/controller.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/world/NpcView/messages.h"

struct CampRank {
  i64 id;
  Written name;
  i64 score;
};
/// The place of a boss on the player's map.
struct BossPlace {
  i64 monster_id = 0;  // 0: the player has visited all bosses of the map
  i64 map_id = 0, x = 0, y = 0;
  i64 index = 0;  // the number of its place among the map's points, from 1
};

/// What the server has sent about bosses, which bosses the player wants notices of, and the ways to them. BossMaps.h has the maps,
/// BossEntry.h the requirements for entering them.
class BossSystemController : public BaseController {
 public:
  BossSystemController();
  void reset() override {
    state = {};
    wish = {};
  }
  void userInfoReset() override { state = {}; }
  void gameStartCallback() override { send_query_battle_boss(); }
  void reconnect() override { send_query_battle_boss(); }

  // the state of bosses
  i64 getBossRefreshTime(i64 boss) const;   // a BossState, or the time when it revives
  i64 getGRBossRefashTime(i64 boss) const;  // when a personal boss revives; 0 if it is alive
  bool checkGRBossIsLive(i64 boss) const { return !getGRBossRefashTime(boss); }
  i64 getRefashBossNum(std::span<const i64> bosses) const;  // how many of them are alive
  i64 getAliveBossNum(std::span<const i64> types) const;    // how many are alive by the last answer to queryBossNumsWithMapId()
  i64 getMapJinYingNum(i64 mapId, i64 look) const;          // how many elites with that look are alive
  bool getShenYuanBossInfo(i64 n) const;                    // whether the player has ever owned the n-th abyss boss
  void send_query_battle_boss();
  void queryBossNumsWithMapId(i64 mapId);
  void query_elite_survive_nums(i64 mapId);
  void clearBossNumData() { state.alive = {}; }
  void clearMirroMonsterTime() { state.mirror = {}; }
  bool needsNoScroll(i64 mapId) const { return state.freeEntry[mapId]; }  // by the last answer to query_need_item_type

  // notices: the player chooses bosses, and learns when they are back
  bool isNoticeOn(i64 boss) const;
  void setTheBossFreshData(const List& bosses, const List& values);  // values: 0 on, 1 off
  bool check_is_show_noticRed(BossType kind, i64 boss) const;
  bool checkRedByBossType(BossType kind) const;
  bool checkGrBossRed() const;
  bool checkGBRed() const;
  bool checkZhuZaiBossRed() const;
  bool checkXyRed(i64 kind) const;
  bool checkSyBossRed1() const;
  bool checkSyBossRed2();
  bool checkSyBossRed3();
  bool checkSDBossRed() const;
  bool checkSGBossRed() const;
  bool checkTqBossRed() const;
  void updateMonsterNoticeRed(BossType kind);
  void updateMonsterNoticeTuiJianRed(BossType kind);
  // the state of today's wanted boss: 0 alive, 1 its box waits, 2 the player has taken the box; nothing for other bosses
  std::optional<i64> getWantedState(i64 boss) const;

  // the hall and the ways to bosses
  void closeBossPanelView();
  void gotoBossPanel(BossType kind, const List& keys = {});
  void setBossMapClickId(i64 mapId) { wish.clickedMap = mapId; }  // the NPC shows this map first when the player arrives
  i64 getBossMapClickId() const { return wish.clickedMap; }
  std::optional<BossPlace> findNeerByRoleBoss(std::span<const i64> bosses);  // the nearest one; nothing on a map without points
  void setHaveReachIndex(i64 boss);
  void delayToFindBoss(i64 mapId, i64 x, i64 y, std::function<void()> arrived, double delay = 3);

  // reviving bosses
  void dealTheBossReborn(i64 mapId = 0, i64 monsterType = 0);  // mapId 0: the player's map; monsterType 0: the map's first boss
  void dealTheBossReborn1();
  void setSpecialReborn(i64 boss) { wish.toRevive = boss; }
  bool isNeedShowTheLightCircle() const;
  i64 getRebornCostTZL(i64 mapId) const;
  i64 getRebornMonsterType(i64 mapId) const;

  // new maps
  void openMapOpenView(i64 mapId);

  // boxes of the dragon villa; n is the boss's place in its list, from 1
  std::pair<double, double> isInShenLongBoxTime(i64 n) const;  // when the box appears and when it disappears
  bool isShenLongBoxInATimeArea(i64 n, double time) const;
  bool isHaveShowShenLongBox(i64 n) const;  // whether the box lies there
  bool isHaveGetShenLongBox(i64 n) const;   // whether the player has taken it
  bool getIsCanGetShenLongBox(i64 n) const { return isHaveShowShenLongBox(n) && !isHaveGetShenLongBox(n); }
  bool getShenLongBoxRed() const { return state.villaBoxRed; }
  bool checkShangGuBossRed();

  // public bosses of the temple
  const std::vector<CampRank>& getPublicRankData(i64 mapId) const;  // the most damage first
  i64 getMyPublicOrder(i64 mapId) const;                            // the player's rank by damage; 0: none
  i64 getSdBfBossId() const { return state.publicBoss; }            // the public boss of the player's camp
  bool checkPublicBossRed();

  // high-drop bosses
  void showTipsGBBossSuc();  // shows the prize of the last fight
  bool updateGBBossTipsShow(i64 mapId);
  void setGBBossTipsShow(bool visible, i64 boss = 0);
  void openWantedTaskPreview(i64 mapId);

 private:
  void battle_boss_flush(const s2c::battle_boss_flush& m);
  void mirror_map_state(const s2c::mirror_map_state& m);
  void sync_boss_survive_nums(const s2c::sync_boss_survive_nums& m);
  void sync_elite_survive_nums(const s2c::sync_elite_survive_nums& m);
  void sync_need_item_type(const s2c::sync_need_item_type& m);
  void high_boss_prize(const s2c::high_boss_prize& m);
  void endResult();
  void temple_camp_rank_info(const s2c::temple_camp_rank_info& m);
  void temple_camp_personal_rank_info(const s2c::temple_camp_personal_rank_info& m);
  void onSynchronised(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onModule(const Event::ModuleInfoChange& e);
  void onMap(const Event::MapChange& e);
  void onEntry(const Event::FirstEnterGameEnd&);
  bool answerNotice(const Ask::getMonsterNotice& q) { return isNoticeOn(q.boss); }
  void tickNotice(const Ask::setMonsterNotice& q) { setTheBossFreshData({q.boss}, {q.on ? 0 : 1}); }
  bool isBossBeaten(const Ask::isBossBeaten& q) { return getBossRefreshTime(q.boss) > 0; }
  std::string getBossesOfVip(const Ask::getBossesOfVip& q);
  void addRedDots();
  void awaitOwnBoss();
  void judgeSoon(BossType kind);  // judges this kind's notices once for all changes of the moment, since a login brings many
  void setMonsterNotice(i64 boss, const BossMapData& map, bool on);
  void checkShowMapOpen(RoleAttribute attribute);
  void updatePrizeStorage();

  struct State {
    size_t stored = 0;                          // how many prizes wait for room in the bag
    Numbers refresh, mirror, alive, freeEntry;  // refresh, mirror: by boss; alive: by monster type; freeEntry: by map
    std::map<i64, Numbers> elites;              // living elites, by map and look
    std::map<i64, std::set<i64>> red;           // bosses that wait for the player, by kind
    std::set<BossType> changed;                 // kinds whose notices have to be judged again
    Timer ownBossBack;
    bool mapsReady = false;
    std::map<i64, std::vector<CampRank>> ranks;  // by map
    i64 publicBoss = 0, publicBossServer = 0;
    bool villaBoxRed = false, villaShown = false;
    std::optional<Open::TipsGBBossSuc> prize;
    Timer prizeEnds;
  } state;  // what the server has sent
  struct Wish {
    i64 clickedMap = 0, toRevive = 0;
    i64 touredMap = 0;
    std::set<i64> visited;         // bosses of touredMap that the player has visited
    std::function<void()> setOut;  // starts the walk to a boss
    Timer move;                    // calls setOut after a delay, or after the next change of map
  } wish;                          // what the player wants
  JudgedEach<bool> mayEnter{[](i64 map) { return bool(checkEnterBossMapLevel(map)); }};
  Debounce judgeChanged{this, 0, [this] {
                          for (auto kind : std::exchange(state.changed, {})) updateMonsterNoticeRed(kind);
                        }};
  Debounce storageChanged{this, 0.2, [this] { updatePrizeStorage(); }};
};
