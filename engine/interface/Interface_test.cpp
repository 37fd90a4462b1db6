/*
 * Plays the interface as a player would and checks what comes of it. Each test builds a Page from
 * a scene's text or has a helper do so, sends fingers and keys through page.run or Input, lets
 * pictures pass, and then reads rects, texts or what listeners wrote down. What is given to Input
 * takes effect with the next engine.step, so a step or a wait must come before the check, while
 * run.tap and its like let pictures pass themselves. Screen is shared by the tests: a Page sets
 * its size anew but not its unsafe borders, so a test that changes those puts them back.
 */
#include <doctest/doctest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <numbers>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Keyboard.h"
#include "engine/interface/Label.h"
#include "engine/interface/Layout.h"
#include "engine/interface/RowList.h"
#include "engine/interface/ScrollView.h"
#include "engine/interface/TextField.h"

using namespace engine;

namespace {
// A window of 1080 x 1920 pixels with what a scene's text describes; a pixel is a unit.
struct Page {
  // Must stand before `run`, which is built from it: members are made in the order of their
  // declaration and destroyed in reverse.
  Engine engine;
  ScriptedRun run{engine};

  explicit Page(const std::string& text) {
    Screen::get().resize(1080, 1920);
    // The process id keeps two test programs that run at once from writing into each other's file.
    // Within one program the path is the same for each Page.
    std::string file = std::filesystem::temp_directory_path() / ("page" + std::to_string(getpid()) + ".scene");
    // The stream is a temporary, closed at the end of this statement, so the whole text is in the
    // file before its time is set and the template is read.
    std::ofstream(file) << text;
    // Pages follow each other faster than a file's time may tell apart, and they share one path.
    // The counter gives each text a second of its own. It must be set after the writing, which
    // would put the present time there again.
    std::filesystem::last_write_time(file, std::filesystem::file_time_type(std::chrono::seconds(++s_Time)));
    // The roots are switched on after the whole text has been built, and one that the text turns
    // off stays off.
    for (auto& root : Template::build(file)) root.object->setActive(root.isOn);
    std::filesystem::remove(file);
    // A few pictures pass here, so that a test starts with a page that has been laid out and
    // drawn.
    run.wait(0.05);
  }
  // The result of the search is used without a check, so the path must name an object that exists.
  // The same holds for the component in `get`.
  Object& operator[](std::string_view path) { return *engine.scenes.active().find(path); }
  template <class T> T& get(std::string_view path) { return *(*this)[path].below<T>(); }
  // Gives the name of the object whose graphic a touch at this pixel would reach, or an empty text
  // where there is none. Pixels count from the lower left corner of the window.
  std::string touched(Vector2 pixel) {
    Graphic* graphic = Canvas::at(pixel);
    return graphic ? graphic->object().name() : "";
  }
  // Shared by all pages and counted up before use, so no two pages of one run have the same file
  // time.
  static inline int s_Time = 0;
};
}  // namespace

// The scale is the smaller of width / 1080 and height / 1920. For 1920 x 1080 these are 1.78 and
// 0.5625, so the canvas is 1920 / 0.5625 = 3413.33 units wide and 1080 / 0.5625 = 1920 high. The
// larger scale would leave fewer than 1920 units of height.
TEST_CASE("a canvas fills its window, and its least size always fits") {
  struct Row {
    int width, height;
    Vector2 units;
  };
  Page page("Window Canvas");
  for (auto& row : {Row{1080, 1920, {1080, 1920}}, Row{540, 1170, {1080, 2340}}, Row{1920, 1080, {3413.33f, 1920}}}) {
    Screen::get().resize(row.width, row.height);
    Rect& rect = *page["Window"].rect();
    CHECK(rect.size().x == doctest::Approx(row.units.x));
    CHECK(rect.size().y == doctest::Approx(row.units.y));
    // World corners are in pixels whatever the scale: corner 0 is the lower left and corner 2 the
    // upper right, so the canvas must span the window exactly.
    CHECK(rect.worldCorners()[0].length() < 0.01f);
    CHECK((rect.worldCorners()[2] - Vector3{float(row.width), float(row.height)}).length() < 0.01f);
  }
}

TEST_CASE("what must be seen keeps out of the device's corners") {
  Page page("Window Canvas\n  Safe fill SafeArea");
  // The borders are set before the size, here and in the next test, so that they are in place when
  // the page is fitted to the window. With 90 pixels taken from the top, the upper edge comes to
  // 1920 - 90 = 1830.
  Screen::get().unsafe = {.left = 0, .bottom = 40, .right = 0, .top = 90};
  Screen::get().resize(1080, 1920);
  auto corners = page["Safe"].rect()->worldCorners();
  CHECK(corners[0].y == doctest::Approx(40));
  CHECK(corners[2].y == doctest::Approx(1830));
  // Screen outlives this page, so borders left here would shift the pages of later tests.
  Screen::get().unsafe = {};
}

// The page is first limited to 1080 units within the safe part and then loses 30 units at either
// side. At 2160 x 1920 with 200 unsafe pixels on the left, the safe part has its middle at (200 +
// 2160) / 2 = 1180, and the page reaches 510 to either side: 670 to 1690. At 1080 x 960 the scale
// is 0.5, so the same 510 units are 255 pixels around 540: 285 to 795.
TEST_CASE("on a wide screen a page stands in the middle, and its strips and lists reach the window's sides") {
  struct Row {
    int width, height;
    float unsafeLeft, left, right;  // pixels
  };
  Page page(R"(
Window Canvas
  Page    fill=30,0,30,0 SafeArea widest=1080
    Strip fill-bottom=0,0 0x200 Image reachesSides=yes
    Plate fill-top=0,0 0x200 Image
    List  fill=0,400,0,400 ScrollView content=Rows reachesSides=yes
      Rows fill-top=0,0 0x3000
)");
  for (auto& row : {Row{1080, 1920, 0, 30, 1050}, Row{540, 1170, 0, 15, 525}, Row{2160, 1920, 0, 570, 1590},
                    Row{2160, 1920, 200, 670, 1690}, Row{1080, 960, 0, 285, 795}, Row{1080, 1920, 100, 130, 1050}}) {
    CAPTURE(row.width);
    CAPTURE(row.unsafeLeft);
    Screen::get().unsafe.left = row.unsafeLeft;
    Screen::get().resize(row.width, row.height);
    const auto corners = page["Page"].rect()->worldCorners();
    CHECK(corners[0].x == doctest::Approx(row.left));
    CHECK(corners[2].x == doctest::Approx(row.right));
    // Two pixels beneath the window's upper edge, which lies within Plate's height but outside the
    // strip and the list.
    const auto width = float(row.width), top = float(row.height) - 2;
    // Two places just inside the page and two at the window's very sides. At the sides, Strip and
    // List can be met because of reachesSides.
    for (float x : {1.f, row.left + 1, row.right - 1, width - 1}) {
      CHECK(page.touched({x, 2}) == "Strip");
      CHECK(page.touched({x, top / 2}) == "List");
    }
    // Plate lacks reachesSides and ends with the page, so a touch beside it meets nothing. This
    // shows that it isn't the page itself that has become wider.
    for (float x : {row.left - 2, row.right + 2}) CHECK(page.touched({x, top}) == "");
    CHECK(page.touched({row.left + 2, top}) == "Plate");
  }
  Screen::get().unsafe = {};
}

