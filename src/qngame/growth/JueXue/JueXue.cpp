/*
 * Works out what the next level of an art asks for and gives, and whether its skill can be
 * activated. Client and server both call stepOfArts(), so the price on the page is the one the
 * server takes.
 */
#include "qngame/growth/JueXue/JueXue.h"

#include "core/data/levels.h"
#include "qngame/shared/TargetTask/Targets.h"

Step stepOfArts(const Grower& who, i64 line) {
  const auto& lines = who.player.told<ArtsLines>();
  const i64 level = lines.levels[line];
  const auto rows = table<GodWeaponData>().group(line);
  const auto now = rowOfLevel(rows, level);
  const auto next = rowAfter(rows, level);
  Step step{.place = line, .level = level, .attrId = now ? now->attribute_id : 0, .nextAttrId = next ? next->attribute_id : 0};
  if (!next) {
    step.ends("已达最高等级");
    return step;
  }
  // Essence must stay the first demand, because the server and the pages read its price from
  // demands.front(). A line at its highest level has already returned without demands.
  step.demands.push_back({.have = lines.essence[line], .need = next->req_data, .refusal = Can(JueXueConst::JH_GET_ID(line))});
  step.asksLevel(who, next->req_user_level, "等级不足");
  return step;
}
JueXue::JueXue(const Grower& who, const Kind& kind) {
  for (i64 line = kind.first; line <= kind.last; ++line) steps.push_back({stepOfArts(who, line), canActivateSkill(who.player, line)});
}
bool canActivateSkill(const PlayerFacts& who, i64 line) {
  const i64 book = JueXueConst::JXSKILL_REQ_ITEM(line);
  const bool isActive = who.numbers(MODULE_TYPE_GOD_WEAPON)[line] > 0;
  // The last line has book 0, so it is never reported as ready to activate.
  return book && !isActive && who.owned(book) > 0;
}

static const TargetRule targets[] = {
    {TARGET_ART_LEVEL, [](const PlayerFacts& who, i64 line, i64) { return who.told<ArtsLines>().levels[line]; }},
    {TARGET_ART_GRADE, [](const PlayerFacts& who, i64 line, i64) { return getLvstr(who.told<ArtsLines>().levels[line]).tier; }},
};
