#include <random>

#include <gtest/gtest.h>
#include "core/account/connection.h"
#include "core/ask/corequestions.h"
#include "core/data/gamedata.h"
#include "core/path/math.h"
#include "core/ui/gamescene.h"
#include "core/update/downloadextlogic.h"
#include "core/update/places.h"
#include "platform/art/shapes.h"
#include "platform/draw/pictures.h"
#include "platform/os/audio.h"
#include "platform/os/files.h"
#include "platform/os/resourceloader.h"
#include "platform/widget/screen.h"
#include "playing.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/SkillData.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/tips/changeTipController.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/Scene/DropController.h"
#include "qngame/world/Scene/FightStage.h"
#include "qngame/world/Scene/GroundEffects.h"
#include "qngame/world/Scene/MapUtil.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/TargetController.h"
#include "qngame/world/Scene/view/RisingWords.h"
#include "qngame/world/Scene/view/SceneNames.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"
#include "qngame/world/Skill/SkillConsts.h"

constexpr i64 sweep = MAGICWARRIOR_FAN, fireBolt = MAGICMAGA_SLP;
struct Field : Playing {
  static constexpr i64 map = 999, me = 7;  // `map` is the test ground
  static constexpr i64 thisMap = 0;        // for walks on the map where the player is
  static constexpr i64 snake = 1010001, wolf = 1010002, zombieLord = 1040200, coralQueen = 1100200;  // monsters; the last two are bosses
  SceneController& scene = the<SceneController>();
  Field() {
    the<MainPlayData>().playerId = me;
    the<AIController>().gameStartCallback();
    enter(map);
  }
  void enter(i64 where) {
    server(s2c::enter_map{.map_id = where, .template_id = where, .rules = 0});
    appear(me, ACTOR_PLAYER, 0, {30, 10});
  }
  void appear(i64 id, ActorKind kind, i64 config, MapCell at, i64 hp = 100) {
    server(s2c::actor_info{
        .role_id = id, .kind = kind, .config_id = config, .pos_x = at.x, .pos_y = at.y, .hp = hp, .max_hp = 100, .level = 1, .look = 11});
  }
  void die(i64 id) { server(s2c::actor_hurt{id, me, 100, DAMAGE_NORMAL, 0}); }
  MapPoint placeOf(MapCell c) { return MapUtil::getPixelByGrid(map, c); }
  SceneController::WhenDone noteArrival(std::string name) {
    return [this, name](bool wasThere) { arrivals.push_back(name + (wasThere ? ": was already there" : "")); };
  }
  std::vector<std::string> arrivals;
  using Arrivals = std::vector<std::string>;
};

