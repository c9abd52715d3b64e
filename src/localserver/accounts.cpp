#include "localserver/accounts.h"

#include "core/data/time.h"
#include "localserver/dungeon.h"
#include "localserver/recharge.h"
#include "localserver/today.h"
#include "localserver/turns.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/world/MainTown.h"
#include "qngame/world/AI/messages.h"
#include "qngame/world/Scene/messages.h"

static constexpr std::string_view readyAccount = "ready";

namespace {
struct Undelivered {
  List recharges, ordered{};  // ordered: the moment of each order; older accounts lack it
};
const Kept<Undelivered> undelivered{"Undelivered"};
const OnEnter delivery{OnEnter::OnMap, [](Session& s) {
                         const auto [bought, ordered] = std::exchange(s.character.part<Undelivered>(), {});
                         for (size_t i = 0; i < bought.size(); ++i)
                           recharge(s, bought[i], double(valueAt(ordered, i, i64(s.server.calendar.now()))));
                       }};
}  // namespace

Accounts::Accounts(GameServer& server, std::filesystem::path folder) : server(server), folder(std::move(folder)) {
  std::filesystem::create_directories(this->folder);
  server.loadAccount = [this](auto& account) { load(account); };
  server.isNameTaken = [this](auto& name) { return isNameTaken(name); };
  server.passDays = [this] { updateServersAge(); };
}
/// The file isn't named after the account itself, whose name may hold what no file's name can.
std::filesystem::path Accounts::fileOf(const std::string& account) const { return folder / md5(account); }

