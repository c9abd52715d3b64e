#include "core/account/connection.h"
#include "core/account/sdkuser.h"
#include "core/account/webutil.h"
#include "core/data/gamedata.h"
#include "core/data/settings.h"
#include "core/run/game.h"
#include "core/ui/audio.h"
#include "core/ui/format.h"
#include "core/ui/view.h"
#include "core/update/updateversiondata.h"
#include "core/update/versiondata.h"
#include "core/web/serverlist.h"
#include "platform/draw/tiles.h"
#include "platform/os/device.h"
#include "platform/os/userdefaults.h"
#include "platform/widget/screen.h"
#include "qngame/events/Festival/messages.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/screen/Login/view/RoleChoice.h"
#include "qngame/shared/common/GameConsts.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/TipController.h"

namespace {
constexpr std::string_view lastAccount = "login_account";

/// The login page: account, server, for newcomers their character, enter. On phones, the platform asks for the account.
class LoginView : public BaseView {
  struct ServerRow {
    W name, role;
  };
  struct GroupRow {
    W name;
  };
  static constexpr i64 all = 0;         // the key of the group of all servers
  static constexpr i64 mine = -1;       // the key of the group of servers on which the player has a character
  static constexpr i64 groupSize = 50;  // how many servers each other group holds; its key is its last server
  struct {
    W welcome, accountPanel, account, btnAccount, serverPanel, btnServer, role, btnEnter, refusal, btnNotice, btnChange, btnLogin,
        listPanel, btnBack, champions, rolePanel, btnServers, btnBegin;
    RowList<GroupRow, i64> groups;
    RowList<ServerRow, i64> servers;
  } ui = bound();
  GameData& game = the<GameData>();
  i64 chosen = 0;
  enum class Step { LogIn, ChooseServer, ChooseRole } step = Step::LogIn;
  std::string notice;  // waits here until the player sees the servers
  /// Loads the pictures of the landscape while the player chooses a server: each call of areReady() loads some more.
  Timer loadsLandscape = every(0.1, [this] {
    if (the<Tiles>().areReady()) loadsLandscape.stop();
  });

 public:
  LoginView() {
    using Me = LoginView;
    listen<&Me::onServers, &Me::onRefused, &Me::onRoleNeeded, &Me::onStart, &Me::openMyServer>();
    onClick<&Me::logIn>(ui.btnAccount);
    onClick<&Me::showList>(ui.btnServer, true);
    onClick<&Me::showList>(ui.btnBack, false);
    onClick<&Me::enter>(ui.btnEnter);
    onClick<&Me::showStep>(ui.btnServers, Step::ChooseServer);
    onClick<&Me::begin>(ui.btnBegin);
    onClick<&Me::changeAccount>(ui.btnChange);
    ui.btnLogin->clicked = [] { ask(Ask::requestLogin{}); };
    onClick<&Me::showNotice>(ui.btnNotice);
    ui.servers.onDraw([this](ServerRow& row, i64 id) {
      const auto& server = game.serverList.at(id);
      row.name->setText(text("%s %s", stateOf(server), server.name));
      row.role->setText(roleOn(id));
    });
    ui.servers.onClick([this](i64 id) { choose(id); });
    ui.groups.onDraw([](GroupRow& row, i64 group) { row.name->setText(nameOfGroup(group)); });
    ui.groups.onSelect([this](i64 group) { showGroup(group); });
    ui.account->setText(the<UserDefaults>().getString(lastAccount, "player1"));
  }
  void updateView() {
    the<Audio>().playLoginMusic();
    if (!the<UpdateVersionData>().getServerVersionInfo().is_null() && the<VersionData>().getIsShowNotice())
      askForNotice([this](auto& received) { offerNotice(received); });
    showStep(game.serverList.empty() ? Step::LogIn : Step::ChooseServer);
    if (step == Step::ChooseServer) return onServers({});
    if (game.isRelogin) return;  // the next account has logged in already, so nobody needs to ask for a login
    the<SdkUser>().notifyEnterLoginView();
    the<SdkUser>().login();
  }

