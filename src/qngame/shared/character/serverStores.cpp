#include "localserver/modules.h"
#include "localserver/serverplayer.h"
#include "qngame/shared/character/globalMessages.h"

static const Kept<Modules> modulesKept{"Modules"};
i64 moduleValue(Session& s, ModuleType type, i64 key) { return s.character.part<Modules>().player[type][key]; }
void setModule(Session& s, ModuleType type, i64 key, i64 value) {
  s.character.part<Modules>().player[type].set(key, value);
  s.send(s2c::module_info{.type = type, .whole = false, .keys = {key}, .values = {value}});
}
/// What each key of a module is used for. A DailyCount has two keys, one for its date and one for its count; the use of each is noted as
/// the other key. If another feature wrote to one of them, the daily limit would never end, or never count.
struct UsesOfKeys : std::map<std::pair<i64, i64>, i64> {  // the use by module and key
  static constexpr i64 ownNumber = -1;                    // the use of a key that holds a number of a feature, not a DailyCount
};
/// Notes what a key is used for, unless it has a use already. Returns its first use.
static i64 noteUse(Session& s, ModuleType type, i64 key, i64 use) {
  return s.character.temporary<UsesOfKeys>().try_emplace({type, key}, use).first->second;
}
static void reportShared(ModuleType type, i64 key) {
  report("numbers", Error(text("key %s of module %s counts something for one day (DailyCount), so no other number may use it", key, type)));
}
/// Reports an error if the key of the count's date or that of its number has another use, too.
static void expectOwnKeys(Session& s, const DailyCount& what) {
  for (auto [key, use] : {std::pair{what.date, what.count}, {what.count, what.date}}) {  // the use of each is noted as the other key
    const i64 firstUse = noteUse(s, what.type, key, use);
    if (firstUse == UsesOfKeys::ownNumber)
      reportShared(what.type, key);
    else if (firstUse != use)
      report("numbers", Error(text("key %s of module %s is used by two DailyCounts: each needs two keys of its own", key, what.type)));
  }
}
void countToday(Session& s, const DailyCount& what, i64 times) {
  expectOwnKeys(s, what);
  const ServerPlayer player(s);
  const i64 before = player.timesToday(what);
  setModule(s, what.type, what.date, player.today());
  setModule(s, what.type, what.count, before + times);
}
void claimToday(Session& s, const DailyCount& prizes, i64 n) {
  countToday(s, prizes, 0);  // on a new day, no prize has been taken yet
  const Numbers& numbers = s.character.part<Modules>().player[prizes.type];
  setModule(s, prizes.type, prizes.count, numbers.withClaimed(prizes.count, n, text("module %s", prizes.type)));
}
/// Notes that a feature uses this key for a number of its own. Reports an error if a DailyCount uses it, too.
static void expectOwnKey(Session& s, ModuleType type, i64 key) {
  const i64 firstUse = noteUse(s, type, key, UsesOfKeys::ownNumber);
  if (firstUse != UsesOfKeys::ownNumber) reportShared(type, key);
}
void setClaimed(Session& s, ModuleType type, i64 key, i64 n) {
  expectOwnKey(s, type, key);
  setModule(s, type, key, s.character.part<Modules>().player[type].withClaimed(key, n, text("module %s", type)));
}
i64 KeptNumbers::get(Session& s, i64 key) const { return moduleValue(s, type, key); }
void KeptNumbers::set(Session& s, i64 key, i64 value) const {
  expectOwnKey(s, type, key);
  setModule(s, type, key, value);
}
void KeptNumbers::claim(Session& s, i64 key, i64 n) const { setClaimed(s, type, key, n); }

namespace {
void tell(Session& s, i64 type) {
  s2c::module_info m{.type = type, .whole = true, .keys = {}, .values = {}};
  for (auto& [key, value] : s.character.part<Modules>().player[type]) {
    m.keys.push_back(key);
    m.values.push_back(value);
  }
  s.send(m);
}
const Answer<c2s::query_module_info> query{[](Session& s, const c2s::query_module_info& m) { tell(s, m.type); }};
const KeptForClient settings{NEW_SET_MODE_TYPE_1};
const Answer<c2s::set_module_data> set{[](Session& s, const c2s::set_module_data& m) {
  if (std::ranges::none_of(KeptForClient::inOrder(), [&](auto* kept) { return kept->types.contains(m.type); }))
    throw Error(text("the client may not change module %s, since no KeptForClient allows it", m.type));
  auto& numbers = s.character.part<Modules>().player[m.type];
  for (size_t i = 0; i < std::min(m.keys.size(), m.values.size()); ++i) numbers.set(m.keys[i], m.values[i]);
  s.send(s2c::module_info{.type = m.type, .whole = false, .keys = m.keys, .values = m.values});
}};
const Answer<c2s::query_systemdata> querySystem{[](Session& s, const c2s::query_systemdata& m) { tellShared(s, m.type); }};

/// Purchases and payments of a day are forgotten with the next one.
const OnDay newDay{OnDay::Counts, [](Session& s) {
                     for (i64 key : {DEPOSIT_DIAMONDS_TODAY, DEPOSIT_YUAN_TODAY}) setModule(s, MODULE_TYPE_DEPOSIT, key, 0);
                     constexpr i64 firstItem = 1000;  // the keys below it hold what is counted for ever
                     for (auto [key, bought] : Numbers(s.character.part<Modules>().player[MODULE_TYPE_COMMON_COUNT]))
                       if (key >= firstItem) setModule(s, MODULE_TYPE_COMMON_COUNT, key, 0);
                   }};
const OnEnter modules{OnEnter::Numbers, [](Session& s) {
                        auto& all = s.character.part<Modules>().player;
                        for (auto* group : KeptNumbers::inOrder()) all.try_emplace(group->type);
                        for (auto& [type, numbers] : all) tell(s, type);
                        for (auto& [type, numbers] : s.character.part<Modules>().server) tellShared(s, type);
                      }};
}  // namespace

/// Sends what all players of the server share: the numbers and texts of that type.
void tellShared(Session& s, i64 type) {
  s2c::system_info info{type, {}, {}, {}, {}};
  for (auto& [key, value] : s.character.part<Modules>().server[type]) {
    info.keys.push_back(key);
    info.values.push_back(value);
  }
  for (auto& [key, line] : s.character.part<Modules>().texts[type]) {
    info.text_keys.push_back(key);
    info.texts.push_back(line);
  }
  s.send(info);
}
void setShared(Session& s, SystemType type, i64 key, i64 value) {
  s.character.part<Modules>().server[type].set(key, value);
  tellShared(s, type);
}
