#include "engine/window/Window.h"

#include <SDL.h>

#include <csignal>
#include <ctime>
#include <stdexcept>

#include "engine/core/Device.h"
#include "engine/core/Input.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/pictures/OpenGL.h"
#include "engine/pictures/Passes.h"

namespace engine {
namespace {
constexpr int MOUSE = 0;  // the finger that the mouse stands for; real fingers have higher numbers

std::optional<Key> keyOf(SDL_Keycode code) {
  switch (code) {
    case SDLK_ESCAPE:
    case SDLK_AC_BACK: return Key::Back;
    case SDLK_RETURN:
    case SDLK_KP_ENTER: return Key::Enter;
    case SDLK_BACKSPACE: return Key::Erase;
    case SDLK_DELETE: return Key::Delete;
    case SDLK_LEFT: return Key::Left;
    case SDLK_RIGHT: return Key::Right;
    case SDLK_UP: return Key::Up;
    case SDLK_DOWN: return Key::Down;
    case SDLK_HOME: return Key::Home;
    case SDLK_END: return Key::End;
    case SDLK_TAB: return Key::Tab;
    case SDLK_SPACE: return Key::Space;
    default: return std::nullopt;
  }
}

// Goes by where the keys lie, not by their letters, so that W A S D form a cross on every keyboard.
std::optional<KeyFingers::Way> wayOf(SDL_Scancode code) {
  using enum KeyFingers::Way;
  switch (code) {
    case SDL_SCANCODE_A:
    case SDL_SCANCODE_LEFT: return Left;
    case SDL_SCANCODE_D:
    case SDL_SCANCODE_RIGHT: return Right;
    case SDL_SCANCODE_S:
    case SDL_SCANCODE_DOWN: return Down;
    case SDL_SCANCODE_W:
    case SDL_SCANCODE_UP: return Up;
    default: return std::nullopt;
  }
}

std::optional<TapKey> tapOf(SDL_Scancode code) {
  switch (code) {
    case SDL_SCANCODE_SPACE: return TapKey::Space;
    case SDL_SCANCODE_LSHIFT:
    case SDL_SCANCODE_RSHIFT: return TapKey::Shift;
    case SDL_SCANCODE_Q: return TapKey::Q;
    case SDL_SCANCODE_E: return TapKey::E;
    default: return std::nullopt;
  }
}

// Whether this key pastes, together with Ctrl. Where letters aren't Latin, the one at the place of V does.
bool isV(const SDL_Keysym& key) {
  constexpr SDL_Keycode LAST_ASCII = 0x7f;
  return key.sym == SDLK_v || (key.scancode == SDL_SCANCODE_V && key.sym > LAST_ASCII);
}

// A desktop can't be tilted: moving the mouse does it instead.
void tilt(float right, float down) {
  constexpr float MOST = 0.5f;  // in units of gravity
  Device::get().gravity = [held = Vector3{right * MOST, -1 - down * MOST, 0}] { return held; };
}

void orThrow(bool isRight) {
  if (!isRight) throw std::runtime_error(std::string("no window: ") + SDL_GetError());
}

void startVideo(bool isHidden) {
  SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
  SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");  // a click that brings the window to the front counts, too
  if (isHidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  orThrow(SDL_Init(SDL_INIT_VIDEO) == 0);
  SDL_StopTextInput();  // SDL begins with it on, and then a Chinese input method would take W A S D for text
  const std::string_view driver = SDL_GetCurrentVideoDriver();
  const bool isSeen = driver != "offscreen" && driver != "dummy";
  if (!isHidden && !isSeen && !std::getenv("SDL_VIDEODRIVER"))
    throw std::runtime_error("no window: this terminal has no display; --script FILE plays without one");
}

volatile std::sig_atomic_t isToldToEnd = false;

// Ctrl+C and SIGTERM close the window as its cross does, so that the game keeps what the player did last. A second
// signal ends the program at once.
void endBySignals() {
  isToldToEnd = false;
  const auto tell = [](int signal) {
    isToldToEnd = true;
    std::signal(signal, SIG_DFL);
  };
  for (const int signal : {SIGINT, SIGTERM})
    if (std::signal(signal, tell) == SIG_IGN) std::signal(signal, SIG_IGN);  // a script's program in the background
}

void offerDesktop() {
  Device& device = Device::get();
  device.hasKeyboard = !SDL_HasScreenKeyboardSupport();
  device.openBrowser = [last = std::string(), openedAt = 0.0](const std::string& url) mutable {
    constexpr double PRESSED_TWICE = 1;  // seconds in which a second press on the same link belongs to the first one
    const std::string page = url.substr(0, url.find('?'));  // behind it, each mail to the support has another log
    if (page == last && Time::unscaledNow() < openedAt + PRESSED_TWICE) return true;
    if (SDL_OpenURL(url.c_str()) != 0) return false;
    last = page;
    openedAt = Time::unscaledNow();
    return true;
  };
  device.share = [](const std::string&, const std::string& text) { return SDL_SetClipboardText(text.c_str()) == 0; };
  device.typedAt = [](char letter) {
    return char32_t(SDL_GetKeyFromScancode(SDL_Scancode(SDL_SCANCODE_A + letter - 'A')));
  };
}
}  // namespace

Window::Window(Engine& engine, const Options& options) : m_Engine(engine) {
  startVideo(options.isHidden);
  open(options);
  if (!options.isHidden) offerDesktop();
  serveEngine();
  if (Device::get().isDrawnByProcessor && m_Size.y > float(options.height)) {
    m_MostRows = float(options.height);
    readSize();
  }
}

void Window::open(const Options& options) {
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 24);
  SDL_GL_SetAttribute(SDL_GL_STENCIL_SIZE, 8);
  SDL_Rect room{0, 0, options.width, options.height};
  if (!options.isHidden) SDL_GetDisplayUsableBounds(0, &room);
  constexpr float TITLE = 1 / 14.f;  // the part of the room's height that a desktop's title bar takes
  constexpr float LEAST = 3 / 4.f;   // the part that the window takes at least: texts would be tiny on a 4K display
  const float high = options.isHidden ? float(room.h) : float(room.h) * (1 - TITLE);
  const float low = options.isHidden || options.isSizeFixed ? 0 : float(room.h) * LEAST;
  const float scale = std::clamp(1.f, low / float(options.height), high / float(options.height));
  const Uint32 flags =
      SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | (options.isHidden ? SDL_WINDOW_HIDDEN : 0);
  auto create = [&](int samples) {  // several samples a pixel smooth the world's edges; the interface smooths its own
    SDL_GL_DeleteContext(std::exchange(m_Context, nullptr));
    if (m_Window) SDL_DestroyWindow(m_Window);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLEBUFFERS, samples > 0);
    SDL_GL_SetAttribute(SDL_GL_MULTISAMPLESAMPLES, samples);
    m_Window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                int(float(options.width) * scale), int(float(options.height) * scale), flags);
    if (m_Window) m_Context = SDL_GL_CreateContext(m_Window);
    if (m_Context) Device::get().graphics = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return m_Context != nullptr;
  };
  auto isDrawnByProcessor = [] {
    const std::string& driver = Device::get().graphics;
    return driver.find("llvmpipe") != driver.npos || driver.find("softpipe") != driver.npos;
  };
  // Where the processor draws, smooth edges and shadows would take three quarters of its time, and some systems can't
  // even open a window with smooth edges. Pictures of a hidden one come from m_FrameTexture, which smooths its own.
  if (options.isHidden || !create(4) || isDrawnByProcessor()) orThrow(create(0));
  Device::get().isDrawnByProcessor = !options.isHidden && isDrawnByProcessor();
  if (Device::get().isDrawnByProcessor) Device::get().quality = 1;
  // In a window that can hold sRGB, ES would brighten all colours. A driver may open one unasked.
  constexpr GLenum FRAMEBUFFER_SRGB = 0x8DB9;
  if (SDL_GL_ExtensionSupported("GL_EXT_sRGB_write_control")) glDisable(FRAMEBUFFER_SRGB);
  SDL_GL_SetSwapInterval(options.isHidden ? 0 : 1);
  SDL_DisplayMode mode{};
  // SDL_GetWindowDisplayMode() would tell the rate that the window had if it filled the screen.
  if (SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(m_Window), &mode) == 0 && mode.refresh_rate > 0)
    Screen::get().refreshRate = float(mode.refresh_rate);
  readSize();
}

