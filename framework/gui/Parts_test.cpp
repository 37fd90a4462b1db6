// Tests of small components that windows use: for texts, buttons, dragging, animations and pictures.
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Tween.h"
#include "engine/core/Utf8.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/pictures/Texture.h"
#include "framework/basics/Cipher.h"
#include "framework/gui/AnimationComponent.h"
#include "framework/gui/ButtonCheck.h"
#include "framework/gui/TestPage.h"
#include "framework/gui/TextCheck.h"
#include "framework/gui/Touch.h"
#include "framework/pictures/RemoteImage.h"
#include "framework/texts/FormatText.h"

using namespace engine;

// Yes would fit at 50 by itself, but has to follow No, which must shrink. Other asks for 20 from
// the start and has to stay there.
TEST_CASE_FIXTURE(TestPage, "labels of one group keep the size of the one that needs the most room") {
  Object& page = build(R"(
Page Canvas + FontSizeAlignerGroup
  Yes   Label 200x60 text="Yes" size=50 smallest=10
  No    Label 200x60 text="Not at all today" size=50 smallest=10
  Other Label 200x60 text="Small" size=20
)");
  auto size = [&](const char* name) { return page.find(name)->get<Label>()->size(); };
  CHECK(size("Yes") < 40);
  CHECK(size("Yes") == size("No"));
  CHECK(size("Other") == 20);
  // With the long text gone, both labels must grow back to 50, so a size that the group has once
  // lowered can't be kept for good.
  page.find("No")->get<Label>()->setText("No");
  run.wait(0.1);
  CHECK(size("Yes") == 50);
}

TEST_CASE_FIXTURE(TestPage, "a sentence is read in its own direction, whoever's name it begins with") {
  Label& label = *build("Page Canvas\n  Says Label 800x60").find("Says")->get<Label>();
  for (const char* name : {"Ada", "محمد", "שלום"}) {
    CAPTURE(name);
    // The same name fills both places, so that find gives its first occurrence and rfind its last
    // one below.
    const Corvane::Core::TextArgument names[] = {name, name};
    const std::string sentence = Corvane::Core::formatText("{0} was removed by {1}", names);
    label.setText(sentence);
    // Positions are counted in characters, not in bytes, because the Arabic and Hebrew letters
    // take more than one byte each in UTF-8.
    const std::u32string letters = characters(sentence), written = characters(name);
    // The four places are listed in reading order: name, was, by, name. They ascend only if the
    // sentence runs from left to right, even when a name that is written from right to left comes
    // first.
    const float places[] = {label.edgeOf(int(letters.find(written))), label.edgeOf(int(letters.find(U"was"))),
                            label.edgeOf(int(letters.find(U"by"))), label.edgeOf(int(letters.rfind(written)))};
    CHECK(std::ranges::is_sorted(places));
  }
}

TEST_CASE_FIXTURE(TestPage, "texts that nobody can read are named") {
  // Each tree goes into Box at four spaces, so lines with four spaces are siblings of A and deeper
  // ones are children. Cover hides A entirely, so B may lie in the same place, and Faint makes B
  // invisible, so it overlaps nothing. The two long texts differ only in hasTags, which decides
  // whether the text sticks out or is cut off.
  const std::pair<const char*, std::string> cases[] = {
      {"A Label 300x50 text=One\n    B Label 300x50 center=0,60 text=Two", ""},
      {"A Label 300x50 text=One\n    B Label 300x50 center=0,10 text=Two", "Box/B \"Two\" lies over Box/A \"One\""},
      {"A Label 300x50 text=One\n    Cover 400x100 Image\n    B Label 300x50 text=Two", ""},
      {"A Label 300x50 text=One\n    Faint 400x100 Group alpha=0\n      B Label text=Two", ""},
      {"A Label 100x50 size=40 smallest=40 text=\"Far too long\"", "Box/A \"Far too long\" is too long for its place"},
      {"A Label 100x50 size=40 smallest=40 hasTags=no text=\"Far too long\"", "Box/A \"Far too long\" is cut off"},
      {"A Label 300x50 center=530,0 text=Outside", "Box/A \"Outside\" leaves the screen"},
  };
  for (const auto& [tree, expected] : cases) {
    Object& page = build(std::string("Page Canvas\n  Box fill\n    ") + tree + "\n");
    const auto found = Corvane::Core::unreadableTexts(page);
    CHECK((found.empty() ? "" : found[0]) == expected);
    // One fault must give one message, so a text that is too long may not be reported a second
    // time for another reason.
    CHECK(found.size() < 2);
    // Every call of build makes a further page and leaves the former one alone, so it has to be
    // removed here.
    page.destroy();
  }
}

