/*
 * Draws the windows of the dragon city war: a tabbed window with pages for the officers, the rules
 * and the prizes, and a separate panel of scores. The tabbed window sends the queries: for the
 * city and its ranking when it is built, and for the officers once the city's data has arrived.
 * The pages of officers and prizes, like the panel, keep no copy of the data; when an event comes,
 * they read LCZBController again and redraw as a whole. The objects at the end register the views,
 * and let one NPC open the tabbed window.
 */
#include "core/data/config.h"
#include "core/data/language.h"
#include "core/ui/controls.h"
#include "core/ui/format.h"
#include "core/ui/tabs.h"
#include "qngame/contests/Guild/Guild.h"
#include "qngame/contests/LCZB/LCZBController.h"
#include "qngame/contests/Rank/RankList.h"
#include "qngame/growth/Hero/OtherPlayer.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/GlobalController.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/world/Arrival.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"
#include "qngame/shared/world/ways.h"
#include "qngame/world/NpcView/messages.h"
#include "qngame/world/Scene/SceneController.h"

namespace {
using namespace LCZBConst;

/// The page of the dragon city: its lord and officers, and when the next war begins.
class LCZBView : public BaseView {
  struct Officer {
    W s_role, name, name_img;
  };
  struct {
    W s_guild_name, startTime, titlePos, btn_go;
    Officer roleBg1, roleBg2, roleBg3, roleBg4, roleBg5;
  } ui = bound();
  // Empty until setNextStartTime finds that the war is tonight; being set also marks that the
  // updates are already running.
  Timer countdown;

 public:
  LCZBView() {
    listen<&LCZBView::onSystem, &LCZBView::onRole, &LCZBView::onActivity, &LCZBView::onDay>();
    onClick<&LCZBView::go>(ui.btn_go);
    constexpr int medallion = 79918;
    ui.titlePos->loop(medallion);
  }
  // Can run at any time and repeatedly, since it rebuilds the whole page from the controller's
  // present data.
  void updateView() {
    ui.s_guild_name->setText(the<LCZBController>().getLcHHName());
    setNextStartTime();
    const auto officers = the<LCZBController>().getLCMemberInfo();
    // The order must match getLCMemberInfo, which is read by the same index: place 0 is the
    // lord's. The list must have an entry for each of the five places, with 0 where nobody holds
    // the office.
    const std::array places{&ui.roleBg1, &ui.roleBg2, &ui.roleBg3, &ui.roleBg4, &ui.roleBg5};
    for (size_t i = 0; i < places.size(); ++i) show(*places[i], officers[i], i);
    const bool isHeld = ask(Ask::getActIsOpen{war});
    ui.btn_go->grey = !isHeld;
    ui.btn_go->flash(isHeld);
  }

