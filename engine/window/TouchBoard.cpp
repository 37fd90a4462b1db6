#include "engine/window/TouchBoard.h"

#include <SDL.h>
#include <SDL_opengl.h>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"

namespace engine {

COMPONENT(Box)
COMPONENT(TouchTarget)
COMPONENT(TouchBoard)

namespace {
template <class Function> Function openGL(const char* name) {
  return reinterpret_cast<Function>(SDL_GL_GetProcAddress(name));
}

// Clearing a part of the screen is a rectangle.
void draw(const Object& board) {
  static auto enable = openGL<void(APIENTRY*)(GLenum)>("glEnable");
  static auto scissor = openGL<void(APIENTRY*)(GLint, GLint, GLsizei, GLsizei)>("glScissor");
  static auto clearColor = openGL<void(APIENTRY*)(GLfloat, GLfloat, GLfloat, GLfloat)>("glClearColor");
  static auto clear = openGL<void(APIENTRY*)(GLbitfield)>("glClear");
  enable(GL_SCISSOR_TEST);
  for (Box* box : board.all<Box>(Search::ActiveOnly)) {
    auto corners = box->object().rect()->worldCorners();
    Color color = box->color();
    scissor(int(corners[0].x), int(corners[0].y), int(corners[2].x - corners[0].x), int(corners[2].y - corners[0].y));
    clearColor(color.r, color.g, color.b, 1);
    clear(GL_COLOR_BUFFER_BIT);
  }
}
}  // namespace

void TouchTarget::onFrame() {
  auto& touches = Input::touches();
  light(std::any_of(touches.begin(), touches.end(), [this](const Touch& touch) {
    return touch.phase < TouchPhase::Ended && object().rect()->contains(touch.position);
  }));
}

void TouchTarget::light(bool isLit) {
  if (std::exchange(m_IsLit, isLit) == isLit) return;
  m_Tween.kill();
  m_Tween =
      Sequence(this)
          .append(scaleTo(object(), isLit ? 1.15f : 1, 0.25f).ease(Ease::OutBack, 3))
          .join(tween(*m_Box, &Box::color, &Box::setColor, isLit ? m_LitColor : m_RestColor, isLit ? 0.1f : 0.6f));
}

void TouchBoard::onCreated() {
  fitScreen();
  Screen::get().resized.add(this, [this] { fitScreen(); });
  Engine::current().at(Stage::Draw).add(this, [this] { draw(object()); });
}

void TouchBoard::fitScreen() { object().rect()->setSize({float(Screen::get().width), float(Screen::get().height)}); }

void TouchBoard::onFrame() {
  if (Input::wentDown(Key::Back)) Engine::current().quit();
  for (const Touch& touch : Input::touches()) {
    Ref<Object>& marker = m_Markers[touch.finger];
    if (touch.phase == TouchPhase::Began) marker = m_Marker->copy(&object());
    if (!marker) continue;
    marker->setPosition(touch.position);
    if (touch.phase < TouchPhase::Ended) continue;
    scaleTo(*marker, 0, 0.3f).ease(Ease::InBack).onComplete([gone = marker] { gone->destroy(); });
    marker = nullptr;
  }
}

}  // namespace engine
