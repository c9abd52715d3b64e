#pragma once
#include <set>

#include "core/run/controller.h"
#include "qngame/dungeons/BossSystem/BossEntry.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Judged.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/NpcView/messages.h"

/// How much damage a player has done to a public boss.
struct CampRank {
  i64 id;
  Written name;
  i64 score;
};
/// The place of a boss on the player's map.
struct BossPlace {
  i64 monster_id = 0;  // 0: there is no boss left to go to
  i64 map_id = 0, x = 0, y = 0;
  i64 index = 0;  // the number of its place among the map's points, from 1
};

/// Keeps what the server has sent about bosses and which of them bring a notice, and leads the player to bosses. BossMaps.h has the maps,
/// BossEntry.h the requirements for entering them.
class BossSystemController : public BaseController {
 public:
  BossSystemController();
  void reset() override {
    state = {};
    wish = {};
  }
  void userInfoReset() override;
  void gameStartCallback() override { send_query_battle_boss(); }
  void reconnect() override { send_query_battle_boss(); }

  // the state of bosses
  i64 getBossRefreshTime(i64 boss) const;   // a BossState, or the time when it revives
  i64 getGRBossRefashTime(i64 boss) const;  // when a personal boss revives; 0 if it is alive
  bool checkGRBossIsLive(i64 boss) const { return !getGRBossRefashTime(boss); }
  i64 getRefashBossNum(std::span<const i64> bosses) const;  // how many of them are alive
  i64 getAliveBossNum(std::span<const i64> types) const;    // how many are alive by the last answer to queryBossNumsWithMapId()
  i64 getMapJinYingNum(i64 mapId, i64 look) const;          // how many elites with that look are alive
  bool getShenYuanBossInfo(i64 n) const;                    // whether the player has ever beaten the n-th abyss boss
  void send_query_battle_boss();
  void queryBossNumsWithMapId(i64 mapId);
  void query_elite_survive_nums(i64 mapId);
  void clearBossNumData() { state.alive = {}; }
  void clearMirroMonsterTime() { state.mirror = {}; }
  bool needsNoScroll(i64 mapId) const { return state.freeEntry[mapId]; }  // by the last answer to query_need_item_type

  // notices: the player chooses bosses, and learns when they are back
  bool isNoticeOn(i64 boss) const;
  void setTheBossFreshData(const List& bosses, const List& values);  // values: a BossNoticeChoice for each
  bool check_is_show_noticRed(BossType kind, i64 boss) const;        // whether this boss is back and waits for the player
  bool checkRedByBossType(BossType kind) const;                      // whether any boss of this kind waits for the player
  void updateMonsterNoticeRed(BossType kind);                        // judges again which bosses of this kind wait
  // If another high-drop boss has become the hardest that the player may fight: switches its notice on, and those of the others off.
  void updateMonsterNoticeTuiJianRed(BossType kind);

  // whether these badges of the boss pages are lit (CheckFunction.tsv)
  bool checkGrBossRed() const;      // personal bosses
  bool checkGBRed() const;          // high-drop bosses
  bool checkZhuZaiBossRed() const;  // the continent's rulers
  bool checkXyRed(i64 kind) const;  // bosses of reincarnation or of the combo set
  bool checkSyBossRed1() const;     // the divine domain: the box of today's wanted boss waits
  bool checkSyBossRed2();           // the demon realm: the player can fight its guard, or the box of today's wanted boss waits
  bool checkSyBossRed3();           // the samsara dream: the player can fight its guard
  bool checkSDBossRed() const;      // the temple: a box waits
  bool checkSGBossRed() const;      // the ancient ruins: the player can open the chaos
  bool checkTqBossRed() const;      // bosses for VIPs and for holders of the month card
  bool checkShangGuBossRed();       // the dragon villa: one of its bosses is alive, or the box waits
  bool checkPublicBossRed();        // the temple: the public boss of the player's camp is alive

