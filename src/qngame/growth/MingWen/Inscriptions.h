#pragma once
#include "qngame/growth/MingWen/messages.h"
#include "qngame/shared/growth/Step.h"

/// Inscriptions: an item's type is 3, two digits of its suit, one of its quality, three of its place in the suit.
constexpr i64 getMWSuitTypeByItemType(i64 type) { return type % 1000000 / 10000; }
constexpr i64 getMWPZByItemType(i64 type) { return type % 10000 / 1000; }
constexpr i64 getMWOrderByItemType(i64 type) { return type % 1000; }

namespace MingWenConst {
constexpr i64 POSNUM = 6, SPA_POS = 6;  // holes of a piece, the last of which is the special one
constexpr i64 pieces = 10;
std::string_view ColorName(i64 quality);  // "经典"; empty beyond the last one
struct Formula {
  i64 pz, item_type;  // the quality of the materials, and the item that the row shows
  i64 black_times;    // after that many merges the next quality is certain; 0: this is the highest
};
std::span<const Formula> HC_LIST_DATA();
struct GiftEntry {
  i64 itemtype, num;
};
std::span<const GiftEntry> x_gift_cfg(i64 gift);  // what can be chosen from a gift; empty: it is no such gift
struct GiftSection {
  std::string_view title;
  size_t first, last;  // entries, from 1
  bool operator==(const GiftSection&) const = default;
};
std::span<const GiftSection> client_show_conf(i64 gift);
}  // namespace MingWenConst
constexpr i64 getEquipePos(i64 equip, i64 hole) { return (equip - 1) * MingWenConst::POSNUM + hole; }

struct MingWenSuitData {
  i64 type, level, req_num, attr_id, color;
};
std::span<const MingWenSuitData> getMingWenSuitConf(i64 suit);
/// A suit of inscriptions. Its quality is that of its pieces; members: their item types, by place.
struct InscriptionSuit {
  i64 type = 0, quality = 0;
  std::map<i64, i64> members{};
};
const std::map<i64, InscriptionSuit>& getMWSuitData();

/// What sets the hero's inscriptions apart from the player's.
struct InscriptionKind {
  bool hero;
  PackageType worn, inlaid;
};
constexpr InscriptionKind ofRole{false, PACKAGE_TYPE_EQUIP_NORMAL, PACKAGE_TYPE_MWZB},
    ofHero{true, PACKAGE_TYPE_HERO_ZSZB, PACKAGE_TYPE_HERO_MWZB};

/// All that the page, its badge and the local server judge by.
struct Inscriptions {
  struct Hole {
    i64 hole = 0;
    bool open = false;
    i64 req_level = 0;          // the level that opens a normal hole
    i64 quality = 0, need = 0;  // the special hole opens with that many more inscriptions of that quality
    Item item{};
    bool better = false;  // the bag has something to put in
    bool operator==(const Hole&) const = default;
    bool isSame(const Hole& o) const { return hole == o.hole; }
  };
  struct Piece {
    i64 index = 0;
    Item worn{};
    std::vector<Hole> holes{};
    std::optional<i64> lowest{};  // quality in its open holes, 0 while one is empty
    bool canDo = false;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> all;     // equipment that is worn
  std::vector<Item> bag;      // the best first
  std::vector<Item> inlaid;   // the inscriptions in its holes
  bool isMWEquipfull = true;  // no open hole is empty

  Inscriptions(const Grower& who, const InscriptionKind& kind);
  bool operator==(const Inscriptions&) const = default;
  bool checkMWred() const;
  bool isCanThMw(i64 item_type) const;   // some open hole is empty or holds a lesser one
  bool isCanThMw2(i64 item_type) const;  // the same, or it would replace one that is there twice
  i64 getMinWenEquipNum(i64 quality) const;
  i64 countOf(i64 suit) const;  // how many different pieces of the suit are in holes
};
/// The highest level of a suit for which enough different pieces are in holes.
i64 getMWSuitLevel(const Inscriptions& now, i64 suit);
