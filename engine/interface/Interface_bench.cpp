/*
 * Measures what an interface costs per frame: at rest, with changes elsewhere, with everything
 * changing, and while a list scrolls, as well as building a window from templates. Most benchmarks
 * set up a fresh Page outside the measured function, which then steps the engine and refreshes the
 * canvas, so that the cost of setting up isn't counted.
 */
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/interface/Canvas.h"
#include "engine/interface/Image.h"
#include "engine/interface/Label.h"
#include "engine/interface/RowList.h"
#include "tools/bench/Bench.h"

using namespace engine;

namespace {
// A page of 80 rows: 300 elements below its canvas, 80 of them with a text.
struct Page {
  Engine engine;
  Canvas* canvas;
  std::vector<Label*> labels;
  std::vector<Image*> images;

  Page() {
    Screen::get().resize(1080, 1920);
    Object& window = Object::create("Window");
    canvas = &window.add<Canvas>();
    for (int i = 0; i < 80; i++) {
      Object& row = Object::create("Row", &window);
      images.push_back(&row.add<Image>());
      // Rows go from 900 down to 900 - 22 * 79 = -838, a span of 1738 that fits into the canvas's
      // height of 1920.
      row.rect()->setAnchoredPosition({0, 900 - 22.0f * float(i)});
      Object& name = Object::create("Name", &row);
      labels.push_back(&name.add<Label>());
      name.rect()->setSize({400, 40});
      // 60 rows with two icons and 20 with one make 140, which together with 80 rows and 80 names
      // gives the 300 elements.
      for (int icon = 0; icon < (i < 60 ? 2 : 1); icon++) {
        images.push_back(&Object::create("Icon", &row).add<Image>());
        images.back()->setSprite(icon ? "coin" : "sword");
      }
    }
    speak(0);
    engine.step(1 / 60.0);
  }
  void speak(int round) {
    for (size_t i = 0; i < labels.size(); i++)
      labels[i]->setText("Player " + std::to_string(i * 37 + size_t(round)) + " of the crew");
  }
};
Page& page() {
  static Page* page = nullptr;
  // The old page goes before the new one is built, so the two engines don't exist side by side.
  // References from an earlier call are dead after this, so a benchmark must have finished running
  // before the next one is set up.
  delete page;
  return *(page = new Page);
}
}  // namespace

BENCH(pageAtRest) {
  Page& p = page();
  return {"a frame of a page of 300 elements and 80 labels, nothing changed",
          [&p] {
            p.engine.step(1 / 60.0);
            p.canvas->refresh();
          },
          nullptr, 1, 1};
}

BENCH(pageBesideAMatch) {
  Page& p = page();
  return {"the same, while objects elsewhere come and go",
          [&p] {
            // Lies outside the canvas, but Object::treeChanges() is shared by all trees. Where it
            // moves, the canvas collects its graphics again, only to find the same ids.
            Object::create("Bullet").destroy();
            p.engine.step(1 / 60.0);
            p.canvas->refresh();
          },
          nullptr, 1, 1};
}

BENCH(pageInMotion) {
  Page& p = page();
  return {"the same, all texts, colours and places changed",
          [&p, round = 0]() mutable {
            round++;
            p.speak(round);
            // The green part differs from that of the round before, so setColor() doesn't return
            // early.
            for (Image* image : p.images) image->setColor({1, float(round % 100) / 100, 0, 1});
            // The canvas stands at 540, 960 in this window, its middle; going one pixel to and fro
            // moves it in each round.
            p.canvas->object().setLocalPosition({540 + float(round % 2), 960});
            p.engine.step(1 / 60.0);
            // Makes sure that the work was really done: a refresh without a change, or a page that
            // needs more than 40 calls, ends the program.
            if (!p.canvas->refresh() || p.canvas->callCount() > 40) std::abort();
          },
          nullptr, 1, 4};
}

BENCH(buildingAWindow) {
  // Called only for the engine that comes with the page; its canvas isn't used here.
  page();
  return {"building a window of 130 objects from the text of its templates",
          [] {
            // Each run destroys what it has built, so objects don't pile up from run to run.
            for (auto& root : Template::build("content/engine/gallery/ControlsPage.template")) root.object->destroy();
            Engine::current().step(0);
          },
          nullptr, 1, 2};
}

BENCH(chatAtRest) {
  page();
  // Has no parent, so the chat isn't below the page's canvas.
  Object& list = Object::create("Chat");
  for (int i = 0; i < 100; i++) Template::create("chat-line", &list);
  return {"a frame with 100 lines of a chat, each a column with two texts, nothing changed",
          [] { Engine::current().step(1 / 60.0); }, nullptr, 1, 0.1};
}

BENCH(scrollingAList) {
  Page& p = page();
  Object& view = Object::create("View", &p.canvas->object());
  view.add<Rect>().setSize({1000, 1600});
  Object& list = Object::create("Lines", &view);
  auto& rows = list.add<RowList>();
  Object& line = *Template::create("chat-line", &list);
  // The line serves as the pattern for the rows and is switched off, so that it isn't seen itself.
  line.setActive(false);
  auto fill = [](int i, Object& row) { row.find("Says")->get<Label>()->setText("Line " + std::to_string(i)); };
  rows.show(1000, fill, [&line](int) { return RowList::Kind{line, 130}; });
  return {"a frame in which a list of 1,000 lines scrolls by half a line",
          [&p, &list, at = -60000.f]() mutable {
            // 1,000 rows of 130 are 130,000 units long, more than the 120,000 travelled before
            // starting over. A step of 71 is just over half a row and shares no divisor with 130,
            // so the rows keep stopping at different offsets.
            at = at > 60000 ? -60000 : at + 71;
            list.rect()->setAnchoredPosition({0, at});
            p.engine.step(1 / 60.0);
            p.canvas->refresh();
          },
          nullptr, 1, 1};
}
