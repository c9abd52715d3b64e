/*
 * Decides for one player which stored rune suits each slot, what raising a worn rune costs, which
 * runes are worth making and which may be recycled. RuneType::of turns an item_type into kind,
 * slot and quality, and these lead to the worn rune that a candidate is compared with. RuneSet
 * combines the floors beaten, the worn rune and the proposal into one state per slot, which both
 * the badges and the server's answer for wearing a rune read.
 */
#include "qngame/growth/Achievement/Runes.h"

#include "core/data/config.h"
#include "qngame/shared/common/setController.h"
#include "qngame/shared/item/ItemAttributes.h"

namespace {
struct FuWenPosActiveData {
  i64 type, pos, req_layer;
};

bool fits(const Item& stored, i64 kind, i64 slot) {
  const auto rune = RuneType::of(stored.item_type);
  return rune.kind == kind && rune.slot == slot;
}
i64 qualityOf(const Item& rune) { return RuneType::of(rune.item_type).quality; }
const Item* wornAt(const PlayerFacts& who, i64 kind, i64 slot) {
  const auto& worn = who.package(runePackage(kind));
  const auto rune = worn.find(slot);
  return rune == worn.end() ? nullptr : &rune->second;
}
/// How many floors of the heaven pass open the slot.
i64 floorsFor(i64 kind, i64 slot) {
  const auto slots = table<FuWenPosActiveData>().group(kind);
  const auto row = std::ranges::find(slots, slot, &FuWenPosActiveData::pos);
  if (row == slots.end()) throw Error(text("FuWenPosActiveData has no slot %s for runes of kind %s", slot, kind));
  return row->req_layer;
}
bool isOpen(const PlayerFacts& who, i64 kind, i64 slot) {
  const i64 floorsBeaten = who.numbers(MODULE_TYPE_HEAVEN_PASS)[0];
  return floorsBeaten >= floorsFor(kind, slot);
}

/// Returns the item_id of the stored rune to put into the slot, or 0 if none is better than the worn one. In the order of the storage, each
/// rune replaces the choice so far if its quality is higher, or if it has the same quality and a higher level than the worn rune.
i64 runeToPropose(const PlayerFacts& who, i64 kind, i64 slot) {
  const Item* worn = wornAt(who, kind, slot);
  // An empty slot counts as quality 0, so a fitting rune of quality 1 is already proposed.
  i64 bestQuality = worn ? qualityOf(*worn) : 0;
  i64 best = 0;
  const i64 wornLevel = worn ? runeLevel(*worn) : 1;
  for (auto& [cell, stored] : who.package(PACKAGE_TYPE_RUNE_STORAGE)) {
    if (!fits(stored, kind, slot)) continue;
    const i64 quality = qualityOf(stored);
    // With a worn rune of quality 3 and level 5, a stored one of quality 3 needs level 6 or more,
    // while one of quality 4 wins at level 1.
    const bool isBetter = quality > bestQuality || (quality == bestQuality && runeLevel(stored) > wornLevel);
    if (!isBetter) continue;
    bestQuality = quality;
    best = stored.item_id;
  }
  return best;
}
/// Whether a rune that fits the same slot and is at least as good is worn or stored.
bool hasAsGood(const PlayerFacts& who, const RuneType& rune) {
  const auto isAsGood = [&rune](auto& entry) {
    return fits(entry.second, rune.kind, rune.slot) && qualityOf(entry.second) >= rune.quality;
  };
  return std::ranges::any_of(who.package(runePackage(rune.kind)), isAsGood) ||
         std::ranges::any_of(who.package(PACKAGE_TYPE_RUNE_STORAGE), isAsGood);
}
RuneSlotState stateOf(bool isOpen, const Item* worn, i64 proposal) {
  // Locked has to be tested first, because runeToPropose doesn't look at whether the slot is open
  // and may well name a rune for a locked one.
  if (!isOpen) return RuneSlotState::Locked;
  if (!proposal) return RuneSlotState::Open;
  return worn ? RuneSlotState::CanReplace : RuneSlotState::CanWear;
}
}  // namespace

i64 attributeIdOfRune(i64 item_type) {
  const auto ids = getItemAttributes(item_type);
  return ids.empty() ? 0 : ids[0];
}

