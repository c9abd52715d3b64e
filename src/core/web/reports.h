#pragma once
#include "core/data/json.h"
#include "core/web/url.h"

/// The device and the player that a login step or an error report is about. Before the game runs, little of this is known.
struct Reporter {
  std::string version = "1";
  Json device = Json::object();
  std::string pf_id, channel = "0";
  i64 srv_id = 0;
  std::string account{}, playerId{}, playerName{};
};
/// Whether a back-end wants login steps and error reports from this client. Without a key there is no back-end.
bool wantsLoginSteps(const std::string& key);
bool wantsClientBugs(const std::string& key);

Url::Fields loginStep(const Reporter& who, i64 step);
Url::Fields clientBug(const Reporter& who, const std::string& content);

constexpr const char* loginStepPath = "/Api/ClientServer/loginStepLogs/g/14";
constexpr const char* clientBugPath = "/Api/ClientServer/clientBugLogs/g/14";
