/*
 * Runs developer commands that arrive as chat text. The first word picks an entry of the table,
 * the numbers after it become its arguments, and an unknown name or too few numbers is answered
 * with a tip.
 */
#include "base/texts.h"
#include "localserver/belongings.h"
#include "localserver/modules.h"
#include "localserver/recharge.h"
#include "qngame/shared/character/globalMessages.h"

/// Commands for developers, such as "@awarditem 60020001 10 0".
namespace {
struct Command {
  std::string_view name;
  // A minimum, not an exact count: "@awarditem" may be sent with three numbers, of which it reads
  // two.
  size_t arguments;
  void (*run)(Session&, const List& arguments);
};
constexpr Command commands[] = {
    {"@awarditem", 2, [](Session& s, const List& a) { Belongings(s).give(a[0], a[1]); }},
    {"@clrmodule", 1,
     [](Session& s, const List& a) {
       const auto type = ModuleType(a[0]);
       const Numbers kept = s.character.part<Modules>().player[type];  // a copy, since setModule changes them
       for (auto& [key, value] : kept) setModule(s, type, key, 0);
     }},
    {"@setmoduledata", 3, [](Session& s, const List& a) { setModule(s, ModuleType(a[0]), a[1], a[2]); }},
    {"@recharge", 1, [](Session& s, const List& a) { recharge(s, a[0]); }},
    {"@reloadscript", 0, [](Session&, const List&) {}},  // this server has no scripts to load again
};
const Answer<c2s::talk> gm{[](Session& s, const c2s::talk& m) {
  constexpr i64 channel = 1000;
  const auto words = split(m.text, " ");
  if (m.channel != channel || words.empty()) return;
  const auto command = std::ranges::find(commands, words[0], &Command::name);
  List arguments;
  // Words that are not numbers are left out, so the numbers behind them move forward.
  for (auto word : std::span(words).subspan(1))
    if (const auto n = toNumber(word)) arguments.push_back(*n);
  // The test for the end must come first, since command->arguments cannot be read there.
  if (command == std::end(commands) || arguments.size() < command->arguments)
    return s.send(s2c::server_tip{text("没有这个命令：%s", m.text)});
  command->run(s, arguments);
}};
}  // namespace