TEST_F(Field, cellsAndPlacesAgree) {
  for (MapCell c : {MapCell{0, 0}, {83, 107}, {30, 10}}) EXPECT_EQ(MapUtil::getGridByPixel(map, placeOf(c)), c);
  EXPECT_GT(placeOf({5, 3}).y, placeOf({5, 4}).y);  // rows are counted downwards, places upwards
}
TEST_F(Field, aPlayerKeepsTheirClothesAtANewLevel) {
  server(s2c::actor_look{me, {LOOK_BODY, LOOK_WEAPON}, {2050061, 1010011}});
  appear(me, ACTOR_PLAYER, 0, {30, 10}, 90);  // at a new level, the server sends the player again
  EXPECT_EQ(scene.getMainPlayerSo()->getLook(LOOK_WEAPON), 1010011);
  EXPECT_EQ(scene.getMainPlayerSo()->getBodyModelId(), 2050061);
}
TEST_F(Field, onlyAWalkToAnotherPlaceReplacesTheOneBefore) {
  constexpr MapCell firstGoal{30, 14};
  constexpr MapCell newGoal{34, 12};
  scene.mainPlayerMoveTo(thisMap, placeOf(firstGoal), noteArrival("first"));
  step(0.5);
  EXPECT_TRUE(scene.getMainPlayerIsMoving());
  scene.mainPlayerMoveTo(thisMap, placeOf(newGoal), noteArrival("new"));
  step(0.1);
  size_t cells = sent<c2s::move>().size();  // the client sends a message for each cell
  for (int frame = 0; frame < 40; ++frame) {
    scene.mainPlayerMoveTo(thisMap, placeOf(newGoal), noteArrival("new"));
    step(0.05);
  }
  cells += sent<c2s::move>().size();
  EXPECT_LE(cells, 7u) << "the same request must not begin the walk anew";
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), newGoal);
  EXPECT_EQ(arrivals.front(), "new");
}
TEST_F(Field, anArrivalIsReportedOnlyAfterTheCall) {
  constexpr MapCell goal{34, 12};
  scene.mainPlayerMoveTo(thisMap, placeOf(goal));
  step(3);
  ASSERT_EQ(scene.getMainPlayerVo()->getGridPos(), goal);
  scene.mainPlayerMoveTo(thisMap, placeOf(goal), noteArrival("again"));
  EXPECT_EQ(arrivals, Arrivals()) << "the caller may not be ready yet, even if the player is already there";
  step(0.1);
  EXPECT_EQ(arrivals, Arrivals{"again: was already there"});
}
TEST_F(Field, aDiagonalWayTakesNoMoreStepsThanItsLongerSide) {
  const MapCell to{37, 15};  // from {30, 10}, where the player appears
  scene.mainPlayerMoveTo(thisMap, placeOf(to));
  step(5);
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), to);
  EXPECT_EQ(sent<c2s::move>().size(), 7u);
}
TEST_F(Field, eachMapHasItsMusic) {
  constexpr i64 road = 104, forest = 113, snow = 121, heights = 149, goldVault = 444;
  const auto& music = the<AudioPlayerManager>().music();
  std::set<std::string> heard;
  for (i64 land : {mainTown, road, forest, snow, heights}) {
    enter(land);
    heard.insert(music);
  }
  EXPECT_EQ(heard.size(), 5u);
  EXPECT_FALSE(heard.contains(""));
  enter(goldVault);
  EXPECT_EQ(music, "audio/camp.ogg") << "there is nobody to fight in the vault";
  ask(Ask::onBackLogin{});
  step(10);
  EXPECT_EQ(music, "audio/login.ogg");
}
TEST_F(Field, theMusicOfABossPlaysFromTheFirstBlowToTheFall) {
  constexpr i64 heights = 149, boss = 20;
  const auto& music = the<AudioPlayerManager>().music();
  enter(heights);
  const std::string musicOfMap = music;
  appear(boss, ACTOR_MONSTER, zombieLord, {30, 12});
  scene.setMainPlayerTargetId(boss);
  step(4);
  EXPECT_EQ(music, musicOfMap) << "the boss hasn't been struck yet";
  server(s2c::actor_hurt{boss, me, 10, DAMAGE_NORMAL, 90});
  step(4);
  EXPECT_EQ(music, "audio/boss.ogg");
  die(boss);
  scene.setMainPlayerTargetId(0);
  step(10);
  EXPECT_EQ(music, musicOfMap);
}
TEST_F(Field, theMusicOnABossesOwnMapFollowsTheFight) {
  constexpr i64 heights = 149, ownBossLand = 381, bossOfHeights = 21, boss = 22;
  const auto& music = the<AudioPlayerManager>().music();
  enter(heights);
  appear(bossOfHeights, ACTOR_MONSTER, zombieLord, {30, 12});
  scene.setMainPlayerTargetId(bossOfHeights);
  server(s2c::actor_hurt{bossOfHeights, me, 10, DAMAGE_NORMAL, 90});
  step(4);
  EXPECT_EQ(music, "audio/boss.ogg");

  enter(ownBossLand);
  EXPECT_EQ(music, "audio/battle.ogg");
  appear(boss, ACTOR_MONSTER, zombieLord, {30, 12});
  scene.setMainPlayerTargetId(boss);
  EXPECT_EQ(music, "audio/boss.ogg") << "here, it begins before the first blow";
  die(boss);
  server(s2c::fight_state{.isOver = true});
  step(4);
  EXPECT_EQ(music, "audio/boss.ogg") << "the music continues while the player gathers the loot";
  step(6);
  EXPECT_EQ(music, "audio/camp.ogg") << "nobody is left to fight";
}
TEST_F(Field, aMonsterTurnsToItsFirstAttacker) {
  appear(8, ACTOR_HERO, 0, {30, 14});
  appear(20, ACTOR_MONSTER, zombieLord, {30, 12});
  EXPECT_EQ(scene.getActorSo(20)->getDirStateConst(), DIRECTION_DOWN);
  server(s2c::actor_hurt{20, me, 10, DAMAGE_NORMAL, 90});
  EXPECT_EQ(scene.getActorSo(20)->getDirStateConst(), DIRECTION_UP);
  server(s2c::actor_hurt{20, 8, 10, DAMAGE_NORMAL, 80});
  EXPECT_EQ(scene.getActorSo(20)->getDirStateConst(), DIRECTION_UP);  // the monster doesn't turn again and again between two attackers
}
TEST_F(Field, aMonsterCloseByFacesThePlayer) {
  appear(20, ACTOR_MONSTER, zombieLord, {30, 12});  // below the player
  step(0.1);
  EXPECT_EQ(scene.getActorSo(20)->getDirStateConst(), DIRECTION_UP);
  server(s2c::actor_move{20, 32, 10, 400});  // to the player's right
  step(0.1);
  EXPECT_EQ(scene.getActorSo(20)->getDirStateConst(), DIRECTION_LEFT);
}
TEST_F(Field, aFasterActorArrivesSooner) {
  const auto walk = [&](MapCell to) {
    double seconds = 0;
    scene.mainPlayerMoveTo(thisMap, placeOf(to));
    do {
      step(0.05);
      seconds += 0.05;
    } while (scene.getMainPlayerIsMoving());
    return seconds;
  };
  const double usual = walk({30, 18});                                       // from {30, 10}, and back again
  server(s2c::role_attributes{OfPlayer, {i64(Attr::move_speed)}, {10000}});  // ten-thousandths: twice as fast
  EXPECT_NEAR(walk({30, 10}), usual / 2, 0.15);
}
/// The player must move equally far in each frame. Otherwise the map would stutter whenever a step ends within a frame.
TEST_F(Field, thePlayerWalksEvenly) {
  constexpr double frame = 0.05, cellHigh = 32, stepTime = 0.25;  // seconds and pixels
  constexpr double faster = 1.1;                                  // an attribute of 1000 ten-thousandths
  server(s2c::role_attributes{OfPlayer, {i64(Attr::move_speed)}, {1000}});
  scene.mainPlayerMoveTo(thisMap, placeOf({30, 18}));
  step(frame);
  auto last = scene.getMainPlayerPosition();
  const double usual = cellHigh / stepTime * faster * frame;
  for (int frames = 0; frames < 30; ++frames) {
    step(frame);
    const auto now = scene.getMainPlayerPosition();
    ASSERT_NEAR(Math::distance(last, now), usual, 0.01) << frames;
    last = now;
  }
}
TEST_F(Field, interruptedWalksHaveNoFurtherEffect) {
  const std::pair<const char*, std::function<void()>> ways[] = {
      {"clearMove", [&] { scene.clearMove(); }},
      {"doIdle", [&] { scene.getMainPlayerSo()->doIdle(); }},
      {"path dropped", [&] { scene.getMainPlayerSo()->stopMovePathAndNoIdle(); }},
      {"death and the town",
       [&] {
         die(me);
         enter(mainTown);
       }},
      {"another map", [&] { enter(mainTown); }},
      {"logged out", [&] { scene.leaveScene(); }},
  };
  for (auto& [name, stop] : ways) {
    enter(map);
    scene.mainPlayerMoveTo(thisMap, placeOf({30, 20}), noteArrival("walk"));
    step(0.6);
    stop();
    step(5);
    EXPECT_EQ(arrivals, Arrivals()) << name;
    EXPECT_FALSE(scene.getMainPlayerIsMoving()) << name;
  }
}
TEST_F(Field, aWalkContinuesAfterAFallAndARevival) {
  scene.mainPlayerMoveTo(thisMap, placeOf({30, 20}), noteArrival("walk"));
  step(0.6);
  die(me);
  step(5);
  EXPECT_EQ(arrivals, Arrivals());
  server(s2c::actor_revive{me, 100});
  step(5);
  EXPECT_EQ(arrivals, Arrivals{"walk"});
}
TEST_F(Field, aWalkWaitsForTheConnection) {
  scene.mainPlayerMoveTo(thisMap, placeOf({30, 20}), noteArrival("walk"));
  step(0.6);
  scene.disconnect();
  const auto at = scene.getMainPlayerVo()->getGridPos();
  step(3);
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), at);
  scene.userInfoReset();
  step(1);
  enter(map);
  step(5);
  EXPECT_EQ(arrivals, Arrivals{"walk"});
}
/// If the server is far away, the data of the next map comes some frames after the last map has gone.
TEST_F(Field, theLastMapIsShownUntilTheNextOneComes) {
  const std::string file = the<Files>().getWritablePath() / "land.png";
  const auto look = [&] {
    the<Screen>().savePicture(file);
    return *Files::readAt(file);
  };
  the<Pictures>().worksInBackground = true;  // as on a player's screen
  for (const bool isLineLost : {true, false}) {
    step(0.1);
    const auto land = look();
    if (isLineLost)
      scene.userInfoReset();
    else
      server(s2c::enter_map{mainTown, mainTown, 0});
    step(0.1);
    EXPECT_EQ(look(), land) << isLineLost;
    enter(map);
    the<GameScene>().letGo();  // as soon as the new map can be drawn, the last one fades
    step(1);
  }
}
/// A server other than the local one may send the map, and who is on it, before it sends the player's id.
TEST_F(Playing, theMapIsShownOnceThePlayersIdIsKnown) {
  constexpr i64 me = 7;
  const auto left = [] { return the<GameScene>().layer(GameScene::Actors).getWorldRect().x; };
  const float before = left();
  server(s2c::enter_map{mainTown, mainTown, 0});
  server(s2c::actor_info{.role_id = me, .kind = ACTOR_PLAYER, .pos_x = 50, .pos_y = 50});
  server(s2c::role_info{.role_id = me});
  step(0.1);
  EXPECT_NE(left(), before);
}
/// The local server revives players while they are away. Other servers needn't do so, and may send the map before role_info.
TEST_F(Field, aReturningDeadPlayerMayRise) {
  constexpr i64 unknown = 8, noLife = 0;  // unknown: the client learns only from role_info that this is its player
  server(s2c::enter_map{map, map, 0});
  appear(unknown, ACTOR_PLAYER, 0, {30, 10}, noLife);
  server(s2c::role_info{.role_id = unknown});
  server(s2c::enter_game_end{});
  step(2);
  click("DeadView", "btnHere");
  EXPECT_EQ(sent<c2s::reborn>().size(), 1u);
}
/// Here, the picture of the map in assets/map/ has a white band on the row where the player stands. The band must be seen on that row only,
/// and continue beyond the map's edge.
TEST_F(Field, aPictureOfAMapFitsItsCells) {
  const auto& land = MapUtil::getMapConfigData(map);
  const MapCell at{1, 50};
  std::string painting = ::text("P6 1 %s 255 ", land.mapHeight);
  for (i64 row = 0; row < land.mapHeight; ++row) painting += row == at.y ? "\xff\xff\xff" : std::string("\xff\0\0", 3);
  Files::write(packagePath() / ::text("map/%s.jpg", getScene(map)->mapdoc), painting);
  enter(mainTown);
  enter(map);
  appear(me, ACTOR_PLAYER, 0, at);
  step(1);
  const auto file = the<Files>().getWritablePath() / "land.png";
  ASSERT_TRUE(the<Screen>().savePicture(file));
  const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> shown(the<ResourceLoader>().takeOrRead("land", file), SDL_FreeSurface);
  constexpr int beyond = 100, inside = 900;
  for (const int x : {beyond, inside})
    for (int row = -3; row <= 3; ++row) {
      const auto colour = shapes::row(shown.get(), shown->h / 2 + row * int(land.tileHeight))[x];
      EXPECT_NEAR(colour & 0xff, row ? 0 : 0xff, 9) << x << " " << row;
      EXPECT_GT(colour >> 16 & 0xff, 0xf0u) << x << " " << row;
    }
}
TEST_F(Field, aCommandReplacesTheWalkAfterTheNextStep) {
  scene.mainPlayerMoveTo(thisMap, placeOf({30, 30}), noteArrival("walk"));
  step(0.3);
  scene.addMainCommandFunc([this] { scene.mainPlayerMoveTo(thisMap, placeOf({31, 11}), noteArrival("command")); });
  step(2);
  EXPECT_EQ(arrivals, Arrivals{"command"});
}
TEST_F(Field, thePlayerWalksUntilTheSkillReachesTheEnemy) {
  appear(50, ACTOR_MONSTER, snake, {30, 15});
  appear(51, ACTOR_MONSTER, wolf, {36, 10});
  EXPECT_EQ(the<TargetController>().getNearestMonster(), 50);
  EXPECT_EQ(the<TargetController>().getNearestMonsterById(wolf), 51);
  scene.playerSkillAttack(sweep, 50);
  EXPECT_EQ(scene.getMainPlayerTargetId(), 50);
  for (int i = 0; i < 100 && !scene.getMainPlayerSo()->isAttState(); ++i) step(0.05);
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), (MapCell{30, 14}));
  EXPECT_EQ(sent<c2s::attack>().size(), 1u);
  step(1);
  EXPECT_EQ(scene.getMainPlayerSo()->getStatesConsts(), States::Idle);
  die(50);
  EXPECT_EQ(scene.getMainPlayerTargetId(), 0);
  EXPECT_EQ(the<TargetController>().getNearestMonster(), 51);
  server(s2c::role_disappear{51});
  EXPECT_EQ(the<TargetController>().getNearestMonster(), 0);
}
TEST_F(Field, spellsAreCastFromWhereTheEnemyIsInSight) {
  appear(50, ACTOR_MONSTER, snake, {30, 18});
  scene.playerSkillAttack(fireBolt, 50);
  for (int i = 0; i < 100 && !scene.getMainPlayerSo()->isAttState(); ++i) step(0.05);
  EXPECT_EQ(sent<c2s::attack>().size(), 1u);
  EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), (MapCell{30, 13}))
      << "five cells from the enemy, the farthest at which both are in sight";
}
TEST_F(Field, anApproachingBossIsStruckFromADistance) {
  appear(50, ACTOR_MONSTER, coralQueen, {30, 22});
  scene.playerSkillAttack(fireBolt, 50);
  step(0.1);
  const MapCell closer{30, 17};
  server(s2c::actor_move{50, closer.x, closer.y, 0});
  for (int i = 0; i < 100 && !scene.getMainPlayerSo()->isAttState(); ++i) step(0.05);
  EXPECT_EQ(sent<c2s::attack>().size(), 1u);
  EXPECT_GE(cellsBetween(scene.getMainPlayerVo()->getGridPos(), closer), 4);
}
/// A touch on a name must count for its owner, too. In a crowd, a touch on actors that can't be used must count for the ground behind them.
TEST_F(Field, touchesIgnoreActorsThatCannotBeUsed) {
  constexpr i64 passerBy = 8, foe = 9;
  appear(passerBy, ACTOR_PLAYER, 0, {26, 10});
  appear(foe, ACTOR_MONSTER, snake, {34, 10});
  const auto touch = [](Brush::Place at) {
    dispatch(Event::TouchEvent{Touch::Began, at.x, at.y});
    dispatch(Event::TouchEvent{Touch::Ended, at.x, at.y});
  };
  const auto bodyOf = [&](i64 who) { return Brush::Place{footOf(*scene.getActorSo(who)).x, footOf(*scene.getActorSo(who)).y - 20}; };
  touch(bodyOf(passerBy));
  step(0.1);
  EXPECT_TRUE(scene.getMainPlayerIsMoving());
  EXPECT_EQ(scene.getMainPlayerTargetId(), 0);
  scene.clearMove();
  for (const bool byName : {false, true}) {
    scene.setMainPlayerTargetId(0);
    constexpr Brush::Place name{3000, 40};
    the<SceneNames>().noteOwner(foe, Rect{name.x, name.y}.grown(20));
    touch(byName ? name : bodyOf(foe));
    EXPECT_EQ(scene.getMainPlayerTargetId(), foe) << byName;
  }
}
TEST_F(Field, theTitleOfTheHeroNeverHidesTheirName) {
  constexpr i64 hero = 8, foe = 50;
  server(s2c::actor_info{
      .role_id = hero, .kind = ACTOR_HERO, .pos_x = 34, .pos_y = 13, .hp = 100, .max_hp = 100, .level = 1, .look = 11, .owner_id = me});
  the<MainHeroData>().jingJieLevel = 1;
  appear(foe, ACTOR_MONSTER, snake, {34, 11});  // its name leaves room for that of the hero, but not for the title, too
  scene.setMainPlayerTargetId(foe);
  step(1);
  the<Screen>().savePicture(the<Files>().getWritablePath() / "map.png");  // draws the map
  const auto& shown = *scene.getActorSo(hero);
  const auto foot = footOf(shown);
  EXPECT_EQ(the<SceneNames>().ownerAt({foot.x, foot.y - heightOf(shown) - 20}), hero);
}
/// A new picture of a monster must also count while the monster is in sight.
TEST_F(Field, aGiantIsAsLargeAsItsPicture) {
  constexpr i64 giant = 50;
  constexpr float high = 200;
  const auto pictures = the<Files>().getWritablePath() / "package/model/1";
  const auto downloadRedSquareAsPicture = [&] {
    std::filesystem::create_directories(pictures);
    Widget& square = the<Screen>().getRoot().add(std::make_unique<Widget>());
    square.setSize(high, high);
    square.background = Color::RED;
    the<Screen>().savePicture(pictures / "stand_0.png", &square);
    square.removeSelf();
    dispatch(Event::DownloadEnd{"model/1/stand_0.png"});
  };
  the<ConfigManager>().replace(
      "frame", "id:i\tresid:i\toffsetX:i?\toffsetY:i?\n11\t1\n");  // the look that appear() gives, 11, has its pictures in model/1
  appear(giant, ACTOR_MONSTER, snake, {34, 13});
  step(1);
  downloadRedSquareAsPicture();
  the<Screen>().savePicture(pictures / "seen.png");  // draws the whole screen: the new picture is measured when it is first drawn

  EXPECT_EQ(heightOf(*scene.getActorSo(giant)), high) << "its name and life bar stand right above it";
  const auto foot = footOf(*scene.getActorSo(giant));
  dispatch(Event::TouchEvent{Touch::Began, foot.x, foot.y - high + 5});
  EXPECT_TRUE(the<AIController>().isKillTarget(giant));
}
/// The corpse of a boss lies there for half a minute, as large as the boss was. The player must still be able to touch enemies behind it.
TEST_F(Field, aCorpseHidesNobodyFromATouch) {
  constexpr i64 foe = 9, boss = 50, noLife = 0;
  auto& ai = the<AIController>();
  const auto touch = [&](i64 who) {
    const auto at = footOf(*scene.getActorSo(who));
    dispatch(Event::TouchEvent{Touch::Began, at.x, at.y - 20});
    dispatch(Event::TouchEvent{Touch::Ended, at.x, at.y - 20});
  };
  appear(foe, ACTOR_MONSTER, snake, {34, 11});
  appear(boss, ACTOR_MONSTER, coralQueen, {34, 13}, noLife);
  server(s2c::corpse_info{.role_id = boss, .disappear_time = i64(the<GameData>().getCurServerTime()) + 30, .dug = false});
  const auto setDigsLeft = [&](i64 digs) { server(s2c::role_attrib{false, {ROLEATTRIB_DIG_TIMES}, {digs}}); };
  setDigsLeft(10);
  touch(foe);
  EXPECT_TRUE(ai.isKillTarget(foe));
  touch(boss);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_GET_DROP) << "the player digs through the corpse";

  setDigsLeft(0);
  touch(foe);
  EXPECT_TRUE(ai.isKillTarget(foe));
  touch(boss);
  EXPECT_EQ(ai.getAIStata(), AI_STATA_NONE);
  step(0.1);
  EXPECT_TRUE(scene.getMainPlayerIsMoving()) << "a player who may dig no more goes to the ground that was touched";
}
TEST_F(Field, theHuntGoesOnAfterATouchedCorpse) {
  constexpr i64 boss = 50;
  auto& ai = the<AIController>();
  const i64 leaves = i64(the<GameData>().getCurServerTime()) + 30;
  server(s2c::role_attrib{false, {ROLEATTRIB_DIG_TIMES}, {10}});
  for (const AIStata before : {AI_STATA_NONE, AI_STATA_ALL_MAP_HUNTER}) {
    enter(map);
    appear(boss, ACTOR_MONSTER, coralQueen, {34, 13}, 0);
    server(s2c::corpse_info{.role_id = boss, .disappear_time = leaves, .dug = false});
    ai.setAIState(before);
    const auto at = footOf(*scene.getActorSo(boss));
    // many players touch twice
    for (const auto phase : {Touch::Began, Touch::Ended, Touch::Began, Touch::Ended}) dispatch(Event::TouchEvent{phase, at.x, at.y - 20});
    step(0.2);
    ASSERT_EQ(ai.getAIStata(), AI_STATA_GET_DROP);
    server(s2c::corpse_info{.role_id = boss, .disappear_time = leaves, .dug = true});
    step(1);
    EXPECT_EQ(ai.getAIStata(), before);
  }
}
TEST_F(Field, theHuntGoesOnAfterGathering) {
  constexpr i64 chest = 50;
  auto& ai = the<AIController>();
  for (const AIStata before : {AI_STATA_NONE, AI_STATA_KILLLMONSTER}) {
    enter(map);
    appear(chest, ACTOR_INTERACTIVE, 5600002, {31, 10});
    ai.setAIState(before);
    const auto at = footOf(*scene.getActorSo(chest));
    // many players touch twice
    for (const auto phase : {Touch::Began, Touch::Ended, Touch::Began, Touch::Ended}) dispatch(Event::TouchEvent{phase, at.x, at.y - 10});
    step(0.3);
    ASSERT_FALSE(sent<c2s::active_mapinteractive>().empty());
    server(s2c::gathering{chest, 3000});
    EXPECT_EQ(ai.getAIStata(), AI_STATA_NONE);
    server(s2c::gathering{0, 0});
    EXPECT_EQ(ai.getAIStata(), before);
  }
}
/// The player stands on a drop for which the bag had no room. Since no step leads there, only a touch can take it.
TEST_F(Field, aTouchTakesADropBelowThePlayer) {
  constexpr i64 near = 50, far = 51;
  server(s2c::drop_info{near, 1011110, 1, 30, 10, me, 0});
  server(s2c::drop_info{far, 1011110, 1, 33, 10, me, 0});
  const auto at = footOf(*scene.getMainPlayerSo());
  dispatch(Event::TouchEvent{Touch::Began, at.x, at.y});
  dispatch(Event::TouchEvent{Touch::Ended, at.x, at.y});
  step(0.2);
  const auto asked = sent<c2s::pick_drop>();
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].drop_id, near);
}
/// Players who fight by hand must not be led to other enemies when the touched one has fallen. A hunt must go on afterwards.
TEST_F(Field, onlyAHuntGoesOnAfterATouchedEnemy) {
  constexpr i64 foe = 9;
  constexpr i64 calmLand = 751;  // auto-battle never starts there by itself
  auto& ai = the<AIController>();
  for (const auto& [land, hunts] : {std::pair(map, false), {map, true}, {calmLand, true}}) {
    enter(land);
    ai.setAIState(hunts ? AI_STATA_ALL_MAP_HUNTER : AI_STATA_NONE);
    appear(foe, ACTOR_MONSTER, snake, {32, 10});
    const auto at = footOf(*scene.getActorSo(foe));
    dispatch(Event::TouchEvent{Touch::Began, at.x, at.y - 20});
    dispatch(Event::TouchEvent{Touch::Ended, at.x, at.y - 20});
    ASSERT_TRUE(ai.isKillTarget(foe));
    die(foe);
    step(3);
    EXPECT_EQ(ai.getAIStata(), hunts ? AI_STATA_ALL_MAP_HUNTER : AI_STATA_NONE) << land;
  }
}
TEST_F(Field, sweepAndThrustCountTheirTargets) {
  i64 id = 50;
  for (MapCell c : {MapCell{31, 10}, {31, 9}, {31, 11}, {32, 10}, {30, 11}, {29, 10}}) appear(id++, ACTOR_MONSTER, snake, c);
  // a sweep hits the three cells in front of the player, a thrust the target and the cell behind it
  EXPECT_EQ(the<TargetController>().getBanYueNum(DIRECTION_RIGHT, placeOf({30, 10})), 3);
  EXPECT_EQ(the<TargetController>().getCiShaNum(DIRECTION_RIGHT, placeOf({31, 10})), 2);
}
TEST_F(Field, dropsThatThePlayerCannotGetAreIgnored) {
  constexpr i64 ofAnother = 1, own = 2, ofNobody = 3, far = 9999999999;  // far: a date in the far future
  const auto lie = [this](i64 id, i64 x, i64 owner) { server(s2c::drop_info{id, 60020001, 1, x, 10, owner, far}); };
  lie(ofAnother, 31, me + 1);
  lie(own, 32, me);
  lie(ofNobody, 34, 0);
  const auto nearest = [] { return the<TargetController>().getNearestDrop(BattleConsts::SERACH_TARGET_PIXELS); };
  EXPECT_EQ(nearest(), own);
  the<DropController>().setGet(own);  // the player has tried to take it, but it still lies there
  EXPECT_EQ(nearest(), ofNobody);
  server(s2c::drop_disappear{ofNobody, me});
  EXPECT_EQ(nearest(), 0);
  step(20);
  EXPECT_EQ(nearest(), own);  // after a while, the player tries again
}

