/*
 * Posts a signed call and turns what comes back into a WebAnswer for the caller. Request and
 * answer both go to the log, as far as the call's Logged allows. Failures reach the callback too,
 * and the HTTP status tells them apart.
 */
#include "core/web/call.h"

#include "base/log.h"
#include "base/run.h"
#include "platform/os/clock.h"

static void print(std::string_view url, std::string_view what, std::string_view content) {
  release_print(text("%s %s %s", url, what, content.substr(0, 2000)));
}

std::string WebAnswer::code() const { return std::to_string(http) + (isOutOfDate ? "，请检查设备的日期和时间" : ""); }
/// Whether a call has failed because the server's certificate isn't valid yet, or no longer: the HTTP library says so in words.
static bool isOutOfDate(std::string_view error) {
  return error.find("certificate is not yet valid") != error.npos || error.find("certificate has expired") != error.npos;
}

void postSigned(Requests& requests, const WebCall& call, std::function<void(const WebAnswer&)> answered) {
  // The URL is logged at each level, so secrets belong in the fields.
  print(call.url, "<-", call.logged == Logged::All ? Url::makeData(call.fields) : "(not shown)");
  HttpRequest request{
      .url = call.url, .body = Url::makeUrlData(call.fields, call.key, i64(the<Clock>().wallTime())), .timeout = call.timeout};
  // The answer may come after this function has returned, so the lambda copies what it needs
  // instead of referring to call.
  requests.send(std::move(request), [url = call.url, logged = call.logged, answered = std::move(answered)](const HttpAnswer& got) {
    const std::string problem = got.error.empty() ? "" : " " + got.error;
    print(url, text("-> %s%s", got.status, problem), logged == Logged::Nothing ? "(not shown)" : got.body);
    WebAnswer answer{.http = got.status, .body = {}, .text = got.body, .isOutOfDate = isOutOfDate(got.error)};
    if (answer.arrived()) {
      Json body = parseJson(got.body);
      // An array such as [1] parses, but leaves body null like unreadable text.
      if (body.is_object()) answer.body = std::move(body);
    }
    if (answered) answered(answer);
  });
}
