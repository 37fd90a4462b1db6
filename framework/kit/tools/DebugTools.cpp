/*
 * Turns crosses, arrows and boxes into single lines for engine::DebugLines, and cuts long texts
 * into log entries.
 */
#include "framework/kit/tools/DebugTools.h"

#include "engine/core/Engine.h"
#include "engine/core/Log.h"
#include "engine/core/Utf8.h"
#include "engine/world/Camera.h"
#include "engine/world/DebugLines.h"

namespace Corvane::Core {

DebugBox::DebugBox(Vector3 origin, Vector3 half)
    : localFrontTopLeft(-half.x, half.y, -half.z),
      localFrontTopRight(half.x, half.y, -half.z),
      localFrontBottomLeft(-half.x, -half.y, -half.z),
      localFrontBottomRight(half.x, -half.y, -half.z),
      origin(origin) {}

// Turns about the box's middle, as the corners are relative to it. The back corners are computed
// as negatives of the front ones, so they follow. Calling this again adds to the former turn.
void DebugBox::Rotate(engine::Quaternion orientation) {
  for (Vector3* corner : {&localFrontTopLeft, &localFrontTopRight, &localFrontBottomLeft, &localFrontBottomRight})
    *corner = RotatePointAroundPivot(*corner, {}, orientation);
}

namespace {
Vector3 viewDirection() {  // of the first camera
  for (engine::Scene* scene : engine::Engine::current().scenes.all())
    for (engine::Camera* camera : scene->all<engine::Camera>(engine::Search::ActiveOnly))
      return camera->object().rotation() * Vector3::forward();
  return Vector3::forward();
}
}  // namespace

void DebugTools::DrawCross(Vector3 position, float size, engine::Color color, float duration) {
  for (Vector3 axis : {Vector3::right(), Vector3::up(), Vector3::forward()})
    engine::DebugLines::add(position - axis * size, position + axis * size, color, duration);
}

void DebugTools::DrawArrow(Vector3 from, Vector3 to, float size, engine::Color color, float duration) {
  // The head is turned about the view direction, so that it looks spread out to the viewer. With
  // size 0.2 and an arrow across the view, both strokes end about 0.14 behind the tip and 0.14 to
  // the side.
  Vector3 axis = viewDirection(), way = normalized(to - from);
  engine::DebugLines::add(from, to, color, duration);
  for (float degrees : {45.0f, -45.0f})
    engine::DebugLines::add(to, to - engine::Quaternion::about(axis, degrees) * way * size, color, duration);
}

void DebugTools::DrawBox(const DebugBox& box, engine::Color color, float time) {
  const Vector3 front[] = {box.frontTopLeft(), box.frontTopRight(), box.frontBottomRight(), box.frontBottomLeft()};
  const Vector3 back[] = {box.backTopLeft(), box.backTopRight(), box.backBottomRight(), box.backBottomLeft()};
  // Both arrays go round their face in the same order, so neighbours share an edge, and % 4 closes
  // the ring.
  for (size_t i = 0; i < 4; i++) {
    engine::DebugLines::add(front[i], front[(i + 1) % 4], color, time);
    engine::DebugLines::add(back[i], back[(i + 1) % 4], color, time);
    engine::DebugLines::add(front[i], back[i], color, time);
  }
}

void DebugTools::LogLong(std::string_view str, size_t maxLength) {
  std::u32string text = engine::characters(str);
  // Cuts between characters, not bytes, so no UTF-8 sequence is split. The limit decides only
  // whether another piece begins: with 1001, a second full piece still follows.
  for (size_t at = 0; at < std::min(text.size(), maxLength); at += maxLogSize)
    engine::logInfo(engine::utf8(std::u32string_view(text).substr(at, maxLogSize)));
}

}  // namespace Corvane::Core
