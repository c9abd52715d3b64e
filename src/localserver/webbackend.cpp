/*
 * Answers the web calls of game clients from memory. handle() locks the mutex for the whole
 * request and sends voice files to voice(); a call of another kind must carry a signature made
 * with one of the keys. Such a call is recorded for takeCalls(), then gets a planned answer if one
 * is left for its path, or else what answer() finds by the start of the path. Servers, roles and
 * planned answers are set from outside under the same mutex.
 */
#include "localserver/webbackend.h"

#include "base/texts.h"
#include "core/web/url.h"
#include "platform/os/md5.h"

static Json good(Json data) { return {{"status", 1}, {"errorcode", 0}, {"data", std::move(data)}}; }
enum Refusal : i64 { IncompleteOrder = 40, WrongSignature = 1001, NoSuchServer = 1002, UnfitName = 1003 };
static Json refused(Refusal code) { return {{"status", 0}, {"errorcode", i64(code)}, {"data", nullptr}}; }

// keys needs at least one entry: tokenOf() reads the first, so a different first key changes every
// account's token. http is the last member, so it is built after all that handle() uses, and
// destroyed before it.
WebBackend::WebBackend(std::vector<std::string> keys, int port)
    : keys(std::move(keys)), http([this](const WebRequest& request) { return handle(request); }, port) {}

void WebBackend::setServers(std::vector<Server> all) {
  std::lock_guard lock(mutex);
  servers = std::move(all);
}
// handle() calls this function while it holds the mutex, which can't be locked twice: the function
// must not call setServers(), setRoles(), answerNext() or takeCalls().
void WebBackend::setRoles(std::function<std::vector<Role>(const std::string&)> of) {
  std::lock_guard lock(mutex);
  rolesOf = std::move(of);
}
void WebBackend::answerNext(std::string path, std::string body, int times) {
  std::lock_guard lock(mutex);
  planned.push_back({std::move(path), std::move(body), times});
}
// Moves out the calls whose path contains the given text, oldest first. The others stay for a
// later call.
std::vector<WebBackend::Call> WebBackend::takeCalls(std::string_view path) {
  std::lock_guard lock(mutex);
  std::vector<Call> out;
  std::erase_if(calls, [&](auto& call) {
    if (call.path.find(path) == std::string::npos) return false;
    out.push_back(call);
    return true;
  });
  return out;
}
/// An account always has the same token, so that a restarted server still knows its players.
std::string WebBackend::tokenOf(std::string_view account) const { return md5(text("%s %s", keys.front(), account)); }
bool WebBackend::isToken(std::string_view account, std::string_view token) const { return token == tokenOf(account); }

WebResponse WebBackend::handle(const WebRequest& request) {
  std::lock_guard lock(mutex);
  const bool isVoice = request.path == "/upload.php" || request.method == "GET";  // all else is asked for by POST
  if (isVoice) return voice(request);
  const Fields envelope = Url::parseURL(request.body);
  const auto field = [&](const char* name) { return envelope.contains(name) ? envelope.at(name) : std::string(); };
  const std::string data = field("data");
  const std::string time = field("time");
  const std::string sign = field("sign");
  // The signature covers data as it was sent, before it is parsed as a form of its own: for data
  // "a=1", time "5" and key "k", it is the MD5 of "a=15k". Empty keys are skipped, so they match
  // nothing.
  if (std::ranges::none_of(keys, [&](auto& key) { return !key.empty() && sign == md5(data + time + key); }))
    return {200, toJson(refused(WrongSignature))};
  const Fields fields = Url::parseURL(data);
  calls.push_back({request.path, fields});
  // The first plan with answers left wins, and used-up ones are passed over. With plans of 2 and 1
  // answers for one path, the first two requests get the first plan, the third gets the second,
  // and the fourth the usual answer.
  for (auto& p : planned)
    if (p.times > 0 && request.path.find(p.path) != std::string::npos) {
      --p.times;
      return {200, p.body};
    }
  const std::string body = answer(request.path, fields);
  // An empty body is how answer() says that it doesn't know the path.
  return {body.empty() ? 404 : 200, body};
}