// The page piles up the cases that decide who gets a touch: the order of canvases, a canvas within
// a canvas, a mask, a group that lets touches through and a graphic that is no target. Each pixel
// below is chosen so that one of these decides.
TEST_CASE("a finger reaches the topmost graphic that stops it") {
  Page page(R"(
Back Canvas
  Ground fill Image
  Half   left=0,0 540x1920 Mask
    Wide left=0,0 1080x200 Image
  Glass  right=0,0 540x100 Image Group blocksTouches=no
  Panel  top=0,0 1080x300 Canvas
    Plate fill Image
  Closed bottom=0,0 1080x300 Canvas order=5
    Lid fill Image
Front Canvas order=1
  Sign top=0,0 100x100 Image
  Gone top=0,-400 100x100 Image isTarget=no
)");
  // A canvas that is switched off takes no touches although its order of 5 is the highest. The
  // same pixel answers Ground now and Lid once the canvas is on again.
  page.get<Canvas>("Closed").setEnabled(false);
  // Sign and Plate both lie here. Sign wins because its canvas has the order 1, while Panel has
  // none of its own.
  CHECK(page.touched({540, 1900}) == "Sign");
  CHECK(page.touched({200, 1900}) == "Plate");
  // Gone covers this pixel, from 1420 to 1520 in height, but isn't a target, so the touch goes on
  // to Ground.
  CHECK(page.touched({540, 1500}) == "Ground");
  CHECK(page.touched({200, 960}) == "Wide");
  CHECK(page.touched({800, 960}) == "Ground");  // Glass lets the touch through, and Half's mask hides Wide here
  CHECK(page.touched({540, 100}) == "Ground");
  page.get<Canvas>("Closed").setEnabled(true);
  CHECK(page.touched({540, 100}) == "Lid");
  page["Half"].add<Button>();
  // coverOf tells what a touch would meet instead of the object that is asked for. At x = 200
  // nothing is in the way of Wide; at x = 800 the mask has cut Wide off, and Ground is there.
  CHECK(Screen::get().coverOf(page["Wide"], {200, 960}) == "");
  CHECK(Screen::get().coverOf(page["Wide"], {800, 960}) == "Ground");
  page["Ground"].setActive(false);
  page["Closed"].setActive(false);
  CHECK(page.touched({540, 100}) == "");
}

// The clicks are gathered in one text, so each check shows the order of the clicks and also that
// the taps before it added none.
TEST_CASE("a button is clicked where it was pressed, unless it can't be used or its list scrolls") {
  Page page(R"(
Window Canvas
  Dialog fill Group
    Buy button top=0,-100
  List ScrollView content=Rows 1000x1000 Mask
    Rows fill-top=0,0 0x3000
      First button top=0,-100
      Tenth button top=0,-1500
)");
  std::string clicks;
  page.get<Button>("Buy").clicked.add([&] { clicks += "buy "; });
  page.get<Button>("First").clicked.add([&] { clicks += "first "; });
  page.get<Button>("Tenth").clicked.add([&] { clicks += "tenth "; });
  page.run.tap("Buy");
  CHECK(clicks == "buy ");
  // Two ways to forbid a click, each tried alone: first the group around the button, then the
  // button itself. The group is allowed again in between, or the second tap would prove nothing
  // about the button.
  page.get<Group>("Dialog").setInteractable(false);
  page.run.tap("Buy");
  page.get<Group>("Dialog").setInteractable(true);
  page.get<Button>("Buy").setInteractable(false);
  page.run.tap("Buy");
  CHECK(clicks == "buy ");
  page.run.tap("First");
  CHECK(clicks == "buy first ");

  Vector2 first = page["First"].position().xy();
  // The finger goes down on First and moves 300 pixels up. The list takes the movement for itself,
  // so letting go is no click.
  page.run.drag(first, first + Vector2{0, 300}, 0.3);
  CHECK(clicks == "buy first ");
  CHECK(page["First"].position().y > first.y + 200);
  page.get<ScrollView>("List").setPosition({0, 0});
  // Position 0 shows the end of the rows. The view is 1000 high around 960, so its lower edge is
  // at 960 - 500 = 460.
  CHECK(page["Rows"].rect()->worldCorners()[0].y == doctest::Approx(460));  // its end at the lower edge of the view
  // The list is at its end already, so this pulls it beyond. The wait gives it time to return to
  // the same 460.
  page.run.drag({540, 900}, {540, 1200}, 0.3);
  page.run.wait(1.5);
  CHECK(page["Rows"].rect()->worldCorners()[0].y == doctest::Approx(460).epsilon(0.001));  // the list has sprung back

  page.get<ScrollView>("List").setPosition({0, 0.5f});
  page.run.drag({540, 900}, {540, 980}, 0.05);  // the finger throws the list; the next touch only stops it
  Vector2 thrown = page["Tenth"].position().xy();
  // The place is read while the list still flies, so the finger lands on the moving Tenth. The
  // touch must stop the list, shown by a shift of less than 40 pixels, and must not click.
  page.run.tap(thrown);
  page.run.wait(0.1);
  CHECK((page["Tenth"].position().xy() - thrown).length() < 40);
  CHECK(clicks == "buy first ");
  page.run.tap("Tenth");
  CHECK(clicks == "buy first tenth ");
  // `run` gives 0 when the whole script went well. The wait lets the list come to rest before the
  // row is measured.
  CHECK(page.run.run("wheel 540,900 0,100\nwait 3") == 0);
  CHECK(page["Tenth"].position().y > thrown.y + 60);
}

// The first pass shows the press in the very picture that takes it, the second that the button is
// still small in the picture in which the finger leaves. A quick tap can thus be seen even if both
// fall close together.
TEST_CASE("a button gives way in the picture that takes the touch, and comes back to its size") {
  Page page("Window Canvas\n  Buy button\n");
  const Object& buy = page.get<Button>("Buy").object();
  for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
    Input::touch(0, phase, buy.position().xy());
    page.engine.step(1 / 60.0);
    CHECK(buy.localScale().x < 0.99f);
  }
  page.run.wait(0.5);
  // An exact comparison: the button must arrive at its full size, not merely come near it.
  CHECK(buy.localScale() == Vector3::one());
}

