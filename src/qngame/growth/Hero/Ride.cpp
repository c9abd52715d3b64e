#include "qngame/growth/Hero/Ride.h"

#include "core/data/levels.h"
#include "qngame/shared/character/Looks.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"

i64 RideState::levelOf(i64 skin) const { return valueBy(skins, skinLevels, skin); }

AssistOpening assistEquip_checkOpen(i64 slot, i64 level) {
  const i64 stage = within(slot, 1, assistPlaces);  // each of the first five stages opens one more place
  return {level > 0 && RideState{level}.stage() >= stage, stage};
}
/// For comparing pieces: a higher quality counts more than a higher level.
static std::pair<i64, i64> worth(i64 item_type) {
  return item_type ? std::pair(getItemColor(item_type), getEquipLevelByItemType(item_type)) : std::pair<i64, i64>();
}
Found<Item> getCanPutOnEquip(const Grower& who, const RideKind& ride, i64 slot) {
  const auto worn = who.worn(ride.pieces, slot);
  const auto fits = [&](const Item& item) {
    return packageOf(getNewItemType(item.item_type), ride.hero) == ride.pieces && getEquipPosByItemType(item.item_type) == slot &&
           CheckCanEquipOn(item, who.data());
  };
  Found<Item> best = worn;
  for (auto& [cell, item] : who.player.package(PACKAGE_TYPE_NORMAL))
    if (fits(item) && (!best || worth(item.item_type) > worth(best->item_type))) best = Found<Item>(&item);
  const bool isWorn = best && worn && best->item_id == worn->item_id;
  return isWorn ? Found<Item>() : best;
}

static Step nextLevelOf(const Grower& who, const RideKind& ride) {
  const auto rows = table<RideData>(ride.levels);
  const auto attributesOf = [](const Found<RideData>& row) -> i64 { return row ? row->attribute_id : 0; };
  const i64 level = ride.state(who.player).level;
  const auto next = rows.find(level + 1);
  Step step{.place = 1, .level = level, .attrId = attributesOf(rowOfLevel(rows, level)), .nextAttrId = attributesOf(next)};
  if (next && next->level_up_item) {
    step.takes(who, next->level_up_item, next->level_up_nums, "道具不足");
    step.asksLevel(who, next->req_level, "等级不足");
  } else {
    step.ends("已满级");
  }
  return step;
}
/// Whether a mount or wings could rise now with enough of these pills.
static bool raisesRide(const PlayerFacts& player, i64 pill) {
  return std::ranges::any_of(rides, [&](auto& ride) {
    if (ride.material != pill) return false;
    const Step step = nextLevelOf({player, ride.hero}, ride);
    return !step.top && step.levelAsked().met();
  });
}
Ride::Ride(const Grower& who, const Kind& kind) {
  const auto& ride = kind.ride();
  const auto state = ride.state(who.player);
  const i64 level = state.level;
  const auto shown = rowOfLevel(table<RideData>(ride.levels), std::max<i64>(level, 1));
  look = shown && shown->skin_id ? shown->skin_id : ride.plainLook();
  stage = state.stage();
  star = state.star();
  steps.push_back(nextLevelOf(who, ride));

  for (i64 place = 1; place <= assistPlaces; ++place) {
    const auto worn = who.worn(ride.pieces, place);
    const auto offered = getCanPutOnEquip(who, ride, place);
    places.push_back({place, assistEquip_checkOpen(place, level), worn ? *worn : Item{}, offered ? *offered : Item{}});
  }
}

i64 rideLookOf(const PlayerFacts& player, RideNo no) {
  const auto& ride = rides[no];
  const auto now = ride.state(player);
  if (const auto skin = table<RideSkinData>(ride.skins()).group(now.shown); !skin.empty())
    return rowOfLevel(skin, std::max<i64>(now.levelOf(now.shown), 1))->look;
  const auto row = rowOfLevel(table<RideData>(ride.levels), now.level);
  if (!row) return 0;
  const i64 lookOfLevel = row->skin_id;
  return lookOfLevel ? lookOfLevel : ride.plainLook();
}

/// The skin's step to its next level. rows: the rows of this skin, one for each of its levels.
static RideSkins::Skin skinOf(const Grower& who, const RideState& state, std::span<const RideSkinData> rows) {
  constexpr i64 colourOfSpecials = 6;
  const auto& first = rows.front();
  const i64 level = within(state.levelOf(first.id), 0, std::ssize(rows));
  const auto shown = rowOfLevel(rows, std::max<i64>(level, 1));  // before its activation, the skin is shown at level 1
  RideSkins::Skin skin{{.level = level, .attrId = shown->attribute_id}};
  skin.id = first.id;
  skin.look = shown->look;
  skin.pictures = first.look;
  skin.levelAttrId = first.attribute_id;
  skin.name = nameOfSkin(first.look);
  skin.magic_type = shown->magic_type;
  skin.magic_level = shown->magic_level;
  skin.shown = state.shown == first.id;
  skin.special = first.explain_color == colourOfSpecials;
  const auto next = rowAfter(rows, level);
  if (!next) {
    skin.ends("已满级");
    return skin;
  }
  skin.takes(who, next->req_item, next->req_item_nums, "道具不足");
  // Pills give many times as much to the ride itself, so a skin isn't recommended while they could raise the ride.
  if (skin.isReady()) skin.recommended = !raisesRide(who.player, next->req_item);
  return skin;
}
RideSkins::RideSkins(const Grower& who, const Kind& kind) {
  const auto& ride = kind.ride();
  const auto state = ride.state(who.player);
  const auto skins = table<RideSkinData>(ride.skins());
  for (auto& row : skins.all()) {
    if (row.level != 1) continue;  // one step for each skin, not for each of its levels
    steps.push_back(skinOf(who, state, skins.group(row.id)));
    steps.back().place = std::ssize(steps);
  }
}
