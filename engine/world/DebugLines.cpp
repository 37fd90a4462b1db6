#include "engine/world/DebugLines.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Time.h"
#include "engine/pictures/OnlyOne.h"
#include "engine/world/Camera.h"

namespace engine {

COMPONENT(DebugLines)

// `seconds` counts real time. In game time, lines that are added in each frame would pile up during a pause.
void DebugLines::add(Vector3 from, Vector3 to, Color color, float seconds) {
  onlyOne<DebugLines>().m_Lines.push_back({from, to, color, Time::unscaledNow() + seconds});
}

void DebugLines::onFrame() {
  std::erase_if(m_Lines, [](const Line& line) { return line.until < Time::unscaledNow(); });
}

void DebugLines::show(Sight& sight, const Camera& camera) {
  // Units at depth 1. It grows with the depth, so that far lines look as wide as near ones.
  constexpr float WIDTH = 0.0015f;
  Vector3 eye = camera.object().position(), ahead = camera.object().rotation() * Vector3::forward();
  for (const Line& line : m_Lines) {
    auto side = [&](Vector3 end) {
      return normalized(cross(line.to - line.from, eye - end)) * std::max(0.1f, dot(end - eye, ahead)) * WIDTH;
    };
    Vector3 low = side(line.from), high = side(line.to);
    sight.flats.begin(dot((line.from + line.to) / 2 - eye, ahead));
    sight.flats.add({line.from - low, line.from + low, line.to + high, line.to - high}, line.color, line.color,
                    {Flat::Square, 0});
  }
}

}  // namespace engine
