#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <unistd.h>

#include <thread>

#include "localserver/testclient.h"
#include "localserver/webbackend.h"
#include "platform/os/http.h"

static constexpr std::string_view unanswered = "unanswered.example";
static constexpr unsigned silence = 8;  // seconds

/// Takes the place of the system's function, and acts as if no name server answered for one name.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wanted, addrinfo** found) {
  if (name && name == unanswered) {
    ::sleep(silence);
    return EAI_AGAIN;
  }
  static const auto own = reinterpret_cast<decltype(&getaddrinfo)>(::dlsym(RTLD_NEXT, "getaddrinfo"));
  return own(name, service, wanted, found);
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
