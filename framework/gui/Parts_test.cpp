// What stands on parts of a window: it fits them, places them, and tells what fingers mean.
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/ScriptedRun.h"
#include "engine/core/Template.h"
#include "engine/core/Tween.h"
#include "engine/interface/Button.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "framework/core/TestFolder.h"
#include "framework/gui/AnimationComponent.h"
#include "framework/gui/GuiTools.h"
#include "framework/gui/TextCheck.h"
#include "framework/gui/Touch.h"

using namespace engine;

namespace {
struct Page {
  TestFolder folder;
  Engine engine;
  ScriptedRun run{engine};
  Object* page = nullptr;

  Object& build(const std::string& tree) {
    Screen::get().resize(1080, 1920);
    const std::string name = "Page" + std::to_string(m_Built++);
    folder.write(name + ".template", tree);
    page = Template::create(name, nullptr);
    run.wait(0.1);
    return *page;
  }
  std::string places() const {  // of the upper left corners in the page, right and down
    std::string all;
    for (auto& child : page->children()) {
      Rect& rect = *child->rect();
      const Vector2 at = rect.anchoredPosition() + rect.min();
      all += std::to_string(int(at.x)) + "," + std::to_string(int(-at.y - rect.size().y)) + " ";
    }
    return all;
  }
  int m_Built = 0;
};
}  // namespace

TEST_CASE_FIXTURE(Page, "labels of one group keep the size of the one that needs the most room") {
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
  page.find("No")->get<Label>()->setText("No");
  run.wait(0.1);
  CHECK(size("Yes") == 50);
}

TEST_CASE_FIXTURE(Page, "tables go by their largest cells; in a grid some children take two by two") {
  build(R"(
Page Canvas + GUITable columns=2 padding=10,20
  A 100x50
  B 40x30
  C 60x50
)");
  CHECK(places() == "0,0 110,10 20,70 ");
  page->destroy();
  build(R"(
Page Canvas + CustomGridLayoutGroup cellSize=300,300 spacing=10,10 bigElementIndices=[1]
  A 10x10
  B 10x10
  C 10x10
  D 10x10
)");
  CHECK(places() == "0,0 310,0 0,310 0,620 ");
  page->destroy();
  build(R"(
Page Canvas + GUIGrid isVertical=yes maxGroupedItems=2 itemWidth=100 itemHeight=80 sorted=yes
  C 60x20
  A 100x80
  B 100x80
)");
  CHECK(places() == "120,30 0,0 0,80 ");  // the third begins the second column
}

TEST_CASE_FIXTURE(Page, "texts that nobody can read are named") {
  const std::pair<const char*, std::string> cases[] = {
      {"A Label 300x50 text=One\n    B Label 300x50 center=0,60 text=Two", ""},
      {"A Label 300x50 text=One\n    B Label 300x50 center=0,10 text=Two", "Box/B \"Two\" lies over Box/A \"One\""},
      {"A Label 300x50 text=One\n    Cover 400x100 Image\n    B Label 300x50 text=Two", ""},
      {"A Label 300x50 text=One\n    Faint 400x100 Group alpha=0\n      B Label text=Two", ""},
      {"A Label 100x50 size=40 smallest=40 text=\"Far too long\"", "Box/A \"Far too long\" is too long for its place"},
      {"A Label 300x50 center=530,0 text=Outside", "Box/A \"Outside\" leaves the screen"},
  };
  for (const auto& [tree, expected] : cases) {
    Object& page = build(std::string("Page Canvas\n  Box fill\n    ") + tree + "\n");
    const auto found = Corvane::Core::unreadableTexts(page);
    CHECK((found.empty() ? "" : found[0]) == expected);
    CHECK(found.size() < 2);
    page.destroy();
  }
}

