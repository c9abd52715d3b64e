#include "core/run/controller.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/Kuafu/messages.h"

namespace {
/// The cross-server war, in which each server belongs to a camp: the camps, and the ways to the maps where they meet.
class kuafuController : public BaseController {
 public:
  kuafuController() {
    receive<&kuafuController::kuafu_camps>();
    replies<&kuafuController::getCamp, &kuafuController::enterKuaFuCampMap, &kuafuController::enterKuaFuDragonMap>(this);
  }
  void userInfoReset() override { camps = {}; }

 private:
  void kuafu_camps(const s2c::kuafu_camps& m) {
    for (size_t i = 0; i < std::min(m.servers.size(), m.camps.size()); ++i) camps.set(m.servers[i], m.camps[i]);
  }
  i64 getCamp(const Ask::getCamp& q) { return camps[q.server ? q.server : the<MainPlayData>().server_id]; }
  template <class M> static bool enter() {
    if (!TransportUtil::is_open_sys(SYS_KUAFU_BOSS)) return false;
    closeOnArrival();  // also ends the player's task, which would lead them away again
    send<M>();
    return true;
  }
  bool enterKuaFuCampMap(const Ask::enterKuaFuCampMap&) { return enter<c2s::enter_kuafu_camp_map>(); }
  bool enterKuaFuDragonMap(const Ask::enterKuaFuDragonMap&) { return enter<c2s::enter_kuafu_dragon_map>(); }
  Numbers camps;  // the camp of each server
};
const Controller<kuafuController> controller{129};
}  // namespace
