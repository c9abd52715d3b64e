/*
 * Draws one line for each red packet, with its state, its button and, once it is opened or over,
 * the log of openings. The packets come from the model, but the logs come from RecordController:
 * the constructor asks for them, and onLog redraws the lines when they change.
 */
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/RedPackets/RedPackets.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/trade/Record/RecordController.h"

namespace {
// Place 1 gives the first record type and place 4 the one three above it, so the types of the
// packets must be consecutive.
constexpr RecordType openingsOf(i64 place) { return RecordType(RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 + place - 1); }

/// The page 天降红包.
class FestivalType16 : public ActPage<RedPackets> {
  using Packet = RedPackets::Packet;
  struct Opening {
    W name, text;
  };
  struct Line {
    W back, past, desc, money_bg, money, btnGet, get_img, pity_img, my_money;
    RowList<Opening, s2c::record_info> desc_list;
  };
  struct {
    RowList<Line, Packet> PackList;
  } ui = bound();
  // Limits the automatic scroll to the first show, so that later updates don't move the list under
  // the player's hand.
  bool hasScrolled = false;

 public:
  FestivalType16() {
    listen<&FestivalType16::onLog>();
    for (i64 place = 1; place <= RedPackets::most; ++place) {
      // Clearing comes before the query, so that it can't remove what the query brings.
      the<RecordController>().clearRecordByType(openingsOf(place));
      the<RecordController>().queryRecordInfo(openingsOf(place));
    }
    ui.PackList.onDraw([this](Line& line, const Packet& packet) { draw(line, packet); });
  }

 private:
  void show(const RedPackets& now) override {
    ui.PackList.show(now.packets);
    if (hasScrolled) return;
    hasScrolled = true;
    // Today's packet counts even if it is opened, a later one only if it isn't. With -1, 0 and 1
    // days left, the second packet is found and the list scrolls to index 1.
    const auto isTodaysOrWaits = [](const Packet& p) { return p.daysLeft == 0 || (p.daysLeft > 0 && !p.sum); };
    const auto next = std::ranges::find_if(now.packets, isTodaysOrWaits);
    if (next != now.packets.end()) ui.PackList.scrollTo(size_t(next->place - 1));
  }
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type >= openingsOf(1) && e.type <= openingsOf(RedPackets::most)) ui.PackList.redraw();
  }
  void draw(Line& line, const Packet& packet) {
    const bool isOpened = packet.sum != 0;
    const bool isStillToCome = packet.daysLeft > 0;
    const bool isOver = packet.daysLeft < 0;
    // Packets of later days wait too: they keep their button, which is grey until their day.
    const bool waits = !isOpened && !isOver;
    line.past->setVisible(!waits);
    for (W part : {line.back, line.desc, line.money_bg, line.btnGet}) part->setVisible(waits);
    line.desc->setText(isStillToCome ? text("<font align=center>%s(%s天后)</font>", packet.conf->item_desc, packet.daysLeft)
                                     : text("<font align=center>%s</font>", packet.conf->item_desc));
    line.money->setText(text("%s", packet.conf->item_value));
    line.btnGet->grey = isStillToCome;
    line.btnGet->flash(bool(packet.canOpen()));
    constexpr int glow = 79422;
    line.btnGet->loop(packet.canOpen() ? ifPictured(glow) : 0);
    // The packet is copied for the click, but its conf still points into the act's table.
    line.btnGet->clicked = [this, button = line.btnGet, packet] { request(button, packet.canOpen(), packet.place); };
    // A packet may be opened before its day if the server's clock was ahead. The words "已领取" then don't appear until that day.
    line.get_img->setVisible(isOpened && !isStillToCome);
    line.pity_img->setVisible(!isOpened && isOver);
    line.my_money->setText(isOpened ? text("%s", packet.sum) : "");
    showOpenings(line, waits ? DrawLog() : the<RecordController>().getRecordInfo(openingsOf(packet.place)));
  }
  /// Shows the first five openings of a packet, with the latest of them at the top.
  void showOpenings(Line& line, DrawLog openings) {
    constexpr size_t most = 5;
    // Cuts before reversing, as the other order would keep the last five. Of seven openings, the
    // first five remain and appear as 5, 4, 3, 2, 1.
    if (openings.size() > most) openings.resize(most);
    std::ranges::reverse(openings);
    line.desc_list.onDraw([](Opening& row, const s2c::record_info& opening) {
      const i64 diamonds = valueAt(opening.data, 1);
      row.name->setText(opening.user_name);
      row.text->setText(text("%s", diamonds));
    });
    line.desc_list.show(std::move(openings));
  }
};
const ActView<FestivalType16> page;
}  // namespace
