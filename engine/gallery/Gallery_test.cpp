/*
 * Runs the engine in hidden windows and judges it by the pixels it draws. Most tests build a
 * scene, by loading it or from single objects, save a picture under the name from temporary(), and
 * read it back with Picture, which deletes the file. Shown serves tests of whole scenes, Studio
 * those of single bodies before a camera. Screen and Device are reached through get() and outlive
 * a test's own engine, so a test that changes their settings puts them back.
 */
#include "engine/gallery/Gallery.h"

#include <SDL.h>
#include <doctest/doctest.h>
#include <png.h>
#include <unistd.h>

#include <filesystem>

#include "engine/core/Device.h"
#include "engine/core/Log.h"
#include "engine/core/ScriptedRun.h"
#include "engine/effects/GroundSprite.h"
#include "engine/interface/Canvas.h"
#include "engine/pictures/OpenGL.h"
#include "engine/pictures/Sprite.h"
#include "engine/window/Window.h"
#include "engine/world/Camera.h"
#include "engine/world/MeshImage.h"
#include "engine/world/MeshReader.h"
#include "engine/world/Model.h"
#include "engine/world/WorldImage.h"

using namespace engine;

namespace {
// Reads a PNG file into memory and deletes it, so a file can be read only once and must be written
// anew for the next picture.
struct Picture {
  png_image image{};
  std::vector<uint8_t> pixels;
  explicit Picture(const std::string& file) {
    // libpng refuses an image without its version. The format must be set between the two reading
    // calls: the size of the buffer and the conversion to four bytes per pixel depend on it.
    image.version = PNG_IMAGE_VERSION;
    png_image_begin_read_from_file(&image, file.c_str());
    image.format = PNG_FORMAT_RGBA;
    pixels.resize(PNG_IMAGE_SIZE(image));
    png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    std::filesystem::remove(file);
  }
  // The colour of a pixel as 0xRRGGBBAA; y points up.
  unsigned at(Vector2 p) const {
    // The rows in memory begin at the top, so y is turned over: in a picture 100 pixels high, y =
    // 75 is row 24. Fractions are cut off, and a point outside the picture is not caught.
    const uint8_t* c = &pixels[size_t((int(image.height) - 1 - int(p.y)) * int(image.width) + int(p.x)) * 4];
    return unsigned(c[0]) << 24 | unsigned(c[1] << 16) | unsigned(c[2] << 8) | c[3];
  }
};
// The process id keeps test programs that run side by side from overwriting each other's picture.
// Within one process the name is the same at each call.
std::string temporary() {
  return std::filesystem::temp_directory_path() / ("gallery" + std::to_string(getpid()) + ".png");
}

// Loads a scene in a hidden window, and waits until its first object is there.
struct Shown {
  // The order matters twice: window and run are built from engine, and the tests take the three
  // members apart by position.
  Engine engine;
  Window window;
  ScriptedRun run;
  Shown(const char* scene, const char* first, int width, int height, double frame = 1 / 60.0)
      : window(engine, {.width = width, .height = height, .isHidden = true}), run(engine, frame) {
    (void)engine.scenes.load(scene, Scenes::Load::Alone);
    // REQUIRE ends the test here if the object doesn't come, so that the tests may use the scene
    // without asking again.
    REQUIRE(run.until(first));
  }
};
}  // namespace

TEST_CASE("every page of the gallery is drawn in few calls and without a complaint") {
  // The listener is added before the scene is loaded, so complaints while loading count, too. It
  // holds a reference to this string and is therefore removed before the test ends.
  std::string complaints;
  int listener = addLogListener([&](std::string_view text, std::string_view, LogLevel level) {
    if (level != LogLevel::Log) complaints += std::string(text) + "\n";
  });
  Shown shown("Gallery", "Gallery", 270, 585);
  auto& [engine, window, run] = shown;
  auto& gallery = *engine.scenes.active().all<Gallery>()[0];
  for (int page = 0; page < gallery.pageCount(); page++) {
    const std::string name = gallery.show(page);
    CAPTURE(name);
    run.wait(0.03);
    CHECK(gallery.get<Canvas>()->callCount() < 40);
  }
  gallery.show(1);
  run.picture(temporary());
  // A point 35 pixels left of the button's middle and 10 below it. Page 1 must be shown for this,
  // as the button is looked for in the running scene.
  Vector2 button = engine.scenes.active().find("Play")->position().xy() - Vector2{35, 10};
  CHECK((Picture(temporary()).at(button) & 0xff0000ff) == 0xff0000ff);  // red is full, as in the button's yellow
  CHECK(complaints == "");
  removeLogListener(listener);
}

