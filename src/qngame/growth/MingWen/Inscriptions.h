#pragma once
#include "qngame/growth/MingWen/messages.h"
#include "qngame/shared/growth/Step.h"

/// Inscriptions are set into holes of worn pieces. The digits of their item type are: 3, two for the suit, one for the quality, three for
/// the place in the suit.
constexpr i64 getMWSuitTypeByItemType(i64 type) { return type % 1000000 / 10000; }
constexpr i64 getMWPZByItemType(i64 type) { return type % 10000 / 1000; }
constexpr i64 getMWOrderByItemType(i64 type) { return type % 1000; }

namespace MingWenConst {
constexpr i64 POSNUM = 6;                 // how many holes a piece has
constexpr i64 SPA_POS = 6;                // the number of the special one
constexpr i64 pieces = 10;                // how many pieces with holes can be worn
std::string_view ColorName(i64 quality);  // the quality's name, such as "经典"; empty for an unknown quality
struct Formula {
  i64 pz;           // the quality of the materials
  i64 item_type;    // the item that the page shows for this quality
  i64 black_times;  // this many merges are sure to bring the next quality; 0: there is none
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
/// How the window looks where players choose from the gift.
struct GiftLook {
  i64 view_type = 1;  // 1: three large cells in a line, 2: seven smaller ones
  bool isshowItemName = true;
  std::span<const GiftSection> award_show_conf{};
};
GiftLook client_show_conf(i64 gift);
}  // namespace MingWenConst
/// Inscriptions lie in a package of their own, where each hole has its place. equip: where the piece with the hole is worn.
constexpr i64 getEquipePos(i64 equip, i64 hole) { return (equip - 1) * MingWenConst::POSNUM + hole; }
constexpr i64 equipOfPlace(i64 place) { return (place - 1) / MingWenConst::POSNUM + 1; }

/// A piece's special hole opens for good once `num` inscriptions of that quality are in holes.
struct SpecialHole {
  i64 quality, num;
};
SpecialHole specialHoleOf(i64 equip);

struct MingWenSuitData {
  i64 type, level, req_num, attr_id, color;
};
std::span<const MingWenSuitData> getMingWenSuitConf(i64 suit);
/// A suit of inscriptions, all of one quality. `members`: their item types, by their places in the suit.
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
    i64 hole = 0;  // its number in the piece, from 1
    bool open = false;
    i64 req_level = 0;          // the level that opens an ordinary hole
    i64 quality = 0, need = 0;  // the special hole needs this many more inscriptions of that quality to open
    Item item{};                // the inscription; without an item_type if the hole is empty
    bool better = false;        // whether the bag holds an inscription that is better for this hole
    bool operator==(const Hole&) const = default;
    bool isSame(const Hole& o) const { return hole == o.hole; }
  };
  struct Piece {
    i64 index = 0;  // where it is worn
    Item worn{};
    std::vector<Hole> holes{};
    std::optional<i64> lowest{};  // the lowest quality in its open holes; 0 if one is empty
    bool canDo = false;           // whether an inscription from the bag should be set into one of its holes
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> all;     // the worn equipment
  std::vector<Item> bag;      // the inscriptions in the bag, the best first
  std::vector<Item> inlaid;   // the inscriptions in the holes of worn pieces
  std::vector<Item> inHoles;  // those and the inscriptions of places where nothing is worn at the moment
  bool isMWEquipfull = true;  // whether every open hole has an inscription

  Inscriptions(const Grower& who, const InscriptionKind& kind);
  bool operator==(const Inscriptions&) const = default;
  bool checkMWred() const;                   // whether the badge is lit: the bag holds a better inscription than some hole
  bool isCanThMw(i64 item_type) const;       // whether an open hole is empty or holds a worse one
  bool isCanThMw2(i64 item_type) const;      // whether isCanThMw(), or a hole holds a duplicate that it could replace
  i64 getMinWenEquipNum(i64 quality) const;  // how many of `inHoles` have that quality or a higher one
  i64 countOfQuality(i64 quality) const;     // how many of `inlaid` have exactly that quality
  i64 countOf(i64 suit) const;               // how many different members of the suit are in holes

 private:
  Hole ordinaryHole(const Grower& who, i64 number) const;
  Hole specialHole(const Grower& who, i64 equip) const;
  Piece pieceAt(const Grower& who, const InscriptionKind& kind, i64 index, const Item& worn) const;
  void findImprovements();
};
/// The level that the suit has reached: each level needs a number of different members in holes.
i64 getMWSuitLevel(const Inscriptions& now, i64 suit);