/// A new account has a character without a name, until the player has chosen job, sex and name.
Character Accounts::makeNewcomer(const std::string& account) const {
  const i64 others =
      std::ranges::count_if(std::filesystem::directory_iterator(folder), [](auto& entry) { return entry.is_regular_file(); });
  Character c;
  constexpr i64 idsForEach = 10;  // for the character, the hero, and whatever else may need one
  c.id += idsForEach * (1 + others);
  if (account == readyAccount) {
    c.firstMap = mainTown;
    return c;
  }
  c.name.clear();
  c.level = 1;
  return c;
}
/// An account may be readable and still name things that the game doesn't know, so it is first tried on a server of its own. What a faulty
/// table breaks there is no reason to refuse the account: the login reports it, and goes on.
static Character readAndTry(const std::string& written) {
  GameServer trial;
  trial.character = Character::read(written);
  if (const i64 job = trial.character.job; job != Warrior && job != Mage && job != Taoist) throw Error(text("there is no job %s", job));
  std::string refusal;
  auto& session = trial.connect([&](MsgId id, const Bytes& bytes) {
    if (id == messageId<s2c::auth_result>()) refusal = codec::decode<s2c::auth_result>(bytes).reason.raw();
  });
  session.loggedIn = true;
  trial.received(session, messageId<c2s::enter_game>(), codec::encode(c2s::enter_game{trial.character.id}));
  if (!session.inGame) throw Error(refusal);
  return Character::read(written);
}
Character Accounts::readOrMake(const std::string& account) const {
  const auto file = fileOf(account);
  if (!std::filesystem::exists(file)) return makeNewcomer(account);
  try {
    const auto written = Files::readAt(file).value_or("");
    Character c = readAndTry(written);
    protect("accounts", [&] { Files::write(folder / "before" / file.filename(), written); });
    return c;
  } catch (const Error& e) {
    report(text("accounts, %s", file.string()), e);
    restoreFormerAndThrow(file, e.what());
  }
}
/// The character in an account's file, but only its person and turns of reincarnation. Nothing if there is no such file, or it is damaged:
/// at the login, the player sees what is wrong with the account.
static std::optional<Character> glanceAt(const std::filesystem::path& file) {
  const auto written = Files::readAt(file).value_or("");
  std::string person;
  for (auto line : split(written, "\n"))
    if (line.starts_with("person\t") || line.starts_with("Turns\t")) person += text("%s\n", line);
  try {
    if (!person.empty()) return Character::read(person);
  } catch (const Error&) {}
  return {};
}
std::vector<WebBackend::Role> Accounts::rolesOf(const std::string& account) const {
  auto c = glanceAt(fileOf(account));
  if (!c) return {};
  const i64 wholeLevel = turnsOf(*c, OfPlayer) * 10000 + c->level;
  return {WebBackend::Role{.player_name = c->name, .level = wholeLevel, .sex = c->sex, .profession = c->job}};
}
bool Accounts::isNameTaken(const std::string& name) const {
  return std::ranges::any_of(std::filesystem::directory_iterator(folder), [&](auto& entry) {
    const auto c = entry.is_regular_file() ? glanceAt(entry.path()) : std::nullopt;
    const bool isOther = c && c->id != server.character.id;  // the player's own file may still have the name that they had before
    return isOther && c->name == name;
  });
}
void Accounts::restoreFormerAndThrow(const std::filesystem::path& file, std::string_view why) const {
  const auto former = folder / "before" / file.filename();
  // both files are unreadable, so the fault may lie in the tables: leaves the files where they are
  if (!protect("accounts", [&] { readAndTry(Files::readAt(former).value_or("")); }))
    throw Error(text("存档无法读取：%s（%s）", file.string(), why));
  auto aside = folder / "unreadable" / file.filename();
  while (std::filesystem::exists(aside)) aside += "+";
  std::filesystem::create_directories(aside.parent_path());
  std::filesystem::rename(file, aside);
  std::filesystem::rename(former, file);
  throw Error(text("存档无法读取，已保留在%s。再次登录将使用上次登录时的存档", aside.string()));
}
/// On which day since the server opened a character first enters: a new one on the first day, a ready one some days later.
static i64 firstDayOf(const Character& c) { return c.isNew() ? 1 : ServerCalendar().openDay; }
/// After a long absence, the server's calendar continues where the player left it. The same happens if the computer's clock was years
/// behind at the last visit, or is now: the server would otherwise be years older, or not open yet.
static void continueCalendar(Character& c, double now) {
  constexpr i64 longest = 30;  // days
  const auto& lastDay = c.part<Today>().day;
  const i64 lastDate = lastDay[0];
  const i64 lastOpenDay = lastDay[1];
  if (!c.since || !lastDate) return;
  const i64 away = Time::daysBetween(Time::getTimeByString(lastDate), now);
  const bool mustContinue = away > longest || now < c.since;
  if (!mustContinue) return;
  const i64 daysSinceBegin = lastOpenDay - firstDayOf(c);
  c.since = now - double(daysSinceBegin * Time::day);  // as if the character had begun so many days ago
}
void Accounts::load(const std::string& account) {
  if (account == playing) return;
  if (!save()) throw Error("当前角色的进度无法保存，请检查磁盘空间");
  Character next = readOrMake(account);  // comes first: if it throws, the present player plays on
  continueCalendar(next, server.calendar.now());
  closeAccount();
  server.character = std::move(next);
  playing = account;
  saved.clear();  // so that the next save() writes the file in any case
  updateServersAge();
}
void Accounts::closeAccount() {
  protect("the last victory", [this] { settleVictory(server); });
  save();
}
bool Accounts::save() {
  constexpr double pause = 0.3, longPause = 30, share = 0.05;  // pauses in seconds; share: saving takes at most this share of the time
  const auto& c = server.character;
  if (playing.empty() || c.mayBeReplaced()) return true;
  const double begun = the<Clock>().now();
  auto written = c.write();
  const bool isSaved = written == saved || protect("accounts", [&] { Files::write(fileOf(playing), written); });
  const double end = the<Clock>().now();
  nextSave = end + (isSaved ? std::max(pause, (end - begun) / share) : longPause);
  if (isSaved)
    saved = std::move(written);
  else
    for (auto& session : server.getSessions())
      if (session->inGame) session->refuse("游戏进度无法保存，请检查磁盘空间");
  return isSaved;
}
/// A server is merged with others after its first four weeks, and again whenever the time of the last merge's events is over.
static void setAge(ServerCalendar& calendar, i64 openDay) {
  constexpr i64 firstMerge = 29, daysBetweenMerges = 35;  // firstMerge: the day since the server opened
  const i64 sinceFirst = openDay - firstMerge;
  calendar.openDay = openDay;
  calendar.mergeCount = sinceFirst < 0 ? 0 : sinceFirst / daysBetweenMerges + 1;
  calendar.mergeDay = sinceFirst < 0 ? 0 : sinceFirst % daysBetweenMerges + 1;
}
/// A new player finds a server that opened today, a ready character one that opened some days ago. Players who came while the clock was
/// ahead count as having come today.
void Accounts::updateServersAge() {
  const auto& c = server.character;
  if (playing.empty()) return;
  const i64 played = c.since ? std::max<i64>(0, Time::daysBetween(c.since, server.calendar.now())) : 0;
  const i64 merges = server.calendar.mergeCount;
  setAge(server.calendar, played + firstDayOf(c));
  if (server.calendar.mergeCount != merges) server.sendCalendar();
}
/// Players only pay in the game. So whoever has paid has arrived there, even if the connection broke before the client could report it, and
/// their character must not be replaced any more.
void Accounts::deliver(const std::string& account, i64 bought) {
  for (auto& session : server.getSessions())
    if (session->inGame) {  // only one player can be in the game: the buyer
      server.character.hasArrived = true;
      return recharge(*session, bought);
    }
  load(account);
  if (!server.character.isMade()) throw Error(text("the account %s has no character yet, and can't get what it has paid for", account));
  server.character.hasArrived = true;
  auto& waiting = server.character.part<Undelivered>();
  waiting.recharges.push_back(bought);
  waiting.ordered.push_back(i64(server.calendar.now()));
}
/// Whether the player has done nothing but hunt for some minutes: they walked, struck, took loot and went on to the next field.
static bool onlyHunts(const GameServer& server) {
  constexpr size_t someMinutes = 500;  // messages
  const MsgId ofHunt[] = {messageId<c2s::move>(),       messageId<c2s::attack>(),       messageId<c2s::pick_drop>(),
                          messageId<c2s::dig_corpse>(), messageId<c2s::use_lq_magic>(), messageId<c2s::npc_teleport>()};
  return server.inbox.size() >= someMinutes &&
         std::ranges::all_of(server.inbox, [&](auto& sent) { return std::ranges::find(ofHunt, sent.id) != std::end(ofHunt); });
}
/// Saves soon after each change, but seldom during a hunt: something changes every moment, and a day's hunt would write 18 GB.
void Accounts::tick() {
  constexpr double longest = 10;  // seconds by which a save may be late
  updateServersAge();
  const double now = the<Clock>().now();
  if (now < nextSave) return;
  const bool mayWait = now < nextSave + longest && onlyHunts(server);
  if (!mayWait) save();
}
