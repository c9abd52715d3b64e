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
#include "qngame/shared/item/Recycling.h"
#include "qngame/shared/item/Wearable.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/leaving.h"

namespace {
/// Materials for crafts.
struct MaterialDropData {
  i64 item_type;
  i64 level;  // monsters from this level on leave them; 0: only those that promise them do (promisedBy)
  i64 num;    // how many lie in a heap
  i64 few;    // 1: only bosses leave them, and their heaps don't grow with the monster's strength
};
struct MetempsychosisData {
  i64 req_level;
};
constexpr double dropStays = 90;
}  // namespace

bool leavesTreasure(const Session& session, i64 boss) {
  const auto shown = getDropShowData(boss, playerOf(session));
  return shown && !shown->drop_show_item.empty();
}

/// Chooses by chance for whom a piece is made: one in three is for the hero.
Wearer Spoils::chooseWearer() { return hasHero(session) && below(3) == 0 ? heroOf(session) : playerOf(session); }
/// Equipment gets better with the player's turns of reincarnation, as far as the monster's level allows; before the first turn, with the
/// player's or the monster's level, whichever is lower. Bosses leave better pieces. Monsters of dungeons and events have one level for all
/// who are let in, so only the player's own level counts there.
i64 Spoils::equipmentOf(const Being& monster) {
  constexpr i64 behind = 10;  // by how many levels the monsters of a field are behind a player whom the main tasks lead there
  const i64 most = isActivityMap(getMapIdByBossId(monster.info.config_id)) ? session.character.level : monster.info.level;
  const i64 mostTurns =
      std::ranges::count_if(table<MetempsychosisData>().all(), [&](auto& turn) { return turn.req_level <= most + behind; });
  const i64 turns = std::min(mostTurns, turnsOf(session, OfPlayer)) - below(2) + monster.isBoss();
  const i64 level = std::min(most, session.character.level) + 5 * monster.rank;
  constexpr i64 perTurn = 10000;  // in a wholeLevel
  constexpr size_t positions = 10;
  return bestPieceFor(chooseWearer(), upTo(positions), turns > 0 ? perTurn * turns : level);
}
void Spoils::leaveDrops(const Being& monster) {
  const i64 byLuck = below(100) < 12 ? 1 : 0;
  const i64 pieces[] = {byLuck, 2, 3};  // by the monster's rank
  for (i64 n = 0; n < pieces[monster.rank]; ++n) drop(equipmentOf(monster), 1, monster.cell());
  leaveMaterials(monster);
  // The boss hall promises loot of bosses and elites. Elites leave it once in 50 times.
  const bool keepsPromise = monster.isBoss() || (monster.rank == 1 && below(50) == 0);
  if (keepsPromise) leavePromised(monster);
  if (below(100) < 40 || monster.rank) drop(GoldCoin, monster.info.level * (20 + below(20)) * (1 + 9 * monster.rank), monster.cell());
  if (War::on(state.map)) std::ignore = pickAll();  // the player fights on, and loot on the ground would cover the fighters
}
void Spoils::leaveAll(const Being& monster) {
  leaveDrops(monster);
  for (auto* more : MoreLoot::inOrder())
    if (more->isDue(session, monster.info.config_id)) leaveDrops(monster);
}
void Spoils::bringAll(const Being& monster) {
  const i64 last = state.lastId;
  leaveAll(monster);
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
/// Of the sets of zodiac, samsara, mount and wing pieces, the boss hall shows only one or two pieces. Returns any piece of the set that the
/// thing belongs to, or the thing itself if it belongs to none of these.
static i64 anyPieceOf(i64 thing) {
  constexpr i64 perPosition = 10000;
  const auto sort = getNewItemType(thing);
  if (!checkTheEquipIsFitByType(thing, ITEM_SORT_SXZB, ITEM_SORT_SAMSARA, ITEM_SORT_HORSE, ITEM_SORT_WINGS)) return thing;
  const i64 position = thing / perPosition % 100, anyPosition = upTo(suitSize(sort));
  return thing + (anyPosition - position) * perPosition;
}
/// Drops two of the things that a boss promises, or one of the things that an elite promises.
void Spoils::leavePromised(const Being& monster) {
  const List things = promisedBy(monster);
  for (i64 n = 0; n < monster.rank && !things.empty(); ++n) {
    const i64 thing = oneOf(things);
    const auto material = table<MaterialDropData>().find(thing);
    const i64 left = monster.isBoss() ? anyPieceOf(thing) : thing;
    drop(fittedTo(session, left, chooseWearer()), material ? material->num : 1, monster.cell());
  }
}
/// Heaps grow with the strength of the monster, since the prices that are paid with them grow, too. They begin to grow beyond eight turns
/// of reincarnation, which a ready character has from the start.
void Spoils::leaveMaterials(const Being& monster) {
  const i64 times = 1 + std::max<i64>(0, i64(monster.strength - stature(0, 8)) / 10);
  std::vector<Found<MaterialDropData>> materials;
  for (auto& row : table<MaterialDropData>().all()) {
    const bool suitsLevel = row.level && row.level <= monster.info.level, suitsRank = !row.few || monster.isBoss();
    if (suitsLevel && suitsRank) materials.push_back(&row);
  }
  const i64 byLuck = below(100) < 10 ? 1 : 0;
  const i64 heaps[] = {byLuck, 1, 3};  // by the monster's rank
  if (materials.empty()) return;
  for (i64 n = 0; n < heaps[monster.rank]; ++n) {
    const auto& material = *oneOf(materials);
    if (isOfNoUse(ServerPlayer(session), material.item_type)) continue;  // the material would stay in the bag for good
    drop(material.item_type, material.num * (material.few ? 1 : times), monster.cell());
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
bool Spoils::take(const LyingDrop& lying) {
  Belongings own(session);
  if (!own.takesIn(lying.info.item_type)) {
    constexpr double pause = 10 * Time::minute;  // for this long, the warning isn't repeated
    if (state.now < state.fullTold + pause) return false;
    state.fullTold = state.now;
    tell(s2c::server_tip{"你背包已满，请整理"});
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
  constexpr double falls = 0.8;
  const auto comes = [this](auto* loot) { return loot->comesTo(session); };
  if (state.drops.empty() || state.me.isDead() || std::ranges::none_of(LootComes::inOrder(), comes)) return;
  const Sight sight(session);
  std::erase_if(state.drops, [&](auto& d) {
    const bool hasFallen = state.now >= d.until - dropStays + falls;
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
/// A long hunt fills the bag while the player is away. Then rare things wait with the bosses' prizes, and ordinary equipment takes the
/// place of weaker pieces: in the morning the player finds the best of the night.
void Spoils::keepBest(const LyingDrop& lying) {
  Belongings own(session);
  const i64 type = lying.info.item_type;
  if (own.hasRoomFor(type)) return;  // the player could have picked it up
  if (getNewItemType(type) == ITEM_SORT_NORMAL_EQUIPMENT) {
    const Item* weaker = weakerThan(session, own, type);
    if (!weaker) return;
    own.remove(*weaker, 1);
  }
  own.give(type, lying.info.count);
}
void Spoils::clearAway() {
  std::erase_if(state.drops, [this](auto& d) {
    if (state.now < d.until) return false;
    keepBest(d);
    constexpr i64 nobodyTookIt = 0;
    tell(s2c::drop_disappear{d.info.drop_id, nobodyTookIt});
    return true;
  });
}
/// The player goes to another map: keeps the best of the loot that still lies on this one.
void Spoils::leaveBehind() {
  for (auto& lying : std::exchange(state.drops, {})) keepBest(lying);
}

void Spoils::takeNewerThan(i64 last) {
  std::erase_if(state.drops, [&](auto& d) { return d.info.drop_id > last && take(d); });
}
void Spoils::dig(i64 corpse) {
  auto* boss = find(corpse);
  if (!boss || !boss->isBoss() || !boss->isDead()) return;
  constexpr double leaves = 2;  // seconds that a corpse stays after it was dug through
  const bool isDugThrough = boss->actsAt <= state.now + leaves;
  if (whereabouts.digs <= 0 || isDugThrough || !leavesTreasure(session, boss->info.config_id)) return;
  --whereabouts.digs;
  countGoal(session, BossesDug);
  const i64 last = state.lastId;
  leaveDrops(*boss);
  takeNewerThan(last);  // straight into the player's hands: a second heap would look as if the first one still lay there
  boss->actsAt = state.now + leaves;
  constexpr bool isDug = true;
  tell(s2c::corpse_info{corpse, i64(session.server.calendar.now() + leaves), isDug});
  tellDigs();
}
void Spoils::beginDay() {
  constexpr i64 corpsesADay = 10;  // how many corpses of bosses the player may dig through
  whereabouts.digs = corpsesADay;
  tellDigs();
}
void Spoils::tellDigs() { tell(s2c::role_attrib{OfPlayer, {ROLEATTRIB_DIG_TIMES}, {whereabouts.digs}}); }