TEST_CASE("the pages that are alive sell, search and close their windows") {
  Shown shown("Gallery", "Gallery", 270, 585, 0.1);
  auto& [engine, window, run] = shown;
  auto& gallery = *engine.scenes.active().all<Gallery>()[0];
  auto textOf = [&](const char* path) { return engine.scenes.active().find(path)->get<Label>()->text(); };
  gallery.show(3);
  // The script gives 0 when all its steps have succeeded. It buys, confirms, and then expects the
  // button Confirm to be gone, before the coins are read.
  CHECK(run.run("wait 0.2\ntap F/Buy\nwait 0.4\ntap Confirm\nwait 1\ngone Confirm") == 0);
  CHECK(textOf("Purse/Coins") == "12,250");
  gallery.show(4);
  CHECK(run.run("wait 0.2\ntap Search\ntype \"akir\"\nwait 0.1\ntap Cards/Card\nwait 0.1\nuntil Details/Window") == 0);
  CHECK(textOf("DetailName") == "Akira");
  CHECK(run.run("key Back\ngone Details/Window") == 0);
  // The same key quits the program when no window is open, so this shows that Back was used up by
  // closing the window.
  CHECK(!engine.isQuitting());
}

TEST_CASE("when the device has taken the graphics card away, all is seen again as before") {
  Shown shown("Gallery", "Gallery", 540, 585);
  auto& [engine, window, run] = shown;
  auto& gallery = *engine.scenes.active().all<Gallery>()[0];
  // Pictures by the name of the first page shown. Where several pages fit side by side, the last
  // calls of show() are clamped to the same view and merely write the same entry again.
  std::map<std::string, std::vector<uint8_t>> former;
  auto lookAtAll = [&](auto see) {
    for (int page = 0; page < gallery.pageCount(); page++) {
      std::string name = gallery.show(page);
      run.picture(temporary());
      see(name, Picture(temporary()).pixels);
    }
  };
  lookAtAll([&](const std::string& name, const std::vector<uint8_t>& pixels) { former[name] = pixels; });
  // The window is asked for while its context is still current. The new context on it knows none
  // of the old one's textures, buffers and programs; the pushed event tells the engine so, which
  // must then make them again.
  SDL_Window* surface = SDL_GL_GetCurrentWindow();
  SDL_GL_DeleteContext(SDL_GL_GetCurrentContext());
  REQUIRE(SDL_GL_CreateContext(surface));
  SDL_Event reset{.type = SDL_RENDER_DEVICE_RESET};
  SDL_PushEvent(&reset);
  // Compared byte for byte, since a still page has no reason to differ even slightly.
  lookAtAll([&](const std::string& name, const std::vector<uint8_t>& pixels) {
    CAPTURE(name);
    if (name != "Clips" && name != "Effects") CHECK(pixels == former[name]);  // those two never stand still
  });
}

TEST_CASE("a script sees in a picture what its fingers did, without a display") {
  Shown shown("TouchBoard", "Board/Center", 540, 1170);
  auto& [engine, window, run] = shown;
  CHECK(Screen::get().width == 540);
  // The middle of the screen of 540 x 1170. The finger is never lifted, so its marker and the lit
  // target are still there when the picture is taken.
  Input::touch(1, TouchPhase::Began, {270, 585});
  run.wait(0.5);
  run.picture(temporary());
  Picture seen(temporary());
  CHECK(seen.at({5, 5}) == 0x141821ff);
  CHECK(seen.at({270, 500}) == 0xff3b5cff);       // the target under the finger is lit
  CHECK(seen.at({270, 585 - 40}) == 0xffd21fff);  // the finger's marker
  run.key(Key::Back);
  CHECK(engine.isQuitting());
}

