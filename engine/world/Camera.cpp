/*
 * Turns an object's place and the lens settings into a projection, collects what is visible into
 * m_Sight, and draws that into the window or a texture. A camera for the window works in two
 * passes: prepare() fills m_Sight and the shadow map in the shadow pass, and draw() uses them
 * later. A camera with a texture does both at once in render(). toView() and fromView() undo each
 * other; rays and the bounds of the shadow map are built on fromView().
 */
#include "engine/world/Camera.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/interface/Canvas.h"
#include "engine/pictures/OpenGL.h"
#include "engine/pictures/Painting.h"
#include "engine/pictures/Passes.h"
#include "engine/world/ShadowMap.h"

namespace engine {

COMPONENT(Camera)

std::optional<Vector3> Ray::atHeight(float height) const {
  // The direction has length 1, so this is also the distance: from height 14 down to 0 with
  // direction.y = -0.8, it is 17.5. For a level ray the division gives no usable number, which the
  // next line discards.
  float way = (height - from.y) / direction.y;
  if (direction.y == 0 || way < 0) return std::nullopt;
  return from + direction * way;
}

Ray::Hit Ray::first(uint32_t layers) const {
  Hit nearest;
  for (Visible* visible : Visible::all()) {
    if (!(layers >> visible->object().layer() & 1)) continue;
    auto distance = visible->meets(*this);
    if (distance && (!nearest.what || *distance < nearest.distance)) nearest = {visible, *distance};
  }
  return nearest;
}

void Camera::onCreated() {
  // Both functions read m_Target when they are called, so a texture that is set later still moves
  // the camera to the other pass.
  Passes::get().add(
      *this, [this] { return m_Target ? Passes::Textures : Passes::World + m_Order; },
      [this] {
        if (isActive()) m_Target ? render() : draw();
      });
  Passes::get().add(
      *this, [] { return Passes::Shadows; },
      [this] {
        if (isActive() && !m_Target) prepare();
      });
}

void Camera::setShader(std::string_view name) {
  m_Shader = name;
  m_Instead.reset();
  if (!name.empty()) m_Instead.emplace().setShader(m_Shader);
}

Vector2 Camera::size() const {
  if (m_Target) return {float(m_Target->width()), float(m_Target->height())};
  return Vector2{float(Screen::get().width), float(Screen::get().height)} * (m_AreaMax - m_AreaMin);
}

Projection Camera::lens() const {
  Vector2 pixels = size();
  // A minimum of 1 pixel keeps a picture without height from dividing by zero.
  float shape = pixels.x / std::max(1.f, pixels.y), depth = m_Farthest - m_Nearest;
  Projection p;
  if (m_HalfHeight > 0) {
    p.columns[0] = 1 / (m_HalfHeight * shape);
    p.columns[5] = 1 / m_HalfHeight;
    p.columns[10] = 2 / depth;
    p.columns[14] = -(m_Farthest + m_Nearest) / depth;
  } else {
    float scale = 1 / std::tan(toRadians(m_FieldOfView) / 2);
    p.columns[0] = scale / shape;
    p.columns[5] = scale;
    // This is multiplied by the depth and then divided by w, which is the depth too, so the shift
    // is the same near and far. The picture is 2 high here, so a lift of 0.1 moves it by a tenth
    // of its height.
    p.columns[9] = 2 * m_Lift;
    p.columns[10] = (m_Farthest + m_Nearest) / depth;
    p.columns[11] = 1;
    p.columns[14] = -2 * m_Farthest * m_Nearest / depth;
    p.columns[15] = 0;
  }
  return p;
}

namespace {
// Where a camera on this object stands, and where it looks. The object's scale has no effect on what is seen.
Matrix eyeOf(const Object& object) {
  const Matrix& world = object.world();
  return {normalized(world.x), normalized(world.y), normalized(world.z), world.origin};
}
}  // namespace

Projection Camera::projection() const { return lens() * Projection::of(eyeOf(object()).inverse()); }

Vector3 Camera::toView(Vector3 world) const {
  const Vector3 seen = eyeOf(object()).inverse().point(world);
  const Projection lens = this->lens();
  const float* c = lens.columns;
  auto row = [&](int i) { return c[i] * seen.x + c[4 + i] * seen.y + c[8 + i] * seen.z + c[12 + i]; };
  // With perspective, w is the depth ahead of the eye. Behind the eye it is negative and x and y
  // come out mirrored; the z of toPixel() is below 0 there and tells such points apart.
  float w = row(3);
  return {(row(0) / w + 1) / 2, (row(1) / w + 1) / 2, row(2) / w};
}

Vector3 Camera::fromView(Vector3 view) const {
  Matrix eye = eyeOf(object());
  Vector2 pixels = size(), flat = {view.x * 2 - 1, view.y * 2 - 1};
  float shape = pixels.x / std::max(1.f, pixels.y), near = m_Nearest, far = m_Farthest;
  if (m_HalfHeight > 0)
    return eye.point({flat.x * m_HalfHeight * shape, flat.y * m_HalfHeight, mix(near, far, (view.z + 1) / 2)});
  flat.y -= 2 * m_Lift;
  // Solves the depth row of lens() for the distance: -1 gives near and 1 gives far, but not evenly
  // between. With 0.3 and 200, a view.z of 0.5 is only about 1.2 units away.
  float depth = 2 * far * near / (far + near - view.z * (far - near));
  float half = std::tan(toRadians(m_FieldOfView) / 2) * depth;
  return eye.point({flat.x * half * shape, flat.y * half, depth});
}

Vector3 Camera::toPixel(Vector3 world) const {
  Vector3 view = toView(world);
  Vector2 window{float(Screen::get().width), float(Screen::get().height)};
  Vector2 pixel = window * (m_AreaMin + (m_AreaMax - m_AreaMin) * view.xy());
  return {pixel, dot(world - object().position(), eyeOf(object()).z)};
}

Ray Camera::rayAt(Vector2 pixel) const {
  Vector2 window{float(Screen::get().width), float(Screen::get().height)}, part = m_AreaMax - m_AreaMin;
  // From the window to the camera's own area: if that spans x from 0.5 to 1, pixel 750 of 1000
  // becomes 0.5, its middle.
  Vector2 at = {(pixel.x / window.x - m_AreaMin.x) / part.x, (pixel.y / window.y - m_AreaMin.y) / part.y};
  Vector3 from = fromView({at, -1});
  return {from, normalized(fromView({at, 0.5f}) - from)};
}

void Camera::update() {
  Projection p = projection();
  const float* c = p.columns;
  auto plane = [&](int row, float side) {  // what is inside of it has a positive distance
    // A point is inside where w + side * row is at least 0. Dividing by the length turns the
    // result into world units, so that sees() can compare it with a radius.
    Vector3 normal{c[3] + side * c[row], c[7] + side * c[4 + row], c[11] + side * c[8 + row]};
    float length = normal.length();
    return Plane{normal / length, (c[15] + side * c[12 + row]) / length};
  };
  m_Planes = {plane(0, 1), plane(0, -1), plane(1, 1), plane(1, -1), plane(2, 1)};
}

bool Camera::sees(Vector3 middle, float radius) const {
  // The planes are those of the last look(), so later changes to the camera don't count yet. The
  // far end isn't tested.
  return std::all_of(m_Planes.begin(), m_Planes.end(),
                     [&](const Plane& plane) { return dot(plane.normal, middle) + plane.distance > -radius; });
}

const Sight& Camera::look() {
  // Comes first, because what is shown below may ask this camera's sees(), which needs the new
  // planes.
  update();
  m_Sight.begin(object().position(), m_Target != nullptr);
  for (Visible* visible : Visible::all())
    if (m_Layers >> visible->object().layer() & 1) visible->show(m_Sight, *this);
  m_Sight.arrange();
  return m_Sight;
}

// Covers all ground that is seen, and what stands there. The sun is so far away that its light is parallel.
Projection Camera::shadowProjection() const {
  // In units. FARTHEST: how far from the camera the ground still gets shadows. That is enough for a match, where the
  // camera is less than 90 units from the hero. DEPTH: half the range of depths in the shadow map.
  constexpr float FARTHEST = 160, DEPTH = 160;
  Matrix toSun = Matrix::place({}, Quaternion::looking(-Sight::toSun()), Vector3::one()).inverse();
  Vector2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (Vector2 corner : {Vector2{0, 0}, Vector2{1, 0}, Vector2{0, 1}, Vector2{1, 1}})
    for (float height : {0.f, 4.f}) {
      Vector3 from = fromView({corner, -1});
      Ray ray{from, normalized(fromView({corner, 0.5f}) - from)};
      Vector3 seen = ray.from + ray.direction * std::min(FARTHEST, m_Farthest);
      // A ray that misses the ground, or meets it too far away, counts with its point at the
      // greatest distance instead.
      if (auto ground = ray.atHeight(height); ground && (*ground - ray.from).length() < FARTHEST) seen = *ground;
      Vector2 p = toSun.point(seen).xy();
      low = {std::min(low.x, p.x), std::min(low.y, p.y)};
      high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
  // The shadow map moves by whole pixels of its own, so that shadows don't flicker while the camera moves.
  Vector2 size = {std::ceil(high.x - low.x + 1), std::ceil(high.y - low.y + 1)}, step = size / float(ShadowMap::SIZE);
  low = {std::floor(low.x / step.x) * step.x, std::floor(low.y / step.y) * step.y};
  Projection flat = Projection::flat(low, low + size);
  flat.columns[10] = 1 / DEPTH;
  // Depth counts from the camera's place along the light. With the shift of 0.2, the map's range
  // of -1 to 1 reaches from 128 units before that place to 192 behind it.
  flat.columns[14] = -toSun.point(object().position()).z / DEPTH - 0.2f;
  return flat * Projection::of(toSun);
}

bool Camera::throwsShadows() const { return m_HasShadows && Device::get().quality >= 2; }

void Camera::drawShadows() {
  // Kept in a field because draw() needs the same projection later to read the map. m_Sight must
  // have been filled by look().
  m_ShadowProjection = shadowProjection();
  ShadowMap::draw(*this, [this] { m_Sight.showDepths(m_ShadowProjection); });
}

void Camera::prepare() {
  look();
  if (throwsShadows()) drawShadows();
}

void Camera::render() {
  if (!Painting::isPossible()) return;
  prepare();
  draw();
}

void Camera::draw() {
  Sight::Eye eye{projection(), {}, object().position()};
  eye.instead = m_Instead ? &*m_Instead : nullptr;
  eye.safeCircle = m_SafeCircle;
  // In pictures up to this height, in pixels, outlines are one pixel wide; in higher pictures they are wider.
  constexpr float LINES = 900;
  // The size of a pixel in units, at depth 1 if there is perspective. A picture 1800 high gets the
  // value for 900, so its outlines are two pixels wide.
  eye.pixel =
      2 / std::min(LINES, size().y) * (m_HalfHeight > 0 ? m_HalfHeight : std::tan(toRadians(m_FieldOfView) / 2));
  if (throwsShadows()) {
    // Another camera may have drawn its own shadows into the map since prepare().
    if (!ShadowMap::isOf(*this)) drawShadows();
    eye.shadowProjection = m_ShadowProjection;
    eye.shadows = ShadowMap::texture();
  }
  const Screen& screen = Screen::get();
  Vector2 window{float(screen.width), float(screen.height)}, corner = window * m_AreaMin, extent = size();
  if (m_Target) m_Target->begin();
  else glViewport(int(corner.x), int(corner.y), int(extent.x), int(extent.y));
  // glClear heeds the scissor but not the viewport; without it, a camera that fills part of the
  // window would clear all of it.
  if (!m_Target) glScissor(int(corner.x), int(corner.y), int(extent.x), int(extent.y));
  if (!m_Target) glEnable(GL_SCISSOR_TEST);
  glClearColor(m_Background.r, m_Background.g, m_Background.b, m_Background.a);
  // Depths are cleared even if the background is transparent, so that nothing drawn by an earlier
  // camera hides what this one draws.
  glClear(GL_DEPTH_BUFFER_BIT | (m_Background.a > 0 ? GL_COLOR_BUFFER_BIT : 0));
  glDisable(GL_SCISSOR_TEST);
  m_Sight.show(eye);
  for (auto& canvas : Canvas::inWorld()) {
    if (m_Instead || !canvas->isActive() || !(m_Layers >> canvas->object().layer() & 1)) continue;
    canvas->refresh();
    canvas->show(eye.projection * Projection::of(canvas->object().world()));
  }
  if (m_Target) m_Target->end();
  else glViewport(0, 0, screen.width, screen.height);
}

}  // namespace engine