void Window::serveEngine() {
  m_Engine.at(Stage::Input).add(this, [this] { readEvents(); });
  Passes::get().windowBegins.add(this, [this] {
    if (!m_FrameTexture && !m_PictureFile.empty()) makeFrameTexture();
    if (m_FrameTexture) m_FrameTexture->begin();
  });
  m_Engine.at(Stage::Show).add(this, [this] { show(); });
  Screen::get().resized.add(this, [this] { followScreen(); });
  Device::get().setResolution = [this](int width, int) {
    // Callers may round the width: almost m_Size.x counts as the full width.
    constexpr float ALMOST = 0.01f;
    const float part = float(width) / m_Size.x, share = std::abs(part - 1) < ALMOST ? 1 : part;
    const float change = share / std::exchange(m_Resolution, share);
    auto& [left, bottom, right, top] = Screen::get().unsafe;
    for (float* side : {&left, &bottom, &right, &top}) *side *= change;
    resizeScreen();
  };
  Screen::get().showKeyboard = [this](bool isShown) {
    m_KeyFingers.isWriting = isShown;
    isShown ? SDL_StartTextInput() : SDL_StopTextInput();
  };
  Screen::get().takePicture = [this](const std::string& file) {
    m_PictureFile = file;
    const int drawEach = std::exchange(m_Engine.drawEach, 1);
    m_Engine.step(0);
    m_Engine.drawEach = drawEach;
    return m_IsPictureSaved;
  };
}

