#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"

struct Being;
struct WorldState;
struct Whereabouts;

/// What all have at hand who work on a player's map: the map as it is, and who is there.
class WorldPart {
 public:
  explicit WorldPart(Session& session);

 protected:
  template <class M> void tell(const M& m) { session.send(m); }
  Being* find(i64 id) const;  // null: gone
  bool hasStatus(i64 role_id, i64 status) const;
  bool isFree(MapCell c) const;
  bool isTaken(MapCell c) const;
  bool canWalk(MapCell from, MapCell to) const;
  MapCell wayTo(MapCell from, MapCell to) const;  // straight on from there, up to where the way around walls turns
  MapCell freeNear(MapCell c, i64 within) const;
  double soon(double from, double to) const;
  Session& session;
  WorldState& state;
  Whereabouts& stay;
};
