#pragma once
#include "base/parts.h"
#include "core/data/gamedata.h"
#include "core/net/message.h"
#include "localserver/kept.h"
#include "qngame/shared/common/Can.h"

/// The one player that the local server knows. What a feature's answers keep of it is a struct of their own, character.part<Tasks>(),
/// which the account remembers from one start of the server to the next by the name that a `Kept` beside the struct gives it.
class Character {
 public:
  i64 id = 1001, job = 1, sex = 1, level = 100;
  std::string name = "云天";
  double since = 0;                               // when it first entered the game
  i64 firstLevel = 0;                             // with which it did
  i64 firstMap = 0;                               // where it will; 0: in a field that suits its level
  i64 heroId() const { return id + 1; }           // on the map
  bool isNew() const { return firstLevel == 1; }  // has earned all that it owns; others have of everything that windows ask for

  template <class T> T& part() {
    if (void* data = find(typeKey<T>())) return *static_cast<T*>(data);
    throw Error(text("accounts don't know %s: no Kept names it", reflect::typeName<T>()));
  }
  /// The same for what ends with the server: where monsters stand.
  template <class T> T& passing() {
    auto& part = parts[typeKey<T>()];
    if (!part.data) part.data = std::make_shared<T>();
    return *static_cast<T*>(part.data.get());
  }
  void* find(TypeKey part);  // none: the server has no such part
  std::string write() const;
  static Character read(std::string_view account);

 private:
  struct Part {
    std::shared_ptr<void> data;
    const KeptBase* kept = nullptr;  // none: it passes
  };
  void recall(const KeptBase& part, void* data) const;
  std::unordered_map<TypeKey, Part> parts;
  std::map<std::string, std::string, std::less<>> written;  // what the account remembers, by the parts' names
};

/// The server's own clock and calendar.
struct ServerCalendar {
  double ahead = 0;                                // of our clock, seconds
  i64 openDay = 10, mergeCount = 0, mergeDay = 0;  // mergeDay: 1 on the day of the last merge
  double now() const;
  GameData::Calendar dates() const;
  void set(i64 yyyymmddhhmmss);
};

class GameServer;
/// A client that is connected.
class Session {
 public:
  Session(GameServer& server, std::function<void(MsgId, Bytes)> out);
  template <class M> void send(const M& m) { out(messageId<M>(), codec::encode(m)); }
  void send(MsgId id, Bytes bytes) { out(id, std::move(bytes)); }
  void refuse(const Can& can);  // the player reads why, also which money or item is lacking
  GameServer& server;
  Character& character;
  bool known = false, inGame = false;  // logged in; entered
  bool dismissed = false;              // somebody else plays now
  i64 crossServer = 0;                 // 0: at home

 private:
  std::function<void(MsgId, Bytes)> out;
};

/// How a feature answers what the client sends, a line for each message in the feature's server.cpp:
///   static const Answer<c2s::query_record> records{[](Session& s, const c2s::query_record& m) { s.send(s2c::record_info{...}); }};
struct AnswerBase : Registered<AnswerBase> {
  using Call = void (*)(Session&, std::string_view bytes, void (*fn)());
  AnswerBase(const MessageInfo& info, Call call, void (*fn)()) : Registered(0), info(info), call(call), fn(fn) {}
  const MessageInfo& info;
  Call call;
  void (*fn)();
};
template <class M> struct Answer : AnswerBase {
  using Fn = void (*)(Session&, const M&);
  Answer(Fn fn)
      : AnswerBase(
            messageInfo<M>,
            [](Session& s, std::string_view bytes, void (*raw)()) { reinterpret_cast<Fn>(raw)(s, codec::decode<M>(bytes)); },
            reinterpret_cast<void (*)()>(fn)) {}
};
/// What a client is told when it enters the game, in this order. It knows the player's name, job and level before.
///   const OnEnter draws{OnEnter::Features, [](Session& s) { ... }};
struct OnEnter : Registered<OnEnter> {
  enum : int {
    Hero = 100,     // all that the client knew of it is void
    Growth = 200,   // both characters are known; what numbers begin with is settled
    Numbers = 300,  // each group of them is told
    Bag = 400,
    Features = 500,  // numbers and bag are there for whatever is judged by them
    World = 600,     // the player comes to a map
    OnMap = 700,
  };
  OnEnter(int order, void (*tell)(Session&)) : Registered(order), tell(tell) {}
  void (*tell)(Session&);
};
/// What a new day changes for a player, in this order: at midnight, or with the first login after it. Whoever has played today before the
/// update that brings one has it tomorrow: an OnEnter gives what there is of today's. A week ends with the OnDay that sees another Monday,
/// as in contests/Arena/serverAcross.cpp: weeks of the year are cut by New Year.
struct OnDay : Registered<OnDay> {
  enum : int {
    Yesterday = 50,   // still stands as it was left
    Counts = 100,     // what was counted yesterday begins anew
    Festivals = 200,  // which one is held
    Events = 300,     // pages and offers of what is held today
    Prizes = 400,     // for what is over
  };
  OnDay(int order, void (*begin)(Session&)) : Registered(order), begin(begin) {}
  void (*begin)(Session&);
};
/// What goes on by itself for each player in the game, in this order.
struct OnTick : Registered<OnTick> {
  enum : int {
    World = 100,       // everybody moves and fights
    Activities = 200,  // begin and end by the clock
    Features = 300,    // see what has become of both
  };
  using Passing = std::function<void(Session&, double seconds)>;
  OnTick(int order, Passing tick) : Registered(order), tick(std::move(tick)) {}
  OnTick(int order, void (*tick)(Session&)) : OnTick(order, [tick](Session& s, double) { tick(s); }) {}
  const Passing tick;
};

/// A stand-in for the game server with an honest protocol: it keeps one ready character and answers what features have answers for.
class GameServer {
 public:
  GameServer();
  ~GameServer();
  Character character;
  ServerCalendar calendar;
  std::function<bool(const std::string& account, const std::string& token)> checkToken;  // none: everybody may play
  std::function<void(const std::string& account)> choose;                                // makes `character` that of the account
  std::function<void()> age;                                                             // the calendar, as days go by; none: it stays
  i64 port = 1;                                                                          // where clients of other processes find it
  std::string ticket;                                                                    // that opens the cross server

  Session& connect(std::function<void(MsgId, Bytes)> out);
  void leave(Session& session);
  void dismissOthers(const Session& playing);  // to the login: there is one character
  void received(Session& session, MsgId id, std::string_view bytes);
  void tick(double delta);
  std::vector<std::unique_ptr<Session>>& getSessions() { return sessions; }
  void sendCalendar();  // and what a new day brings, when it is one
  void beginDay(Session& session);
  void sendAbroad(Session& session, i64 crossServer);  // hands out a ticket to a cross server, which is this one under another number

  struct Sent {
    const MessageInfo* info;
    MsgId id;
    Bytes bytes;
  };
  std::vector<Sent> seen;  // what clients have sent last

 private:
  std::unordered_map<MsgId, const AnswerBase*> answers;
  std::vector<std::unique_ptr<Session>> sessions;
};
