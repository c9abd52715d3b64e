#pragma once
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/growth/Step.h"

/// Samsara is a level that is paid with cultivation. The player gets cultivation in exchange for experience and money. Samsara levels open
/// places for special pieces, whose attributes can be raised by recasting.
namespace LunhuiConst {
constexpr i64 DH_MIN_LEVEL = 80;            // the ordinary level that an exchange needs
constexpr i64 EVERY_DH_COUNT = 5;           // free exchanges of a day
constexpr i64 BUY_COUNT = 5;                // exchanges that can be bought in a day
constexpr i64 BUY_NEED_COST = 50;           // the price of one of these, in diamonds
constexpr i64 EQUIP_MAX_POS = 6;            // how many places there are
constexpr i64 x_cost_item_type = 60100002;  // the item that recasting takes
struct Recast {
  i64 max_times;             // the row is for pieces recast fewer times than that; 0: for all others
  i64 cost_item_num, price;  // what the next recasting of such a piece takes
};
constexpr std::array<Recast, 3> x_addition_cfg{{{10, 1, 1000}, {30, 2, 2000}, {0, 3, 3000}}};
constexpr std::array<std::string_view, EQUIP_MAX_POS> EQUIP_NAME_FONT{"天道", "人道", "修罗道", "畜生道", "饿鬼道", "地狱道"},
    LunhuistarName{"起", "承", "转", "合", "圆", "满"};
constexpr int Equipe_Effect = 78995;
}  // namespace LunhuiConst

/// The messages and packages that differ between the player's samsara and the hero's.
struct SamsaraSide {
  ModuleType module;
  PackageType package;
  Money money;
  void (*exchange)(), (*rise)(), (*buy)();
  void (*unlock)(i64 place), (*recast)(i64 place);
};
template <class M> void samsaraRequest() { send<M>(); }
template <class M> void samsaraRequest(i64 place) { send<M>(place); }
inline constexpr SamsaraSide samsaraSides[] = {  // the player's, then the hero's
    {.module = MODULE_TYPE_SAMSARA,
     .package = PACKAGE_TYPE_SAMSARA,
     .money = YuanBao,
     .exchange = samsaraRequest<c2s::exchange_samsara_exp>,
     .rise = samsaraRequest<c2s::up_samsara_level>,
     .buy = samsaraRequest<c2s::buy_samsara_exchange_times>,
     .unlock = samsaraRequest<c2s::unlock_samsara_equip_grid>,
     .recast = samsaraRequest<c2s::samsara_addition>},
    {.module = MODULE_TYPE_HERO_SAMSARA,
     .package = PACKAGE_TYPE_HERO_SAMSARA,
     .money = GoldCoin,
     .exchange = samsaraRequest<c2s::exchange_hero_samsara_exp>,
     .rise = samsaraRequest<c2s::up_hero_samsara_level>,
     .buy = samsaraRequest<c2s::buy_hero_samsara_exchange_times>,
     .unlock = samsaraRequest<c2s::unlock_hero_samsara_equip_grid>,
     .recast = samsaraRequest<c2s::hero_samsara_addition>}};

std::string getLunhuiLevelName(i64 level);  // such as "2重承境"

/// The samsara level, the exchange for cultivation, and the six places for pieces.
struct Samsara {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiView", 100371100}}, {{"HeroLunhuiView", 100372100, true}}};
  struct Place {
    i64 place = 0;
    i64 opensAt = 0;          // the samsara level from which the place can be unlocked
    bool unlocked = false;    // whether the player has unlocked it
    bool unlockable = false;  // whether the player can unlock it now
    Item worn{};              // without an item_type if none is worn
    Item offered{};           // for an empty place, the best piece in the bag; without an item_type if there is none
    Can canUnlock() const { return unlockable ? Can() : text("轮回%s重开启", getLunHuiJieAndStar(opensAt).tier); }
    bool operator==(const Place&) const = default;
    bool isSame(const Place& o) const { return place == o.place; }
  };
  std::vector<Step> steps;  // always one
  Step exchange;
  i64 exp = 0;            // the player's cultivation
  i64 gains = 0;          // how much cultivation an exchange brings
  i64 costsExp = 0;       // how much experience an exchange takes
  i64 exchangesLeft = 0;  // how many exchanges can still be made today
  i64 purchasesLeft = 0;  // how many further exchanges can be bought today
  std::vector<Place> places;

  Samsara(const Grower& who, const Kind&);
  bool operator==(const Samsara&) const = default;
  bool hasOpening() const {  // whether a place can be unlocked or filled
    return std::ranges::any_of(places, [](auto& p) { return p.unlockable || p.offered.item_type; });
  }
};

/// What recasting has added to each attribute. Keys are place * 100 + attribute.
struct SamsaraRecasts {
  Numbers role, hero;
  const Numbers& of(bool isHero) const { return isHero ? hero : role; }
  Numbers& of(bool isHero) { return isHero ? hero : role; }
  static i64 keyOf(i64 place, i64 attribute) { return place * 100 + attribute; }
  static i64 placeOf(i64 key) { return key / 100; }
};
struct SamsaraAdditionData {
  static constexpr std::string_view rowNumber = "job";
  i64 job;
  std::span<const i64> attri_types, init_attri_value, final_attri_value;
};
Found<SamsaraAdditionData> getSamsaraAddition(i64 place, i64 job);
Attributes getRecastGains(const Grower& who);  // for all places together

/// Recasting worn pieces. Each recasting raises the attributes of a piece, up to a limit for each place.
struct SamsaraRecast {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiEquipeView", 100371210}}, {{"HeroLunhuiEquipeView", 100372210, true}}};
  struct Line {  // an attribute, or a pair such as the least and the greatest attack
    std::string name;
    i64 value = 0;                            // what recasting has added so far
    i64 most = 0;                             // the limit of value
    i64 initial = 0;                          // what to show instead of value before the first recasting
    i64 value2 = 0, most2 = 0, initial2 = 0;  // the same for the second attribute of a pair; most2 is 0 if there is none
    bool operator==(const Line&) const = default;
  };
  struct Piece : Step {
    Item worn{};
    std::vector<Line> lines{};
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;  // `level` is how often the piece was recast
  SamsaraRecast(const Grower& who, const Kind&);
  static std::vector<Line> linesOf(const Numbers& recasts, i64 place, i64 job);
  bool operator==(const SamsaraRecast&) const = default;
};