TEST_CASE_FIXTURE(Page, "a background is surrounded by as many mirrored copies as its drift may show") {
  Object& page = build(R"(
Page Canvas
  Sky 400x300
    Tile Image sprite=chevron-left GyroCanvasBackground maxOffset=20,10 + MirrorImageForGyro
)");
  Object& tile = *page.find("Tile");
  const Vector2 size = tile.rect()->size();
  auto besides = [](float space, float length) { return int(std::ceil((space - length) / 2 / length)); };
  const int columns = besides(440, size.x), rows = besides(320, size.y);
  CHECK(int(tile.children().size()) == (2 * columns + 1) * (2 * rows + 1) - 1);
  for (auto& copy : tile.children()) {
    const long column = std::lround(copy->rect()->anchoredPosition().x / size.x);
    CHECK(copy->localScale().x == (column % 2 ? -1 : 1));
  }
}

TEST_CASE_FIXTURE(Page, "an icon and its texts stay side by side, and their middle where it was") {
  Object& page = build(R"(
Page Canvas
  Before 300x50 pivot=1,0.5 Label size=40 side=Right
  Icon   60x60
  After  300x50 pivot=0,0.5 Label size=40 side=Left
)");
  Rect &icon = *page.find("Icon")->rect(), &before = *page.find("Before")->rect(), &after = *page.find("After")->rect();
  auto &left = *before.get<Label>(), &right = *after.get<Label>();
  using Corvane::Core::GuiTools;
  for (const char* amount : {"1", "1 000 000", "far more than there is any room for"}) {
    CAPTURE(amount);
    GuiTools::CenterRectTransformAndAmount(icon, right, amount, 10);
    const float end = after.anchoredPosition().x + std::min(300.f, right.preferredSize().x);
    CHECK(icon.anchoredPosition().x - 30 == doctest::Approx(-end));
    CHECK(after.anchoredPosition().x == doctest::Approx(icon.anchoredPosition().x + 40));
  }
  GuiTools::CenterRectTransformAndAmount(icon, right, "", 10, 100);
  CHECK(icon.anchoredPosition().x == 95);
  GuiTools::CenterTextWithRectTransformInside(left, icon, right, "7", "7", 10);
  CHECK(icon.anchoredPosition().x == doctest::Approx(0));
  CHECK(before.anchoredPosition().x == doctest::Approx(-40));
  CHECK(after.anchoredPosition().x == doctest::Approx(40));
}

TEST_CASE_FIXTURE(Page, "a tap, a long press and a drag are told apart") {
  Object& page = build("Page Canvas\n  Model 600x600 Image + GuiDragDetector\n");
  std::string heard;
  auto& model = *page.find("Model")->get<QV::Gui::GuiDragDetector>();
  model.Clicked.add([&](Vector2) { heard += "click "; });
  model.Dragged.add([&](Vector2, Vector2 way, bool isOver) {
    if (isOver) heard += "way " + std::to_string(int(way.x)) + " ";
  });
  const Vector2 middle{540, 960};
  run.tap(middle);
  CHECK(std::exchange(heard, "") == "click ");
  Input::touch(0, TouchPhase::Began, middle);
  run.wait(0.3);
  Input::touch(0, TouchPhase::Ended, middle);
  run.wait(0.1);
  CHECK(std::exchange(heard, "") == "way 0 ");
  run.drag(middle, {640, 960}, 0.1);
  CHECK(std::exchange(heard, "") == "way 100 ");
  model.CanIgnoreClick = [] { return true; };
  run.tap(middle);
  CHECK(heard == "way 0 ");
}

TEST_CASE_FIXTURE(Page, "a finger that only slipped on an axis with a threshold has clicked") {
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
  }
}

TEST_CASE_FIXTURE(Page, "whoever blocks a part of a window frees it only for himself") {
  Object& page = build("Page Canvas\n  CanvasGroup Group + QV::Gui::InputDeactivator\n");
  auto& blocker = *page.find("CanvasGroup")->get<QV::Gui::InputDeactivator>();
  auto& group = *page.find("CanvasGroup")->get<Group>();
  auto one = blocker.Deactivate(), other = blocker.Deactivate();
  one.reset();
  CHECK(!group.isInteractable());
  other.reset();
  CHECK(group.isInteractable());
}

