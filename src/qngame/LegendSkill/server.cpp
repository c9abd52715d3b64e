/*
 * Local server side of skill advances and of the hero's settings. An advance checks the top level,
 * takes the material, raises the level and then sends the whole list before the result, so the
 * client's record is up to date when it shows the success. The same list goes out on entering.
 */
#include "core/data/config.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "qngame/LegendSkill/LegendSkillConst.h"
#include "qngame/LegendSkill/messages.h"
#include "qngame/Skill/trained.h"

namespace {
void tell(Session& s) {
  s2c::magic_advance_info m;
  for (auto& [skill, level] : s.character.part<Advances>().levels) m.magic_types.push_back(skill), m.levels.push_back(level);
  s.send(m);
}
const OnEnter enter{111, tell};
const Answer<c2s::advance_magic> advance{[](Session& s, const c2s::advance_magic& m) {
  const auto rows = table<MagicAdvance>().group(m.magic_type);
  auto& level = s.character.part<Advances>().levels[m.magic_type];
  // With 5 rows, level 4 is refused; a skill without rows is refused at level 0.
  if (level + 1 >= std::ssize(rows)) return s.refuse("已达最高阶");
  const auto& next = rows[size_t(level + 1)];
  if (!Belongings(s).take(next.req_item_type, next.req_num)) return s.refuse("材料不足");
  ++level;
  tell(s);
  s.send(s2c::magic_advance_result{m.magic_type, level});
}};
const Answer<c2s::C2S_HERO_SETTING> heroSetting{[](Session& s, const c2s::C2S_HERO_SETTING& m) {
  s.character.part<HeroSettings>().on.set(m.flag, m.enable);
  tellGrowth(s);
}};
}  // namespace
