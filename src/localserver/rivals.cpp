#include "localserver/rivals.h"

#include "localserver/gameserver.h"
#include "qngame/shared/common/GameConsts.h"

/// With ten family names and eleven given ones, no name comes twice among a hundred rivals.
Rival rivalAt(i64 order) {
  constexpr std::string_view family[] = {"慕容", "欧阳", "司徒", "上官", "南宫", "东方", "诸葛", "皇甫", "令狐", "独孤"};
  constexpr std::string_view given[] = {"飞雪", "无痕", "长风", "青云", "明月", "孤城", "若水", "听雨", "惊鸿", "寒江", "星河"};
  constexpr i64 jobs[] = {Warrior, Mage, Taoist};
  return {rivalIds + order, order, jobs[order % 3], order % 2 ? Male : Female, text("%s%s", family[order % 10], given[order % 11])};
}
/// The best rival rises like a player who hunts for two hours a day: level 150 on the first day, 375 after a week, 560 after two months.
/// The last one has three fifths of these levels, so all of them can be in a guild from the first day on.
i64 Rival::level(i64 openDay) const {
  const i64 since = std::max<i64>(0, openDay - 1);
  const i64 best = 150 + 450 * since / (since + 6);
  return best * (5 * rivals - 2 * order) / (5 * rivals);
}
bool isNameTaken(const GameServer& server, const std::string& name) {
  for (i64 order = 1; order <= rivals; ++order)
    if (rivalAt(order).name == name) return true;
  return server.isNameTaken && server.isNameTaken(name);
}
std::optional<Rival> findRival(i64 id) {
  for (const i64 base : {rivalIds, arenaIds})
    if (id > base && id <= base + rivals) return rivalAt(id - base);
  return {};
}
