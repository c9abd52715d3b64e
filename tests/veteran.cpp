/*
 * Builds an experienced account by pressing the buttons of the growth pages, and keeps it as text
 * for later logins. loginVeteran() asks makeVeteran() for the account once per job. That one puts
 * on gear, sets the slow levels directly, and then lets raisePage() work through each page, with
 * giveWhatItTakes() paying before every press. earnNextSteps() stands apart from this path: it
 * writes progress straight into the character's modules, attributes and records, for tests that
 * want the next step to be within reach.
 */
#include "veteran.h"

#include <set>

#include "base/chance.h"
#include "closeall.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "presses.h"
#include "qngame/growth/ChangeJob/ClassChange.h"
#include "qngame/growth/ForgingSystem/ForgingSuit.h"
#include "qngame/growth/Lunhui/Samsara.h"
#include "qngame/growth/Meridian/messages.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemData.h"

// Touches only the normal package, so items in other packages stay.
void emptyBag(Session& s) {
  Belongings own(s);
  auto stored = own.packages();  // a copy, since the bag changes
  for (auto& [cell, item] : stored[PACKAGE_TYPE_NORMAL]) own.remove(item, item.item_num);
}

namespace {
/// Puts on the simplest piece for each place, if possible one that can be raised.
void wearSomething(Session& s) {
  Belongings own(s);
  // The places already taken, by package and position. The first pass accepts only pieces that can
  // be raised, and the second fills what is left. If rows 10 and 20 fit the same place and only 20
  // can be raised, 20 is worn and 10 finds the place full.
  std::set<std::pair<PackageType, i64>> full;
  for (bool rises : {true, false})
    for (auto& row : table<ItemTypeData>().all())
      for (bool hero : {false, true}) {
        const auto package = packageFor(row.id, hero);
        const i64 place = getEquipPosByItemType(row.id);
        if (!package || place <= 0) continue;
        // A piece counts only if it is already the form for this character's job; otherwise its
        // row is skipped.
        const i64 formForTheirJob = getMainPlayerEquip(row.id, hero ? heroOf(s) : playerOf(s));
        if (formForTheirJob != row.id || (rises && !getItemUpgradeData(row.id))) continue;
        const bool isFirst = full.insert({*package, place}).second;
        if (isFirst) own.put({.item_type = row.id, .item_num = 1, .grid = place, .package_type = *package});
      }
}
/// Gives the player and the hero levels that take weeks to earn.
void giveWeeksOfLevels(Session& s) {
  constexpr i64 samsara = 8, stage = 2;
  for (auto type : {MODULE_TYPE_SAMSARA, MODULE_TYPE_HERO_SAMSARA}) setModule(s, type, SAMSARA_LEVEL, samsara);
  for (bool hero : {false, true}) {
    // The stage is kept both in the module and in an attribute, so both are set to the same value.
    setModule(s, ClassChange::kinds[hero].module, TURNPOST_STAGE, stage);
    setAttributes(s, hero, {ROLEATTRIB_TURNPOST_LEVEL}, {stage});
  }
}
}  // namespace

// Gives just what is lacking: with 20 in hand and 50 needed, 30 more. Demands without an item type
// are passed over, so levels and tasks must be earned in another way.
void giveWhatItTakes(Session& s, const GrowthRules& rules, const GrowthKind& kind) {
  Belongings own(s);
  for (auto& step : rules.getSteps(myself(), kind))
    for (auto& d : step.demands)
      if (d.itemtype && d.have < d.need) own.give(d.itemtype, d.need - d.have);
}
// `levels` is an upper limit: the loop ends early if the page doesn't open or none of its buttons
// flashes.
void raisePage(TestClient& client, const GrowthRules& rules, const GrowthKind& kind, int levels) {
  for (int n = 0; n < levels; ++n) {
    giveWhatItTakes(client.session(), rules, kind);
    // Lets the client take in the new items before a flashing button is looked for.
    client.step(0.05);
    auto& views = the<ViewManager>();
    auto* page = views.isOpened(kind.view) ? views.getOpenedUI(kind.view) : views.open(kind.view);
    Widget* button = page ? findLit(page->root()) : nullptr;
    if (!button) break;
    button->clicked();
    client.step(0.1);
  }
  closeAll();
  emptyBag(client.session());
  client.step(0.05);
}

