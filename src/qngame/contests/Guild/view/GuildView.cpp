/*
 * Builds the guild window and its first tab, which shows either the guilds that a player can join
 * or the player's own guild. GuildPage gathers all facts for the tab, show() picks the half to
 * display, and the lists draw their rows through the callbacks set in the constructor. Presses
 * become requests, some after a confirmation. GuildWindow holds the five tabs and returns to the
 * first when the player has no guild.
 */
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/Guild/RedPacket.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/FactsView.h"
#include "qngame/shared/growth/AttributeRows.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
/// All that the page shows.
struct GuildPage {
  explicit GuildPage(const PlayerFacts& who)
      : guild(who),
        members(membersOfGuild(who)),
        news(who.told<LatestNews>().news),
        contribution(who.owned(::contribution)),
        impeachment(who),
        redPacket(canTakeRedPacket(who)),
        offers(guildsOnOffer(who)) {}
  Guild guild;
  std::vector<GuildMember> members;
  std::vector<Event::GuildNews> news;
  // The initialiser reads `::contribution`, because the plain name would there mean this field,
  // which has no value yet.
  i64 contribution;
  Impeachment impeachment;
  Can redPacket;
  std::vector<GuildOnOffer> offers;
  // Compares every field, so a field added to the page takes part by itself, but its type needs an
  // == too.
  bool operator==(const GuildPage&) const = default;
};

class GuildView : public FactsView<GuildPage> {
  struct Offer {
    W name, leader, size, btn_apply;
  };
  struct Way {
    W name, price, brings, times, btnDonate;
  };
  struct MemberLine {
    W post, name, level, btnImpeach;
  };
  struct NewsLine {
    W self, words;
  };
  struct Joined {
    W self, name, level, post, funds, memberCount, contribution, next, btnLeave, btnRedPacket;
    AttributeRows attributes, nextAttributes;
    RowList<Way, Donation> donations;
    RowList<MemberLine, GuildMember> members;
    RowList<NewsLine, Event::GuildNews> news;
  };
  struct ToJoin {
    W self, invitation;
    RowList<Offer, GuildOnOffer> offers;
  };
  struct {
    ToJoin toJoin;
    Joined joined;
  } ui = bound();

 public:
  GuildView() {
    ui.toJoin.offers.onDraw([this](Offer& row, const GuildOnOffer& guild) {
      row.name->setText(guild.name);
      row.leader->setText(guild.leaderText());
      row.size->setText(guild.sizeText());
      row.btn_apply->flash(true);
      onClick<&GuildView::apply>(row.btn_apply, row.btn_apply, guild.id);
    });
    ui.joined.donations.onDraw([this](Way& row, const Donation& way) { drawWay(row, way); });
    ui.joined.members.onDraw([this](MemberLine& row, const GuildMember& member) { drawMember(row, member); });
    ui.joined.news.onDraw([](NewsLine& row, const Event::GuildNews& news) {
      row.words->setText(news.text);
      // News of a commission turn grey while the third tab, to which follow() would lead, isn't
      // open to the player.
      row.self->grey = news.rumor == GUILD_TASK_TAKEN && !TransportUtil::is_open_sys({SYS_GUILD, 3});
    });
    onClick<&GuildView::takeRedPacket>(ui.joined.btnRedPacket);
    onClick<&GuildView::leave>(ui.joined.btnLeave);
    ui.joined.news.onClick([this](const Event::GuildNews& news) { follow(news); });
  }

