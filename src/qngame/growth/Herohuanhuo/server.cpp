/*
 * Does the server's part for the skins of heroes and players and for footprints. A request to
 * raise a skin is paid for first, then changes the kept level, and then the attributes are
 * updated. A request to wear one changes what is kept as shown, after a check that the skin is
 * activated. Kills of bosses raise counters that lie in the same module as the player's skin
 * levels, and the attribute handlers turn levels and counters into gains.
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/bosses.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "qngame/growth/Herohuanhuo/Footprint.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"

namespace {
const Kept<s2c::S2C_HERO_SKIN_INFO> skins{"hero_skins", "S2C_HERO_SKIN_INFO"};
const Kept<s2c::S2C_HERO_SKIN_SHOW> shownSkins{"hero_skins_shown", "S2C_HERO_SKIN_SHOW"};
void sendShown(Session& s) {
  auto& shown = s.character.part<s2c::S2C_HERO_SKIN_SHOW>();
  // The client files the list by roleid, so the id is set before each sending.
  shown.roleid = s.character.id;
  s.send(shown);
}
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      s.send(s.character.part<s2c::S2C_HERO_SKIN_INFO>());
                      sendShown(s);
                    }};
const Answer<c2s::up_hero_skin> up{[](Session& s, const c2s::up_hero_skin& m) {
  // The step is built from what the session holds, and the request only names the skin. If the
  // step can't be paid, nothing changes.
  if (!payStep(s, HeroSkins({ServerPlayer(s), OfHero}).steps, m.skin)) return;
  auto& known = s.character.part<s2c::S2C_HERO_SKIN_INFO>();
  ++valueToChange(known.ids, known.level, m.skin);
  s.send(known);
  updateAttributes(s);
}};
const Answer<c2s::set_cur_hero_skin> show{[](Session& s, const c2s::set_cur_hero_skin& m) {
  const ShownSkin wanted{m.skin, m.look};
  if (!skinLevelOf(s.character.part<s2c::S2C_HERO_SKIN_INFO>(), m.skin) || !wanted.model()) return s.refuse("该幻化尚未激活");
  auto& ids = s.character.part<s2c::S2C_HERO_SKIN_SHOW>().ids;
  const ShownSkin former = shownOf(ids, HeroSkins::clothes);  // players can only raise clothes, so `wanted` is clothes, too
  // Taking out the former code first keeps one look of clothes at a time: with 1011 shown, a
  // request for skin 101 in look 2 leaves 1012, and one with `on` false leaves neither.
  std::erase(ids, former.code());
  if (m.on) ids.push_back(wanted.code());
  sendShown(s);
}};
const GivesAttributes attributes{[](Session& s, bool hero) {
  List ids;
  for (auto& skin : HeroSkins({ServerPlayer(s), hero}).steps) ids.push_back(skin.attrId);
  return ids;
}};

// ---- the player's own skins ----

const KeptNumbers ownSkins{MODULE_TYPE_SKIN};
const Answer<c2s::up_skin> upOwn{[](Session& s, const c2s::up_skin& m) {
  if (!payStep(s, HeroSkins({ServerPlayer(s)}).steps, m.skin)) return;
  ownSkins.raise(s, m.skin);
  updateAttributes(s);
}};
const Answer<c2s::set_cur_skin> wear{[](Session& s, const c2s::set_cur_skin& m) {
  const ShownSkin wanted{m.skin, m.look};
  if (!wanted.model(OfPlayer) || !ownSkins.get(s, m.skin)) return s.refuse("该幻化尚未激活");
  // One number for each type holds the worn skin, so a new one replaces the former, while clothes
  // and weapon don't disturb each other.
  ownSkins.set(s, table<HeroSkinData>("SkinData").group(m.skin).front().type, m.on ? wanted.code() : 0);
}};

// ---- footprints ----

/// Calls `use` for each footprint that the player owns, with what it gives and how many kills have counted for it.
void eachFootprint(Session& s, auto use) {
  for (auto& skin : HeroSkins({ServerPlayer(s)}).steps) {
    const auto mark = getFootmarkDataConfig(skin.place, playerOf(s).job);
    if (mark && skin.kills && skin.level) use(*mark, *skin.kills);
  }
}
/// Only overlords count for this footprint, and all bosses for the others. No column of the table says so, only the text for players.
constexpr i64 footprintForOverlords = 3003;
const OnKill strengthen{[](Session& s, i64 monster) {
  if (!isBoss(monster)) return;
  bool isStronger = false;
  eachFootprint(s, [&](const FootmarkData& mark, i64 kills) {
    const bool counts = mark.id != footprintForOverlords || isOverlord(monster);
    if (!counts || kills >= mark.max_times) return;
    // Footprint 3001 has its counter at key 103001, apart from its level at key 3001.
    ownSkins.raise(s, FOOTPRINT_KILLS + mark.id);
    isStronger = true;
  });
  // One kill can raise several counters, so the attributes are updated once, after the loop.
  if (isStronger) updateAttributes(s);
}};
const GivesAttributes fromFootprints{[](Session& s, bool hero) {
  Attributes all;
  if (!hero) eachFootprint(s, [&](const FootmarkData& mark, i64 kills) { all = all + mark.gainsAfter(kills); });
  return all;
}};
const ReadyWith stones{[](Session&, Belongings& own) { own.give(60063002, 60); }};
}  // namespace