  std::optional<i64> getWantedState(i64 boss) const;  // the WantedBoxState of today's wanted boss; nothing for other bosses

  // the hall and the ways to bosses
  void closeBossPanelView();
  // opens the page of this kind; keys: what the page selects, mostly the level of a boss
  void gotoBossPanel(BossType kind, const List& keys = {});
  void setBossMapClickId(i64 mapId) { wish.clickedMap = mapId; }  // the NPC shows this map first when the player arrives
  i64 getBossMapClickId() const { return wish.clickedMap; }
  // the next of these bosses on the player's tour of the map, which visits each of them once a round; nothing on a map without points
  std::optional<BossPlace> findNeerByRoleBoss(std::span<const i64> bosses);
  void setHaveReachIndex(i64 boss);  // marks the boss as visited
  // sends the player to the cell after `delay` seconds or, if the map changes meanwhile, soon after that; then calls afterWalk
  void delayToFindBoss(i64 mapId, i64 x, i64 y, std::function<void()> afterWalk, double delay = 3);

  // reviving bosses
  // asks the player whether to revive this boss; mapId 0: the player's map; monsterType 0: the map's first boss
  void dealTheBossReborn(i64 mapId = 0, i64 monsterType = 0);
  void setSpecialReborn(i64 boss) { wish.toRevive = boss; }
  void dealTheBossReborn1();                  // asks whether to revive the boss of setSpecialReborn()
  bool isNeedShowTheLightCircle() const;      // whether the player can revive another boss today
  i64 getRebornMonsterType(i64 mapId) const;  // the map's first boss; 0: none
  i64 getRebornCostTZL(i64 mapId) const;      // how many challenge tokens it takes to revive the map's first boss

  // new maps
  void openMapOpenView(i64 mapId);                                    // announces the map, and no earlier one that still waits
  i64 getNewMapsAnnounced() const { return state.newMapsAnnounced; }  // how many since the login

  // the dragon villa, and the boxes of its bosses; n is the boss's place in the villa's list, from 1
  bool isVillaBossAlive(const BossSystemConst::VillaBoss& boss) const;
  struct BoxResets {
    double last, next;
  };
  BoxResets isInShenLongBoxTime(i64 n) const;               // the last and the next morning reset, when the box disappears
  bool isShenLongBoxInATimeArea(i64 n, double time) const;  // whether the time lies between these two resets
  bool isHaveShowShenLongBox(i64 n) const;                  // whether the box lies in the villa
  bool isHaveGetShenLongBox(i64 n) const;                   // whether the player has taken it
  bool getIsCanGetShenLongBox(i64 n) const { return isHaveShowShenLongBox(n) && !isHaveGetShenLongBox(n); }
  bool getShenLongBoxRed() const { return state.villaBoxRed; }

  // public bosses of the temple
  const std::vector<CampRank>& getPublicRankData(i64 mapId) const;  // the most damage first
  i64 getMyPublicOrder(i64 mapId) const;                            // the player's rank by damage; 0: none
  i64 getSdBfBossId() const { return state.publicBoss; }            // the public boss of the player's camp

  // high-drop bosses
  void showTipsGBBossSuc();  // shows the prize of the last fight
  // announces the map's boss if it is alive, brings a notice and can be fought by the player; returns whether all that is so
  bool updateGBBossTipsShow(i64 mapId);
  // shows or hides the announcement that this boss is back; players below the third turn see none
  void setGBBossTipsShow(bool visible, i64 boss = 0);
  void openWantedTaskPreview(i64 mapId);

