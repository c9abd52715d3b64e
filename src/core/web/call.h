#pragma once
#include "core/data/json.h"
#include "core/web/url.h"
#include "platform/os/http.h"

/// What the web back-end answered to a signed call.
struct WebAnswer {
  int http = 0;              // status of the exchange, 0 when there was none
  Json body;                 // an object, or null when it can't be read
  std::string text;          // as it came
  bool isOutOfDate = false;  // by the device's clock, its certificate doesn't hold yet, or no longer
  bool arrived() const { return http == 200; }
  std::string code() const;  // that the player may tell, and what he can do himself
  bool isGood() const { return asInteger(member(body, "status")) == 1; }
  const Json& data() const { return member(body, "data"); }
  std::string errorcode() const { return asText(member(body, "errorcode")); }
};

/// How much of a call may be read in the log. Tokens, accounts' secrets and payments are in none.
enum class Logged { All, Answer, Nothing };
struct WebCall {
  std::string url;
  Url::Fields fields;
  std::string key;
  Logged logged = Logged::All;
  double timeout = 30;
};
void postSigned(Requests& requests, const WebCall& call, std::function<void(const WebAnswer&)> answered = {});