// The button reaches 300 pixels to either side and 100 up and down. Shrunk below 0.99, as the test
// before demands, it is drawn less than 297 wide to a side, yet a finger at 297 must still click.
// So the touch has to be measured against the full size.
TEST_CASE("a finger presses a button up to its edge, though the button shrinks, and slides off to press nothing") {
  Page page("Window Canvas\n  Buy button 600x200\n");
  int clicks = 0;
  page.get<Button>("Buy").clicked.add([&] { clicks++; });
  const Vector2 middle = page["Buy"].position().xy();
  struct Row {
    Vector2 from, to;  // pixels from the button's middle
    int clicks;
  };
  // Each row is tried with quick and with slow pictures. At 0.2 seconds a picture the finger is
  // held for two of them, which is still enough for the button to have shrunk.
  for (const double picture : {1 / 60.0, 0.2})
    for (auto& row : {Row{{297, 0}, {297, 0}, 1}, Row{{-297, 50}, {-290, 97}, 1}, Row{{0, 97}, {0, 103}, 0},
                      Row{{290, 0}, {303, 0}, 0}, Row{{0, 0}, {0, 200}, 0}}) {
      CAPTURE(picture);
      CAPTURE(row.to.x);
      CAPTURE(row.to.y);
      clicks = 0;
      Input::touch(0, TouchPhase::Began, middle + row.from);
      for (double held = 0; held < 0.3; held += picture) page.engine.step(picture);
      Input::touch(0, TouchPhase::Ended, middle + row.to);
      page.engine.step(picture);
      CHECK(clicks == row.clicks);
      // Lets the button grow back and the time of quick taps pass, so that one row doesn't
      // influence the next.
      page.run.wait(0.5);
    }
}

// Buy lies exactly where Crate was, hidden until Crate is clicked. A player who taps on at the
// same place must not buy by it.
TEST_CASE("quick taps after the first don't buy what has come over it, however long that took") {
  Page page(R"(
Window Canvas
  Crate button top=0,-100
  Offer fill Image
    Buy button top=0,-100
)");
  std::string clicks;
  page["Offer"].setActive(false);
  page.get<Button>("Crate").clicked.add([&] { clicks += "crate ", page["Offer"].setActive(true); });
  page.get<Button>("Buy").clicked.add([&] { clicks += "buy ", page["Offer"].setActive(false); });
  const Vector2 place = page["Crate"].position().xy();
  for (double opening : {0.02, 0.8}) {  // how long the frame in which the offer appears lasts, in seconds
    clicks.clear();
    page.run.tap(place);
    // The offer's first picture may take long, for instance while things are loaded. With 0.8
    // seconds, a rule that merely counted the time since the first tap would already let the next
    // tap through.
    page.engine.step(opening);
    page.run.tap(place);
    page.run.wait(0.25);
    page.run.tap(place);
    CHECK(clicks == "crate ");
    // Together with the 0.1 seconds after the tap elsewhere, this makes a pause of 0.4 seconds at
    // this place, enough for a calm tap.
    page.run.wait(0.3);
    page.run.tap(Vector2{10, 10});  // elsewhere, by the other thumb: this makes no quick tap of the next one
    page.run.wait(0.1);
    page.run.tap(place);
    CHECK(clicks == "crate buy ");
    page.run.wait(0.4);
  }
  clicks.clear();
  page.run.tap(place);
  // Three pictures of 0.2 seconds make a pause of 0.6, although few pictures have passed.
  for (int i = 0; i < 3; i++) page.engine.step(0.2);  // on a slow phone, too, a calm tap buys
  page.run.tap(place);
  CHECK(clicks == "crate buy ");
  page.run.wait(0.4);
  for (int taps = 0; taps < 16; taps++) {  // the offer opens again: quick taps do nothing for three seconds
    // Thirteen taps have been made by now: the first opened the offer, and the other twelve must
    // have bought nothing.
    if (taps == 13) CHECK(clicks == "crate buy crate ");
    page.run.tap(place);
    page.run.wait(0.2);
  }
  // At last the quick taps do buy. Only the beginning is compared, since a purchase closes the
  // offer and a further tap may open it again.
  CHECK(clicks.starts_with("crate buy crate buy "));
}

// Close lies above Gear at the middle of the screen. The first tap takes the letter away, and the
// second then falls on Gear: up to 0.3 seconds later it must do nothing, from 0.45 seconds on it
// must press.
TEST_CASE("a second tap presses nothing that lay behind a closed window, until the time of a double tap is over") {
  for (const double picture : {1 / 60.0, 0.2})
    for (const auto& [apart, expected] : {std::pair(0.1, ""), {0.2, ""}, {0.3, ""}, {0.45, "gear "}, {0.8, "gear "}}) {
      CAPTURE(picture);
      CAPTURE(apart);
      // A new page for each case, so that no tap of the case before counts as the first of a quick
      // pair.
      Page page("Window Canvas\n  Gear button\n  Letter fill Image\n    Close button 90x90\n");
      std::string pressed;
      page.get<Button>("Gear").clicked.add([&] { pressed += "gear "; });
      page.get<Button>("Close").clicked.add([&] { page["Letter"].setActive(false); });
      for (double now = 0; now < 2; now += picture) {
        // A tap is handed over in the first picture that ends at or after it, as a device would do
        // it. With pictures of 0.2 seconds the tap at 0.3 is seen at 0.4 and that at 0.45 at 0.6,
        // and the answers must remain the same.
        for (const double tap : {0.0, apart})
          if (tap > now - picture && tap <= now)
            for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Input::touch(0, phase, {540, 960});
        page.engine.step(picture);
      }
      CHECK(pressed == expected);
    }
}

// Next lies on top of Hero. The first tap lands beside it on Hero, and the three that follow at
// once must all reach Next, since nothing new has appeared under the finger.
TEST_CASE("a tap that just misses a small button doesn't hold back the next ones") {
  Page page(R"(
Window Canvas
  Hero 900x900 Image + Button
  Next 80x80 Image + Button
)");
  std::string pressed;
  page.get<Button>("Hero").clicked.add([&] { pressed += "hero "; });
  page.get<Button>("Next").clicked.add([&] { pressed += "next "; });
  const Vector2 place = page["Next"].position().xy();
  for (int degrees = 0; degrees < 360; degrees += 15) {  // at some distance from its edge, then on it
    CAPTURE(degrees);
    const float turn = float(degrees) * std::numbers::pi_v<float> / 180;
    const Vector2 way{std::cos(turn), std::sin(turn)};
    // The way from the middle of the 80 x 80 square to its edge in this direction: 40 straight to
    // the side, 40 / 0.707 = 56.6 towards a corner. Adding 80 leaves the square but stays on Hero;
    // taking off 15 is inside it.
    const float edge = 40 / std::max(std::abs(way.x), std::abs(way.y));
    page.run.tap(place + way * (edge + 80));
    for (int i = 0; i < 3; i++) page.run.tap(place + way * (edge - 15));
    // The exchange also empties the text for the next direction.
    CHECK(std::exchange(pressed, "") == "hero next next next ");
    page.run.wait(0.4);
  }
  // Now the miss makes Hero vanish. Next was in its place before the tap, so it must still be
  // pressed at once.
  page.get<Button>("Hero").clicked.add([&] { page["Hero"].setActive(false); });
  page.run.tap(place + Vector2{50, 0});
  page.run.tap(place);
  CHECK(pressed == "hero next ");
}

