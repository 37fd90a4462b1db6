#include "engine/window/Window.h"

#include <SDL.h>
#include <doctest/doctest.h>

#include "engine/core/Device.h"

using namespace engine;

TEST_CASE("an input method gets keys only while somebody writes") {
  Engine engine;
  const Window window(engine, {.isHidden = true});
  CHECK(!SDL_IsTextInputActive());
  Screen::get().showKeyboard(true);
  CHECK(SDL_IsTextInputActive());
}
