#include "engine/world/WorldImage.h"

#include <deque>

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Engine.h"
#include "engine/core/Template.h"
#include "engine/interface/Canvas.h"

namespace engine {

COMPONENT(WorldImage)

// Closed windows stay for the next time, but the buffers that their worlds are drawn with take 32 bytes for each pixel.
// Only the windows that were closed last keep their buffers, and only for some seconds: a player may open them again,
// and buffers take a moment to make. The other windows keep just their last picture.
static std::deque<std::weak_ptr<Texture>> s_Resting;
static void wake(const std::shared_ptr<Texture>& target) {
  std::erase_if(s_Resting, [&](auto& resting) { return resting.lock() == target; });
}
static void rest(const std::shared_ptr<Texture>& target) {
  constexpr size_t READY = 2;
  wake(target);
  s_Resting.push_back(target);
  if (s_Resting.size() <= READY) return;
  if (auto oldest = std::dynamic_pointer_cast<RenderTexture>(s_Resting.front().lock())) oldest->finish();
  s_Resting.pop_front();
}

void WorldImage::onCreated() {
  Image::onCreated();
  Screen::get().resized.add(this, [this] {  // the same rectangle now covers another number of pixels
    if (isActive()) setSize();
  });
}

void WorldImage::onEnabled() {
  Image::onEnabled();
  wake(texture());
  open();
}

void WorldImage::open() {
  static int count = 0;
  if (!m_Created && !m_World.empty()) {
    m_Created = Template::create(m_World, nullptr);
    if (!m_Created) return;
    setTexture(nullptr);  // the picture of a former world, which nobody draws any more
    // Worlds lie side by side in a grid of 10 x 10, all at height 0, where shadows expect the ground. A single long row
    // would lead too far away, where floats are coarse.
    int place = ++count % 100;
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

void WorldImage::onDisabled() {
  Image::onDisabled();
  if (m_Created) m_Created->setActive(false);
  rest(texture());
  (void)tidyUp();
}

Task<> WorldImage::tidyUp() {
  constexpr double MAY_RETURN = 5;  // seconds
  co_await unscaledSeconds(MAY_RETURN);
  if (isActive()) co_return;
  if (auto target = std::dynamic_pointer_cast<RenderTexture>(texture())) target->finish();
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
  // Even a processor draws smooth edges quickly enough in a world that covers only a part of the screen.
  constexpr float SMALL = 2 / 3.f;
  const float part = float(width * height) / float(Screen::get().width * Screen::get().height);
  const auto edges = part < SMALL ? RenderTexture::Edges::Smooth : RenderTexture::edgesInMotion();
  auto target = std::make_shared<RenderTexture>(width, height, edges);
  camera->setTarget(target);
  setTexture(target);
}

}  // namespace engine
