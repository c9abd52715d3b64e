#pragma once
#include "base/parts.h"
#include "core/data/gamedata.h"
#include "core/net/message.h"
#include "localserver/kept.h"
#include "qngame/shared/common/Can.h"

/// The one player that the local server knows. Each feature keeps what it needs of the player in a struct of its own,
/// character.part<Tasks>(). The account remembers that struct from one start of the server to the next, under the name that a `Kept` beside
/// it gives.
class Character {
 public:
  i64 id = 1001, job = 1, sex = 1, level = 100;
  std::string name = "云天";             // empty until the player has chosen the character
  double since = 0;                      // when the character first entered the game
  i64 firstLevel = 0;                    // the character's level when it first entered the game
  bool hasArrived = true;                // false while a new player is still on the way into the game
  i64 firstMap = 0;                      // the map where the character will first enter; 0: a field that suits the level
  i64 heroId() const { return id + 1; }  // the hero's id on the map
  bool isMade() const { return !name.empty(); }
  /// Whether the player may still choose another character in place of this one. They have nothing to lose yet.
  bool mayBeReplaced() const { return !isMade() || (!hasArrived && (!since || level == firstLevel)); }
  /// Whether the character began at level 1 and has earned all that it owns. Others begin with some of everything that windows ask for.
  bool isNew() const { return firstLevel == 1; }

  template <class T> T& part() {
    if (void* data = find(typeKey<T>())) return *static_cast<T*>(data);
    throw Error(text("accounts have no part %s: declare a const Kept<%s>", reflect::typeName<T>(), reflect::typeName<T>()));
  }
  /// Like part(), but no account keeps the data, such as where monsters stand.
  template <class T> T& temporary() {
    auto& part = parts[typeKey<T>()];
    if (!part.data) part.data = std::make_shared<T>();
    return *static_cast<T*>(part.data.get());
  }
  void* find(TypeKey part);  // null if no Kept names the part
  std::string write() const;
  static Character read(std::string_view account);

 private:
  struct Part {
    std::shared_ptr<void> data;
    const KeptBase* kept = nullptr;  // null: accounts don't keep it
  };
  void recall(const KeptBase& part, void* data) const;
  std::unordered_map<TypeKey, Part> parts;
  std::map<std::string, std::string, std::less<>> written;  // what the account remembers, by the parts' names
};

/// The server's own clock and calendar.
struct ServerCalendar {
  double ahead = 0;    // seconds by which the server's clock is ahead of this computer's
  i64 openDay = 10;    // the day since the server opened; 1 on its first day
  i64 mergeCount = 0;  // how often the server has been merged with others
  i64 mergeDay = 0;    // the day since the last merge; 1 on the day of the merge itself
  double now() const;
  GameData::Calendar dates() const;
  void set(i64 yyyymmddhhmmss);
};

class GameServer;
/// A connected client.
class Session {
 public:
  Session(GameServer& server, std::function<void(MsgId, Bytes)> out);
  template <class M> void send(const M& m) { out(messageId<M>(), codec::encode(m)); }
  void send(MsgId id, Bytes bytes) { out(id, std::move(bytes)); }
  void refuse(const Can& can);  // shows the player why, also which money or item is lacking
  /// Shows the player why something couldn't be done, or nothing if it was done: refuseUnless(enterDungeon(s, {...}))
  void refuseUnless(const Can& done);
  GameServer& server;
  Character& character;
  bool loggedIn = false, inGame = false;  // loggedIn: the account is known; inGame: the player has entered the game
  bool dismissed = false;                 // another client has logged in since, and plays
  i64 crossServer = 0;                    // the number of the cross server where the player is; 0: at home

 private:
  std::function<void(MsgId, Bytes)> out;
};