TEST(FightStage, wordsOverASmallFigureStayOnTheStage) {
  TestClient client;
  Widget& node = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Panel, "stage"));
  node.setSize(260, 126);
  auto& stage = node.own<FightStage>();
  stage.say(stage.add({.body = 3112, .x = 190, .y = -38, .scale = 0.55f}), "-65000", Color::RED);
  const Widget& words = *node.children.back();
  while (node.children.size() > 1) {  // until the words have gone, and only the figure is left
    ASSERT_GE(words.y, 0);
    client.step(0.05);
  }
}
struct TwoFighters : testing::Test {
  TestClient client;
  Widget& node = addPanel();
  FightStage& stage = node.own<FightStage>();
  const i64 hero = stage.add({.body = 2050151, .weapon = 1011030, .x = 100, .y = 70, .direction = DIRECTION_RIGHT});
  const i64 monster = stage.add({.body = 3101, .x = 500, .y = 70, .direction = DIRECTION_LEFT});
  static Widget& addPanel() {
    Widget& panel = the<Screen>().getRoot().add(std::make_unique<Widget>(Widget::Kind::Panel, "stage"));
    panel.setSize(700, 400);
    return panel;
  }
};
TEST_F(TwoFighters, leaveNothingOfTheirSpells) {
  const Widget& heroOnStage = *node.children[0];
  const Widget& monsterOnStage = *node.children[1];
  const auto placeOf = [](const Widget& figure) { return figure.getWorldRect().x; };
  const float before = placeOf(heroOnStage);
  EXPECT_LT(before, placeOf(monsterOnStage));
  stage.cast(hero, monster, fireBolt);
  stage.say(monster, "-65000", Color::RED);
  EXPECT_EQ(node.children.size(), 4u) << "two figures, the flying spell, and the words";
  client.step(0.1);
  EXPECT_GT(placeOf(heroOnStage), before) << "the hero should step forward";
  client.step(0.3);
  EXPECT_EQ(monsterOnStage.getEffects().size(), 1u) << "the spell should have hit the monster";
  client.step(2);
  EXPECT_EQ(placeOf(heroOnStage), before);
  EXPECT_EQ(node.children.size(), 2u) << "only the figures";
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}
TEST_F(TwoFighters, shieldThemselvesAndNotTheEnemy) {
  const Widget& heroOnStage = *node.children[0];
  const Widget& monsterOnStage = *node.children[1];
  stage.cast(hero, monster, MAGIC_SHENLI);
  client.step(0.4);
  EXPECT_EQ(heroOnStage.getEffects().size(), 1u);
  EXPECT_TRUE(monsterOnStage.getEffects().empty());
}
TEST_F(TwoFighters, mayDisappearInTheMiddleOfAFight) {
  stage.cast(hero, monster, fireBolt);
  stage.remove(monster);  // while the spell flies
  client.step(1);
  stage.doAttack(hero);
  client.step(0.25);
  stage.clear();  // the blow would have ended in this frame
  client.step(0.1);
  EXPECT_TRUE(node.children.empty());
  EXPECT_THROW(stage.doAttack(hero), Error);
  EXPECT_EQ(client.errors(), std::vector<std::string>());
}