 private:
  void show(const GuildPage& now) override {
    // A guild id of 0 means no guild. The two conditions are opposites, so exactly one half of the
    // page is visible.
    ui.toJoin.self->setVisible(!now.guild.id);
    ui.joined.self->setVisible(now.guild.id != 0);
    ui.toJoin.offers.show(now.offers);
    ui.toJoin.invitation->setText(now.offers.empty() ? "暂无行会可以加入" : "选择一个行会，与同伴并肩作战");
    // Without a guild, the hidden half simply keeps its old contents.
    if (now.guild.id) showGuild(now);
  }
  void showGuild(const GuildPage& now) {
    const auto& guild = now.guild;
    auto& part = ui.joined;
    part.name->setText(guild.name);
    part.level->setText(text("等级：%s级", guild.level));
    part.post->setText(text("职位：%s", nameOfPost(guild.post)));
    part.memberCount->setText(text("成员：%s/%s", now.members.size(), guild.mostMembers));
    part.contribution->setText(text("我的贡献：%s", now.contribution));
    // A next price of 0 marks the highest level. The bar then gets 1 of 1, which fills it and
    // avoids a maximum of 0. Otherwise, funds of 300 and a price of 1200 fill a quarter.
    const bool isHighest = !guild.nextPrice;
    part.funds->setProgress(isHighest ? 1 : double(guild.funds), isHighest ? 1 : double(guild.nextPrice));
    part.funds->setText(isHighest ? "已满级" : text("%s/%s", guild.funds, guild.nextPrice));
    const int job = int(the<MainPlayData>().job);
    part.attributes.show(guild.attrId, job);
    part.next->setVisible(!isHighest);
    part.nextAttributes.show(guild.nextAttrId, job);
    // The leader gets no button to leave; the confirmation in impeach() warns of this too.
    part.btnLeave->setVisible(guild.post != GUILD_LEADER);
    // The same button withdraws a leave that is already noted, see leave().
    part.btnLeave->setText(guild.leaves ? "取消退出" : "退出行会");
    part.donations.show(guild.donations);
    part.members.show(now.members);
    part.news.show(now.news);
    part.btnRedPacket->setVisible(bool(now.redPacket));
    part.btnRedPacket->flash(bool(now.redPacket));
  }
  void drawMember(MemberLine& row, const GuildMember& member) {
    // A row knows only its member, so the facts about the impeachment come from the whole page.
    const auto& impeachment = shown().impeachment;
    // Holds only for the leader's row, and only once there are hours of absence to show. With 50
    // hours, the level gives way to the text "离线50小时".
    const bool isAway = member.post == GUILD_LEADER && impeachment.hoursAway > 0;
    row.post->setText(std::string(nameOfPost(member.post)));
    row.name->setText(member.name);
    row.level->setText(isAway ? text("离线%s小时", impeachment.hoursAway) : text("%s级", member.level));
    row.btnImpeach->setVisible(isAway && (impeachment.can || impeachment.can.money));  // diamonds may still be lacking
    onClick<&GuildView::impeach>(row.btnImpeach);
  }
  // Works as a switch: 1 asks to leave and needs a confirmation, 0 withdraws that and is sent at
  // once.
  void leave() {
    if (shown().guild.leaves) return request<c2s::guild_leave>(ui.joined.btnLeave, i64(0));
    the<TipController>().showConfirm(
        this, {.text = "今日结束时退出行会？贡献会保留，之后可以加入其他行会。", .onFirst = [] { send<c2s::guild_leave>(i64(1)); }});
  }
  void impeach() {
    const auto& impeachment = shown().impeachment;
    // Needed although the button is hidden in most cases: it also shows when only the diamonds are
    // lacking, and then the press must end in a refusal with the reason.
    if (!impeachment.can) return refuse(impeachment.can);
    the<TipController>().showConfirm(this, {.text = text("花费%s钻石弹劾会长，由你接任？会长不能退出行会。", impeachment.price),
                                            .onFirst = [] { send<c2s::guild_impeach>(); }});
  }
  // Serves both the button and the news about a red packet, so both go through the same condition.
  void takeRedPacket() { request<c2s::guild_take_red_packet>(ui.joined.btnRedPacket, shown().redPacket); }
  void drawWay(Way& row, const Donation& way) {
    row.name->setText(text("%s捐献", getItemName(way.price.item_type)));
    addGloabItemToNode(row.price, way.price);
    row.brings->setText(text("行会资金+%s<br/>行会贡献+%s", way.funds, way.reward));
    // A limit of 0 means that there is none. With a limit of 3 and one donation made, the text is
    // "今日 1/3".
    row.times->setText(way.mostTimes ? text("今日 %s/%s", way.times, way.mostTimes) : "不限次数");
    row.btnDonate->grey = !way.can;
    // Donations that cost diamonds don't flash, even when they are possible.
    row.btnDonate->flash(way.can && !way.isForDiamonds());
    onClick<&GuildView::donate>(row.btnDonate, row.btnDonate, way);
  }
  /// Some news end with an invitation, in green words, to a red packet or to what another tab offers.
  void follow(const Event::GuildNews& news) {
    // Tabs count from 1 in the order of the window's list below: 3 is the commissions, 5 the boss.
    // Moving a tab there means changing these numbers too.
    const auto openTab = [](i64 tab) { TransportUtil::go(SYS_GUILD, tab); };
    if (news.rumor == GUILD_RED_PACKET_GIVEN) takeRedPacket();
    if (news.rumor == GUILD_TASK_TAKEN) openTab(3);
    if (news.rumor == GUILD_PRAYER) openTab(5);
  }
  void apply(W button, i64 guild) { request<c2s::apply_guild>(button, guild); }
  void donate(W button, Donation way) { request<c2s::guild_donate>(button, way.can, way.type); }
};
// The first is the badge of the whole window, the second that of its first tab.
constexpr i64 badge = 101350000, pageBadge = 101351000;
const View<GuildView> page;
// Empty if the player has a guild, otherwise the reason why not. The tabs use it as their check,
// and onFacts() to learn that the guild is gone.
std::string whyNoGuild() { return hasGuild(myself()).why; }
class GuildWindow : public TabView {
 public:
  GuildWindow() { listen<&GuildWindow::onFacts>(); }

 private:
  /// Once the player has left their guild, all tabs but the first are empty. The first offers other guilds.
  void onFacts(const Event::FactsChange&) {
    constexpr i64 offers = 1;
    // Runs at every change of facts, so a player without a guild is brought back to the first tab
    // each time.
    if (!whyNoGuild().empty()) selectPage(offers);
  }
};
// The badges of the skill and commission tabs repeat the numbers under which those views register
// theirs, and the views are named by their class names. Both must be changed together.
const TabWindow window{
    {.name = "GuildWindow", .sys_id = {SYS_GUILD}, .red_dot = badge},
    Frame::Window,
    "行    会",
    {{"行会", "GuildView", pageBadge},
     {.title = "技能", .view = "GuildSkillView", .red_dot = 101352000, .secondCheck = whyNoGuild},
     {.title = "委托", .view = "GuildTaskView", .red_dot = 101353000, .sys_id = {SYS_GUILD, 3}, .secondCheck = whyNoGuild},
     {.title = "守旗", .view = "GuildFlagView", .red_dot = 101354000, .secondCheck = whyNoGuild},
     {.title = "BOSS", .view = "GuildBossView", .red_dot = 101355000, .secondCheck = whyNoGuild}},
    madeOf<GuildWindow>};
/// Whether the page has something for the player: a guild that they can join, or something to do in their own.
bool invites(const PlayerFacts& who) {
  const Guild guild(who);
  // The || belongs to the first branch: with a guild, a donation or a red packet is enough;
  // without one, only the offers count.
  return guild.id ? guild.invitesToDonate() || canTakeRedPacket(who) : !guildsOnOffer(who).empty();
}
const Badges badges{[] { the<FactsController>().addBadge(pageBadge, [] { return invites(myself()); }); }};
}  // namespace
