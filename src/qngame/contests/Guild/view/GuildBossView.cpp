/*
 * Shows the guild's boss with its growth, its prizes and the list of today's prayers, and lets the
 * player feed it, fight it or pray. show redraws the page from a GuildBoss, while the list is
 * filled apart from it, by records that the constructor asks for and onPrayer receives. The
 * buttons only send requests, and the page changes when new facts arrive.
 */
#include "base/color.h"
#include "platform/draw/pictures.h"
#include "qngame/contests/Guild/GuildBoss.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/trade/Record/RecordController.h"

namespace {
class GuildBossView : public FactsView<GuildBoss> {
  struct Prayer {
    W words;
  };
  struct {
    W name, figure, head, exp, price, left, btnFeed, btnFight, token, btnPray;
    AwardList victory, feeding, blessings;
    RowList<Prayer, s2c::record_info> log;
  } ui = bound();

 public:
  GuildBossView() {
    listen<&GuildBossView::onPrayer>();
    onClick<&GuildBossView::feed>(ui.btnFeed);
    onClick<&GuildBossView::fight>(ui.btnFight);
    onClick<&GuildBossView::pray>(ui.btnPray);
    ui.log.onDraw([](Prayer& row, const s2c::record_info& prayer) {
      // A prayer's data holds the type of the item first and then its number.
      row.words->setText(text("%s 获得%s×%s", prayer.user_name, getItemNameTxt(prayer.data[0]), prayer.data[1]));
    });
    // The old records are dropped before the query, so that the answer doesn't add to a list from
    // an earlier opening.
    the<RecordController>().clearRecordByType(RECORD_TYPE_SEND_GUILD_PRAY);
    the<RecordController>().queryRecordInfo(RECORD_TYPE_SEND_GUILD_PRAY);
  }

 private:
  void onPrayer(const Event::Record_Data_Change& e) {
    // Other kinds of records raise the same event, and one with fewer than two numbers has no item
    // to show.
    if (e.type != RECORD_TYPE_SEND_GUILD_PRAY || e.data.size() < 2) return;
    const auto& all = the<RecordController>().getRecordInfo(RECORD_TYPE_SEND_GUILD_PRAY);
    ui.log.show({all.rbegin(), all.rend()});  // the latest first
  }
  void show(const GuildBoss& now) override {
    const auto monster = now.stage ? getMonster(now.monster) : nullptr;  // without a guild there is no boss
    const bool isGrown = bool(now.canFight);
    ui.name->setText(monster ? text("%s（%s阶）", monster->name, now.stage) : "");
    const bool hasPicture = !now.picture.empty() && the<Pictures>().has(std::string(now.picture));
    ui.head->setPictureName(hasPicture ? std::string(now.picture) : "");
    // Only one of the two is seen: a picture takes the place of the model, and 0 shows no model.
    addModelInWidget(ui.figure, monster && !hasPicture ? monster->look : 0);
    ui.exp->setProgress(double(now.exp), double(now.fullExp));
    ui.exp->setText(text("成长 %s/%s", now.exp, now.fullExp));
    ui.btnFeed->setVisible(!isGrown);
    ui.btnFeed->grey = !now.canFeed;
    ui.btnFight->setVisible(isGrown);
    ui.btnFight->flash(isGrown);
    ui.price->setText(isGrown ? "已成长完毕" : text("消耗%s行会贡献", GuildBoss::feedingPrice));
    // With 10 feedings a day and 7 left, this reads 3/10.
    ui.left->setText(isGrown ? "" : text("今日 %s/%s", GuildBoss::feedingsADay - now.feedingsLeft, GuildBoss::feedingsADay));
    std::vector<Item> prizes{now.luckPrize};
    // The luck prize stands first. The drops are added by type alone, without a number.
    if (const auto drops = getDropShowData(now.monster))
      for (const i64 type : drops->drop_show_item) prizes.push_back({.item_type = type});
    ui.victory.show(std::move(prizes));
    ui.feeding.show(asWorn(now.feedPrizes));
    ui.blessings.show(itemsOf(now.blessings));
    ui.token->setText(text("%s：%s", getItemName(guildToken), now.tokens));
    ui.btnPray->grey = !now.canPray;
    ui.btnPray->flash(bool(now.canPray));
  }
  void feed() { request<c2s::guild_boss_feed>(ui.btnFeed, shown().canFeed); }
  void fight() {
    // Needs no check for a refusal here, as the button is visible only when the boss can be
    // fought.
    request<c2s::guild_boss_fight>(ui.btnFight);
    closeOnArrival();
  }
  void pray() { request<c2s::guild_pray>(ui.btnPray, shown().canPray); }
};
constexpr i64 badge = 101355000;
const View<GuildBossView> page;
const Badges badges{[] {
  the<FactsController>().addBadge(badge, [] {
    const GuildBoss now(myself());
    return now.canFight || now.canPray;
  });
}};
}  // namespace