/// Whatever way is found, each of its cells must be free, and must be beside the one before or reached by a jump.
TEST_F(Field, stepsLeadOverFreeGround) {
  const auto& ground = MapUtil::getMapConfigData(map);
  std::mt19937 dice(3);
  const auto freeCellNear = [&](MapCell c, i64 reach) {
    MapCell at;
    do {
      at.x = c.x + i64(dice() % (2 * reach)) - reach;
      at.y = c.y + i64(dice() % (2 * reach)) - reach;
    } while (!ground.isTileCanWalk(at.x, at.y));
    return at;
  };
  constexpr MapCell middle{42, 54};
  for (int walks = 0; walks < 500; ++walks) {
    const MapCell from = freeCellNear(middle, 42);
    const MapCell to = freeCellNear(from, 12);
    server(s2c::actor_move{me, from.x, from.y, 0});
    sent<c2s::move>();  // forgets the earlier ones
    scene.mainPlayerMoveToByGrid(thisMap, to);
    do step(0.3);
    while (scene.getMainPlayerIsMoving());
    MapCell last = from;
    for (auto& m : sent<c2s::move>()) {
      const MapCell next{m.pos_x, m.pos_y};
      ASSERT_TRUE(ground.isTileCanWalk(next.x, next.y)) << from.x << "," << from.y << " to " << to.x << "," << to.y;
      const bool isNeighbour = cellsBetween(last, next) == 1;
      const bool isJump = ground.getGridGroup(last) != ground.getGridGroup(next);
      ASSERT_TRUE(isNeighbour || isJump);
      last = next;
    }
    EXPECT_EQ(last, to);
  }
}
TEST_F(Field, thePlayerWalksAroundTownspeople) {
  constexpr MapCell middle{22, 12};
  appear(20, ACTOR_NPC, 10101, middle);
  appear(21, ACTOR_NPC, 10102, {middle.x, middle.y + 1});
  for (int side = 0; side < DIRECTION_NIL; ++side) {
    const auto from = cellBeside(middle, Direction(side), 3);
    const auto to = cellBeside(middle, Direction((side + 4) % 8), 3);
    server(s2c::actor_move{me, from.x, from.y, 0});
    sent<c2s::move>();  // forgets the earlier ones
    scene.mainPlayerMoveToByGrid(thisMap, to);
    step(4);
    const auto steps = sent<c2s::move>();
    EXPECT_EQ(scene.getMainPlayerVo()->getGridPos(), to) << side;
    EXPECT_LE(steps.size(), 9u) << side;
    for (auto& m : steps) EXPECT_FALSE(m.pos_x == middle.x && (m.pos_y == middle.y || m.pos_y == middle.y + 1)) << side;
  }
}

