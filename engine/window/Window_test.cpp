/*
 * Checks the window from outside: through SDL events and text input, process signals, pixels read
 * back with OpenGL, and a browser command. Each test makes an Engine first and then a Window on
 * it, either hidden or, through SeenWindow, on SDL's offscreen driver. Where frames are needed,
 * engine.step() makes them one by one, except in the signal test, where window.run() keeps the
 * loop.
 */
#include "engine/window/Window.h"

#include <SDL.h>
#include <doctest/doctest.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/core/Device.h"
#include "engine/core/Input.h"
#include "engine/pictures/OpenGL.h"
#include "engine/pictures/Painting.h"
#include "engine/pictures/Passes.h"

using namespace engine;

TEST_CASE("an input method gets keys only while somebody writes") {
  Engine engine;
  const Window window(engine, {.isHidden = true});
  CHECK(!SDL_IsTextInputActive());
  Screen::get().showKeyboard(true);
  CHECK(SDL_IsTextInputActive());
}

TEST_CASE("a signal to end closes the window as its cross does") {
  for (const int signal : {SIGTERM, SIGINT}) {
    CAPTURE(signal);
    Engine engine;
    Window window(engine, {.isHidden = true});
    engine.at(Stage::Input).add(&window, [signal, isSent = false]() mutable {
      // However often this runs, exchange() lets the signal be raised only once. If the window
      // ignored it, run() wouldn't return and the test would hang.
      if (!std::exchange(isSent, true)) std::raise(signal);
    });
    window.run();
    CHECK(engine.isQuitting());
  }
}

TEST_CASE("Ctrl and V paste, also where letters aren't Latin, and type no letter") {
  struct Row {
    SDL_Scancode place;
    SDL_Keycode label;
    const char* letter;  // what the system types with Ctrl
    std::string typed;
  };
  Engine engine;
  const Window window(engine, {.isHidden = true});
  Screen::get().showKeyboard(true);
  SDL_SetClipboardText("Ada");
  // A V pastes, and so does the key in V's place if its label, here м, isn't Latin. A V in the
  // period's place pastes too, but a K in V's place doesn't: a Latin label counts before the
  // place.
  for (const Row& row : {Row{SDL_SCANCODE_V, SDLK_v, "", "Ada"}, Row{SDL_SCANCODE_V, 0x43c, "м", "Ada"},
                         Row{SDL_SCANCODE_PERIOD, SDLK_v, "", "Ada"}, Row{SDL_SCANCODE_V, SDLK_k, "", ""}}) {
    CAPTURE(row.label);
    SDL_Event key{.type = SDL_KEYDOWN}, text{.type = SDL_TEXTINPUT};
    key.key.keysym = {row.place, row.label, KMOD_LCTRL, 0};
    SDL_PushEvent(&key);
    SDL_strlcpy(text.text.text, row.letter, sizeof text.text.text);
    if (*row.letter) SDL_PushEvent(&text);
    std::string typed;
    for (int frame = 0; frame < 2; frame++) {
      engine.step(1 / 60.0);
      for (const Stroke& stroke : Input::takeStrokes()) typed += stroke.text;
    }
    CHECK(typed == row.typed);
  }
}

namespace {
// A window that counts as seen, on a machine without a display.
struct SeenWindow {
  // SDL reads this variable when its video starts, so it has to be set before the window is made.
  SeenWindow() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    window.emplace(engine, Window::Options{.width = 100, .height = 280});
  }
  ~SeenWindow() {
    window.reset();
    unsetenv("SDL_VIDEODRIVER");
    Device::get() = former;
  }
  // Declared before the engine and the window, so that it is copied before they can change Device.
  const Device former = Device::get();
  Engine engine;
  std::optional<Window> window;
};
}  // namespace

TEST_CASE_FIXTURE(SeenWindow,
                  "without a graphics card, a window that grows from the size asked for is filled to its corners") {
  Drawing white;
  white.shape(Plane(), {{-1, -1}, {2, 2}}, {});
  Painting sheet;
  sheet.add(white);
  Passes::get().add(
      Object::create("Sheet"), [] { return Passes::Interface; },
      [&] {
        sheet.show(Projection::flat({0, 0}, {1, 1}));
      });
  SDL_Window* const seen = SDL_GL_GetCurrentWindow();
  for (int scale : {1, 2, 4}) {
    // 50 by 140, then 100 by 280 as asked for, then 200 by 560. glReadPixels counts from the lower
    // left, so the pixel read, at last (198, 558), is next to the upper right corner.
    const int width = 50 * scale, height = 140 * scale;
    SDL_SetWindowSize(seen, width, height);
    engine.step(1 / 60.0);
    uint8_t corner[4] = {};
    glReadPixels(width - 2, height - 2, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, corner);
    CHECK(corner[0] == 255);
  }
}

TEST_CASE_FIXTURE(SeenWindow, "a double tap on a link opens its page once") {
  const std::string folder = former.dataFolder + "/browser", usual = std::getenv("PATH");
  std::filesystem::create_directories(folder);
  std::ofstream(folder + "/xdg-open") << "#!/bin/sh\necho \"$1\" >> '" << folder << "/pages'\n";
  std::filesystem::permissions(folder + "/xdg-open", std::filesystem::perms::owner_all);
  setenv("PATH", (folder + ":" + usual).c_str(), 1);
  const auto opened = [&] {
    std::ifstream pages(folder + "/pages");
    return std::distance(std::istream_iterator<std::string>(pages), {});
  };
  const struct {
    const char* page;
    double after;  // seconds
    int opened;
  } TAPS[] = {{"one?log=1", 0, 1}, {"one?log=2", 0.3, 1}, {"two", 0.3, 2}, {"two", 2, 3}};
  // The second tap comes 0.3 seconds after the first and differs only behind the question mark, so
  // the count stays 1. Another page after 0.3 seconds is opened, and so is the same page after 2
  // seconds.
  for (const auto& [page, after, expected] : TAPS) {
    engine.step(after);
    CHECK(Device::get().openBrowser(page));
    for (int i = 0; i < 100 && opened() < expected; i++) SDL_Delay(20);
    SDL_Delay(50);  // a page too many would come by now
    CHECK(opened() == expected);
  }
  setenv("PATH", usual.c_str(), 1);
  std::filesystem::remove_all(folder);
}
