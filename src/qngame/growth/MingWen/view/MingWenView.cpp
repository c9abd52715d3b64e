/*
 * Shows the inscriptions in the worn pieces of the player or the hero and lets the user inlay,
 * remove or look for them. One snapshot, now, feeds the page: refresh builds a new one, drops it
 * if nothing has changed, and otherwise redraws the pieces, the suits and the chosen piece.
 * Selecting a piece fills the list of holes, and a click on a hole leads to a tip or to the bag.
 * Requests change nothing on the page themselves; their result appears when a FactsChange event
 * brings different facts.
 */
#include <set>

#include "core/data/language.h"
#include "core/ui/tabs.h"
#include "qngame/growth/MingWen/MingWenController.h"
#include "qngame/growth/MingWen/suitText.h"
#include "qngame/shared/character/FightValue.h"
#include "qngame/shared/growth/GrowthPage.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemAttributes.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/tips/TipController.h"
#include "qngame/shared/world/LinkButton.h"
#include "qngame/shared/world/TransportUtil.h"

namespace {
using namespace MingWenConst;
using Hole = Inscriptions::Hole;

/// The holes in the worn pieces of the player or the hero, and what the inscriptions in them give.
class MingWenView : public BaseView {
  struct Row {
    W self, icon, lab_name;
    std::array<W, POSNUM> mwNode_;
  };
  struct Place {
    W self, icon, lock, lab_req, img_th, add;
  };
  struct {
    W lab_title2, equipBg, btnPutoff, btn_getWay, btn_help, lab_noEquip, title1, suits, fightbg;
    RowList<Row, i64> list1;
    RowList<Place, Hole> holes;
  } ui = bound();
  const InscriptionKind& kind;
  // Empty until the first refresh, and emptied by updateView to force a redraw. The list callbacks
  // read it without a check, so no row may be shown before it is filled.
  std::optional<Inscriptions> now;

 public:
  explicit MingWenView(bool hero) : kind(hero ? ofHero : ofRole) {
    using Me = MingWenView;
    listen<&Me::onFacts>();
    onClick<&Me::takeAllOff>(ui.btnPutoff);
    onClick<&Me::leadToSources>(ui.btn_getWay);
    ui.btn_help->clicked = [] { the<TipController>().showTextTips(lang(590)); };
    ui.lab_title2->setText(kind.hero ? "英雄装备列表" : "主角装备列表");
    ui.list1.onDraw([this](Row& row, i64 index) { drawPiece(row, pieceAt(index)); });
    ui.list1.onSelect([this](i64) { showChosen(); });
    ui.holes.onDraw([this](Place& place, const Hole& hole) { drawHole(place, hole); });
    ui.holes.onClick([this](const Hole& hole) { touch(hole); });
  }
  // Forgets the old snapshot first, so that refresh can't return early. Then it selects a piece
  // for which something can be done, and scrolls to it.
  void updateView() {
    now.reset();
    refresh();
    if (now->all.empty()) return;
    ui.list1.selectFirst([this](i64 index) { return pieceAt(index).canDo; });
    ui.list1.scrollTo(ui.list1.indexOf(*ui.list1.selected()));
  }

