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
  /// A few pixels from the middle of the screen, saved as a picture. Tests compare two of them to see whether something has changed.
  static std::string look() {
    auto& canvas = the<Screen>().getCanvas();
    const std::string file = the<Files>().getWritablePath() / "look.png";
    drawWidgets(canvas, the<Screen>().getRoot());
    canvas.save(file, {600, 300, 4, 4});
    return *Files::readAt(file);
  }
  /// Draws frames until isDone() returns true. The pictures for them are made in other threads meanwhile.
  template <class Done> void drawUntil(Done isDone) {
    for (int i = 0; i < 100000 && !isDone(); ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
      step(0.05);
      drawWidgets(the<Screen>().getCanvas(), the<Screen>().getRoot());
    }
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
  const auto former = look();
  scene.hold();
  land = Color::GREEN;
  EXPECT_EQ(look(), former);
  scene.hold();  // the player goes to a third map while the first one is still shown
  EXPECT_EQ(look(), former);
  scene.letGo();
  step(1);
  EXPECT_NE(look(), former);
}
TEST_F(Display, theCurtainOfADungeonIsDrawn) {
  std::filesystem::create_directory(the<Files>().getWritablePath() / "art");
  ASSERT_TRUE(the<Paintings>().areHere());  // otherwise the client draws everything itself
  Widget& curtain = put(0, 0, 1280, 720);
  const auto bare = look();
  curtain.picture = "dungeon_curtain.png";
  EXPECT_NE(look(), bare);
}
TEST_F(Display, theLoginPageStaysUntilTheFirstMapIsDrawn) {
  auto& scene = the<GameScene>();
  Widget& page = put(0, 0, 1280, 720);
  page.paint = [](Brush& brush) { brush.fill({0, 0, 1280, 720}, Color::RED); };
  scene.layer(GameScene::Ground).paint = [](Brush& brush) { brush.fill({0, 0, 2000, 2000}, Color::GREEN); };
  const auto former = look();
  scene.hold();
  page.visible = false;
  scene.lookAt(1000, 1000);
  EXPECT_EQ(look(), former);
  scene.hold();  // the player goes to a second map at once
  EXPECT_EQ(look(), former);
  step(0.3);
  scene.letGo();
  step(0.2);
  const auto between = look();
  EXPECT_NE(between, former);
  scene.hold();  // the player goes to a third map during the fade
  EXPECT_EQ(look(), between);
  step(3);  // the connection is lost before the third map comes, so the old picture must not stay for good
  const auto land = look();
  EXPECT_NE(land, between);
  scene.hold();
  scene.clear();
  page.visible = true;
  EXPECT_EQ(look(), former);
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
  const auto tap = [&] {
    screen.touchBegan(5, 715);
    screen.touchMoved(8, 712);
    screen.touchEnded(8, 712);
    return std::exchange(ears.heard, {});
  };
  EXPECT_TRUE(tap().empty());  // there is no map yet
  the<GameScene>().lookAt(1000, 500);
  const auto first = tap();
  ASSERT_EQ(first.size(), 3u);
  EXPECT_EQ(first[0].x, 1000 - 640 + 5);
  EXPECT_EQ(first[0].y, 500 - 360 + 715);
  step(0.1);
  EXPECT_TRUE(tap().empty()) << "the world hears a tap that comes too soon after the last";
  step(0.1);
  EXPECT_EQ(tap().size(), 3u);
  step(1);
  screen.touchBegan(5, 715);
  screen.touchBegan(50, 715, 1);
  screen.touchMoved(60, 715, 1);
  screen.touchEnded(60, 715, 1);
  EXPECT_EQ(std::exchange(ears.heard, {}).size(), 1u) << "the world hears a second finger, too";
  screen.touchEnded(5, 715);
  EXPECT_EQ(std::exchange(ears.heard, {}).size(), 1u);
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
  bullets.start({.direction = BulletScreenConfig::Left2Right, .speed = 20}, {"甲"});
  EXPECT_EQ(flying(), Texts{"甲"});
  EXPECT_EQ(place.children[0]->x, -place.children[0]->width);
  step(2);
  EXPECT_EQ(flying(), Texts());
  bullets.addContent("乙");
  step(0.5);
  EXPECT_EQ(flying(), Texts{"乙"});
}
TEST_F(Bullets, aLoopRepeatsNewTextsAndEndsWithItsWidget) {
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
  ASSERT_TRUE(screen.savePicture(folder / "some.png"));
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
  node.paint = [&](Brush& brush) { isThere = brush.lateDrawing("long", {0, 0, 8, 8}, ResourceLoader::PRIORITY_UI, [&] { return draw; }); };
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
TEST_F(Display, beastsAndMountsStayVisibleWhileTheyTurn) {
  std::filesystem::create_directories(the<Files>().getWritablePath() / "art");  // as if the pictures had been downloaded
  Widget& node = put(100, 100, 92, 92);
  const Painting wolf{"portraits/wolves/wolf-dark"};
  the<Pictures>().worksInBackground = true;
  for (const BodyLook& body : {BodyLook{.being = &wolf}, BodyLook{.mount = 3}}) {
    Direction looks = DIRECTION_LEFT;
    bool isVisible = false;
    node.paint = [&](Brush& brush) { isVisible = !brush.reachOf([&] { drawBody(brush, body, 92, {.direction = looks}); }).isEmpty(); };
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
TEST_F(Display, neededPicturesAreMadeWhileOthersAreDropped) {
  auto& loader = the<ResourceLoader>();
  constexpr int all = 12;  // more pictures than the loader makes at once
  Holdup holdup(all);
  /// Has a picture made, and returns whether it is ready.
  const auto request = [&](const std::string& name) { return loader.makeInBackground(name, ResourceLoader::PRIORITY_UI, prepareHerb); };
  for (int i = 0; i < all; ++i) EXPECT_FALSE(request(std::to_string(i)));
  loader.clearScene();
  bool isWorkerFree = false;  // the worker must first get through the pictures that have been dropped
  the<Worker>().run([] {}, [&] { isWorkerFree = true; });
  holdup.end();
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // lets the worker begin on the dropped pictures
  EXPECT_FALSE(request("new"));
  for (int i = 0; i < 100000 && (!isWorkerFree || !request("new")); ++i) {
    step(0.05);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  SDL_Surface* const made = loader.take("new");
  EXPECT_TRUE(made);
  SDL_FreeSurface(made);
}
TEST_F(Display, picturesInSightAreDrawnFirst) {
  auto& loader = the<ResourceLoader>();
  std::atomic<int> made = 0, turnOfGround = 0;  // turnOfGround: 1 if the ground is made first
  constexpr int figures = 40, jobs = 12;        // jobs: more than the worker has threads
  Holdup holdup(jobs);
  const ResourceLoader::Make drawFigure = [&] {
    ++made;
    return drawHerb(8);
  };
  const ResourceLoader::Make drawGround = [&] {
    turnOfGround = ++made;
    return drawHerb(8);
  };
  loader.makeInBackground("ground", ResourceLoader::PRIORITY_AHEAD, [&] { return drawGround; });
  for (int i = 0; i < figures; ++i) loader.makeInBackground(std::to_string(i), ResourceLoader::PRIORITY_ROLE, [&] { return drawFigure; });
  loader.makeInBackground("ground", ResourceLoader::PRIORITY_MAP, [&] { return drawGround; });  // urgent now, since the player walks there
  holdup.end();
  for (int i = 0; i < 100000 && loader.isBusy(); ++i) {
    step(0.0001);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_GT(turnOfGround, 0);
  EXPECT_LT(turnOfGround, figures / 2);
}
TEST_F(Display, unusedPicturesAreDropped) {
  auto& loader = the<ResourceLoader>();
  const auto make = [&](const std::string& name) {
    const auto request = [&] { return loader.makeInBackground(name, ResourceLoader::PRIORITY_UI, prepareHerb); };  // true when it is ready
    for (int i = 0; i < 100000 && !request(); ++i) {
      step(0.0001);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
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
/// The client's own drawing must look the same as that of a graphics card.
TEST(Pixels, lookLikeThoseOfAGraphicsCard) {
  constexpr std::uint32_t red = 0xffff0000, blue = 0xff0000ff, half = 0x80ffffff, none = 0;
  const auto picture = [](std::vector<std::uint32_t> colours) {
    const std::shared_ptr<SDL_Surface> made(shapes::blank(int(colours.size()), 1), SDL_FreeSurface);
    std::ranges::copy(colours, shapes::row(made.get(), 0));
    return made;
  };
  struct Case {
    std::vector<std::uint32_t> from;
    Rect at;
    PictureLook look;
    std::vector<std::uint32_t> result;  // on five black pixels, of which the first and the last must stay black
  };
  const std::uint32_t black = 0xff000000;
  const Case cases[] = {
      {{red, half, none, blue, red}, {0, 0, 5, 1}, {}, {black, 0xff808080, black, blue, black}},
      {{red, half, none, blue, red}, {0, 0, 5, 1}, {.flipped = true}, {black, blue, black, 0xff808080, black}},
      {{red, blue}, {1, 0, 2, 1}, {.rotation = 180}, {black, blue, red, black, black}},
      {{red, red}, {0, 0, 5, 1}, {.tint = rgb(0x800000)}, {black, 0xff800000, 0xff800000, 0xff800000, black}},
      {{blue, blue, blue}, {1, 0, 3, 1}, {.tint = Colour{255, 255, 255, 0x80}}, {black, 0xff000080, 0xff000080, 0xff000080, black}},
      {{red}, {-100, 0, 200, 1}, {}, {black, red, red, red, black}},
  };
  for (auto& c : cases) {
    const auto on = picture({black, black, black, black, black});
    pixels::draw(*on, {1, 0, 3, 1}, *picture(c.from), c.at, c.look, covers);
    const auto* const line = shapes::row(on.get(), 0);
    EXPECT_EQ(std::vector(line, line + 5), c.result) << "case " << &c - cases;
  }
  const auto on = picture({0xff808080, black, red});
  pixels::draw(*on, {0, 0, 3, 1}, *picture({red, half, blue}), {0, 0, 3, 1}, {.glowing = true}, covers);
  const auto* const line = shapes::row(on.get(), 0);
  EXPECT_EQ(std::vector(line, line + 3), (std::vector<std::uint32_t>{0xffff8080, 0xff808080, 0xffff00ff}));
}
/// Similar pixels side by side, such as opaque ones, are drawn together. The result must look as if each was drawn alone.
TEST(Pixels, lookTheSameWhenDrawnTogether) {
  const auto blank = [](int width) { return std::shared_ptr<SDL_Surface>(shapes::blank(width, 1), SDL_FreeSurface); };
  std::mt19937 random(1);
  constexpr int width = 200, left = 3, right = 190, stripe = 23;
  const auto picture = blank(width), ground = blank(width);
  for (int x = 0; x < width; ++x) {
    // for each stripe: a gap, an opaque part, a translucent part, another opaque part, and alternately opaque and clear pixels
    const std::uint32_t alphas[] = {0, 255, std::uint32_t(random() % 256), 255, x % 2 ? 255u : 0u};
    shapes::row(picture.get(), 0)[x] = alphas[x / stripe % 5] << 24 | (random() & 0xffffff);
    shapes::row(ground.get(), 0)[x] = 0xff000000 | random();
  }
  const auto streaks = pixels::findStreaks(*picture);
  EXPECT_GT(streaks.size(), 5u);
  for (const PictureLook& look : {PictureLook{},
                                  {.flipped = true},
                                  {.glowing = true},
                                  {.tint = Colour{255, 99, 255, 180}},
                                  {.tint = rgb(0x80ff33), .flipped = true}}) {
    const auto together = blank(width), alone = blank(width);
    for (const auto& on : {together, alone}) std::copy_n(shapes::row(ground.get(), 0), width, shapes::row(on.get(), 0));
    pixels::draw(*together, {left, 0, right - left, 1}, *picture, {1, 0, width, 1}, look, covers, streaks);
    for (int x = left; x < right; ++x) pixels::draw(*alone, {x, 0, 1, 1}, *picture, {1, 0, width, 1}, look, covers);
    for (int x = 0; x < width; ++x) ASSERT_EQ(shapes::row(together.get(), 0)[x], shapes::row(alone.get(), 0)[x]) << x;
  }
}
/// Trees are drawn a second time, over the figures behind them. They must lie exactly on the trees that the ground already shows.
TEST(Pixels, aTreeInFrontOfAFigureLooksAsOnTheGround) {
  constexpr int wide = 48, high = 32, wood = 3;  // wood: the first row of the map with trees
  const auto landFrom = [](int left, int top, int woodFrom) {
    return Ground{
        left, top, 8, 8, wide, high, GroundLook::Forest, [=](int, int y) { return y < woodFrom ? Terrain::Open : Terrain::Wild; }};
  };
  const auto draw = [](const Ground& land) { return std::shared_ptr<SDL_Surface>(drawGround(land), SDL_FreeSurface); };
  constexpr int left = 2, top = 1;
  const auto ground = draw(landFrom(0, 0, wood));
  std::vector<int> covered(size_t(ground->w * ground->h));
  int hidden = 0, wrong = 0;
  Ground land = landFrom(left, top, wood);
  const auto trees = findTall(land);
  ASSERT_GT(trees.size(), 5u);
  for (auto& tree : trees) {
    land.only = tree.root;
    const auto tall = draw(land);
    for (int y = 2; y < ground->h - top * high - 2; ++y)  // the edges are left out, as both pictures are a little blurred there
      for (int x = 2; x < ground->w - left * wide - 2; ++x) {
        const int onMapX = x + left * wide, onMapY = y + top * high;
        const std::uint32_t onGround = shapes::row(ground.get(), onMapY)[onMapX], ofTree = shapes::row(tall.get(), y)[x];
        if (!alphaOf(ofTree)) continue;
        ++hidden;
        covered[size_t(y * ground->w + x)] += alphaOf(ofTree);
        EXPECT_TRUE((Rect{tree.at.x, tree.at.y, tree.at.width, tree.at.height}.grown(1).has(float(onMapX), float(onMapY))));
        wrong += differences(onGround, ofTree);
      }
  }
  EXPECT_GT(hidden, 4 * wide * high);
  EXPECT_EQ(wrong, 0);
  EXPECT_LE(std::ranges::max(covered), 255) << "two trees share a pixel, which is drawn twice over whoever stands behind them";
  EXPECT_TRUE(findTall(landFrom(0, 0, 100)).empty()) << "open land has something that hides people";
}
TEST(Pixels, piecesOfGroundMeetWithoutAGap) {
  constexpr int side = 8, wide = 48, high = 32;
  constexpr std::string_view rows[] = {"................", ".%%%%%%%........", ".%%......%...%%.", ".%..~~~~~%......", "....~~~~~....^^^",
                                       "..==========..^^", "..==========....", "..==========,,,,", "....~~~~~~...##.", "...~~~~~~...####"};
  const auto at = [&](int x, int y) {
    return x >= 0 && y >= 0 && x < 16 && y < int(std::size(rows)) ? Terrain(rows[y][x]) : Terrain::Wild;
  };
  for (size_t look = 0; look < groundLooks; ++look) {
    const auto draw = [&](int left, int columns) {
      return std::shared_ptr<SDL_Surface>(drawGround({left, 0, columns, side, wide, high, GroundLook(look), at}), SDL_FreeSurface);
    };
    const auto whole = draw(0, 2 * side), left = draw(0, side), right = draw(side, side);
    int wrong = 0;
    for (int y = 0; y < whole->h; ++y)
      for (int x = 0; x < whole->w; ++x) {
        if (x == left->w - 1 || x == left->w) continue;  // both pieces are a little blurred at their edges
        const std::uint32_t inPieces = x < left->w ? shapes::row(left.get(), y)[x] : shapes::row(right.get(), y)[x - left->w];
        wrong += differences(shapes::row(whole.get(), y)[x], inPieces);
      }
    EXPECT_EQ(wrong, 0) << look;
  }
}
/// A thing without a picture must be shown by a painting that suits its name and fills its place. That of a landscape must fade at its
/// edges.
TEST_F(Display, paintingsSuitTheNameAndThePlace) {
  const auto folder = the<Files>().getWritablePath() / "art" / "items";
  EXPECT_FALSE(the<Screen>().savePicture(folder / "axe.png"));  // no art has been downloaded, so the folder doesn't exist
  std::filesystem::create_directories(folder);
  ASSERT_TRUE(the<Screen>().savePicture(folder / "axe.png"));
  auto& paintings = the<Paintings>();
  EXPECT_TRUE(paintings.prepare({"items/axe"}));
  EXPECT_FALSE(paintings.prepare({"items/none"}));
  SDL_Surface* const drawn = paintings.drawing({"items/axe"}, 40, 30)();
  EXPECT_EQ(std::pair(drawn->w, drawn->h), std::pair(40, 30));
  SDL_FreeSurface(drawn);
  const std::shared_ptr<SDL_Surface> scene(paintings.drawing({.name = "items/axe", .melts = true}, 40, 30)(), SDL_FreeSurface);
  const auto* const line = shapes::row(scene.get(), 15);
  EXPECT_LT(line[0] >> 24, 20u) << "the painting of a landscape ends in a hard edge instead of fading";
  EXPECT_GT(line[20] >> 24, 200u);
  EXPECT_EQ(standIn("monster", "幽冥蛛后", 0).name, "portraits/monsters/giant-spider");
  EXPECT_TRUE(standIn("monster", "断魂刀客", 0).name.starts_with("portraits/humans/"));  // not as a ghost, though 魂 is in the name
  EXPECT_TRUE(standIn("nothing", "蛛", 0).name.empty());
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
  const std::string several = the<Files>().getWritablePath() / "several.png", one = the<Files>().getWritablePath() / "one.png";
  ASSERT_TRUE(canvas.save(several, canvas.getDesign()));
  canvas.keepStill(1 + leaves);  // draws the background and the leaves once more, on one core
  canvas.begin(Color::WHITE);
  canvas.draw(canvas.getStill(), canvas.getDesign());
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
TEST_F(Display, aFineScreenKeepsItsPicturesAsLong) {
  constexpr bool hasWindow = false;
  Canvas canvas(1280, 720, hasWindow);
  canvas.setScale(3);
  constexpr int many = 8, aWhile = 300;  // aWhile: in frames
  const auto drawWholeScreen = [] {
    SDL_Surface* const whole = SDL_CreateRGBSurfaceWithFormat(0, 3 * 1280, 3 * 720, 32, SDL_PIXELFORMAT_ARGB8888);
    SDL_FillRect(whole, nullptr, 0xFFFFFFFF);
    return whole;
  };
  for (int frame = 0; frame < aWhile; ++frame) {
    canvas.begin(Color::WHITE);
    if (frame == 0)  // later frames don't use these pictures, as if their window had closed
      for (int n = 0; n < many; ++n) canvas.get({.kind = n}, drawWholeScreen);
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
  for (int y = 0; y < 29; ++y) EXPECT_EQ(shapes::row(shown.get(), y)[5] & 0xff, 0xff) << y;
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

TEST_F(Display, aDamagedPictureIsReportedAndReplaced) {
  std::string logged;
  the<Log>().also = [&](auto, std::string_view line) { logged += line; };
  Widget& node = put(590, 290, 20, 20);
  node.kind = Widget::Kind::Picture;
  node.setPictureName("icons/knife.png");
  const std::string drawn = look();
  const std::string file = the<Files>().getWritablePath() / "package/icons/knife.png";
  Files::write(file, "half of");
  the<Screen>().reloadPictures();
  EXPECT_EQ(look(), drawn);
  EXPECT_NE(logged.find(file), std::string::npos) << logged;
  the<Log>().also = nullptr;
}
/// A picture must keep its proportions, while a background must fill its widget.
TEST_F(Display, aPictureKeepsItsShapeAndABackgroundFillsItsPlace) {
  const std::string nothing = look();
  Widget& wide = put(0, 0, 40, 20);
  wide.background = Color::RED;
  ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package/knife.png", &wide));
  Widget& node = put(590, 298, 40, 40);  // look() takes pixels near its top, which a wide picture leaves free
  node.setPictureName("knife.png");
  EXPECT_NE(look(), nothing);
  node.kind = Widget::Kind::Picture;
  EXPECT_EQ(look(), nothing);
}
TEST_F(Display, anItemsOwnPictureHasTheColourOfItsQuality) {
  Widget& node = put(599, 299, 80, 80);
  node.background = Color::RED;
  Files::write(the<Files>().getWritablePath() / "package/common_item_high_bg_1.png", "");  // hides a picture in assets/, if there is one
  for (const i64 item : {YuanBao, Diamond})
    ASSERT_TRUE(the<Screen>().savePicture(the<Files>().getWritablePath() / "package" / getItemIcon(item), &node));
  addGloabItemToNode({&node}, {.item_type = YuanBao});
  const std::string ingots = look();
  addGloabItemToNode({&node}, {.item_type = Diamond});
  EXPECT_NE(look(), ingots);
}
/// Artists paint the pictures of a figure one after the other, and larger than some places where the figure is shown. Missing ones must not
/// leave a sword in the air, and large ones must be made smaller.
TEST_F(Display, aFigureIsShownByItsOwnPicturesAndFitsItsPlace) {
  auto& screen = the<Screen>();
  constexpr i64 mount = 40099;
  the<ConfigManager>().replace("frame", "id:i\tresid:i\n1011000\t1\n2050151\t2\n");
  const auto models = the<Files>().getWritablePath() / "package/model", sword = models / "1", body = models / "2";
  for (auto& folder : {sword, body}) std::filesystem::create_directories(folder);
  Widget& red = put(0, 0, 400, 400);
  red.background = Color::RED;
  ASSERT_TRUE(screen.savePicture(sword / "stand_0.png", &red));
  red.removeSelf();
  const std::string nobody = look();
  Widget& node = put(582, 282, 40, 40);
  addModelInWidget({&node}, plainBody(maleWarrior));
  const std::string drawn = look();
  EXPECT_NE(drawn, nobody);
  addModelInWidget({&node}, plainBody(maleWarrior), {.weaponId = 1011010});
  EXPECT_EQ(look(), drawn) << "a sword hangs in the air, since its bearer's body has no picture yet";
  std::filesystem::copy(sword / "stand_0.png", body / "stand_0.png");
  screen.reloadPictures();
  EXPECT_NE(look(), drawn);
  node.setPosition(500, 200);  // only a figure larger than its place would still reach the pixels that look() takes
  EXPECT_EQ(look(), nobody);
  std::filesystem::create_directories(models / "../effect");
  std::filesystem::copy(sword / "stand_0.png", models / "../effect" / (std::to_string(showEffectOf(mount)) + ".png"));
  put(500, 200, 40, 40).loop(int(showEffectOf(mount)));
  EXPECT_EQ(look(), nobody);
  const auto lookOf = [&](i64 effect) {
    Widget& place = put(500, 200, 200, 200);
    addEffect({&place}, effect);
    const std::string seen = look();
    place.removeSelf();
    return seen;
  };
  const std::string standing = lookOf(showEffectOf(mount));
  EXPECT_NE(standing, nobody);
  EXPECT_EQ(lookOf(enterEffectOf(mount)), standing);  // without pictures of its entrance, the mount is shown as it stands
}

/// Windows that sell clothes name them without the player's sex. Players must still see the right picture.
TEST_F(Display, clothesHaveAPictureForEachSex) {
  constexpr i64 clothes = 1021290;
  const auto folder = the<Files>().getWritablePath() / "package/effect";
  std::filesystem::create_directories(folder);
  Widget& node = put(500, 200, 200, 200);
  node.background = Color::RED;
  the<Screen>().savePicture(folder / (std::to_string(showEffectOf(clothes) + Female) + ".png"), &node);
  node.background = Colour{0, 0, 0, 0};
  const auto lookOf = [&](i64 sex) {
    addRoleShowOnView({&node}, {.bodyId = clothes, .sex = sex});
    return look();
  };
  EXPECT_NE(lookOf(Female), lookOf(Male));
}
/// Each picture of a movement is loaded when it is first shown. The figure must not disappear meanwhile.
TEST_F(Display, aMovingFigureStaysVisible) {
  the<ConfigManager>().replace("frame", "id:i\tresid:i\n2050151\t1\n");
  const auto fall = the<Files>().getWritablePath() / "package/model/1/die_0";
  std::filesystem::create_directories(fall);
  Widget& node = put(500, 200, 200, 200);
  const std::string nobody = look();
  for (const auto& [picture, colour] : {std::pair("1.png", Color::RED), {"2.png", Color::GREEN}}) {
    node.background = colour;
    the<Screen>().savePicture(fall / picture, &node);
  }
  node.background = Colour{0, 0, 0, 0};
  the<Pictures>().worksInBackground = true;
  const auto lookAt = [&](double age) {
    addModelInWidget({&node}, plainBody(maleWarrior), {.action = Actions::Die, .age = age});
    return look();
  };
  const std::string falling = lookAt(0), fallen = lookAt(0.1);
  EXPECT_NE(falling, nobody);
  EXPECT_NE(fallen, nobody);
  EXPECT_NE(fallen, falling);
  EXPECT_EQ(lookAt(0.2), fallen) << "somebody who has fallen doesn't stay down";
}

TEST_F(Display, aSuitIsShownAsFarAsItIsWorn) {
  const auto wear = [&](i64 position, i64 level) {
    give(*this,
         {.item_type = getTheLegendEquipIdByRules(ITEM_SORT_SXZB, position, level), .grid = position, .package_type = PACKAGE_TYPE_SXZB});
  };
  constexpr i64 weakest = 7;  // the position of the piece with the lowest level
  for (i64 p = 1; p <= 12; ++p) wear(p, p == weakest ? 2 : 5);
  Widget& node = put(0, 0, 400, 700);
  auto& tip = node.own<widgetSuitTip>();
  const auto block = [&](size_t i) -> Widget& { return *node.child("blocks").children.at(i); };
  const auto says = [&](size_t i, std::string_view words) { return block(i).child("suitDesc").text->find(words) != std::string::npos; };
  constexpr i64 first = 80001, second = 80002, third = 80003, unknown = 7;  // three levels of one suit; unknown: no suit has this number
  tip.updateSuitInfo({.suitIds = {third, unknown, first}, .isDress = true});
  ASSERT_EQ(node.child("blocks").children.size(), 2u);
  EXPECT_TRUE(says(0, getSuitEquipAttr(second)->name)) << "a suit should be called after the lowest of its pieces";
  EXPECT_TRUE(says(0, "<font color='#00ff00'> (12/12)"));
  EXPECT_FALSE(block(0).child("skill_icon").grey);
  give(*this, {.item_type = 0, .item_num = 0, .grid = weakest, .package_type = PACKAGE_TYPE_SXZB});
  tip.updateSuitInfo({.suitIds = {third}, .isDress = true});
  EXPECT_TRUE(says(0, getSuitEquipAttr(first)->name));  // without one of its pieces, a suit is shown at its first level
  EXPECT_TRUE(says(0, "<font color='#ff0000'> (11/12)"));
  tip.updateSuitInfo({.suitIds = {third}, .isDress = true, .checkFunc = [](i64) { return SuitTipOptions::Count{.have = 5, .need = 3}; }});
  EXPECT_TRUE(says(0, "(3/3)"));
  tip.updateSuitInfo({.suitIds = {third}});
  EXPECT_TRUE(says(0, getSuitEquipAttr(third)->name));
  EXPECT_FALSE(says(0, "/12)"));
  EXPECT_TRUE(block(0).child("skill_icon").grey);
  tip.updateSuitInfo({});
  EXPECT_TRUE(node.child("blocks").children.empty());
}
