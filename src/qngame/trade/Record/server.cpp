/*
 * Keeps a log for each record type within the character's own data, sends a new entry to the
 * client at once and the whole log on request.
 */
#include "qngame/trade/Record/server.h"

#include "localserver/belongings.h"
#include "qngame/trade/Record/messages.h"

namespace {
struct Chronicle {
  std::map<i64, std::vector<s2c::record_info>> records;  // by type, the oldest first
};
const Kept<Chronicle> chronicle{"Chronicle"};
const Answer<c2s::query_record> tell{[](Session& s, const c2s::query_record& m) {
  for (auto& entry : s.character.part<Chronicle>().records[m.type]) s.send(entry);
}};
}  // namespace

void addToLog(Session& s, RecordType type, List data, std::string_view who) {
  constexpr size_t most = 50;
  auto& log = s.character.part<Chronicle>().records[type];
  log.push_back({type, who.empty() ? s.character.name : std::string(who), std::move(data)});
  // The 51st entry pushes out the first. The new one stays last, so back() below is the entry just
  // added.
  if (log.size() > most) log.erase(log.begin());
  s.send(log.back());
}
Goods wonBy(const Session& s, const Goods& prize) {
  const Item won = awardsFor(s, {&prize.itemtype, 1}, {&prize.num, 1}).front();
  return {won.item_type, won.item_num};
}
// Sends nothing, so a list that the client already holds stays as it is.
void forgetLog(Session& s, RecordType type) { s.character.part<Chronicle>().records.erase(type); }
