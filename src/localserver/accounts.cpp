#include "localserver/accounts.h"

#include "core/data/time.h"
#include "platform/os/clock.h"
#include "platform/os/files.h"
#include "platform/os/md5.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/world/MainTown.h"

static constexpr std::string_view ready = "ready";

Accounts::Accounts(GameServer& server, std::filesystem::path folder) : server(server), folder(std::move(folder)) {
  std::filesystem::create_directories(this->folder);
  server.choose = [this](auto& account) { choose(account); };
}
std::filesystem::path Accounts::fileOf(const std::string& account) const { return folder / md5(account); }  // names may hold anything

/// Jobs and sexes take turns.
Character Accounts::newcomer(const std::string& account) const {
  const i64 others = std::distance(std::filesystem::directory_iterator(folder), std::filesystem::directory_iterator());
  Character c;
  c.id += 10 * (1 + others);
  if (account == ready) return c.firstMap = mainTown, c;
  c.name = account, c.level = 1;
  c.job = jobOfIndex(1 + others % 3), c.sex = others % 2 ? Female : Male;
  return c;
}
void Accounts::choose(const std::string& account) {
  if (account == playing) return;
  save();
  const auto written = Files::readAt(fileOf(account));
  server.character = written ? Character::read(*written) : newcomer(account);
  playing = account, saved = written.value_or("");
  age();
}
void Accounts::save() {
  if (playing.empty()) return;
  savedAt = the<Clock>().now();
  auto now = server.character.write();
  if (now != saved) Files::write(fileOf(playing), now);
  saved = std::move(now);
}
/// The server has opened when a new player came, and some days before a ready one.
void Accounts::age() {
  const auto& c = server.character;
  if (!playing.empty() && c.since)
    server.calendar.openDay = Time::daysBetween(c.since, server.calendar.now()) + (c.isNew() ? 1 : ServerCalendar().openDay);
}
void Accounts::tick() {
  constexpr double pause = 5;
  age();
  if (the<Clock>().now() >= savedAt + pause) save();
}
