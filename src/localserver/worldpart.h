#pragma once
#include "core/path/mapgrid.h"
#include "localserver/gameserver.h"

struct Being;
struct WorldState;
struct Whereabouts;

/// The base of all classes that work on the player's map: its state, and questions about places and beings on it.
class WorldPart {
 public:
  explicit WorldPart(Session& session);

 protected:
  template <class M> void tell(const M& m) { session.send(m); }  // sends the client a message
  Being* find(i64 id) const;                                     // null: gone
  bool hasStatus(i64 role_id, i64 status) const;
  bool isFree(MapCell c) const;   // whether the ground can be walked on
  bool isTaken(MapCell c) const;  // whether the player or somebody else stands there
  bool canWalk(MapCell from, MapCell to) const;
  MapCell nextCorner(MapCell from, MapCell to) const;  // the end of the first straight stretch of the way
  MapCell freeNear(MapCell c, i64 within) const;
  double soon(double least, double most) const;  // a random moment, so many seconds from now
  Session& session;
  WorldState& state;
  Whereabouts& whereabouts;
};
