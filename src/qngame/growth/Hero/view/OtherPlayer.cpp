/*
 * Shows another player's figure, level, fight and main equipment in a modal window. lookAtPlayer
 * opens it; updateView stores the id, sends a query and at once draws whatever RoleController
 * already holds. The answer arrives as a RoleInfoChange event, which draws again. The two buttons
 * lead to the magic weapon and zodiac views, fed from the same data, and are grey while it holds
 * none.
 */
#include "qngame/growth/Hero/OtherPlayer.h"

#include "core/ui/sample.h"
#include "qngame/growth/Fabao/messages.h"
#include "qngame/growth/ShengXiao/messages.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/character/RoleController.h"
#include "qngame/shared/common/Events.h"
#include "qngame/shared/item/EquipController.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/tips/TipController.h"

namespace {
/// Another player between the ten main pieces of their equipment, and the ways to their magic weapons and zodiac pieces.
class otherHeroBaseView : public BaseView {
  struct Cell {
    W icon, item_bg;
  };
  using Cells = RowList<Cell, Item>;  // an empty place holds an item that has only its `grid`
  struct {
    W none, known, playName, job, level, fight, roleImg, btnFabao, btnZodiac;
    Cells left, right;
  } ui = bound();
  i64 playerId = 0;
  Timer patience;

 public:
  otherHeroBaseView() {
    listen<&otherHeroBaseView::onRole, &otherHeroBaseView::onEnter, &otherHeroBaseView::onDay>();
    onClick<&otherHeroBaseView::showMagicWeapons>(ui.btnFabao);
    onClick<&otherHeroBaseView::showZodiac>(ui.btnZodiac);
    for (Cells* cells : {&ui.left, &ui.right}) {
      cells->onDraw([](Cell& cell, const Item& piece) {
        addGloabItemToNode(cell.icon, piece, {.noEnable = true, .not_showJob = true});
        // item_type is 0 in an empty place, so the cell names the part that belongs there. A worn
        // piece clears that name again.
        cell.item_bg->setText(piece.item_type ? "" : std::string(EQUIP_PART_NAME(piece.grid)));
      });
      cells->onClick([this](const Item& piece) {
        if (piece.item_type)
          the<TipController>().showItemCommTips(piece, {.hideboth = true, .packageData = worn(PACKAGE_TYPE_EQUIP_NORMAL)});
      });
    }
  }
  void updateView(const Open::otherHeroBaseView& how) {
    // Must be set before query() and show(), which both read it.
    playerId = how.playerId;
    query();
    show();
  }

 private:
  const Package& worn(PackageType package) const { return the<RoleController>().getTheNeedViewEquipData(playerId, package); }
  /// Requests what the player wears. A server that doesn't know them sends nothing.
  void query() {
    the<RoleController>().queryRole(playerId);
    constexpr double longest = 1;  // seconds
    // The hint appears only if no data has been drawn by then. If the answer comes later still,
    // show() hides the hint again.
    patience = after(longest, [this] { ui.none->setVisible(!ui.known->visible); });
  }
  void onRole(const Event::RoleInfoChange& e) {
    // Answers about other players raise the same event and are ignored.
    if (e.playerId == playerId) show();
  }
  void onEnter(const Event::EnterGameEnd&) { query(); }    // a lost connection makes the client forget what others wear
  void onDay(const Event::IsOtherDayChange&) { query(); }  // other players get stronger every day
  void show() {
    const auto look = the<RoleController>().dealTheNeedViewData(playerId);
    ui.known->setVisible(look.has_value());
    ui.none->setVisible(false);
    if (!look) return;
    ui.playName->setText(look->playerName);
    ui.job->setText(std::string(JOB_NAME(look->job)));
    ui.level->setText(getReqLevelStr(look->level));
    ui.fight->setText(std::to_string(look->fight));
    showRole(ui.roleImg, playerId);
    showPieces();
    // The click handlers test these grey flags, so they have to be set anew on each drawing.
    ui.btnFabao->grey = worn(PACKAGE_TYPE_MAGIC_WEAPON).empty();
    ui.btnZodiac->grey = worn(zodiacPackage(OfPlayer)).empty();
  }
  void showPieces() {
    std::vector<Item> sides[2];
    for (size_t i = 0; i < NORMAL_INDEX_TO_POSITION.size(); ++i) {
      const i64 position = NORMAL_INDEX_TO_POSITION[i];
      const auto piece = worn(PACKAGE_TYPE_EQUIP_NORMAL).find(position);
      const bool isWorn = piece != worn(PACKAGE_TYPE_EQUIP_NORMAL).end();
      // Even indexes go left and odd ones right: 0, 2, 4 on the left and 1, 3, 5 on the right. An
      // empty place still gets an item with its position, from which the cell finds the part's
      // name.
      sides[i % 2].push_back(isWorn ? piece->second : Item{.grid = position});
    }
    ui.left.show(sides[0]);
    ui.right.show(sides[1]);
  }
  void showMagicWeapons() {
    if (ui.btnFabao->grey) return refuse("暂无该玩家的法宝资料");
    open(Open::FabaoView{playerId});
  }
  void showZodiac() {
    const auto look = the<RoleController>().dealTheNeedViewData(playerId);
    // The job is needed below, so this also refuses when the player's data is unknown.
    if (!look || ui.btnZodiac->grey) return refuse("暂无该玩家的生肖资料");
    open(Open::ShengXiao{.packageData = worn(zodiacPackage(OfPlayer)), .job = look->job});
  }
};
const View<otherHeroBaseView> view{{.order = UI_ORDER_FRAME_CHILD, .style = Style::Modal}};
const Sample sample{Open::otherHeroBaseView{.playerId = 2002}};
}  // namespace

void lookAtPlayer(i64 playerId) {
  // Ignores id 0 and the player's own id.
  if (playerId && playerId != the<MainPlayData>().playerId) open(Open::otherHeroBaseView{playerId});
}
