#include "base/chance.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "qngame/growth/ForgingSystem/Enhancement.h"
#include "qngame/growth/ForgingSystem/Infusion.h"
#include "qngame/growth/ForgingSystem/Zodiac.h"

/// Crafts that raise places rather than pieces. The character stores the levels in the same structs that are sent to the client.
namespace {
const Kept<s2c::addition_info> enhancementLevels{"addition_info"};
const Kept<s2c::hero_addition_info> heroEnhancementLevels{"hero_addition_info"};
const Kept<s2c::spirit_etc> infusionLevels{"spirit_etc"};
const Kept<s2c::hero_spirit_etc> heroInfusionLevels{"hero_spirit_etc"};
const Kept<s2c::user_sx_addition_info> zodiacLevels{"user_sx_addition_info"};
const Kept<s2c::hero_sx_addition_info> heroZodiacLevels{"hero_sx_addition_info"};
constexpr i64 certain = 10000;  // the rate of an attempt that never fails
/// The stored levels of a craft. Enhancement and infusion, which have a suit, list all places. The zodiac only lists raised ones.
template <class M> M& recordOf(Session& s) {
  auto& record = s.character.part<M>();
  if constexpr (requires { record.role_id; }) record.role_id = s.character.id;
  constexpr bool isEnhancement = requires { record.level; };
  constexpr bool isZodiac = requires { record.poss; };
  constexpr bool isInfusion = !isEnhancement && !isZodiac;
  if constexpr (isEnhancement) record.level.resize(ForgingSuit::size);
  if constexpr (isInfusion) record.levels.resize(ForgingSuit::size);  // infusion calls its list `levels`, not `level`
  return record;
}

/// Tries to enhance a place. With place 0, it tries each place once, the lowest level first, and fails only if none of them rises. Every
/// attempt costs stones, even a failed one.
template <class M> void enhance(Session& s, const Enhancement::Kind& kind, i64 place) {
  const ServerPlayer player(s);
  const auto getParts = [&] { return Enhancement({player, kind.hero}, kind).steps; };
  const bool triesAll = place == 0;
  auto order = getParts();
  std::ranges::stable_sort(order, {}, &Step::level);
  auto& record = recordOf<M>(s);
  i64 tries = 0, risen = 0;
  for (auto& next : order) {
    if (!triesAll && next.place != place) continue;
    const auto parts = getParts();  // calculated again, since the last attempt has used up stones
    const auto& part = *std::ranges::find(parts, next.place, &Step::place);
    if (triesAll && !part.isReady()) continue;  // otherwise payStep() would show a refusal for each place that can't rise
    if (!payStep(s, part)) continue;
    ++tries;
    const bool rises = below(certain) < part.rate;
    if (!rises) continue;
    ++nth(record.level, part.place);
    ++risen;
  }
  if (!tries) return;
  s.send(s2c::item_addtion_result{risen > 0});
  s.send(record);
  updateAttributes(s);
  constexpr i64 noId = 0;
  countForTask(s, TASK_ENHANCE, noId, tries);
}
const Answer<c2s::addition_equip_level> enhanced{
    [](Session& s, const c2s::addition_equip_level& m) { enhance<s2c::addition_info>(s, Enhancement::kinds[OfPlayer], m.part); }};
const Answer<c2s::hero_addition_equip_level> heroEnhanced{
    [](Session& s, const c2s::hero_addition_equip_level& m) { enhance<s2c::hero_addition_info>(s, Enhancement::kinds[OfHero], m.part); }};

template <class M> void infuse(Session& s, const Infusion::Kind& kind, i64 grid) {
  const ServerPlayer player(s);
  if (!payStep(s, Infusion({player, kind.hero}, kind).steps, grid)) return;
  auto& record = recordOf<M>(s);
  ++nth(record.levels, grid);
  s.send(record);
  updateAttributes(s);
}
const Answer<c2s::infuse_sp> infused{
    [](Session& s, const c2s::infuse_sp& m) { infuse<s2c::spirit_etc>(s, Infusion::kinds[OfPlayer], m.grid); }};
const Answer<c2s::hero_infuse_sp> heroInfused{
    [](Session& s, const c2s::hero_infuse_sp& m) { infuse<s2c::hero_spirit_etc>(s, Infusion::kinds[OfHero], m.grid); }};

template <class M> void raiseSuit(Session& s, ForgingSuit::Index index) {
  const auto& kind = ForgingSuit::kinds[index];
  const ServerPlayer player(s);
  if (!payStep(s, ForgingSuit({player, kind.hero}, kind).steps.front())) return;
  auto& record = recordOf<M>(s);
  ++record.suit_level;
  s.send(record);
  updateAttributes(s);
}
const Answer<c2s::up_addition_suit> suit{
    [](Session& s, const c2s::up_addition_suit&) { raiseSuit<s2c::addition_info>(s, ForgingSuit::Enhanced); }};
const Answer<c2s::hero_up_addition_suit> heroSuit{
    [](Session& s, const c2s::hero_up_addition_suit&) { raiseSuit<s2c::hero_addition_info>(s, ForgingSuit::HeroEnhanced); }};
const Answer<c2s::active_infuse_level_attr> spiritSuit{
    [](Session& s, const c2s::active_infuse_level_attr&) { raiseSuit<s2c::spirit_etc>(s, ForgingSuit::Infused); }};
const Answer<c2s::hero_up_infuse_suit> heroSpiritSuit{
    [](Session& s, const c2s::hero_up_infuse_suit&) { raiseSuit<s2c::hero_spirit_etc>(s, ForgingSuit::HeroInfused); }};

template <class M> void raiseZodiac(Session& s, const Zodiac::Kind& kind, i64 pos) {
  const ServerPlayer player(s);
  if (!payStep(s, Zodiac({player, kind.hero}, kind).steps, pos)) return;
  auto& record = recordOf<M>(s);
  ++valueToChange(record.poss, record.levels, pos);
  s.send(record);
  updateAttributes(s);
}
const Answer<c2s::sxzb_addition_up_level> zodiac{
    [](Session& s, const c2s::sxzb_addition_up_level& m) { raiseZodiac<s2c::user_sx_addition_info>(s, Zodiac::kinds[OfPlayer], m.pos); }};
const Answer<c2s::hero_sxzb_addition_up_level> heroZodiac{[](Session& s, const c2s::hero_sxzb_addition_up_level& m) {
  raiseZodiac<s2c::hero_sx_addition_info>(s, Zodiac::kinds[OfHero], m.pos);
}};

/// The attributes of infusion, the zodiac and both suits. A place only gives attributes while something is worn there.
const GivesAttributes infusionZodiacAndSuits{[](Session& s, bool hero) {
  const ServerPlayer player(s);
  const Grower who{player, hero};
  const Infusion infusion(who, Infusion::kinds[hero]);
  List ids;
  for (auto& grid : infusion.steps)
    if (grid.level) ids.push_back(grid.attrId);
  for (auto& piece : Zodiac(who, Zodiac::kinds[hero]).steps) ids.push_back(piece.attrId);
  for (auto& suit : {infusion.suit, Enhancement(who, Enhancement::kinds[hero]).suit})
    if (suit.steps.front().level) ids.push_back(suit.steps.front().attrId);
  return ids;
}};
const GivesAttributes enhancement{[](Session& s, bool hero) {
  const ServerPlayer player(s);
  Attributes sum;
  for (auto& part : Enhancement({player, hero}, Enhancement::kinds[hero]).steps)
    if (part.level && part.item.item_type) sum = sum + Enhancement::attributesOf(part.place, part.level, player.character(hero).job);
  return sum;
}};

const ReadyWith outfit{[](Session& s, Belongings& own) {
  constexpr i64 zodiacStone = 60036101;
  own.give(spiritStone, 950);
  own.give(zodiacStone, 100);
  for (i64 pos = 1; pos <= 12; ++pos)
    for (auto [package, wearer] : {std::pair{PACKAGE_TYPE_SXZB, playerOf(s)}, {PACKAGE_TYPE_HERO_SXZB, heroOf(s)}})
      if (pos % 3)  // every third place stays empty
        own.put({.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, pos, 1, wearer), .grid = pos, .package_type = package});
}};
template <class... M> void sendAll(Session& s) { (s.send(recordOf<M>(s)), ...); }
const OnEnter records{OnEnter::Features, sendAll<s2c::addition_info, s2c::hero_addition_info, s2c::spirit_etc, s2c::hero_spirit_etc,
                                                 s2c::user_sx_addition_info, s2c::hero_sx_addition_info>};
}  // namespace