TEST_CASE_FIXTURE(TestPage, "buttons that do nothing, that no finger reaches and lists without room are named") {
  // Most of these trees vary what lies over Buy. A child such as Sign belongs to the button and
  // takes nothing from it. A sibling takes its touches if it is a label or a transparent image of
  // the same size, but an opaque Plate or a transparent image that fills the whole Box is
  // accepted. In the last tree, the button is merely scrolled out of view, which isn't a fault
  // either.
  const std::pair<const char*, std::string> cases[] = {
      {"Buy 300x90 Image + Button", ""},
      {"Deaf 300x90 Image + Button", "nobody listens to Box/Deaf"},
      {"Buy 300x90 Image isTarget=no + Button", "no finger reaches Box/Buy"},
      {"Buy 300x90 Image + Button\n      Sign 300x90 Image", ""},
      {"Buy 300x90 Image + Button\n    Glass 300x90 Image color=#0000", "Box/Glass takes the touches of Box/Buy"},
      {"Buy 300x90 Image + Button\n    Word Label 300x90 text=Buy", "Box/Word takes the touches of Box/Buy"},
      {"Buy 300x90 Image + Button\n    Plate 300x90 Image", ""},
      {"Buy 300x90 Image + Button\n    Skip fill Image color=#0000", ""},
      {"View ScrollView content=Rows 300x0 Mask\n      Rows 300x90", "Box/View has no room"},
      {"View ScrollView content=Buy 300x90 Mask\n      Buy center=0,500 300x90 Image + Button", ""},
  };
  for (const auto& [tree, expected] : cases) {
    CAPTURE(tree);
    Object& page = build(std::string("Page Canvas\n  Box fill\n    ") + tree + "\n");
    // Only a button named Buy gets a listener, so Deaf is left with none and must be named for it.
    if (Object* buy = page.find("Buy")) buy->get<Button>()->clicked.add([] {});
    const auto found = Corvane::Core::deadButtons(page);
    CHECK((found.empty() ? "" : found[0]) == expected);
    CHECK(found.size() < 2);
    page.destroy();
  }
}

TEST_CASE_FIXTURE(TestPage, "a background is surrounded by as many mirrored copies as its drift may show") {
  Object& page = build(R"(
Page Canvas
  Sky 400x300
    Tile Image sprite=chevron-left GyroCanvasBackground maxOffset=20,10 + MirrorImageForGyro
)");
  Object& tile = *page.find("Tile");
  const Vector2 size = tile.rect()->size();
  // Counts the tiles needed on one side of the middle one. The space is the sky plus the drift
  // both ways, 400 + 2 * 20 = 440 across and 300 + 2 * 10 = 320 upwards. A tile 100 wide would
  // leave (440 - 100) / 2 = 170 on each side, which takes 2 more.
  auto besides = [](float space, float length) { return int(std::ceil((space - length) / 2 / length)); };
  const int columns = besides(440, size.x), rows = besides(320, size.y);
  // The copies fill a grid around the tile, which isn't its own child and so is subtracted: 2
  // columns and 2 rows on each side would give 5 * 5 - 1 = 24.
  CHECK(int(tile.children().size()) == (2 * columns + 1) * (2 * rows + 1) - 1);
  for (auto& copy : tile.children()) {
    const long column = std::lround(copy->rect()->anchoredPosition().x / size.x);
    // Every other column is mirrored, so that equal edges meet. For odd columns to the left, the
    // remainder is -1, which counts as true as well.
    CHECK(copy->localScale().x == (column % 2 ? -1 : 1));
  }
}

TEST_CASE_FIXTURE(TestPage, "a tap, a long press and a drag are told apart") {
  Object& page = build("Page Canvas\n  Model 600x600 Image + GuiDragDetector\n");
  std::string heard;
  auto& model = *page.find("Model")->get<QV::Gui::GuiDragDetector>();
  model.Clicked.add([&](Vector2) { heard += "click "; });
  // Only the end of a drag is noted, with its whole way across, so the number of reports in
  // between doesn't matter.
  model.Dragged.add([&](Vector2, Vector2 way, bool isOver) {
    if (isOver) heard += "way " + std::to_string(int(way.x)) + " ";
  });
  const Vector2 middle{540, 960};
  run.tap(middle);
  // The exchange also empties the record, so each step is judged by its own events alone.
  CHECK(std::exchange(heard, "") == "click ");
  Input::touch(0, TouchPhase::Began, middle);
  run.wait(0.3);
  Input::touch(0, TouchPhase::Ended, middle);
  run.wait(0.1);
  // The finger was held for 0.3 seconds without moving: too long for a click, so it is told as a
  // drag that went nowhere.
  CHECK(std::exchange(heard, "") == "way 0 ");
  Input::touch(0, TouchPhase::Began, middle);
  run.wait(0.02);
  Input::touch(0, TouchPhase::Ended, middle);
  engine.step(0.5);  // a long frame hardly counts as time that the finger was held, so this is still a click
  CHECK(std::exchange(heard, "") == "click ");
  run.drag(middle, {640, 960}, 0.1);
  CHECK(std::exchange(heard, "") == "way 100 ");
  run.tap(middle);
  run.wait(0.4);
  heard.clear();
  Pointer::ignoreTapsSince(Time::unscaledNow() + 1);  // it is no press, but a drag all the same, and its end is told
  run.drag(middle, {640, 960}, 0.1);
  CHECK(std::exchange(heard, "") == "way 100 ");
  // A click that may be ignored isn't lost: the same tap is now told as the end of a drag with no
  // way.
  model.CanIgnoreClick = [] { return true; };
  run.tap(middle);
  CHECK(heard == "way 0 ");
}