 private:
  void onFacts(const Event::FactsChange&) { refresh(); }
  // The index must come from now->all, since the result of the search is dereferenced without a
  // check. The reference lasts until refresh replaces the snapshot.
  const Inscriptions::Piece& pieceAt(i64 index) const { return *std::ranges::find(now->all, index, &Inscriptions::Piece::index); }
  const Inscriptions::Piece* chosen() const { return ui.list1.selected() ? &pieceAt(*ui.list1.selected()) : nullptr; }
  void refresh() {
    Inscriptions fresh({myself(), kind.hero}, kind);
    if (now && *now == fresh) return;
    // The new snapshot must be in place before the lists are shown, because their draw callbacks
    // read it.
    now.emplace(std::move(fresh));
    std::vector<i64> indexes;
    for (auto& piece : now->all) indexes.push_back(piece.index);
    ui.list1.show(indexes);
    const bool isDressed = !now->all.empty();
    const bool isInscribed = !now->inHoles.empty();
    ui.btn_getWay->setVisible(!isInscribed);
    showWay(ui.btn_getWay, wayToSources());
    ui.title1->setVisible(isDressed && isInscribed);
    const std::string whereToFind = text("还未镶嵌铭文字，%s可获得", kind.hero ? "击杀Boss" : "藏宝图挖宝");
    ui.lab_noEquip->setText(!isDressed ? "请先穿戴普通装备" : isInscribed ? "" : whereToFind);
    showSuits();
    showChosen();
  }
  void drawPiece(Row& row, const Inscriptions::Piece& piece) {
    addGloabItemToNode(row.icon, piece.worn, {.noEnable = true});
    row.lab_name->setText(text("%s铭文", EQUIP_PART_NAME(piece.index)));
    for (auto& hole : piece.holes) {
      // Holes are numbered from 1, as nth expects. The icon stays hidden for a closed hole and for
      // an empty one.
      const W icon = nth(row.mwNode_, hole.hole);
      icon->setVisible(hole.open && hole.item.item_type);
      icon->setPictureName(std::string(getItemIcon(hole.item.item_type)));
    }
    row.self->redDot = piece.canDo;
  }
  void showChosen() {
    const auto* piece = chosen();
    addGloabItemToNode(ui.equipBg, piece ? piece->worn : Item{}, {.noEnable = true});
    ui.holes.show(piece ? piece->holes : std::vector<Hole>());
    ui.btnPutoff->grey = !canTakeAllOff();
  }
  void drawHole(Place& place, const Hole& hole) {
    // chosen() can't be null here, since showChosen fills the list of holes only from a chosen
    // piece.
    const auto& holes = chosen()->holes;
    const bool waitsForLevel = !hole.open && hole.hole != SPA_POS;  // inscriptions open the special hole, not a level
    // Only the first closed hole tells its level: with holes 1 and 2 open and the ordinary holes 3
    // and 4 closed, just 3 shows it. The search finds a hole because it runs only if this one is
    // closed.
    const bool opensNext = waitsForLevel && std::ranges::find(holes, false, &Hole::open)->hole == hole.hole;
    const bool has = hole.open && hole.item.item_type;
    addGloabItemToNode(place.icon, has ? hole.item : Item{}, {.noEnable = true, .showName = has});
    place.lock->setVisible(!hole.open);
    place.lab_req->setText(opensNext ? text("%s解锁", getReqLevelStr(hole.req_level)) : "");
    place.add->setVisible(hole.open && !has);
    place.img_th->setVisible(has && hole.better);
    place.self->redDot = hole.better;
  }
  /// Says what opens a closed hole, shows the tip of its inscription, or lets the player choose one for it.
  void touch(const Hole& hole) {
    // Copied, like the hole's number below, because the callbacks run later, when the selection
    // and the snapshot may have changed.
    const i64 equip = chosen()->index;
    auto& tips = the<TipController>();
    if (!hole.open)
      return tips.showTip(hole.hole == SPA_POS ? text("再镶嵌%s个%s铭文解锁", hole.need, ColorName(hole.quality))
                                               : text("%s解锁", getReqLevelStr(hole.req_level)));
    // An inscription that could be replaced by a better one skips this tip, so the click opens the
    // choice, as for an empty hole.
    if (hole.item.item_type && !hole.better)
      return tips.showItemCommTips(
          hole.item,
          {.showOneBtn = true, .rightBtnTxt = "卸  下", .rightCallBack = guard([this, equip, n = hole.hole] { takeOff(equip, n); })});
    constexpr size_t leastPlaces = 15;
    the<BagController>().OpenSmallBag({.title = "选择铭文",
                                       .titlePath = "ui/title/minwenSelect.png",
                                       .descStr = "选择需要镌刻的铭文",
                                       .itemDatas = now->bag,
                                       .capacity = leastPlaces,
                                       .clickFunc = guard([this, equip, n = hole.hole](const Item& item) {
                                         if (const Can can = the<BagController>().checkUseLevel(item.item_type); !can) return refuse(can);
                                         sendFor<c2s::inlaid_mwzb, c2s::inlaid_hero_mwzb>(kind.hero, equip, n, item.item_id);
                                       })});
  }
  void takeOff(i64 equip, i64 hole) { sendFor<c2s::dismount_mwzb, c2s::dismount_hero_mwzb>(kind.hero, equip, hole); }
  // A text makes a Can that refuses with this reason, and an empty one permits. It greys the
  // button in showChosen and answers the press in takeAllOff.
  Can canTakeAllOff() const {
    const auto* piece = chosen();
    if (!piece || std::ranges::none_of(piece->holes, [](auto& hole) { return hole.item.item_type; })) return "没有铭文可卸下";
    return {};
  }
  void takeAllOff() {
    if (const Can can = canTakeAllOff(); !can) return refuse(can);
    sendFor<c2s::one_key_dismount_mwzb, c2s::one_key_hero_dismount>(kind.hero, chosen()->index);
  }
  std::string wayToSources() const { return kind.hero ? TransportUtil::wayTo(SYS_JIZHANBOSS) : TransportUtil::wayTo(SYS_JIZHANBOSS, 4); }
  void leadToSources() { TransportUtil::leave(getWindow(), wayToSources()); }
  /// Shows what the suits of the inlaid inscriptions give, and the combat power of all inscriptions and suits.
  void showSuits() {
    // Ordered by quality, then by type. Several inscriptions of one suit give a single entry, so
    // the suit's bonuses are counted once.
    struct Suit {
      i64 quality, type;
      auto operator<=>(const Suit&) const = default;
    };
    std::set<Suit> suits;  // the lowest quality first
    const int job = int(characterOf(kind.hero).job);
    i64 power = 0;
    for (auto& item : now->inlaid) {
      suits.insert({getMWPZByItemType(item.item_type), getMWSuitTypeByItemType(item.item_type)});
      for (i64 id : getItemAttributes(item.item_type)) power += fightCapacity(id, job);
    }
    std::string words;
    for (auto& suit : suits) {
      words += getMWSuitName(getMWSuitData().at(suit.type), now->inlaid) + "<br/>";
      for (auto& row : getMingWenSuitConf(suit.type)) {
        // Levels add up: if a suit has levels at 2, 4 and 6 and four of its inscriptions are
        // inlaid, the first two are coloured as reached and both add their power, while the third
        // is only listed.
        const bool isReached = now->countOf(suit.type) >= row.req_num;
        words += lineOf(row, isReached);
        if (isReached) power += fightCapacity(row.attr_id, job);
      }
    }
    ui.suits->child("text").setText(words);
    ui.fightbg->own<widgetFightValue>().updateFight({.showFightValue = power});
  }
  std::string lineOf(const MingWenSuitData& row, bool isReached) const {
    constexpr size_t perLine = 1;
    // The font tag closes before the attributes, so getSuitAttr needs the colour as well to make
    // the whole line look alike.
    const std::string_view colour = isReached ? "#dfb304" : "#6C6C6C";
    const int job = int(characterOf(kind.hero).job);
    return text("<font color=%s>%s字铭文：</font>%s<br/>", colour, row.req_num, getSuitAttr(row.attr_id, job, colour, perLine));
  }
};
const View<MingWenView, OfPlayer> role;
const View<MingWenView, OfHero> hero{{.name = "HeroMingWenView", .layout = "MingWenView"}};

// clang-format off
const TabWindow windows[] = {
    {{.name = "MingWenMainPage"}, Frame::Tabs, "", {
        {"铭文", "MingWenView", 100061310},
        {"合成", "MingWenHeChengView"},
        {"预览", "MingWenPreView"}}},
    {{.name = "MingWenHeroPage"}, Frame::Tabs, "", {
        {"铭文", "HeroMingWenView", 100062310},
        {"合成", "HeroMingWenHeChengView"},
        {"预览", "HeroMingWenPreView"}}},
};
// clang-format on
}  // namespace
