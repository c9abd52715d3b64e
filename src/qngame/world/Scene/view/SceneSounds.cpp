#include "core/ui/audio.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/leaving.h"
#include "qngame/world/Scene/SceneController.h"
#include "qngame/world/Scene/view/MapGround.h"
#include "qngame/world/Scene/view/SeenMap.h"
#include "qngame/world/Scene/view/SpellsUnderway.h"

namespace {
/// Plays the sounds and the music of the map.
class SceneSounds : public Owner {
 public:
  SceneSounds() {
    using Me = SceneSounds;
    listen<&Me::onMap, &Me::onStep, &Me::onCast, &Me::onHurt, &Me::onKilled, &Me::onDrop, &Me::onDropRemoved, &Me::onPlayer, &Me::onLogin,
           &Me::onTarget, &Me::onFrame, &Me::onGathering, &Me::onFacts>();
  }

 private:
  static bool isMe(i64 id) { return id == the<MainPlayData>().playerId; }
  /// Plays the music for the kind of ground on this map or, in an event or a dungeon that isn't won yet, the music for battles.
  void playMusic() {
    static constexpr std::string_view grounds[] = {"village", "camp",   "cave", "village", "snow",
                                                   "dragon",  "forest", "city", "battle"};  // in the order of GroundLook
    static_assert(std::size(grounds) == groundLooks);
    the<Audio>().playMapMusic(map, isActivityMap(map) && !isWon ? "battle" : grounds[size_t(groundOf(getScene(map)->name))]);
  }
  void playMusicAgain() {
    if (the<SceneController>().getMainPlayerVo()) playMusic();  // otherwise the player is at the login, which has its own music
  }
  void onMap(const Event::MapChange& e) {
    map = e.mapId;
    waiting.clear();
    untilMapMusic = {};
    isWon = false;
    playMusic();
  }
  /// Lets the music of a fight play on for a while after the victory: players gather the loot or read the result, and many leave right
  /// after.
  void onFacts(const Event::FactsChange&) {
    const bool wasWon = std::exchange(isWon, myself().told<s2c::fight_state>().isOver);
    if (isWon == wasWon) return;
    if (untilMapMusic) return;  // when it ends, it plays what suits the map by then
    if (isWon)
      returnToMapMusicLater();
    else
      playMusicAgain();
  }
  /// Starts the music for a boss once it is clear that the fight will last a while. In a dungeon or an event it plays from the start, since
  /// the map's music would soon break off.
  void onTarget(const Event::MainPlayerTargetChange&) {
    const auto enemy = getTarget();
    life = enemy ? enemy->getHp() : 0;
    fight = enemy && enemy->isBoss() ? every(timeBetweenLooks, [this] { followFight(); }) : Timer();
    if (fight && isActivityMap(map)) playMusicOfBoss();
  }
  static Found<ActorVo> getTarget() {
    auto& scene = the<SceneController>();
    return scene.getActorVo(scene.getMainPlayerTargetId());
  }
  void followFight() {
    constexpr int looksToCome = 2;  // how many more looks the boss must survive at this rate
    const auto enemy = getTarget();
    const i64 lastLife = std::exchange(life, enemy ? enemy->getHp() : 0);
    const i64 lost = lastLife - life;
    if (lost > 0 && life >= lost * looksToCome) playMusicOfBoss();
  }
  void playMusicOfBoss() {
    constexpr i64 noMap = 0;  // otherwise a map's own music would be played instead
    the<Audio>().playMapMusic(noMap, "boss");
    returnToMapMusicLater();  // while the fight goes on, this function is called again, which puts the return off
  }
  void returnToMapMusicLater() {
    constexpr double rest = 8;  // seconds; a shorter pause would sound like a mistake
    untilMapMusic = after(rest, [this] { playMusicAgain(); });
  }
  static bool isMyHero(const ActorVo* actor) { return actor->isMainHero(); }
  /// Plays steps. With a hero behind the player, every step is heard: two of the player's, then two of the hero's. Without one, only every
  /// other step is heard.
  void onStep(const Event::MainPlayerMove&) {
    const bool follows = std::ranges::any_of(the<SceneController>().getAllHero(), isMyHero);
    ++steps;
    const bool isHeros = follows && steps / 2 % 2 == 1;
    const bool isHeard = follows || steps % 2 == 1;
    if (isHeard) the<Audio>().playWalkEffect(isHeros);
  }
  void onCast(const Event::SkillCast& e) {
    const auto caster = the<SceneController>().getActorVo(e.role_id);
    const bool hero = caster && caster->isMainHero();
    if (hero || isMe(e.role_id)) the<Audio>().playSkillEffect(e.magic_type, hero);
  }
  /// From which side an actor is heard: from -0.5 at the left edge of the screen to 0.5 at the right edge.
  static double sideOf(i64 id) {
    constexpr double halfScreen = 640, most = 0.5;
    auto& scene = the<SceneController>();
    const auto who = scene.getActorVo(id);
    const auto me = scene.getActorVo(the<MainPlayData>().playerId);
    return who && me ? most * within((footOf(*who).x - footOf(*me).x) / halfScreen, -1., 1.) : 0;
  }
  /// Plays a sound when the blow is seen to hit.
  void playWithBlow(std::string name, i64 attacker, i64 victim, Audio::How how = {}) {
    how.pan = sideOf(victim);
    waiting.push_back({the<SpellsUnderway>().secondsToStrike(attacker, victim), std::move(name), how});
  }
  void onFrame(const Event::SceneFrame& e) {
    const auto isDue = [](auto& sound) { return sound.secondsLeft <= 0; };
    for (auto& sound : waiting) {
      sound.secondsLeft -= e.delta;
      if (isDue(sound)) the<Audio>().playEffect(sound.name, sound.how);
    }
    std::erase_if(waiting, isDue);
  }
  void onHurt(const Event::Hurt& e) {
    constexpr int kinds = 3;
    const bool concernsPlayer = isMe(e.role_id) || isMe(e.attacker);
    if (e.type == DAMAGE_HEAL || !concernsPlayer) return;
    ++hits;
    playWithBlow(text("hit_%s", 1 + hits % kinds), e.attacker, e.role_id);
  }
  void onKilled(const Event::Killed& e) {
    constexpr double deep = 0.75;
    const auto who = the<SceneController>().getActorVo(e.role_id);
    if (!who) return;
    const bool isBoss = who->isMonster() && who->isBoss();
    // A cry is left out right after others. That of a boss or the player counts as another kind of sound, "fall", which is always heard.
    const std::string_view soundKind = isBoss || isMe(e.role_id) ? "fall" : "";
    const Audio::How how{.pitch = isBoss ? deep : 1, .as = soundKind};
    playWithBlow(cryOf(who->getBodyModelId(), e.role_id), e.killer, e.role_id, how);
    if (isBoss) playWithBlow("success_20", e.killer, e.role_id);
  }
  /// Plays a sound when the last monster lies on the ground: its loot is seen only then, even if it is picked up at once.
  void playWhenLootIsSeen(std::string name) { waiting.push_back({the<SpellsUnderway>().fallEndsIn(), std::move(name), {}}); }
  void onDrop(const Event::DropAppeared&) { playWhenLootIsSeen("drop"); }
  void onDropRemoved(const Event::DropRemoved& e) {
    if (isMe(e.taker)) playWhenLootIsSeen("pick");
  }
  /// Plays the sound of picking something up when the player has gathered it, unless they were interrupted.
  void onGathering(const Event::GatheringChange& e) {
    constexpr double early = 0.2;  // by how many seconds the message of the end may come too early
    if (!e.seconds && gathering && gameTime() >= *gathering - early) the<Audio>().playEffect("pick");
    gathering = e.seconds ? std::optional(gameTime() + e.seconds) : std::nullopt;
  }
  void onLogin(const Event::EnterGameEnd&) { the<Audio>().updateSet(); }  // the server has sent the player's settings
  void onPlayer(const Event::PlayerDataUpdate& e) {
    if (e.isRise(ROLEATTRIB_LEVEL)) the<Audio>().playEffect("level_up");
  }

  struct Sound {
    double secondsLeft;
    std::string name;
    Audio::How how;
  };
  std::vector<Sound> waiting;  // until their blow or fall is seen
  int steps = 0, hits = 0;
  i64 map = 0;
  bool isWon = false;                            // whether nobody is left to fight on this map
  static constexpr double timeBetweenLooks = 2;  // seconds between two looks at the boss
  i64 life = 0;                                  // the boss's life at the last look
  std::optional<double> gathering;               // game time when the player will have finished gathering
  Timer fight;                                   // looks at the boss who is the player's target
  Timer untilMapMusic;                           // runs after a fight, and then starts the map's music again
};
const Service<SceneSounds> service{Life::Game, 152};
}  // namespace