TEST_CASE("a lower resolution draws fewer pixels of the same") {
  Shown shown("TouchBoard", "Board/Center", 540, 1170);
  auto& [engine, window, run] = shown;
  // 378 / 540 and 819 / 1170 are both 0.7, so the unsafe edge of 100 pixels must shrink to 70
  // along with the screen.
  Screen::get().unsafe.top = 100;
  Device::get().setResolution(378, 819);
  CHECK(Screen::get().unsafe.top == doctest::Approx(70));
  run.wait(0.1);
  run.picture(temporary());
  Picture film(temporary());
  CHECK(film.image.width == 378);
  CHECK(film.at({5, 5}) == 0x141821ff);
  // The middle of the smaller picture, as 270, 585 is that of the full one.
  CHECK(film.at({189, 409}) == 0x2c4079ff);
  Device::get().setResolution(538, 1166);  // nearly the full size, as after rounding: counts as the full size
  CHECK(Screen::get().height == 1170);
  // The window's new size replaces the lowered resolution: the picture is 800 wide, not a part of
  // it. The next call lowers it again, to 0.9 of 800 x 300.
  run.run("size 800x300");  // as if on another device
  run.wait(0.1);
  run.picture(temporary());
  CHECK(Picture(temporary()).image.width == 800);
  Device::get().setResolution(720, 270);
  CHECK(Screen::get().height == 270);
  // The screen outlives this test's engine, and the next test should begin without an unsafe edge.
  Screen::get().unsafe = {};
}

TEST_CASE("what is drawn into a texture is seen through an image, upright and with its transparency") {
  Engine engine;
  Window window(engine, {.width = 400, .height = 800, .isHidden = true});
  auto texture = std::make_shared<RenderTexture>(100, 100);
  Drawing drawing;
  Shape red, green;
  red.top = red.bottom = {1, 0, 0, 1};
  green.top = green.bottom = {0, 1, 0, 0.5f};
  // Red fills the upper half and green the lower left quarter; the lower right stays empty. A
  // texture that is upside down or mirrored would therefore be noticed.
  drawing.shape(Plane(), {{0, 50}, {100, 100}}, red);
  drawing.shape(Plane(), {{0, 0}, {50, 50}}, green);
  Painting painting;
  painting.add(drawing);
  texture->begin();
  painting.show(Projection::flat({0, 0}, {100, 100}));
  texture->end();
  REQUIRE(texture->save(temporary()));
  Picture saved(temporary());
  CHECK(saved.at({75, 75}) == 0xff0000ff);
  // Half transparent, yet green is full: the saved colour is not darkened by its alpha of 0.5,
  // which becomes 0x80.
  CHECK(saved.at({25, 25}) == 0x00ff0080);
  CHECK(saved.at({75, 25}) == 0);

  Object& canvas = Object::create("Canvas");
  canvas.add<Canvas>();
  auto& image = Object::create("Image", &canvas).add<Image>();
  // The canvas is 1080 units wide, so the image covers 400 x 400 pixels in the middle of the
  // window, from y = 200 to 600. A pixel of the texture is 4 x 4 on the screen: 300, 500 shows the
  // texture's 75, 75.
  image.object().rect()->setSize({1080, 1080});
  image.setTexture(texture);
  ScriptedRun(engine).picture(temporary());
  Picture seen(temporary());
  CHECK(seen.at({300, 500}) == 0xff0000ff);
  // The mask 0xff0000 takes a pixel's green: first in the half-transparent green rectangle, then beside it.
  CHECK((seen.at({100, 300}) & 0xff0000) > 0x800000);
  CHECK((seen.at({300, 300}) & 0xff0000) < 0x200000);
}

