#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/Festival/pages/RedPackets/RedPackets.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/trade/Record/RecordController.h"

namespace {
constexpr RecordType openingsOf(i64 place) { return RecordType(RECORD_TYPE_FESTIVAL_RED_PACKAGE_1 + place - 1); }

/// The page 天降红包.
class FestivalType16 : public ActPage<RedPackets> {
  using Packet = RedPackets::Packet;
  struct Opening {
    W name, text;
  };
  struct Line {
    W back, desc, money_bg, money, btnGet, get_img, pity_img, my_money;
    RowList<Opening, s2c::record_info> desc_list;
  };
  struct {
    RowList<Line, Packet> PackList;
  } ui = bound();
  bool hasScrolled = false;

 public:
  FestivalType16() {
    listen<&FestivalType16::onLog>();
    for (i64 place = 1; place <= RedPackets::most; ++place) {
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
    const auto isOfTodayOrLater = [](const Packet& p) {
      const bool isOfToday = p.daysLeft == 0, isStillToCome = p.daysLeft > 0 && !p.sum;
      return isOfToday || isStillToCome;
    };
    const auto next = std::ranges::find_if(now.packets, isOfTodayOrLater);
    if (next != now.packets.end()) ui.PackList.scrollTo(size_t(next->place - 1));
  }
  void onLog(const Event::Record_Data_Change& e) {
    if (e.type >= openingsOf(1) && e.type <= openingsOf(RedPackets::most)) ui.PackList.redraw();
  }
  void draw(Line& line, const Packet& packet) {
    const bool waits = !packet.sum && packet.daysLeft >= 0;
    line.back->setPictureName(waits ? "ui/jpg/Festival_01/st_fs1_19.png" : "row.png");
    for (W part : {line.desc, line.money_bg, line.btnGet}) part->setVisible(waits);
    line.desc->setText(packet.daysLeft > 0 ? text("<font align=center>%s(%s天后)</font>", packet.conf->item_desc, packet.daysLeft)
                                           : text("<font align=center>%s</font>", packet.conf->item_desc));
    line.money->setText(text("%s", packet.conf->item_value));
    line.btnGet->grey = packet.daysLeft > 0;
    line.btnGet->flash(packet.canOpen());
    line.btnGet->clicked = [this, button = line.btnGet, packet] {
      if (packet.daysLeft > 0) return refuse(text("%s天后可领取", packet.daysLeft));
      request(button, packet.place);
    };
    line.get_img->setVisible(packet.sum && packet.daysLeft <= 0);
    line.pity_img->setVisible(!packet.sum && packet.daysLeft < 0);
    line.my_money->setText(packet.sum ? text("%s", packet.sum) : "");
    showOpenings(line, waits ? 0 : packet.place);
  }
  /// Shows the first five openings of the packet at that place, with the latest of them at the top; place 0 has none.
  void showOpenings(Line& line, i64 place) {
    constexpr size_t most = 5, sum = 1;
    auto entries = place ? the<RecordController>().getRecordInfo(openingsOf(place)) : DrawLog();
    if (entries.size() > most) entries.resize(most);
    std::ranges::reverse(entries);
    line.desc_list.onDraw([](Opening& row, const s2c::record_info& entry) {
      row.name->setText(entry.user_name);
      row.text->setText(text("%s", valueAt(entry.data, sum)));
    });
    line.desc_list.show(std::move(entries));
  }
};
const ActView<FestivalType16> page;
}  // namespace
