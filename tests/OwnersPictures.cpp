/*
 * Checks where pictures from the package folder appear on widgets. The fixture saves a plain 20x10
 * panel in one unusual colour under several file names, and the tests build widgets from layout
 * text. placeOn saves a widget as a picture, loads that again and returns the box around the
 * pixels of this colour, so whatever the client draws itself doesn't count.
 */
#include <SDL.h>
#include <gtest/gtest.h>

#include "localserver/testclient.h"
#include "platform/art/shapes.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "platform/widget/layout.h"
#include "platform/widget/screen.h"

namespace {
constexpr Colour owners{255, 0, 255};  // nothing that the client draws has this colour
struct OwnersPictures : testing::Test, TestClient {
  OwnersPictures() {
    Widget& paper = add(R"(panel 20x10)");
    paper.background = owners;
    for (const char* name : {"a.png", "common_gou2_s.png", "common_reddot1.png", "common_select_1.png", "fonts/digits.png"}) {
      std::filesystem::create_directories((folder / name).parent_path());
      the<Screen>().savePicture(folder / name, &paper);
    }
    paper.removeSelf();
    // Character 55 is the digit 7. Two of them end at 9 + 8 = 17 pixels, the width expected for
    // "77".
    Files::write(folder / "fonts/itemRx.fnt",
                 "common lineHeight=10 base=8\npage id=0 file=\"digits.png\"\nchar id=55 x=0 y=0 width=8 height=10 xoffset=0 yoffset=0 "
                 "xadvance=9\n");
    // The advance of 40 less the 28 pixels by which these letters move closer puts the second 7 at
    // 12, so "77" ends at 12 + 20 = 32.
    Files::write(folder / "fonts/new_main_fight_value.fnt",
                 "common lineHeight=10 base=8\npage id=0 file=\"digits.png\"\nchar id=55 x=0 y=0 width=20 height=10 xoffset=0 yoffset=0 "
                 "xadvance=40\n");
    Files::write(folder / "damaged.png", "half of a pic");
    // Comes after the last write, so that the search meets all the files, the damaged one
    // included.
    the<Screen>().findNewPictures();
  }
  Widget& add(std::string_view layout) { return the<Screen>().getRoot().add(parseLayout("test.ui", layout)); }
  /// The place on a widget where the owner's pictures show, as "x,y 20x10"; empty if there is none.
  std::string placeOn(Widget& widget) {
    the<Screen>().savePicture(folder / "seen.png", &widget);
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> seen(the<Pictures>().load("seen.png"), SDL_FreeSurface);
    // The box starts inside out: the first match sets all four edges, and without a match right
    // stays -1, which means empty. Edges are inclusive, so columns 40 to 59 give a width of 20.
    int left = seen->w, top = seen->h, right = -1, bottom = -1;
    for (int y = 0; y < seen->h; ++y)
      for (int x = 0; x < seen->w; ++x) {
        if (rgb(shapes::row(seen.get(), y)[x] & 0xffffff) != owners) continue;
        left = std::min(left, x);
        top = std::min(top, y);
        right = std::max(right, x);
        bottom = std::max(bottom, y);
      }
    return right < 0 ? "" : ::text("%s,%s %sx%s", left, top, right - left + 1, bottom - top + 1);
  }
  std::filesystem::path folder = the<Files>().getWritablePath() / "package";
};
}  // namespace

TEST_F(OwnersPictures, standWhereLayoutsSay) {
  // A 20x10 picture in 100x60 grows by the smaller of 100 / 20 = 5 and 60 / 10 = 6, to 100x50 with
  // 5 pixels free above. At its own size in the centre it starts at (100 - 20) / 2 = 40 and (60 -
  // 10) / 2 = 25. Lettering shrinks but doesn't grow: a label 10 wide halves it to 10x5.
  const std::pair<std::string_view, std::string_view> cases[] = {
      {"picture w 100x60 a.png", "0,5 100x50"},
      {"picture w 100x60 a.png else=row.png", "0,0 100x60"},  // stretched as the background that it replaces
      {"picture w 100x60 a.png ownSize=1", "0,0 20x10"},
      {"picture w 100x60 a.png ownSize=1 center middle", "40,25 20x10"},
      {"picture w 100x60 missing.png else=a.png ownSize=1", "0,5 100x50"},
      {"button w 100x60 damaged.png else=a.png", "0,0 100x60"},
      {"picture w 100x60 a.png scene=1 ownSize=1", "0,0 20x10"},
      {"picture w 100x60 missing.png scene=1 else=a.png", "0,0 100x60"},
      {"label w 100x60 \"领取\" lettering=a.png", "0,0 20x10"},
      {"label w 100x60 \"领取\" a.png", "0,0 20x10"},
      {"label w 100x60 right middle lettering=a.png", "80,25 20x10"},
      {"label w 10x60 \"领取\" lettering=a.png", "0,0 10x5"},
      {"label w 100x60 \"领取\" lettering=damaged.png", ""},
      {"button w 100x60 \"领取\" lettering=a.png", "40,25 20x10"},
      {"check w 100x20 checked", "0,5 20x10"},
      {"check w 100x20", ""},
      {"progress w 100x20 a.png value=50", "0,0 50x20"},
      {"progress w 20x100 a.png value=50", "0,0 20x50"},
      {"label w 100x60 \"77\" font=itemRx", "0,0 17x10"},
      {"label w 100x60 \"78\" font=itemRx", ""},                         // the font has no 8
      {"label w 100x60 \"77\" font=new_main_fight_value", "0,0 32x10"},  // the letters of this font are 28 pixels closer
  };
  for (auto& [line, place] : cases) {
    Widget& all = add(::text("panel 100x100\n  %s", line));
    EXPECT_EQ(placeOn(all.child("w")), place) << line;
    all.removeSelf();
    step(0);
  }
}
TEST_F(OwnersPictures, markWidgetsThatCall) {
  Widget& w = add("panel 100x60 dot=30,35");
  w.redDot = true;
  // The dot gives the badge's centre, counted from the right and top edges: 100 - 30 = 70 and 35,
  // less half of 20x10, make 60,30.
  EXPECT_EQ(placeOn(w), "60,30 20x10");
  w.dotLook = DotLook{.picture = "missing.png", .needsFile = true};
  EXPECT_EQ(placeOn(w), "");
}
/// A list hides what reaches beyond it, so the badge moves inwards there.
TEST_F(OwnersPictures, areNotCutOffAsBadgesInLists) {
  Widget& list = add("panel - 100x60 clip\n  button tab 100x60 dot=5,2");
  list.child("tab").redDot = true;
  // Around its centre at 95,2 the badge would cover 85 to 105 and -3 to 7, so it moves to 80,0 to
  // fit whole.
  EXPECT_EQ(placeOn(list), "80,0 20x10");
}
/// Without its file, a picture with else=none leaves no trace.
TEST_F(OwnersPictures, areNotReplacedWhereNothingShallStand) {
  Widget& bare = add("panel 100x60");
  the<Screen>().savePicture(folder / "bare.png", &bare);
  Widget& all = add("panel 100x60\n  picture - 100x60 missing.png else=none\n  button - 100x60 missing.png else=none");
  the<Screen>().savePicture(folder / "none.png", &all);
  // Compares whole files, since placeOn would miss a replacement in another colour.
  EXPECT_TRUE(Files::readAt(folder / "bare.png") == Files::readAt(folder / "none.png"));
}