TEST_CASE("where the processor draws, shapes, pictures and letters take more calls, and look the same") {
  Engine engine;
  Window window(engine, {.width = 400, .height = 400, .isHidden = true});
  const Color gold{1, 0.8f, 0.2f, 1}, blue{0.1f, 0.3f, 1, 0.8f};
  // Between them the looks use arcs, patterns, rounded and cut corners, a lip, an edge with a
  // glint, and softness, so that the two ways of drawing are compared for each of these.
  const Shape looks[] = {{.arc = 0.3f},
                         {.arc = 0.8f, .pattern = Pattern::Stripes},
                         {.radius = 30, .pattern = Pattern::Dots},
                         {.radius = 20, .isCut = true, .pattern = Pattern::Honeycomb},
                         {.radius = 20, .corners = Shape::TopLeft, .lip = 12},
                         {.edge = 8, .edgeColor = blue, .glint = 0.5f},
                         {.softness = 15}};
  std::shared_ptr<Texture> textures[2];
  // Two pixels side by side. The first is red in one texture and yellow in the other, so that a
  // mixed-up texture changes the picture.
  for (uint8_t i = 0; i < 2; i++)
    textures[i] = std::make_shared<Texture>(2, 1, Texture::Format::Color,
                                            std::vector<uint8_t>{255, uint8_t(255 * i), 0, 255, 0, 90, 200, 255});
  // Neighbours cover each other, so that none may change its place in the order.
  std::vector<Drawing> drawings;
  // Each column is 80 wide but begins 50 after the former, and the rows overlap by 20.
  for (int i = 0; i < 7; i++) {
    Shape look = looks[i];
    look.top = gold;
    look.bottom = blue;
    const float x = 10 + 50 * float(i);
    drawings.emplace_back().shape(Plane(), {{x, 260}, {x + 80, 380}}, look);
    drawings.emplace_back().picture(Plane(), {{x, 160}, {x + 80, 280}}, textures[i % 2], {{0, 0}, {1, 1}}, look);
    Sprite::find("coin")->draw(drawings.emplace_back(), Plane(), {{x, 80}, {x + 80, 180}}, look);
    // Goes into the same drawing as the sprite before it, so a column makes three drawings, not
    // four.
    drawings.back().picture(Plane(), {{x, 20}, {x + 80, 100}}, textures[i % 2], {{0, 0}, {1, 1}}, look);
  }
  std::vector<uint8_t> pixels[2];
  // Ends with false, which leaves the device as the other tests expect it.
  for (const bool isDrawnByProcessor : {true, false}) {
    Device::get().isDrawnByProcessor = isDrawnByProcessor;
    Painting painting;
    for (const Drawing& drawing : drawings) painting.add(drawing);
    // One call for each of the 7 x 3 drawings where the processor draws; otherwise all of them fit
    // into a single call, in spite of different textures and looks.
    CHECK(painting.callCount() == (isDrawnByProcessor ? 21 : 1));
    RenderTexture texture(400, 400);
    texture.begin();
    painting.show(Projection::flat({0, 0}, {400, 400}));
    texture.end();
    REQUIRE(texture.save(temporary()));
    pixels[isDrawnByProcessor] = Picture(temporary()).pixels;
  }
  int most = 0;
  // The bytes become int before they are subtracted, so a negative difference is kept and abs()
  // works. Up to 2 of 255 is allowed for rounding.
  for (size_t i = 0; i < pixels[0].size(); i++) most = std::max(most, std::abs(pixels[0][i] - pixels[1][i]));
  CHECK(most <= 2);
}

// Counts the render buffers of the current OpenGL context by trying the names 1 to 99; a higher
// name would be missed. A name counts only once it has been bound, so this needs a window whose
// context is current.
static int renderBuffers() {
  int count = 0;
  for (GLuint name = 1; name < 100; name++) count += glIsRenderbuffer(name);
  return count;
}

TEST_CASE("of small worlds that nobody sees, only the latest stay ready for a while; all are drawn again as before") {
  Engine engine;
  Window window(engine, {.width = 200, .height = 200, .isHidden = true});
  Object& canvas = Object::create("Canvas");
  canvas.add<Canvas>();
  std::vector<Object*> sheets;
  for (int i = 0; i < 4; i++) {
    sheets.push_back(&Object::create("Sheet", &canvas));
    sheets[i]->add<WorldImage>().setWorld("MotionStage");
    sheets[i]->rect()->setSize({1080, 1080});
    sheets[i]->setActive(false);
  }
  // Shows one sheet alone for a single picture and switches it off again, so that its world is
  // unseen from then on.
  const auto look = [&](Object& sheet) {
    sheet.setActive(true);
    ScriptedRun(engine).picture(temporary());
    sheet.setActive(false);
    return Picture(temporary()).pixels;
  };
  std::vector<std::vector<uint8_t>> first;
  for (Object* sheet : sheets) first.push_back(look(*sheet));
  // Four worlds have been drawn by now, but only two still have their buffers.
  CHECK(renderBuffers() == 2 * 2);  // colours and depths, for two worlds
  // Ten seconds in steps of one: long enough for the last two to give up their buffers as well.
  // The loop below then has to build each world anew.
  ScriptedRun(engine, 1).wait(10);
  CHECK(renderBuffers() == 0);
  for (size_t i = 0; i < sheets.size(); i++) CHECK(look(*sheets[i]) == first[i]);
}

TEST_CASE("without a graphics card, a world has smooth edges unless it covers most of the screen") {
  // The canvas is 1080 units wide on 100 pixels, so a height of 1080 is half of the window's 200
  // pixels and 2160 is all of them. The full one goes without the second buffer.
  for (const auto& [height, buffers] : {std::pair{1080.f, 2}, {2160.f, 1}}) {  // depths, and colours of smooth edges
    Engine engine;
    Window window(engine, {.width = 100, .height = 200, .isHidden = true});
    Device::get().isDrawnByProcessor = true;
    Object& canvas = Object::create("Canvas");
    canvas.add<Canvas>();
    auto& world = Object::create("World", &canvas).add<WorldImage>();
    world.object().rect()->setSize({1080, height});
    world.setWorld("MotionStage");
    engine.step(1 / 60.0);
    CHECK(renderBuffers() == buffers);
    // The device keeps this setting after the engine is gone. The check above doesn't end the test
    // when it fails, so this line is reached all the same.
    Device::get().isDrawnByProcessor = false;
  }
}

