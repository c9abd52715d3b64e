/*
 * Works out from one stored moment how many fireflies have come, and the deal that takes them.
 */
#include "qngame/ActManager/pages/FireflyJar/FireflyJar.h"

FireflyJar::FireflyJar(const Act& act) : seconds(act["seconds"].number()), size(act["size"].number()) {
  const i64 now = i64(act.player->now()), told = act.number(act.keys[Since]);
  since = told ? told : now - seconds * size;  // the first jar is a present
  const i64 come = std::max<i64>(0, now - since) / seconds;
  caught = std::min(come, size);
  if (!told) since = 0;
  // The new start keeps the part of an interval already waited: with 300 seconds for one, a start
  // of 1000 and now at 1950, three have come and the start becomes 1900, not 1950.
  take = {.operation = 1,
          .claim = claimOf(caught > 0, false),
          .goods = {{act["glow"].number(), caught}},
          .key = act.keys[Since],
          .value = told ? told + come * seconds : now / seconds * seconds};
}
