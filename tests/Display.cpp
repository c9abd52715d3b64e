#include <SDL.h>
#include <gtest/gtest.h>

#include <atomic>
#include <random>
#include <thread>

#include "core/ui/bulletscreen.h"
#include "core/ui/gamescene.h"
#include "give.h"
#include "platform/art/ground.h"
#include "platform/art/shapes.h"
#include "platform/draw/canvas.h"
#include "platform/draw/font.h"
#include "platform/draw/paintings.h"
#include "platform/draw/pictures.h"
#include "platform/os/files.h"
#include "platform/os/worker.h"
#include "platform/widget/brush.h"
#include "platform/widget/painter.h"
#include "platform/widget/screen.h"
#include "qngame/shared/character/Bodies.h"
#include "qngame/shared/character/Figures.h"
#include "qngame/shared/common/StandIn.h"
#include "qngame/shared/item/EquipData.h"
#include "qngame/shared/item/ItemCell.h"
#include "qngame/shared/item/ItemData.h"
#include "qngame/shared/item/SuitTip.h"

static constexpr i64 maleWarrior = 10 * Warrior + Male;  // a look
struct Display : testing::Test, TestClient {
  Widget& put(float x, float y, float width, float height) {
    Widget& w = the<Screen>().getRoot().add(std::make_unique<Widget>());
    w.setPosition(x, y);
    w.setSize(width, height);
    return w;
  }
  static size_t shownOn(const Widget& w) { return w.getMarks().size(); }
  /// A few pixels from the middle of the screen, as a file. Tests compare two of these to see whether something has changed there.
  static std::string pictureOfMiddle() {
    auto& canvas = the<Screen>().getCanvas();
    const std::string file = the<Files>().getWritablePath() / "look.png";
    drawWidgets(canvas, the<Screen>().getRoot());
    canvas.save(file, {600, 300, 4, 4});
    return *Files::readAt(file);
  }
  /// Lets other threads work until isDone() returns true. In each millisecond, the client's clock moves on by `seconds`.
  template <class Done> void waitUntil(Done isDone, double seconds) {
    for (int i = 0; i < 100000 && !isDone(); ++i) {
      step(seconds);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  /// Draws frames until isDone() returns true. The pictures for them are made in other threads meanwhile.
  template <class Done> void drawUntil(Done isDone) {
    const auto drawAndCheck = [&] {
      drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
      return isDone();
    };
    waitUntil(drawAndCheck, 0.05);
  }
};
using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;
/// Returns a function that draws a small picture. The loader runs that function in another thread.
static ResourceLoader::Make prepareHerb() {
  return [] { return drawHerb(8); };
}

TEST_F(Display, aWidgetHasOneModelThatCanBeRemoved) {
  Widget& node = put(100, 100, 200, 300);
  auto& model = addModelInWidget({&node}, 1001, {.direction = DIRECTION_RIGHT});
  addModelInWidget({&node}, 1002);
  EXPECT_EQ(shownOn(node), 1u);
  addModelInWidget({&node}, 0);  // 0 is no look, so the model disappears
  EXPECT_EQ(shownOn(node), 0u);
  model.show(1003);
  model.destroy();
  model.destroy();
  model.act(Actions::Attack, DIRECTION_LEFT);  // without a model this does nothing
  EXPECT_EQ(shownOn(node), 0u);
}
/// Letters must be drawn as wide as they are measured. Otherwise the last digit of a number would be cut off.
TEST_F(Display, lettersAreAsWideAsMeasured) {
  for (int size = 12; size <= 24; ++size) {
    const float measured = the<Fonts>().width("12000-24000", size);
    const Surface drawn(the<Fonts>().draw("12000-24000", {.size = size}), SDL_FreeSurface);
    const Surface thick(the<Fonts>().draw("12000-24000", {.size = size, .face = Face::Art}), SDL_FreeSurface);
    EXPECT_NEAR(float(drawn->w), measured, 2) << size;
    EXPECT_LT(float(thick->w), measured + float(size)) << size;  // these letters have an outline
  }
}
TEST_F(Display, aDamagedFontForTitlesIsIgnored) {
  Files::write(the<Files>().getWritablePath() / "art/title.ttf", "half of");
  const Surface title(the<Fonts>().draw("云天", {.face = Face::Art}), SDL_FreeSurface);
  EXPECT_TRUE(title);
}
TEST_F(Display, theLastMapStaysUntilTheNextOneIsDrawn) {
  auto& scene = the<GameScene>();
  Colour land = Color::RED;
  scene.layer(GameScene::Ground).paint = [&](Brush& brush) { brush.fill({0, 0, 2000, 2000}, land); };
  scene.lookAt(1000, 1000);
  const auto former = pictureOfMiddle();
  scene.hold();
  land = Color::GREEN;
  EXPECT_EQ(pictureOfMiddle(), former);
  scene.hold();  // the player goes to a third map while the first one is still shown
  EXPECT_EQ(pictureOfMiddle(), former);
  scene.letGo();
  step(1);
  EXPECT_NE(pictureOfMiddle(), former);
}
/// The pictures that players may download have no curtain, so the client must draw one even if they are there.
TEST_F(Display, aCurtainMissingFromTheDownloadsIsDrawn) {
  std::filesystem::create_directory(the<Files>().getWritablePath() / "art");
  ASSERT_TRUE(the<Paintings>().areHere());
  Widget& curtain = put(0, 0, 1280, 720);
  const auto bare = pictureOfMiddle();
  curtain.picture = "dungeon_curtain.png";
  EXPECT_NE(pictureOfMiddle(), bare);
}
/// The player enters the game. The picture of the login page is held until the first map is drawn.
struct HeldLoginPage : Display {
  GameScene& scene = the<GameScene>();
  Widget& page = put(0, 0, 1280, 720);
  std::string pictureOfPage;
  HeldLoginPage() {
    page.paint = [](Brush& brush) { brush.fill({0, 0, 1280, 720}, Color::RED); };
    scene.layer(GameScene::Ground).paint = [](Brush& brush) { brush.fill({0, 0, 2000, 2000}, Color::GREEN); };
    pictureOfPage = pictureOfMiddle();  // also draws the page, so that hold() keeps a picture of it
    scene.hold();
    page.visible = false;
    scene.lookAt(1000, 1000);
  }
};
TEST_F(HeldLoginPage, staysUntilTheMapIsDrawn) {
  EXPECT_EQ(pictureOfMiddle(), pictureOfPage);
  scene.hold();  // the player goes to a second map at once
  EXPECT_EQ(pictureOfMiddle(), pictureOfPage);
  step(0.3);
  scene.letGo();
  step(0.2);
  EXPECT_NE(pictureOfMiddle(), pictureOfPage);
}
TEST_F(HeldLoginPage, fadesEvenIfNoMapIsDrawn) {
  scene.letGo();
  step(0.2);
  const auto between = pictureOfMiddle();
  scene.hold();  // the player goes to another map during the fade
  EXPECT_EQ(pictureOfMiddle(), between);
  step(3);  // letGo() doesn't come, as after a lost connection
  EXPECT_NE(pictureOfMiddle(), between);
}
TEST_F(HeldLoginPage, disappearsWhenThePlayerLeavesTheGame) {
  scene.letGo();
  step(0.2);
  pictureOfMiddle();  // draws the page while it fades
  scene.hold();
  scene.clear();
  page.visible = true;
  EXPECT_EQ(pictureOfMiddle(), pictureOfPage);
}
TEST_F(Display, effectsEndByThemselvesOrWhenRemoved) {
  Widget& node = put(100, 100, 200, 300);
  int ended = 0;
  addEffect({&node}, 79389, {.z = 999});
  addEffect({&node}, 79389, {.x = 5});  // replaces the one before, since both have the same number
  addEffect({&node}, showEffectOf(40001));
  addEffect({&node}, 79300, {.once = true, .callback = [&] {
                               ++ended;
                               addEffect({&node}, 79301, {.once = true});  // the end of one effect begins another
                             }});
  EXPECT_EQ(node.getEffects().size(), 3u);
  step(1);
  EXPECT_EQ(ended, 1);
  removeEffect({&node}, 79389);
  step(2);
  EXPECT_EQ(node.getEffects(), List{showEffectOf(40001)});
}

TEST_F(Display, theMapReceivesTouchesOutsideOfViews) {
  struct Ears : Owner {
    std::vector<Event::TouchEvent> heard;
    Ears() { listen<&Ears::onTouch>(); }
    void onTouch(const Event::TouchEvent& e) { heard.push_back(e); }
  } ears;
  auto& screen = the<Screen>();
  const auto takeHeard = [&] { return std::exchange(ears.heard, {}); };
  const auto tap = [&] {
    screen.touchBegan(5, 715);
    screen.touchMoved(8, 712);
    screen.touchEnded(8, 712);
    return takeHeard();
  };
  constexpr size_t wholeTap = 3;  // it begins, moves and ends
  EXPECT_TRUE(tap().empty());     // there is no map yet

  the<GameScene>().lookAt(1000, 500);
  const auto first = tap();
  ASSERT_EQ(first.size(), wholeTap);
  EXPECT_EQ(first[0].x, 1000 - 640 + 5);
  EXPECT_EQ(first[0].y, 500 - 360 + 715);
  step(0.1);
  EXPECT_TRUE(tap().empty()) << "the world hears a tap that comes too soon after the last";
  step(0.1);
  EXPECT_EQ(tap().size(), wholeTap);
  step(1);

  constexpr int secondFinger = 1;
  screen.touchBegan(5, 715);
  screen.touchBegan(50, 715, secondFinger);
  screen.touchMoved(60, 715, secondFinger);
  screen.touchEnded(60, 715, secondFinger);
  EXPECT_EQ(takeHeard().size(), 1u) << "the world hears a second finger, too";
  screen.touchEnded(5, 715);
  EXPECT_EQ(takeHeard().size(), 1u);
  step(1);

  Widget& window = put(0, 600, 200, 120);
  window.swallows = true;
  EXPECT_TRUE(tap().empty());
  window.removeSelf();
  the<GameScene>().clear();
  EXPECT_TRUE(tap().empty());
}

/// Texts that fly across a part of the screen.
struct Bullets : Display {
  Widget& place = put(0, 0, 600, 100);
  BulletScreen& bullets = place.own<BulletScreen>();
  std::vector<std::string> flying() {
    std::vector<std::string> texts;
    for (auto& c : place.children) texts.push_back(c->text);
    return texts;
  }
  using Texts = std::vector<std::string>;
};
TEST_F(Bullets, eachTextFliesInAFreeLaneOrNotAtAll) {
  bullets.start({.speed = 0.5, .lineHeight = 30}, {"一", "二", "三", "四"});  // less than a pixel a frame, so that the texts stand still
  EXPECT_EQ(flying(), Texts{"一"});
  step(3);
  EXPECT_EQ(flying(), Texts({"一", "二", "三"}));                       // there are only three lanes
  EXPECT_EQ(place.children[1]->y + place.children[1]->height / 2, 45);  // the middle of the second lane
  EXPECT_EQ(place.children[0]->x, 650);                                 // texts begin 50 pixels to the right of their place
}
TEST_F(Bullets, textsMayFlyToTheRight) {
  bullets.start({}, {"一"});
  bullets.start({.direction = BulletScreenConfig::Left2Right, .speed = 20}, {"甲"});  // takes away the text before
  EXPECT_EQ(flying(), Texts{"甲"});
  EXPECT_EQ(place.children[0]->x, -place.children[0]->width);
  step(2);
  EXPECT_EQ(flying(), Texts());
  bullets.addContent("乙");
  step(0.5);
  EXPECT_EQ(flying(), Texts{"乙"});
}
TEST_F(Bullets, aLoopRepeatsATextOnceItHasLeft) {
  bullets.start({.speed = 100, .isLoop = true});  // so fast that a text has left before it comes again
  bullets.addContent("甲");
  for (int i = 0; i < 3; ++i) {
    step(0.6);
    EXPECT_EQ(flying().size(), 1u);
  }
  bullets.start({.speed = 2, .isLoop = true});
  bullets.addContent("甲");
  step(3);
  EXPECT_EQ(flying(), Texts{"甲"}) << "a repeated text should come again only when it has left";
}
TEST_F(Bullets, aLoopCanStandStillAndEndsWithItsWidget) {
  bullets.start({.speed = 2, .isLoop = true}, {"甲"});
  step(3);
  bullets.stop();
  const float x = place.children[0]->x;
  step(1);
  EXPECT_EQ(place.children[0]->x, x);
  bullets.resume();
  const auto timers = the<TimerManager>().getTimerCount();
  place.removeSelf();
  step(0.1);
  EXPECT_EQ(the<TimerManager>().getTimerCount(), timers - 2);  // one moves the texts, and one lets in new ones
}

TEST_F(Display, aPictureIsShownAsSoonAsItIsLoaded) {
  auto& screen = the<Screen>();
  auto& canvas = screen.getCanvas();
  const auto folder = the<Files>().getWritablePath() / "package";
  ASSERT_TRUE(screen.savePicture(folder / "some.png")) << "no picture can be saved here";
  Widget& node = put(0, 0, 40, 40);
  node.background = Color::RED;
  screen.savePicture(folder / "new.png", &node);
  node.background = Colour{0, 0, 0, 0};
  node.kind = Widget::Kind::Picture;
  node.setPictureName("new.png");
  const auto shown = [&] {
    step(0.05);
    drawWidgets(canvas, screen.getRoot());
    canvas.save(folder / "shown.png", node.getWorldRect());
    return *Files::readAt(folder / "shown.png");
  };
  the<Pictures>().worksInBackground = true;
  const std::string before = shown();
  for (int i = 0; i < 100000 && shown() == before; ++i) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  EXPECT_EQ(shown(), *Files::readAt(folder / "new.png"));
}
TEST_F(Display, slowPicturesAreDrawnInAnotherThread) {
  Widget& node = put(0, 0, 8, 8);
  const auto mainThread = std::this_thread::get_id();
  std::atomic<bool> isDrawnBeside = false;
  bool isThere = false;
  const ResourceLoader::Make draw = [&] {
    isDrawnBeside = std::this_thread::get_id() != mainThread;
    return drawHerb(8);
  };
  node.paint = [&](Brush& brush) { isThere = brush.drawOnceMade("long", {0, 0, 8, 8}, ResourceLoader::PRIORITY_UI, [&] { return draw; }); };
  the<Pictures>().worksInBackground = true;
  drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
  EXPECT_FALSE(isThere);
  drawUntil([&] { return isThere; });
  EXPECT_TRUE(isThere && isDrawnBeside);
}
TEST_F(Display, aSpellDoesNotBlinkWhileItsNextPictureIsDrawn) {
  auto& canvas = the<Screen>().getCanvas();
  Widget& node = put(0, 0, 8, 8);
  const auto art = the<Files>().getWritablePath() / "art";
  Files::write(art / "animations/mist.txt",
               "image=animations/mist.png\n[power]\nduration=1000ms\nframe=0,0,0,0,8,8,4,4\nframe=1,0,8,0,8,8,4,4\n");
  ASSERT_TRUE(canvas.save(art / "animations/mist.png", {0, 0, 16, 8}));
  const Sprite mist{.layers = {{"mist"}}, .light = true};
  double age = 0;
  bool isThere = false;
  node.paint = [&](Brush& brush) { isThere = brush.sprite(mist, Sprites::Die, age, 0, {4, 4}, 1); };
  the<Pictures>().worksInBackground = true;
  drawUntil([&] { return isThere; });
  ASSERT_TRUE(isThere);
  age = 0.6;  // seconds: the second picture's turn
  drawWidgets(canvas, the<Screen>().getRoot());
  EXPECT_TRUE(isThere);
}
TEST_F(Display, aLongSpellDoesNotJumpBackWhileItsNextPictureIsDrawn) {
  constexpr int early = 12, late = 2, side = 8;  // the early pictures are red, the late ones green
  put(0, 0, early * side, side).background = Color::RED;
  put(early * side, 0, late * side, side).background = Color::GREEN;
  const std::string nothing = pictureOfMiddle();
  const auto art = the<Files>().getWritablePath() / "art";
  std::string sheet = "image=animations/mist.png\n[power]\nduration=1000ms\n";
  for (int n = 0; n < early + late; ++n) sheet += ::text("frame=%s,0,%s,0,8,8,4,4\n", n, n * side);
  Files::write(art / "animations/mist.txt", sheet);
  ASSERT_TRUE(the<Screen>().getCanvas().save(art / "animations/mist.png", {0, 0, (early + late) * side, side}));

  const Sprite mist{.layers = {{"mist"}}, .light = true};
  int number = 0;
  put(598, 298, side, side).paint = [&](Brush& brush) { brush.sprite(mist, Sprites::Die, (number + 0.5) / (early + late), 0, {4, 4}, 1); };
  the<Pictures>().worksInBackground = true;
  drawUntil([&] { return pictureOfMiddle() != nothing; });
  const std::string red = pictureOfMiddle();
  number = early;
  drawUntil([&] { return pictureOfMiddle() != red; });
  const std::string green = pictureOfMiddle();
  number = early + 1;
  EXPECT_EQ(pictureOfMiddle(), green);
}
TEST_F(Display, beastsAndMountsStayVisibleWhileTheyTurn) {
  std::filesystem::create_directories(the<Files>().getWritablePath() / "art");  // as if the pictures had been downloaded
  Widget& node = put(100, 100, 92, 92);
  const Painting wolf{"portraits/wolves/wolf-dark"};
  the<Pictures>().worksInBackground = true;
  for (const BodyLook& body : {BodyLook{.painting = &wolf}, BodyLook{.mount = 3}}) {
    Direction looks = DIRECTION_LEFT;
    bool isVisible = false;
    node.paint = [&](Brush& brush) {
      isVisible = !brush.drawAndMeasure([&] { drawBody(brush, body, 92, {.direction = looks}); }).isEmpty();
    };
    drawUntil([&] { return isVisible; });
    ASSERT_TRUE(isVisible);
    looks = DIRECTION_DOWN;
    drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
    EXPECT_TRUE(isVisible);
  }
}
/// Keeps the worker's threads busy until end(). `over` is shared with the threads, since one that wakes late may outlive the test.
struct Holdup {
  std::shared_ptr<std::atomic<bool>> over = std::make_shared<std::atomic<bool>>(false);
  explicit Holdup(int jobs) {
    for (int i = 0; i < jobs; ++i) the<Worker>().run([over = over] { over->wait(false); }, [] {});  // waits until end()
  }
  void end() {
    *over = true;
    over->notify_all();
  }
};
/// A picture that is needed while the worker is still busy with dropped ones must wait for its turn, but not be forgotten.
TEST_F(Display, aNeededPictureIsMadeAfterDroppedOnes) {
  auto& loader = the<ResourceLoader>();
  constexpr int all = 12;  // more pictures than the loader makes at once
  Holdup holdup(all);
  /// Whether the picture is ready. The first call has it made.
  const auto isMade = [&](const std::string& name) { return loader.makeInBackground(name, ResourceLoader::PRIORITY_UI, prepareHerb); };
  for (int i = 0; i < all; ++i) EXPECT_FALSE(isMade(std::to_string(i)));
  loader.clearScene();
  bool isWorkerFree = false;  // the worker must first get through the pictures that have been dropped
  the<Worker>().run([] {}, [&] { isWorkerFree = true; });
  holdup.end();
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // lets the worker begin on the dropped pictures
  EXPECT_FALSE(isMade("new"));
  waitUntil([&] { return isWorkerFree && isMade("new"); }, 0.05);
  SDL_Surface* const made = loader.take("new");
  EXPECT_TRUE(made);
  SDL_FreeSurface(made);
}
TEST_F(Display, picturesInSightAreDrawnFirst) {
  auto& loader = the<ResourceLoader>();
  std::atomic<int> picturesMade = 0, turnOfGround = 0;  // turnOfGround: 1 if the ground is made first, 2 if it is the second picture
  constexpr int figures = 40, jobs = 12;                // jobs: more than the worker has threads
  Holdup holdup(jobs);
  const auto drawAnything = [] { return drawHerb(8); };  // only the order of the pictures counts
  const ResourceLoader::Make makeFigure = [&] {
    ++picturesMade;
    return drawAnything();
  };
  const ResourceLoader::Make makeGround = [&] {
    turnOfGround = ++picturesMade;
    return drawAnything();
  };
  loader.makeInBackground("ground", ResourceLoader::PRIORITY_AHEAD, [&] { return makeGround; });
  for (int i = 0; i < figures; ++i) loader.makeInBackground(std::to_string(i), ResourceLoader::PRIORITY_ROLE, [&] { return makeFigure; });
  loader.makeInBackground("ground", ResourceLoader::PRIORITY_MAP, [&] { return makeGround; });  // urgent now, since the player walks there
  holdup.end();
  waitUntil([&] { return !loader.isBusy(); }, 0.0001);
  EXPECT_GT(turnOfGround, 0);
  EXPECT_LT(turnOfGround, figures / 2);
}
TEST_F(Display, unusedPicturesAreDropped) {
  auto& loader = the<ResourceLoader>();
  const auto make = [&](const std::string& name) {
    constexpr double hardlyAnyTime = 0.0001;  // lets the client's clock nearly stand still, since unused pictures are dropped with time
    waitUntil([&] { return loader.makeInBackground(name, ResourceLoader::PRIORITY_UI, prepareHerb); }, hardlyAnyTime);
  };
  const auto isThere = [&](const std::string& name) {
    SDL_Surface* const made = loader.take(name);
    SDL_FreeSurface(made);
    return made != nullptr;
  };
  make("of a closed window");
  step(10);  // nobody uses this picture meanwhile
  make("of an open one");
  EXPECT_TRUE(isThere("of an open one"));
  EXPECT_FALSE(isThere("of a closed window"));
}
static int alphaOf(std::uint32_t pixel) { return int(pixel >> 24); }
/// In how many of the three colours two pixels differ noticeably.
static int differences(std::uint32_t a, std::uint32_t b) {
  int count = 0;
  for (const int shift : {0, 8, 16}) count += std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > 2;
  return count;
}
static constexpr bool covers = false;  // for pixels::draw(): the picture may have transparent pixels
namespace argb {
constexpr std::uint32_t red = 0xffff0000, blue = 0xff0000ff, black = 0xff000000, half = 0x80ffffff, none = 0;
}
using Line = std::vector<std::uint32_t>;
/// A picture of one line.
static std::shared_ptr<SDL_Surface> pictureOf(const Line& colours) {
  const std::shared_ptr<SDL_Surface> made(shapes::blank(int(colours.size()), 1), SDL_FreeSurface);
  std::ranges::copy(colours, shapes::row(made.get(), 0));
  return made;
}
static Line lineOf(SDL_Surface& picture) {
  const auto* const line = shapes::row(&picture, 0);
  return Line(line, line + picture.w);
}
/// The client's own drawing must look the same as that of a graphics card.
TEST(Pixels, lookLikeThoseOfAGraphicsCard) {
  using namespace argb;
  struct Case {
    Line from;
    Rect at;
    PictureLook look;
    Line result;  // on five black pixels, of which the first and the last must stay black
  };
  const Case cases[] = {
      {{red, half, none, blue, red}, {0, 0, 5, 1}, {}, {black, 0xff808080, black, blue, black}},
      {{red, half, none, blue, red}, {0, 0, 5, 1}, {.flipped = true}, {black, blue, black, 0xff808080, black}},
      {{red, blue}, {1, 0, 2, 1}, {.rotation = 180}, {black, blue, red, black, black}},
      {{red, red}, {0, 0, 5, 1}, {.tint = rgb(0x800000)}, {black, 0xff800000, 0xff800000, 0xff800000, black}},
      {{blue, blue, blue}, {1, 0, 3, 1}, {.tint = Colour{255, 255, 255, 0x80}}, {black, 0xff000080, 0xff000080, 0xff000080, black}},
      {{red}, {-100, 0, 200, 1}, {}, {black, red, red, red, black}},
  };
  for (auto& c : cases) {
    const auto on = pictureOf({black, black, black, black, black});
    pixels::draw(*on, {1, 0, 3, 1}, *pictureOf(c.from), c.at, c.look, covers);
    EXPECT_EQ(lineOf(*on), c.result) << "case " << &c - cases;
  }
}
TEST(Pixels, ofAGlowingPictureAreAddedToTheGround) {
  using namespace argb;
  const auto on = pictureOf({0xff808080, black, red});
  pixels::draw(*on, {0, 0, 3, 1}, *pictureOf({red, half, blue}), {0, 0, 3, 1}, {.glowing = true}, covers);
  EXPECT_EQ(lineOf(*on), (Line{0xffff8080, 0xff808080, 0xffff00ff}));
}
/// Similar pixels side by side, such as opaque ones, are drawn together. The result must look as if each was drawn alone.
TEST(Pixels, lookTheSameWhenDrawnTogether) {
  const auto blank = [](int width) { return std::shared_ptr<SDL_Surface>(shapes::blank(width, 1), SDL_FreeSurface); };
  std::mt19937 random(1);
  constexpr int width = 200, left = 3, right = 190, stripe = 23;
  const auto picture = blank(width);
  const auto ground = blank(width);
  for (int x = 0; x < width; ++x) {
    constexpr std::uint32_t clear = 0, opaque = 255;
    const std::uint32_t translucent = std::uint32_t(random() % 256);
    const std::uint32_t alternating = x % 2 ? opaque : clear;
    const std::uint32_t stripes[] = {clear, opaque, translucent, opaque, alternating};
    const std::uint32_t alpha = stripes[x / stripe % 5];
    shapes::row(picture.get(), 0)[x] = alpha << 24 | (random() & 0xffffff);
    shapes::row(ground.get(), 0)[x] = 0xff000000 | random();
  }
  const auto streaks = pixels::findStreaks(*picture);
  EXPECT_GT(streaks.size(), 5u);
  for (const PictureLook& look : {PictureLook{},
                                  {.flipped = true},
                                  {.glowing = true},
                                  {.tint = Colour{255, 99, 255, 180}},
                                  {.tint = rgb(0x80ff33), .flipped = true}}) {
    const auto together = blank(width);
    const auto alone = blank(width);
    for (const auto& on : {together, alone}) std::copy_n(shapes::row(ground.get(), 0), width, shapes::row(on.get(), 0));
    pixels::draw(*together, {left, 0, right - left, 1}, *picture, {1, 0, width, 1}, look, covers, streaks);
    for (int x = left; x < right; ++x) pixels::draw(*alone, {x, 0, 1, 1}, *picture, {1, 0, width, 1}, look, covers);
    for (int x = 0; x < width; ++x) ASSERT_EQ(shapes::row(together.get(), 0)[x], shapes::row(alone.get(), 0)[x]) << x;
  }
}
/// Trees are drawn a second time, over the figures behind them. They must lie exactly on the trees that the ground already shows.
TEST(Pixels, aTreeInFrontOfAFigureLooksAsOnTheGround) {
  constexpr int cellWidth = 48, cellHeight = 32;
  const auto landFrom = [](int column, int row, int firstRowOfTrees) {
    const auto terrainAt = [=](int, int y) { return y < firstRowOfTrees ? Terrain::Open : Terrain::Wild; };
    return Ground{column, row, 8, 8, cellWidth, cellHeight, GroundLook::Forest, terrainAt};
  };
  const auto draw = [](const Ground& land) { return std::shared_ptr<SDL_Surface>(drawGround(land), SDL_FreeSurface); };
  EXPECT_TRUE(findTall(landFrom(0, 0, 100)).empty()) << "open land has something that hides people";

  const auto ground = draw(landFrom(0, 0, 3));
  Ground part = landFrom(2, 1, 3);  // the part of the same land in which single trees are drawn
  // where this part lies on the ground, in pixels
  constexpr int left = 2 * cellWidth;
  constexpr int top = 1 * cellHeight;
  constexpr int edge = 2;  // pixels that aren't compared, as both pictures are a little blurred there
  const auto trees = findTall(part);
  ASSERT_GT(trees.size(), 5u);
  std::vector<int> opacity(size_t(ground->w * ground->h));  // that of all trees together, for each pixel
  int ofTrees = 0, wrong = 0;  // how many pixels belong to trees, and how many of their colours differ from the ground
  for (auto& tree : trees) {
    part.only = tree.root;
    const auto alone = draw(part);
    const Rect place = Rect{tree.at.x, tree.at.y, tree.at.width, tree.at.height}.grown(1);
    for (int y = top + edge; y < ground->h - edge; ++y)
      for (int x = left + edge; x < ground->w - edge; ++x) {
        const std::uint32_t pixel = shapes::row(alone.get(), y - top)[x - left];
        if (!alphaOf(pixel)) continue;
        ++ofTrees;
        wrong += differences(shapes::row(ground.get(), y)[x], pixel);
        opacity[size_t(y * ground->w + x)] += alphaOf(pixel);
        EXPECT_TRUE(place.has(float(x), float(y)));
      }
  }
  EXPECT_GT(ofTrees, 4 * cellWidth * cellHeight);
  EXPECT_EQ(wrong, 0);
  EXPECT_LE(std::ranges::max(opacity), 255) << "two trees share a pixel, which is drawn twice over whoever stands behind them";
}
TEST(Pixels, piecesOfGroundMeetWithoutAGap) {
  constexpr int side = 8;  // cells
  constexpr std::string_view rows[] = {"................", ".%%%%%%%........", ".%%......%...%%.", ".%..~~~~~%......", "....~~~~~....^^^",
                                       "..==========..^^", "..==========....", "..==========,,,,", "....~~~~~~...##.", "...~~~~~~...####"};
  const auto at = [&](int x, int y) {
    return x >= 0 && y >= 0 && x < 16 && y < int(std::size(rows)) ? Terrain(rows[y][x]) : Terrain::Wild;
  };
  for (size_t look = 0; look < groundLooks; ++look) {
    const auto draw = [&](int left, int columns) {
      const Ground part{
          .left = left, .top = 0, .columns = columns, .rows = side, .cellWidth = 48, .cellHeight = 32, .look = GroundLook(look), .at = at};
      return std::shared_ptr<SDL_Surface>(drawGround(part), SDL_FreeSurface);
    };
    const auto whole = draw(0, 2 * side);
    const auto left = draw(0, side);
    const auto right = draw(side, side);
    const auto pixelOfPieces = [&](int x, int y) {
      return x < left->w ? shapes::row(left.get(), y)[x] : shapes::row(right.get(), y)[x - left->w];
    };
    int wrong = 0;
    for (int y = 0; y < whole->h; ++y)
      for (int x = 0; x < whole->w; ++x) {
        const bool isWhereTheyMeet = x == left->w - 1 || x == left->w;  // both pieces are a little blurred at their edges
        if (!isWhereTheyMeet) wrong += differences(shapes::row(whole.get(), y)[x], pixelOfPieces(x, y));
      }
    EXPECT_EQ(wrong, 0) << look;
  }
}
TEST_F(Display, aPaintingFillsItsPlace) {
  const auto folder = the<Files>().getWritablePath() / "art" / "items";
  EXPECT_FALSE(the<Screen>().savePicture(folder / "any.png"));  // no art has been downloaded, so the folder doesn't exist
  std::filesystem::create_directories(folder);
  ASSERT_TRUE(the<Screen>().savePicture(folder / "any.png"));
  auto& paintings = the<Paintings>();
  EXPECT_TRUE(paintings.prepare({"items/any"}));
  EXPECT_FALSE(paintings.prepare({"items/none"}));
  const auto draw = [&](const Painting& painting) {
    return std::shared_ptr<SDL_Surface>(paintings.drawing(painting, 40, 30)(), SDL_FreeSurface);
  };
  const auto thing = draw({"items/any"});
  const auto landscape = draw({.name = "items/any", .melts = true});
  EXPECT_EQ(std::pair(thing->w, thing->h), std::pair(40, 30));
  const auto* const line = shapes::row(landscape.get(), 15);
  EXPECT_LT(alphaOf(line[0]), 20) << "a landscape must fade at its edges";
  EXPECT_GT(alphaOf(line[20]), 200);
}
TEST_F(Display, thingsWithoutAPictureHaveAPaintingThatSuitsTheirName) {
  EXPECT_EQ(standIn("monster", "幽冥蛛后", 0).name, "portraits/monsters/giant-spider");
  EXPECT_TRUE(standIn("monster", "断魂刀客", 0).name.starts_with("portraits/humans/"));  // not as a ghost, though 魂 is in the name
  EXPECT_TRUE(standIn("nothing", "蛛", 0).name.empty());
}
/// Not every machine can download the paintings. A shop without its keeper would look broken there.
TEST_F(Display, peopleAreDrawnWhereThereAreNoPaintings) {
  const auto file = the<Files>().getWritablePath() / "package" / "seen.png";
  Widget& node = put(0, 0, 240, 240);
  node.kind = Widget::Kind::Picture;
  const auto drawn = [&](const char* picture) {
    node.setPictureName(picture);
    EXPECT_TRUE(the<Screen>().savePicture(file, &node));
    return *Files::readAt(file);
  };
  const std::string emptyStage = drawn("beast_god_1.png");
  EXPECT_FALSE(drawn("shopkeeper.png") == emptyStage);
}
/// Even without a graphics card, a window must draw again only what has changed, show it, and find the place of a touch.
TEST_F(Display, aWindowWorksWithoutACard) {
  ::setenv("SDL_VIDEODRIVER", "dummy", 1);
  constexpr bool hasWindow = true;
  Canvas window(64, 48, hasWindow);
  for (int x : {0, 20}) {
    window.begin(Color::WHITE);
    window.fill({float(x), 5, 10, 10}, Color::GREEN);
    window.end();
  }
  EXPECT_LT(window.getRedrawnShare(), 0.5);
  window.present();
  EXPECT_EQ(window.placeOf(32, 24), std::pair(32.f, 24.f));
  ::unsetenv("SDL_VIDEODRIVER");
}
TEST_F(Display, oneCoreAndSeveralCoresDrawTheSame) {
  constexpr bool hasWindow = false;
  Canvas canvas(1280, 720, hasWindow);
  const auto& leaf = canvas.get({.what = "leaf"}, [] {
    return shapes::paint(90, 70,
                         [](float x, float y) { return shapes::Ink(Color::GREEN).with(std::clamp(x / 90 + y / 70 - 0.5f, 0.f, 1.f)); });
  });
  std::mt19937 random(1);
  constexpr int leaves = 500;
  canvas.begin(Color::WHITE);
  for (int n = 0; n < leaves; ++n)
    canvas.draw(leaf, {float(random() % 1280), float(random() % 720), 90, float(50 + random() % 40)},
                {.rotation = float(random() % 2 * 30), .flipped = random() % 2 == 0});
  canvas.end();
  const std::string several = the<Files>().getWritablePath() / "several.png";
  const std::string one = the<Files>().getWritablePath() / "one.png";
  ASSERT_TRUE(canvas.save(several, canvas.getDesign()));
  canvas.keepLastFrame(1 + leaves);  // draws the background and the leaves once more, on one core
  canvas.begin(Color::WHITE);
  canvas.draw(canvas.getKeptFrame(), canvas.getDesign());
  canvas.end();
  ASSERT_TRUE(canvas.save(one, canvas.getDesign()));
  EXPECT_TRUE(Files::readAt(several) == Files::readAt(one));
}
TEST_F(Display, aLargerScreenShowsMorePixels) {
  auto& screen = the<Screen>();
  const auto folder = the<Files>().getWritablePath() / "package";
  Widget& node = put(20, 20, 10, 10);
  node.background = Color::RED;
  screen.getCanvas().setScale(1.5);
  ASSERT_TRUE(screen.savePicture(folder / "larger.png", &node));
  screen.getCanvas().setScale(1);
  ASSERT_TRUE(screen.savePicture(folder / "usual.png", &node));
  EXPECT_EQ(pictureSize("larger.png").width, 15);
  EXPECT_EQ(pictureSize("usual.png").width, 10);
}
/// A window that is opened again after a few seconds must have its pictures at once, even on a screen with many pixels.
TEST_F(Display, aFineScreenKeepsPicturesOfClosedWindows) {
  constexpr bool hasWindow = false;
  Canvas canvas(1280, 720, hasWindow);
  constexpr int scale = 3;  // on this screen, each pixel of the design is 3 pixels wide and high
  canvas.setScale(scale);
  constexpr int many = 8;      // pictures of the whole screen: 265 MB, for which there is room only if the limit grows with the screen
  constexpr int aWhile = 300;  // frames
  const auto makeWhitePicture = [] {
    SDL_Surface* const white = SDL_CreateRGBSurfaceWithFormat(0, scale * 1280, scale * 720, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_FillRect(white, nullptr, 0xFFFFFFFF);
    return white;
  };
  canvas.begin(Color::WHITE);
  for (int n = 0; n < many; ++n) canvas.get({.kind = n}, makeWhitePicture);
  canvas.end();
  for (int frame = 1; frame < aWhile; ++frame) {  // these frames don't use the pictures, as if their window had closed
    canvas.begin(Color::WHITE);
    canvas.end();
  }
  for (int n = 0; n < many; ++n) EXPECT_TRUE(canvas.has({.kind = n})) << n;
}
TEST_F(Display, lettersHaveTheSameOutlineOnTheLargestScreen) {
  Widget& node = put(0, 0, 60, 30);
  node.background = Color::WHITE;
  node.paint = [](Brush& brush) { brush.write("云天", {.colour = Color::WHITE, .edge = Color::BLACK}, {5, 0, 50, 30}); };
  const auto darkShare = [&](float scale) {
    the<Screen>().getCanvas().setScale(scale);
    const auto file = the<Files>().getWritablePath() / "edge.png";
    the<Screen>().savePicture(file, &node);
    const Surface shown(the<ResourceLoader>().takeOrRead("edge", file), SDL_FreeSurface);
    i64 dark = 0;
    for (int y = 0; y < shown->h; ++y)
      dark += std::count_if(shapes::row(shown.get(), y), shapes::row(shown.get(), y) + shown->w, [](auto p) { return (p & 0xff) < 128; });
    return double(dark) / (shown->w * shown->h);
  };
  EXPECT_NEAR(darkShare(3) / darkShare(1.5), 1, 0.2);
}
TEST_F(Display, colouredWordsAreSpacedLikeOthers) {
  auto& screen = the<Screen>();
  screen.getCanvas().setScale(1.47);  // a larger screen, on which letters begin between two pixels
  Widget& node = put(0, 0, 600, 30);
  const auto look = [&](std::string_view words) {
    node.paint = [=](Brush& brush) { brush.write(words, {.colour = Color::WHITE, .size = 16}, {0, 0, 600, 30}); };
    const auto file = the<Files>().getWritablePath() / "words.png";
    screen.savePicture(file, &node);
    return *Files::readAt(file);
  };
  EXPECT_EQ(look("三波怪物最后一击者获得额外礼包"), look("三波怪物最后一击者获得<font color='#ffffff'>额外</font>礼包"));
}
TEST_F(Display, picturesSideBySideLeaveNoGap) {
  Widget& node = put(0, 0, 10, 30);
  node.background = Color::RED;
  node.paint = [](Brush& brush) {
    for (const float top : {-10.5f, -0.5f, 9.5f, 19.5f})
      brush.drawing("white", {0, top, 10, 10},
                    [] { return shapes::paint(10, 10, [](float, float) { return shapes::Ink(Color::WHITE); }); });
  };
  const auto file = the<Files>().getWritablePath() / "gap.png";
  ASSERT_TRUE(the<Screen>().savePicture(file, &node));
  const Surface shown(the<ResourceLoader>().takeOrRead("gap", file), SDL_FreeSurface);
  ASSERT_TRUE(shown);
  constexpr std::uint32_t blue = 0xff;  // white has all of it, and the red that would show in a gap has none
  for (int y = 0; y < 29; ++y) EXPECT_EQ(shapes::row(shown.get(), y)[5] & blue, blue) << y;
}
TEST_F(Display, anAnimationHasTheFramesOfItsFolder) {
  const auto folder = the<Files>().getWritablePath() / "package/tried";  // assets/ has no folder of this name
  std::filesystem::create_directories(folder / "7");
  for (auto* name : {"7/1.png", "7/2.png", "8.png"}) ASSERT_TRUE(the<Screen>().savePicture(folder / name));
  auto& pictures = the<Pictures>();
  EXPECT_EQ(pictures.frameOf("tried/7", 0.15), "tried/7/2.png");
  EXPECT_EQ(pictures.frameOf("tried/7", 0.25), "tried/7/1.png");
  EXPECT_EQ(pictures.frameOf("tried/7", 0.25, Pictures::Once), "tried/7/2.png");
  EXPECT_EQ(pictures.frameOf("tried/8", 5), "tried/8.png");
  EXPECT_EQ(pictures.frameOf("tried/9", 0), "");
}

TEST_F(Display, anEffectShowsAllOfItsPictures) {
  constexpr int pictures = 12;  // in 1.2 seconds; an effect without pictures ends sooner
  for (int n = 1; n <= pictures; ++n) Files::write(the<Files>().getWritablePath() / ::text("package/effect/7/%s.png", n), "");
  bool hasEnded = false;
  put(0, 0, 100, 100).play({.id = 7, .ended = [&] { hasEnded = true; }});
  step(1.1);
  EXPECT_FALSE(hasEnded);
  step(0.2);
  EXPECT_TRUE(hasEnded);
}

TEST_F(Display, aDamagedPictureIsReportedAndReplaced) {
  std::string logged;
  the<Log>().also = [&](auto, std::string_view line) { logged += line; };
  Widget& node = put(590, 290, 20, 20);
  node.kind = Widget::Kind::Picture;
  node.setPictureName("icons/knife.png");
  const std::string standIn = pictureOfMiddle();  // the file doesn't exist yet, so the client draws a knife
  const std::string file = the<Files>().getWritablePath() / "package/icons/knife.png";
  Files::write(file, "half of");
  the<Screen>().reloadPictures();
  EXPECT_EQ(pictureOfMiddle(), standIn);
  EXPECT_NE(logged.find(file), std::string::npos) << logged;
  the<Log>().also = nullptr;
}
/// A picture must keep its proportions, while a background must fill its widget.
TEST_F(Display, aPictureKeepsItsShapeAndABackgroundFillsItsPlace) {
  const std::string nothing = pictureOfMiddle();
  Widget& wide = put(0, 0, 40, 20);
  wide.background = Color::RED;
  ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package/knife.png", &wide));
  Widget& node = put(590, 298, 40, 40);  // only the upper edge of this widget lies in the middle of the screen
  node.setPictureName("knife.png");
  EXPECT_NE(pictureOfMiddle(), nothing) << "as a background, the wide picture doesn't reach the upper edge";
  for (const auto kind : {Widget::Kind::Picture, Widget::Kind::Holder}) {
    node.kind = kind;
    EXPECT_EQ(pictureOfMiddle(), nothing) << "as a picture, it is stretched up to the edge";
  }
}
/// An item's own picture lies on the colour of the item's quality. Here, a red square is the picture of two items, so that they can only
/// differ by that colour.
TEST_F(Display, anItemsOwnPictureHasTheColourOfItsQuality) {
  const auto pictures = the<Files>().getWritablePath() / "package";
  Widget& node = put(599, 299, 80, 80);
  node.background = Color::RED;
  Files::write(pictures / "common_item_high_bg_1.png", "");  // hides a picture in assets/, if there is one
  for (const i64 item : {YuanBao, Diamond}) ASSERT_TRUE(the<Screen>().savePicture(pictures / getItemIcon(item), &node));

  addGloabItemToNode({&node}, {.item_type = YuanBao});
  const std::string ingots = pictureOfMiddle();
  addGloabItemToNode({&node}, {.item_type = Diamond});
  EXPECT_NE(pictureOfMiddle(), ingots);

  Widget& withoutCell = put(599, 299, 80, 80);
  withoutCell.kind = Widget::Kind::Picture;
  withoutCell.setPictureName(getItemIcon(YuanBao));
  const std::string ingotsAlone = pictureOfMiddle();
  withoutCell.setPictureName(getItemIcon(Diamond));
  EXPECT_NE(pictureOfMiddle(), ingotsAlone);
}
/// Artists paint the pictures of figures one after the other, and larger than some places where the figures are shown.
struct PaintedFigures : Display {
  const std::filesystem::path pictures = the<Files>().getWritablePath() / "package";
  const std::string nobody = pictureOfMiddle();
  PaintedFigures() {  // the sword has its pictures in model/1, the body in model/2
    the<ConfigManager>().replace("frame", "id:i\tresid:i\toffsetX:i?\toffsetY:i?\n1011000\t1\n2050151\t2\n");
  }
  /// Saves a large red square as a picture.
  void paintRed(const std::filesystem::path& file) {
    std::filesystem::create_directories(file.parent_path());
    Widget& red = put(0, 0, 400, 400);
    red.background = Color::RED;
    ASSERT_TRUE(the<Screen>().savePicture(file, &red));
    red.removeSelf();
  }
  static constexpr i64 mount = 40099;
  void paintMount() { paintRed(pictures / "effect" / (std::to_string(showEffectOf(mount)) + ".png")); }
};
TEST_F(PaintedFigures, aSwordIsShownOnlyWithItsBearersPicture) {
  paintRed(pictures / "model/1/stand_0.png");
  std::filesystem::create_directories(pictures / "model/2");
  Widget& node = put(582, 282, 40, 40);
  addModelInWidget({&node}, plainBody(maleWarrior));
  const std::string unarmed = pictureOfMiddle();
  EXPECT_NE(unarmed, nobody);
  addModelInWidget({&node}, plainBody(maleWarrior), {.weaponId = 1011010});
  EXPECT_EQ(pictureOfMiddle(), unarmed) << "a sword hangs in the air, since its bearer's body has no picture yet";
  paintRed(pictures / "model/2/stand_0.png");
  the<Screen>().reloadPictures();
  EXPECT_NE(pictureOfMiddle(), unarmed);
}
TEST_F(PaintedFigures, aFigureStaysWithinItsPlace) {
  for (const auto* model : {"model/1", "model/2"}) paintRed(pictures / model / "stand_0.png");
  Widget& node = put(582, 282, 40, 40);
  addModelInWidget({&node}, plainBody(maleWarrior), {.weaponId = 1011010});
  EXPECT_NE(pictureOfMiddle(), nobody);
  node.setPosition(500, 200);
  EXPECT_EQ(pictureOfMiddle(), nobody) << "a figure larger than its place reaches the middle of the screen";
}
TEST_F(PaintedFigures, aMountStaysWithinItsPlace) {
  paintMount();
  put(500, 200, 40, 40).loop(int(showEffectOf(mount)));
  EXPECT_EQ(pictureOfMiddle(), nobody) << "a mount larger than its place reaches the middle of the screen";
}
TEST_F(PaintedFigures, aMountWithoutAnEntranceIsShownAsItStands) {
  paintMount();
  const auto lookOf = [&](i64 effect) {
    Widget& large = put(500, 200, 200, 200);
    addEffect({&large}, effect);
    const std::string seen = pictureOfMiddle();
    large.removeSelf();
    return seen;
  };
  const std::string standing = lookOf(showEffectOf(mount));
  EXPECT_NE(standing, nobody);
  EXPECT_EQ(lookOf(enterEffectOf(mount)), standing);
}

/// Windows that sell clothes name them without the player's sex. Players must still see the right picture.
TEST_F(Display, clothesHaveAPictureForEachSex) {
  constexpr i64 clothes = 1021290;
  const auto folder = the<Files>().getWritablePath() / "package/effect";
  std::filesystem::create_directories(folder);
  Widget& node = put(500, 200, 200, 200);
  node.background = Color::RED;
  const i64 womensPicture = showEffectOf(clothes) + Female;  // a red square; men have no picture of their own
  the<Screen>().savePicture(folder / (std::to_string(womensPicture) + ".png"), &node);
  node.background = Colour{0, 0, 0, 0};
  const auto lookOf = [&](i64 sex) {
    addRoleShowOnView({&node}, {.bodyId = clothes, .sex = sex});
    return pictureOfMiddle();
  };
  EXPECT_NE(lookOf(Female), lookOf(Male));
}
/// Each picture of a movement is loaded when it is first shown. The figure must not disappear meanwhile.
TEST_F(Display, aMovingFigureStaysVisible) {
  the<ConfigManager>().replace(
      "frame", "id:i\tresid:i\toffsetX:i?\toffsetY:i?\n2050151\t1\n");  // plainBody(maleWarrior) has its pictures in model/1
  const auto fall = the<Files>().getWritablePath() / "package/model/1/die_0";
  std::filesystem::create_directories(fall);
  Widget& node = put(500, 200, 200, 200);
  const std::string nobody = pictureOfMiddle();
  for (const auto& [picture, colour] : {std::pair("1.png", Color::RED), {"2.png", Color::GREEN}}) {
    node.background = colour;
    the<Screen>().savePicture(fall / picture, &node);
  }
  node.background = Colour{0, 0, 0, 0};
  the<Pictures>().worksInBackground = true;
  const auto lookAt = [&](double age) {
    addModelInWidget({&node}, plainBody(maleWarrior), {.action = Actions::Die, .age = age});
    return pictureOfMiddle();
  };
  const std::string falling = lookAt(0);
  const std::string fallen = lookAt(0.1);
  EXPECT_NE(falling, nobody);
  EXPECT_NE(fallen, nobody);
  EXPECT_NE(fallen, falling);
  EXPECT_EQ(lookAt(0.2), fallen) << "somebody who has fallen doesn't stay down";
}

/// The tip about a suit of which the player wears all 12 pieces: one at level 2, all others at level 5.
struct SuitTips : Display {
  static constexpr i64 placeOfLowest = 7;
  static constexpr i64 suitAtLevel1 = 80001, suitAtLevel2 = 80002, suitAtLevel3 = 80003;
  Widget& node = put(0, 0, 400, 700);
  widgetSuitTip& tip = node.own<widgetSuitTip>();
  SuitTips() {
    for (i64 place = 1; place <= 12; ++place)
      give(*this, {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, place, place == placeOfLowest ? 2 : 5),
                   .grid = place,
                   .package_type = PACKAGE_TYPE_SXZB});
  }
  static std::string_view nameOf(i64 suit) { return getSuitEquipAttr(suit)->name; }
  auto& blocks() { return node.child("blocks").children; }
  bool says(std::string_view words) { return blocks().at(0)->child("suitDesc").text->find(words) != std::string::npos; }
  bool isGrey() { return blocks().at(0)->child("skill_icon").grey; }
};
TEST_F(SuitTips, showTheLevelThatAllPiecesReach) {
  constexpr i64 unknownSuit = 99999;
  tip.updateSuitInfo({.suitIds = {suitAtLevel3, unknownSuit, suitAtLevel1}, .isDress = true});
  ASSERT_EQ(blocks().size(), 2u) << "the unknown suit must be left out";
  EXPECT_TRUE(says(nameOf(suitAtLevel2))) << "the player's lowest piece has level 2, so the suit should be shown at that level";
  EXPECT_TRUE(says("<font color='#00ff00'> (12/12)"));
  EXPECT_FALSE(isGrey());
}
TEST_F(SuitTips, countThePiecesOfAnIncompleteSuit) {
  give(*this, {.item_type = 0, .item_num = 0, .grid = placeOfLowest, .package_type = PACKAGE_TYPE_SXZB});  // takes this piece off
  tip.updateSuitInfo({.suitIds = {suitAtLevel3}, .isDress = true});
  EXPECT_TRUE(says(nameOf(suitAtLevel1))) << "without one of its pieces, a suit is shown at its first level";
  EXPECT_TRUE(says("<font color='#ff0000'> (11/12)"));
}
TEST_F(SuitTips, countNoMorePiecesThanNeeded) {
  const auto countFive = [](i64) { return SuitTipOptions::Count{.have = 5, .need = 3}; };
  tip.updateSuitInfo({.suitIds = {suitAtLevel3}, .isDress = true, .checkFunc = countFive});
  EXPECT_TRUE(says("(3/3)"));
}
TEST_F(SuitTips, countNothingForAPieceThatIsNotWorn) {
  tip.updateSuitInfo({.suitIds = {suitAtLevel3}});
  EXPECT_TRUE(says(nameOf(suitAtLevel3)));
  EXPECT_FALSE(says("/12)"));
  EXPECT_TRUE(isGrey());
  tip.updateSuitInfo({});
  EXPECT_TRUE(blocks().empty());
}
