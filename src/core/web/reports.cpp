/*
 * Gathers the fields of two reports for the back-end, a login step and a client error, from a
 * Reporter and the device, and decides by key and platform whether each is wanted. Nothing is sent
 * here: Url turns the lists into form text, where a Value without content drops its field, while
 * an empty string keeps it.
 */
#include "core/web/reports.h"

#include "base/run.h"
#include "core/data/settings.h"
#include "platform/os/clock.h"
#include "platform/os/device.h"

static i64 deviceTime() { return i64(the<Clock>().wallTime()); }
// The field itself stays in the form: the account "0" goes out as account_id= with nothing behind
// it.
static std::string emptyIfZero(const std::string& id) { return id == "0" ? "" : id; }
static Url::Value number(const std::string& id) {  // empty if the text is no number: the field is then left out
  const auto n = asInteger(Json(id));
  return n ? Url::Value(*n) : Url::Value();
}

bool wantsLoginSteps(const std::string& key) { return !key.empty() && !the<Device>().isWin32() && the<Config>().hasBackEnd(); }
bool wantsClientBugs(const std::string& key) { return !key.empty() && the<Device>().isPhone(); }

Url::Fields loginStep(const Reporter& who, i64 step) {
  return {{"version", who.version},
          {"devOS", the<Device>().devOS()},
          {"devVer", asText(member(who.device, "versionRelease"), "1")},
          {"device", asText(member(who.device, "model"), "1")},
          {"deviceId", ""},
          {"uuid", asText(member(who.device, "deviceId"), "1")},
          {"mobile", ""},
          {"pf_id", number(who.pf_id)},
          {"channel_id", "0"},
          {"srv_id", who.srv_id},
          {"account_id", emptyIfZero(who.account)},
          {"player_id", emptyIfZero(who.playerId)},
          {"ip", "localhost"},
          {"step", step},
          {"deviceTime", deviceTime()}};
}
// Unlike in loginStep(), pf_id goes out as text, even if it is no number, and playerId unchanged,
// even if it is "0". An empty device object gives an empty text instead of {}.
Url::Fields clientBug(const Reporter& who, const std::string& content) {
  return {{"version", who.version},
          {"devOS", the<Device>().devOS()},
          {"mobile", ""},
          {"pf_id", who.pf_id.empty() ? Url::Value() : Url::Value(who.pf_id)},
          {"channel", who.channel},
          {"srv_id", who.srv_id},
          {"accountId", emptyIfZero(who.account)},
          {"accountName", ""},
          {"device", who.device.empty() ? "" : toJson(who.device)},
          {"content", content},
          {"playerId", who.playerId},
          {"playerName", who.playerName},
          {"level", i64(0)},
          {"deviceTime", deviceTime()}};
}
