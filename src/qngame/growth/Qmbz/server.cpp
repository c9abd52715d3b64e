#include "base/chance.h"
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/spoils.h"
#include "localserver/turns.h"
#include "qngame/growth/Qmbz/Collection.h"
#include "qngame/shared/item/ItemData.h"

/// The collection on the local server, which names only the player as the finder of pieces and suits.
namespace {
struct Find {
  const Collection* collection = nullptr;
  CollectionPiece piece{};
};
/// Finds the item among the pieces of all collections. `collection` is null if the item belongs to none.
Find findOf(i64 item_type) {
  for (auto& collection : QmbzConst::ALL_LIST)
    for (i64 part : QmbzConst::SUIT_CHECK_PART)
      for (i64 sex : {0, int(Male), int(Female)}) {
        const i64 job = collection.hasJobs ? getJobByItemType(item_type) : i64(Warrior);
        const CollectionPiece piece{part, job, sex};
        if (job && itemOf(collection, piece) == item_type) return {&collection, piece};
      }
  return {};
}
/// Marks a piece as found when the player gets it for the first time.
const OnGain firstFind{[](Session& s, i64 item_type, i64) {
  if (!judge_is_equip(item_type)) return;
  const auto [collection, piece] = findOf(item_type);
  if (!collection) return;
  const auto key = CollectionKey::of(collection->id);
  const i64 before = moduleValue(s, key.module(), key.found());
  const i64 now = before | i64(1) << piece.bit();
  if (now == before) return;
  setModule(s, key.module(), key.found(), now);
  s.send(s2c::collection_info{item_type});
}};

/// Missing pieces from turns of reincarnation that the player has already passed. Monsters on the maps no longer drop these, and after a
/// change of the hero's job all pieces for the new job may be missing.
List missedPieces(Session& s) {
  constexpr i64 turn = 10000;  // a required level counts each turn as so many levels
  std::vector<Wearer> wearers{playerOf(s)};
  if (hasHero(s)) wearers.push_back(heroOf(s));
  const auto fits = [&](const CollectionPiece& piece) {
    return std::ranges::any_of(wearers, [&](auto& who) { return piece.job == who.job && (!piece.sex || piece.sex == who.sex); });
  };
  List missed;
  for (auto& collection : QmbzConst::ALL_LIST) {
    if (!collection.hasJobs) continue;
    for (auto& piece : piecesOf(ServerPlayer(s), collection, QmbzConst::ALL)) {
      const i64 item = itemOf(collection, piece);
      if (piece.claim == Claim::Locked && fits(piece) && getItemData(item)->level_require < turn * turnsOf(s, OfPlayer))
        missed.push_back(item);
    }
  }
  return missed;
}
/// Of the bosses that drop treasures, one in three also drops a piece of missedPieces().
const OnKill leavesMissedPiece{[](Session& s, i64 boss) {
  if (!isBoss(boss) || !leavesTreasure(s, boss)) return;
  if (below(3) != 0) return;
  if (const List missed = missedPieces(s); !missed.empty()) Belongings(s).give(oneOf(missed));
}};

const Answer<c2s::query_equip_collection_user> collectors{[](Session& s, const c2s::query_equip_collection_user& m) {
  const CollectionKey key{m.key, m.extended};
  const auto* collection = getCollection(key.id());
  if (!collection) return;
  s2c::collection_equip_recent_names names{.equip_level = m.key, .equip_pos = {}, .names = {}, .is_ex = m.extended};
  for (auto& piece : piecesOf(ServerPlayer(s), *collection, m.diamond ? QmbzConst::DIAMOND : QmbzConst::YUANBAO)) {
    names.equip_pos.push_back(piece.bit());
    names.names.push_back(piece.claim == Claim::Locked ? "" : s.character.name);
  }
  s.send(names);
}};

/// Sends who has completed the suit. To be called only if the player has: nobody else plays on this server.
void sendWhoHasSuit(Session& s, const Collection& collection, i64 job) {
  s.send(s2c::collection_suit_recent_names{CollectionKey::of(collection.id).key, job, {s.character.name}});
}
void takeSuit(Session& s, const Collection& collection, i64 job) {
  if (const Can can = suitOf(ServerPlayer(s), collection, job).canTake(); !can) return s.refuse(can);
  const auto key = CollectionKey::of(collection.id);
  const i64 counter = counterOf(collection.id, job);
  setClaimed(s, key.module(), key.suits(), jobIndex(job));
  setShared(s, SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT, counter,
            ServerPlayer(s).shared(SYSTEMDATA_TYPE_EQUIP_COLLECTION_LIMIT)[counter] + 1);
  for (auto& award : suitAwardOf(collection)) Belongings(s).give(award.id, award.num);
  sendWhoHasSuit(s, collection, job);
}
const OnEnter suits{OnEnter::Features, [](Session& s) {
                      for (auto* collection : collectionsOf(QmbzConst::SUIT))
                        for (i64 job : {Warrior, Mage, Taoist})
                          if (suitOf(ServerPlayer(s), *collection, job).claim == Claim::Taken) sendWhoHasSuit(s, *collection, job);
                    }};
const Answer<c2s::take_equip_collection_prize> take{[](Session& s, const c2s::take_equip_collection_prize& m) {
  const CollectionKey key{m.key, m.extended};
  const auto* collection = getCollection(key.id());
  if (!collection || m.jobs.size() != m.parts.size()) return s.refuse("暂无奖励可领取");
  if (m.parts == List{QmbzConst::wholeSuit}) return takeSuit(s, *collection, m.jobs[0]);
  for (auto& piece : piecesOf(ServerPlayer(s), *collection, QmbzConst::ALL)) {
    bool isAskedFor = false;
    for (size_t i = 0; i < m.jobs.size(); ++i)
      if (m.jobs[i] == piece.job && m.parts[i] == piece.sentPart()) isAskedFor = true;
    if (!isAskedFor || piece.claim != Claim::Ready) continue;
    setClaimed(s, key.module(), key.taken(), piece.bit());
    const Award award = awardOf(*collection, piece);
    Belongings(s).give(award.id, award.num);
  }
}};
/// Both modules are sent at login, even if the player hasn't found anything yet.
const KeptNumbers known[] = {{MODULE_TYPE_COLLECT_EQUIP}, {MODULE_TYPE_EX_COLLECT_EQUIP}};
}  // namespace