 private:
  /// Shows when the next war starts. On the evening itself, keeps the text up to date.
  void setNextStartTime() {
    const auto next = getNextDragonCityWar();
    ui.startTime->setText(next.text);
    ui.startTime->setColour(next.isClosed ? Color::RED : rgb(0x4fb317));
    // The timer calls this same method, so without the check of countdown each tick would start
    // one more timer.
    if (next.isTonight && !countdown) countdown = every(1, [this] { setNextStartTime(); });
  }
  // Draws one place in one of three states. With role 0 it is vacant: the default figure,
  // darkened, with name_img instead of a name. With a known look it shows the player. With a role
  // whose look is still missing, it shows neither a default body nor a name until a later update.
  static void show(Officer& place, i64 role, size_t position) {
    const auto& vacant = DEFAULT_ROLE[position];
    const bool isLord = position == 0;
    // The figures at positions 2 and 4 are mirrored, body and weapon alike; 0, 1 and 3 keep their
    // direction.
    const bool isRight = position == 2 || position == 4;
    // An empty look has two meanings, a vacant place or data still to come, so the branches below
    // have to test role as well.
    const auto look = role ? the<RoleController>().dealTheNeedViewData(role) : std::nullopt;
    RoleShow figure{.bodyId = vacant.bodyId, .weaponId = vacant.weaponId, .BodyFlip = isRight, .WeaponFlip = isRight};
    if (look) {
      figure.bodyId = bodyOf(*look);
      figure.sex = look->sex;
      if (!isLord) figure.weaponId = look->weaponId;  // each lord holds the same sword
    } else if (role) {
      // The server hasn't sent yet how this officer looks.
      figure.bodyId = 0;
      if (!isLord) figure.weaponId = 0;
    }
    addRoleShowOnView(place.s_role, figure);
    // Depends on role and not on look, so that an office which is held isn't darkened like a
    // vacant one while its data is on the way.
    place.s_role->shade = role ? SHADER_EFFECT_TYPE_NONE : SHADER_TYPE_DARD;
    place.s_role->clicked = [role] { lookAtPlayer(role); };
    place.name_img->setVisible(!role);
    place.name->setText(look ? look->playerName : "");
  }
  // Checks everything before it sends the request to join. A player without a guild is told the
  // reason and taken to where guilds are found, instead of to the war.
  void go() {
    // Asks again at the click, because the grey of the button only shows the state at the last
    // updateView.
    if (!ask(Ask::getActIsOpen{war})) return refuse("活动未开启");
    if (const Can can = hasGuild(myself()); !can) {
      constexpr i64 guilds = 13001;
      refuse(can);
      TransportUtil::jump(guilds);
      return;
    }
    send<c2s::join_cross_dragon_city>();
    ask(Ask::DelaySetAutoGJ{});  // the character fights as soon as it has arrived
    closeOnArrival();
  }
  void onSystem(const Event::SystemInfoChange& e) {
    if (e.type == SYSTEMDATA_TYPE_CROSS_DRAGON_CITY) updateView();
  }
  void onRole(const Event::RoleInfoChange&) { updateView(); }
  void onActivity(const Event::SYNC_ACTIVITY_STATUS&) { updateView(); }
  // The text of the next start and the state of the button depend on the date, so they are renewed
  // when the day changes.
  void onDay(const Event::IsOtherDayChange&) { updateView(); }
};
const View<LCZBView> lords;

/// The rules of the war: two pictures and their texts on each page.
class LCZBRuleView : public BaseView {
  struct Page {
    W picture1, picture2;
  };
  struct {
    RowList<Page, i64> pgv1;
    W btn_next, btn_back, img_circles;
    std::array<W, 4> title;
  } ui = bound();

 public:
  LCZBRuleView() {
    // The rows hold only indices from 0; the pictures are looked up when a page is drawn.
    ui.pgv1.onDraw([](Page& page, i64 index) {
      const auto& rule = RESULT_INFO[index];
      page.picture1->setPictureName(text("ui/jpg/lczb/longcheng_rule_%s.jpg", rule.pic1));
      page.picture2->setPictureName(text("ui/jpg/lczb/longcheng_rule_%s.jpg", rule.pic2));
    });
  }
  void updateView() {
    // Parentheses matter here: they make a list with one element per rule page, which iota then
    // numbers from 0. Braces would make a list holding that one number.
    List pages(std::size(RESULT_INFO));
    std::iota(pages.begin(), pages.end(), 0);
    ui.pgv1.show(std::move(pages));
    const bool several = std::size(RESULT_INFO) > 1;
    // With a single page there is nothing to turn, so the arrows and the page counter disappear
    // together.
    for (W w : {ui.btn_next, ui.btn_back, ui.img_circles}) w->setVisible(several);
    // Here page counts from 1, as the counter shows it, hence nth rather than the plain index used
    // for drawing. The parameter pages is their number, not the list above.
    bindPageButtons(ui.pgv1, ui.btn_back, ui.btn_next, AtEnds::Rest, [this](i64 page, i64 pages) {
      for (size_t i = 0; i < ui.title.size(); ++i) ui.title[i]->setText(lang(nth(RESULT_INFO, page).tips[i]));
      ui.img_circles->setText(text("%s/%s", page, pages));
    });
  }
};
const View<LCZBRuleView> rules;

/// The prizes of the war, and the best players of the last one.
class LCZBAwardView : public BaseView {
  struct Row {
    W name, picRank, labRank, award1, award2;
  };
  struct {
    AwardList lcAward1, lcAward2, lcAward3;
    RowList<Row, i64> listView;
  } ui = bound();

