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
template <class... Ts> class HiddenServices {
  std::tuple<Ts*...> hidden{std::exchange(instance<Ts>, nullptr)...};

 public:
  HiddenServices() = default;
  HiddenServices(const HiddenServices&) = delete;
  ~HiddenServices() { ((instance<Ts> = std::get<Ts*>(hidden)), ...); }
};
/// Reports each ask() on the server's side. A rule that asks the client's features would always get "no" here, and refuse players whom the
/// page lets in.
struct UnansweredQuestions : Questions {
  UnansweredQuestions() {
    constexpr Call reportMistake = [](void*, const void*, void*) {
      report("an ask() on the server's side",
             Error("no feature answers there. Rules that the server shares must read everything from PlayerFacts"));
    };
    constexpr std::string_view anyName;
    for (int question = typeCount<Questions>(); question-- > 0;) add(question, anyName, {.call = reportMistake});
  }
};
/// While this exists, code that looks for the client's services finds none, and fails. The server must not read the client's data.
class WithoutClient {
  HiddenServices<MainPlayData, MainHeroData, BagController, FactsController, Questions, EventBus> client;

 public:
  WithoutClient() {
    static UnansweredQuestions unanswered;
    instance<Questions> = &unanswered;
  }
};

const Kept<Today> today{"Today"};
}  // namespace

double ServerCalendar::now() const { return the<Clock>().wallTime() + ahead; }
void ServerCalendar::set(i64 date) { ahead = Time::getTimeByString(date) - the<Clock>().wallTime(); }

Session::Session(GameServer& server, std::function<void(MsgId, Bytes)> out)
    : server(server), character(server.character), out(std::move(out)) {}
void Session::refuse(const Can& can) {
  std::string why = can.why;
  if (can.money)
    why = text("%s不足", Money_Name(*can.money));
  else if (can.item)
    why = text("%s不足", getItemName(can.item));
  send(s2c::server_tip{why});
}
void Session::refuseUnless(const Can& done) {
  if (!done) refuse(done);
}

GameServer::GameServer() {
  KeptBase::check();
  for (auto* answer : AnswerBase::inOrder()) {
    const auto& message = answer->info;
    const auto [taken, isFirst] = answers.emplace(message.id, answer);
    if (isFirst) continue;
    const auto other = taken->second->info.name;
    if (other == message.name) throw Error(text("the message %s has two Answers: remove one", other));
    i64 free = message.id;
    while (std::ranges::count(AnswerBase::inOrder(), free, [](auto* each) { return i64(each->info.id); })) ++free;
    throw Error(text("%s and %s both have the number %s. Give one of them another, such as %s", other, message.name, message.id, free));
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
  constexpr i64 loggedInElsewhere = 6;  // a code of auth_result
  for (auto& s : sessions) {
    if (s.get() == &playing || !s->loggedIn) continue;
    s->loggedIn = s->inGame = false;
    s->dismissed = true;
    s->send(s2c::auth_result{loggedInElsewhere, "您已在别处登录", 0});
  }
}
void GameServer::received(Session& session, MsgId id, std::string_view bytes) {
  if (session.dismissed) return;
  constexpr size_t remembered = 1000;
  const auto found = answers.find(id);
  const AnswerBase* answer = found == answers.end() ? nullptr : found->second;
  if (inbox.size() >= remembered) inbox.erase(inbox.begin(), inbox.begin() + remembered / 2);
  inbox.push_back({answer ? &answer->info : nullptr, id, Bytes(bytes)});
  if (!answer) return;
  try {
    const WithoutClient guard;  // an answer that reads the client's data fails
    if (session.inGame) beginDayIfNew(session);
    answer->call(session, bytes, answer->fn);
  } catch (const std::exception& e) { report(text("the local server, %s", answer->info.name), e); }
}
void GameServer::tick(double delta) {
  const WithoutClient guard;  // here, code of the server that reads the client's data fails
  for (auto* step : OnTick::inOrder())
    for (auto& s : sessions)
      if (s->inGame) protect("the local server's time", [&] { step->tick(*s, delta); });
  for (auto& s : sessions)
    if (s->inGame) beginDayIfNew(*s);
}
GameData::Calendar ServerCalendar::dates() const {
  const auto daysAgo = [today = i64(Time::getZoreTime(now()))](i64 days) { return today - days * Time::day; };
  return {.open = daysAgo(openDay - 1), .mergeCount = mergeCount, .merge = mergeCount ? daysAgo(std::max<i64>(0, mergeDay - 1)) : 0};
}
/// To be called after each change of the clock or the calendar. It also lets the days pass until then, and begins the new day for players.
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
    beginDayIfNew(*s);
  }
}
/// Begins the day for a player if the date or the server's age differs from what it was when they last began one.
void GameServer::beginDayIfNew(Session& s) {
  const i64 date = Time::yyyymmdd(calendar.now());
  if (passDays) passDays();  // moves the server's age on to this date
  // If midnight has passed during this call, date and age may belong to different days. The next tick then begins the new day.
  const bool isDateOver = Time::yyyymmdd(calendar.now()) != date;
  if (isDateOver) return;
  const std::array today{date, calendar.openDay, calendar.mergeCount, calendar.mergeDay};
  auto& lastDay = s.character.part<Today>().day;
  if (lastDay == today) return;
  lastDay = today;
  OnDay::callEach("a new day", [&](auto& step) { step.begin(s); });
}
void GameServer::sendToCrossServer(Session& session, i64 crossServer) {
  ticket = md5(text("%s %s", std::random_device()(), calendar.now()));
  session.send(s2c::switch_ticket{"127.0.0.1", port, i64(calendar.now()), ticket, crossServer, session.character.id, ""});
}
