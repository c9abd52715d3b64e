#include "localserver/spoils.h"

#include "base/chance.h"
#include "core/data/config.h"
#include "core/data/time.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/blow.h"
#include "localserver/bosses.h"
#include "localserver/fitted.h"
#include "localserver/goals.h"
#include "localserver/growth.h"
#include "localserver/serverplayer.h"
#include "localserver/sight.h"
#include "localserver/turns.h"
#include "localserver/worldstate.h"
#include "qngame/dungeons/BossSystem/constData/BossSystemConst.h"
#include "qngame/growth/ForgingSystem/Fusion.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/character/vip.h"
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// Materials for crafts.
struct MaterialDropData {
  i64 item_type;
  i64 level;  // monsters from this level on drop them; 0: only those that promise them do (promisedBy)
  i64 num;    // how many lie in a heap
  i64 few;    // 1: only bosses drop them, and their heaps don't grow with the monster's strength
};
constexpr double dropStays = 90;
}  // namespace

bool leavesTreasure(const Session& session, i64 boss) {
  const auto shown = getDropShowData(boss, playerOf(session));
  return shown && !shown->drop_show_item.empty();
}

/// Chooses by chance for whom a piece is made: one in three is for the hero.
Wearer Spoils::chooseWearer() { return hasHero(session) && below(3) == 0 ? heroOf(session) : playerOf(session); }
/// How many turns of reincarnation players have by the time when the main tasks lead them to monsters of that level.
static i64 turnsAmongMonstersOf(i64 level) {
  constexpr i64 ahead = 10;  // by how many levels these players are ahead of the monsters
  return turnsByLevel(level + ahead);
}
/// Equipment gets better with the player's turns of reincarnation or, before the first turn, with the player's level; but weak monsters
/// drop only what suits their own level. Bosses drop better pieces.
i64 Spoils::equipmentOf(const Being& monster) {
  const i64 playersLevel = session.character.level;
  // Monsters of dungeons and events have one level for all who are let in, so theirs is no limit.
  const bool isLimited = !isActivityMap(getMapIdByBossId(monster.info.config_id));
  const i64 limit = isLimited ? monster.info.level : playersLevel;

  const i64 badLuck = below(2);
  const i64 ofBoss = monster.isBoss() ? 1 : 0;
  const i64 turns = std::min(turnsAmongMonstersOf(limit), turnsOf(session, OfPlayer)) - badLuck + ofBoss;
  constexpr i64 levelsPerTurn = 10000;  // as bestPieceFor() counts them
  const i64 level = turns > 0 ? levelsPerTurn * turns : std::min(limit, playersLevel) + 5 * monster.rank;
  constexpr size_t positions = 10;
  return bestPieceFor(chooseWearer(), upTo(positions), level);
}
void Spoils::leaveDrops(const Being& monster) {
  const i64 byLuck = below(100) < 12 ? 1 : 0;
  const i64 pieces[] = {byLuck, 2, 3};  // by the monster's rank
  for (i64 n = 0; n < pieces[monster.rank]; ++n) drop(equipmentOf(monster), 1, monster.cell());
  leaveMaterials(monster);
  // The boss hall promises loot of bosses and elites. Elites drop it once in 50 times.
  const bool keepsPromise = monster.isBoss() || (monster.rank == 1 && below(50) == 0);
  if (keepsPromise) leavePromised(monster);
  if (below(100) < 40 || monster.rank) drop(GoldCoin, monster.info.level * (20 + below(20)) * (1 + 9 * monster.rank), monster.cell());
  if (War::on(state.map)) std::ignore = pickAll();  // the player fights on, and loot on the ground would cover the fighters
}
void Spoils::dropAll(const Being& monster) {
  leaveDrops(monster);
  MoreLoot::callEach("more loot", [&](auto& more) {
    if (more.takeIfDue(session, monster.info.config_id)) leaveDrops(monster);
  });
}
void Spoils::bringAll(const Being& monster) {
  const i64 last = state.lastId;
  dropAll(monster);
  takeNewerThan(last);
}
/// The loot that the boss hall promises for that boss, or for elites of that look.
List Spoils::promisedBy(const Being& monster) const {
  if (monster.isBoss()) {
    const auto shown = getDropShowData(monster.info.config_id, playerOf(session));
    return shown ? shown->drop_show_item : List();
  }
  for (auto& elite : BossSystemConst::ELITE_BOSS_INFO())
    if (elite.look == monster.info.look && std::ranges::count(elite.mapIds, state.map))
      return {elite.ELITE_BOSS_REWARD.begin(), elite.ELITE_BOSS_REWARD.end()};
  return {};
}
/// Of the sets of zodiac, samsara, mount and wing pieces, the boss hall shows only one or two pieces, but bosses drop them all. So a piece
/// of such a set becomes a random piece of the same set. Other things stay as they are.
static i64 randomPieceOfSameSet(i64 thing) {
  constexpr i64 perPosition = 10000;
  const auto sort = getNewItemType(thing);
  if (!checkTheEquipIsFitByType(thing, ITEM_SORT_SXZB, ITEM_SORT_SAMSARA, ITEM_SORT_HORSE, ITEM_SORT_WINGS)) return thing;
  const i64 position = thing / perPosition % 100;
  const i64 randomPosition = upTo(suitSize(sort));
  return thing + (randomPosition - position) * perPosition;
}
/// Drops two of the things that a boss promises, or one of the things that an elite promises.
void Spoils::leavePromised(const Being& monster) {
  const List things = promisedBy(monster);
  const i64 many = monster.isBoss() ? 2 : 1;
  for (i64 n = 0; n < many && !things.empty(); ++n) {
    i64 thing = oneOf(things);
    const auto material = table<MaterialDropData>().find(thing);
    const i64 count = material ? material->num : 1;  // materials lie in heaps
    if (monster.isBoss()) thing = randomPieceOfSameSet(thing);
    drop(fittedTo(session, thing, chooseWearer()), count, monster.cell());
  }
}
/// The materials that the monster can drop.
static std::vector<Found<MaterialDropData>> materialsOf(const Being& monster) {
  std::vector<Found<MaterialDropData>> materials;
  for (auto& row : table<MaterialDropData>().all()) {
    const bool suitsLevel = row.level && row.level <= monster.info.level;
    const bool isForBossesOnly = row.few;
    if (suitsLevel && (monster.isBoss() || !isForBossesOnly)) materials.push_back(&row);
  }
  return materials;
}
/// How many times the number in the table a heap of materials holds: once for monsters that are made for players with up to eight turns of
/// reincarnation, and once more for each further turn, since these players pay higher prices.
static i64 heapFactor(const Being& monster) {
  constexpr i64 turnsWithoutGrowth = 8, statureOfOneTurn = 10;
  constexpr i64 anyLevel = 0;  // the stature of players with turns doesn't depend on their level
  const double statureWithoutGrowth = stature(anyLevel, turnsWithoutGrowth);
  const i64 furtherTurns = i64(monster.strength - statureWithoutGrowth) / statureOfOneTurn;  // a monster's strength is a stature, too
  return 1 + std::max<i64>(0, furtherTurns);
}
void Spoils::leaveMaterials(const Being& monster) {
  const i64 byLuck = below(100) < 10 ? 1 : 0;
  const i64 heaps[] = {byLuck, 1, 3};  // how many heaps an ordinary monster, an elite and a boss drop
  const auto materials = materialsOf(monster);
  if (materials.empty()) return;
  for (i64 n = 0; n < heaps[monster.rank]; ++n) {
    const auto& material = *oneOf(materials);
    if (isOfNoUse(ServerPlayer(session), material.item_type)) continue;  // the material would stay in the bag for good
    const i64 times = material.few ? 1 : heapFactor(monster);            // few: players need only few, as of tickets
    drop(material.item_type, material.num * times, monster.cell());
  }
}
/// Nothing falls at the feet of townspeople: whoever took it would stand in their picture.
void Spoils::drop(i64 item_type, i64 count, MapCell near) {
  const Sight sight(session);
  MapCell at = near;
  for (int tries = 0; tries < 20; ++tries) {
    at = freeNear(near, 1 + tries / 8);
    const bool isLoot = std::ranges::any_of(state.drops, [&](auto& d) { return MapCell{d.info.pos_x, d.info.pos_y} == at; });
    if (!isLoot && !sight.isAmongTownspeople(at)) break;
  }
  constexpr i64 reserved = 30;  // seconds in which only the player may take it
  const s2c::drop_info info{.drop_id = ++state.lastId,
                            .item_type = item_type,
                            .count = count,
                            .pos_x = at.x,
                            .pos_y = at.y,
                            .owner_id = session.character.id,
                            .args_time = i64(session.server.calendar.now()) + reserved};
  state.drops.push_back({info, state.now + dropStays});
  tell(info);
}
/// From that level of the free membership on, ordinary equipment for which the bag has no room is recycled on the spot.
static bool recyclesOnTheSpot(const PlayerFacts& player) {
  constexpr i64 level = 4;
  return freeVipLevel(player) >= level;
}
bool Spoils::take(const LyingDrop& lying) {
  Belongings own(session);
  if (!own.takesIn(lying.info.item_type)) {
    constexpr double pause = 10 * Time::minute;  // for this long, the warning isn't repeated
    if (state.now < state.fullTold + pause) return false;
    state.fullTold = state.now;
    tell(s2c::server_tip{recyclesOnTheSpot(ServerPlayer(session)) ? "背包已满，多余的装备随身回收" : "你背包已满，请整理"});
    return false;
  }
  own.give(lying.info.item_type, lying.info.count);
  tell(s2c::drop_disappear{lying.info.drop_id, session.character.id});
  return true;
}
bool Spoils::isInReach(const LyingDrop& d) const { return cellsBetween({d.info.pos_x, d.info.pos_y}, state.me.cell()) <= 1; }
void Spoils::takeWhatLiesHere() {
  std::erase_if(state.drops, [this](auto& d) { return isInReach(d) && take(d); });
}
void Spoils::pick(i64 drop) {
  std::erase_if(state.drops, [&](auto& d) { return d.info.drop_id == drop && isInReach(d) && take(d); });
}
List Spoils::pickAll() {
  List withoutRoom;
  std::erase_if(state.drops, [&](auto& d) {
    if (Belongings(session).takesIn(d.info.item_type)) return take(d);
    withoutRoom.push_back(d.info.item_type);
    return false;
  });
  return withoutRoom;
}
/// Loot in sight comes by itself to players who have that privilege, once they have seen it fall.
void Spoils::bringLoot() {
  constexpr double secondsToFall = 0.8;
  const auto comes = [this](auto* loot) { return loot->comesTo(session); };
  if (state.drops.empty() || state.me.isDead() || std::ranges::none_of(LootComes::inOrder(), comes)) return;
  const Sight sight(session);
  std::erase_if(state.drops, [&](auto& d) {
    const double droppedAt = d.until - dropStays;
    const bool hasFallen = state.now >= droppedAt + secondsToFall;
    return hasFallen && sight.isSeen({d.info.pos_x, d.info.pos_y}) && take(d);
  });
}
/// Whether the player or the hero would put the item on at once.
static bool isGainNow(const PlayerFacts& player, const Item& item) {
  return std::ranges::any_of(Fusion::kinds, [&](auto& kind) {
    return mayWear(player, kind.hero, item) && outranksWorn(item.item_type, player.package(kind.worn));
  });
}
/// The weakest piece in the bag that is like this one but of a lower level, if nobody has worked on it and no fusion waits for it. If the
/// new piece can't be worn before another turn, the piece that would serve until then is spared.
static const Item* weakerThan(Session& session, const Belongings& own, i64 piece) {
  const ServerPlayer player(session);
  const List copies = Fusion::wantedCopies(player);
  // all digits of the type except those of its level (Item.h)
  const auto kindOf = [](i64 type) { return std::pair(type / 1000, type % 10); };
  const bool isForLater = !mayWear(player, OfPlayer, {.item_type = piece}) && !mayWear(player, OfHero, {.item_type = piece});
  std::vector<const Item*> weaker;
  const Item* servesUntilThen = nullptr;
  for (auto& [cell, item] : own.packages().at(PACKAGE_TYPE_NORMAL)) {
    if (kindOf(item.item_type) != kindOf(piece) || item.item_type >= piece) continue;
    if (item.exdata == ItemFields() && !std::ranges::count(copies, item.item_id)) weaker.push_back(&item);
    const bool isBest = !servesUntilThen || item.item_type > servesUntilThen->item_type;
    if (isForLater && isBest && isGainNow(player, item)) servesUntilThen = &item;
  }
  std::erase(weaker, servesUntilThen);
  const auto weakest = std::ranges::min_element(weaker, {}, &Item::item_type);
  return weakest == weaker.end() ? nullptr : *weakest;
}
static void recycleOnTheSpot(Session& session, const Item& piece) {
  const ServerPlayer player(session);
  if (!recyclesOnTheSpot(player) || !isRecyclable(player, piece.item_type)) return;
  for (auto& part : getRecycleAward(player, std::span(&piece, 1))) Belongings(session).give(part.item_type, part.item_num);
}
/// A long hunt fills the bag while the player is away. Then rare things wait with the bosses' prizes, and ordinary equipment takes the
/// place of weaker pieces: in the morning the player finds the best of the night.
void Spoils::keepBest(const LyingDrop& lying) {
  Belongings own(session);
  const i64 type = lying.info.item_type;
  if (own.hasRoomFor(type)) return;  // the player could have picked it up, so it is lost
  std::optional<Item> replaced;
  if (getNewItemType(type) == ITEM_SORT_NORMAL_EQUIPMENT) {
    const Item* weaker = weakerThan(session, own, type);
    if (!weaker) return recycleOnTheSpot(session, {.item_type = type, .item_num = 1});
    replaced = *weaker;
    own.remove(*replaced, 1);
  }
  own.give(type, lying.info.count);  // rare things find no room in the bag, and so go to the bosses' prizes
  if (replaced) recycleOnTheSpot(session, *replaced);
}
void Spoils::clearAway() {
  std::erase_if(state.drops, [this](auto& d) {
    if (state.now < d.until) return false;
    keepBest(d);  // for players who couldn't pick it up, as their bag is full
    constexpr i64 nobodyTookIt = 0;
    tell(s2c::drop_disappear{d.info.drop_id, nobodyTookIt});
    return true;
  });
}
/// Removes all loot from the ground. The player keeps the best of it, and the rest is lost.
void Spoils::clearAwayAll() {
  for (auto& lying : std::exchange(state.drops, {})) keepBest(lying);
}

