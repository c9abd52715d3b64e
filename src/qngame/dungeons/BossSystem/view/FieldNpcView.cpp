#include "core/ui/format.h"
#include "qngame/dungeons/BossSystem/view/BossBase.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/ActivityData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/NpcView/view/NpcBaseView.h"

namespace {
/// NPCs who send the player to bosses in the field.
struct FieldNpcData {
  i64 npc_id, mapId, kf_map_id, look, req_level;
  std::span<const i64> drop_show_item;
  const Value* desc_list;  // {{kind, level, how soon such a boss is back}, ...}
};

/// The window of an NPC who sends the player to field bosses, with the places to choose from.
class FieldNpcView : public LocalView {
  struct Line {
    W boss_type, leve, time;
  };
  struct {
    W monster, condition, btnGoto;
    RowList<NpcPlace, const FieldNpcData*> menu;
    RowList<Line, const Value*> descList;
    AwardList dropList;
  } ui = bound();
  const FieldNpcData* selected = nullptr;

 public:
  FieldNpcView() {
    onClick<&FieldNpcView::itemMapClickCall>(ui.btnGoto);
    ui.menu.onDraw([this](NpcPlace& e, const FieldNpcData* place) { e.show(getNpc(place->npc_id)->name, place == selected); });
    ui.menu.onClick([this](const FieldNpcData* place) { selectItem(place); });
    ui.descList.onDraw([](Line& line, const Value* monster) {
      line.boss_type->setText(std::string((*monster)[1].text("")));
      line.leve->setText(std::string((*monster)[2].text("")));
      line.time->setText(std::string((*monster)[3].text("")));
    });
  }
  void updateView(const Open::FieldNpcView& how) {
    std::vector<const FieldNpcData*> places;
    for (auto& place : table<FieldNpcData>().group(how.npcId)) places.push_back(&place);
    if (places.empty()) return close();
    ui.menu.show(places);
    selectItem(places[0]);
  }

 private:
  void selectItem(const FieldNpcData* place) {
    selected = place;
    ui.menu.redraw();
    const auto at = BossSystemConst::MODEL_POS(place->look);
    addModelInWidget(ui.monster, place->look, {.x = float(at.x), .y = -float(at.y)});
    ui.dropList.show(awardsOf(place->drop_show_item));
    std::vector<const Value*> monsters;
    for (auto& monster : place->desc_list->list()) monsters.push_back(&monster);
    ui.descList.show(std::move(monsters));
    showRequirement(place->req_level);
  }
  /// Shows what the map asks for: turns of reincarnation or a level, and perhaps a stage of class change. `code` holds all of these in one
  /// number, as ReqLevel says.
  void showRequirement(i64 code) {
    constexpr i64 unitOfStage = 1000000;
    const i64 turnsAndLevel = code % unitOfStage;  // in one number, as those of the player in getAllLevel()
    const auto& me = the<MainPlayData>();
    const auto req = ReqLevel::of(code);
    const bool hasLevel = me.getAllLevel() >= turnsAndLevel;
    const bool hasStage = me.zhuanZhiLevel >= req.stage;
    std::string parts;
    if (req.turns)
      parts = setTextColorExp(text("%s转", req.turns), hasLevel);
    else if (req.level)
      parts = setTextColorExp(text("%s级", req.level), hasLevel);
    if (req.stage) parts += setTextColorExp(text("且转职%s阶", req.stage), hasStage);
    ui.condition->setText(code ? text("<font align=center>需求：%s</font>", parts) : "");
    ui.btnGoto->setEnabled(hasLevel && hasStage);
  }
  /// Sends the player to the bosses of the chosen place.
  void itemMapClickCall() {
    closeOnArrival();
    if (isCopyForPlayer(selected->mapId)) return send<c2s::enter_new_user_fb>(selected->mapId);
    const bool abroad =
        selected->kf_map_id > 0 && ask(Ask::getKuafuActivity{crossServerSeason}) && TransportUtil::is_open_sys(SysId{SYS_KUAFU_BOSS});
    send<c2s::enter_boss_map>(abroad ? selected->kf_map_id : selected->mapId);
  }
};
const View<FieldNpcView> fields;
const NpcSpeaker guides{[](i64 npc) {
  if (!table<FieldNpcData>().find(npc)) return false;
  open(Open::FieldNpcView{npc});
  return true;
}};
}  // namespace
