#include "core/ui/view.h"
#include "qngame/dungeons/RiChangFuBen/RiChangFuBenController.h"
#include "qngame/dungeons/RiChangFuBen/constData/RiChangFuBenConst.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The maps that show their names at the entrance.
struct ShowEnterEffectMapId {
  i64 map_id;
  std::optional<std::string_view> picture;  // without a value, the map's own picture is shown
};

/// The curtain at the entrance of dungeons. Its two halves close, the client sends the request, and they open again inside the dungeon.
class FubenEnterEffect : public BaseView {
  struct {
    W topBG, bottomBG, nameBg, fb_name, levelFnt, lt;
  } ui = bound();
  static constexpr double closes = 0.5, patience = 2, shown = 1.5;
  const float height = ui.topBG->height;
  FubenEntry entry;
  Timer safety;  // runs until the new map comes

 public:
  FubenEnterEffect() {
    listen<&FubenEnterEffect::onMap>();
    place(-height, 2 * height);
  }
  void updateView(const Open::FubenEnterEffect& how) {
    entry = how.entry;
    safety.stop();
    ui.nameBg->setVisible(false);
    move(0, closes, 0, height, [this] { request(); });
  }

 private:
  void place(float top, float bottom) {
    ui.topBG->y = top;
    ui.bottomBG->y = bottom;
  }
  void move(double waits, double takes, float top, float bottom, std::function<void()> then) {
    ui.topBG->stopAllActions();
    ui.bottomBG->stopAllActions();
    ui.topBG->runAction(Action::sequence({Action::delay(waits), Action::moveTo(takes, 0, top), Action::call(guard(std::move(then)))}));
    ui.bottomBG->runAction(Action::sequence({Action::delay(waits), Action::moveTo(takes, 0, bottom)}));
  }
  void request() {
    if (!entry.func) return close();
    safety = after(patience, [this] { close(); });
    std::exchange(entry.func, {})();
    restUntilAnswer({});
  }
  void onMap(const Event::MapChange& e) {
    if (!safety) return;
    const auto row = table<ShowEnterEffectMapId>().find(e.mapId);
    if (!row) return close();
    const auto& materials = RiChangFuBenConst::FB_MAP_ID;
    std::string picture = row->picture ? std::string(*row->picture) : text("ui/other/ab_fb_%s.png", e.mapId);
    i64 digits = 0;
    if (e.mapId == RiChangFuBenConst::expMap) {
      picture = "ui/other/ab_fblyfm_N.png";
      digits = entry.level;
    }
    if (std::ranges::find(materials, e.mapId) != materials.end()) {
      picture = text("ui/other/cl_%s_N.png", e.mapId);
      digits = entry.jie;
    }
    updateName(picture, std::string(getScene(e.mapId)->name), digits);
  }
  void updateName(const std::string& picture, std::string words, i64 digits) {
    safety.stop();
    ui.nameBg->setVisible(true);
    ui.fb_name->setPictureName(picture);
    ui.fb_name->setText(std::move(words));
    ui.levelFnt->setText(digits ? text("第%s层", digits) : "");
    ui.nameBg->opacity = 1;
    ui.nameBg->runAction(Action::sequence({Action::scaleTo(0.25, 1.1), Action::scaleTo(0.25, 1)}));
    ui.nameBg->runAction(Action::sequence({Action::delay(shown), Action::fadeOut(closes / 2)}));  // the name must not cover the fight
    addEffect(ui.lt, 79247);
    move(shown, closes, -height, 2 * height, [this] { close(); });
  }
};
const View<FubenEnterEffect> view{{.order = UI_ORDER_TIP + 8}};
}  // namespace
