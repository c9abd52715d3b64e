#include "localserver/battlefield.h"

#include "base/chance.h"
#include "localserver/activities.h"
#include "localserver/additions.h"
#include "localserver/rivals.h"
#include "localserver/world.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/world/leaving.h"

namespace {
constexpr i64 rivalsInBattle = 12;                        // how many fight besides the player: the strongest rivals
constexpr i64 forKill = 10, forHelp = 3, forStaying = 1;  // points
struct Battle {
  double ends = 0;       // when the battle ends; 0: there is none
  bool isThere = false;  // whether the player was on the map a second ago
  std::vector<Combatant> fighters{};
  std::map<i64, i64> flags{};  // by flag: the fighter who has won the flag for their side
};
struct Battles {
  i64 second = 0;  // the last one that passSecond() was called for
  std::map<i64, Battle> byActivity{};
};
const Kept<Battles> battles{"Battles"};
Battle& battleOf(Session& s, const Battlefield& field) { return s.character.part<Battles>().byActivity[field.activity]; }
bool isThere(Session& s, const Battlefield& field) { return World(s).getMap() == field.map; }

/// Shows the player's rank and score, and when the battle ends.
void tellState(Session& s, const Battlefield& field) {
  const auto all = field.getRanks(s);
  if (const i64 rank = Battlefield::rankOf(all, s.character.id))
    World(s).showFight({text("第%s名 %s分", rank, nth(all, rank).score), i64(endOf(s, field.activity))});
}
void addScore(Session& s, const Battlefield& field, i64 id, i64 points, i64 kills = 0) {
  const bool playerIsThere = isThere(s, field);
  for (auto& fighter : battleOf(s, field).fighters)
    if (fighter.id == id) {
      fighter.score += points;
      fighter.kills += kills;
      fighter.streak += kills;
      if (field.steps.scored && playerIsThere) field.steps.scored(s, fighter, kills > 0);
    }
  if (playerIsThere) tellState(s, field);
}
/// The other fighters go on while the player's game is closed: each second brings a kill.
void fightOn(Battle& battle, i64 from, i64 until) {
  for (i64 second = from; second < until; ++second) {
    const i64 strongerOfTwo = std::min(upTo(rivalsInBattle), upTo(rivalsInBattle));  // the strongest come first
    auto& winner = nth(battle.fighters, strongerOfTwo);
    winner.score += forKill;
    ++winner.kills;
  }
}
void begin(Battle& battle, const Hours& hours) {
  battle = {.ends = hours.end};
  for (i64 order = 1; order <= rivalsInBattle; ++order) battle.fighters.push_back({.id = rivalAt(order).id, .name = rivalAt(order).name});
}
/// Ends the battle, and leads the player back from its map.
void finish(Session& s, const Battlefield& field, Battle& battle) {
  const double when = std::exchange(battle.ends, 0);
  const bool wasThere = battle.isThere;  // a second ago: the player may have left the map since
  if (field.steps.ended) field.steps.ended(s, when, wasThere);
  if (!isThere(s, field)) return;
  World(s).leave();
  World(s).healAll();  // full life, as the player already hunts on while reading the result
}
/// Makes up a kill: of two rivals, the stronger one has beaten the other. If both draws name the same rival, that one just gets a kill.
void inventVictory(Session& s, const Battlefield& field) {
  const auto& fighters = battleOf(s, field).fighters;  // the strongest rivals come first
  const auto [stronger, weaker] = std::minmax({upTo(rivalsInBattle), upTo(rivalsInBattle)});
  constexpr bool playerHelped = false;
  field.countVictory(s, nth(fighters, stronger).id, nth(fighters, weaker).id, playerHelped);
}
/// Called each second. Players who were away when a battle ended see its result when they come back.
void passSecond(Session& s, const Battlefield& field, i64 second) {
  auto& battle = battleOf(s, field);
  const Hours hours = hoursOf(s, field.activity);
  const bool isOver = battle.ends && battle.ends != hours.end;  // the hours are 0 now, or those of another battle
  if (isOver) finish(s, field, battle);
  if (!hours.end) return;
  if (!battle.ends) {
    begin(battle, hours);
    // If the player opens the game late, the others have fought since the beginning. Otherwise a minute at the end would be enough to win.
    fightOn(battle, i64(hours.begin), second);
  }
  const bool playerIsThere = isThere(s, field);
  battle.isThere = playerIsThere;
  if (playerIsThere) {
    tellState(s, field);
    if (World(s).areDefendersBeaten()) {
      s.send(s2c::server_tip{text("%s已全部倒下，战斗提前结束", field.defenders)});
      return endEarly(s, field.activity);
    }
    World(s).sendEnemies();
  }
  // Each second brings a made-up kill. But a player on the map sees that nobody falls, and would wonder about a report of it.
  const bool wouldPlayerNotice = playerIsThere && field.steps.scored;  // scored() reports kills
  if (!wouldPlayerNotice) inventVictory(s, field);
  constexpr i64 stayEach = 10;  // seconds
  if (second % stayEach) return;
  for (auto& fighter : battle.fighters)
    if (playerIsThere || fighter.id != s.character.id) addScore(s, field, fighter.id, forStaying);
}
/// Works out how the other fighters have gone on while the game was closed.
void catchUp(Session& s) {
  auto& [lastSecond, battles] = s.character.part<Battles>();
  const i64 now = i64(s.server.calendar.now());
  for (auto& [activity, battle] : battles) fightOn(battle, lastSecond + 1, std::min(now, i64(battle.ends)));
  const bool isFirstLogin = !lastSecond;
  if (isFirstLogin) return;
  for (auto* war : War::all()) {
    const Hours latest = lastHoursOf(s, war->activity);  // of the latest battle that is over
    const bool isMissed = latest.begin > double(lastSecond);
    if (!isMissed) continue;
    auto& battle = battles[war->activity];
    if (battle.ends) continue;  // an earlier battle, whose result the player will see instead
    begin(battle, latest);
    fightOn(battle, i64(latest.begin), i64(latest.end));
  }
}
const OnEnter back{OnEnter::Features, catchUp};
const OnTick tick{OnTick::Features, [](Session& s) {
                    const i64 second = i64(s.server.calendar.now());
                    if (std::exchange(s.character.part<Battles>().second, second) == second) return;
                    for (auto* war : War::all())  // all of them are battlefields
                      passSecond(s, static_cast<const Battlefield&>(*war), second);
                  }};
}  // namespace

