/*
 * Shows pages that advertise another part of the game and have a button that leads there. Nothing
 * is bought or claimed on them, so their states never turn red and mostly carry little or nothing:
 * Entrance is empty, HuntShowcase points to a table entry, and HuntedBosses holds the bosses that
 * suit the player. The pages take the rest from the act's table when they are shown, and the
 * buttons pass a link to leadTo.
 */
#include "qngame/events/ActManager/ActPage.h"
#include "qngame/growth/Herohuanhuo/HeroSkins.h"
#include "qngame/shared/character/CharacterData.h"
#include "qngame/shared/character/PrizeFigure.h"
#include "qngame/shared/common/FeatureQuestions.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"
#include "qngame/shared/world/WorldData.h"

/// Pages that only lead to other parts of the game.
namespace {
// The state of pages that depend on nothing but their table. Two of them are always equal, so
// comparing them never reports a change.
struct Entrance {
  explicit Entrance(const Act&) {}
  bool isRed(const Act&) const { return false; }
  bool operator==(const Entrance&) const = default;
};

// The link depends on whether the server was ever merged: any count but 0 picks the first. Both
// hunt pages call this at the press rather than when they are built, so they use the count of that
// moment.
i64 linkToTheHunt() {
  constexpr i64 onMergedServers = 86000101, otherwise = 35000027;
  return the<GameData>().getServerMergetCnt() ? onMergedServers : otherwise;
}

// The list must rise by level, because HuntedBosses counts the bosses up to the player's level and
// uses that count as a position in it.
constexpr i64 huntedBosses[] = {1050200, 1060200, 1090200, 1100200, 1130200, 1140200, 1150200, 1180200, 1210200, 1230200, 1270200, 1300200,
                                1330200, 1360200, 1390200, 1410200, 1430200, 1450200, 1460200, 1490200, 1510200, 1520200, 1560200};
struct HuntedBosses {
  std::vector<i64> near;
  /// Finds the three of these bosses that suit the player's level best, the weakest first: usually two that aren't above that
  /// level, and the next one.
  explicit HuntedBosses(const Act& act) {
    constexpr i64 shown = 3;
    const i64 level = act.player->character(OfPlayer).level;
    const i64 weaker = std::ranges::count_if(huntedBosses, [level](i64 boss) { return getMonster(boss)->level <= level; });
    // If 10 bosses aren't above the level, first is 8, and the bosses at 8, 9 and 10 are shown:
    // two within reach and the next. At the ends the window is held inside the list: a count of 0
    // gives 0, and all 23 give 20 instead of 21, so three are shown there too.
    const i64 first = within(weaker - (shown - 1), 0, std::max<i64>(0, std::ssize(huntedBosses) - shown));
    for (i64 i = first; i < std::min<i64>(std::ssize(huntedBosses), first + shown); ++i) near.push_back(huntedBosses[i]);
  }
  bool isRed(const Act&) const { return false; }
  bool operator==(const HuntedBosses&) const = default;
};
/// Leads to the bosses while the whole server has a celebration.
class ActTypeQFKH : public ActPage<HuntedBosses> {
  struct Boss {
    W head, name;
  };
  struct {
    RowList<Boss, i64> bosses;
    W btn_tiaozhan;
  } ui = bound();

 public:
  ActTypeQFKH() {
    ui.btn_tiaozhan->clicked = [this] { leadTo(toBossHall); };
    ui.bosses.onDraw([](Boss& row, i64 boss) {
      const auto monster = getMonster(boss);
      row.head->setPictureName(getMonsterBigIcon(boss));
      row.name->setText(text("Lv.%s  %s", monster->level, monster->name));
    });
  }

 private:
  // As a member with an initializer, the way is ready before the constructor's body runs. The
  // button's press and its display in show share it.
  const std::string toBossHall = TransportUtil::wayTo(SYS_JIZHANBOSS, 1);
  void show(const HuntedBosses& now) override {
    ui.bosses.show(now.near);
    showWay(ui.btn_tiaozhan, toBossHall);
  }
};

/// Leads to the siege of the royal city.
class ActTypeHCZB : public ActPage<Entrance> {
  struct Conf {
    List prize_item, prize_num;
    std::optional<std::string> bg;
  };
  struct {
    W bgPic, king, weapon, btnGo;
    std::array<W, 3> item_base_;
  } ui = bound();
  const std::string toTheSiege = TransportUtil::wayTo(SYS_SHACHENG, 1);