 private:
  void battle_boss_flush(const s2c::battle_boss_flush& m);
  void announceSoon(const List& maps);
  void mirror_map_state(const s2c::mirror_map_state& m);
  void sync_boss_survive_nums(const s2c::sync_boss_survive_nums& m);
  void sync_elite_survive_nums(const s2c::sync_elite_survive_nums& m);
  void sync_need_item_type(const s2c::sync_need_item_type& m);
  void high_boss_prize(const s2c::high_boss_prize& m);
  void closeResultSoon();
  void temple_camp_rank_info(const s2c::temple_camp_rank_info& m);
  void temple_camp_personal_rank_info(const s2c::temple_camp_personal_rank_info& m);
  void onSynchronised(const Event::BagMoudel_SynchroEnd& e);
  void onItems(const Event::UpdateItemEnd& e);
  void onPlayer(const Event::PlayerDataUpdate& e);
  void onModule(const Event::ModuleInfoChange& e);
  void onMap(const Event::MapChange& e);
  void onEntry(const Event::FirstEnterGameEnd&);
  bool answerNotice(const Ask::getMonsterNotice& q) { return isNoticeOn(q.boss); }
  void chooseNotice(const Ask::setMonsterNotice& q) { setTheBossFreshData({q.boss}, {q.on ? BOSS_NOTICE_ON : BOSS_NOTICE_OFF}); }
  bool isBossBeaten(const Ask::isBossBeaten& q) { return getBossRefreshTime(q.boss) > 0; }
  std::string getBossesOfVip(const Ask::getBossesOfVip& q);
  std::string getWayToBosses(const Ask::getWayToBosses& q);
  i64 getLevelWithinReach(const Ask::getLevelWithinReach& q);
  void addRedDots();
  void awaitOwnBoss();
  void judgeNoticesSoon(BossType kind);  // judges this kind's notices once for all changes of the moment, since a login brings many
  void setMonsterNotice(i64 boss, const BossMapData& map, bool wantsNotice);  // judges whether the boss waits for the player
  void checkShowMapOpen(RoleAttribute attribute);
  void updatePrizeStorage();

  struct State {
    size_t stored = 0;                           // how many items are in the storage of boss prizes
    Numbers refresh;                             // by boss: its BossState, or the time when it revives
    Numbers mirror;                              // the states of the bosses on the player's own copy of a map, until the player leaves it
    Numbers alive;                               // by monster type: how many are alive
    Numbers freeEntry;                           // by map: whether the player needs no scroll
    std::map<i64, Numbers> elites;               // living elites, by map and look
    std::map<i64, std::set<i64>> red;            // bosses that wait for the player, by kind
    std::set<BossType> changed;                  // kinds whose notices have to be judged again
    Timer ownBossBack;                           // runs until the next personal boss is back
    i64 newMapsAnnounced = 0;                    // how many new maps were announced
    bool mapsReady = false;                      // whether the server has sent which maps were announced
    std::map<i64, std::vector<CampRank>> ranks;  // by map
    i64 publicBoss = 0;                          // the public boss of the player's camp; 0: not known yet
    i64 publicBossServer = 0;                    // the server for which publicBoss was worked out
    bool villaBoxRed = false;                    // whether the villa's box waits for the player
    bool villaShown = false;                     // whether the main screen invites to the villa
    std::optional<Open::TipsGBBossSuc> prize;    // the prize of the last fight against a high-drop boss
    Timer prizeEnds;                             // closes the window with this prize
  } state;                                       // what the server has sent, and what follows from it
  struct Wish {
    i64 clickedMap = 0;            // chosen in the boss hall: the NPC shows this map first
    i64 toRevive = 0;              // the boss that dealTheBossReborn1() asks about
    i64 touredMap = 0;             // the map on which the player goes from boss to boss
    std::set<i64> visited;         // bosses of touredMap that the player has visited
    std::function<void()> setOut;  // starts the walk to a boss
    Timer untilSetOut;             // calls setOut after a delay, which begins anew when the player comes to another map
  } wish;                          // what the player wants
  JudgedEach<bool> mayEnter{[](i64 map) { return bool(checkEnterBossMapLevel(map)); }};
  Debounce startJudging{this, 0, [this] {
                          for (auto kind : std::exchange(state.changed, {})) updateMonsterNoticeRed(kind);
                        }};
  Debounce storageChanged{this, 0.2, [this] { updatePrizeStorage(); }};
};
