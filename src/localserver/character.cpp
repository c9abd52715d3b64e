#include "base/texts.h"
#include "localserver/gameserver.h"

std::string kept::inQuotes(std::string_view text) {
  std::string out = "\"";
  for (char c : text) {
    constexpr std::string_view special = "\n\r\t\\\"", written = "nrt\\\"";  // a line break is written as \n
    const size_t at = special.find(c);
    if (at != special.npos) out += '\\';
    out += at == special.npos ? c : written[at];
  }
  return out + '"';
}

const KeptBase* KeptBase::find(TypeKey type) {
  static const auto all = [] {
    std::unordered_map<TypeKey, const KeptBase*> byType;
    for (auto* part : inOrder()) byType.emplace(part->type, part);
    return byType;
  }();
  const auto at = all.find(type);
  return at == all.end() ? nullptr : at->second;
}
std::string_view KeptBase::nameOf(std::string_view written) {
  if (std::ranges::count(inOrder(), written, &KeptBase::name)) return written;  // a current name, even if it ends like an earlier one
  for (auto* part : inOrder())
    if (!part->before.empty() && written.ends_with(part->before)) return part->name;
  return written.substr(written.find_last_of(" :") + 1);  // old accounts also name the file: "qngame/Task/server.cpp Tasks"
}
void KeptBase::check() {
  std::set<std::string_view> names;
  std::map<TypeKey, std::string_view> types;
  for (auto* part : inOrder()) {
    if (!names.insert(part->name).second) throw Error(text("two parts of accounts are called %s: rename one", part->name));
    if (const auto [other, isNew] = types.emplace(part->type, part->name); !isNew)
      throw Error(text("the parts %s and %s of accounts have the same type: each needs a struct of its own", other->second, part->name));
  }
}

namespace {
struct Person {
  i64 id, job, sex, level;
  std::string name;
  double since;
  i64 firstLevel;
};
const Kept<Person> partOfPerson{"person"};
}  // namespace
void Character::recall(const KeptBase& part, void* data) const {
  const auto line = written.find(part.name);
  if (line != written.end()) protect("an account", [&] { part.how.read(data, readLiteral(line->second, line->first)); });
}
/// Reads the part from the account when it is first asked for.
void* Character::find(TypeKey type) {
  if (const auto at = parts.find(type); at != parts.end()) return at->second.data.get();
  const auto* kept = KeptBase::find(type);
  if (!kept) return nullptr;
  auto& part = parts[type] = {kept->how.make(), kept};
  recall(*kept, part.data.get());
  return part.data.get();
}
std::string Character::write() const {
  auto lines = written;  // also the parts that nobody has read since the start
  const Person now{id, job, sex, level, name, since, firstLevel};
  lines[std::string(partOfPerson.name)] = kept::write(now);
  for (auto& [type, part] : parts)
    if (part.kept) lines[std::string(part.kept->name)] = part.kept->how.write(part.data.get());
  std::string all;
  for (auto& [part, line] : lines) all += text("%s\t%s\n", part, line);
  return all;
}
/// Throws if a line of an account can't be read as the part that it names.
static void check(std::string_view name, std::string_view line) {
  const Value value = readLiteral(line, name);
  for (auto* part : KeptBase::inOrder())
    if (part->name == name) part->how.read(part->how.make().get(), value);
}
Character Character::read(std::string_view account) {
  Character c;
  for (auto line : split(account, "\n")) {
    const size_t tab = line.find('\t');
    if (tab == line.npos) throw Error(text("a line has no tab between the name of a part and its data: %s", line));
    const auto name = KeptBase::nameOf(line.substr(0, tab));
    check(name, line.substr(tab + 1));
    c.written.emplace(name, line.substr(tab + 1));
  }
  if (!c.written.contains(partOfPerson.name)) throw Error(text("no line begins with %s", partOfPerson.name));
  Person p{c.id, c.job, c.sex, c.level, c.name, 0, 0};  // what an account lacks stays as it is for a new character
  c.recall(partOfPerson, &p);
  c.id = p.id;
  c.job = p.job;
  c.sex = p.sex;
  c.level = p.level;
  c.name = p.name;
  c.since = p.since;
  c.firstLevel = p.firstLevel;
  return c;
}
