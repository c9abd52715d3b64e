/*
 * Binds a TCP socket to the loopback address and keeps it listening until the destructor closes
 * it.
 */
#include "localserver/listener.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include "base/base.h"

Listener::Listener(int wanted, int flags) : socket(::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC | flags, 0)) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(std::uint16_t(wanted));
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  auto* any = reinterpret_cast<sockaddr*>(&address);
  const int on = 1;
  ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  socklen_t size = sizeof address;
  // For port 0, bind() picks a free port, which getsockname() then writes into `address`.
  if (::bind(socket, any, size) != 0 || ::listen(socket, 64) != 0 || ::getsockname(socket, any, &size) != 0) {
    ::close(socket);
    // The destructor doesn't run after a throw here, hence the close() before it.
    throw Error(text("port %s is taken", wanted));
  }
  port = ntohs(address.sin_port);
}
Listener::~Listener() { ::close(socket); }
