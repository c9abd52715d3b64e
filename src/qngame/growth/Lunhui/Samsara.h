#pragma once
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/growth/Step.h"

/// Samsara is a level that is paid with cultivation. The player gets cultivation in exchange for experience and money. Samsara levels open
/// places for special pieces, whose attributes can be raised by recasting.
namespace LunhuiConst {
constexpr i64 DH_MIN_LEVEL = 80, EVERY_DH_COUNT = 5, BUY_COUNT = 5, BUY_NEED_COST = 50, EQUIP_MAX_POS = 6, x_cost_item_type = 60100002;
struct Recast {
  i64 max_times;  // the row is for pieces recast fewer times than that; 0: for all others
  i64 cost_item_num, price;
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
    {MODULE_TYPE_SAMSARA, PACKAGE_TYPE_SAMSARA, YuanBao, samsaraRequest<c2s::exchange_samsara_exp>, samsaraRequest<c2s::up_samsara_level>,
     samsaraRequest<c2s::buy_samsara_exchange_times>, samsaraRequest<c2s::unlock_samsara_equip_grid>,
     samsaraRequest<c2s::samsara_addition>},
    {MODULE_TYPE_HERO_SAMSARA, PACKAGE_TYPE_HERO_SAMSARA, GoldCoin, samsaraRequest<c2s::exchange_hero_samsara_exp>,
     samsaraRequest<c2s::up_hero_samsara_level>, samsaraRequest<c2s::buy_hero_samsara_exchange_times>,
     samsaraRequest<c2s::unlock_hero_samsara_equip_grid>, samsaraRequest<c2s::hero_samsara_addition>}};

std::string getLunhuiLevelName(i64 level);  // such as "2重承境"

/// The samsara level, the exchange for cultivation, and the six places for pieces.
struct Samsara {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiView", 100371100}}, {{"HeroLunhuiView", 100372100, true}}};
  struct Place {
    i64 place = 0, opensAt = 0;
    bool unlocked = false, unlockable = false;
    Item worn{}, offered{};  // without an item_type if there is none; offered: the best piece in the bag for an empty place
    bool operator==(const Place&) const = default;
    bool isSame(const Place& o) const { return place == o.place; }
  };
  std::vector<Step> steps;  // always one
  Step exchange;
  i64 exp = 0;                  // the player's cultivation
  i64 gains = 0, costsExp = 0;  // gains: the cultivation that an exchange brings; costsExp: its price in experience
  i64 exchangesLeft = 0, purchasesLeft = 0;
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
  i64 job;
  std::span<const i64> attri_types, init_attri_value, final_attri_value;
};
Found<SamsaraAdditionData> getSamsaraAddition(i64 place, i64 job);
Attributes getRecastGains(const Grower& who);  // for all places together

/// Recasting worn pieces. Each time raises their attributes, up to a limit for each place.
struct SamsaraRecast {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiEquipeView", 100371210}}, {{"HeroLunhuiEquipeView", 100372210, true}}};
  struct Line {  // an attribute, or a pair such as the least and the greatest attack
    std::string name;
    i64 value = 0, most = 0, first = 0;     // first: the value to show before the first recasting
    i64 value2 = 0, most2 = 0, first2 = 0;  // the second attribute of a pair; most2 is 0 if there is none
    bool operator==(const Line&) const = default;
  };
  struct Piece : Step {
    Item worn{};
    std::vector<Line> lines{};
    bool operator==(const Piece&) const = default;
  };
  std::vector<Piece> steps;
  SamsaraRecast(const Grower& who, const Kind&);
  static std::vector<Line> linesOf(const Numbers& recasts, i64 place, i64 job);
  bool operator==(const SamsaraRecast&) const = default;
};