// The offer reaches from 340 to 740 and covers both buttons. The last tap at 585 is 75 pixels from
// the first thumb's place and 45 from the second's, so it counts as a quick tap though it repeats
// neither place exactly.
TEST_CASE("two thumbs that tap side by side buy nothing that has just opened between them") {
  Page page(R"(
Window Canvas
  Left  left=480,0 100x100 Image + Button
  Right left=580,0 100x100 Image + Button
  Offer 400x400 Image + Button
)");
  bool isBought = false;
  page["Offer"].setActive(false);
  page.get<Button>("Right").clicked.add([&] { page["Offer"].setActive(true); });
  page.get<Button>("Offer").clicked.add([&] { isBought = true; });
  page.run.tap(Vector2{510, 960});
  page.run.wait(0.15);
  page.run.tap(Vector2{630, 960});
  // Without this the last check would also hold if the offer had never opened.
  REQUIRE(page["Offer"].isActive());
  page.run.wait(0.15);
  page.run.tap(Vector2{585, 960});
  CHECK(!isBought);
}

// The buttons are 80 wide with their middles 84 apart, which leaves a gap of 4. The taps are only
// 16 pixels from each other, yet they meet two buttons that were both there before, so both must
// click.
TEST_CASE("quick taps press neighbours, however near they are") {
  Page page(R"(
Window Canvas
  First  button top=-42,-100 80x80
  Second button top=42,-100 80x80
)");
  std::string clicks;
  page.get<Button>("First").clicked.add([&] { clicks += "first "; });
  page.get<Button>("Second").clicked.add([&] { clicks += "second "; });
  const Vector2 between = (page["First"].position().xy() + page["Second"].position().xy()) * 0.5f;
  page.run.tap(between - Vector2{8, 0});
  page.run.tap(between + Vector2{8, 0});
  CHECK(clicks == "first second ");
}

// At 1280 x 800 the scale is 800 / 1920 = 0.417, so neighbours stand 130 x 0.417 = 54 pixels apart
// instead of 130. What counts as the same place for two taps must not swallow the next button
// there.
TEST_CASE("quick taps press one neighbour after the other, also in a wide window") {
  Page page(R"(
Window Canvas
  First  button center=-130,0 120x120
  Second button 120x120
  Third  button center=130,0 120x120
)");
  std::string clicks;
  // The name is captured by value, because the loop's variable is gone when the button is clicked.
  for (const char* name : {"First", "Second", "Third"})
    page.get<Button>(name).clicked.add([&clicks, name] { clicks += name; });
  for (const auto& [width, height] : {std::pair(1080, 1920), {1280, 800}}) {
    CAPTURE(width);
    Screen::get().resize(width, height);
    page.run.wait(0.5);
    for (const char* name : {"First", "Second", "Third"}) page.run.tap(name);
    CHECK(std::exchange(clicks, "") == "FirstSecondThird");
  }
}

TEST_CASE("toggles and sliders follow fingers and tell it") {
  Page page(R"(
Window Canvas
  Sound  switch top=0,-100
  Volume slider top=0,-400 1000x28 most=10 isWhole=yes
)");
  std::string told;
  page.get<Toggle>("Sound").changed.add([&](bool isOn) { told += isOn ? "on " : "off "; });
  page.get<Slider>("Volume").changed.add([&](float value) { told += std::to_string(int(value)) + " "; });
  page.run.tap("Sound");
  CHECK(page["Sound/On"].isActive());
  // The slider reaches from x = 40 to 1040, and its middle is at 1920 - 400 - 14 = 1506. The tap
  // at 540 is halfway, which is 5 of 10.
  page.run.tap(Vector2{540, 1506});
  // Ends at (740 - 40) / 1000 x 10 = 7. What the slider tells on the way isn't checked, since it
  // depends on the pictures in between; hence the comparison of the first five letters above all
  // else.
  page.run.drag({540, 1506}, {740, 1506}, 0.1);
  CHECK(told.substr(0, 5) == "on 5 ");
  CHECK(page.get<Slider>("Volume").value() == 7);
  // A value beyond `most` is brought back to it.
  page.get<Slider>("Volume").setValue(99);
  CHECK(page.get<Slider>("Volume").value() == 10);
}

namespace {
// Writes down what it is told to do, so the test can see which of two objects was called, in what
// order and with what argument.
struct Settings : Component {
  std::string told;
  float volume = 0;
  void close() { told += "closed "; }
  void choose(std::string page) { told += page + " "; }
  void setVolume(float value) { volume = value; }
};
// The operations registered here are those the template below names after clicked= and changed=.
// An argument in parentheses arrives as the text of `choose`, and the slider's value as the number
// of `setVolume`.
COMPONENT(Settings)
OPERATION(Settings, close)
OPERATION(Settings, choose)
OPERATION(Settings, setVolume)
}  // namespace

// A name alone, such as close, reaches the Settings on the menu above the button, while
// Other.choose(Menu) names the object that is meant. A list in brackets is carried out from left
// to right, and a later clicked=none takes back what was set before.
TEST_CASE("a template says what its buttons and sliders do") {
  Page page(R"(
Window Canvas
  Menu fill Settings
    Close  button top=0,-100 clicked=close
    Heroes button top=0,-300 clicked=[choose(Heroes) Other.choose(Menu) close]
    Volume slider top=0,-500 600x28 most=10 isWhole=yes changed=setVolume
    Quiet  button top=0,-700 clicked=close + Button clicked=none
  Other Settings
)");
  // The second menu is a copy, whose buttons must call its own Settings and not those of the
  // first. It is made before the first pass, so its slider hasn't moved yet and setValue(7) is a
  // change there, too.
  for (Object* menu : {&page["Menu"], &page["Menu"].copy(&page["Window"])}) {
    auto& settings = *menu->get<Settings>();
    auto& other = page.get<Settings>("Other");
    settings.told = other.told = "";
    menu->find("Quiet")->get<Button>()->click();
    menu->find("Close")->get<Button>()->click();
    menu->find("Heroes")->get<Button>()->click();
    menu->find("Volume")->get<Slider>()->setValue(7);
    // Quiet adds nothing, Close the first word, and Heroes the other two. Its call in between went
    // to Other.
    CHECK(settings.told == "closed Heroes closed ");
    CHECK(other.told == "Menu ");
    CHECK(settings.volume == 7);
  }
}

TEST_CASE("a player writes a name, and something else takes the keys away") {
  Page page("Window Canvas\n  Name field top=0,-100 mostCharacters=5\n  Done button top=0,-400");
  auto& field = page.get<TextField>("Name");
  int changes = 0;
  field.changed.add([&] { changes++; });
  // Nothing has been tapped yet, so the letters belong to nobody and the hint stays.
  page.run.type("no");
  CHECK(field.text() == "");
  CHECK(page["Name/Hint"].isActive());
  page.run.tap("Name");
  // Five characters fit: Ł, u, <, b and >. Ł takes two bytes in UTF-8, so a limit in bytes would
  // already cut off the bracket. The tag must stay as plain letters.
  page.run.type("Łu<b>x");
  CHECK(field.text() == "Łu<b>");
  page.run.key(Key::Erase);
  // The erasing before left Łu<b. Two steps to the left put the caret behind the u, which the next
  // Erase takes away.
  page.run.key(Key::Left);
  page.run.key(Key::Left);
  page.run.key(Key::Erase);
  CHECK(field.text() == "Ł<b");
  // One for the typed text and one for each Erase. Moving the caret is no change.
  CHECK(changes == 3);
  page.run.tap("Done");
  page.run.type("x");
  CHECK(field.text() == "Ł<b");
  CHECK(!field.isSelected());
}

