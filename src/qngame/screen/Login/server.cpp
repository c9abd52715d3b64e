#include "base/texts.h"
#include "core/account/connection.h"
#include "localserver/belongings.h"
#include "localserver/channel.h"
#include "localserver/rivals.h"
#include "qngame/screen/Login/NewRole.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/common/GameConsts.h"

/// Why a login is refused, besides LOGIN_EXPIRED. The client treats these all alike, and shows the reason as the server words it.
enum Refused : i64 { NO_CHARACTER = 2, CROSS_SERVER_CLOSED, SERVER_FAILED, ACCOUNT_FAILED };

/// Clients that need no back-end belong to channel 0, but name another platform.
static i64 channelOf(const c2s::auth& m) {
  constexpr std::string_view withoutBackEnd = "251";
  return m.platform == withoutBackEnd ? 0 : toNumber(m.platform).value_or(0);
}
static void welcome(Session& s) { s.send(s2c::auth_result{0, "", s.character.id}); }
static const Answer<c2s::auth> auth{[](Session& s, const c2s::auth& m) {
  s.loggedIn = !s.server.checkToken || s.server.checkToken(m.account, m.token);
  if (!s.loggedIn) return s.send(s2c::auth_result{LOGIN_EXPIRED, "登录已失效，请重新登录", 0});
  try {
    if (s.server.loadAccount) s.server.loadAccount(m.account);
  } catch (const Error& e) {
    s.loggedIn = false;
    return s.send(s2c::auth_result{ACCOUNT_FAILED, e.what(), 0});
  }
  s.server.dismissOthers(s);
  s.character.temporary<Channel>().number = channelOf(m);
  if (s.character.mayBeReplaced()) return s.send(s2c::role_needed{});
  welcome(s);
}};
static Can canCreate(const GameServer& server, const c2s::create_role& m) {
  const bool isJob = m.job == Warrior || m.job == Mage || m.job == Taoist;
  const bool isSex = m.sex == Male || m.sex == Female;
  if (!isJob || !isSex) return "请选择职业和性别";
  if (const Can can = canBeNamed(m.name); !can) return can;
  return isNameTaken(server, m.name) ? "这个名字已被使用，请换一个" : Can();
}
/// Takes back all that the character has got on the way into the game, such as its equipment, which depends on the job.
static void makeUnborn(Character& c) {
  Character unborn;
  unborn.id = c.id;
  unborn.level = c.firstLevel ? c.firstLevel : c.level;
  unborn.firstMap = c.firstMap;
  unborn.temporary<Channel>() = c.temporary<Channel>();  // auth has just set it
  c = std::move(unborn);
}
/// If the connection breaks before the player has arrived in the game, the client sends this again, perhaps with another choice. Once they
/// have arrived, the account keeps its character.
static const Answer<c2s::create_role> createRole{[](Session& s, const c2s::create_role& m) {
  if (!s.loggedIn) return;
  auto& c = s.character;
  if (c.mayBeReplaced()) {
    if (const Can can = canCreate(s.server, m); !can) return s.send(s2c::role_needed{can.why});
    if (!c.hasArrived) makeUnborn(c);
    c.hasArrived = false;
    c.job = m.job;
    c.sex = m.sex;
    c.name = m.name;
  }
  welcome(s);
}};
static const Answer<c2s::switch_server> crossServer{[](Session& s, const c2s::switch_server& m) {
  const std::string ticket = std::exchange(s.server.ticket, {});  // a ticket is good for one login
  s.loggedIn = !ticket.empty() && m.flag == ticket;
  s.crossServer = s.loggedIn ? m.server_id : 0;
  if (s.loggedIn)
    welcome(s);
  else
    s.send(s2c::auth_result{CROSS_SERVER_CLOSED, "跨服已关闭", s.character.id});
}};
/// The character's first login. If they begin at level 1, their server opens today. Those who begin at a higher level join an older server.
static void begin(Session& s) {
  auto& c = s.character;
  c.since = s.server.calendar.now();
  c.firstLevel = c.level;
  const bool beginsAtLevel1 = c.isNew();
  if (beginsAtLevel1) s.server.calendar.openDay = 1;
}
static void sendRole(Session& s) {
  const auto& c = s.character;
  s.send(s2c::role_info{.role_id = c.id,
                        .name = c.name,
                        .server_id = 1,
                        .keys = {ROLEATTRIB_LEVEL, ROLEATTRIB_JOB, ROLEATTRIB_SEX, ROLEATTRIB_LOOK},
                        .values = {c.level, c.job, c.sex, lookOf(playerOf(s))}});
}
static const Answer<c2s::enter_game> enter{[](Session& s, const c2s::enter_game& m) {
  if (!s.loggedIn || !s.character.isMade() || m.role_id != s.character.id) return s.send(s2c::auth_result{NO_CHARACTER, "角色不存在", 0});
  s.inGame = true;
  if (!s.character.since) begin(s);
  try {
    Belongings(s).tellAll();  // sent first, so that the client shows what the new day brings as a gain
    s.server.sendCalendar();
    sendRole(s);
    for (auto* step : OnEnter::inOrder()) {
      const bool isOptional = step->order != OnEnter::World;  // only without a map there is nothing to play
      if (isOptional)
        protect("entering the game", [&] { step->tell(s); });
      else
        step->tell(s);
    }
  } catch (const std::exception& e) {  // for example, a wrong cell in the maps' table
    s.inGame = false;
    s.send(s2c::auth_result{SERVER_FAILED, text("本地服务器出错：%s", e.what()), 0});
    throw;
  }
  s.send(s2c::enter_game_end{});
}};
static const Answer<c2s::heart_beat> heart{[](Session& s, const c2s::heart_beat&) {
  if (s.inGame) s.character.hasArrived = true;
}};