struct SpellLook {
  i64 id;
  std::string_view form, flight, burst, colour;
  i64 size;
};
TEST_F(Field, allSkillsLookDifferent) {
  std::map<std::string, i64> looks;
  for (auto& skill : table<MagicTypeData>().all()) {
    if (!skill.teffect || skill.level != 1) continue;
    std::string look;
    for (auto& row : table<SpellLook>().group(skill.type))
      look += ::text("%s %s %s %s %s,", row.form, row.flight, row.burst, row.colour, row.size);
    const auto [other, fresh] = looks.try_emplace(look, skill.type);
    EXPECT_TRUE(!look.empty() && fresh) << skill.type << " looks like " << other->second;
  }
  EXPECT_GT(looks.size(), 50u);
}
TEST_F(Field, thePicturesOfSkillsExist) {
  const std::filesystem::path sheets = "user/art/animations/powers";
  if (!exists(sheets)) GTEST_SKIP() << "run tools/art to fetch these pictures";
  for (auto& look : table<SpellLook>().all())
    for (const auto name : {look.flight, look.burst}) {
      const bool isDrawnByClient = name == "talisman";
      EXPECT_TRUE(name.empty() || isDrawnByClient || exists(sheets / ::text("%s.txt", name))) << look.id << " " << name;
    }
}
TEST_F(Field, eachVisibleSkillHasASound) {
  constexpr i64 plainBlow = 1;  // a plain blow has no sound of its own, only that of the hit
  const auto& sounds = the<ConfigManager>().handWrittenTable("audio")["skill"];
  for (auto& look : table<SpellLook>().all()) EXPECT_TRUE(look.id == plainBlow || sounds[look.id]) << look.id;
}
TEST_F(Field, aSpellsOwnPictureIsDrawnUnchanged) {
  appear(20, ACTOR_MONSTER, snake, {10, 13});
  constexpr float side = 300;
  constexpr i64 skill = 20003;
  Canvas& canvas = the<Screen>().getCanvas();
  const auto effects = the<Files>().getWritablePath() / "package/effect";
  std::filesystem::create_directories(effects);
  canvas.begin(Color::RED);
  canvas.end();
  canvas.save(effects / ::text("%s.png", getSkillData(skill)->teffect), {0, 0, side, side});
  the<Screen>().reloadPictures();
  server(s2c::actor_attack{me, 20, skill, 30, 10});
  step(0.9);
  Brush brush(canvas, {0, 0, 1280, 720});
  const Rect seen = brush.drawAndMeasure([&] { the<SpellsUnderway>().draw(brush, SpellSide::InFront); });
  EXPECT_EQ(seen.width, side);
  EXPECT_EQ(seen.x + side / 2, footOf(*scene.getActorVo(20)).x);
}
struct Labels : testing::Test {
  static constexpr bool mustBeSeen = true;  // for SceneNames::settle()
  SceneNames names;
  double now = 0;
  /// Places names of one size at these homes for a second. Their owners are 1, 2 and so on; the first name must be seen.
  std::vector<SceneNames::Label> settle(const std::vector<Rect>& homes) {
    std::vector<SceneNames::Label> labels(homes.size());
    for (const double end = now + 1; now < end; now += 0.02) {
      names.beginFrame();
      for (size_t i = 0; i < homes.size(); ++i)
        labels[i] = names.settle(i64(i + 1), homes[i], homes[i], i == 0, now);  // homes lie right over the owners' heads
    }
    return labels;
  }
  /// How clearly a name is drawn that comes into view at that moment.
  double lightOfNewName(i64 owner, double moment) {
    const Rect place{400, 100, 66, 31};
    return names.settle(owner, place, place, mustBeSeen, moment).opacity;
  }
};
TEST_F(Labels, findPlacesSideBySideAndKeepThem) {
  const Rect home{100, 100, 66, 31};
  const auto first = settle({home, home});
  const auto isMoved = [](SceneNames::Label label) { return std::abs(label.fromHead.x) + std::abs(label.fromHead.y) > 1; };
  EXPECT_FALSE(isMoved(first[0]));
  EXPECT_TRUE(isMoved(first[1]));
  const auto next = settle({home, {home.x + 5, home.y, home.width, home.height}});  // the owner of the second name walks on
  EXPECT_NEAR(next[1].fromHead.y, first[1].fromHead.y, 1);
  EXPECT_FALSE(isMoved(settle({home, {400, 100, 66, 31}})[1]));
}
/// A monster that falls to the first blow is a target for only two frames. Its name must fade in, or it would flicker.
TEST_F(Labels, fadeInUnlessFramesAreSlow) {
  settle({{100, 100, 66, 31}});  // another name, elsewhere
  constexpr i64 fallen = 2, fallenDuringSlowFrame = 3;
  EXPECT_LT(lightOfNewName(fallen, now), 0.2);
  constexpr double slowFrame = 0.5;
  EXPECT_EQ(lightOfNewName(fallenDuringSlowFrame, now + slowFrame), 1);
}
TEST_F(Labels, stayInPlaceWhileAnotherPasses) {
  const Rect home{100, 100, 66, 31};
  settle({{400, 100, 66, 31}, home});
  for (float x = 160; x > 40; x -= 4, now += 0.02) {
    names.beginFrame();
    names.settle(1, {x, 100, 66, 31}, {x, 100, 66, 31}, !mustBeSeen, now);
    const auto label = names.settle(2, home, home, !mustBeSeen, now);
    ASSERT_EQ(std::abs(label.fromHead.x) + std::abs(label.fromHead.y), 0) << x;
    ASSERT_EQ(label.opacity, 1) << x;
  }
}
TEST_F(Labels, disappearIfACrowdLeavesNoRoom) {
  const auto labels = settle(std::vector<Rect>(20, {100, 100, 66, 31}));
  EXPECT_EQ(labels.front().opacity, 1);
  EXPECT_EQ(labels.back().opacity, 0);
}
/// An actor's name stands below the actor's feet, and takes the place over the head of a neighbour. There is room farther up, but there the
/// neighbour's name would lie on the first actor, and seem to be that actor's. So the neighbour's name disappears.
TEST_F(Labels, disappearRatherThanLieOnAnotherActor) {
  const Rect overHead{100, 80, 66, 31};
  const Rect belowFeet{100, 200, 66, 31};
  const Rect overNeighboursHead{100, 202, 66, 31};
  double neighboursLight = 1;
  for (; now < 1; now += 0.02) {
    names.beginFrame();
    names.settle(1, overHead, belowFeet, !mustBeSeen, now);  // stands below the feet; the first place only says where the head is
    neighboursLight = names.settle(2, overNeighboursHead, overNeighboursHead, !mustBeSeen, now).opacity;
  }
  EXPECT_EQ(neighboursLight, 0);
}
TEST_F(Labels, returnOnlyWhenTheirPlaceStaysFree) {
  constexpr i64 crowd = 20;  // of so many names in one place, the last finds no room
  const Rect home{100, 100, 66, 31};
  settle(std::vector<Rect>(crowd, home));
  constexpr i64 ownerOfLast = crowd;
  /// Lets all names but the last go, and returns how clearly that one is drawn after a while.
  const auto lightOfLastAfter = [&](double seconds) {
    double light = 0;
    for (const double end = now + seconds; now < end; now += 0.02) {
      names.beginFrame();
      light = names.settle(ownerOfLast, home, home, !mustBeSeen, now).opacity;
    }
    return light;
  };
  EXPECT_EQ(lightOfLastAfter(0.4), 0);
  EXPECT_EQ(lightOfLastAfter(1), 1);
}
TEST_F(Labels, returnAtOnceWhenAWindowCloses) {
  const Rect home{100, 100, 66, 31};
  const auto lightAfter = [&](double seconds, Rect window) {
    double light = 0;
    for (const double end = now + seconds; now < end; now += 0.02) {
      names.beginFrame();
      names.hideUnder(window);
      light = names.settle(1, home, home, !mustBeSeen, now).opacity;
    }
    return light;
  };
  EXPECT_EQ(lightAfter(3, {0, 0, 1280, 720}), 0);
  EXPECT_EQ(lightAfter(0.3, {}), 1);
}
TEST(SceneNames, importantWordsKeepClearOfPanels) {
  SceneNames names;
  const Rect firstIcon{300, 0, 60, 90};
  const Rect secondIcon{362, 0, 60, 90};
  const Rect panelAtTheLeft{0, 100, 340, 60};
  for (const Rect panel : {firstIcon, secondIcon, panelAtTheLeft}) names.hideUnder(panel);
  constexpr Brush::Place middle{640, 360};
  constexpr float farthest = 130;  // how far words may move to be seen
  const struct {
    Rect wanted;
    float x, y;
  } cases[] = {
      {{500, 50, 66, 31}, 500, 50},    // stay, since no panel is here
      {{370, 60, 66, 31}, 370, 91},    // move down, below the second icon
      {{320, 110, 66, 31}, 341, 110},  // move to the right of the panel
      {{10, 110, 66, 31}, 10, 161},    // move below the panel, whose right end is too far away
      {{330, 80, 66, 31}, 341, 91},    // move below the icons, and to the right of the panel that stands there
  };
  for (auto& [wanted, x, y] : cases) {
    const Rect found = names.besidePanels(wanted, middle, farthest);
    EXPECT_FALSE(names.isUnderPanel(found)) << wanted.x;
    EXPECT_EQ(found.x, x) << wanted.x;
    EXPECT_EQ(found.y, y) << wanted.x;
  }
}
TEST(SceneNames, wordsRiseUntilAPanelOrANameIsInTheWay) {
  SceneNames names;
  names.hideUnder({0, 0, 400, 90});
  names.keepAllOff({300, 150, 66, 31});
  EXPECT_EQ(names.roomAbove({100, 200, 60, 24}, 130), 110);
  EXPECT_EQ(names.roomAbove({300, 200, 60, 24}, 130), 19);
  EXPECT_EQ(names.roomAbove({300, 160, 60, 24}, 130), 0);
  EXPECT_EQ(names.roomAbove({500, 200, 60, 24}, 130), 130);
}
/// Words move down to where no panel covers them, but at most 90 pixels below the place from where they have risen.
TEST(SceneNames, spokenWordsStayBelowPanels) {
  SceneNames names;
  names.hideUnder({0, 0, 400, 90});
  names.hideUnder({0, 91, 400, 34});
  names.hideUnder({500, 0, 200, 400});
  EXPECT_EQ(names.belowPanels({100, 80, 60, 24}).y, 126);  // the second panel ends at 125
  EXPECT_EQ(names.belowPanels({100, 130, 60, 24}).y, 130);
  EXPECT_EQ(names.belowPanels({600, 130, 60, 24}).y, 130);  // the third panel ends at 400, which is too far down
  constexpr float risen = 140;                              // from 150 to 10, so the words may move down to 240
  EXPECT_EQ(names.belowPanels({100, 10, 60, 24}, risen).y, 126);
}
TEST(SceneNames, aNameChangesSidesOnlyAfterAMoment) {
  SceneNames names;
  double now = 0;
  enum Side : bool { OverHead, BelowFeet };
  /// For so many seconds, the name belongs on that side. Returns the side on which it stands afterwards.
  const auto sideAfter = [&](double seconds, Side wanted) {
    Side side = OverHead;
    for (const double end = now + seconds; now < end; now += 0.02) side = Side(names.chooseSide(1, wanted, now));
    return side;
  };
  EXPECT_EQ(sideAfter(0.4, BelowFeet), OverHead);  // an actor only walks past
  EXPECT_EQ(sideAfter(1, OverHead), OverHead);
  EXPECT_EQ(sideAfter(1, BelowFeet), BelowFeet);
  EXPECT_EQ(sideAfter(1, OverHead), BelowFeet);  // the name doesn't go back at once, either
  EXPECT_EQ(sideAfter(0.1, BelowFeet), BelowFeet);
  EXPECT_EQ(sideAfter(3, OverHead), OverHead);
}
TEST_F(Field, aBlowHitsWhenItsSpellArrives) {
  appear(20, ACTOR_MONSTER, snake, {31, 10});
  appear(21, ACTOR_MONSTER, snake, {37, 10});
  const auto secondsToStrike = [&](i64 skill, i64 victim) {
    server(s2c::actor_attack{me, victim, skill, 31, 10});
    const double seconds = the<SpellsUnderway>().secondsToStrike(me, victim);
    step(1);
    EXPECT_EQ(the<SpellsUnderway>().secondsToStrike(me, victim), 0);
    return seconds;
  };
  const double blow = secondsToStrike(sweep, 20);
  EXPECT_GT(blow, 0);
  EXPECT_GT(secondsToStrike(fireBolt, 21), blow);
  EXPECT_EQ(secondsToStrike(fireBolt, 20), blow);  // beside the player, the bolt arrives within the time of a swing
}
TEST_F(Field, aDamageNumberStaysWhenAnotherActorIsStruck) {
  appear(20, ACTOR_MONSTER, snake, {10, 13});
  appear(21, ACTOR_MONSTER, snake, {10, 9});
  RisingWords words;
  Canvas& canvas = the<Screen>().getCanvas();
  Brush brush(canvas, {0, 0, 1280, 720});
  const auto lowerEdge = [&] {
    canvas.begin({});
    const size_t before = canvas.countStrokes();
    words.draw(brush);
    const Rect seen = canvas.reachSince(before);
    return seen.y + seen.height;
  };
  words.showDamage(*scene.getActorVo(20), {"1200", Color::RED}, 0);
  const float alone = lowerEdge();
  ASSERT_GT(alone, 0);
  words.showDamage(*scene.getActorVo(21), {"1200", Color::RED}, 0);
  EXPECT_EQ(lowerEdge(), alone) << "the new number stands farther up, so the lower edge is still that of the first one";
}
TEST_F(Field, aDeadActorsWordsDoNotCoverTheNameOfAnother) {
  appear(20, ACTOR_MONSTER, snake, {10, 13});
  const auto& loser = *scene.getActorVo(20);
  const Brush::Place foot = footOf(loser);
  const Rect nameOfAnother{foot.x - 60, foot.y - 200, 120, 200};  // right where the loser's words would rise
  die(20);
  the<SceneNames>().beginFrame();
  the<SceneNames>().keepAllOff(nameOfAnother);
  RisingWords words;
  constexpr double life = 4;  // seconds: longer than the three frames below
  words.say(loser, {"1200", Color::RED}, life);
  Canvas& canvas = the<Screen>().getCanvas();
  Brush brush(canvas, {0, 0, 1280, 720});
  for (int frame = 0; frame < 3; ++frame) {
    canvas.begin({});
    const size_t before = canvas.countStrokes();
    words.draw(brush);
    const Rect drawn = canvas.reachSince(before);
    EXPECT_GT(drawn.height, 0);
    EXPECT_TRUE((drawn & nameOfAnother).isEmpty());
    words.pass(1);
  }
}
TEST_F(Field, gainsRiseOverThePlayersHead) {
  appear(20, ACTOR_MONSTER, snake, {10, 13});
  const auto& taker = *scene.getActorVo(20);  // any actor will do
  RisingWords words;
  words.showGain(taker, {"1200", Color::RED}, 0);
  words.pass(0.1);
  Canvas& canvas = the<Screen>().getCanvas();
  Brush brush(canvas, {0, 0, 1280, 720});
  canvas.begin({});
  const size_t before = canvas.countStrokes();
  words.draw(brush);
  const Rect seen = canvas.reachSince(before);
  EXPECT_GT(seen.height, 0);
  EXPECT_LT(seen.bottom(), footOf(taker).y - heightOf(taker));
}
TEST_F(Field, risingWordsFadeBeforeTheyDisappear) {
  appear(20, ACTOR_MONSTER, snake, {10, 13});
  const auto file = the<Files>().getWritablePath() / "words.png";
  const auto lookOf = [&](double life) {  // in both pictures, the words have risen equally far
    RisingWords words;
    words.say(*scene.getActorVo(20), {"1200", Color::RED}, life);
    words.pass(0.4);
    Canvas& canvas = the<Screen>().getCanvas();
    Brush brush(canvas, {0, 0, 1280, 720});
    canvas.begin({});
    words.draw(brush);
    canvas.end();
    canvas.save(file, {0, 0, 1280, 720});
    return *Files::readAt(file);
  };
  EXPECT_TRUE(lookOf(0.5) != lookOf(1));
}
TEST_F(Field, aShieldMovesWithItsWearer) {
  const auto foot = [&] { return footOf(*scene.getMainPlayerVo()).y; };
  const float before = foot();
  server(s2c::actor_attack{me, 0, MAGICMAGA_SKYDUN, 30, 10});
  scene.mainPlayerMoveTo(thisMap, placeOf({30, 14}));
  step(0.4);
  ASSERT_NE(foot(), before);
  std::vector<float> shieldsAt;
  const auto notePlace = [&](Brush::Place spell) {
    shieldsAt.push_back(spell.y);
    return false;  // the test only needs the place: nothing has to be drawn
  };
  Brush brush(the<Screen>().getCanvas(), {0, 0, 1280, 720});
  the<SpellsUnderway>().draw(brush, SpellSide::InFront, notePlace);
  EXPECT_EQ(shieldsAt, std::vector{foot()});
}

