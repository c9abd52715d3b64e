#include "core/data/config.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/growth/ZhuanSheng/Turn.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/NpcView/messages.h"

namespace {
struct SystemOpenData {
  i64 id;
  std::string_view name;
  i64 req_level;
};
/// What opens between this turn and the one after it.
std::string opensWith(i64 turns) {
  constexpr i64 turn = 10000;
  std::string names;
  for (auto& system : table<SystemOpenData>().all())
    if (system.req_level / turn == turns && names.find(system.name) == names.npos)
      names += (names.empty() ? "" : "、") + std::string(system.name);
  return names;
}

class RoleMetemView : public GrowthPage<Turn> {
  struct {
    W figure, now, next, opens, s_level_req, s_cost, btnUp, s_full_level;
  } ui = bound();

 public:
  RoleMetemView() { raises(ui.btnUp); }

 private:
  void show(const Turn&, const Step& step) override {
    showRole(ui.figure, characterOf(kind.hero).playerId);
    ui.now->setText(text("%s转", step.level));
    ui.next->setText(text("%s转", step.level + 1));
    const auto systems = opensWith(step.level + 1);
    ui.opens->setText(systems.empty() ? "" : text("转生后开启：<font color='#f0cf7e'>%s</font>", systems));
    ui.s_level_req->setText(text("%s等级：%s", kind.name, step.levelAsked().text()));
    ui.s_cost->setText(text("消耗金币：%s", step.price().text()));
    for (W only : {ui.next, ui.opens, ui.s_level_req, ui.s_cost, ui.btnUp}) only->setVisible(!step.top);
    ui.s_full_level->setVisible(step.top);
  }
  void raise(const Step&) override { send<c2s::up_metem_level>(kind.hero); }
};
const GrowthPages<RoleMetemView> pages;
/// Both, as the one who grants turns shows them.
const TabWindow window{{.name = "MetemBaseView"},
                       Frame::Window,
                       "转    生",
                       {{"主角", "RoleMetemView", 101013000}, {"英雄", "HeroMetemView", 100183000, {SYS_HERO}}}};
const NpcSpeaker granter{[](i64 npc) {
  constexpr i64 grantsTurns = 10332;
  if (npc != grantsTurns) return false;
  the<ViewManager>().open(window.name);
  return true;
}};
}  // namespace
