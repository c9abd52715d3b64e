/*
 * Handles the server side of raising the hero's meridian channels. A request pays for the step,
 * then a draw decides: failure only feeds the blessing, while success raises the channel, perhaps
 * the suit, and then the attributes. Blessing, channel levels and suit level live in two records
 * of the character, which are also sent to the client when features are entered.
 */
#include "base/chance.h"
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/steps.h"
#include "qngame/growth/Meridian/Meridian.h"
#include "qngame/world/Skill/trained.h"

namespace {
const Kept<s2c::meridians_all_level_info> channels{"meridians_all_level_info"};
const Kept<s2c::meridians_suit_info> suit{"meridians_suit_info"};
/// Each failure adds to the blessing. A full blessing is paid out, and begins anew.
void fail(Session& s, i64& blessing) {
  constexpr i64 ofFailure = 10000;
  blessing += ofFailure;
  // `blessing` refers to the stored record. With a full blessing of 100000, the tenth failure from
  // 0 pays the coins, and the client is told 0, not 100000.
  const bool isFull = blessing >= Meridian::fullBlessing();
  if (isFull) {
    blessing = 0;
    Belongings(s).give(GoldCoin, Meridian::coinsForFullBlessing());
  }
  s.send(s2c::meridians_up_result{i64(isFull ? MeridianResult::FailedAndPaid : MeridianResult::Failed), blessing});
}
/// Raises the suit by a level once all channels together have enough levels for it.
void raiseSuit(Session& s, i64 levelsOfChannels) {
  auto& suit = s.character.part<s2c::meridians_suit_info>();
  const auto next = table<MeridiansSuitData>().find(suit.level + 1);
  // No next row means that the suit is at its highest level. One call raises it by one level at
  // most.
  if (!next || levelsOfChannels < next->req_value) return;
  ++suit.level;
  s.send(suit);
  raisePractised(s);
}
const Answer<c2s::up_meridians_level> raise{[](Session& s, const c2s::up_meridians_level& m) {
  const ServerPlayer player(s);
  const Meridian before({player, OfHero});
  const auto channel = std::ranges::find(before.steps, Meridian::orderOf(m.tier, m.type), &Step::place);
  if (channel == before.steps.end()) return s.refuse("未找升级经脉");
  // Payment comes before the draw, so a failed try costs as much as a successful one.
  if (!payStep(s, *channel)) return;
  auto& all = s.character.part<s2c::meridians_all_level_info>();
  constexpr i64 certain = 10000;
  // The rate counts ten-thousandths: 2500 is a chance of 25%.
  const bool isRisen = below(certain) < channel->rate;
  if (!isRisen) return fail(s, all.bless);
  const i64 level = ++valueToChange(all.orders, all.levels, channel->place);
  s.send(s2c::meridians_up_result{i64(MeridianResult::Risen), all.bless});
  s.send(s2c::meridians_up_level_info{channel->place, level});
  // `before` was built before the rise, so its total lacks the level just gained.
  raiseSuit(s, before.total + 1);
  // This comes last, so that the attributes include both the new channel level and a suit level
  // gained with it.
  updateAttributes(s);
}};
const OnEnter records{OnEnter::Features, [](Session& s) {
                        s.send(s.character.part<s2c::meridians_all_level_info>());
                        s.send(s.character.part<s2c::meridians_suit_info>());
                      }};
const GivesAttributes attributes{[](Session& s, bool hero) {
  List ids;
  if (!hero) return ids;
  const Meridian now({ServerPlayer(s), OfHero});
  for (auto& channel : now.steps) ids.push_back(channel.attrId);
  if (const auto suit = table<MeridiansSuitData>().find(now.suitLevel)) ids.push_back(suit->attr_id);
  return ids;
}};
const ReadyWith breath{[](Session&, Belongings& own) { own.give(Meridian::trueQi, 20000); }};
}  // namespace