TEST_F(Field, anOfferIsTransparentWhileItCoversTheFight) {
  appear(20, ACTOR_MONSTER, snake, {39, 10});
  the<changeTipController>().showTipView({.kind = ChangeTip::Skill, .skill_id = sweep, .skill_lv = 1});
  step(3);
  auto* offer = the<ViewManager>().getOpenedUI("ChangeTipView");
  ASSERT_TRUE(offer && offer->isShow());
  EXPECT_EQ(offer->root().opacity, 1);
  scene.setMainPlayerTargetId(20);
  step(1);
  EXPECT_LT(offer->root().opacity, 1);
  die(20);
  step(1);
  EXPECT_LT(offer->root().opacity, 1);  // the next target may stand behind the offer, too
  step(3);
  EXPECT_EQ(offer->root().opacity, 1);
}

TEST_F(Field, aPetCanComeByAMessageOfItsOwn) {
  constexpr i64 pet = 4711, fox = 5101;
  server(s2c::pet_info{.owner_id = me, .role_id = pet, .pos_x = 31, .pos_y = 10, .hp = 50, .max_hp = 100, .look = fox});
  const auto seen = scene.getActorVo(pet);
  ASSERT_TRUE(seen);
  EXPECT_TRUE(seen->isMainPetType());
  EXPECT_EQ(seen->getModelId(), fox);
  EXPECT_EQ(seen->getHp(), 50);
}

