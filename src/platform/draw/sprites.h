#pragma once
#include <filesystem>
#include <unordered_map>

#include "base/color.h"
#include "base/run.h"
#include "platform/draw/rect.h"
#include "platform/os/resourceloader.h"

struct SDL_Surface;

/// Somebody on the map who moves, in layers from back to front: sheets of user/art with all poses from eight sides.
struct Sprite {
  struct Layer {
    std::string sheet{};            // "avatar/male/plate_boots"; none: nothing is worn there
    Colour tint{255, 255, 255, 0};  // its alpha says how much of it
  };
  std::vector<Layer> layers{};
  bool person = false;       // weapon, feet, legs, hands, chest, head, shield: which is in front depends on the side
  Colour pelt{0, 0, 0, 0};   // instead of bare skin
  Colour crown{0, 0, 0, 0};  // of coral on a person's head
  bool light = false;        // fire, lightning and the like: it has no rim and no shadow
  Colour rim = rgb(0).with(0.6);
  explicit operator bool() const { return !layers.empty(); }
};

class Sprites {
 public:
  enum Act : int { Stand, Walk, Strike, Die };
  struct Pose {
    Act act = Stand;
    int number = 0, direction = 0;
    bool operator==(const Pose&) const = default;
  };
  Sprites();
  void forget() { sheets.clear(); }
  /// The pose at this age; nothing where sheets are missing.
  std::optional<Pose> poseAt(const Sprite& sprite, Act act, double age, int direction);
  double durationOf(const Sprite& sprite, Act act);  // of its first layer, in seconds; 0: nothing is known of it
  Rect placeOf(const Sprite& sprite, Pose pose);     // from the feet, at its own size
  static std::string nameOf(const Sprite& sprite);   // the same for all that look the same
  /// Its sheets; those that are not begin to come.
  bool areRead(const Sprite& sprite, ResourceLoader::Priority priority = ResourceLoader::PRIORITY_ROLE);
  /// What draws a pose of sheets that are read. It holds all that it needs, so it may run beside the main thread.
  std::function<SDL_Surface*()> drawing(const Sprite& sprite, Pose pose, int width, int height);

 private:
  struct Piece {
    int x = 0, y = 0, width = 0, height = 0, footX = 0, footY = 0;
  };
  struct Motion {
    double duration = 1;
    bool backAndForth = false, turns = false;  // turns: it looks different from each side
    std::vector<std::array<Piece, 8>> pieces{};
  };
  struct Sheet {
    std::string image{};
    std::map<std::string, Motion, std::less<>> motions{};
    std::shared_ptr<SDL_Surface> picture{};
    double used = 0;
  };
  Sheet& sheetOf(const std::string& name);
  void parse(Sheet& sheet, const std::string& file) const;
  bool isRead(Sheet& sheet, ResourceLoader::Priority priority);
  void dropUnused();
  static const Motion* motionOf(const Sheet& sheet, Act act);
  Piece pieceOf(const std::string& sheet, Pose pose);
  static bool isCrowned(const Sprite& sprite);
  const std::filesystem::path folder;
  std::unordered_map<std::string, Sheet> sheets;
};