// The first Enter submits and then leaves the field, in this order. The second finds no field
// selected, and so does the x.
TEST_CASE("the enter key acts once: then the field is left") {
  Page page("Window Canvas\n  Name field top=0,-100");
  auto& field = page.get<TextField>("Name");
  std::string told;
  field.submitted.add([&] { told += "submitted " + field.text(); });
  field.deselected.add([&] { told += ", left"; });
  page.run.tap("Name");
  page.run.type("Ada");
  for (int i = 0; i < 2; i++) page.run.key(Key::Enter);
  page.run.type("x");
  CHECK(told == "submitted Ada, left");
  CHECK(field.text() == "Ada");
}

TEST_CASE("keys and letters of one picture are obeyed in their order, and none is lost") {
  Page page("Window Canvas\n  Name field top=0,-100");
  auto& field = page.get<TextField>("Name");
  page.run.tap("Name");
  // All of this waits for one picture. Step by step: abcde, abc after two Erase, bc after Home and
  // Delete, xbc, and xbcy after End. Handling letters and keys in separate groups would give
  // another text.
  Input::type("abcde");
  for (Key key : {Key::Erase, Key::Erase, Key::Home, Key::Delete}) Input::press(key);
  Input::type("x");
  Input::press(Key::End);
  Input::type("y");
  page.run.wait(0.1);
  CHECK(field.text() == "xbcy");
  page.run.key(Key::Home);
  // The same key three times in one picture must count three times: xbcy becomes x.
  for (Key key : {Key::End, Key::Erase, Key::Erase, Key::Erase}) Input::press(key);
  page.run.wait(0.1);
  CHECK(field.text() == "x");
}

TEST_CASE("a field keeps its caret in view, and its keys to itself") {
  Page page("Window Canvas\n  Name field top=0,-100 500x100");
  auto& field = page.get<TextField>("Name");
  const Rect &view = *page["View"].rect(), &caret = *page["Caret"].rect();
  page.run.tap("Name");
  page.run.type("a name that is much longer than its place, whatever the letters");
  CHECK(view.contains(caret.object().position()));
  // The text has moved to the left within its view, by more than 400 units, to make room for the
  // caret at its end.
  CHECK(page["Written"].rect()->anchoredPosition().x < -400);
  page.run.key(Key::Home);
  CHECK(view.contains(caret.object().position()));
  CHECK(page["Written"].rect()->anchoredPosition().x == 0);
  // The field has used the key, so the rest of the game must not see it go down.
  CHECK(!Input::wentDown(Key::Home));
  // The first Back leaves the field and is used up by that. With no field selected, the second one
  // reaches the game.
  page.run.key(Key::Back);
  CHECK(!Input::wentDown(Key::Back));
  CHECK(!field.isSelected());
  page.run.key(Key::Back);
  CHECK(Input::wentDown(Key::Back));
}

TEST_CASE("layouts nest: a wrapped text makes its line, its column and its list longer") {
  Page page(R"(
Window Canvas
  List top=0,0 400x0 Column hugs=yes spacing=10 across=Stretch
    Line Column hugs=yes across=Stretch margin={left=20 right=20 top=5 bottom=5}
      Says Label "Go" isWrapped=yes hugs=yes size=20
    Bar Row 400x50 spacing=20
      A 100x20
      B 100x20 LayoutItem grow=1
      C 100x20 LayoutItem grow=3
    Shelf Grid columns=3 spacing=5,5 cell=0,40 hugs=yes
      Cell*4 10x10
)");
  CHECK(page["Says"].rect()->size().x == 360);
  // Line is 24 for its text and 5 + 5 of margin. Then come a space of 10, Bar with 50, another 10,
  // and Shelf, whose four cells in three columns make two rows: 40 + 5 + 40 = 85.
  CHECK(page["List"].rect()->size().y == doctest::Approx(34 + 10 + 50 + 10 + 85));
  // Bar has 400 - 2 x 20 = 360 for its items. A keeps 100, and B and C share the other 260 as 1 to
  // 3, which gives C 195. Their own width of 100 doesn't count.
  CHECK(page["C"].rect()->size().x == doctest::Approx(195));
  CHECK(page["C"].rect()->worldCorners()[2].x == doctest::Approx(740));
  page.get<Label>("Says").setText("This is much more than one line can hold, as everybody sees");
  // Lays out at once, so the new height can be read without waiting for a picture. The text now
  // takes a second line of 24.
  page.get<Layout>("List").rebuild();
  CHECK(page["List"].rect()->size().y == doctest::Approx(34 + 24 + 10 + 50 + 10 + 85));

  Vector2 place = page["Cell"].rect()->anchoredPosition();
  // With its layout gone, a cell must stay where it is put, even after some pictures.
  page.get<Layout>("Shelf").remove();
  page["Cell"].rect()->setAnchoredPosition({1, 2});
  page.run.wait(0.1);
  CHECK(page["Cell"].rect()->anchoredPosition() == Vector2{1, 2});
  // Makes sure that the cell really stood elsewhere before, or the check above would prove
  // nothing.
  CHECK_FALSE(place == Vector2{1, 2});
}

TEST_CASE("the device's keyboard writes a text, and tells how it ended") {
  Page page("Window Canvas\n  Other button top=0,-100");
  // Opens a keyboard, writes with it, ends it in the given way and returns how it ended. The
  // keyboard is destroyed on return, so each call starts with a new one.
  auto write = [&](const std::function<void()>& end) {
    Keyboard keyboard("so ", 9);
    page.run.type("what");
    CHECK(keyboard.isVisible());
    end();
    CHECK(keyboard.text() == "so what");
    // With x the text would have 8 characters, fewer than the 9 allowed. So it is the end of the
    // keyboard and not the limit that keeps the letter out.
    page.run.type("x");
    CHECK(keyboard.text() == "so what");
    return keyboard.status();
  };
  CHECK(write([&] { page.run.key(Key::Enter); }) == Keyboard::Status::Done);
  CHECK(write([&] { page.run.tap("Done"); }) == Keyboard::Status::Done);
  CHECK(write([&] { page.run.key(Key::Back); }) == Keyboard::Status::Canceled);
  CHECK(write([&] { page.run.tap("Other"); }) == Keyboard::Status::LostFocus);
  // The keyboard's own button must be gone with the last keyboard, so that it can't take touches
  // from the game.
  CHECK(!page.engine.scenes.kept().find("Done", Search::ActiveOnly));

  // Declared after the page, so it is destroyed before the engine it lives in. Each click replaces
  // the keyboard that was there.
  std::optional<Keyboard> opened;
  page.get<Button>("Other").clicked.add([&] { opened.emplace(""); });
  page.run.wait(0.4);
  for (int taps = 0; taps < 2; taps++) {
    page.run.tap("Other");
    page.run.wait(0.2);
  }
  CHECK(opened->isVisible());  // a double tap doesn't close it again
}