TEST_CASE("small worlds and still pictures of meshes are as sharp as a screen that grows") {
  Engine engine;
  Window window(engine, {.width = 100, .height = 200, .isHidden = true});
  Object& canvas = Object::create("Canvas");
  canvas.add<Canvas>();
  auto& world = Object::create("World", &canvas).add<WorldImage>();
  auto& mesh = Object::create("Mesh", &canvas).add<MeshImage>();
  for (Image* image : {(Image*)&world, (Image*)&mesh}) image->object().rect()->setSize({1080, 1080});
  world.setWorld("MotionStage");
  mesh.setMesh("dome");
  // The world is exactly as wide as its 100 pixels on the screen. The mesh gets the next power of
  // two: 128 for 100, and 256 for 200 after the screen has grown.
  CHECK(std::pair(world.texture()->width(), mesh.texture()->height()) == std::pair(100, 128));
  Screen::get().resize(200, 400);
  CHECK(std::pair(world.texture()->width(), mesh.texture()->height()) == std::pair(200, 256));
}

TEST_CASE("a face ends inside its picture, whatever it wears on its head") {
  Engine engine;
  Window window(engine, {.width = 100, .height = 200, .isHidden = true});
  Object& canvas = Object::create("Canvas");
  canvas.add<Canvas>();
  auto& face = Object::create("Face", &canvas).add<MeshImage>();
  face.object().rect()->setSize({1080, 1080});
  for (const char* name : {"Sarah", "Lockheart", "Dutch.2"}) {
    CAPTURE(name);
    face.setMesh(name);
    ScriptedRun(engine).picture(temporary());
    const Picture seen(temporary());
    // The face's picture is the square of 100 pixels in the middle of the window, from y = 50 to
    // 149. This point lies above it, so it has the colour of the empty canvas.
    const unsigned ground = seen.at({50, 199});
    // Without this, a face that isn't drawn at all would pass as one that isn't cut off.
    CHECK(seen.at({50, 100}) != ground);
    int cut = 0;  // pixels of the face at the upper edge of its picture
    for (int x = 0; x < 100; x++) cut += seen.at({float(x), 149}) != ground;
    CHECK(cut == 0);
  }
}

namespace {
// Draws 2 x 2 units of the world into a picture of 100 x 100 pixels.
struct Studio {
  // The members are built in this order: objects need the engine, and the film needs the window's
  // graphics context. One unit of the world is 50 pixels, and the world's origin is at 50, 50.
  Engine engine;
  Window window{engine, {.width = 100, .height = 100, .isHidden = true}};
  Camera& camera = Object::create("Eye").add<Camera>();
  std::shared_ptr<RenderTexture> film = std::make_shared<RenderTexture>(100, 100);
  Studio() {
    camera.object().setLocalPosition({0, 0, -10});
    camera.setHalfHeight(1);
    camera.setTarget(film);
  }
  // Makes a body from one line in the language of mesh files. A mistake in the line ends the test.
  // The body wears the material Plain until the test gives it another one.
  Model& add(const std::string& shape, Vector3 at = {}) {
    auto& model = Object::create("Thing").add<Model>();
    auto text = parseTree("thing\n  " + shape + "\n", [](int, const std::string& mistake) { FAIL(mistake); });
    model.setMesh(readMesh({"Test.meshes", text[0]}));
    model.setMaterial("Plain");
    model.object().setLocalPosition(at);
    return model;
  }
  Picture picture() {
    // Renders at once, without a step of the engine, so what a test has just set must already
    // show.
    camera.render();
    REQUIRE(film->save(temporary()));
    return Picture(temporary());
  }
};

// A texture with four colours, given as 0xRRGGBB, one in each quarter. The first rows are the
// upper ones.
std::shared_ptr<Texture> quarters(unsigned upperLeft, unsigned upperRight, unsigned lowerLeft, unsigned lowerRight) {
  std::vector<uint8_t> pixels;
  for (int y = 0; y < 16; y++)
    for (int x = 0; x < 16; x++) {
      unsigned color = y < 8 ? x < 8 ? upperLeft : upperRight : x < 8 ? lowerLeft : lowerRight;
      pixels.insert(pixels.end(), {uint8_t(color >> 16), uint8_t(color >> 8), uint8_t(color), 255});
    }
  return std::make_shared<Texture>(16, 16, Texture::Format::Color, pixels);
}
}  // namespace

