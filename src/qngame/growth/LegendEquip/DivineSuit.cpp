/*
 * Builds one step for each listed place of a divine suit, from the worn piece or, where none is
 * worn, from the wearer's first-level piece, whose step is refused.
 */
#include "qngame/growth/LegendEquip/DivineSuit.h"

#include "qngame/growth/LegendEquip/messages.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/world/TransportUtil.h"

static const HudOffer offer{BUTTON_SHENZHUANG, SYS_LEGEND_EQUIP, "神装"};

DivineSuit::DivineSuit(const Grower& who, const Kind& kind) {
  for (i64 place : kind.places) {
    if (!place) break;  // the list ends here
    const auto worn = who.worn(kind.package, place);
    const Wearer wearer = kind.areGuardians ? Wearer() : who.wearer();  // guardians fit any job
    const Item item = worn ? *worn : Item{.item_type = getTheLegendEquipIdByRules(kind.sort, place, 1, wearer), .grid = place};
    const auto upgrade = getItemUpgradeData(item.item_type);
    // An empty place, or a worn piece without an upgrade row, keeps its own type as the result.
    const i64 raised = worn && upgrade ? upgrade->target_itemtype : item.item_type;
    Piece piece{stepOfPiece(who, item), item, raised};
    if (!worn) piece.refuses("尚未获得");
    steps.push_back(std::move(piece));
  }
}
