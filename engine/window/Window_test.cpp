#include "engine/window/Window.h"

#include <SDL.h>
#include <doctest/doctest.h>

#include "engine/core/Device.h"
#include "engine/core/Input.h"

using namespace engine;

TEST_CASE("an input method gets keys only while somebody writes") {
  Engine engine;
  const Window window(engine, {.isHidden = true});
  CHECK(!SDL_IsTextInputActive());
  Screen::get().showKeyboard(true);
  CHECK(SDL_IsTextInputActive());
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
