/*
 * Builds small pages from templates and checks where their parts end up, what is switched on, and
 * who may block input. The fixture TestPage supplies the page, the folder and the clock.
 * Components that work once per frame get time through run.wait before a check, while layouts and
 * GuiTools are checked right after the call. Several tests compute the expected place from the
 * measured width of a text, so they don't depend on the font.
 */
#include <doctest/doctest.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "engine/pictures/Texture.h"
#include "framework/gui/TestPage.h"
#include "framework/kit/windows/GuiTools.h"
#include "framework/kit/windows/InputDeactivator.h"
#include "framework/kit/windows/MoreAnimators.h"

using namespace engine;

static std::string places(const Object& page) {  // positions of the upper left corners, relative to the page's
  std::string all;
  for (auto& child : page.children()) {
    // The sum is the lower left corner. Adding the height gives the upper edge, and the sign is
    // turned so that y counts downwards: a lower edge at -60 with a height of 50 is written as 10.
    // A space follows each pair, also the last.
    Rect& rect = *child->rect();
    const Vector2 at = rect.anchoredPosition() + rect.min();
    all += std::to_string(int(at.x)) + "," + std::to_string(int(-at.y - rect.size().y)) + " ";
  }
  return all;
}

TEST_CASE_FIXTURE(TestPage, "tables go by their largest cells; in a grid some children take two by two") {
  build(R"(
Page Canvas + GUITable columns=2 padding=10,20
  A 100x50
  B 40x30
  C 60x50
)");
  // The first column is as wide as A, so the second begins at 100 + 10 = 110. B is centred in a
  // row 50 high, (50 - 30) / 2 = 10. C is centred in the first column, (100 - 60) / 2 = 20, and
  // its row begins at 50 + 20 = 70.
  CHECK(places(*page) == "0,0 110,10 20,70 ");
  page->destroy();
  build(R"(
Page Canvas + CustomGridLayoutGroup cellSize=300,300 spacing=10,10 bigElementIndices=[1]
  A 10x10
  B 10x10
  C 10x10
  D 10x10
)");
  // One step is 300 + 10 = 310. B has index 1, counted from zero, and covers two columns and two
  // rows, so C goes below A, and D finds its place only in the third row, at 620.
  CHECK(places(*page) == "0,0 310,0 0,310 0,620 ");
  page->destroy();
  build(R"(
Page Canvas + GUIGrid isVertical=yes maxGroupedItems=2 itemWidth=100 itemHeight=80 sorted=yes
  C 60x20
  A 100x80
  B 100x80
)");
  // The places are listed in the order of the children, not in the sorted one. C is centred in its
  // cell of 100x80, hence 100 + 20 and 30.
  CHECK(places(*page) == "120,30 0,0 0,80 ");  // C comes last by name, so it begins the second column
}

TEST_CASE_FIXTURE(TestPage, "an icon and its texts stay side by side, and their middle where it was") {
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
    // The right edge of the row. The pivot of After is its left edge, and a text that is too long
    // counts only as wide as its rectangle, 300.
    const float end = after.anchoredPosition().x + std::min(300.f, right.preferredSize().x);
    // The icon is 60 wide, so its left edge is 30 before its middle. The row is centred on zero if
    // its two edges differ only in sign.
    CHECK(icon.anchoredPosition().x - 30 == doctest::Approx(-end));
    CHECK(after.anchoredPosition().x == doctest::Approx(icon.anchoredPosition().x + 40));
  }
  GuiTools::CenterRectTransformAndAmount(icon, right, "", 10, 100);
  CHECK(icon.anchoredPosition().x == 95);
  // Equal texts on both sides leave the icon in the middle. Each text begins half an icon and the
  // gap away from it, 30 + 10 = 40.
  GuiTools::CenterTextWithRectTransformInside(left, icon, right, "7", "7", 10);
  CHECK(icon.anchoredPosition().x == doctest::Approx(0));
  CHECK(before.anchoredPosition().x == doctest::Approx(-40));
  CHECK(after.anchoredPosition().x == doctest::Approx(40));
}

TEST_CASE_FIXTURE(TestPage, "whoever blocks a part of a window frees it only for himself") {
  Object& page = build("Page Canvas\n  CanvasGroup Group + QV::Gui::InputDeactivator\n");
  auto& blocker = *page.find("CanvasGroup")->get<QV::Gui::InputDeactivator>();
  auto& group = *page.find("CanvasGroup")->get<Group>();
  // Two blocks are held at the same time. The group must stay blocked when the first is given back
  // and become free only with the last one.
  auto one = blocker.Deactivate(), other = blocker.Deactivate();
  one.reset();
  CHECK(!group.isInteractable());
  other.reset();
  CHECK(group.isInteractable());
}