Window::~Window() {
  Device::get().setResolution = [](int, int) {};
  Screen::get().showKeyboard = [](bool) {};
  Screen::get().takePicture = nullptr;
  SDL_GL_DeleteContext(m_Context);
  GpuThing::loseAll();  // graphics objects that outlive this window are made anew when they are next drawn
  SDL_DestroyWindow(m_Window);
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

static std::string clipboard() {
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

// Seconds since the device was started. Unlike SDL's clock, this one also counts while the device sleeps, so that
// countdowns go on.
static double secondsSinceBoot() {
  timespec now{};
  clock_gettime(CLOCK_BOOTTIME, &now);
  return double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
}

void Window::run() {
  // In seconds. A frame that takes less than `shortest` hasn't waited for the display. RESTS_AFTER: so long after the
  // last touch, fewer frames are drawn.
  constexpr double RESTS_AFTER = 2;
  const double shortest = std::min(1 / 250.0, 0.5 / double(Screen::get().refreshRate));
  // Frames a second while nobody touches the screen, on displays that could show more.
  constexpr float RESTING = 60;
  const int drawEach = m_Engine.drawEach;
  double lastTouch = 0;
  endBySignals();
  for (double last = secondsSinceBoot(); !m_Engine.isQuitting();) {
    if (isToldToEnd) m_Engine.quit();
    const double passed = secondsSinceBoot() - last;
    if (passed < shortest) {  // the frame didn't wait for the display, so SDL_Delay() waits
      SDL_Delay(Uint32(1000 / Screen::get().refreshRate));
      continue;
    }
    last += passed;
    // The date is set in each frame, as the clock of the device may have been changed.
    if (!Input::isRecorded()) Time::setDate(double(std::time(nullptr)) - passed);
    if (!Input::touches().empty()) lastTouch = last;
    const int resting = std::max(1, int(Screen::get().refreshRate / RESTING + 0.1f));
    m_Engine.drawEach = isMinimized() ? 0 : drawEach * (last > lastTouch + RESTS_AFTER ? resting : 1);
    m_Engine.step(passed);
  }
  endSoon();
}

// The window hides while the last messages go out, such as how long the player has played.
void Window::endSoon() {
  constexpr double LONGEST = 1, STEP = 1 / 100.0;  // seconds
  if (m_Engine.isBusy()) SDL_HideWindow(m_Window);
  m_Engine.drawEach = 0;
  for (const double end = secondsSinceBoot() + LONGEST; m_Engine.isBusy() && secondsSinceBoot() < end;) {
    SDL_Delay(Uint32(STEP * 1000));
    m_Engine.step(STEP);
  }
}

bool Window::isMinimized() const { return SDL_GetWindowFlags(m_Window) & SDL_WINDOW_MINIMIZED; }

void Window::readSize() {
  int width, height;
  SDL_GL_GetDrawableSize(m_Window, &width, &height);
  m_Size = Vector2{float(width), float(height)} * std::min(1.f, m_MostRows / float(height));
  resizeScreen();
  if (!m_FrameTexture) followScreen();  // the window may have grown, and Screen kept its size
}

static Vector2 sizeOf(const Screen& screen) { return {float(screen.width), float(screen.height)}; }
Vector2 Window::screenSize() const {
  return {std::round(m_Size.x * m_Resolution), std::round(m_Size.y * m_Resolution)};
}

void Window::resizeScreen() {
  const Vector2 size = screenSize();
  if (!(size == sizeOf(Screen::get()))) Screen::get().resize(int(size.x), int(size.y));
}

void Window::followScreen() {
  const Screen& screen = Screen::get();
  if (!(screenSize() == sizeOf(screen))) m_Size = sizeOf(screen) / m_Resolution;  // a script has set another size
  int width, height;
  SDL_GL_GetDrawableSize(m_Window, &width, &height);
  m_FrameTexture = nullptr;
  m_FramePainting.clear();
  if (screen.width != width || screen.height != height) makeFrameTexture();
}

void Window::makeFrameTexture() {
  const Screen& screen = Screen::get();
  m_FrameTexture = std::make_shared<RenderTexture>(screen.width, screen.height, RenderTexture::edgesInMotion());
  Drawing drawing;
  drawing.picture(Plane(), {{0, 0}, {1, 1}}, m_FrameTexture, {{0, 0}, {1, 1}}, {});
  m_FramePainting.add(drawing);
}

Vector2 Window::pixelAt(float x, float y) const {
  int width, height;
  SDL_GetWindowSize(m_Window, &width, &height);
  const Screen& screen = Screen::get();
  return {x / float(width) * float(screen.width), (1 - y / float(height)) * float(screen.height)};
}

void Window::readEvents() {
  // The frame in which the program goes to the background lasts until it is back. Only the next frame knows how long
  // that was, so components hear of the return then.
  if (std::exchange(m_IsBack, false)) m_Engine.pauseApp(false);
  if (int sleepAfter = Screen::get().sleepAfter; sleepAfter != m_SleepAfter) {
    m_SleepAfter = sleepAfter;
    sleepAfter == -1 ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();  // SDL can't set a number of seconds
  }
  int width, height;
  SDL_GetWindowSize(m_Window, &width, &height);
  auto touch = [&](const SDL_TouchFingerEvent& finger, TouchPhase phase) {
    Input::touch(m_Fingers.of(finger.fingerId, phase), phase,
                 pixelAt(finger.x * float(width), finger.y * float(height)), finger.pressure);
  };
  auto mouse = [&](Uint32 source, int x, int y, TouchPhase phase) {
    // SDL also reports each finger's touch as a mouse event. Those are left out, as touch() handles the finger itself.
    if (source != SDL_TOUCH_MOUSEID) Input::touch(MOUSE, phase, pixelAt(float(x), float(y)));
  };
  bool isPasting = false;
  for (SDL_Event event; SDL_PollEvent(&event);) {
    switch (event.type) {
      case SDL_FINGERDOWN: touch(event.tfinger, TouchPhase::Began); break;
      case SDL_FINGERMOTION: touch(event.tfinger, TouchPhase::Moved); break;
      case SDL_FINGERUP: touch(event.tfinger, TouchPhase::Ended); break;
      case SDL_MOUSEBUTTONDOWN:
      case SDL_MOUSEBUTTONUP:
        if (event.button.button == SDL_BUTTON_LEFT)
          mouse(event.button.which, event.button.x, event.button.y,
                event.type == SDL_MOUSEBUTTONDOWN ? TouchPhase::Began : TouchPhase::Ended);
        break;
      case SDL_MOUSEMOTION:
        if (event.motion.state & SDL_BUTTON_LMASK)
          mouse(event.motion.which, event.motion.x, event.motion.y, TouchPhase::Moved);
        else if (event.motion.which != SDL_TOUCH_MOUSEID)
          tilt(float(event.motion.x) / float(width) - 0.5f, float(event.motion.y) / float(height) - 0.5f);
        break;
      case SDL_MOUSEWHEEL: {
        int x, y;
        SDL_GetMouseState(&x, &y);
        float step = float(Screen::get().height) / 10;
        Input::turnWheel(pixelAt(float(x), float(y)), {-event.wheel.preciseX * step, -event.wheel.preciseY * step});
        break;
      }
      case SDL_KEYDOWN:
        // Whoever holds the back key wants to close one window, not all.
        if (auto key = keyOf(event.key.keysym.sym); key && !(*key == Key::Back && event.key.repeat)) Input::press(*key);
        isPasting = m_KeyFingers.isWriting && isV(event.key.keysym) && (event.key.keysym.mod & KMOD_CTRL);
        if (isPasting) Input::type(clipboard());
        if (event.key.repeat) break;
        if (auto key = tapOf(event.key.keysym.scancode)) m_KeyFingers.tap(*key);
        [[fallthrough]];
      case SDL_KEYUP:
        if (auto way = wayOf(event.key.keysym.scancode)) m_KeyFingers.hold(*way, event.type == SDL_KEYDOWN);
        break;
      case SDL_TEXTINPUT:
        if (!isPasting) Input::type(event.text.text);  // letters that aren't Latin come as text even with Ctrl
        break;
      case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) readSize();
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_GAINED) m_Engine.focusApp(true);
        if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) {
          m_KeyFingers.letGo();
          letGoOfMouse();
          m_Engine.focusApp(false);
        }
        break;
      case SDL_RENDER_DEVICE_RESET:  // SDL has already made a new context
        m_Context = SDL_GL_GetCurrentContext();
        GpuThing::loseAll();
        Screen::get().graphicsLost();
        break;
      case SDL_APP_WILLENTERBACKGROUND: m_Engine.pauseApp(true); break;
      case SDL_APP_DIDENTERFOREGROUND: m_IsBack = true; break;
      case SDL_QUIT: m_Engine.quit(); break;
    }
  }
  findMouse();
  m_KeyFingers.touch();
  pauseWhileMinimized();
}