void Spoils::takeNewerThan(i64 last) {
  std::erase_if(state.drops, [&](auto& d) { return d.info.drop_id > last && take(d); });
}
/// The player digs through the corpse of a boss, and gets the treasure in it.
void Spoils::dig(i64 corpse) {
  auto* boss = find(corpse);
  if (!boss || !boss->isBoss() || !boss->isDead()) return;
  double& vanishesAt = boss->actsAt;                                 // the next and last thing that a corpse does is to vanish
  constexpr double staysAfterDig = 2;                                // seconds
  const bool isVanishing = vanishesAt <= state.now + staysAfterDig;  // because it was dug through, or has lain for too long
  if (whereabouts.digs <= 0 || isVanishing || !leavesTreasure(session, boss->info.config_id)) return;
  --whereabouts.digs;
  countGoal(session, BossesDug);
  const i64 last = state.lastId;
  leaveDrops(*boss);
  takeNewerThan(last);  // straight into the player's hands: a second heap would look as if the first one still lay there
  vanishesAt = state.now + staysAfterDig;
  constexpr bool isDug = true;
  tell(s2c::corpse_info{corpse, i64(session.server.calendar.now() + staysAfterDig), isDug});
  tellDigs();
}
void Spoils::beginDay() {
  constexpr i64 corpsesADay = 10;  // how many corpses of bosses the player may dig through
  whereabouts.digs = corpsesADay;
  tellDigs();
}
void Spoils::tellDigs() { tell(s2c::role_attrib{OfPlayer, {ROLEATTRIB_DIG_TIMES}, {whereabouts.digs}}); }
