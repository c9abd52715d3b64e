#include <regex>

#include "base/texts.h"
#include "localserver/gameserver.h"

std::string kept::inQuotes(std::string_view text) {
  std::string out = "\"";
  for (char c : text) {
    constexpr std::string_view signs = "\n\r\t\\\"", names = "nrt\\\"";
    const size_t sign = signs.find(c);
    if (sign != signs.npos) out += '\\';
    out += sign == signs.npos ? c : names[sign];
  }
  return out + '"';
}

/// "s2c::hero_horse_info"; for what only one file knows, that file as well: "qngame/Task/server.cpp Tasks". A feature may
/// move to another district, its accounts stay good.
std::string Character::partName(std::string_view function, std::string_view file) {
  std::string_view name = function.substr(function.find("T = ") + 4);
  name = name.substr(0, name.find_first_of(";]"));
  constexpr std::string_view hidden = "(anonymous namespace)::", sources = "src/";
  if (!name.starts_with(hidden)) return std::string(name);
  static const std::regex district("^qngame/[a-z]+/(?=[A-Z])");
  const std::string owner(file.substr(file.rfind(sources) + sources.size()));
  return text("%s %s", std::regex_replace(owner, district, "qngame/"), name.substr(hidden.size()));
}
void Character::recall(const std::string& part, const std::function<void(const Value&)>& read) const {
  const auto line = written.find(part);
  if (line != written.end()) protect("an account", [&] { read(readLiteral(line->second, part)); });
}

namespace {
struct Person {
  i64 id, job, sex, level;
  std::string name;
  double since;
  i64 firstLevel;
};
constexpr std::string_view person = "person";
}  // namespace
std::string Character::write() const {
  auto lines = written;  // also of features that nobody has asked since
  lines[std::string(person)] = kept::write(Person{id, job, sex, level, name, since, firstLevel});
  for (auto& [type, part] : parts)
    if (part.write) lines[part.name] = part.write(part.data.get());
  std::string all;
  for (auto& [part, line] : lines) all += text("%s\t%s\n", part, line);
  return all;
}
Character Character::read(std::string_view account) {
  Character c;
  for (auto line : split(account, "\n"))
    if (const size_t tab = line.find('\t'); tab != line.npos) c.written.emplace(line.substr(0, tab), line.substr(tab + 1));
  Person p{c.id, c.job, c.sex, c.level, c.name, 0, 0};
  c.recall(std::string(person), [&](const Value& from) { kept::read(p, from); });
  c.id = p.id, c.job = p.job, c.sex = p.sex, c.level = p.level, c.name = p.name, c.since = p.since, c.firstLevel = p.firstLevel;
  return c;
}
