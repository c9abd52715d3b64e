#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "localserver/tasks.h"
#include "qngame/dungeons/RiChangFuBen/messages.h"
#include "qngame/growth/Pet/messages.h"
#include "qngame/screen/NoviceGuide/Moments.h"
#include "qngame/screen/NoviceGuide/Openings.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/Guides.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/trade/Privileges/tequanController.h"

namespace {
const KeptForClient seen{MODULE_TYPE_GUIDE_TAG, MODULE_TYPE_SYSPUSHTAG, MODULE_TYPE_YSBK_POS};

/// Each login sends these numbers, even if they are empty. The client offers the first payment only after it knows what was paid.
const KeptNumbers sentAtLogin[] = {{MODULE_TYPE_SYSPUSHTAG},
                                   {MODULE_TYPE_SYSTEM_OPEN_NOTICE},
                                   {MODULE_TYPE_KILL_NEW_SW_CL},
                                   {MODULE_TYPE_TOTAL_FIRST_CHARGE},
                                   {MODULE_TYPE_DALAO_RED_PACKAGE}};
/// Old accounts may have the guide tags and the numbers of material dungeons in each other's place. Their keys tell them apart: guide tags
/// have numbers of links, such as 5000010, and dungeons have numbers of maps, such as 401.
void moveFormerTags(Session& s) {
  constexpr i64 aboveAllMaps = 10000;
  auto& modules = s.character.part<Modules>().player;
  auto& former = modules[MODULE_TYPE_MATERIAL_BOSS];
  if (std::ranges::any_of(former, [](auto& tag) { return tag.first > aboveAllMaps; })) std::swap(former, modules[MODULE_TYPE_GUIDE_TAG]);
}
// the link of the notice for the first pet, which counts as read for players who had a pet before this notice existed
constexpr i64 firstPet = 2000001;
/// A character who begins above level 1 gets no announcements of systems, nor the guides to PK modes and to claiming experience.
const OnEnter tags{OnEnter::Growth, [](Session& s) {
                     moveFormerTags(s);
                     const auto [tags, isNew] = s.character.part<Modules>().player.try_emplace(MODULE_TYPE_GUIDE_TAG);
                     if (s.character.part<s2c::user_pet_data>().level)
                       tags->second.set(firstPet, 1);  // so that the bubble for the first pet doesn't come
                     if (!isNew || s.character.level == 1) return;
                     for (auto& notice : Openings::getNoticeCfg()) tags->second.set(notice->jump_id, 1);
                     for (i64 guide : {NoviceConst::guide_pk, NoviceConst::guide_expRun}) tags->second.set(guide, 1);
                   }};

Can takeReward(Session& s, i64 id) {
  const auto notice = table<OpenSystemNotice>().find(id);
  if (!notice) return "没有这个奖励";
  const ServerPlayer player(s);
  const PlayerProgress who{player.character(OfPlayer).getAllLevel(), player.character(OfHero).getAllLevel(), s.server.calendar.openDay,
                           player.numbers(MODULE_TYPE_SYSTEM_OPEN_NOTICE)};
  if (Openings::isTaken(*notice, who)) return "已经领取过了";
  if (!Openings::isOpen(*notice, who)) return "条件未达成";
  const auto [word, bit] = Openings::flagOf(*notice);
  setModule(s, MODULE_TYPE_SYSTEM_OPEN_NOTICE, word, who.taken[word] | i64(1) << (bit - 1));
  giveAwards(s, notice->item_types, notice->item_nums);
  return {};
}

/// Gives a red packet. It comes with a main task and can be taken at any time afterwards.
Can takePacket(Session& s, i64 id) {
  const auto packet = table<XinshouPacket>().find(id);
  const auto moments = table<XinshouMoment>().all();
  const auto moment = std::ranges::find(moments, id, &XinshouMoment::packet);
  if (!packet || moment == moments.end()) return "没有这个红包";
  const i64 main = mainTaskOf(s);  // 0 once all are done
  if (main && main < moment->task) return "没有这个红包";
  if (moduleValue(s, MODULE_TYPE_DALAO_RED_PACKAGE, id) == RED_PACKET_TAKEN) return "已经领取过了";
  setModule(s, MODULE_TYPE_DALAO_RED_PACKAGE, id, RED_PACKET_TAKEN);
  Belongings(s).give(YuanBao, packet->bind_gold);
  return {};
}
const Answer<c2s::take_dalao_red_package> redPacket{
    [](Session& s, const c2s::take_dalao_red_package& m) { s.refuseUnless(takePacket(s, m.packet)); }};

/// A main task lends the first sponsorship or a weapon, once and for some minutes.
const Answer<c2s::begin_trial> trial{[](Session& s, const c2s::begin_trial& m) {
  const auto moments = table<XinshouMoment>().all();
  const auto moment = std::ranges::find(moments, m.trial, &XinshouMoment::trial);
  if (!m.trial || moment == moments.end()) return;
  const bool isTaskReached = mainTaskOf(s) >= moment->task;
  const bool wasLent = moduleValue(s, MODULE_TYPE_TRIALS, m.trial) != 0;
  if (!isTaskReached || wasLent) return;
  setModule(s, MODULE_TYPE_TRIALS, m.trial, i64(s.server.calendar.now()) + trialSeconds);
  updateAttributes(s);
}};
bool hasWeaponOnTrial(Session& s) { return double(moduleValue(s, MODULE_TYPE_TRIALS, TRIAL_WEAPON)) > s.server.calendar.now(); }
const GivesAttributes weapon{[](Session& s, bool hero) {
  constexpr i64 lent = 1011050;  // twice as strong as the weapons that players have at that time
  if (hero || !hasWeaponOnTrial(s)) return List();
  const auto row = getItemData(getMainPlayerEquip(lent, playerOf(s)));
  return row ? List(row->attribute_id.begin(), row->attribute_id.end()) : List();
}};
struct WeaponLent {
  bool isLent = false;
};
const OnTick weaponReturned{OnTick::Features, [](Session& s) {
                              bool& isLent = s.character.temporary<WeaponLent>().isLent;
                              const bool wasLent = isLent;
                              isLent = hasWeaponOnTrial(s);
                              if (wasLent && !isLent) updateAttributes(s);
                            }};

const Answer<c2s::take_system_open_reward> reward{
    [](Session& s, const c2s::take_system_open_reward& m) { s.refuseUnless(takeReward(s, m.notice_id)); }};
}  // namespace