namespace {
// How far a list scrolls in all, when a finger sweeps over it for 0.15 seconds and lets go. `report`: milliseconds from
// one report of the finger to the next.
float thrown(double firstPicture, double otherPictures, int report = 1) {
  Page page("Window Canvas\n  List ScrollView content=Rows 1000x1000\n    Rows fill-top=0,0 0x9000");
  // The result is the way from here, so it includes both what the finger moved and what the list
  // flew afterwards.
  const float start = page["Rows"].position().y;
  // `report` must divide LEAVES without a rest. Otherwise `told` would step over 150 and the
  // finger would never be lifted.
  constexpr int LEAVES = 150, FOREVER = 4000;  // milliseconds
  int told = 0;
  double now = firstPicture;
  // The first picture may have another length than those after it: the assignment within the step
  // sets the new length and then adds it to the time.
  for (double picture = firstPicture; now < FOREVER / 1000.0; now += picture = otherPictures) {
    // Hands over all reports that fall into this picture before it is stepped. With a first
    // picture of 0.3 seconds that is the whole sweep, from Began to Ended. The finger moves 1.5
    // pixels in a millisecond, 225 in all.
    for (; told <= LEAVES && told <= now * 1000; told += report)
      Input::touch(1,
                   told == 0       ? TouchPhase::Began
                   : told < LEAVES ? TouchPhase::Moved
                                   : TouchPhase::Ended,
                   {540, 500 + 1.5f * float(told)});
    page.engine.step(picture);
  }
  return page["Rows"].position().y - start;
}
}  // namespace

TEST_CASE("a list flies as far on a slow phone, and no further after a pause in which it was thrown") {
  const float far = thrown(1 / 60.0, 1 / 60.0);
  // Much more than the 225 pixels of the finger, so the list has really flown.
  CHECK(far > 800);
  for (const double picture : {1 / 120.0, 1 / 30.0, 1 / 15.0}) {
    CAPTURE(picture);
    CHECK(thrown(picture, picture) == doctest::Approx(far).epsilon(0.05));
  }
  // A report comes every 15 milliseconds, but a picture lasts 8.3 or 4.2. Some pictures thus bring
  // no news of the finger, which must not be taken for a finger that stands still.
  for (const double picture : {1 / 120.0, 1 / 240.0}) {
    CAPTURE(picture);
    CHECK(thrown(picture, picture, 15) == doctest::Approx(far).epsilon(0.05));  // a slow screen or mouse
  }
  // A long first picture squeezes the sweep together. The speed must not come out higher for it,
  // and the throw must not be lost either; the exact distance is left open.
  for (const double pause : {0.1, 0.3, 0.5}) {
    CAPTURE(pause);
    CHECK(thrown(pause, 1 / 60.0) < far * 1.05f);
    CHECK(thrown(pause, 1 / 60.0) > far * 0.4f);
  }
}

TEST_CASE("a list rolls to a row, and a finger on the way there stops it and presses nothing") {
  Page page(R"(
Window Canvas
  List ScrollView content=Rows 1000x1000
    Rows fill-top=0,0 0x100 RowList row=Row spacing=0
      Row 1000x100 Image + Button
)");
  auto& list = page.get<ScrollView>("List");
  auto& rows = page.get<RowList>("Rows");
  int pressed = 0;
  rows.show(100, [&](int, Object& row) {
    // Row objects are used again for other rows, so this may be called more than once for the same
    // object. Without the question a click would be counted several times.
    if (!row.get<Button>()->clicked.hasListeners()) row.get<Button>()->clicked.add(&row, [&] { pressed++; });
  });
  rows.rollTo(50, 0.2f);
  // Rolling takes time, so the row that is wanted doesn't exist yet. When it is there, it stands
  // in the middle of the view.
  CHECK(!rows.rowAt(50));
  page.run.wait(1);
  CHECK(!list.isRolling());
  CHECK(rows.rowAt(50)->position().y == doctest::Approx(page["List"].position().y));

  rows.rollTo(0);
  page.run.wait(0.2);
  const auto tapMiddle = [&] { page.run.tap(page["List"].position().xy()); };
  // The first tap falls on a row in motion and merely stops the list: row 0 hasn't been reached.
  // The same tap on the resting list, a second later, presses.
  tapMiddle();
  CHECK(pressed == 0);
  CHECK(!list.isRolling());
  CHECK(!rows.rowAt(0));
  page.run.wait(1);
  tapMiddle();
  CHECK(pressed == 1);
}

TEST_CASE("two fingers move a list no further than one, and the second goes on when the first has left") {
  Page page("Window Canvas\n  List ScrollView content=Rows 1000x1000\n    Rows fill-top=0,0 0x9000");
  const float start = page["Rows"].position().y;
  const auto moved = [&] { return page["Rows"].position().y - start; };
  // Both fingers move 100 pixels up in the same picture. The list must move by 100 and not by
  // their sum of 200.
  CHECK(page.run.run("touch 1 Began 300,600\ntouch 2 Began 700,600\nstep\n"
                     "touch 1 Moved 300,700\ntouch 2 Moved 700,700\nstep") == 0);
  CHECK(moved() == doctest::Approx(100));
  // The first finger leaves, and the second moves on by another 100. The list adds just that,
  // without a jump when it changes from one finger to the other.
  CHECK(page.run.run("touch 1 Ended 300,700\nstep\ntouch 2 Moved 700,800\nstep") == 0);
  CHECK(moved() == doctest::Approx(200));
}

namespace {
struct Purse : Component {};
// Stands for a part of a row that must be given something from outside before it can work.
struct PriceRow : Component {
  NEEDS(m_Purse)
  Ref<Purse> m_Purse;
};
COMPONENT(Purse)
COMPONENT(PriceRow)
}  // namespace