TEST_CASE_FIXTURE(Page, "parts of a button are at rest again after any number of clicks, and when it can be used") {
  Object& page = build(R"(
Page Canvas
  Buy Image Button
    Color Image color=#336699 ButtonColor disableColor=#808080
    Size  Image ButtonScale
    Place Image ButtonPopUp
    Turn  Image ButtonAnimRotate
)");
  auto look = [&] {
    return std::tuple(page.find("Color")->get<Image>()->color(), page.find("Size")->localScale(),
                      page.find("Place")->localPosition(),
                      std::lround(std::abs(page.find("Turn")->localRotation().w) * 1000));
  };
  auto& button = *page.find("Buy")->get<Button>();
  const auto rest = look();
  for (int i = 0; i < 3; i++) {
    button.click();
    run.wait(0.05);
  }
  CHECK(look() != rest);
  run.wait(1);
  CHECK(look() == rest);
  button.setInteractable(false);
  run.wait(0.3);
  CHECK(page.find("Color")->get<Image>()->color().r == doctest::Approx(0.1).epsilon(0.05));
  button.setInteractable(true);
  run.wait(0.3);
  CHECK(look() == rest);
}

TEST_CASE_FIXTURE(Page, "a row that is pressed while the list still comes is as large as the others afterwards") {
  Object& page = build(R"(
Page Canvas
  View 400x600
    Rows fill-top=0,0 0x100 RowList + PooledWithMoveShow
      Row 400x100 Image Button
)");
  auto& list = *page.find("Rows")->get<RowList>();
  list.show(5, [](int, Object&) {});
  run.wait(0.05);
  CHECK(list.rowAt(0)->localScale().x < 1);
  run.tap(list.rowAt(0)->position().xy());
  run.wait(1);
  for (int i = 0; i < list.count(); i++) CHECK(list.rowAt(i)->localScale() == Vector3::one());
}

TEST_CASE_FIXTURE(Page, "what comes in can be told to wait, and to go before it has come") {
  Object& page =
      build("Page Canvas\n  Go center=0,70 100x100 GuiPositionShowHide animateOnEnable=no hidePosition=0,-200\n");
  auto& part = *page.find("Go")->get<QV::Gui::AnimationComponent>();
  auto height = [&] { return int(page.find("Go")->rect()->anchoredPosition().y) - 70; };
  CHECK(height() == 0);
  part.Animate();  // it is there already
  run.wait(0.1);
  CHECK(height() == 0);
  part.Prepare();
  run.wait(1);
  CHECK(height() == -200);
  part.Animate();
  run.wait(0.05);
  const int reached = height();
  CHECK(reached > -200);
  part.Leave(0.2f);
  run.wait(0.3);
  CHECK(height() == -200);
  part.ShowWithoutAnimation();
  CHECK(height() == 0);
}

TEST_CASE_FIXTURE(Page, "what flies in while the window is resized arrives where it then belongs") {
  for (std::string part : {"GuiPositionShowHide hidePosition=0,-200", "FlyAndFadeAnimation"}) {
    CAPTURE(part);
    Object& page = build("Page Canvas\n  Purse top=0,-40 100x100 GUISafeAreaAnchor + " + part + "\n");
    auto height = [&] { return page.find("Purse")->rect()->anchoredPosition().y; };
    run.wait(1);
    const float rest = height();
    page.setActive(false);
    page.setActive(true);
    run.wait(0.1);
    CHECK(height() < rest - 1);
    Screen::get().unsafe.top = 80;
    Screen::get().resized();
    run.wait(1);
    CHECK(height() == doctest::Approx(rest - 80));
    Screen::get().unsafe.top = 0;
    page.destroy();
  }
}