TEST_CASE_FIXTURE(TestPage, "a finger that only slipped on an axis with a threshold has clicked") {
  // The finger moves 3 pixels across and 30 upwards. A threshold on x forgives the 3 and makes it
  // a click, while one on y doesn't forgive the 30, and without thresholds it is a drag.
  const std::pair<std::string, std::string> cases[] = {
      {"", "drag "}, {"useDraggEndTresholdX=yes", "click "}, {"useDraggEndTresholdY=yes", "drag "}};
  for (const auto& [thresholds, expected] : cases) {
    CAPTURE(thresholds);
    Object& page = build("Page Canvas\n  Model 600x600 Image + GuiDragDetector " + thresholds + "\n");
    Screen::get().dpi = 160;
    std::string heard;
    auto& model = *page.find("Model")->get<QV::Gui::GuiDragDetector>();
    model.Clicked.add([&](Vector2) { heard += "click "; });
    model.Dragged.add([&](Vector2, Vector2, bool isOver) { heard += isOver ? "drag " : ""; });
    run.drag({540, 960}, {543, 990}, 0.1);
    CHECK(heard == expected);
    page.destroy();
    run.wait(0.4);  // so that the next touch is no quick one
  }
}

TEST_CASE_FIXTURE(TestPage, "parts of a button are at rest again after any number of clicks, and when it can be used") {
  Object& page = build(R"(
Page Canvas
  Buy Image Button
    Color Image color=#336699 ButtonColor disableColor=#808080
    Size  Image ButtonScale
    Place Image ButtonPopUp
    Turn  Image ButtonAnimRotate
)");
  // A rotation and its negated quaternion are the same turn, hence the absolute value. Rounding to
  // thousandths forgives what little a full turn leaves behind.
  auto look = [&] {
    return std::tuple(page.find("Color")->get<Image>()->color(), page.find("Size")->localScale(),
                      page.find("Place")->localPosition(),
                      std::lround(std::abs(page.find("Turn")->localRotation().w) * 1000));
  };
  auto& button = *page.find("Buy")->get<Button>();
  const auto rest = look();
  // The clicks come 0.05 seconds apart, while the motions of the former click still run. A part
  // that took its present look for its rest would end up displaced.
  for (int i = 0; i < 3; i++) {
    button.click();
    run.wait(0.05);
  }
  CHECK(look() != rest);
  run.wait(1);
  CHECK(look() == rest);
  button.setInteractable(false);
  run.wait(0.3);
  // The disabled colour is multiplied with the image's own: red is 0x33 / 255 = 0.2, times 0x80 /
  // 255 = 0.5, which makes 0.1.
  CHECK(page.find("Color")->get<Image>()->color().r == doctest::Approx(0.1).epsilon(0.05));
  button.setInteractable(true);
  run.wait(0.3);
  CHECK(look() == rest);
}

TEST_CASE_FIXTURE(TestPage, "a row that is pressed while the list still comes is as large as the others afterwards") {
  Object& page = build(R"(
Page Canvas
  View 400x600
    Rows fill-top=0,0 0x100 RowList + PooledWithMoveShow
      Row 400x100 Image Button
)");
  auto& list = *page.find("Rows")->get<RowList>();
  list.show(5, [](int, Object&) {});
  // Rows start at 0.7 of their size and take 0.22 seconds to grow, so the first one is still small
  // when it is tapped.
  run.wait(0.05);
  CHECK(list.rowAt(0)->localScale().x < 1);
  run.tap(list.rowAt(0)->position().xy());
  // The fifth row would begin after 4 * 0.03 = 0.12 seconds and be done at 0.34, so a second is
  // enough for all of them and for the button's own motion.
  run.wait(1);
  for (int i = 0; i < list.count(); i++) CHECK(list.rowAt(i)->localScale() == Vector3::one());
}