RuneSet::RuneSet(const PlayerFacts& who, i64 kind) : kind(kind) {
  // Slots are added in order from 1 without gaps, even locked ones, since the server picks a slot
  // by its number with nth.
  for (i64 slot = 1; slot <= runeSlots; ++slot) {
    RuneSlot s{.slot = slot, .req_layer = floorsFor(kind, slot), .proposal = runeToPropose(who, kind, slot)};
    const Item* worn = wornAt(who, kind, slot);
    if (worn) s.worn = *worn;
    s.state = stateOf(isOpen(who, kind, slot), worn, s.proposal);
    slots.push_back(std::move(s));
  }
}
bool RuneSet::canImprove() const {
  return std::ranges::any_of(slots, [](auto& s) { return s.state == RuneSlotState::CanWear || s.state == RuneSlotState::CanReplace; });
}

RuneLevels::RuneLevels(const Grower& who, const Kind&) {
  // The steps of all kinds share one list, so the place has to tell them apart: kind 2, slot 3
  // becomes 23. This holds as long as slot numbers stay below 10.
  for (i64 kind = 1; kind <= runeKinds; ++kind)
    for (auto& [slot, item] : who.player.package(runePackage(kind))) {
      const i64 level = runeLevel(item);
      const i64 attributes = attributeIdOfRune(item.item_type);
      // Both attribute ids are the same because they depend on the item_type, which raising the
      // level doesn't change.
      Step step{.place = placeOf(kind, slot), .level = level, .attrId = attributes, .nextAttrId = attributes};
      if (const auto next = getRuneLevel(RuneType::of(item.item_type), level + 1))
        step.takes(who, runeEssence, next->req_data, "符文精华不足");
      else
        step.ends("已满级");
      steps.push_back({std::move(step), item});
    }
  if (steps.empty()) steps.emplace_back().refuses("没有穿戴符文");
}

RuneExchange::RuneExchange(const PlayerFacts& who) {
  const auto& body = who.character(OfPlayer);
  for (auto& row : table<ItemFormulaData>().all()) {
    if (!isRune(row.itemtype)) continue;
    const auto rune = RuneType::of(row.itemtype);
    const Item* worn = wornAt(who, rune.kind, rune.slot);
    // isBetter looks only at the worn rune, isWanted also at the storage. With quality 2 worn and
    // quality 4 stored, a formula for quality 3 is better but not wanted, so it gets no badge.
    entries.push_back({.itemtype = getMainPlayerEquip(row.itemtype, {body.job, body.sex}),
                       .formula = &row,
                       .gold = who.owned(YuanBao),
                       .material = row.req_id.empty() ? 0 : who.owned(row.req_id[0]),
                       .isBetter = !worn || qualityOf(*worn) < rune.quality,
                       .isWanted = isOpen(who, rune.kind, rune.slot) && !hasAsGood(who, rune)});
  }
}

bool checkRuneCanRecyle(const PlayerFacts& who, i64 item_type) {
  const auto rune = RuneType::of(item_type);
  const Item* worn = wornAt(who, rune.kind, rune.slot);
  // A rune for an empty slot is kept, whatever its quality. With quality 3 worn, stored runes of
  // quality 3 or less may go; their levels play no part.
  return worn && isOpen(who, rune.kind, rune.slot) && rune.quality <= qualityOf(*worn);
}
bool checkRuneCanSelected(const PlayerFacts& who, i64 item_type, i64 setting) {
  // Setting 3 gives 2, so qualities up to 2 are ticked.
  const i64 highestTicked = setting - 1;  // setting 1 ticks no quality
  return RuneType::of(item_type).quality <= highestTicked && checkRuneCanRecyle(who, item_type);
}
i64 getRecycleSetting(const PlayerFacts& who) {
  const i64 chosen = who.numbers(NEW_SET_MODE_TYPE_1)[RUNE_RECYLE];
  // 0 means that no choice is recorded, which differs from setting 1, the choice to tick nothing.
  return chosen ? chosen : runeRecycleDefault;
}
bool canRecycleRunes(const PlayerFacts& who) {
  const i64 setting = getRecycleSetting(who);
  return std::ranges::any_of(who.package(PACKAGE_TYPE_RUNE_STORAGE),
                             [&](auto& stored) { return checkRuneCanSelected(who, stored.second.item_type, setting); });
}
