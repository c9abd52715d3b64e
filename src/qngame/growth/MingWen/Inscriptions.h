#pragma once
#include "qngame/growth/MingWen/messages.h"
#include "qngame/shared/growth/Step.h"

/// Inscriptions are set into holes of worn pieces. The digits of their item type are: 3, two for the suit, one for the quality, three for
/// the place in the suit.
constexpr i64 getMWSuitTypeByItemType(i64 type) { return type % 1000000 / 10000; }
constexpr i64 getMWPZByItemType(i64 type) { return type % 10000 / 1000; }
constexpr i64 getMWOrderByItemType(i64 type) { return type % 1000; }

namespace MingWenConst {
constexpr i64 POSNUM = 6, SPA_POS = 6;  // POSNUM: how many holes a piece has; SPA_POS: the number of the special one
constexpr i64 pieces = 10;
std::string_view ColorName(i64 quality);  // such as "经典"; empty for an unknown quality
struct Formula {
  i64 pz, item_type;  // pz: the quality of the materials; item_type: the item that stands for the row
  i64 black_times;    // after that many merges the next quality is certain; 0: there is no higher quality
};
std::span<const Formula> HC_LIST_DATA();
struct GiftEntry {
  i64 itemtype, num;
};
std::span<const GiftEntry> x_gift_cfg(i64 gift);  // the items from which the player can choose; empty if `gift` offers no choice
struct GiftSection {
  std::string_view title;
  size_t first, last;  // numbers of entries, from 1
  bool operator==(const GiftSection&) const = default;
};
std::span<const GiftSection> client_show_conf(i64 gift);
}  // namespace MingWenConst
constexpr i64 getEquipePos(i64 equip, i64 hole) { return (equip - 1) * MingWenConst::POSNUM + hole; }

struct MingWenSuitData {
  i64 type, level, req_num, attr_id, color;
};
std::span<const MingWenSuitData> getMingWenSuitConf(i64 suit);
/// A suit of inscriptions, all of one quality. `members` are their item types, by place.
struct InscriptionSuit {
  i64 type = 0, quality = 0;
  std::map<i64, i64> members{};
};
const std::map<i64, InscriptionSuit>& getMWSuitData();

/// The packages that differ between the player's inscriptions and the hero's.
struct InscriptionKind {
  bool hero;
  PackageType worn, inlaid;
};
constexpr InscriptionKind ofRole{false, PACKAGE_TYPE_EQUIP_NORMAL, PACKAGE_TYPE_MWZB},
    ofHero{true, PACKAGE_TYPE_HERO_ZSZB, PACKAGE_TYPE_HERO_MWZB};

/// Everything that the page, its badge and the local server need to know about somebody's inscriptions.
struct Inscriptions {
  struct Hole {
    i64 hole = 0;
    bool open = false;
    i64 req_level = 0;          // the level that opens an ordinary hole
    i64 quality = 0, need = 0;  // the special hole needs this many more inscriptions of that quality to open
    Item item{};
    bool better = false;  // whether the bag holds an inscription that is better for this hole
    bool operator==(const Hole&) const = default;
    bool isSame(const Hole& o) const { return hole == o.hole; }
  };
  struct Piece {
    i64 index = 0;
    Item worn{};
    std::vector<Hole> holes{};
    std::optional<i64> lowest{};  // the lowest quality in its open holes; 0 if one is empty
    bool canDo = false;
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> all;     // the worn equipment
  std::vector<Item> bag;      // the inscriptions in the bag, the best first
  std::vector<Item> inlaid;   // the inscriptions in all holes
  bool isMWEquipfull = true;  // whether every open hole has an inscription

  Inscriptions(const Grower& who, const InscriptionKind& kind);
  bool operator==(const Inscriptions&) const = default;
  bool checkMWred() const;
  bool isCanThMw(i64 item_type) const;   // whether an open hole is empty or holds a worse one
  bool isCanThMw2(i64 item_type) const;  // the same, but a duplicate in a hole may be replaced, too
  i64 getMinWenEquipNum(i64 quality) const;
  i64 countOf(i64 suit) const;  // how many different members of the suit are in holes
};
/// The level that the suit has reached: each level needs a number of different members in holes.
i64 getMWSuitLevel(const Inscriptions& now, i64 suit);
