#include "game/match/field/ShowIfBehind.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/figures/Ragdoll.h"
#include "game/match/view/LayersAndMasks.h"

using namespace engine;

namespace QV::Game {

COMPONENT(ShowIfBehind)

namespace {
constexpr int EVERY = 5;       // frames between two searches for what is in the way
constexpr float CLEAR = 0.3f;  // opacity of things in the way; once the hero has fallen, they vanish entirely
constexpr float SPEED = 4;     // how much the opacity changes in a second, also in slow motion

// Points of the hero that must be seen, relative to his feet, and turned with the camera. A fallen hero has more of
// them, because the camera looks at him from low down.
constexpr Vector3 STANDING[] = {{0, 1.3f, 0}};
constexpr Vector3 FALLEN[] = {{0, 0.3f, 0}, {0, 1.5f, 0}, {-1, 0.4f, 0}, {1, 0.4f, 0}};

struct Line {  // from the camera to one of these points
  Ray ray;
  float length;
};

// The place where the hero was hit, and the place where his body lies now: maybe among the rocks around the map.
std::vector<Vector3> placesOfFallen(Vector3 hit) {
  constexpr float FARTHEST = 8;  // units; a body farther away is somebody else's
  std::vector<Vector3> places{hit};
  for (const Visible* visible : Visible::all()) {
    const auto* ragdoll = visible->get<Ragdoll>();
    const auto fallen = ragdoll ? ragdoll->fallen() : std::nullopt;
    if (fallen && (*fallen - hit).length() < FARTHEST) places.push_back({fallen->x, hit.y, fallen->z});
  }
  return places;
}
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
  const Quaternion facing = Quaternion::about(Vector3::up(), m_PlayerCamera->object().rotation().degrees().y);
  const bool hasFallen = m_PlayerCamera->isInKillAnim();
  const Vector3 shown = m_PlayerCamera->position();
  std::vector<Line> lines;
  for (Vector3 place : hasFallen ? placesOfFallen(shown) : std::vector{shown})
    for (Vector3 part : hasFallen ? std::span<const Vector3>(FALLEN) : STANDING) {
      const Vector3 way = place + facing * part - eye;
      lines.push_back({{eye, normalized(way)}, way.length()});
    }
  for (Visible* visible : Visible::all()) {
    if (visible->object().layer() != LayersAndMasks::Map) continue;
    const bool isInTheWay = std::ranges::any_of(lines, [&](const Line& line) {
      const auto distance = visible->meets(line.ray);
      return distance && *distance < line.length - 0.2f;
    });
    auto* model = isInTheWay ? dynamic_cast<Model*>(visible) : nullptr;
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
  const float step = SPEED * Time::unscaledDelta(), clear = m_PlayerCamera->isInKillAnim() ? 0 : CLEAR;
  std::erase_if(m_Faded, [step, clear](Faded& faded) {
    if (!faded.model) return true;
    faded.alpha = faded.isHiding ? std::max(faded.alpha - step, clear) : faded.alpha + step;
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