TEST_CASE("of thousands of rows only those exist that are seen") {
  Page page(R"(
Window Canvas
  List ScrollView content=Rows 1000x1000
    Rows fill-top=0,0 0x100 RowList row=Row spacing=0
      Row 1000x100 Label + PriceRow
)");
  Container container;
  container.bindNew<Purse>(page["List"]);
  // The list is injected before its rows are made. Rows that `show` creates later must get their
  // Purse all the same, which is checked on row 0.
  container.inject(page["List"]);
  auto& rows = page.get<RowList>("Rows");
  int filled = 0;
  rows.show(5000, [&](int index, Object& row) {
    filled++;
    row.get<Label>()->setText(std::to_string(index));
  });
  // The place has the length of all 5000 rows, though about ten of them fit into the view of 1000.
  CHECK(page["Rows"].rect()->size().y == 500000);
  CHECK(rows.rowAt(0)->get<Label>()->text() == "0");
  CHECK(rows.rowAt(20) == nullptr);
  CHECK(rows.rowAt(0)->get<PriceRow>()->m_Purse);
  rows.scrollTo(4000);
  CHECK(rows.rowAt(4000)->get<Label>()->text() == "4000");
  // The row is brought to the middle of the view: 960 less half of its height of 100.
  CHECK(rows.rowAt(4000)->rect()->worldCorners()[0].y == doctest::Approx(910));
  CHECK(rows.rowAt(0) == nullptr);
  CHECK(page["Rows"].children().size() < 30);
  // Far fewer rows are filled than the 4000 that were jumped over: about one view full at the
  // start and one at the goal.
  CHECK(filled < 40);

  Object* row = rows.rowAt(4000);
  // Row 4000 is now the last one. It was in sight before and still is, so its object must not be
  // exchanged.
  rows.show(4001, [](int, Object&) {});
  CHECK(rows.rowAt(4000) == row);  // the same object still shows this row
  CHECK(rows.rowAt(4001) == nullptr);
  rows.show(0, [](int, Object&) {});
  rows.show(5000, [](int, Object&) {});  // after an empty list, the view begins with the first row again
  CHECK(rows.rowAt(0));
}

TEST_CASE("a chat's lines have lengths of their own, with days between them, and a new one moves nothing") {
  Page page(R"(
Window Canvas
  List top-left=0,0 500x1000 ScrollView content=Rows
    Rows fill-top=0,0 0x100 RowList spacing=0 before=20 after=30
      Line 500x100 Label
      Day  500x40 Label
)");
  auto& rows = page.get<RowList>("Rows");
  // These two serve as patterns for the rows. They are looked up before `show`, while their names
  // stand for just one object each.
  Ref<Object> line = page["Line"], day = page["Day"];
  auto fill = [&](int index, Object& row) { row.get<Label>()->setText(std::to_string(index)); };
  // Every tenth row is a day of 40; the others are lines of 100, 110 or 120.
  auto kindOf = [&](int index) {
    return index % 10 == 0 ? RowList::Kind{day, 40} : RowList::Kind{line, 100.f + 10 * float(index % 3)};
  };
  rows.show(1000, fill, kindOf);
  CHECK(rows.rowAt(0)->rect()->size().y == 40);
  CHECK(rows.placeOf(2).max.y == -(20 + 40 + 110));
  rows.scrollTo(500);
  auto place = rows.rowAt(500)->rect()->worldCorners()[0];
  size_t made = page["Rows"].children().size();
  CHECK(made < 20);
  // A line is added at the far end while row 500 is in view. It must keep its place exactly, and
  // no further objects may be made.
  rows.show(1001, fill, kindOf);
  CHECK(rows.rowAt(500)->rect()->worldCorners()[0] == place);
  CHECK(page["Rows"].children().size() == made);
  rows.scrollTo(0);
  rows.show(1000, fill, [&](int index) { return index == 0 ? RowList::Kind{line, 100} : kindOf(index); });
  // Row 0 is now a line of 100 instead of a day of 40. Row 1 is 110 high and is held at its
  // middle, hence the 55.
  CHECK(rows.rowAt(1)->rect()->anchoredPosition().y == -(20 + 100 + 55));  // the row before it has become longer
}

TEST_CASE("a list may go to the right, in several lines") {
  Page page(R"(
Window Canvas
  List top-left=0,0 500x210 ScrollView content=Rows isVertical=no isHorizontal=yes
    Rows fill-left=0,0 100x0 RowList spacing=10 columns=2 isSideways=yes
      Hero 90x100 Label
)");
  auto& rows = page.get<RowList>("Rows");
  rows.show(41, [&](int, Object&) {});
  // 41 rows in two lines need 21 columns of 90 with 10 between them, so the last space is taken
  // off.
  CHECK(page["Rows"].rect()->size().x == 21 * 100 - 10);
  // Row 1 stands beneath row 0 and not beside it: 100 of height and 10 of space below the upper
  // edge.
  CHECK(rows.rowAt(1)->rect()->worldCorners()[1].y == doctest::Approx(1920 - 110));
  CHECK(!rows.rowAt(20));
  rows.scrollTo(20);
  // Row 20 is in the eleventh column, which starts at 1000 and so was out of sight. In the middle
  // of the 500 wide view its left side is at 250 - 45 = 205.
  CHECK(rows.rowAt(20)->rect()->worldCorners()[0].x == doctest::Approx(205));
}

// No picture passes between a change and a question here, so each answer must be worked out from
// the new text when it is asked for.
TEST_CASE("a label answers at once") {
  Page page("Window Canvas\n  Name Label \"Ada\" size=40 300x60");
  auto& label = page.get<Label>("Name");
  float width = label.preferredSize().x;
  label.setText("Ada Ada");
  // Two names and the space between them are more than twice as wide as one.
  CHECK(label.preferredSize().x > 2 * width);
  CHECK(label.characterCount() == 7);
  CHECK(label.fittedSize() == 40);
  // The text doesn't fit into 300 units at size 40, so it is set smaller. The one unit more that
  // is allowed below is for rounding.
  label.setText("Ada and all her friends");
  CHECK(label.fittedSize() < 40);
  CHECK(label.textArea().size().x <= 301);
  label.setText("to the <link=shop>shop</link>");
  Area text = label.textArea();
  // Tags take no room and only the word shop belongs to the link, so the right end of the text
  // answers and its left end doesn't.
  CHECK(label.linkAt({text.max.x - 5, 0}) == "shop");
  CHECK(label.linkAt({text.min.x + 5, 0}) == "");
}

// Texts with hasTags=no, as players write them, are cut to their place, unless runsOn asks
// otherwise. The game's own run over, so that a text that is too long shows itself whole. The
// words are all too long even at the smallest size: one without a gap, one of very wide signs and
// one that can be wrapped.
TEST_CASE("what players write ends at its place, and the game's own texts don't lose their end") {
  const std::string letters = "Label size=40 smallest=30 side=Left ", line = "Window Canvas\n  Says 300x50 " + letters,
                    lines = "Window Canvas\n  Says 300x80 " + letters + "isWrapped=yes ";
  struct Row {
    std::string page;
    bool keepsInside;
    const char* meaning;
  };
  for (auto& row : {Row{line + "hasTags=no", true, "a name"}, Row{lines + "hasTags=no", true, "a message"},
                    Row{line, false, "the game's own line"}, Row{lines, false, "the game's own text"},
                    Row{line + "hasTags=no runsOn=yes", false, "a text field"},
                    Row{lines + "hasTags=no hugs=yes", true, "a place that grows"}})
    for (const char* words :
         {"WWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWWW", "﷽﷽﷽﷽﷽", "many words that say nothing at all to anybody"}) {
      CAPTURE(row.meaning);
      CAPTURE(words);
      Page page(row.page);
      auto& label = page.get<Label>("Says");
      label.setText(words);
      // Both are read after the text was set, because a label that hugs its text changes its own
      // area, too.
      const Area place = label.area(), text = label.textArea();
      const bool isInside = text.min.x >= place.min.x - 1 && text.max.x <= place.max.x + 1 &&
                            text.min.y >= place.min.y - 1 && text.max.y <= place.max.y + 1;
      CHECK(isInside == row.keepsInside);
    }
}