 private:
  static std::string nameOfGroup(i64 group) {
    if (group == all) return "全部区服";
    if (group == mine) return "我的角色";
    return text("%s-%s区", serverIndex(group - groupSize + 1), serverIndex(group));
  }
  static std::string stateOf(const ServerInfo& server) {
    return isClosed(server) ? "<font color=#969696>●</font>" : "<font color=#3ce50e>●</font>";
  }
  std::string roleOn(i64 server) const {
    const auto role = std::ranges::find(game.myServerList, server, &MyRole::id);
    return role == game.myServerList.end()
               ? "<font color=#969696>尚无角色</font>"
               : text("%s %s %s", Written(role->player_name), getReqLevelStr(role->level), JOB_NAME(role->profession));
  }
  /// Shows why the player can't go on, until the next attempt. If the field for the account is open, the player may type at once.
  void say(std::string why) {
    if (!why.empty() && ui.accountPanel->visible) the<Screen>().editor.begin(ui.account.widget);
    ui.refusal->setText(std::move(why));
  }
  /// Shows what the player has to do next.
  void showStep(Step next) {
    say("");
    step = next;
    showList(false);
    ui.accountPanel->setVisible(step == Step::LogIn && !the<Device>().isPhone());
    ui.btnLogin->setVisible(step == Step::LogIn && the<Device>().isPhone());  // for players who have closed the platform's dialog
    ui.btnChange->setVisible(step != Step::LogIn);
    ui.rolePanel->setVisible(step == Step::ChooseRole);
    ui.champions->setVisible(step != Step::ChooseRole);
  }
  void showList(bool on) {
    ui.listPanel->setVisible(on);
    ui.serverPanel->setVisible(!on && step == Step::ChooseServer);
    ui.welcome->setVisible(!on && step != Step::ChooseRole);
    if (!on) return;
    List groups{all};
    if (!ownServers().empty()) groups.push_back(mine);
    if (std::ssize(game.serverListIndex) > groupSize)
      for (i64 id : game.serverListIndex)
        if (const i64 group = groupOf(id); group != groups.back()) groups.push_back(group);
    ui.groups.show(groups);
    ui.groups.select(all);
  }
  static i64 groupOf(i64 server) { return (server + groupSize - 1) / groupSize * groupSize; }
  /// The servers on which the player has a character, the last played first.
  List ownServers() const {
    List own;
    for (auto& role : game.myServerList)
      if (game.serverList.contains(role.id) && !std::ranges::count(own, role.id)) own.push_back(role.id);
    return own;
  }
  void showGroup(i64 group) {
    if (group == mine) return ui.servers.show(ownServers());
    List servers;
    if (group == all) {
      servers = ownServers();  // first, so that players needn't search for them among hundreds
      for (i64 id : game.serverListIndex)
        if (!std::ranges::count(servers, id)) servers.push_back(id);
    } else {
      for (i64 id : game.serverListIndex)
        if (groupOf(id) == group) servers.push_back(id);
    }
    ui.servers.show(servers);
  }
  void choose(i64 server) {
    say("");  // the message was about the server that was chosen before
    chosen = server;
    showList(false);
    showServer();
  }
  void showServer() {
    const auto& info = game.serverList.at(chosen);
    ui.btnServer->setText(text("%s %s    <font color=#f0cf7e>点击换服</font>", stateOf(info), info.name));
    ui.role->setText(roleOn(chosen));
  }

