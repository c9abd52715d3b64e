#pragma once
#include "core/data/json.h"
#include "core/web/url.h"

/// Whom the back-end's counts of login steps and its error log are about. Before the game little is known.
struct Reporter {
  std::string version = "1";
  Json device = Json::object();
  std::string pf_id, channel = "0";
  i64 srv_id = 0;
  std::string account{}, playerId{}, playerName{};
};
/// Does a back-end want them from this client? Without a key there is none.
bool wantsLoginSteps(const std::string& key);
bool wantsClientBugs(const std::string& key);

Url::Fields loginStep(const Reporter& who, i64 step);
Url::Fields clientBug(const Reporter& who, const std::string& content);

constexpr const char* loginStepPath = "/Api/ClientServer/loginStepLogs/g/14";
constexpr const char* clientBugPath = "/Api/ClientServer/clientBugLogs/g/14";
