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

static constexpr std::string_view unanswered = "unanswered.example", twofold = "twofold.example";
static constexpr unsigned silence = 8;  // seconds
static std::string silentPort;

/// Takes the place of the system's function. For one name it acts as if no name server answered. Another name gets two addresses, of which
/// the first lets nobody in.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
  if (name && name == unanswered) {
    ::sleep(silence);
    return EAI_AGAIN;
  }
  static const auto own = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
  if (!name || name != twofold) return own(name, service, wanted, found);
  const int failed = own("127.0.0.1", silentPort.c_str(), wanted, found);
  return failed ? failed : own("127.0.0.1", service, wanted, &(*found)->ai_next);
}

/// While a name server doesn't answer, neither other web requests nor the end of the program may wait for it.
TEST(NameServers, thatKeepSilentHoldUpNeitherOtherCallsNorTheEnd) {
  using Time = std::chrono::steady_clock;
  ::setenv("no_proxy", unanswered.data(), 1);  // otherwise a proxy that the environment names would look it up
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
    std::this_thread::sleep_for(std::chrono::milliseconds(200));  // by now the name is being looked up
  }
  EXPECT_LT(Time::now() - begun, std::chrono::seconds(silence - 1));
}

/// Many networks have no IPv6 that works. If the game server's name has an IPv6 address, too, players must still get in by the other one.
TEST(NameServers, mayNameAnAddressThatLeadsNowhere) {
  TestClient client;
  const Listener full(0), open(0);
  ::listen(full.getSocket(), 0);  // a second connection is neither accepted nor refused
  silentPort = std::to_string(full.getPort());
  const auto connects = [&](std::string_view host, int port) {
    const auto line = openTcpSocket(the<MainQueue>(), [](int, std::string_view) {});
    line->connect(std::string(host), port);
    for (int i = 0; i < 50 && !line->getConnected(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    return line->getConnected();
  };
  ASSERT_TRUE(connects("127.0.0.1", full.getPort()));
  EXPECT_TRUE(connects(twofold, open.getPort())) << "within five seconds";
}
