/*
 * The server's side of the arts. Bosses and elites drop essence items, using these adds essence to
 * a line, and a level request spends it. A skill book sets the module value of its line to 1,
 * which the attribute sum then reads. Whatever changes a level or essence must call sendLine()
 * afterwards, and whatever changes a level or skill must call updateAttributes().
 */
#include "localserver/additions.h"
#include "localserver/belongings.h"
#include "localserver/growth.h"
#include "localserver/modules.h"
#include "localserver/steps.h"
#include "localserver/tasks.h"
#include "localserver/useitem.h"
#include "qngame/growth/JueXue/JueXue.h"
#include "qngame/shared/world/WorldData.h"

namespace {
const Kept<ArtsLines> artsLines{"ArtsLines"};
// Sends the totals, not the change; the client works out the gain by comparing them with the last
// message.
void sendLine(Session& s, i64 line) {
  const auto& lines = s.character.part<ArtsLines>();
  s.send(s2c::shenbing_level_info{line, lines.levels[line], lines.essence[line]});
}
// A negative amount takes away. The result isn't checked here, so the price must have been checked
// before.
void add(Numbers& numbers, i64 line, i64 amount) { numbers.set(line, numbers[line] + amount); }

constexpr i64 taskOfArts = 110;
const Answer<c2s::up_god_weapon_level> up{[](Session& s, const c2s::up_god_weapon_level& m) {
  if (m.type < 1 || m.type > JueXueConst::JUEXUE_NUM) return s.refuse("没有这门绝学");
  const ServerPlayer player(s);
  // Must be worked out before the level rises: at level 1 it holds the price of level 2, and that
  // is what is subtracted below.
  const Step step = stepOfArts({player}, m.type);
  if (!payStep(s, step)) return;
  auto& lines = s.character.part<ArtsLines>();
  add(lines.levels, m.type, 1);
  add(lines.essence, m.type, -step.demands.front().need);  // payStep() takes only items and money
  sendLine(s, m.type);
  updateAttributes(s);
  countForTask(s, taskOfArts);
}};
/// The four lines of martial arts strengthen both the player and the hero. An active skill raises the attributes of its line by a fifth.
const GivesAttributes attributes{[](Session& s, bool hero) {
  constexpr double bySkill = 0.2;
  const ServerPlayer player(s);
  Attributes all;
  for (i64 line = 1; line <= JueXueConst::JUEXUE_NUM; ++line) {
    const auto ofLevel = getAttributeData(stepOfArts({player}, line).attrId, int(player.character(hero).job));
    // A line at level 0 has no attributes yet and adds nothing.
    if (!ofLevel) continue;
    const bool hasSkill = JueXueConst::JXSKILL_REQ_ITEM(line) && moduleValue(s, MODULE_TYPE_GOD_WEAPON, line);
    // An attribute of 100 counts as 120 with the skill.
    all = all + *ofLevel * (hasSkill ? 1 + bySkill : 1);
  }
  return all;
}};
const UseItem essence{JueXueConst::JH_GET_ID(1), JueXueConst::JH_GET_ID(JueXueConst::JUEXUE_NUM), [](Session& s, i64 line) {
                        constexpr i64 inOneItem = 1000;
                        add(s.character.part<ArtsLines>().essence, line, inOneItem);
                        sendLine(s, line);
                      }};
const UseUnspentItem skillBooks{JueXueConst::JXSKILL_REQ_ITEM(1), JueXueConst::JXSKILL_REQ_ITEM(3), [](Session& s, const Item& book, i64) {
                                  const i64 line = 1 + book.item_type - JueXueConst::JXSKILL_REQ_ITEM(1);
                                  if (moduleValue(s, MODULE_TYPE_GOD_WEAPON, line)) return s.refuse("该绝技已激活");
                                  // The book is removed by hand, and only after the check above,
                                  // so a second book of an active skill stays in the bag.
                                  Belongings(s).remove(book, 1);
                                  setModule(s, MODULE_TYPE_GOD_WEAPON, line, 1);
                                  updateAttributes(s);
                                }};
/// Bosses and elites drop essence for each line in turn, so a player who stays on one map gets it for all lines.
struct KillsWithEssence {
  i64 count = 0;
};
const Kept<KillsWithEssence> killsWithEssence{"EssenceLeft"};
const OnKill essenceFromBosses{[](Session& s, i64 monster) {
  const auto row = getMonster(monster);
  const bool isBossOrElite = row && row->type != 0;
  if (!isBossOrElite) return;
  const i64 earlierKills = s.character.part<KillsWithEssence>().count++;
  const i64 line = 1 + earlierKills % JueXueConst::JUEXUE_NUM;  // each line in turn
  Belongings(s).give(JueXueConst::JH_GET_ID(line), 2);
}};
// Sends untouched lines too. The client takes the first message about a line as its starting point
// and announces only later gains.
const OnEnter enter{OnEnter::Features, [](Session& s) {
                      for (i64 line = 1; line <= JueXueConst::JUEXUE_NUM; ++line) sendLine(s, line);
                    }};
}  // namespace
