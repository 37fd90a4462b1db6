#include "game/match/field/ShowIfBehind.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "game/match/view/LayersAndMasks.h"

using namespace engine;

namespace QV::Game {

COMPONENT(ShowIfBehind)

namespace {
constexpr int EVERY = 5;       // pictures between two looks
constexpr float CLEAR = 0.3f;  // alpha of what is in the way
constexpr float CHEST = 1.3f;  // units above the feet
constexpr float SPEED = 4;     // of fading: alpha in a second
}  // namespace

void ShowIfBehind::onLateFrame() {
  if (!m_PlayerCamera->isActive()) return;
  if (--m_CheckCounter < 0) {
    m_CheckCounter = EVERY;
    look();
  }
  fade();
}

void ShowIfBehind::look() {
  for (Faded& faded : m_Faded) faded.isHiding = false;
  const Vector3 eye = m_PlayerCamera->gameCamera().object().position();
  const Vector3 way = m_PlayerCamera->position() + Vector3{0, CHEST, 0} - eye;
  const Ray ray{eye, normalized(way)};
  for (Visible* visible : Visible::all()) {
    if (visible->object().layer() != LayersAndMasks::Map) continue;
    const auto distance = visible->meets(ray);
    auto* model = distance && *distance < way.length() - 0.5f ? dynamic_cast<Model*>(visible) : nullptr;
    if (!model || model->material()->isGround()) continue;
    auto known = std::find_if(m_Faded.begin(), m_Faded.end(), [&](Faded& f) { return f.model.get() == model; });
    if (known != m_Faded.end()) {
      known->isHiding = true;
      continue;
    }
    m_Faded.push_back({model, model->material(), model->ink().color});
    model->setMaterial("SeeThrough");
  }
}

void ShowIfBehind::fade() {
  const float step = SPEED * Time::delta();
  std::erase_if(m_Faded, [step](Faded& faded) {
    if (!faded.model) return true;
    faded.alpha = faded.isHiding ? std::max(faded.alpha - step, CLEAR) : faded.alpha + step;
    if (faded.alpha < 1) {
      faded.model->setColor(faded.color.withAlpha(faded.alpha));
      return false;
    }
    faded.model->setColor(faded.color);
    faded.model->setMaterial(faded.material);
    return true;
  });
}

}  // namespace QV::Game
