/*
 * Keeps an image's texture in step with a picture's name. Setting a new name while active, and
 * each enabling, starts show(), which gets the texture, puts it and fits it to the place.
 * Disabling lets the texture go, so enabling has to load it again.
 */
#include "framework/pictures/RemoteImage.h"

#include "engine/core/ComponentClass.h"
#include "framework/pictures/LinkedPictures.h"
#include "framework/pictures/MenuPictures.h"

namespace Corvane::Core {
using namespace engine;

COMPONENT(RemoteImage)

void RemoteImage::setPicture(std::string_view name) {
  if (name == m_Picture) return;
  m_Picture = name;
  if (isActive()) (void)show();
}

void RemoteImage::onEnabled() {
  Image::onEnabled();
  (void)show();
}

void RemoteImage::onDisabled() {
  Image::onDisabled();
  setTexture(nullptr);
}

// The last name that was set counts, not the load that ends last.
Task<> RemoteImage::show() {
  const std::string name = m_Picture;
  std::shared_ptr<Texture> picture;
  if (isLink(name)) {
    put(nullptr);
    picture = co_await linkedPicture(name);
    // During the wait onDisabled() may have dropped the texture; putting one now would hold it in
    // memory unseen.
    if (name != m_Picture || !isActive()) co_return;
    if (picture && m_Repeats) picture->setRepeating(true);
  } else if (!name.empty()) {
    picture = menuPicture(name, m_Repeats);
  }
  put(picture);
  fit();
}

void RemoteImage::put(std::shared_ptr<Texture> picture) {
  if (m_Usual) m_Usual->setActive(!picture);
  setTexture(std::move(picture));
}

void RemoteImage::onResized() {
  Image::onResized();
  fit();
}

// If the picture sticks out of its place, its middle is seen.
void RemoteImage::fit() {
  if (!m_Fills || !texture()) return;
  const Vector2 scale = scaleOf(*texture());
  // A 400x400 picture in a 600x300 place has the scale 1.5, 0.75, so half is 0.5, 0.25: the full
  // width is seen, and the height from 0.25 to 0.75.
  const Vector2 half = scale / (std::max(scale.x, scale.y) * 2), middle{0.5f, 0.5f};
  setPart({middle - half, middle + half});
}

Vector2 RemoteImage::scaleOf(const Texture& picture) const {
  return {area().size().x / float(picture.width()), area().size().y / float(picture.height())};
}

void RemoteImage::draw(Drawing& drawing, const Plane& plane) {
  if (!texture()) return;
  if (m_Fills) return Image::draw(drawing, plane);
  const Vector2 scale = scaleOf(*texture()), middle = area().middle();
  const float smaller = std::min(scale.x, scale.y);
  Plane fitted = plane;
  // In that same place, smaller is 0.75: the x axis shrinks to half, y stays, and the origin moves
  // so that the middle keeps its point.
  fitted.x *= smaller / scale.x;
  fitted.y *= smaller / scale.y;
  fitted.origin = plane.point(middle) - fitted.x * middle.x - fitted.y * middle.y;
  Image::draw(drawing, fitted);
}

}  // namespace Corvane::Core
