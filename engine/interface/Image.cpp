/*
 * Draws plates, sprites and textures, whole or partly filled. Setters store a value and mark the
 * drawing as old; draw() later gathers the settings into a Shape through look(), slants the plane,
 * puts the shadow down first and then the plate or picture. A texture goes before a sprite, and an
 * image with neither is a plate. Plates are filled by shortening them, pictures by clipping them,
 * and both turn by the arc in their Shape.
 */
#include "engine/interface/Image.h"

#include "engine/core/ComponentClass.h"
#include "engine/core/Device.h"
#include "engine/core/Log.h"

namespace engine {

COMPONENT(Image)
COMPONENT(Bar)

namespace {
uint8_t cornersOf(Corners corners) {
  using S = Shape;
  // The value of Corners is the index, so this table must keep the order of that enum and grow
  // with it.
  constexpr uint8_t SETS[] = {S::All,
                              S::TopLeft | S::TopRight,
                              S::BottomLeft | S::BottomRight,
                              S::TopLeft | S::BottomLeft,
                              S::TopRight | S::BottomRight,
                              S::BottomLeft | S::TopRight,
                              S::TopLeft | S::BottomRight};
  return SETS[size_t(corners)];
}
}  // namespace

void Image::onFilled() {
  // The fields were written directly, without looking up the picture. Emptying m_Sprite first
  // makes setSprite() see a new name; with the same name it would return early and never search.
  std::string sprite = std::exchange(m_Sprite, "");
  if (!setSprite(sprite)) logWarning(object().name() + " shows " + sprite + ", but there is no such picture");
  redraw();
}

bool Image::setSprite(std::string_view name) {
  if (name == m_Sprite) return m_Found || name.empty();
  m_Sprite = name;
  m_Found = name.empty() ? nullptr : Sprite::find(name);
  redraw();
  return m_Found;
}

void Image::setTexture(std::shared_ptr<Texture> texture) {
  if (texture == m_Texture) return;
  m_Texture = std::move(texture);
  redraw();
}

void Image::setPart(const Area& part) {
  m_Part = part;
  redraw();
}

Vector2 Image::nativeSize() const {
  // Only the shown part counts: a texture of 512 x 256 with a part 0.5 wide and 1 high gives 256 x
  // 256.
  if (m_Texture) return Vector2{float(m_Texture->width()), float(m_Texture->height())} * m_Part.size();
  return m_Found ? m_Found->size() : area().size();
}

void Image::setNativeSize() { object().rect()->setSize(nativeSize()); }

void Image::setAmount(float amount) {
  amount = clamp01(amount);
  if (amount == m_Amount) return;
  m_Amount = amount;
  redraw();
}

void Image::setRadius(float radius) {
  m_Radius = radius;
  redraw();
}

void Image::setSlant(float slant) {
  m_Slant = slant;
  redraw();
}

void Image::setEdgeColor(Color color) {
  m_EdgeColor = color;
  redraw();
}
void Image::setShadowColor(Color color) {
  m_ShadowColor = color;
  redraw();
}

void Image::setGlint(float glint) {
  if (glint == m_Glint) return;
  m_Glint = glint;
  redraw();
}

Shape Image::look() const {
  Shape look;
  look.top = m_Color;
  look.bottom = m_Color * m_Below;
  look.radius = m_Radius;
  look.corners = cornersOf(m_Corners);
  look.isCut = m_IsCut;
  look.edge = m_Edge;
  // Multiplied by the image's alpha, so that the edge fades along with it: 0.15 at half alpha
  // gives 0.075.
  look.edgeColor = m_EdgeColor.withAlpha(m_EdgeColor.a * m_Color.a);
  look.pattern = m_Pattern;
  look.lip = m_Lip;
  look.glint = m_Glint;
  if (m_IsHollow) {
    // The edge must take the colour before the next line clears its alpha.
    look.edgeColor = look.top;
    look.top.a = look.bottom.a = 0;
  }
  if (m_Filling == Filling::Turn) look.arc = m_Amount;
  return look;
}

Area Image::area() const {
  const Area own = Graphic::area();
  if (!m_ReachesSides) return own;
  const Matrix toOwn = object().world().inverse();  // turns pixels of the window into units of this object
  const float left = toOwn.point(Vector2{}).x, right = toOwn.point(Vector2{float(Screen::get().width), 0}).x;
  // The area only ever grows: where the rectangle already reaches beyond the window, its own side
  // is kept.
  return {{std::min(left, own.min.x), own.min.y}, {std::max(right, own.max.x), own.max.y}};
}

// What is seen of a rectangle that is partly filled.
Area Image::filled(const Area& whole) const {
  Area shown = whole;
  // From -100 to 100 with an amount of 0.25, the length is 50: Right shows -100 to -50, and Left
  // shows 50 to 100. Whole and Turn leave the area as it is.
  Vector2 length = whole.size() * m_Amount;
  if (m_Filling == Filling::Right) shown.max.x = whole.min.x + length.x;
  if (m_Filling == Filling::Left) shown.min.x = whole.max.x - length.x;
  if (m_Filling == Filling::Up) shown.max.y = whole.min.y + length.y;
  if (m_Filling == Filling::Down) shown.min.y = whole.max.y - length.y;
  return shown;
}

void Image::draw(Drawing& drawing, const Plane& plane) {
  if (!m_Sprite.empty() && !m_Found && !m_Texture) return;  // a picture that doesn't exist isn't drawn
  Area area = this->area();
  Plane slanted = plane;
  slanted.y += plane.x * m_Slant;
  // With a slant of 0.5 and an area from 0 to 40 high, the upper edge would move by 20 and the
  // lower by 0. Moving the origin back by 10 makes that 10 and -10.
  slanted.origin += plane.x * (-m_Slant * area.middle().y);  // the middle stays where it is
  Shape look = this->look();
  bool isPlate = m_Sprite.empty() && !m_Texture;
  if (isPlate && m_Filling != Filling::Whole && m_Filling != Filling::Turn) {
    if (m_Amount <= 0) return;
    area = filled(area);  // the plate itself gets shorter, so that a bar keeps its round ends
  }
  if (m_Shadow > 0) {
    Shape shadow = look;
    shadow.top = shadow.bottom = m_ShadowColor.withAlpha(m_ShadowColor.a * m_Color.a);
    shadow.edge = shadow.lip = shadow.glint = 0;
    shadow.softness = m_Shadow;
    shadow.radius = std::max(m_Radius, m_Shadow / 2);
    shadow.pattern = Pattern::None;
    drawing.shape(slanted, {area.min + m_ShadowAt, area.max + m_ShadowAt}, shadow);
  }
  if (isPlate) return drawing.shape(slanted, area, look);

  if (m_KeepsShape && m_Found && !m_Texture && m_Found->border == 0) {
    // A sprite of 100 x 50 in an area of 200 x 200 has a scale of min(2, 4) = 2 and becomes 200 x
    // 100 around the same middle. One with a border skips this and fills the area.
    Vector2 native = m_Found->size(), middle = area.middle();
    Vector2 half = native * (std::min(area.size().x / native.x, area.size().y / native.y) / 2);
    area = {middle - half, middle + half};
  }
  Opening clip = drawing.clip;
  if (m_Filling != Filling::Whole && m_Filling != Filling::Turn) drawing.clip = clip & Opening(slanted, filled(area));
  if (m_Texture) drawing.picture(slanted, area, m_Texture, m_Part, look);
  else m_Found->draw(drawing, slanted, area, look);
  // Has to be put back: Graphic::refresh() compares this clip with the canvas's, and a narrowed
  // one would make the image draw again at each refresh.
  drawing.clip = clip;
}

}  // namespace engine