TEST_CASE("words on a greyed button can be read, and a coin among them is greyed, too") {
  // A derived class may name a protected member of its base through itself. The pointer it gets
  // this way fits any Label, so the page's own label can be drawn into a Drawing of the test.
  struct Writing : Label {
    static void write(Label& label, Drawing& drawing) { (label.*&Writing::draw)(drawing, {}); }
  };
  // The bytes of a colour hold red, green and blue from the lowest up. Each is turned from its
  // stored value into real light and weighted by how bright the eye finds it, so white gives 1 and
  // black 0.
  const auto light = [](const Drawing::Vertex& vertex) {  // 0 to 1, as eyes see it
    const auto part = [&](int shift) { return std::pow(float(vertex.color >> shift & 255) / 255, 2.2f); };
    return 0.2126f * part(0) + 0.7152f * part(8) + 0.0722f * part(16);
  };
  for (const std::string& look : std::vector<std::string>{"button", "price", "button color=enemy", "quiet-button",
                                                          "button + Label color=white"}) {
    CAPTURE(look);
    Page page("Window Canvas\n  Buy " + look + "\n");
    const Color color = page.get<Image>("Buy").color();
    page.get<Label>("Buy").setText("4<icon=coin>");
    Drawing plate, words;
    // Set before anything is drawn, so that both the plate and the words come out greyed.
    plate.isDull = words.isDull = true;
    plate.shape({}, {{0, 0}, {100, 100}}, {.top = color, .bottom = color});
    Writing::write(page.get<Label>("Buy"), words);
    // The digit 4 takes the first four corners, so anything beyond them belongs to the coin.
    // Without a coin the loop below would check nothing.
    REQUIRE(words.vertices.size() > 4);
    // The usual measure of contrast, which goes from 1 for equal colours to 21 for white on black.
    // On a plate with a light of 0.2, words need more than 3.5 x 0.25 - 0.05 = 0.825.
    CHECK((light(words.vertices[0]) + 0.05f) / (light(plate.vertices[0]) + 0.05f) > 3.5f);
    for (size_t i = 4; i < words.vertices.size(); i++) CHECK(light(words.vertices[i]) < 0.2f);
  }
}

TEST_CASE("a text that was resized while nobody saw it fits its new place") {
  Page page(
      "Window Canvas\n  Panel 800x400\n    Says Label fill-top=0,0 0x40 isWrapped=yes hugs=yes size=40 \"Some more "
      "words than fit into half of it\"");
  const Rect& says = *page["Says"].rect();
  float low = says.size().y;
  page["Panel"].setActive(false);
  // The label is switched off together with its panel and can't wrap its text now. It has to
  // notice the new width when it is switched on again, without a picture in between.
  page["Panel"].rect()->setSize({400, 400});
  page["Panel"].setActive(true);
  // Half the width needs at least one line more, which at size 40 is more than 30 units.
  CHECK(says.size().y > low + 30);
}

TEST_CASE("only what has changed is drawn anew") {
  Page page("Window Canvas\n  Fades Group\n    Plate Image\n    Name Label \"x\"");
  auto& canvas = page.get<Canvas>("Window");
  // Clears what building the page has left to do. From here on `refresh` must say yes once after a
  // change and no when asked again.
  canvas.refresh();
  CHECK(!canvas.refresh());
  // The changes add up, so their order matters: each part is hidden or switched off after its
  // other changes, which could no longer be seen otherwise.
  std::pair<const char*, std::function<void()>> changes[] = {
      {"moved",
       [&] {
         page["Plate"].rect()->setAnchoredPosition({5, 5});
       }},
      {"recoloured",
       [&] {
         page.get<Image>("Plate").setColor({1, 0, 0, 1});
       }},
      {"faded", [&] { page.get<Group>("Fades").setAlpha(0.5f); }},
      {"another text", [&] { page.get<Label>("Name").setText("y"); }},
      {"hidden", [&] { page["Name"].setActive(false); }},
      {"switched off", [&] { page.get<Image>("Plate").setEnabled(false); }},
  };
  for (auto& change : changes) {
    CAPTURE(change.first);
    change.second();
    CHECK(canvas.refresh());
    CHECK(!canvas.refresh());
  }
  Object::create("Elsewhere");  // an object outside this canvas
  CHECK(!canvas.refresh());
}

// Present fills the screen and is a button itself, unlike the offers above that lie behind a small
// button. Here quick taps should get on within a second and not be held back for long.
TEST_CASE("quick taps soon lead through what fills the screen, and press its last button") {
  Page page("Window Canvas\n  Claim button\n  Present fill Image + Button pressedScale=1\n    Last button\n");
  std::string pressed;
  // When clicked, the button writes down its name and shows the object that comes next. Last opens
  // itself, which changes nothing.
  const auto listen = [&](const char* name, const char* opens) {
    page.get<Button>(name).clicked.add([&pressed, &page, name, opens] {
      pressed += std::string(name) + " ";
      page[opens].setActive(true);
    });
  };
  listen("Claim", "Present");
  listen("Present", "Last");
  listen("Last", "Last");
  page["Last"].setActive(false);
  page["Present"].setActive(false);
  for (int i = 0; i < 5; i++) {
    page.run.tap(page["Claim"].position().xy());
    page.run.wait(0.17);
  }
  // Five taps make three presses, each button once and in its turn. So two taps were passed over,
  // and neither pressed something twice.
  CHECK(pressed == "Claim Present Last ");
}

TEST_CASE("where pictures come slowly, quick taps don't buy what has come over the first, and a calm one does") {
  for (const double picture : {0.1, 0.13, 0.2, 0.25})  // seconds, as `apart`
    for (const double apart : {0.1, 0.15, 0.2, 0.25}) {
      CAPTURE(picture);
      CAPTURE(apart);
      Page page("Window Canvas\n  Crate button\n  Offer fill Image\n    Buy button\n");
      page["Offer"].setActive(false);
      int bought = 0;
      page.get<Button>("Crate").clicked.add([&] { page["Offer"].setActive(true); });
      page.get<Button>("Buy").clicked.add([&] { bought++; });
      // Finger down and up in the same picture, the shortest tap there can be.
      const auto tap = [&] {
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) Input::touch(0, phase, page["Crate"].position().xy());
      };
      double next = 0;
      for (double now = 0; now < 2.5; now += picture) {
        // Hands over all taps that have come due. With pictures of 0.25 seconds and taps 0.1
        // apart, some pictures get two or three at once, and these must count as quick taps, too.
        for (; next <= now; next += apart) tap();
        page.engine.step(picture);
      }
      // Nobody touches the screen for 0.6 seconds. The one tap after this rest is a calm one and
      // must buy, exactly once.
      for (double rest = 0; rest < 0.6; rest += picture) page.engine.step(picture);
      CHECK(bought == 0);
      tap();
      for (int i = 0; i < 4; i++) page.engine.step(picture);
      CHECK(bought == 1);
    }
}
