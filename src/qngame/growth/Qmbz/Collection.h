#pragma once
#include "qngame/growth/Qmbz/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/common/Awards.h"
#include "qngame/shared/common/Can.h"

/// Players get a prize for each piece of equipment that they find for the first time. All pieces of one tier form a collection.
struct Collection {
  i64 id;
  std::string_view name;
  ItemSort equip_type;
  i64 equip_lv;           // the level of its pieces; weapons and clothes are one level higher
  i64 yuanbao, diamonds;  // the prize for a piece, as awardOf() says
  bool hasJobs = true;    // if false, its pieces fit every job and form no suit
};
namespace QmbzConst {
/// The pages: pieces with a prize in yuanbao, those with one in diamonds, suits, or all pieces.
enum VIEW_TYPE : int { YUANBAO = 1, DIAMOND, SUIT, ALL };
constexpr i64 QMBZ_OPEN_DAY = 30;                            // the last server day of the countdown that the pages show
constexpr i64 MAX_CHECK_PART = 10;                           // how many bits the pieces of each job have
constexpr i64 wholeSuit = 0;                                 // stands for the suit in messages, instead of one of its pieces
constexpr i64 SUIT_CHECK_PART[] = {1, 2, 3, 4, 5, 6, 8, 9};  // the positions of the pieces of a suit
constexpr i64 womensClothes = 7;  // their position in messages and bits, where POSITION_ARMOR means men's clothes
constexpr bool IS_DIAMOND_PART(i64 part) { return part <= POSITION_ARMOR; }  // weapon and clothes, whose prize is in diamonds
constexpr i64 XYSZ = 50;  // the collection of dragon-slayer pieces, which bears a picture of its own
constexpr Collection ALL_LIST[] = {
    {1, "一转装备", ITEM_SORT_NORMAL_EQUIPMENT, 4, 2000, 5},      {2, "二转装备", ITEM_SORT_NORMAL_EQUIPMENT, 6, 4000, 8},
    {3, "三转装备", ITEM_SORT_NORMAL_EQUIPMENT, 8, 6000, 10},     {4, "四转装备", ITEM_SORT_NORMAL_EQUIPMENT, 10, 10000, 15},
    {5, "五转装备", ITEM_SORT_NORMAL_EQUIPMENT, 12, 20000, 20},   {6, "六转装备", ITEM_SORT_NORMAL_EQUIPMENT, 14, 30000, 30},
    {XYSZ, "屠龙神装", ITEM_SORT_DRAGON_SLAYER, 1, 0, 50, false}, {1060, "八转装备", ITEM_SORT_NORMAL_EQUIPMENT, 16, 50000, 50}};
}  // namespace QmbzConst

/// Where the server stores a collection. Those with ids from 1060 on, the extended ones, lie in a module of their own.
struct CollectionKey {
  i64 key;
  bool extended;
  static constexpr i64 firstExtended = 1060, idMinusKey = 1000;
  static CollectionKey of(i64 id) {
    const bool extended = id >= firstExtended;
    return {extended ? id - idMinusKey : id, extended};
  }
  ModuleType module() const { return extended ? MODULE_TYPE_EX_COLLECT_EQUIP : MODULE_TYPE_COLLECT_EQUIP; }
  i64 id() const { return extended ? key + idMinusKey : key; }
  // keys in the module
  i64 found() const { return key; }         // the bits of this number are the found pieces
  i64 taken() const { return 100 + key; }   // the same for pieces whose prize was claimed
  i64 suits() const { return 2000 + key; }  // for which jobs the prize of the suit was claimed
};

struct CollectionPiece {
  i64 part;      // its position
  i64 job, sex;  // for whom it is; sex 0 stands for both
  Claim claim = Claim::Locked;
  i64 sentPart() const { return part == POSITION_ARMOR && sex == Female ? QmbzConst::womensClothes : part; }
  i64 bit() const { return (jobIndex(job) - 1) * QmbzConst::MAX_CHECK_PART + sentPart(); }
  bool operator==(const CollectionPiece&) const = default;
  bool isSame(const CollectionPiece& o) const { return part == o.part && job == o.job && sex == o.sex; }
};
i64 itemOf(const Collection& collection, const CollectionPiece& piece);
Award awardOf(const Collection& collection, const CollectionPiece& piece);
const Collection* getCollection(i64 id);
std::vector<const Collection*> collectionsOf(QmbzConst::VIEW_TYPE view);

/// The pieces that a page shows of a collection. Those with a prize to claim come first, those already claimed last.
std::vector<CollectionPiece> piecesOf(const PlayerFacts& who, const Collection& collection, QmbzConst::VIEW_TYPE view);
bool hasPending(const PlayerFacts& who, QmbzConst::VIEW_TYPE view);  // whether the page has a prize to claim

/// A suit has all pieces for one job. Only the first players of a server who complete it get its prize.
struct CollectionSuit {
  i64 found = 0;  // how many of its pieces the player has found
  Claim claim = Claim::Locked;
  std::optional<i64> left{}, fewerThan{};  // how many prizes the page says are left: exactly, or fewer than this
  i64 places() const { return left ? *left : fewerThan.value_or(0); }
  Can canTake() const {
    if (claim != Claim::Ready) return "尚未达到领取条件";
    return places() ? Can() : Can("已无剩余名额");
  }
  bool operator==(const CollectionSuit&) const = default;
};
constexpr i64 counterOf(i64 id, i64 job) { return id + 100 * jobIndex(job); }  // key of the number of players who have completed that suit
CollectionSuit suitOf(const PlayerFacts& who, const Collection& collection, i64 job);
std::vector<Award> suitAwardOf(const Collection& collection);
