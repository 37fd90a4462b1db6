/*
 * Shows touches in two ways, both by reading Input::touches() in each frame: targets light up
 * while a finger is on them, and a copied marker follows each finger.
 */
#include "engine/gallery/TouchBoard.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Input.h"

namespace engine {

COMPONENT(TouchTarget)
COMPONENT(TouchBoard)

void TouchTarget::onFrame() {
  auto& touches = Input::touches();
  light(std::any_of(touches.begin(), touches.end(), [this](const Touch& touch) {
    return touch.phase < TouchPhase::Ended && object().rect()->contains(touch.position);
  }));
}

void TouchTarget::light(bool isLit) {
  // Goes on only when the state changes; otherwise the tween would start anew in each frame.
  if (std::exchange(m_IsLit, isLit) == isLit) return;
  Color color = isLit ? m_LitColor : m_RestColor;
  m_Tween.kill();
  m_Tween = Sequence(this)
                .append(scaleTo(object(), isLit ? 1.15f : 1, 0.25f).ease(Ease::OutBack, 3))
                .join(colorTo(*m_Plate, color, isLit ? 0.1f : 0.6f));
}

void TouchBoard::onFrame() {
  if (Input::wentDown(Key::Back)) Engine::current().quit();
  for (const Touch& touch : Input::touches()) {
    Ref<Object>& marker = m_Markers[touch.finger];
    if (touch.phase == TouchPhase::Began) marker = m_Marker->copy(&object());
    // No marker exists for a finger whose beginning this page hasn't seen.
    if (!marker) continue;
    marker->setPosition(touch.position);
    if (touch.phase < TouchPhase::Ended) continue;
    // The function keeps its own reference, as the entry is emptied for the finger's next touch.
    scaleTo(*marker, 0, 0.3f).ease(Ease::InBack).onComplete([gone = marker] { gone->destroy(); });
    marker = nullptr;
  }
}

}  // namespace engine