void earnNextSteps(Session& s) {
  for (auto& kind : Samsara::kinds) {
    const Samsara now({ServerPlayer(s), kind.hero}, kind);
    // Sets the experience to exactly what the first demand of the next step needs. This relies on
    // there being at least one step with one demand.
    setModule(s, samsaraSides[kind.hero].module, SAMSARA_EXP, now.steps.front().demands.front().need);
  }
  constexpr i64 stageForComboSkill = 3, allTasks = 0xff;
  setModule(s, MODULE_TYPE_TURNPOST, TURNPOST_STAGE, stageForComboSkill);
  setModule(s, MODULE_TYPE_TURNPOST, TURNPOST_TASKS, allTasks);
  // The tasks of the hero's first stage can't be marked as done. So the player gets what they ask for.
  auto& meridians = s.character.part<s2c::meridians_all_level_info>();
  meridians.orders = {101, 102};  // two channels, at their highest level
  meridians.levels = {10, 10};
  // The record belongs to the server's character, so the change stays there; sending it tells the
  // client.
  s.send(meridians);
  setAttributes(s, OfHero, {ROLEATTRIB_NP_LEVEL}, {1});
  setModule(s, MODULE_TYPE_HERO_TURNPOST, TURNPOST_STAGE, 0);

  // Brings all places of a suit to level 20 while the suit itself is at level 1, so that its
  // second level comes next. `places` is a list inside `record`, which is why it must be filled
  // before the record is sent. It is passed separately because the records name this list
  // differently.
  const auto earnSuit = [&s](auto& record, List& places) {
    constexpr i64 askedBySecondLevel = 20;
    places.assign(ForgingSuit::size, askedBySecondLevel);
    record.suit_level = 1;
    s.send(record);
  };
  const auto enhance = [&](auto& record) { earnSuit(record, record.level); };
  const auto infuse = [&](auto& record) { earnSuit(record, record.levels); };
  enhance(s.character.part<s2c::addition_info>());
  enhance(s.character.part<s2c::hero_addition_info>());
  infuse(s.character.part<s2c::spirit_etc>());
  infuse(s.character.part<s2c::hero_spirit_etc>());
  updateAttributes(s);
}

/// Returns the veteran's account. It is always the same, whichever test asks first: the seed and the date are fixed meanwhile, and restored
/// afterwards.
static std::string makeVeteran(TestClient& client, i64 job) {
  const auto luck = std::exchange(dice(), std::mt19937(unsigned(job)));
  const auto today = std::exchange(client.getServer().calendar, {});
  client.login(job, 300);
  wearSomething(client.session());
  giveWeeksOfLevels(client.session());
  emptyBag(client.session());
  client.step(0.5);
  constexpr int levels = 3;
  for (auto* rules : GrowthRules::inOrder())
    for (auto* kind : rules->kinds) raisePage(client, *rules, *kind, levels);
  client.step(1);
  // The account must be written before restart(), which closes the server that holds the
  // character.
  auto account = client.getServer().character.write();
  client.restart();
  client.getServer().calendar = today;
  dice() = luck;
  return account;
}
void loginVeteran(TestClient& client, i64 job) {
  static std::map<i64, std::string> accounts;
  // An empty text means that no account has been made for this job yet. The text itself is never
  // changed by play, so each login starts from the same state.
  auto& account = accounts[job];
  if (account.empty()) account = makeVeteran(client, job);
  auto& character = client.getServer().character;
  character = Character::read(account);
  // Takes the level from the account that was just read, so that it needn't match the one
  // makeVeteran() began with.
  client.login(job, character.level);
}
