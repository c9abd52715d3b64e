#include "core/ui/sample.h"
#include "platform/draw/pictures.h"
#include "qngame/contests/Arena/views.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"

void dropIntoPlace(W picture, W burst) {
  const auto land = [burst] {
    if (burst.widget) addEffect(burst, 79300, {.once = true});
  };
  picture->opacity = 0.1f;
  picture->scale = 4.8f;
  picture->runAction(Action::sequence({Action::together({Action::scaleTo(0.2, 1), Action::fadeIn(0.2)}), Action::call(land)}));
}
namespace {
/// Two halves, each with a fighter, slide together. When they meet, the client requests the fight.
class ArenaMatch : public BaseView {
  struct Half {
    W self, portrait, role, lab_ppName, pptag, line;
  };
  struct {
    W moveBG, imgBigVs, imgBigVsname;
    Half leftNode, rightNode;
  } ui = bound();
  const bool across;
  bool hasStarted = false, isLeaving = false;

 public:
  explicit ArenaMatch(bool across) : across(across) {}
  void updateView(const Open::ArenaMatch& how) {
    show(ui.leftNode, how.own);
    show(ui.rightNode, how.other);
    ui.imgBigVs->setVisible(false);
    ui.imgBigVsname->setVisible(false);
    const W versus = how.supreme ? ui.imgBigVsname : ui.imgBigVs;  // the large "VS" that appears between the halves
    slideIntoFight(ui.leftNode.self, -ui.leftNode.self->width, versus);
    slideIntoFight(ui.rightNode.self, ui.rightNode.self->width, versus);
  }

 private:
  static void show(Half& half, const Fighter& fighter) {
    const std::string portrait = text("ui/jpg/createRole/st_create_sex_%s.png", fighter.look);
    const bool hasPortrait = the<Pictures>().fileSizeOf(portrait).has_value();  // the file comes from the owner, and may be damaged
    half.portrait->setPictureName(portrait);
    addModelInWidget(half.role, fighter.look && !hasPortrait ? plainBody(fighter.look) : 0, {.scale = 1.4f});
    half.lab_ppName->setText(fighter.name);
    half.line->setText(fighter.line);
    showPicture(half.pptag, fighter.medal, fighter.rank);
  }
  /// Moves a half of the window to its place, starts the fight, and a second later leaves. Both halves do so, at the same time:
  /// startFight() and leave() ignore the second call.
  void slideIntoFight(W half, float from, W versus) {
    half->x = half->x + from;
    half->runAction(
        Action::sequence({Action::delay(0.3), Action::moveBy(0.3, -from, 0), Action::call(guard([this, versus] { startFight(versus); })),
                          Action::delay(1), Action::call(guard([this] { leave(); }))}));
  }
  void startFight(W versus) {
    if (std::exchange(hasStarted, true)) return;
    sendToArena<c2s::arene_start_battle>(across);
    showIfConnectionHangs();
    versus->setVisible(true);
    dropIntoPlace(versus);
  }
  void leave() {
    if (std::exchange(isLeaving, true)) return;
    ui.moveBG->runAction(Action::sequence({Action::moveBy(0.2, 0, -ui.moveBG->height), Action::call(guard([this] { close(); }))}));
  }
};
const View<ArenaMatch, AtHome> home{{.name = "SuperKingPPView", .layout = "ArenaMatch", .order = UI_ORDER_TIP, .style = Style::Modal}};
const View<ArenaMatch, Across> across{{.name = "WZZFPPView", .layout = "ArenaMatch", .order = UI_ORDER_TIP, .style = Style::Modal}};
const Open::ArenaMatch shown{{11, "云天", "战力：128600", "wzzb.png", "青铜1阶"}, {21, "寒霜法影", "战力：120000", "wzzb.png", "白银2阶"}};
const SampleBase sample{"SuperKingPPView", &shown}, sampleAcross{"WZZFPPView", &shown};
}  // namespace
