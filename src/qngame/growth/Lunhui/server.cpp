/*
 * Carries out the samsara requests of the player and the hero on the server. Each handler builds a
 * fresh Samsara or SamsaraRecast from the session, lets it judge whether the request is allowed,
 * takes the price, and only then changes the counters of the side's module. The sums gained by
 * recasting are kept apart from these counters, in the character's SamsaraRecasts, and are sent
 * place by place on entering, after a recast and when the hero changes. The rest resets the daily
 * counts, reports attributes, and handles pills and a stock of recasting material.
 */
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "localserver/useitem.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/shared/character/globalMessages.h"

namespace {
using namespace LunhuiConst;
const Kept<SamsaraRecasts> samsaraRecasts{"SamsaraRecasts"};
// A negative amount takes away. There is no floor at 0 here, so callers check first that enough is
// left.
void add(Session& s, bool hero, i64 key, i64 by) {  // key: a SamsaraKey
  const ModuleType module = samsaraSides[hero].module;
  setModule(s, module, key, moduleValue(s, module, key) + by);
}
Samsara samsaraOf(Session& s, bool hero) { return Samsara({ServerPlayer(s), hero}, Samsara::kinds[hero]); }

/// Uses up the free exchanges of the day first. Bought ones last until they are used.
void exchange(Session& s, bool hero) {
  // Taken before anything is paid, so that price and gain come from the same samsara level, even
  // if the spent experience costs ordinary levels.
  const Samsara now = samsaraOf(s, hero);
  if (!payStep(s, now.exchange)) return;
  // The step demands 5 - exchanged + bought >= 1. So once 5 are used up, at least one bought
  // exchange exists, and the count can't fall below 0: with 5 exchanged and 1 bought, this
  // exchange leaves 0 bought.
  const bool ofToday = moduleValue(s, samsaraSides[hero].module, SAMSARA_EXCHANGED) < EVERY_DH_COUNT;
  if (ofToday)
    add(s, hero, SAMSARA_EXCHANGED, 1);
  else
    add(s, hero, SAMSARA_BOUGHT, -1);
  // Experience isn't among the demands of the step, so it has to be taken separately.
  spendExperience(s, hero, now.costsExp);
  add(s, hero, SAMSARA_EXP, now.gains);
}
void rise(Session& s, bool hero) {
  // A copy, because the Samsara it comes from is gone after this line.
  const Step step = samsaraOf(s, hero).steps.front();
  if (!payStep(s, step)) return;
  // The first demand is the cultivation for the next level. The last level has no demand, so this
  // relies on payStep() having refused a step that has ended.
  add(s, hero, SAMSARA_EXP, -step.demands.front().need);  // payStep() only takes items and money
  add(s, hero, SAMSARA_LEVEL, 1);
  s.send(s2c::option_suc{hero ? OP_HERO_LUNHUI_UP : OP_LUNHUI_UP});
  // Has to follow the new level, from which the attributes are looked up.
  updateAttributes(s);
}
void buy(Session& s, bool hero) {
  if (samsaraOf(s, hero).purchasesLeft <= 0) return s.refuse("今日购买次数不足");
  if (!Belongings(s).spend(Diamond, BUY_NEED_COST)) return s.refuse(Diamond);
  add(s, hero, SAMSARA_PURCHASES, 1);  // counts towards the limit of the day
  add(s, hero, SAMSARA_BOUGHT, 1);     // lasts until the exchange is made
}
void unlock(Session& s, bool hero, i64 pos) {
  const auto places = samsaraOf(s, hero).places;
  // The position comes from the request. Only 1 to 6 are found.
  const auto place = std::ranges::find(places, pos, &Samsara::Place::place);
  if (place == places.end()) return s.refuse("没有这个位置");
  // An unlocked place is no longer unlockable, so a repeated request ends here, too.
  if (const Can can = place->canUnlock(); !can) return s.refuse(can);
  setClaimed(s, samsaraSides[hero].module, SAMSARA_PLACES, pos);
}

// M is the message for the player or for the hero. Both need the same field names in the same
// order.
template <class M> void sendRecasts(Session& s, bool hero, i64 place) {
  const ServerPlayer player(s);
  const auto row = getSamsaraAddition(place, player.character(hero).job);
  if (!row) return;
  const Numbers& numbers = player.numbers(samsaraSides[hero].module);
  M m{.role_id = s.character.id, .level = numbers[SAMSARA_LEVEL], .pos = place};
  for (i64 type : row->attri_types) {
    m.attr_type.push_back(type);
    m.attr_value.push_back(player.told<SamsaraRecasts>().of(hero)[SamsaraRecasts::keyOf(place, type)]);
  }
  m.pos_lock = numbers.claimed(SAMSARA_PLACES, place);  // despite its name, 1 means unlocked
  s.send(m);
}
/// Raises each attribute of the piece in that place by 1/50 of its limit.
template <class M> void recast(Session& s, bool hero, i64 place) {
  const ServerPlayer player(s);
  // Only worn pieces have steps, and a full piece has ended.
  if (!payStep(s, SamsaraRecast({player, hero}, SamsaraRecast::kinds[hero]).steps, place)) return;
  auto& recasts = s.character.part<SamsaraRecasts>().of(hero);
  constexpr i64 timesToLimit = 50;
  if (const auto row = getSamsaraAddition(place, player.character(hero).job))
    for (size_t i = 0; i < row->attri_types.size(); ++i) {
      const i64 key = SamsaraRecasts::keyOf(place, row->attri_types[i]);
      const i64 most = valueAt(row->final_attri_value, i);
      // A limit of 10000 adds 200 each time. A sum of 9900, possible after a change of job, stops
      // at 10000 instead of 10100.
      recasts.set(key, std::min(most, recasts[key] + most / timesToLimit));
    }
  // Raised after paying, so the tenth recast still costs one stone and the eleventh two.
  add(s, hero, SAMSARA_RECASTS + place, 1);
  sendRecasts<M>(s, hero, place);
  updateAttributes(s);
}

const Answer<c2s::exchange_samsara_exp> exchanges{[](Session& s, const c2s::exchange_samsara_exp&) { exchange(s, OfPlayer); }};
const Answer<c2s::exchange_hero_samsara_exp> heroExchanges{[](Session& s, const c2s::exchange_hero_samsara_exp&) { exchange(s, OfHero); }};
const Answer<c2s::up_samsara_level> rises{[](Session& s, const c2s::up_samsara_level&) { rise(s, OfPlayer); }};
const Answer<c2s::up_hero_samsara_level> heroRises{[](Session& s, const c2s::up_hero_samsara_level&) { rise(s, OfHero); }};
const Answer<c2s::buy_samsara_exchange_times> buys{[](Session& s, const c2s::buy_samsara_exchange_times&) { buy(s, OfPlayer); }};
const Answer<c2s::buy_hero_samsara_exchange_times> heroBuys{
    [](Session& s, const c2s::buy_hero_samsara_exchange_times&) { buy(s, OfHero); }};
const Answer<c2s::unlock_samsara_equip_grid> unlocks{
    [](Session& s, const c2s::unlock_samsara_equip_grid& m) { unlock(s, OfPlayer, m.pos); }};
const Answer<c2s::unlock_hero_samsara_equip_grid> heroUnlocks{
    [](Session& s, const c2s::unlock_hero_samsara_equip_grid& m) { unlock(s, OfHero, m.pos); }};
const Answer<c2s::samsara_addition> recasts{
    [](Session& s, const c2s::samsara_addition& m) { recast<s2c::samsara_addition_info>(s, OfPlayer, m.pos); }};
const Answer<c2s::hero_samsara_addition> heroRecasts{
    [](Session& s, const c2s::hero_samsara_addition& m) { recast<s2c::S2C_HERO_SAMSARA_ADDITION_INFO>(s, OfHero, m.pos); }};

const OnEnter enter{OnEnter::Features, [](Session& s) {
                      for (i64 place = 1; place <= EQUIP_MAX_POS; ++place) {
                        sendRecasts<s2c::samsara_addition_info>(s, OfPlayer, place);
                        // The hero's job selects the table row, so there must be a hero.
                        if (hasHero(s)) sendRecasts<s2c::S2C_HERO_SAMSARA_ADDITION_INFO>(s, OfHero, place);
                      }
                    }};
/// A hero with another job has another kind of attack. What recasting has added to the attack of the former job counts for the new one. The
/// former job isn't known, so the best of all jobs counts.
void carryOverRecasts(Session& s, i64 place) {
  auto& recasts = s.character.part<SamsaraRecasts>().of(OfHero);
  const auto own = getSamsaraAddition(place, heroOf(s).job);
  if (!own) return;  // a hero with this job can recast nothing there
  for (i64 job : {Warrior, Mage, Taoist}) {
    const auto former = getSamsaraAddition(place, job);
    if (!former) continue;
    // the lists of all jobs have the same order, such as attack first
    for (size_t i = 0; i < std::min(own->attri_types.size(), former->attri_types.size()); ++i) {
      const i64 key = SamsaraRecasts::keyOf(place, own->attri_types[i]);
      // If the former attack has 400 and the new one 0, the new one gets 400. The former entry
      // stays, and no sum is lowered.
      recasts.set(key, std::max(recasts[key], recasts[SamsaraRecasts::keyOf(place, former->attri_types[i])]));
    }
  }
}
const OnHero newHero{[](Session& s) {
  for (i64 place = 1; place <= EQUIP_MAX_POS; ++place) {
    // Before sending, so that the message contains the sums carried over.
    carryOverRecasts(s, place);
    sendRecasts<s2c::S2C_HERO_SAMSARA_ADDITION_INFO>(s, OfHero, place);
  }
}};
// SAMSARA_BOUGHT is left alone: one bought exchange makes six the next day.
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     for (auto& side : samsaraSides)
                       for (i64 key : {SAMSARA_EXCHANGED, SAMSARA_PURCHASES}) setModule(s, side.module, key, 0);
                   }};
const GivesAttributes levels{[](Session& s, bool hero) { return List{samsaraOf(s, hero).steps.front().attrId}; }};
// Depends on the recorded sums and the job, not on what is worn.
const GivesAttributes recastGains{[](Session& s, bool hero) { return getRecastGains({ServerPlayer(s), hero}); }};
/// Pills of cultivation. fineness: from 1 on; finer ones contain more.
template <bool Hero> void swallow(Session& s, i64 fineness) {
  constexpr std::array<i64, 6> holds{15, 30, 45, 60, 150, 500};
  add(s, Hero, SAMSARA_EXP, nth(holds, fineness));
}
// Each range has six ids, as many as swallow() has amounts.
const UseItem pills[] = {{60014001, 60014006, swallow<OfPlayer>}, {60014101, 60014106, swallow<OfHero>}};
// Enough for 30 recasts of one piece, 10 * 1 + 20 * 2 = 50, and three more at 3 each.
const ReadyWith stones{[](Session&, Belongings& own) { own.give(x_cost_item_type, 60); }};
}  // namespace