TEST_CASE_FIXTURE(TestPage, "a window that comes is all there, and one that has gone is switched off") {
  using namespace Corvane::Core;
  folder.write("Test.clips", "Open 0.3\n  Lid turn=[0 90]\nShut 0.3\n  Lid turn=[90 0]\n");
  for (std::string name : {"GuiAnimatorFadeSpecial", "GUIAnimatorFadeController", "GUIAnimatorScale",
                           "GUIAnimatorEngineAnim clipShow=Open clipHide=Shut", "GUIAnimatorNone"}) {
    CAPTURE(name);
    Object& page = build("Page Canvas\n  Dialog 600x600 " + name + "\n    Lid 600x100\n");
    Object& dialog = *page.find("Dialog");
    auto& animator = *dialog.get<GUIAnimator>();
    // Begins with a hide, so that the following show starts from a window that is switched off.
    for (bool isShown : {false, true, false}) {
      isShown ? animator.AnimateShow() : animator.AnimateHide();
      // The first look comes while the animation must still be running, the second after 0.55 in
      // all, when it must be over. GUIAnimatorNone is left out of the first look because it is
      // done at the end of its frame.
      run.wait(0.05);
      if (isShown && name != "GUIAnimatorNone") CHECK(animator.isBusy());
      run.wait(0.5);
      CHECK(dialog.isActive() == isShown);
      CHECK_FALSE(animator.isBusy());
      auto* group = dialog.get<Group>();
      // Only some of the animators come with a Group, so alpha counts only where there is one. The
      // inner parentheses are needed because doctest can't take apart an expression with && or ||.
      if (isShown) CHECK((dialog.localScale() == Vector3::one() && (!group || group->alpha() == 1)));
    }
    page.destroy();
  }
}

TEST_CASE_FIXTURE(TestPage, "signs stand beside a text, however long it is") {
  Object& page = build(R"(
Page Canvas
  Behind 900x70
    Text 500x70 pivot=0,0.5 Label side=Left size=40
    Sign pivot=0,0.5 50x50 RectTransformPastText text=Behind/Text offset=20
  Sides  900x70 TextBetweenRectTransforms offset=60
    Text 500x70 Label side=Center size=40
    Left 50x50
    Right 50x50
)");
  for (const char* text : {"", "Crates", "far more than there is any room for in one line"}) {
    CAPTURE(text);
    auto& behind = *page.find("Behind")->find("Text")->get<Label>();
    behind.setText(text);
    page.find("Sides")->find("Text")->get<Label>()->setText(text);
    // The signs are moved in onLateFrame, so a frame has to pass before their places fit the new
    // text.
    run.wait(0.1);
    // A text wider than its rectangle counts as 500. With a text 200 wide, Sign stands at 220,
    // Right at 160 and Left at -160.
    const float width = std::min(500.f, behind.preferredSize().x);
    auto at = [&](const char* name) { return page.find(name)->rect()->anchoredPosition().x; };
    CHECK(at("Sign") == doctest::Approx(width + 20));
    CHECK(at("Right") == doctest::Approx(width / 2 + 60));
    CHECK(at("Left") == -at("Right"));
  }
}

TEST_CASE_FIXTURE(TestPage, "wide screens show what only they have room for, and a list ends where the device does") {
  Object& page = build(R"(
Page Canvas
  Menu   900x900 AspectRatioActivator toActivate=[Extra]
    Extra 100x100
  Rows   400x100 RowList + GuiSafeOffsetForGrid moveBottom=no
    Row  400x100
)");
  auto& rows = *page.find("Rows")->get<RowList>();
  const float before = rows.before(), after = rows.after();
  CHECK_FALSE(page.find("Extra")->isSwitchedOn());
  // Must be set before resize: the components read the insets when the screen reports its new
  // size, and a change of unsafe alone tells them nothing. 1600 / 1200 is about 1.33, above the
  // default limit of 0.7, so the screen counts as wide.
  Screen::get().unsafe.top = 80;
  Screen::get().resize(1600, 1200);
  CHECK(page.find("Extra")->isSwitchedOn());
  CHECK(rows.before() > before);
  CHECK(rows.after() == after);
  // The screen is shared by the whole program, so the inset must not stay for later tests.
  Screen::get().unsafe.top = 0;
}

TEST_CASE_FIXTURE(TestPage, "a pane shows what lies behind it") {
  Object& page = build(R"(
Page Canvas
  Pane   270x480 Image GuiEffectSlicedHelper
)");
  const Area behind = page.find("Pane")->get<Image>()->part();
  // The pane is centred and covers a quarter of the canvas each way, so its part runs from 0.5 -
  // 0.125 to 0.5 + 0.125.
  CHECK(behind.min.x == doctest::Approx(0.375));
  CHECK(behind.max.y == doctest::Approx(0.625));
}
