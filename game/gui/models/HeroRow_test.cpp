/*
 * Plays fingers on a HeroRow at various frame rates and checks which hero ends up in the middle.
 * RowOfHeroes sets up a screen, a row of any length and a list of what `chosen` reported; the
 * cases then send touches, let time pass until the row has come to rest, and compare active() with
 * the figure that really stands at x = 0. Distances are in pixels of a screen 540 wide.
 */
#include "game/gui/models/HeroRow.h"

#include <doctest/doctest.h>

#include "engine/core/ScriptedRun.h"
#include "engine/figures/Animator.h"
#include "engine/figures/Figure.h"
#include "framework/gui/WindowKit.h"

using namespace QV::Gui;

namespace {
struct RowOfHeroes {
  explicit RowOfHeroes(int count) {
    Screen::get().resize(540, 960);
    Object& page = Object::create("Page");
    page.add<Canvas>();
    row = Object::create("Row", &page).add<HeroRow>();
    row->object().setActive(false);
    row->setWorld("HeroRowStage");
    row->object().rect()->setSize({1080, 900});
    const char* skins[] = {"Leon", "Zoe", "Sarah", "Tommy"};
    std::vector<HeroLook> heroes;
    // The four skins repeat, so in a row of 21 Leon is hero 0, 4, 8 and so on. There middle()
    // shows only that somebody stands in the middle, and active() tells who.
    for (int i = 0; i < count; i++) heroes.push_back({.skin = skins[i % 4]});
    row->show(heroes, 0);
    row->object().setActive(true);
    row->chosen.add(&*row, [this](int hero) { heard.push_back(hero); });
    run.wait(0.2);
  }
  // The mesh of the hero who stands exactly in the middle of the stage; empty: nobody does.
  std::string middle() {
    for (auto* figure : row->world()->all<Figure>(Search::ActiveOnly))
      if (std::abs(figure->object().localPosition().x) < 0.001f) return figure->meshName();
    return "";
  }

  Engine engine;
  ScriptedRun run{engine};
  Ref<HeroRow> row;
  std::vector<int> heard;
};
}  // namespace

TEST_CASE("whatever a finger does to a row of heroes, one of them rests in the middle in the end") {
  constexpr float Y = 480;
  // A single hero can't be scrolled away, three are the fewest that make an endless row, and 21
  // leave room for a long fling.
  for (int count : {1, 3, 4, 21}) {
    RowOfHeroes it(count);
    CAPTURE(count);
    CHECK(it.middle() == "Leon");
    it.run.drag({270, Y}, {200, Y}, 1);  // too slow and too short to bring the next hero
    it.run.wait(1);
    CHECK(it.row->active() == 0);
    CHECK(it.middle() == "Leon");

    // 500 of 540 pixels is 0.43 of the width right of the middle, beyond the 0.25 that tap() takes
    // for a click on the hero himself.
    it.run.tap({500, Y});
    it.run.wait(1);
    CHECK(it.row->active() == (count == 1 ? 0 : 1));
    // The second tap counts from the first one's target, so hero 1 becomes 3, which in an endless
    // row of three is hero 0 again.
    for (int taps = 0; taps < 2; taps++) it.run.tap({500, Y});  // the second tap comes while the row still moves
    it.run.wait(1);
    CHECK(it.row->active() == (count == 1 ? 0 : 3 % count));
    it.run.drag({450, Y}, {90, Y}, 0.08);  // the finger flings the row
    it.run.wait(2.5);
    CHECK(!it.middle().empty());
    if (count == 21) CHECK(it.row->active() > 2);
    // A single hero never changes, so nothing was heard and back() would have no element to
    // return.
    if (count > 1) CHECK(it.heard.back() == it.row->active());

    it.run.drag({450, Y}, {90, Y}, 0.08);
    it.run.wait(0.05);
    it.run.tap({500, Y});  // the tap stops the row
    // settle() has at most half a step to go, at 0.6 seconds a step: 0.3 seconds, so the row rests
    // by now.
    it.run.wait(0.5);
    const int stopped = it.row->active();
    it.run.wait(2);
    CHECK(it.row->active() == stopped);
    CHECK(!it.middle().empty());
  }
}

