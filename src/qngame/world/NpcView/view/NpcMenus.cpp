#include "core/data/language.h"
#include "core/ui/format.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/AI/AIController.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/NpcView/view/NpcBaseView.h"
#include "qngame/world/Scene/SceneController.h"

/// The windows of NPCs who lead to several places.
namespace {
/// The window of the NPC who leads to other continents.
class ContinentNpcView : public LocalView {
  struct {
    W map_icon, title_name, desc, condition, btnGoto;
    RowList<NpcPlace, const ContinentNpcData*> menu;
  } ui = bound();
  size_t selected = 0;

 public:
  ContinentNpcView() {
    onClick<&ContinentNpcView::itemMapClickCall>(ui.btnGoto);
    ui.menu.onDraw([this](NpcPlace& e, const ContinentNpcData* place) { e.show(place->title_name, place == ui.menu.data()[selected]); });
    ui.menu.onClick(
        [this](const ContinentNpcData* place) { selectItem(size_t(std::ranges::find(ui.menu.data(), place) - ui.menu.data().begin())); });
  }
  void updateView(const Open::ContinentNpcView& how) {
    std::vector<const ContinentNpcData*> places;
    for (auto& place : NpcViewConst::CONTINENT_NPC_INFO(how.npcId)) places.push_back(&place);
    if (places.empty()) return close();
    if (selected >= places.size()) selected = 0;
    ui.menu.show(std::move(places));
    selectItem(selected);
  }

 private:
  void selectItem(size_t n) {
    selected = n;
    ui.menu.redraw();
    const auto& place = *ui.menu.data()[n];
    ui.desc->setText(lang(place.lang_id));
    ui.title_name->setText(std::string(place.title_name));
    ui.map_icon->setPictureName(text("map/%s/map.jpg", place.mapdoc));
    showRequirement(place.req_level);
  }
  /// Shows which turn of reincarnation and which stage of class change the place asks for. The stage stands in the millions of `code`, the
  /// rest of it is the level with the turns (ReqLevel).
  void showRequirement(i64 code) {
    const auto& me = the<MainPlayData>();
    const auto req = ReqLevel::of(code);
    const i64 levelWithTurns = code % 1000000;
    const bool hasTurns = me.getAllLevel() >= levelWithTurns;
    const bool hasStage = me.zhuanZhiLevel >= req.stage;
    std::string lines;
    if (levelWithTurns) lines = text("角色转生%s", setTextColorExp(text("大于等于%s转", req.turns), hasTurns));
    if (req.stage) lines += text("<br/>角色转职%s", setTextColorExp(text("大于等于%s阶", req.stage), hasStage));
    ui.condition->setText(code ? text("<font align=left>%s</font>", lines) : "");
    ui.btnGoto->setEnabled(hasTurns && hasStage);
  }
  /// Takes the player to the selected continent.
  void itemMapClickCall() {
    the<SceneController>().onActivityTeleport(ui.menu.data()[selected]->active_teleport_id);
    closeOnArrival();  // also closes the window whose link has led to this NPC
    close();
  }
};
const View<ContinentNpcView> continents;
const NpcSpeaker guides{[](i64 npc) { return !NpcViewConst::CONTINENT_NPC_INFO(npc).empty() && talk<Open::ContinentNpcView>(npc); }};

/// The window of the NPC who sends travellers to other maps.
class NpcTeleportView : public LocalView {
  struct Place {
    W des, cost, btnGo;
  };
  struct {
    W chat;
    RowList<Place, Found<NpcTeleport>> places;
  } ui = bound();

 public:
  NpcTeleportView() {
    ui.places.onDraw([this](Place& p, Found<NpcTeleport> place) {
      const auto level = check_level(place->level_req);
      p.des->setText(std::string(place->des));
      p.cost->setText(place->bind_money_req ? text("%s金币", place->bind_money_req) : "免费");
      p.btnGo->setEnabled(level.met);
      p.btnGo->clicked = [this, place] { go(*place); };
    });
  }
  void updateView(const Open::NpcTeleportView& how) {
    ui.chat->setText(std::string(getNpc(how.npcId)->chat));
    ui.places.show(NpcViewConst::getNpcTeleport(how.npcId));
  }

 private:
  void go(const NpcTeleport& place) {
    the<AIController>().chooseField(place.mapid);
    the<SceneController>().teleportByNpc(place.id, place.mapid);
    closeOnArrival();  // also closes the window whose link has led to this NPC
    close();
  }
};
const View<NpcTeleportView> travels;
const NpcSpeaker teleporters{[](i64 npc) { return !NpcViewConst::getNpcTeleport(npc).empty() && talk<Open::NpcTeleportView>(npc); }};
}  // namespace
