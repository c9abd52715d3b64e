#pragma once
#include "qngame/growth/Lunhui/messages.h"
#include "qngame/shared/growth/Step.h"

/// Experience and money become cultivation, cultivation becomes samsara levels, and these open places for pieces that can be recast.
namespace LunhuiConst {
constexpr i64 DH_MIN_LEVEL = 80, EVERY_DH_COUNT = 5, BUY_COUNT = 5, BUY_NEED_COST = 50, EQUIP_MAX_POS = 6, x_cost_item_type = 60100002;
struct Recast {
  i64 max_times;  // for pieces that were recast fewer times than that; 0: for all others
  i64 cost_item_num, price;
};
constexpr std::array<Recast, 3> x_addition_cfg{{{10, 1, 1000}, {30, 2, 2000}, {0, 3, 3000}}};
constexpr std::array<std::string_view, EQUIP_MAX_POS> EQUIP_NAME_FONT{"天道", "人道", "修罗道", "畜生道", "饿鬼道", "地狱道"},
    LunhuistarName{"起", "承", "转", "合", "圆", "满"};
constexpr int Equipe_Effect = 78995;
}  // namespace LunhuiConst

/// What sets the hero's samsara apart from the player's.
struct SamsaraSide {
  ModuleType module;
  PackageType package;
  Money money;
  void (*exchange)(), (*rise)(), (*buy)();
  void (*unlock)(i64 place), (*recast)(i64 place);
};
template <class M> void samsaraRequest() { send<M>(); }
template <class M> void samsaraRequest(i64 place) { send<M>(place); }
inline constexpr SamsaraSide samsaraSides[] = {  // of the player, of the hero
    {MODULE_TYPE_SAMSARA, PACKAGE_TYPE_SAMSARA, YuanBao, samsaraRequest<c2s::exchange_samsara_exp>, samsaraRequest<c2s::up_samsara_level>,
     samsaraRequest<c2s::buy_samsara_exchange_times>, samsaraRequest<c2s::unlock_samsara_equip_grid>,
     samsaraRequest<c2s::samsara_addition>},
    {MODULE_TYPE_HERO_SAMSARA, PACKAGE_TYPE_HERO_SAMSARA, GoldCoin, samsaraRequest<c2s::exchange_hero_samsara_exp>,
     samsaraRequest<c2s::up_hero_samsara_level>, samsaraRequest<c2s::buy_hero_samsara_exchange_times>,
     samsaraRequest<c2s::unlock_hero_samsara_equip_grid>, samsaraRequest<c2s::hero_samsara_addition>}};

std::string getLunhuiLevelName(i64 level);  // "2重承境"

/// A samsara level: cultivation pays for it, exchanges give cultivation, and what it opens is worn in six places.
struct Samsara {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiView", 100371100}}, {{"HeroLunhuiView", 100372100, true}}};
  struct Place {
    i64 place = 0, opensAt = 0;
    bool unlocked = false, unlockable = false;
    Item worn{}, offered{};  // without a type: nothing; offered: the best of the bag for an empty place
    bool operator==(const Place&) const = default;
    bool isSame(const Place& o) const { return place == o.place; }
  };
  std::vector<Step> steps;  // always one
  Step exchange;
  i64 exp = 0;                  // cultivation, which pays for levels
  i64 gains = 0, costsExp = 0;  // cultivation that an exchange gives, experience that it costs
  i64 exchangesLeft = 0, purchasesLeft = 0;
  std::vector<Place> places;

  Samsara(const Grower& who, const Kind&);
  bool operator==(const Samsara&) const = default;
  bool hasOpening() const {  // a place to unlock or to fill
    return std::ranges::any_of(places, [](auto& p) { return p.unlockable || p.offered.item_type; });
  }
};

/// What recasting has given, by place * 100 + attribute.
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
Attributes getRecastGains(const Grower& who);  // of all places

/// Worn pieces, whose attributes rise with each recasting up to the limits of their place.
struct SamsaraRecast {
  struct Kind : GrowthKind {};
  static constexpr Kind kinds[] = {{{"LunhuiEquipeView", 100371210}}, {{"HeroLunhuiEquipeView", 100372210, true}}};
  struct Line {  // an attribute, or a pair such as the least and greatest attack
    std::string name;
    i64 value = 0, most = 0, first = 0;     // first: what shows before it was ever recast
    i64 value2 = 0, most2 = 0, first2 = 0;  // of the second one; most2 0: there is none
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