TEST_CASE("a main texture lies on every side the right way round; a lit ball lights what faces the same way") {
  Studio studio;
  auto picture = quarters(0xff0000, 0x00ff00, 0x0000ff, 0xffffff);
  // Shading darkens the sides, so only the strongest part of a colour is asked for. White would
  // count as red, which is why the lower right quarter is not checked here.
  auto brightest = [](unsigned color) { return color >> 24 > 99 ? 'r' : (color >> 16 & 255) > 99 ? 'g' : 'b'; };
  auto& box = studio.add("box 1 bevel=0");
  box.ownMaterial().set("_MainTexture", picture);
  // These turns bring five of the box's six sides before the camera. The side covers the pixels 25
  // to 75, so a point 15 from the middle lies well within a quarter.
  for (Vector3 turn : {Vector3{0, 0, 0}, {0, 90, 0}, {0, 180, 0}, {0, -90, 0}, {-90, 0, 0}}) {
    CAPTURE(turn.x);
    CAPTURE(turn.y);
    box.object().setLocalRotation(Quaternion::degrees(turn));
    auto seen = studio.picture();
    CHECK(brightest(seen.at({35, 65})) == 'r');
    CHECK(brightest(seen.at({65, 65})) == 'g');
    CHECK(brightest(seen.at({35, 35})) == 'b');
  }
  box.object().destroy();
  studio.add("ball 1").ownMaterial().set("_MatCap", picture);
  // The ball takes its colour from the direction in which its surface faces: what faces up and
  // left gets the upper left quarter. No other light is mixed in, so the colours are exact.
  auto seen = studio.picture();
  CHECK(seen.at({35, 65}) == 0xff0000ff);
  CHECK(seen.at({65, 65}) == 0x00ff00ff);
  CHECK(seen.at({35, 35}) == 0x0000ffff);
}

TEST_CASE("a body far from the world's middle looks as in it, to a camera that moves along") {
  Studio studio;
  auto& box = studio.add("box 0.99 bevel=0");
  const auto near = studio.picture().pixels;
  // At 3000 a float moves in steps of about 0.0002. Equal pixels are possible only if such
  // roundings don't reach the picture, where a pixel is 0.02 units wide.
  const Vector3 way{2000.3f, 0, -3000.3f};
  for (Object* moved : {&box.object(), &studio.camera.object()}) moved->setLocalPosition(moved->localPosition() + way);
  CHECK(studio.picture().pixels == near);
}

TEST_CASE("a model's own values hide those of its material, which others share, until it gets new ones") {
  Studio studio;
  auto& left = studio.add("box 0.5 bevel=0 glow=1", {-0.5f, 0, 0});
  auto& right = studio.add("box 0.5 bevel=0 glow=1", {0.5f, 0, 0});
  auto colors = [&] {
    auto seen = studio.picture();
    return std::pair{seen.at({25, 50}), seen.at({75, 50})};
  };
  auto plain = colors();
  CHECK(plain == std::pair{0xffffffffu, 0xffffffffu});
  left.setValues({{"_Color", Color{1, 0, 0}}});
  CHECK(colors() == std::pair{0xff0000ffu, 0xffffffffu});
  // setValues() replaces the former values as a whole. If the red were still there, it would be
  // multiplied with the blue texture and give black.
  left.setValues({{"_MainTexture", quarters(0xff, 0xff, 0xff, 0xff)}});
  CHECK(colors() == std::pair{0x0000ffffu, 0xffffffffu});
  left.setValues({});
  CHECK(colors() == plain);
  // Neither model got a material of its own by this; the right one stayed white all along.
  CHECK(left.material() == right.material());
}

TEST_CASE("a sign on the ground reaches over kerbs, but not over the feet of whoever stands on it") {
  Studio studio;
  studio.add("box 0.5 bevel=0 glow=1", {-0.5f, 0, 0});
  studio.add("box 0.5 bevel=0 glow=1", {0.5f, 0, 0}).setMaterial("Fighter");
  auto& sign = Object::create("Sign").add<GroundSprite>();
  // By depth alone the sign would cover both boxes, as it fills the whole picture. The right one
  // shows through only because of its material.
  sign.object().setPosition({0, 0, -0.6f});  // nearer to the camera than both boxes
  sign.object().setRotation(Quaternion::degrees({90, 0, 0}));
  sign.setShape(Flat::Square);
  sign.setEdge(0);
  sign.setSize({2, 2});
  sign.setColor({1, 0, 0});
  const auto seen = studio.picture();
  CHECK(seen.at({25, 50}) == 0xff0000ff);
  CHECK(seen.at({75, 50}) == 0xffffffff);
}