void Window::letGoOfMouse() {
  for (const Touch& touch : Input::touches()) {
    if (touch.finger != MOUSE) continue;
    Input::touch(MOUSE, TouchPhase::Canceled, touch.position);
    m_Mouse = Mouse::Lost;
  }
}

// SDL doesn't tell when the mouse's button comes up behind a minimized window: it takes the button for held from then
// on, and doesn't tell of the next press either.
void Window::findMouse() {
  if (m_Mouse == Mouse::Told) return;
  int x, y;
  const bool isHeldForSdl = SDL_GetMouseState(&x, &y) & SDL_BUTTON_LMASK;
  const bool isHeld = SDL_GetGlobalMouseState(nullptr, nullptr) & SDL_BUTTON_LMASK;
  if (!isHeldForSdl) {
    m_Mouse = Mouse::Told;
  } else if (!isHeld) {
    m_Mouse = Mouse::Free;
  } else if (m_Mouse == Mouse::Free) {
    Input::touch(MOUSE, TouchPhase::Began, pixelAt(float(x), float(y)));
    m_Mouse = Mouse::Told;
  }
}

// Pauses the game while its window is minimized, unless other players wait for this player (isAwaited).
void Window::pauseWhileMinimized() {
  const bool isAway = isMinimized() && !m_Engine.isAwaited;
  if (std::exchange(m_IsAway, isAway) == isAway) return;
  if (isAway) m_Engine.pauseApp(true);
  else m_IsBack = true;
}

void Window::show() {
  if (m_FrameTexture) {
    m_FrameTexture->end();
    showFrame();
    if (!m_PictureFile.empty()) saveFrame();
  }
  SDL_GL_SwapWindow(m_Window);
}

void Window::saveFrame() {
  m_IsPictureSaved = m_FrameTexture->save(std::exchange(m_PictureFile, ""), true);
  followScreen();
}

void Window::showFrame() {
  int width, height;
  SDL_GL_GetDrawableSize(m_Window, &width, &height);
  glViewport(0, 0, width, height);
  m_FramePainting.show(Projection::flat({0, 0}, {1, 1}));
}

}  // namespace engine
