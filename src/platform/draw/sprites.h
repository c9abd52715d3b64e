#pragma once
#include <filesystem>
#include <unordered_map>

#include "base/color.h"
#include "base/run.h"
#include "platform/draw/rect.h"
#include "platform/os/resourceloader.h"

struct SDL_Surface;

/// A figure that moves on the map, in layers from back to front. Each layer is a sheet of user/art that shows all poses from eight sides.
struct Sprite {
  struct Layer {
    std::string sheet{};            // "avatar/male/plate_boots"; empty: nothing is worn there
    Colour tint{255, 255, 255, 0};  // its alpha says how strong it is
  };
  std::vector<Layer> layers{};
  bool person = false;  // whether the layers are weapon, feet, legs, hands, chest, head and shield; the side decides which one is in front
  Colour pelt{0, 0, 0, 0};   // the colour of fur instead of bare skin
  Colour crown{0, 0, 0, 0};  // the colour of a coral crown on a person's head
  bool light = false;        // whether it is fire, lightning and the like, without a rim or a shadow
  Colour rim = rgb(0).with(0.6);
  explicit operator bool() const { return !layers.empty(); }
};

/// Draws sprites from the sheets in user/art.
class Sprites {
 public:
  enum Act : int { Stand, Walk, Strike, Die };
  struct Pose {
    Act act = Stand;
    int number = 0;     // which picture of the act, from 0
    int direction = 0;  // where the figure looks, in eighths clockwise from the left: 2 is up the screen
    bool operator==(const Pose&) const = default;
  };
  Sprites();
  void forget() { sheets.clear(); }
  /// The pose `age` seconds after the act has begun; nothing where sheets are missing.
  std::optional<Pose> poseAt(const Sprite& sprite, Act act, double age, int direction);
  double durationOf(const Sprite& sprite, Act act);  // how long the act takes, by its first layer, in seconds; 0 when that isn't known
  Rect placeOf(const Sprite& sprite, Pose pose);     // the place of its picture, measured from the feet, before it is scaled
  static std::string nameOf(const Sprite& sprite);   // a name to keep pictures by, the same for all that look the same
  /// Has all its sheets read beside the main thread. Returns whether all of them are there.
  bool readSheets(const Sprite& sprite, ResourceLoader::Priority priority = ResourceLoader::PRIORITY_ROLE);
  /// Returns a function that draws a pose, once readSheets() has returned true. It holds all that it needs, so it may run beside the main
  /// thread.
  std::function<SDL_Surface*()> drawing(const Sprite& sprite, Pose pose, int width, int height);

 private:
  struct Piece {  // one picture of a sheet, and where the figure's feet are in it
    int x = 0, y = 0, width = 0, height = 0, footX = 0, footY = 0;
  };
  struct Motion {
    double duration = 1;  // seconds
    bool backAndForth = false;
    bool turns = false;                          // whether it looks different from each side; otherwise only side 0 is used
    std::vector<std::array<Piece, 8>> pieces{};  // for each picture of the motion, one piece for each side
    void add(const std::string& frame);          // a line "frame=" of a sheet's description
  };
  struct Sheet {
    std::string image{};  // its file below user/art; empty if there is none, or a damaged one
    std::map<std::string, Motion, std::less<>> motions{};
    std::shared_ptr<SDL_Surface> picture{};
    double used = 0;  // when it was last needed, by the Clock
  };
  static constexpr int mostFrames = 100;  // of a motion
  Sheet& sheetOf(const std::string& name);
  void parse(Sheet& sheet, const std::string& file) const;
  bool readSheet(Sheet& sheet, ResourceLoader::Priority priority);
  void dropUnused();
  static const Motion* motionOf(const Sheet& sheet, Act act);
  Piece pieceOf(const std::string& sheet, Pose pose);
  static bool isCrowned(const Sprite& sprite);
  const std::filesystem::path folder;
  std::unordered_map<std::string, Sheet> sheets;
};
