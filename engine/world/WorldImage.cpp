#include "engine/world/WorldImage.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/interface/Canvas.h"

namespace engine {

COMPONENT(WorldImage)

void WorldImage::onEnabled() {
  Image::onEnabled();
  open();
}

void WorldImage::open() {
  static int count = 0;
  if (!m_Created && !m_World.empty()) {
    m_Created = Template::create(m_World, nullptr);
    if (!m_Created) return;
    setTexture(nullptr);        // the picture of a former world, which nobody draws any more
    int place = ++count % 100;  // shadows want a ground at height 0, and numbers are coarse far away
    m_Created->setLocalPosition({400.f * float(place % 10), 0, -1000 - 400.f * float(place / 10)});
  }
  if (m_Created) m_Created->setActive(true);
  setSize();
}

void WorldImage::setWorld(std::string_view name) {
  if (m_World == name) return;
  m_World = name;
  if (m_Created) m_Created->destroy();
  if (isActive()) open();
}

// Closed windows stay for the next time. All but the last picture would take 32 bytes for each of its pixels; when the
// camera draws again, it gets that anew.
void WorldImage::onDisabled() {
  Image::onDisabled();
  if (m_Created) m_Created->setActive(false);
  if (auto* target = dynamic_cast<RenderTexture*>(texture().get())) target->finish();
}

void WorldImage::onDestroyed() {
  if (m_Created) m_Created->destroy();
}

void WorldImage::onResized() {
  Image::onResized();
  if (isActive()) setSize();
}

void WorldImage::setSize() {
  Camera* camera = m_Created ? m_Created->below<Camera>() : nullptr;
  const Canvas* canvas = object().above<Canvas>();
  if (!camera || !canvas) return;
  Vector2 pixels = object().rect()->size() * canvas->unit() * m_Sharpness;
  int width = std::clamp(int(pixels.x), 8, 4096), height = std::clamp(int(pixels.y), 8, 4096);
  if (texture() && texture()->width() == width && texture()->height() == height) return;
  auto target = std::make_shared<RenderTexture>(width, height, RenderTexture::Edges::Smooth);
  camera->setTarget(target);
  setTexture(target);
}

}  // namespace engine
