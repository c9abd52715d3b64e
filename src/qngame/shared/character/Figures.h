#pragma once
#include "core/path/mapgrid.h"
#include "core/ui/widget.h"

/// Models, effects, and people in their clothes on a widget. Positions are measured from the widget's middle, to the right and down. All of
/// these are marks of the widget: they take no touches and end with it.

enum class Actions { Stand, Walk, Attack, Die };

class Brush;
struct ModelHow {
  float x = 0, y = 0, scale = 1;
  Direction direction = DIRECTION_DOWN;
  Actions action = Actions::Stand;
  double age = 0;                // seconds since the action began, which decide about steps and moving pictures
  i64 weaponId = 0, wingId = 0;  // what a person carries
  i64 rideId = 0;                // the mount on which a person sits
  bool standsOut = false;        // has a light rim, as the player's own figure has
};
constexpr i64 plainBody(i64 look) { return 2050050 + look / 10 * 100 + look % 10; }  // a person without clothes; look is job * 10 + sex
/// The look of clothes on a person of that sex: tables have one number for both sexes. job: the wearer's, for clothes that all jobs may
/// choose.
constexpr i64 lookOfClothes(i64 clothes, i64 sex, i64 job = 0) {
  constexpr i64 kind = 102;  // 102JNNS: J is the job, S the sex
  if (clothes / 10000 != kind) return clothes;
  const bool hasSex = clothes % 10 != 0;
  const i64 look = job ? kind * 10000 + job * 1000 + clothes % 1000 : clothes;
  return hasSex ? look : look + sex;
}
/// The side of the square in which the pictures of a look are drawn on the map, so that they keep their size; 0 if the look has no
/// pictures. It is the same for all people, whatever they wear.
float sideOfPictures(i64 look);
/// Draws a model into a square at the brush's origin, for code that draws many of them.
void drawModel(Brush& brush, i64 look, float side, const ModelHow& how);
/// A monster, an NPC, a pet or a person by its look. A widget has only one model: the next one takes its place.
class Model {
 public:
  explicit Model(Widget& node) : node(node) {}
  void show(i64 look, const ModelHow& how = {});  // shows nothing for a look without a drawing, such as 0
  void act(Actions action, Direction direction);
  void destroy();

 private:
  Widget& node;
  i64 look = 0;
  ModelHow how;
};
inline Model& addModelInWidget(W node, i64 look, const ModelHow& how = {}) {
  auto& model = node->own<Model>();
  model.show(look, how);
  return model;
}

/// The sound with which a being falls. Beings of one kind share some sounds, of which `variant` chooses one.
std::string cryOf(i64 look, i64 variant);

struct EffectHow {
  float x = 0, y = 0, scale = 1;
  int z = 1;  // effects with a larger z are in front; below 0: behind the widget
  bool once = false, flipx = false;
  bool add = false;  // drawn as light, which brightens what lies behind it
  /// Moves the picture of a look by that many of its own pixels.
  float pictureX = 0, pictureY = 0;
  std::function<void()> callback{};  // runs when the effect has played once
};

/// How to show effectOfWorn(): the picture of a weapon is painted where people hold it.
inline EffectHow howWornPieceStands(i64 position) {
  return position == POSITION_WEAPON ? EffectHow{.pictureX = 300, .pictureY = 100} : EffectHow();
}
/// Shows an effect by its number. A lasting effect shows only once on a widget. An effect that ends may begin again while it still plays.
Widget& addEffect(W node, i64 effect, const EffectHow& how = {});
void removeEffect(W node, i64 effect);
bool hasPictures(i64 effect);  // whether the effect has pictures; otherwise something else is drawn
/// The effect if it has pictures, otherwise 0, which is no effect. For lights, as in loop(ifPictured(glow)): what is drawn for an effect
/// without pictures would cover the thing on which the light should fall.
inline int ifPictured(int effect) { return hasPictures(effect) ? effect : 0; }
/// Draws a figure, or what stands in for an effect without pictures. Returns false if the effect has pictures, or is unknown.
bool drawEffect(Brush& brush, const Widget& mark);
/// The effects that show a look: on and on, or once at its entrance.
constexpr i64 showEffectOf(i64 look) { return look + 100'000'000; }
constexpr i64 enterEffectOf(i64 look) { return look + 200'000'000; }
/// The effect that shows a weapon or clothes without a person; 0 if they have no look. howWornPieceStands() brings it to the middle.
i64 effectOfWorn(i64 item_type, i64 sex);
/// Shows a mount or a pet.
inline void addMountShow(W node, i64 look, const EffectHow& how = {}) {
  if (look > 0) addEffect(node, showEffectOf(look), how);
}

/// A look makes its entrance and is then shown on and on. A widget has one such show: the next one ends it.
void addShowTimeAct(W node, i64 look, const EffectHow& how = {});

/// Pictures of people: look is job * 10 + sex.
inline std::string getRoleIconPath(i64 look = 11) { return text("main_head_%s.png", look); }
inline std::string getRoleBustPath(i64 look = 11) { return text("ui/jpg/role_bust/bsx_%s.jpg", look); }
void setAvatar(W picture, i64 avatar);

/// A person, by the looks of what they wear; 0: nothing.
struct RoleShow {
  i64 bodyId = 0, weaponId = 0, wingId = 0;
  i64 dl = 0, dp = 0;                         // dl: hat; dp: shield
  i64 mj = 0, pf = 0, longwenId = 0;          // mj: face; pf: back; longwenId: dragon pattern
  i64 rexueMJ = 0, rexueLG = 0, rexueZQ = 0;  // hot-blood pieces; rexueMJ: face; rexueLG: crown; rexueZQ: banner
  i64 sex = 0, job = 0;                       // job 0: that of the clothes
  bool BodyFlip = false, WeaponFlip = false, ZhanQiFlip = false;
  float offx = 0, offy = 0, scale = 1;
};
/// Shows a player or hero in their clothes; nothing until the server has sent how they look.
void showRole(W node, i64 playerId, float scale = 1);
void addRoleShowOnView(W node, const RoleShow& role);  // in place of the person that the widget has shown before

/// The person that showRole() shows, to be changed first:
///   RoleShow who = roleShowOf(playerId);
///   who.wingId = 0;
///   putOn(who, getMainPlayerEquip(11021010));
///   addRoleShowOnView(node, who);
/// Without a body if the server hasn't sent how the player looks.
RoleShow roleShowOf(i64 playerId);
/// Puts on a piece in place of what the person wears there: a weapon, clothes, a dragon pattern or a hot-blood piece. Other items can't be
/// seen on a person, and change nothing.
void putOn(RoleShow& who, i64 item_type);
constexpr i64 LONGWEN_EFFECT = 78976;  // an effect for RoleShow::pf: the light behind somebody who wears a dragon pattern
