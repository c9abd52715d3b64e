/*
 * Opens a view for the first piece worn on a sign and for each rise of the suit, for the player
 * and the hero separately. The bag's synchronisation fills known without showing anything; later
 * additions are compared with it, so it has to come first.
 */
#include "qngame/growth/ShengXiao/ShengXiaoController.h"

#include "core/ui/view.h"
#include "qngame/shared/item/BagController.h"
#include "qngame/shared/item/WornSuit.h"

static const Controller<ShengXiaoController> controller{205};

ShengXiaoController::ShengXiaoController() { listen<&ShengXiaoController::onBag, &ShengXiaoController::onItems>(); }

static bool isZodiac(PackageType package) { return package == zodiacPackage(OfPlayer) || package == zodiacPackage(OfHero); }
// Gives 0 without a suit, so that any suit ranks above none.
i64 ShengXiaoController::suitOf(bool hero) {
  const auto suit = WornSuit(the<BagController>().getItemDatasByPackageType(zodiacPackage(hero)), zodiacSigns).suit(characterOf(hero).job);
  return suit ? suit->id : 0;
}
/// After the login, notes what is worn already, so that it isn't celebrated.
void ShengXiaoController::onBag(const Event::BagMoudel_SynchroEnd& e) {
  if (!isZodiac(e.package_type)) return;
  const bool hero = isHeroPackage(e.package_type);
  known[hero] = {{}, suitOf(hero)};
  for (auto& [sign, piece] : the<BagController>().getItemDatasByPackageType(e.package_type)) known[hero].signs.insert(sign);
}
void ShengXiaoController::onItems(const Event::UpdateItemEnd& e) {
  if (!isZodiac(e.package_type)) return;
  const bool hero = isHeroPackage(e.package_type);
  for (auto& item : e.items) {
    const bool isOnSign = item.grid >= 1 && item.grid <= zodiacSigns;
    if (item.type != ITEM_INFO_ADD || !isOnSign) continue;
    const bool isFirst = known[hero].signs.insert(item.grid).second;
    if (isFirst) open(Open::ShengXiao{.hero = hero, .newSign = item.grid});
  }
  const i64 suit = suitOf(hero);
  // Taking a piece off lowers suitOf() but not known, so putting it on again celebrates nothing.
  if (suit <= known[hero].suit) return;
  known[hero].suit = suit;
  // Matches ShengXiao::updateView(), which waits 0.3 and flies 0.5; change them together.
  constexpr double flight = 0.8;  // seconds until the last piece has flown to its sign
  celebration = after(flight, [suit, hero] {
    open(Open::ShengXiaoActive{.suittype = suit / idsOfSuitType, .suitlv = suit % idsOfSuitType, .hero = hero});
  });
}
