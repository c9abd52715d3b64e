#include "qngame/screen/NoviceGuide/Moments.h"
#include "core/ui/audio.h"
#include "qngame/dungeons/BossSystem/messages.h"
#include "qngame/screen/NoviceGuide/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/Request.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/tips/view/MapPopup.h"
#include "qngame/shared/tips/view/quiet.h"

/// Popups that come with certain tasks of a new player.
namespace {
constexpr double newsStays = 12;  // seconds until the popup closes by itself; the game goes on behind it

/// Invites a new player to a map.
class guide_map_open : public MapPopup {
  i64 map = 0;

 public:
  guide_map_open() {
    listen<&guide_map_open::onMap>();
    ui.btnGoto->setText("立即前往");
  }
  void updateView(const Open::guide_map_open& how) {
    const auto moment = table<XinshouMoment>().find(how.task);
    if (!moment) return;
    map = moment->map_id;
    if (the<MainPlayData>().mapId == map) return close();  // the task has led the player there while the popup waited
    showMap(map, "ui/jpg/guide/" + std::string(moment->path), moment->level ? text("角色等级%s", moment->level) : "限新手玩家",
            awardsOf(moment->drop_show_item));
  }

 private:
  void go() override {
    if (map) send<c2s::enter_new_user_fb>(map);
    close();
  }
  void onMap(const Event::MapChange&) { close(); }  // the task may have led the player to the new map already
};
const View<guide_map_open> mapOpen{
    {.layout = "MapOpenView", .order = UI_ORDER_NEWS, .comes = Comes::InTurn, .stays = newsStays, .allwayAlive = true}};

/// A red packet, which holds a gift. It shows first its occasion, then the gift, and then that the player has taken it.
class guide_redPacket_view : public BaseView {
  struct Ready {
    W self, icon, des;
  };
  struct Offered {
    W self, money;
  };
  struct Done {
    W self, money, des;
  };
  struct {
    W btnOpen, btnGet;
    Ready readyState;
    Offered clickState;
    Done doneState;
  } ui = bound();
  Found<XinshouPacket> packet;
  static constexpr int unopened = 0;
  int state = unopened;  // `unopened`, or a value of the enum RedPacket
  Timer end;

 public:
  guide_redPacket_view() {
    using Me = guide_redPacket_view;
    listen<&Me::onModule>();
    onClick<&Me::show>(ui.btnOpen, RED_PACKET_OFFERED);
    onClick<&Me::take>(ui.btnGet);
  }
  void updateView(const Open::guide_redPacket_view& how) {
    packet = table<XinshouPacket>().find(how.packet);
    if (!packet) return;
    constexpr i64 lookOfSender = 11;
    ui.readyState.icon->setPictureName(getRoleIconPath(lookOfSender));
    ui.readyState.des->setText(text("<font align=center>%s</font>", packet->des));
    ui.clickState.money->setText(text("%s元", packet->rmd));
    ui.doneState.money->setText(text("%s元宝", packet->bind_gold));
    ui.doneState.des->setText(text("%s元", packet->rmd));
    show(state);
  }

 private:
  bool isTaken() const {
    return packet && the<MainPlayData>().getModuleData(MODULE_TYPE_DALAO_RED_PACKAGE, packet->id) == RED_PACKET_TAKEN;
  }
  void show(int now) {
    state = isTaken() ? int(RED_PACKET_TAKEN) : now;
    ui.readyState.self->setVisible(state == unopened);
    ui.clickState.self->setVisible(state == RED_PACKET_OFFERED);
    ui.doneState.self->setVisible(state == RED_PACKET_TAKEN);
    if (state == RED_PACKET_TAKEN) end = after(2, [this] { close(); });
  }
  void take() {
    if (packet) request<c2s::take_dalao_red_package>(ui.btnGet, packet->id);
  }
  void onModule(const Event::ModuleInfoChange& e) {
    if (e.type == MODULE_TYPE_DALAO_RED_PACKAGE && isTaken()) show(RED_PACKET_TAKEN);
  }
};
const View<guide_redPacket_view> redPacket{{.order = UI_ORDER_NEWS, .comes = Comes::InTurn, .stays = newsStays, .allwayAlive = true}};

/// Messages from other players to a new player, at the top of the screen. A task may bring a single message, or a group. Single messages
/// come one after the other. Those of a group slide in one below the other, stay together, and slide away together.
class guide_top_message : public BaseView {
  struct {
    W area, viewBase;
  } ui = bound();
  static constexpr double step = 0.2;  // seconds
  const float height = ui.viewBase->height;
  const float away = height + 2;  // out of sight, including the edge
  // a group
  std::vector<XinshouMessage> coming;  // its messages that still have to come
  std::vector<Widget*> group;          // the backgrounds of its messages that have come
  Timer next, slide, end;
  // single messages
  std::deque<XinshouMessage> waiting;  // messages that still have to come
  Widget* shown = nullptr;             // the background of the message that is shown
  Widget* slidAway = nullptr;          // the background of the message before
  Timer poll;

 public:
  guide_top_message() { ui.viewBase->setVisible(false); }
  void updateView(const Open::guide_top_message& how) {
    const auto set = table<XinshouMessage>().group(how.messages);
    const bool isSingle = set.size() == 1;
    if (isSingle) {
      waiting.push_back(set[0]);  // comes after those of earlier tasks that are still to be shown
      poll = every(step, [this] { showNextSingle(); });
    } else if (!set.empty()) {
      coming.assign(set.begin(), set.end());
      next = Timer(0.5, guard([this] { slideInNextOfGroup(); }), int(set.size()));
    }
  }

 private:
  Widget& addPlate(const XinshouMessage& message) {
    Widget& plate = ui.area->add(ui.viewBase->clone());
    plate.setVisible(true);
    plate.setPosition(0, 1);
    plate.child("name").setText(std::string(message.name));
    plate.child("message").setText(std::string(message.text));
    the<Audio>().playEffect("new_message");
    return plate;
  }
  /// Lets the next message of the group slide down to its place below the earlier ones.
  void slideInNextOfGroup() {
    Widget& plate = addPlate(coming.front());
    coming.erase(coming.begin());
    group.push_back(&plate);
    const float place = float(group.size() - 1);
    plate.runAction(Action::moveTo(step * double(group.size()), 0, height * place));
    slide = after(1.8, [this] { slideGroupAway(); });  // counts anew with each message, so it runs after the last one
  }
  void slideGroupAway() {
    for (size_t i = 0; i < group.size(); ++i) group[i]->runAction(Action::moveTo(step * double(i + 1), 0, -away * float(i + 1)));
    end = after(step * double(group.size()) + 0.5, [this] { close(); });
  }
  /// Runs again and again while there are single messages. Shows the next one as soon as the one before has slid away. After the last one,
  /// the view closes.
  void showNextSingle() {
    if (shown) return;
    if (waiting.empty()) {
      const bool isGroupShown = !group.empty();  // if so, slideGroupAway() closes the view
      if (!isGroupShown) close();
      return;
    }
    shown = &addPlate(waiting.front());
    waiting.pop_front();
    if (slidAway) slidAway->removeSelf();
    slidAway = nullptr;
    const auto noteThatItHasSlidAway = [this] {
      slidAway = shown;
      shown = nullptr;
    };
    shown->runAction(Action::sequence({Action::delay(3), Action::moveTo(0.5, 0, -away), Action::call(noteThatItHasSlidAway)}));
  }
};
const View<guide_top_message> messages{{.order = UI_ORDER_MAIN + 1, .style = Style::None, .allwayAlive = true, .isSilent = silent}};
}  // namespace