TEST_CASE("on every display a short swipe leads to the next hero, unless the finger rests before it leaves") {
  RowOfHeroes it(21);
  int wanted = 0;
  for (const double rate : {30, 60, 90, 120, 144, 240}) {
    CAPTURE(rate);
    ScriptedRun run(it.engine, 1 / rate);
    run.drag({350, 480}, {250, 480}, 0.15);
    run.wait(1);
    CHECK(it.row->active() == ++wanted);
    // The finger rests for 0.1 seconds before it leaves, longer than lastMoves() allows, so no
    // move counts and the row settles back on the same hero.
    CHECK(run.run("touch 1 Began 350,480\nstep\ntouch 1 Moved 250,480\nwait 0.1\ntouch 1 Ended 250,480\nwait 1") == 0);
    CHECK(it.row->active() == wanted);
  }
  ScriptedRun run(it.engine, 1 / 120.0);  // the screen sends news of the finger in each second frame, and once late
  CHECK(run.run("touch 1 Began 350,480\nstep\nstep\ntouch 1 Moved 310,480\nstep\nstep\ntouch 1 Moved 270,480\nstep\n"
                "step\nstep\ntouch 1 Ended 270,480\nwait 1") == 0);
  CHECK(it.row->active() == ++wanted);
}

TEST_CASE("on every display a weak swipe passes a few heroes, and a strong one many") {
  for (const double rate : {30, 60, 90, 120, 240}) {
    CAPTURE(rate);
    const auto passed = [&](double seconds) {
      // A new row for each swipe starts at hero 0, so active() is the number of heroes passed, as
      // long as the row doesn't go all the way round its 21.
      RowOfHeroes it(21);
      ScriptedRun run(it.engine, 1 / rate);
      run.drag({480, 480}, {60, 480}, seconds);
      run.wait(2);
      return it.row->active();
    };
    CHECK(passed(0.2) < 6);
    CHECK(passed(0.08) > 8);
  }
}

TEST_CASE("in a row of heroes only the one in the middle fidgets") {
  constexpr size_t BODY = 2;  // a layer of Menu.moves
  RowOfHeroes it(4);
  int times = 0;
  for (int i = 0; i < 100; i++) {
    // Looks every 0.4 seconds for 40 seconds, so one fidget may be counted more than once.
    it.run.wait(0.4);
    for (auto* figure : it.row->world()->all<Figure>(Search::ActiveOnly))
      if (!figure->get<Animator>()->state(BODY).empty()) {
        CHECK(figure->meshName() == "Leon");
        times++;
      }
  }
  CHECK(times > 3);
}

TEST_CASE("in a window that is drawn wider, the neighbours stay at its sides") {
  RowOfHeroes it(4);
  auto farthest = [&] {
    float x = 0;
    for (auto* figure : it.row->world()->all<Figure>(Search::ActiveOnly))
      x = std::max(x, figure->object().localPosition().x);
    return x;
  };
  const float before = farthest();
  it.row->object().rect()->setSize({2160, 900});
  // The height stays the same, so twice the width means twice the step. This holds only while
  // stepLength() is above its least value in both windows.
  CHECK(farthest() == doctest::Approx(2 * before));
  CHECK(it.middle() == "Leon");
}

TEST_CASE("a row of heroes that is flung during a pause of the phone rolls no further than else") {
  RowOfHeroes it(21);
  // Press, move and release all fall into one frame of 0.3 seconds. release() must divide the way
  // by that long time, or the swipe would pass for a very quick one.
  CHECK(it.run.run("touch 1 Began 450,480\ntouch 1 Moved 150,480\ntouch 1 Ended 150,480\nstep 0.3\nwait 3") == 0);
  CHECK(it.row->active() >= 1);
  CHECK(it.row->active() <= 3);
}