struct Underfoot : Field {
  const std::vector<std::unique_ptr<Widget>>& spots = the<GameScene>().layer(GameScene::BackEffects).children;
  static constexpr i64 friendly = 8, effect = 79000;
  void leaveFootprint(i64 id) { addZuJiEffect(effect, placeOf({30, 12}), *scene.getActorVo(id)); }
};
TEST_F(Underfoot, showsTheFootprintsOfWalkers) {
  appear(friendly, ACTOR_PLAYER, 0, {31, 10});
  const auto printsOf = [&](i64 walker) {
    leaveFootprint(walker);
    const size_t prints = spots.size();
    step(1);
    EXPECT_EQ(spots.size(), 0u) << "footprints fade";
    return prints;
  };
  EXPECT_EQ(printsOf(me), 1u);
  EXPECT_EQ(printsOf(friendly), 1u);

  the<setController>().setSetValue(SET_TYPE_SET_VIEW_SO_SHOW_ZUJI, 1);  // shows only the player's own
  EXPECT_EQ(printsOf(me), 1u);
  EXPECT_EQ(printsOf(friendly), 0u);

  server(s2c::actor_look{me, {LOOK_RIDE}, {40001}});
  EXPECT_EQ(printsOf(me), 0u) << "riders leave none";
  EXPECT_EQ(printsOf(friendly), 0u);

  server(s2c::enter_map{map, map, RULE_NO_FOOTPRINTS});
  appear(me, ACTOR_PLAYER, 0, {30, 10});
  EXPECT_EQ(printsOf(me), 0u);
}
TEST_F(Underfoot, wornFootprintsAreLeftOnEverySecondCell) {
  appear(friendly, ACTOR_PLAYER, 0, {31, 10});
  const auto printsOnTheWay = [&] {
    size_t prints = 0;
    for (const i64 x : {32, 33, 34, 35}) {
      server(s2c::actor_move{friendly, x, 10, 300});
      prints += spots.size();
      step(1);
    }
    return prints;
  };
  EXPECT_EQ(printsOnTheWay(), 0u);
  server(s2c::actor_look{friendly, {LOOK_FOOTPRINT}, {effect}});
  EXPECT_EQ(printsOnTheWay(), 2u);
}
TEST_F(Underfoot, warnsOfABlowAndIsClearedOnTheNextMap) {
  warn(placeOf({30, 12}), {.width = 200, .height = 120, .seconds = 1});
  step(0.5);
  ASSERT_EQ(spots.size(), 1u);
  EXPECT_NEAR(spots[0]->children.back()->scale, 0.55, 0.1);
  step(1.4);  // once it is full, the circle blinks for another second
  EXPECT_EQ(spots.size(), 1u);
  step(0.3);
  EXPECT_EQ(spots.size(), 0u);
  warn(placeOf({30, 12}));
  enter(mainTown);  // the warning belongs to the last map
  EXPECT_EQ(spots.size(), 0u);
}
TEST_F(Underfoot, aWindowShowsFootprints) {
  Widget& node = the<Screen>().getRoot().add(std::make_unique<Widget>());
  addZuJiShowEffect({&node}, effect, {{10, 0}, {20, 0}});  // the third footprint has no place, and appears in the middle
  step(0.3);
  EXPECT_EQ(node.getMarks().size(), 1u);
  step(2);
  ASSERT_EQ(node.getMarks().size(), 3u);
  EXPECT_EQ(node.getMarks()[1]->x, 20);
  addZuJiShowEffect({&node}, effect);
  EXPECT_EQ(node.getMarks().size(), 0u);
  node.removeSelf();  // removes the window's widget before the other footprints appear
  step(1);
}
