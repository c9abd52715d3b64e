#include "localserver/gameserver.h"

#include <random>

#include "core/data/time.h"
#include "localserver/today.h"
#include "platform/os/clock.h"
#include "platform/os/md5.h"
#include "qngame/screen/Login/messages.h"
#include "qngame/shared/character/FactsController.h"
#include "qngame/shared/character/PlayerFacts.h"
#include "qngame/shared/character/globalMessages.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/ItemData.h"

namespace {
/// Hides the client's services while the server works. A real server has no client beside it, so the local one mustn't use its services
/// either, even where both run in one process, as in tests.
template <class... Ts> class Without {
  std::tuple<Ts*...> hidden{std::exchange(instance<Ts>, nullptr)...};

 public:
  Without() = default;
  Without(const Without&) = delete;
  ~Without() { ((instance<Ts> = std::get<Ts*>(hidden)), ...); }
};
/// Reports each ask() on the server's side. A rule that asks the client's features would always get "no" here, and refuse players whom the
/// page lets in.
struct Nobody : Questions {
  Nobody() {
    for (int question = typeCount<Questions>(); question-- > 0;)
      add(question, "", {nullptr, [](void*, const void*, void*) {
                           report("an ask() on the server's side",
                                  Error("no feature answers there. Rules that the server shares must read everything from PlayerFacts"));
                         }});
  }
};
class Alone {
  Without<MainPlayData, MainHeroData, BagController, FactsController, Questions, EventBus> client;

 public:
  Alone() {
    static Nobody nobody;
    instance<Questions> = &nobody;
  }
};

const Kept<Today> today{"Today"};
}  // namespace

double ServerCalendar::now() const { return the<Clock>().wallTime() + ahead; }
void ServerCalendar::set(i64 date) { ahead = Time::getTimeByString(date) - the<Clock>().wallTime(); }

Session::Session(GameServer& server, std::function<void(MsgId, Bytes)> out)
    : server(server), character(server.character), out(std::move(out)) {}
void Session::refuse(const Can& can) {
  if (can) return;
  std::string why = can.why;
  if (can.money)
    why = text("%s不足", Money_Name(*can.money));
  else if (can.item)
    why = text("%s不足", getItemName(can.item));
  send(s2c::server_tip{why});
}

GameServer::GameServer() {
  KeptBase::check();
  for (auto* a : AnswerBase::inOrder())
    if (const auto [at, isFirst] = answers.emplace(a->info.id, a); !isFirst) {
      const auto other = at->second->info.name;
      if (other == a->info.name) throw Error(text("the message %s has two Answers: remove one", other));
      i64 free = a->info.id;
      while (std::ranges::count(AnswerBase::inOrder(), free, [](auto* each) { return i64(each->info.id); })) ++free;
      throw Error(text("%s and %s both have the number %s. Give one of them another, such as %s", other, a->info.name, a->info.id, free));
    }
}
GameServer::~GameServer() = default;

Session& GameServer::connect(std::function<void(MsgId, Bytes)> out) {
  return *sessions.emplace_back(std::make_unique<Session>(*this, std::move(out)));
}
void GameServer::leave(Session& session) {
  std::erase_if(sessions, [&](auto& s) { return s.get() == &session; });
}
void GameServer::dismissOthers(const Session& playing) {
  for (auto& s : sessions) {
    if (s.get() == &playing || !s->loggedIn) continue;
    s->loggedIn = s->inGame = false;
    s->dismissed = true;
    s->send(s2c::auth_result{6, "您已在别处登录", 0});
  }
}
void GameServer::received(Session& session, MsgId id, std::string_view bytes) {
  if (session.dismissed) return;
  constexpr size_t remembered = 1000;
  const auto a = answers.find(id);
  if (inbox.size() >= remembered) inbox.erase(inbox.begin(), inbox.begin() + remembered / 2);
  inbox.push_back({a == answers.end() ? nullptr : &a->second->info, id, Bytes(bytes)});
  if (a == answers.end()) return;
  try {
    const Alone server;
    a->second->call(session, bytes, a->second->fn);
  } catch (const std::exception& e) { report(text("the local server, %s", a->second->info.name), e); }
}
void GameServer::tick(double delta) {
  const Alone server;
  for (auto* step : OnTick::inOrder())
    for (auto& s : sessions)
      if (s->inGame) protect("the local server's time", [&] { step->tick(*s, delta); });
  for (auto& s : sessions)
    if (s->inGame) beginDay(*s);
}
GameData::Calendar ServerCalendar::dates() const {
  const auto daysAgo = [today = i64(Time::getZoreTime(now()))](i64 days) { return today - days * Time::day; };
  return {.open = daysAgo(openDay - 1), .mergeCount = mergeCount, .merge = mergeCount ? daysAgo(std::max<i64>(0, mergeDay - 1)) : 0};
}
void GameServer::sendCalendar() {
  if (passDays) passDays();
  const auto dates = calendar.dates();
  for (auto& s : sessions) {
    if (!s->inGame) continue;
    s->send(s2c::server_info{.time = i64(calendar.now()),
                             .open_time = dates.open,
                             .merge_count = dates.mergeCount,
                             .merge_time = dates.merge,
                             .cross_time = 0,
                             .cross_merge_count = 0,
                             .cross_server = s->crossServer});
    beginDay(*s);
  }
}
void GameServer::beginDay(Session& s) {
  const i64 date = Time::yyyymmdd(calendar.now());
  if (passDays) passDays();
  if (Time::yyyymmdd(calendar.now()) != date) return;  // midnight passes just now: the next tick sees the whole day
  const std::array day{date, calendar.openDay, calendar.mergeCount, calendar.mergeDay};
  if (std::exchange(s.character.part<Today>().day, day) == day) return;
  for (auto* step : OnDay::inOrder()) protect("a new day", [&] { step->begin(s); });
}
void GameServer::sendToCrossServer(Session& session, i64 crossServer) {
  ticket = md5(text("%s %s", std::random_device()(), calendar.now()));
  session.send(s2c::switch_ticket{"127.0.0.1", port, i64(calendar.now()), ticket, crossServer, session.character.id, ""});
}