struct AnswerBase : Registered<AnswerBase> {  // fn: the function of an Answer<M>, whose real type only `call` knows
  using Call = void (*)(Session&, std::string_view bytes, void (*fn)());
  AnswerBase(const MessageInfo& info, Call call, void (*fn)()) : Registered(0), info(info), call(call), fn(fn) {}
  const MessageInfo& info;
  Call call;
  void (*fn)();
};
/// How a feature answers what the client sends, a line for each message in the feature's server.cpp:
///   static const Answer<c2s::query_record> records{[](Session& s, const c2s::query_record& m) { s.send(s2c::record_info{...}); }};
template <class M> struct Answer : AnswerBase {
  using Fn = void (*)(Session&, const M&);
  Answer(Fn fn)
      : AnswerBase(
            messageInfo<M>,
            [](Session& s, std::string_view bytes, void (*raw)()) { reinterpret_cast<Fn>(raw)(s, codec::decode<M>(bytes)); },
            reinterpret_cast<void (*)()>(fn)) {}
};
/// What the server sends when a client enters the game, in this order. The client already has the player's name, job and level.
///   const OnEnter draws{OnEnter::Features, [](Session& s) { ... }};
struct OnEnter : Registered<OnEnter> {
  enum : int {
    Hero = 100,     // which hero there is; the client forgets the one before
    Growth = 200,   // levels and skills of player and hero, and the first values of numbers, which are sent next
    Numbers = 300,  // all groups of numbers
    Bag = 400,
    Features = 500,  // the client now has numbers and bag, on which much of the rest depends
    World = 600,     // the player comes to a map
    OnMap = 700,
  };
  OnEnter(int order, void (*tell)(Session&)) : Registered(order), tell(tell) {}
  void (*tell)(Session&);
};
/// What a new day changes for the player, in this order: at midnight, or at the first login after it. If an update adds an OnDay, players
/// who have already played today get it only tomorrow, so an OnEnter must give them today's part. Where something lasts a week, compare the
/// date of its Monday, as contests/Arena/serverAcross.cpp does: a numbered week of the year ends at New Year.
struct OnDay : Registered<OnDay> {
  enum : int {
    Yesterday = 50,   // everything is still as the player left it
    Counts = 100,     // yesterday's counts go back to 0; a DailyCount needs no OnDay, since it is stored with its date
    Festivals = 200,  // which festival is held
    Events = 300,     // pages and offers of what is held today
    Prizes = 400,     // prizes of events that are over
  };
  OnDay(int order, void (*begin)(Session&)) : Registered(order), begin(begin) {}
  void (*begin)(Session&);
};
/// What goes on by itself for each player in the game, in this order.
struct OnTick : Registered<OnTick> {
  enum : int {
    World = 100,       // everybody moves and fights
    Activities = 200,  // begin and end by the clock
    Features = 300,    // react to what has happened in both
  };
  using Passing = std::function<void(Session&, double seconds)>;
  OnTick(int order, Passing tick) : Registered(order), tick(std::move(tick)) {}
  OnTick(int order, void (*tick)(Session&)) : OnTick(order, [tick](Session& s, double) { tick(s); }) {}
  const Passing tick;
};

/// A small server in place of the real one, with the same protocol. It keeps one character, and answers those messages for which a feature
/// has an Answer.
class GameServer {
 public:
  GameServer();
  ~GameServer();
  Character character;
  ServerCalendar calendar;
  std::function<bool(const std::string& account, const std::string& token)> checkToken;  // without it, everybody may play
  std::function<void(const std::string& account)> loadAccount;                           // loads the account's character into `character`
  std::function<bool(const std::string& name)> isNameTaken;  // whether another account's character has this name; without it, none has
  std::function<void()> passDays;                            // moves the calendar on as days go by; without it, the calendar stays
  i64 port = 1;                                              // the port where clients in other processes find the server
  std::string ticket;                                        // the ticket with which a client may log in to the cross server

  Session& connect(std::function<void(MsgId, Bytes)> out);
  void leave(Session& session);
  void dismissOthers(const Session& playing);  // sends other clients back to the login: there is only one character
  void received(Session& session, MsgId id, std::string_view bytes);
  void tick(double delta);
  std::vector<std::unique_ptr<Session>>& getSessions() { return sessions; }
  void sendCalendar();                   // also begins the day if a new one has come
  void beginDayIfNew(Session& session);  // runs every OnDay if the player hasn't begun this day yet
  /// Hands out a ticket to a cross server, which is this server under another number.
  void sendToCrossServer(Session& session, i64 crossServer);

  struct Sent {
    const MessageInfo* info;
    MsgId id;
    Bytes bytes;
  };
  std::vector<Sent> inbox;  // the latest messages from clients

 private:
  std::unordered_map<MsgId, const AnswerBase*> answers;
  std::vector<std::unique_ptr<Session>> sessions;
};
