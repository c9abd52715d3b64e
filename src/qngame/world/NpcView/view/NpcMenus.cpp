#include "core/data/language.h"
#include "core/ui/format.h"
#include "qngame/dungeons/BossSystem/BossSystemController.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/world/NpcView/constData/NpcViewConst.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/SceneController.h"

/// NPCs with a choice of places to go to.
namespace {
struct Entry {
  W back, item_name;
  void show(std::string_view name, bool selected) {
    back->setPictureName(selected ? "common_fugu_s.png" : "common_fugu_n.png");
    item_name->setText(text("<font align = center color='%s'>%s</font>", selected ? "#fff7e4" : "#887956", name));
  }
};

class ContinentNpcView : public BaseView {
  struct {
    W map_icon, title_name, desc, condition, btnGoto;
    RowList<Entry, const ContinentNpcData*> menu;
  } ui = bound();
  size_t selected = 0;

 public:
  ContinentNpcView() {
    onClick<&ContinentNpcView::itemMapClickCall>(ui.btnGoto);
    ui.menu.onDraw([this](Entry& e, const ContinentNpcData* place) { e.show(place->title_name, place == ui.menu.data()[selected]); });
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
  /// Turns of reincarnation and stage of class change, each as far as it is asked for.
  void showRequirement(i64 code) {
    const auto& me = the<MainPlayData>();
    const auto req = ReqLevel::of(code);
    const bool turns = me.getAllLevel() >= code % 1000000, stage = me.zhuanZhiLevel >= req.stage;
    std::string lines;
    if (code % 1000000) lines = text("角色转生%s", setTextColorExp(text("大于等于%s转", req.turns), turns));
    if (req.stage) lines += text("<br/>角色转职%s", setTextColorExp(text("大于等于%s阶", req.stage), stage));
    ui.condition->setText(code ? text("<font align=left>%s</font>", lines) : "");
    ui.btnGoto->setEnabled(turns && stage);
  }
  void itemMapClickCall() {
    the<SceneController>().onActivityTeleport(ui.menu.data()[selected]->active_teleport_id);
    close();
  }
};
const View<ContinentNpcView> continents;

class FieldNpcView : public BaseView {
  struct Line {
    W boss_type, leve, time;
  };
  struct {
    W monster, condition, btnGoto;
    RowList<Entry, const FieldNpcData*> menu;
    RowList<Line, const Value*> descList;
    AwardList dropList;
  } ui = bound();
  const FieldNpcData* selected = nullptr;

 public:
  FieldNpcView() {
    onClick<&FieldNpcView::itemMapClickCall>(ui.btnGoto);
    ui.menu.onDraw([this](Entry& e, const FieldNpcData* place) { e.show(getNpc(place->npc_id)->name, place == selected); });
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
  /// A level, or whole turns and a stage of class change.
  void showRequirement(i64 code) {
    const auto& me = the<MainPlayData>();
    const auto req = ReqLevel::of(code);
    const bool reached = me.getAllLevel() >= code % 1000000, stage = me.zhuanZhiLevel >= req.stage;
    std::string parts;
    if (code % 1000000) parts = setTextColorExp(req.turns ? text("%s转", req.turns) : text("%s级", req.level), reached);
    if (req.stage) parts += setTextColorExp(text("且转职%s阶", req.stage), stage);
    ui.condition->setText(code ? text("<font align=center>需求：%s</font>", parts) : "");
    ui.btnGoto->setEnabled(reached && stage);
  }
  void itemMapClickCall() {
    if (BossSystemConst::NEED_MIRROR_MAP_CONF(selected->mapId)) {
      send<c2s::enter_new_user_fb>(selected->mapId);
      return close();
    }
    const bool abroad = selected->kf_map_id > 0 && ask(Ask::getKuafuActivity{101}) && TransportUtil::is_open_sys({4700, 0});
    send<c2s::enter_boss_map>(abroad ? selected->kf_map_id : selected->mapId);
    close();
  }
};
const View<FieldNpcView> fields;

/// Sends travellers from map to map.
class NpcTeleportView : public BaseView {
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
      p.btnGo->clicked = [this, id = place->id] { go(id); };
    });
  }
  void updateView(const Open::NpcTeleportView& how) {
    ui.chat->setText(std::string(getNpc(how.npcId)->chat));
    ui.places.show(NpcViewConst::getNpcTeleport(how.npcId));
  }

 private:
  void go(i64 id) {
    send<c2s::npc_teleport>(id);
    close();
  }
};
const View<NpcTeleportView> travels;
}  // namespace
