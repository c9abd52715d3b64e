#pragma once
#include "core/path/mapgrid.h"
#include "core/ui/widget.h"

/// Models, effects, and people in their clothes on a widget. Places are counted from its middle, to the right and down. They are marks of
/// the widget: they take no touches and end with it.

enum class Actions { Stand, Walk, Attack, Die };

class Brush;
struct ModelHow {
  float x = 0, y = 0, scale = 1;
  Direction direction = DIRECTION_DOWN;
  Actions action = Actions::Stand;
  double age = 0;                // seconds of that action: steps and moving pictures go with it
  i64 weaponId = 0, wingId = 0;  // what a person carries
  i64 rideId = 0;                // and sits on
  bool standsOut = false;        // by a light rim: the player himself
};
constexpr i64 plainBody(i64 look) { return 2050050 + look / 10 * 100 + look % 10; }  // a person without clothes; look is job * 10 + sex
/// Clothes are the same for both sexes, those who wear them are not.
constexpr i64 wornBy(i64 clothes, i64 sex, i64 job = 0) {  // a look that all jobs may choose is worn by one of them
  if (clothes / 10000 != 102) return clothes;
  return (job ? clothes / 10000 * 10000 + job * 1000 + clothes % 1000 : clothes) + (clothes % 10 ? 0 : sex);
}
/// Of the square in which pictures of its own are seen on the map as large as they are; 0: it has none. People all have the same, whatever
/// they wear.
float sideOfPictures(i64 look);
/// Draws one into a square that begins here, for who draws many.
void drawModel(Brush& brush, i64 look, float side, const ModelHow& how);
/// A monster, an NPC, a pet or a person by its look. A widget has one: the next takes its place.
class Model {
 public:
  explicit Model(Widget& node) : node(node) {}
  void show(i64 look, const ModelHow& how = {});  // a look that nobody has drawn, 0 among them, shows nothing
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

/// The sound of its fall: those of a kind sound alike, and take turns.
std::string cryOf(i64 look, i64 turn);

struct EffectHow {
  float x = 0, y = 0, scale = 1;
  int z = 1;  // the larger in front; below 0 behind the widget
  bool once = false, flipx = false;
  std::function<void()> callback{};  // when it has played once
};

/// An effect by its number. One that goes on stands once on a widget; one that plays once may burst over itself.
Widget& addEffect(W node, i64 effect, const EffectHow& how = {});
void removeEffect(W node, i64 effect);
bool hasPictures(i64 effect);  // else something stands in for it
/// A figure, or what an effect shows while it has no pictures; false: it has, or nothing is known of it.
bool drawEffect(Brush& brush, const Widget& mark);
/// The effects that show a look: on and on, or once at its entrance.
constexpr i64 showEffectOf(i64 look) { return look + 100'000'000; }
constexpr i64 enterEffectOf(i64 look) { return look + 200'000'000; }
/// A mount or a pet.
inline void addMountShow(W node, i64 look, const EffectHow& how = {}) {
  if (look > 0) addEffect(node, showEffectOf(look), how);
}

/// A look makes its entrance and is then shown on and on. A widget has one such show: the next one ends it.
void addShowTimeAct(W node, i64 look, const EffectHow& how = {});

/// Pictures of people: look is job * 10 + sex.
inline std::string getRoleIconPath(i64 look = 11) { return text("main_head_%s.png", look); }
inline std::string getRoleBustPath(i64 look = 11) { return text("ui/jpg/role_bust/bsx_%s.jpg", look); }
void setAvatar(W picture, i64 avatar);

/// A person by the looks of what it wears; 0 is nothing.
struct RoleShow {
  i64 bodyId = 0, weaponId = 0, wingId = 0;
  i64 dl = 0, dp = 0;                         // hat, shield
  i64 mj = 0, pf = 0, longwenId = 0;          // face, back, dragon pattern
  i64 rexueMJ = 0, rexueLG = 0, rexueZQ = 0;  // hot-blood face, crown, banner
  i64 sex = 0, job = 0;                       // job: 0 is that of the clothes
  bool BodyFlip = false, WeaponFlip = false, ZhanQiFlip = false;
  float offx = 0, offy = 0, scale = 1;
};
/// A player as it is dressed, by its id; nothing while nothing is known of it.
void showRole(W node, i64 playerId, float scale = 1);
void addRoleShowOnView(W node, const RoleShow& role);  // in place of the one before