 public:
  LCZBAwardView() {
    listen<&LCZBAwardView::onSystem>();
    ui.listView.onDraw([](Row& row, i64 rank) { draw(row, rank); });
  }
  void updateView() {
    const std::array panels{&ui.lcAward1, &ui.lcAward2, &ui.lcAward3};
    for (size_t tier = 0; tier < panels.size(); ++tier) panels[tier]->show(asWorn(LCBZ_AWARD()[tier]));
    // Ten rows for the ranks 1 to 10, however many names are known.
    List ranks(10);
    std::iota(ranks.begin(), ranks.end(), 1);
    ui.listView.show(std::move(ranks));
  }

 private:
  // Fetches the names at each draw, so a redraw is enough to show new ones. While the list is
  // empty, each row shows the placeholder beside its prizes. GR_RANK_AWARD must give at least two
  // awards for each rank shown.
  static void draw(Row& row, i64 rank) {
    const auto names = the<LCZBController>().getRankNames();
    row.name->setText(text("<font color=%s>%s</font>", colourOfPlace(rank), names.empty() ? nobody : nth(names, rank)));
    showPlace(row.picRank, row.labRank, rank);
    const auto awards = GR_RANK_AWARD(rank);
    addGloabItemToNode(row.award1, awards[0]);
    addGloabItemToNode(row.award2, awards[1]);
  }
  void onSystem(const Event::SystemInfoChange& e) {
    if (e.type == SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA) updateView();
  }
};
const View<LCZBAwardView> awards;

// Frame of the three pages, which also requests the data they show. The officers can only be
// queried once their ids are known, so that query is repeated when the city's data arrives.
class LCZBBaseView : public TabView {
 public:
  LCZBBaseView() {
    listen<&LCZBBaseView::onDay, &LCZBBaseView::onSystem>();
    askForCity();
    // Covers officers already known to the controller; for the others, onSystem asks later.
    reqHzMemberInfo();
  }

 private:
  static void askForCity() {
    the<GlobalController>().querySystemInfo(SYSTEMDATA_TYPE_CROSS_DRAGON_CITY);
    the<GlobalController>().querySystemInfo(SYSTEMDATA_TYPE_DRAGON_CITY_URANK_DATA);
  }
  static void reqHzMemberInfo() {
    i64 mode = 401;
    for (const i64 officer : the<LCZBController>().getLCMemberInfo()) {
      if (officer) the<RoleController>().queryRole(officer, mode);
      // Counts vacant places too, so that a number stays tied to its position: for the officers 7,
      // 0, 9 the queries are 7 with 401 and 9 with 403.
      ++mode;
    }
  }
  void onDay(const Event::IsOtherDayChange&) { askForCity(); }
  void onSystem(const Event::SystemInfoChange& e) {
    if (e.type == SYSTEMDATA_TYPE_CROSS_DRAGON_CITY) reqHzMemberInfo();  // requests the officers whom the new data names
  }
};
const TabWindow window{{.name = "LCZBBaseView", .sys_id = {SYS_LCZB}},
                       Frame::Window,
                       "龙城争霸",
                       {{"城主", "LCZBView"}, {"规则", "LCZBRuleView"}, {"奖励", "LCZBAwardView"}},
                       madeOf<LCZBBaseView>};

/// The scores of guilds and players, shown while the player is in the city.
class mainLCZBPanel : public BaseView {
  struct Row {
    W order, name, score;
  };
  struct Flag {
    W name;
  };
  struct {
    // The number in each pair is the place shown in front of the name.
    RowList<Row, std::pair<i64, DragonCityRank>> guilds, players;
    RowList<Flag, i64> flags;  // the flags' numbers, from 1
    W notice;
  } ui = bound();
  // Holds the timer of the latest notice only.
  Timer fades;