std::string WebBackend::answer(const std::string& path, const Fields& fields) {
  const auto is = [&](std::string_view start) { return path.starts_with(start); };
  const auto has = [&](const char* name) { return fields.contains(name) && !fields.at(name).empty(); };
  if (is("/ApiServer/pfRecommendSrvSingle/")) {
    const Json server = recommendedServer(has("srv_id") ? std::atoll(fields.at("srv_id").c_str()) : 0);
    return toJson(server.is_null() ? refused(NoSuchServer) : good(server));
  }
  if (is("/ApiServer/getPfSrvList/")) return serverList(has("user_name") ? fields.at("user_name") : "");
  if (is("/User/Login/")) return toJson(login(fields));
  if (is("/Pay/order/")) {
    if (!has("itemId") || !has("money") || !has("player_id")) return toJson(refused(IncompleteOrder));
    return toJson(good({{"order_id", "local" + std::to_string(calls.size())}, {"url", http.getUrl() + "/Pay/notify"}}));
  }
  if (is("/Api/Bulletin/getLoginBulletin/")) return toJson(good({{"title", "公告"}, {"content", "欢迎来到本地服务器"}}));
  if (is("/Api/ClientServer/")) return toJson(good(nullptr));
  return {};
}

static Json describe(const WebBackend::Server& s) {
  return {{"srv_id", std::to_string(s.id)},
          {"srv_name", s.name},
          {"domain", s.host},
          {"client_port", s.port},
          {"server_version", s.version},
          {"status", s.open ? "1" : "0"},
          {"maintain_notice", ""},
          {"maintain_time", 0},
          {"open_time", 0},
          {"is_recommend", int(s.recommended)}};
}
// Falls back to the first recommended server if the wanted id is unknown, and to null if there is
// none, which answer() turns into NoSuchServer.
Json WebBackend::recommendedServer(i64 wanted) const {
  auto at = std::ranges::find(servers, wanted, &Server::id);
  if (at == servers.end()) at = std::ranges::find(servers, true, &Server::recommended);
  return at == servers.end() ? Json() : describe(*at);
}
/// By the protocol, srv_list is the first member of the answer. Json would sort the members by name, so the text is put together here.
std::string WebBackend::serverList(const std::string& account) const {
  Json list = Json::object();
  Json mine = Json::object();
  for (auto& s : servers) list[std::to_string(s.id)] = describe(s);
  const auto roles = rolesOf ? rolesOf(account) : std::vector<Role>();
  // Groups the roles by server, as in {"1": [role, role]}; a server without roles has no entry.
  for (auto& r : roles)
    mine[std::to_string(r.server)].push_back({{"player_name", r.player_name},
                                              {"level", r.level},
                                              {"sex", r.sex},
                                              {"profession", r.profession},
                                              {"last_update_time", r.last_update_time}});
  const std::string others = toJson(good({{"my_srv_player_info", mine}}));  // the other members, in braces
  // Leaves out the opening brace of others, since the text before it has already opened the
  // object.
  return "{\"srv_list\":" + toJson(list) + "," + others.substr(1);
}
Json WebBackend::login(const Fields& fields) {
  const auto account = fields.contains("account_id") ? fields.at("account_id") : std::string();
  if (!isName(account)) return refused(UnfitName);  // an invisible letter would lead to another account than the player sees
  const std::string token = tokenOf(account);
  return good({{"account_id", account},
               {"time", i64(::time(nullptr))},
               {"token", token},
               {"adult", 1},
               {"is_white", 0},
               {"access_token", md5(token)},
               {"user_name", account}});
}

WebResponse WebBackend::voice(const WebRequest& request) {
  if (request.method == "GET") {
    const auto at = voices.find(request.path.substr(1));
    return at == voices.end() ? WebResponse{404} : WebResponse{200, at->second};
  }
  const auto query = Url::parseURL(request.query);
  const std::string& form = request.body;  // one part: its boundary, its header, the file, the boundary again
  const size_t boundary = form.find("\r\n");
  const size_t from = form.find("\r\n\r\n");
  // Searches from the end, so the same text within the file doesn't cut it short. The closing line
  // may go on after the boundary: "--X" also finds "--X--".
  const size_t to = form.rfind("\r\n" + form.substr(0, std::min(boundary, form.size())));
  if (!query.contains("fileName") || from >= to || to == form.npos || form.find("name=\"inputfile\"") > from) return {400};
  // The 4 skips the blank line's "\r\n\r\n": with from at 50 and to at 57, the file is the 3 bytes
  // from 54. A second upload under the same name replaces the first, and a GET for "/" and that
  // name returns it.
  voices[query.at("fileName")] = form.substr(from + 4, to - from - 4);
  return {200, "ok"};
}