bool Battlefield::join(Session& s) const {
  auto& battle = battleOf(s, *this);
  if (!battle.ends) {
    s.refuse("活动未开启");
    return false;
  }
  if (World(s).getMap() != map && World(s).refusesTravel()) return false;
  if (std::ranges::find(battle.fighters, s.character.id, &Combatant::id) == battle.fighters.end())
    battle.fighters.push_back({.id = s.character.id, .name = s.character.name});
  World(s).enterMap(map);
  return true;
}
void Battlefield::countVictory(Session& s, i64 winner, i64 loser, bool playerHelped) const {
  for (auto& fighter : battleOf(s, *this).fighters)
    if (fighter.id == loser) fighter.streak = 0;
  constexpr i64 kills = 1;
  addScore(s, *this, winner, forKill, kills);
  if (playerHelped) addScore(s, *this, s.character.id, forHelp);
}
void Battlefield::takeFlag(Session& s, i64 fighter, i64 flag) const {
  giveFlag(s, fighter, flag);
  World(s).bringBack(flag);  // the fighter has struck it down; now it stands again, for the fighter's side
  if (steps.flagTaken) steps.flagTaken(s, fighter, flag);
}
void Battlefield::giveFlag(Session& s, i64 fighter, i64 flag) const {
  battleOf(s, *this).flags[flag] = fighter;
  World(s).giveFlag(flag, sideOf(s, fighter));
}
std::string Battlefield::holderOf(Session& s, i64 flag) const {
  const auto& flags = battleOf(s, *this).flags;
  const auto holder = flags.find(flag);
  return holder == flags.end() ? "" : sideOf(s, holder->second);
}
void Battlefield::score(Session& s, i64 fighter, i64 points) const { addScore(s, *this, fighter, points); }
List Battlefield::getFighters(Session& s) const {
  List all;
  for (auto& fighter : getRanks(s)) all.push_back(fighter.id);
  return all;
}
/// Among equal scores the player's comes first, as in the lists that windows show.
std::vector<Combatant> Battlefield::getRanks(Session& s) const {
  auto all = battleOf(s, *this).fighters;
  std::ranges::stable_sort(all, std::greater(), [&](auto& one) { return std::pair(one.score, one.id == s.character.id); });
  return all;
}
i64 Battlefield::rankOf(const std::vector<Combatant>& all, i64 id) {
  const auto place = std::ranges::find(all, id, &Combatant::id);
  return place == all.end() ? 0 : place - all.begin() + 1;
}
