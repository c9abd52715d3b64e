/*
 * Passes the player's progress on to the phone platform's SDK: the constructor subscribes the
 * handlers, and each turns one game event into a report, keeping no state of its own.
 */
#include "core/account/sdkuser.h"
#include "core/data/gamedata.h"
#include "core/run/game.h"
#include "core/sdk/sdkutil.h"
#include "qngame/screen/Login/LoginController.h"
#include "qngame/shared/common/Events.h"

namespace {
/// Reports to the phone's platform when the player logs in, chooses a character, enters the game or gains a level.
class PhoneReports : public Owner {
 public:
  PhoneReports() {
    listen<&PhoneReports::onServers, &PhoneReports::onChoice, &PhoneReports::onCreated, &PhoneReports::onEntered,
           &PhoneReports::onAttribute>();
  }

 private:
  void onServers(const Event::ServerListChange&) {
    SdkCrash::setUserId();
    the<SdkUser>().notifyPlayerInfo(SdkUser::SERVER_PAGE);
  }
  void onChoice(const Event::RoleNeeded& e) {
    // A refused choice, such as a name already taken, raises this event again with a reason, so
    // the page is reported only once per creation.
    const bool isFirstTime = e.reason.empty();
    if (isFirstTime) the<SdkUser>().notifyPlayerInfo(SdkUser::ROLE_CREATE_PAGE);
  }
  void onCreated(const Event::RoleCreated&) { the<SdkUser>().notifyPlayerInfo(SdkUser::ROLE_CREATE_SUCCESS); }
  void onEntered(const Event::FirstEnterGameEnd&) { the<SdkUser>().notifyPlayerInfo(SdkUser::ENTER_GAME); }
  void onAttribute(const Event::PlayerDataUpdate& e) {
    // For a player in the scene at level 80, an update to 80 reports nothing, and one to 81
    // reports once.
    if (e.isRise(ROLEATTRIB_LEVEL) && the<GameData>().isInScene) the<SdkUser>().notifyPlayerInfo(SdkUser::ROLE_UPGRADE);
  }
};
const Service<PhoneReports> service{Life::Game, 221};
}  // namespace
