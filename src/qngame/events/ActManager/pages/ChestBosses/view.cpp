/*
 * Shows two bosses, how many treasure hunts each needs and what it drops, and lets the player
 * fight those that are ready. One class draws both the ordinary page and the festival's; the act's
 * festival and icon entries decide on links, texts and pictures. Whether a boss can be fought
 * comes from ChestBosses, which the server asks again before the fight.
 */
#include "core/ui/format.h"
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/events/ActManager/pages/ChestBosses/ChestBosses.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

namespace {
/// The page 宝箱挑战 or a festival's 寻宝挑战.
class ActSubType_3 : public ActPage<ChestBosses> {
  using Boss = ChestBosses::Boss;
  struct Block {
    W req, head, name, btnGo;
    AwardList dropList;
  };
  struct {
    W img_bottom_bg, topIcon, count, btnJump;
    Block boss1, boss2;
  } ui = bound();
  static constexpr i64 treasureHunt = 8000001;

 public:
  ActSubType_3() {
    ui.btnJump->clicked = [this] {
      constexpr i64 treasureDraw = 68;  // another page of the activity hall
      if (getAct().festival) return leadTo(treasureHunt);
      leadTo(getAct()["jump_link"].text(TransportUtil::wayTo(SYS_ACTIVITY, treasureDraw)));
    };
  }

 private:
  void show(const ChestBosses& now) override {
    const Value& icons = getAct()["icon"];  // only at festivals: the pictures of the page and of its title
    ui.img_bottom_bg->setPictureName(std::string(icons[1].text("")));
    // An act with icons takes the title picture from entry 2, another act from top_icon; the jpg
    // is used if there is no such text.
    ui.topIcon->setPictureName(std::string((icons ? icons[2] : getAct()["top_icon"]).text("ui/jpg/open_server_act/st_ops_pic_3.jpg")));
    if (icons) ui.topIcon->setText(std::string(getAct().title));
    ui.count->setText(text("%s次", now.hunts));
    if (getAct().festival) showWay(ui.btnJump, treasureHunt);
    // Both places exist, since the constructor of ChestBosses adds exactly two bosses.
    draw(ui.boss1, now.bosses[0]);
    draw(ui.boss2, now.bosses[1]);
  }
  void draw(Block& block, const Boss& boss) {
    const i64 needs = boss.conf->req_xun_bao_times;
    const std::string times = setTextColorExp(text("%s", needs), shown().hunts >= needs);
    block.req->setText(
        text("<font align=center>%s</font>", boss.isOfFestival ? text("每日寻宝%s次可挑战", times) : text("每日开启宝箱%s次", times)));
    block.head->setPictureName(getMonsterBigIcon(boss.conf->monster_type));
    if (const auto row = getMonster(boss.conf->monster_type)) block.name->setText(text("Lv.%s  %s", row->level, row->name));
    std::vector<Item> drops;
    if (const auto shown = getDropShowData(boss.conf->monster_type))
      for (i64 item : shown->drop_show_item) drops.push_back({.item_type = item});
    block.dropList.show(std::move(drops));
    showDeal(block.btnGo, boss, {"前往挑战", "前往挑战", "已挑战"}, boss.canFight());
    // operation is the boss's place counted from 1, by which fight() on the server finds it again.
    if (isReady(boss))
      block.btnGo->clicked = [this, button = block.btnGo, n = boss.operation] {
        request(button, n);
        closeOnArrival();
      };
  }
};
// The same class serves under a second name; the server's steps list both names too.
const ActView<ActSubType_3> hall, festival{{.name = "FestivalType11"}};
}  // namespace