TEST_CASE_FIXTURE(TestPage, "what comes in can be told to wait, and to go before it has come") {
  Object& page =
      build("Page Canvas\n  Go center=0,70 100x100 GuiPositionShowHide animateOnEnable=no hidePosition=0,-200\n");
  auto& part = *page.find("Go")->get<QV::Gui::AnimationComponent>();
  // Measured from the place that the template gives, so 0 means arrived and -200 means hidden.
  auto height = [&] { return int(page.find("Go")->rect()->anchoredPosition().y) - 70; };
  CHECK(height() == 0);
  part.Animate();  // the part is in its place already
  run.wait(0.1);
  CHECK(height() == 0);
  // Prepare hides the part and holds it there: even after a second it hasn't begun to come in by
  // itself.
  part.Prepare();
  run.wait(1);
  CHECK(height() == -200);
  part.Animate();
  run.wait(0.05);
  const int reached = height();
  CHECK(reached > -200);
  // The part is still on its way in. Leaving has to replace that motion, or the two would pull it
  // to different places.
  part.Leave(0.2f);
  run.wait(0.3);
  CHECK(height() == -200);
  part.ShowWithoutAnimation();
  CHECK(height() == 0);
}

TEST_CASE_FIXTURE(TestPage, "what flies in while the window is resized arrives where it then belongs") {
  for (std::string part : {"GuiPositionShowHide hidePosition=0,-200", "FlyAndFadeAnimation"}) {
    CAPTURE(part);
    Object& page = build("Page Canvas\n  Purse top=0,-40 100x100 GUISafeAreaAnchor + " + part + "\n");
    auto height = [&] { return page.find("Purse")->rect()->anchoredPosition().y; };
    run.wait(1);
    // The first flight is over by now, so this is the resting height with no unsafe strip at the
    // top.
    const float rest = height();
    // Switching the page off and on starts the flight again, and the resize below then falls into
    // the middle of it.
    page.setActive(false);
    page.setActive(true);
    run.wait(0.1);
    CHECK(height() < rest - 1);
    Screen::get().unsafe.top = 80;
    Screen::get().resized();
    run.wait(1);
    // The unsafe strip of 80 moves the anchor down by as much. A flight that kept the goal it
    // started with would end at the old height.
    CHECK(height() == doctest::Approx(rest - 80));
    // The screen is shared by both rounds, so the next part must find it without the strip.
    Screen::get().unsafe.top = 0;
    page.destroy();
  }
}

TEST_CASE_FIXTURE(TestPage, "a picture that repeats passes by in its own size") {
  Object& page = build(R"(
Page Canvas
  Clouds 400x300 Image EndlessScrollingBgGui
)");
  auto& clouds = *page.find("Clouds")->get<Image>();
  // Pixels of the texture set how often it repeats: 100 of them fit 4 times into a width of 400.
  clouds.setTexture(std::make_shared<Texture>(100, 100, Texture::Format::Mask));
  run.wait(0.1);
  const float before = clouds.part().min.y;
  run.wait(0.5);
  CHECK(clouds.part().min.y < before);
  for (auto [width, tiles] : {std::pair(400, 4), std::pair(1080, 2)}) {
    clouds.object().rect()->setSize({float(width), 300});
    run.wait(0.1);
    CHECK(clouds.part().size().x == doctest::Approx(tiles));
  }
}

TEST_CASE_FIXTURE(TestPage, "what is usually seen somewhere stays until a linked picture has come") {
  const std::string none, gone = "http://127.0.0.1:9/Gone.png", there = "https://example.org/There.png",
                          kept = Device::get().dataFolder + "/remotetexture/";
  std::filesystem::create_directories(kept);
  // A copy named by the hash of its link lies where RemoteImage looks for kept pictures, so this
  // link succeeds without a network.
  std::filesystem::copy_file("content/engine/pictures/StudioLight.png", kept + Corvane::Core::sha256(there) + ".png");
  Object& page = build("Page Canvas\n  Picture 90x90 RemoteImage usual=Usual\n  Usual 90x90\n");
  CHECK(page.find("Usual")->isActive());
  // The picture that can be had comes before both the failing link and the missing one, so Usual
  // has to return each time and not just stay from the start.
  for (const std::string& link : {there, gone, there, none}) {
    CAPTURE(link);
    page.find("Picture")->get<Corvane::Core::RemoteImage>()->setPicture(link);
    run.wait(0.2);
    CHECK(page.find("Usual")->isActive() == (link != there));
  }
}
