#include "localserver/gameport.h"

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cstring>

#include "platform/socket.h"

GamePort::GamePort(GameServer& server, int wanted)
    : server(server), listener(::socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0)) {
  const int on = 1;
  ::setsockopt(listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  sockaddr_in at{};
  at.sin_family = AF_INET;
  at.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  at.sin_port = htons(std::uint16_t(wanted));
  socklen_t size = sizeof at;
  if (::bind(listener, reinterpret_cast<sockaddr*>(&at), size) != 0 || ::listen(listener, 8) != 0)
    throw Error(text("port %s is taken", wanted));
  ::getsockname(listener, reinterpret_cast<sockaddr*>(&at), &size);
  server.port = port = ntohs(at.sin_port);
}
GamePort::~GamePort() {
  for (auto& g : guests) ::close(g->socket);
  ::close(listener);
}

void GamePort::welcome() {
  const int socket = ::accept4(listener, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (socket < 0) return;
  auto& guest = *guests.emplace_back(std::make_unique<Guest>(Guest{.socket = socket, .session = nullptr, .arrived = {}, .leaving = {}}));
  guest.session = &server.connect([&guest](MsgId id, const Bytes& bytes) {
    std::string message(sizeof id, 0);
    std::memcpy(message.data(), &id, sizeof id);
    guest.leaving += frames::pack(message + bytes);
  });
}
void GamePort::hear(Guest& g) {
  char buffer[16384];
  const auto n = ::recv(g.socket, buffer, sizeof buffer, 0);
  if (n < 0 && errno == EAGAIN) return;
  g.gone = n <= 0;
  if (n > 0) g.arrived.append(buffer, size_t(n));
  try {
    while (auto message = frames::take(g.arrived)) {
      if (message->size() < sizeof(MsgId)) {
        g.leaving += frames::pack("");  // a sign of life gets one back
        continue;
      }
      MsgId id;
      std::memcpy(&id, message->data(), sizeof id);
      server.received(*g.session, id, std::string_view(*message).substr(sizeof id));
    }
  } catch (const Error&) { g.gone = true; }
}
void GamePort::speak(Guest& g) {
  if (g.leaving.empty()) return;
  const auto n = ::send(g.socket, g.leaving.data(), g.leaving.size(), MSG_NOSIGNAL);
  if (n > 0)
    g.leaving.erase(0, size_t(n));
  else if (errno != EAGAIN)
    g.gone = true;
}
void GamePort::update(int milliseconds) {
  std::vector<pollfd> watched{{listener, POLLIN, 0}};
  for (auto& g : guests) watched.push_back({g->socket, short(g->leaving.empty() ? POLLIN : POLLIN | POLLOUT), 0});
  ::poll(watched.data(), watched.size(), milliseconds);
  for (size_t i = 1; i < watched.size(); ++i)
    if (watched[i].revents & ~POLLOUT) hear(*guests[i - 1]);
  for (auto& g : guests) speak(*g);
  if (watched[0].revents) welcome();
  std::erase_if(guests, [&](auto& g) {
    if (!g->gone) return false;
    server.leave(*g->session);
    ::close(g->socket);
    return true;
  });
}
