#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Rect.h"
#include "engine/core/Time.h"
#include "engine/interface/Image.h"

namespace Corvane::Core {
using namespace engine;

// A background that drifts a little when the player tilts his phone, so that it seems to lie far behind its window. It
// has to reach beyond the edges by its largest drift. To add it, write in a .template file:
// `Sky fill=-40 GyroCanvasBackground`
class GyroCanvasBackground : public Component {
 public:
  void onCreated() override {
    m_DefaultAnchorPosition = object().rect()->anchoredPosition();
    m_DefaultGravity = Device::get().gravity();
  }
  void onFrame() override {
    constexpr float CLOSER_A_SECOND = 30;  // the speed is 30 times the distance that is left
    const Vector3 tilt = Device::get().gravity() - m_DefaultGravity;
    const float up = tilt.y * m_Speed + m_FrontTiltCompensation;
    const Vector2 target{std::clamp(tilt.x * m_Speed, -m_MaxOffset.x, m_MaxOffset.x),
                         std::clamp(up, -m_MaxOffset.y, m_MaxOffset.y)};
    const Vector2 way = m_DefaultAnchorPosition + target - object().rect()->anchoredPosition();
    if (way.length() < 0.1f) return;
    const float part = 1 - std::exp(-CLOSER_A_SECOND * Time::unscaledDelta());
    object().rect()->setAnchoredPosition(object().rect()->anchoredPosition() + way * part);
  }
  Vector2 maxOffset() const { return m_MaxOffset; }
  FIELDS(m_Speed, m_MaxOffset, m_FrontTiltCompensation)

 private:
  float m_Speed = 120;  // units that it drifts when the phone turns by 90 degrees, but no further than m_MaxOffset
  // Units by which the background rests above the middle of its range, so that it can drift further down than up.
  float m_FrontTiltCompensation = 30;
  Vector2 m_MaxOffset{40, 40}, m_DefaultAnchorPosition;
  Vector3 m_DefaultGravity;
};
COMPONENT(GyroCanvasBackground)

// Surrounds a picture with as many copies of itself as its drift can show. Each copy mirrors the one beside it, so that
// no edge is seen between them. To add it, write in a .template file:
// `Sky sprite=clouds GyroCanvasBackground + MirrorImageForGyro`
class MirrorImageForGyro : public Component {
 public:
  void onCreated() override {
    auto& image = *get<Image>();
    image.setNativeSize();
    auto* drift = get<GyroCanvasBackground>();
    const Vector2 tile = image.nativeSize();
    const Vector2 space = object().parent()->rect()->size() + (drift ? drift->maxOffset() * 2 : Vector2{});
    const int columns = besides(space.x, tile.x), rows = besides(space.y, tile.y);
    for (int column = -columns; column <= columns; column++)
      for (int row = -rows; row <= rows; row++)
        if (column != 0 || row != 0) add(image, column, row);
  }
  FIELDS(m_Mirror)

 private:
  static int besides(float space, float tile) { return std::max(0, int(std::ceil((space - tile) / 2 / tile))); }
  void add(const Image& middle, int column, int row) {
    Object& tile = Object::create(object().name(), &object());
    auto& image = tile.add<Image>();
    image.setSprite(middle.sprite());
    image.setTexture(middle.texture());
    image.setColor(middle.color());
    image.setTarget(middle.isTarget());
    image.setNativeSize();
    tile.rect()->setAnchoredPosition(tile.rect()->size() * Vector2{float(column), float(row)});
    auto side = [this](int step) { return m_Mirror && step % 2 != 0 ? -1.f : 1.f; };
    tile.setLocalScale({side(column), side(row), 1});
  }
  bool m_Mirror = true;
};
COMPONENT(MirrorImageForGyro)

}  // namespace Corvane::Core