 public:
  ActTypeHCZB() {
    constexpr i64 weaponShow = 101000002;
    addEffect(ui.weapon, weaponShow, {.scale = 0.8f});
    ui.btnGo->clicked = [this] { leadTo(toTheSiege); };
  }

 private:
  void show(const Entrance&) override {
    // If the table has an entry at 1, that entry is read as the Conf; if not, the table itself is.
    const Value& first = (*getAct().conf)[1];  // the table may have this page's entry within a list
    const auto& conf = literal<Conf>(first ? first : *getAct().conf);
    // An empty name means that nobody is king yet, and the page then says that the place is
    // vacant.
    const Written king = ask(Ask::getFirstKingName{});
    ui.king->setText(king.empty() ? "虚位以待" : king);
    showWay(ui.btnGo, toTheSiege);
    // Places beyond the end of the prize list are left as they are, and a prize without a number
    // counts as one piece.
    for (size_t i = 0; i < ui.item_base_.size(); ++i)
      if (i < conf.prize_item.size())
        addGloabItemToNode(ui.item_base_[i], itemOf({conf.prize_item[i], valueAt(conf.prize_num, i, 1)}),
                           {.bgPath = "common_item_high_bg_8.png"});
    // Without a bg in the table, the picture that the page already has stays.
    if (conf.bg) ui.bgPic->setPictureName(*conf.bg);
  }
};

/// Leads to the treasure hunt while it brings twice the prizes.
struct HuntShowcase {
  struct Conf {
    std::string pic_text_bottom;
    i64 effect_item_type;
  };
  // Points to the table's entry instead of copying it, so two showcases are equal only if they
  // have the same entry, not merely equal contents.
  const Conf* conf;
  explicit HuntShowcase(const Act& act) : conf(&literal<Conf>(act.staged("x_cfg"))) {}
  bool isRed(const Act&) const { return false; }
  bool operator==(const HuntShowcase&) const = default;
};
/// The page 双倍寻宝.
class ActSubType_117 : public ActPage<HuntShowcase> {
  struct {
    W roleNode, view_txt_2, btnGet;
  } ui = bound();

 public:
  ActSubType_117() {
    ui.btnGet->clicked = [this] { leadTo(linkToTheHunt()); };
  }

 private:
  void show(const HuntShowcase& now) override {
    showFigure(ui.roleNode, {.item_type = now.conf->effect_item_type});
    ui.view_txt_2->setPictureName(now.conf->pic_text_bottom);
  }
};

/// Leads to the treasure hunt. A figure wears some of its prizes.
class ActSubType_26 : public ActPage<Entrance> {
  struct Conf {
    List itemtypes, itemnums;
    i64 body_item, weapen_item;
  };
  struct {
    std::array<W, 3> showItem;
    W roleNode, btnGet;
  } ui = bound();

 public:
  ActSubType_26() {
    ui.btnGet->clicked = [this] { leadTo(linkToTheHunt()); };
  }

 private:
  // Finds the look for an item: a skin gives the one for the player's job; other items are first
  // turned into the piece that this player would wear, whose row has the animation. An item
  // without a row gives 0.
  static i64 lookOf(i64 item) {
    if (const auto skin = skinOfItem(item)) return skin->lookFor(the<MainPlayData>().job);
    const i64 asPlayerWearsIt = getMainPlayerEquip(item);
    const auto row = getItemData(asPlayerWearsIt);
    return row ? row->animation : 0;
  }
  void show(const Entrance&) override {
    const auto& conf = literal<Conf>(*getAct().conf);
    // Ends with the shorter of the two lists, so a table with more than three items shows its
    // first three.
    for (size_t i = 0; i < ui.showItem.size() && i < conf.itemtypes.size(); ++i)
      addGloabItemToNode(ui.showItem[i], itemOf({conf.itemtypes[i], valueAt(conf.itemnums, i, 1)}), {.bgPath = ""});
    // The figure wears the body and weapon from the table but has the player's own sex, just as
    // lookOf goes by the player's job.
    addRoleShowOnView(ui.roleNode,
                      {.bodyId = lookOf(conf.body_item), .weaponId = lookOf(conf.weapen_item), .sex = the<MainPlayData>().sex});
  }
};
const ActView<ActSubType_26> model;
const ActView<ActTypeQFKH> carnival;
const ActView<ActTypeHCZB> siege;
const ActView<ActSubType_117> hunt;
}  // namespace
