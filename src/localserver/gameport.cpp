/*
 * Carries messages between client sockets and the game server without blocking on a single client.
 * Each update() polls once, hands what has arrived to the server, sends what is queued, accepts at
 * most one newcomer and finally removes guests that are gone.
 */
#include "localserver/gameport.h"

#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include "platform/os/socket.h"

GamePort::GamePort(GameServer& server, int port) : server(server), listener(port, SOCK_NONBLOCK) { server.port = getPort(); }
GamePort::~GamePort() {
  for (auto& g : guests) {
    // The session goes first, because its sender writes into the guest.
    server.leave(*g->session);
    ::close(g->socket);
  }
}

void GamePort::acceptGuest() {
  const int socket = ::accept4(listener.getSocket(), nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
  if (socket < 0) return;
  auto& guest = *guests.emplace_back(std::make_unique<Guest>(Guest{.socket = socket, .session = nullptr, .unread = {}, .unsent = {}}));
  // The sender holds a reference to the guest. It stays valid when the vector grows, since only
  // the pointers move.
  guest.session = &server.connect([&guest](MsgId id, const Bytes& bytes) { guest.unsent += frames::pack(codec::seal(id, bytes)); });
}
void GamePort::receiveFrom(Guest& g) {
  char buffer[16384];
  const auto n = ::recv(g.socket, buffer, sizeof buffer, 0);
  if (n < 0 && errno == EAGAIN) return;
  // 0 means that the client has closed the connection, less than 0 an error. update() removes the
  // guest later.
  g.gone = n <= 0;
  if (n > 0) g.unread.append(buffer, size_t(n));
  try {
    while (auto message = frames::take(g.unread)) {
      if (message->empty()) {
        g.unsent += frames::pack("");  // answers the client's sign of life
        continue;
      }
      const auto [id, bytes] = codec::unseal(*message);
      server.received(*g.session, id, bytes);
    }
  } catch (const Error&) { g.gone = true; }
}
void GamePort::sendTo(Guest& g) {
  if (g.unsent.empty()) return;
  // May take only a part of the bytes; the rest waits in unsent for the next update().
  const auto n = ::send(g.socket, g.unsent.data(), g.unsent.size(), MSG_NOSIGNAL);
  if (n > 0)
    g.unsent.erase(0, size_t(n));
  else if (errno != EAGAIN)
    g.gone = true;
}
void GamePort::update(int milliseconds) {
  std::vector<pollfd> watched{{listener.getSocket(), POLLIN, 0}};
  // Asks for POLLOUT only while bytes wait. Otherwise a writable socket would end each poll at
  // once.
  for (auto& g : guests) watched.push_back({g->socket, short(g->unsent.empty() ? POLLIN : POLLIN | POLLOUT), 0});
  ::poll(watched.data(), watched.size(), milliseconds);
  for (size_t i = 0; i < guests.size(); ++i) {
    const auto& ofGuest = watched[i + 1];  // behind the listener
    // Lets POLLHUP and POLLERR through as well, so that recv() notices a lost connection.
    if (ofGuest.revents & ~POLLOUT) receiveFrom(*guests[i]);
  }
  for (auto& g : guests) sendTo(*g);
  const bool isGuestWaiting = watched.front().revents;
  // Must follow the loop over watched, which has no entry for a new guest.
  if (isGuestWaiting) acceptGuest();
  std::erase_if(guests, [&](auto& g) {
    if (!g->gone) return false;
    server.leave(*g->session);
    ::close(g->socket);
    return true;
  });
}