TEST_CASE("a wide ring looks the same where the processor draws it in pieces") {
  Studio studio;
  studio.camera.setHalfHeight(6);
  studio.film = std::make_shared<RenderTexture>(400, 400);
  studio.camera.setTarget(studio.film);
  // The device is set back before REQUIRE can end the test, so a failure here doesn't change how
  // later tests draw.
  const auto picture = [&](bool isDrawnByProcessor) {
    Device::get().isDrawnByProcessor = isDrawnByProcessor;
    studio.camera.render();
    Device::get().isDrawnByProcessor = false;
    REQUIRE(studio.film->save(temporary(), true));
    return Picture(temporary()).pixels;
  };
  const auto nothing = picture(false);
  auto& ring = Object::create("Ring").add<GroundSprite>();
  ring.setShape(Flat::Ring);
  struct Case {
    std::string name;
    // The size below is twice the radius. The camera sees 6 units to each side, so a radius of 6
    // touches the edges of the picture.
    float radius, edge, amount = 1, turn = 0;
    Color color{1, 0.8f, 0.2f, 0.5f};  // where two pieces overlapped, it would be brighter
  } cases[] = {{"too small for pieces", 2.9f, 0.1f},
               {"the smallest in pieces", 3, 0.1f},
               {"a thin line", 5.5f, 0.006f},
               {"as wide as the picture", 6, 0.035f},
               {"half", 5, 0.06f, 0.5f},
               {"turned, and a part that ends within a piece", 5, 0.3f, 0.8f, 37},
               {"a disc", 5, 1},
               {"red, with a dark rim", 5, 0.1f, 1, 0, {1, 0.2f, 0.3f, 0.5f}},
               {"thin and red", 3, 0.01f, 1, 0, {1, 0.2f, 0.3f, 0.5f}}};
  for (const Case& each : cases) {
    CAPTURE(each.name);
    ring.setColor(each.color);
    ring.setSize(Vector2{2, 2} * each.radius);
    ring.setEdge(each.edge);
    ring.setAmount(each.amount);
    // At -90 degrees the ring faces the camera and is a circle; at -40 it is seen aslant, as an
    // ellipse.
    for (float tilt : {-90.f, -40.f}) {
      CAPTURE(tilt);
      ring.object().setRotation(Quaternion::degrees({tilt, 0, 0}) * Quaternion::degrees({0, each.turn, 0}));
      const auto whole = picture(false), inPieces = picture(true);
      // Two empty pictures would be alike, too, so the ring must be seen at all.
      CHECK(whole != nothing);
      int furthest = 0;
      for (size_t i = 0; i < whole.size(); i++) furthest = std::max(furthest, std::abs(whole[i] - inPieces[i]));
      CHECK(furthest <= 2);
    }
  }
}

// Some people don't tell red from grass.
TEST_CASE("a red ring and the storm's ground differ from grass by their brightness, too") {
  Studio studio;
  // Weighs red, green and blue by 2, 7 and 1, so white is 2550. The grass colour #77a746, if it
  // were not shaded, would be 2 * 119 + 7 * 167 + 70 = 1477.
  const auto brightness = [](unsigned color) {
    return 2 * (color >> 24) + 7 * (color >> 16 & 255) + (color >> 8 & 255);
  };
  auto& grass = studio.add("box 4x4x0.1 bevel=0 color=#77a746");
  const unsigned safe = brightness(studio.picture().at({50, 50}));
  // The circle lies 100 units away with a radius of 1, so the whole picture is outside it, in the
  // storm. Only the material Ground may get much darker there.
  studio.camera.setSafeCircle({100, 0, 0}, 1);
  CHECK(brightness(studio.picture().at({50, 50})) > 0.75 * safe);  // what stands on the ground stays bright
  grass.setMaterial("Ground");
  CHECK(brightness(studio.picture().at({50, 50})) < 0.7 * safe);
  grass.setMaterial("Plain");
  studio.camera.setSafeCircle({}, 0);

  auto& ring = Object::create("Ring").add<GroundSprite>();
  ring.object().setLocalPosition({0, 0, -1});
  ring.object().setRotation(Quaternion::degrees({-90, 0, 0}));
  ring.setShape(Flat::Ring);
  ring.setSize({1.6f, 1.6f});
  ring.setEdge(0.2f);
  // Walks from the ring's middle to the right edge of the picture and so crosses its rim once. It
  // starts from the grass, so a result equal to safe means that nothing on the way is darker.
  const auto darkest = [&](Color color) {
    ring.setColor(color);
    const Picture seen = studio.picture();
    unsigned least = safe;
    for (float x = 50; x < 100; x++) least = std::min(least, brightness(seen.at({x, 50})));
    return least;
  };
  CHECK(darkest({1, 0.23f, 0.36f}) < 0.3 * safe);
  CHECK(darkest({0.13f, 0.81f, 1}) == safe);
  grass.object().destroy();
}