 public:
  mainLCZBPanel() {
    listen<&mainLCZBPanel::onRanks, &mainLCZBPanel::onNews>();
    // One drawing function serves both lists, which is why isOwn compares an id with the player's
    // and the guild's.
    for (auto* list : {&ui.guilds, &ui.players})
      list->onDraw([](Row& row, const auto& entry) {
        row.order->setText(std::to_string(entry.first));
        row.name->setText(entry.second.name);
        row.name->setColour(isOwn(entry.second.id) ? Color::GREEN : Color::WHITE);
        row.score->setText(getFormatNum(entry.second.score));
      });
    ui.flags.onDraw([](Flag& row, i64 flag) {
      // The flag's number selects the entry in both LQ_TYPE and LQ_NAME, so the two tables must
      // keep the same order. The holder can be absent, and is tested before its name is read.
      const auto holder = the<LCZBController>().getQZHH(nth(LQ_TYPE, flag));
      row.name->setText(text("%s：%s　<font color=#3ce50e>前往</font>", nth(LQ_NAME, flag), holder ? holder->name : "无人占领"));
    });
    ui.flags.onClick([](i64 flag) { goTo(flag); });
  }
  void updateView() {
    // Keeps the first entries and numbers them from 1 in the order given, so the ranks must come
    // sorted: of five guilds with a limit of 3, the first three become 1, 2 and 3.
    const auto numbered = [](const std::vector<DragonCityRank>& ranks, size_t most) {
      std::vector<std::pair<i64, DragonCityRank>> rows;
      for (auto& rank : ranks)
        if (rows.size() < most) rows.emplace_back(std::ssize(rows) + 1, rank);
      return rows;
    };
    ui.guilds.show(numbered(the<LCZBController>().getHHRankInfo(), 3));
    ui.players.show(numbered(the<LCZBController>().getGrRankInfo(), 10));
    ui.flags.show({1, 2, 3});
  }

 private:
  static bool isOwn(i64 id) { return id == the<MainPlayData>().playerId || id == ask(Ask::getUserGuildID{}); }
  // Looks up where the flag stands in the city's rows of BossPosition, by the same id that names
  // its holder. Without such a row the click does nothing.
  static void goTo(i64 flag) {
    const auto places = table<BossPosition>().group(city);
    const auto place = std::ranges::find(places, nth(LQ_TYPE, flag), &BossPosition::monsterId);
    if (place == places.end()) return;
    constexpr i64 cellsAway = 2;  // otherwise the flag's cloth would cover the player
    the<SceneController>().orderToFight(city, {place->x, place->y}, cellsAway);
  }
  void onRanks(const Event::DragonCityRanks&) { updateView(); }
  void onNews(const Event::DragonCityNews& e) {
    ui.notice->setText(e.text);
    fades = after(4, [this] { ui.notice->setText(""); });
  }
};
const View<mainLCZBPanel> panel{{.order = UI_ORDER_MAIN, .style = Style::None}};
constexpr i64 captainOfTheGuard = 10104;
// The comparison comes first, so talking to another NPC doesn't open the window.
const NpcSpeaker captain{[](i64 npc) { return npc == captainOfTheGuard && the<ViewManager>().open("LCZBBaseView"); }};
// Gives the reason why the system is closed to the player, and an empty text for other NPCs.
const Doorkeeper door{[](i64 npc) { return npc == captainOfTheGuard ? TransportUtil::is_open_sys(SYS_LCZB).why : ""; }};
}  // namespace