  void logIn() {
    say("");
    std::string name = ui.account->text;
    name.erase(name.find_last_not_of(' ') + 1);  // players don't see spaces at the end of a name
    if (name.empty()) return say("请输入账号");
    if (!isNameAllowed(name)) return say("名字不可用");
    the<UserDefaults>().setString(lastAccount, name);
    ui.btnAccount->rest(1);
    the<LoginController>().requestLogin(name);
  }
  /// Enters the chosen server. If it was closed at the login, or no server was known, the client first loads the list again. If that fails,
  /// the player sees a message whose button tries again.
  void enter() {
    say("");
    const auto server = game.serverList.find(chosen);
    const bool isOpen = server != game.serverList.end() && !isClosed(server->second);
    if (isOpen || !the<Config>().hasBackEnd()) return tryToGoIn();
    the<WebUtil>().requestServerList(guard([this] {
      const bool isChosenListed = game.serverList.contains(chosen);
      const bool isChosenGone = !isChosenListed && !game.serverList.empty();  // perhaps by a merge
      const bool wasNoneKnown = !chosen;
      if (isChosenGone) return wasNoneKnown ? onServers({}) : offerOtherServers();
      if (isChosenListed) choose(chosen);  // shows its new state
      tryToGoIn();
    }));
  }
  /// Enters the chosen server, or shows why the player can't.
  void tryToGoIn() {
    if (!game.serverList.contains(chosen)) return say("暂无可进入的服务器，请稍后再试");
    if (const std::string why = whyClosed(game.serverList.at(chosen)); !why.empty()) return say(why);
    for (W button : {ui.btnEnter, ui.btnBegin}) button->rest(3);
    the<LoginController>().login(chosen, step == Step::ChooseRole ? std::optional(roles().getRole()) : std::nullopt);
  }
  RoleChoice& roles() { return ui.rolePanel->own<RoleChoice>(); }
  /// Enters the chosen server with the character that the player has chosen.
  void begin() {
    if (const Can can = roles().canBegin(); !can) return refuseName(can.why);
    enter();
  }
  void refuseName(std::string why) {
    say(std::move(why));
    roles().typeName();
  }
  void changeAccount() {
    if (the<Device>().isPhone()) return the<SdkUser>().switchAccount();
    the<Connection>().disconnect();  // otherwise a busy server might still let the former account in
    showStep(Step::LogIn);
    the<Screen>().editor.begin(ui.account.widget);
    the<Screen>().editor.press(Editor::Key::All);  // selects the whole name: the player wants to type another one
  }
  void askForNotice(std::function<void(const std::string&)> answered) {
    the<WebUtil>().requestLoginNotice(
        guard([answered](const Json& answer) { answered(asText(member(member(answer, "data"), "content"))); }));
  }
  void showNotice() {
    ui.btnNotice->flash(false);
    notice.clear();  // the player reads the notice now
    askForNotice([](const std::string& received) { openNotice(received.empty() ? "暂无公告" : received); });
  }
  static void openNotice(const std::string& notice) { the<TipController>().showTextTips(notice, "公告"); }
  /// The notice opens together with the list of servers. If it comes later, only its button flashes, so that the player can go on choosing.
  void offerNotice(const std::string& received) {
    if (step != Step::LogIn)
      ui.btnNotice->flash(!received.empty());
    else
      notice = received;  // onServers() opens it
  }

  void onServers(const Event::ServerListChange&) {
    if (!notice.empty()) openNotice(std::exchange(notice, {}));
    showStep(Step::ChooseServer);
    if (game.serverList.empty()) return;
    choose(game.serverList.contains(game.serverId) ? game.serverId : game.serverList.rbegin()->first);
  }
  void onRefused(const Event::LoginRefused& e) {
    for (W button : {ui.btnEnter, ui.btnBegin}) button->wake();
    if (game.serverList.empty()) showStep(Step::LogIn);
    if (game.serverList.contains(chosen)) showServer();  // the server may have closed since the last look
    say(e.reason);
  }
  void onRoleNeeded(const Event::RoleNeeded& e) {
    for (W button : {ui.btnEnter, ui.btnBegin}) button->wake();
    showStep(Step::ChooseRole);
    roles().nameChanged = [this] { say(""); };  // the message was about the former name
    if (!e.reason.empty()) refuseName(e.reason);
  }
  void onStart(const Event::StartLogin&) {
    if (step != Step::ChooseRole) enter();
  }
  void openMyServer(const Event::OpenMyServer&) {
    showStep(Step::ChooseServer);
    showList(true);
    ui.groups.select(mine);
  }
};
const View<LoginView> view{{.order = UI_ORDER_FULLSCREEN}};

/// Opens the login as soon as the client is ready.
struct FirstView : Owner {
  FirstView() { listen<&FirstView::onLoaded>(); }
  void onLoaded(const Event::Loaded&) { the<ViewManager>().open("LoginView"); }
};
const Service<FirstView> first{Life::Game, 220};
}  // namespace