TEST_CASE("a camera with a shader of its own draws only what has an outline, solid or clear") {
  Studio studio;
  studio.add("box 0.5 bevel=0 color=#ff0000", {-0.5f, 0.5f, 0}).setMaterial("Toon");
  studio.add("box 0.5 bevel=0", {0.5f, 0.5f, 0});
  auto& ghost = studio.add("box 0.5 bevel=0", {-0.5f, -0.5f, 0});
  ghost.ownMaterial().setShader("Toon Alpha Outlined");
  // Almost clear, but the camera's shader must draw it as solid white as the first box.
  ghost.ownMaterial().set("_Color", Color{1, 1, 1, 0.1f});
  studio.camera.setShader("Toon Shadow");
  auto seen = studio.picture();
  CHECK(seen.at({25, 75}) == 0xffffffff);
  CHECK(seen.at({75, 75}) == 0);
  CHECK(seen.at({25, 25}) == 0xffffffff);
  studio.camera.setShader("");
  // The mask keeps blue and alpha: the box is opaque and has little blue, so it is red again and
  // no longer white.
  CHECK((studio.picture().at({25, 75}) & 0xffff) < 0x40ff);
  CHECK(studio.picture().at({75, 75}) != 0);
}

TEST_CASE("materials share the programs of what is alike: lines, shadows, and bodies with a line and without") {
  Engine engine;
  Window window(engine, {.width = 100, .height = 100, .isHidden = true});
  // Gives the address of the program, so equal results mean one shared program and not merely two
  // alike.
  const auto program = [](const char* material, const char* step = "") { return &Material::get(material)->use(step); };
  for (const char* step : {"OUTLINE", "SHADOW"}) CHECK(program("Water", step) == program("Camo", step));
  CHECK(program("Prop") == program("Plain"));
  CHECK(program("Water") == program("Pond"));
  CHECK(program("Prop") != program("Water"));
}

TEST_CASE("two cameras in one window each show their own bodies and shadows") {
  Studio studio;
  Object& left = studio.camera.object();
  studio.camera.setTarget(nullptr);
  studio.camera.setShadows(true);
  left.setLocalRotation(Quaternion::degrees({45, 0, 0}));
  // Looks down at 45 degrees from 7 up and 7 back, so the middle of its view is the origin's
  // height and depth at x = -20. The two cameras are 40 units apart, and neither sees the other's
  // bodies.
  left.setLocalPosition({-20, 7, -7});
  Object& right = left.copy();
  right.get<Camera>()->setHalfHeight(1);
  right.get<Camera>()->setShadows(true);
  right.setLocalPosition({20, 7, -7});
  for (float side : {-1.f, 1.f}) {  // a block over a plate, one pair in each half of the picture
    // Half a unit outwards from the camera's middle, which is pixel 25 for the left pair and 75
    // for the right one. The blocks differ in height, so the two pairs don't look alike.
    studio.add("box 0.8x0.1x0.8 bevel=0", {20.5f * side, -0.4f, 0});
    studio.add("box 0.3 bevel=0", {20.5f * side, 0.1f * side, 0});
  }
  const auto see = [&](bool isLeft, bool isRight) {
    left.setActive(isLeft);
    right.setActive(isRight);
    ScriptedRun(studio.engine).picture(temporary());
    return Picture(temporary());
  };
  const Picture onlyLeft = see(true, false), onlyRight = see(false, true), both = see(true, true);
  int different = 0;
  // Each half of the common picture must equal the picture of its camera alone. A camera that
  // wiped out the other's bodies or used its shadows would show here.
  for (float x = 0; x < 100; x++)
    for (float y = 0; y < 100; y++) different += both.at({x, y}) != (x < 50 ? onlyLeft : onlyRight).at({x, y});
  CHECK(different == 0);
  // If both cameras saw the same, the comparison above would prove nothing.
  CHECK(onlyLeft.pixels != onlyRight.pixels);
}
