#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "localserver/testclient.h"
#include "localserver/webbackend.h"
#include "platform/os/http.h"
#include "platform/os/socket.h"

static constexpr std::string_view unanswered = "unanswered.example", twofold = "twofold.example", alsoIpv6 = "ipv6.example";
static constexpr unsigned silence = 8;  // seconds until the look-up of `unanswered` fails
static std::string silentPort;

/// Replaces the system's function. For one name it acts as if no name server answered. Another name gets two addresses, of which the first
/// accepts no connection. A third one gets an IPv6 address, too, which can't be reached.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
  if (name && name == unanswered) {
    ::sleep(silence);
    return EAI_AGAIN;
  }
  static const auto original = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
  if (name && name == alsoIpv6) {
    const int failed = original("127.0.0.1", service, wanted, found);
    return failed ? failed : original("ff02::1", service, wanted, &(*found)->ai_next);
  }
  if (!name || name != twofold) return original(name, service, wanted, found);
  const int failed = original("127.0.0.1", silentPort.c_str(), wanted, found);
  return failed ? failed : original("127.0.0.1", service, wanted, &(*found)->ai_next);
}

/// While a name server doesn't answer, other web requests and the end of the program must not wait for it.
TEST(NameServers, thatDoNotAnswerDelayNothingElse) {
  using Time = std::chrono::steady_clock;
  ::setenv("no_proxy", unanswered.data(), 1);  // otherwise a proxy in the environment would look the name up
  const auto begun = Time::now();
  const WebBackend web({"key"});
  {
    TestClient client;
    Requests requests;
    const auto ask = [&](const std::string& url) {
      std::optional<int> status;
      requests.send({.url = url, .timeout = 1}, [&](const HttpAnswer& answer) { status = answer.status; });
      while (!status) {
        client.step(0.05);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
      }
      return *status;
    };
    EXPECT_EQ(ask(::text("http://%s/", unanswered)), 0);
    EXPECT_EQ(ask(web.getUrl() + "/none"), 404);
    requests.send({.url = ::text("http://%s/", unanswered)});
    std::this_thread::sleep_for(std::chrono::milliseconds(200));  // by now, the client is looking the name up
  }
  EXPECT_LT(Time::now() - begun, std::chrono::seconds(silence - 1));
}

/// In many networks, IPv6 doesn't work. If the game server's name also has an IPv6 address, players must still get in by the other one.
TEST(NameServers, mayReturnAnAddressThatDoesNotWork) {
  TestClient client;
  constexpr int anyPort = 0;
  const Listener full(anyPort);
  const Listener open(anyPort);
  ::listen(full.getSocket(), 0);                // has room for one connection: a second one is neither accepted nor refused
  silentPort = std::to_string(full.getPort());  // the first of the two addresses of `twofold` leads there
  std::string failure;
  const auto connects = [&](std::string_view host, int port) {
    const auto line = openTcpSocket(the<MainQueue>(), [&](int, std::string_view message) { failure = message; });
    line->connect(std::string(host), port);
    for (int i = 0; i < 50 && !line->getConnected() && failure.empty(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(100));
      client.step(0.1);
    }
    return line->getConnected();
  };
  const bool isFullNow = connects("127.0.0.1", full.getPort());
  ASSERT_TRUE(isFullNow);
  EXPECT_TRUE(connects(twofold, open.getPort())) << "within five seconds";

  // Where there is no IPv6 at all, such an address comes last. It mustn't shorten the time for the one before, nor hide why that one fails.
  std::thread makesRoom([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(2200));
    ::close(::accept(full.getSocket(), nullptr, nullptr));
  });
  EXPECT_TRUE(connects(alsoIpv6, full.getPort())) << "a slow server has ten seconds";
  makesRoom.join();

  const int closedPort = Listener(anyPort).getPort();
  EXPECT_FALSE(connects(alsoIpv6, closedPort));
  EXPECT_TRUE(failure.starts_with("Connection refused")) << failure;
}
