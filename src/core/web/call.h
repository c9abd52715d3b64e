#pragma once
#include "core/data/json.h"
#include "core/web/url.h"
#include "platform/os/http.h"

/// The web back-end's answer to a signed call.
struct WebAnswer {
  int http = 0;              // the HTTP status; 0: no answer has come
  Json body;                 // an object, or null when it can't be read
  std::string text;          // the answer as it came
  bool isOutOfDate = false;  // by the device's clock, the server's certificate isn't valid yet, or no longer
  bool arrived() const { return http == 200; }
  std::string code() const;  // what players can report, with a hint if they can help themselves
  bool isGood() const { return asInteger(member(body, "status")) == 1; }
  const Json& data() const { return member(body, "data"); }
  std::string errorcode() const { return asText(member(body, "errorcode")); }
};

/// How much of a call the log shows. Tokens, accounts' secrets and payments must not be in it.
enum class Logged { All, Answer, Nothing };
struct WebCall {
  std::string url;
  Url::Fields fields;
  std::string key;
  Logged logged = Logged::All;
  double timeout = 30;
};
void postSigned(Requests& requests, const WebCall& call, std::function<void(const WebAnswer&)> answered = {});
