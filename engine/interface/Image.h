#pragma once
// A plate, a picture, or a part of them. Without a sprite it is a rectangle, shaped by its settings:
//
//   Card  Image color=#22304f below=#aaa radius=28 edge=3 edgeColor=#ffffff22 shadow=30
//   Coin  Image sprite=coin
//   Time  Image radius=60 isHollow=yes edge=12 filling=Turn amount=0.3
//   Strip Image fill-bottom=0,0 0x200 reachesSides=yes

#include "engine/interface/Graphic.h"
#include "engine/pictures/Sprite.h"
#include "tools/names/Enum.h"

namespace engine {

ENUM(Filling, uint8_t, Whole, Right, Left, Up, Down, Turn)              // the direction in which the image fills up
ENUM(Corners, uint8_t, All, Top, Bottom, Left, Right, Rising, Falling)  // Rising: lower left and upper right

class Image : public Graphic {
 public:
  const std::string& sprite() const { return m_Sprite; }
  bool setSprite(std::string_view name);  // false: there is none of this name, and nothing is seen
  // Any texture; it takes the sprite's place until it is set to none.
  const std::shared_ptr<Texture>& texture() const { return m_Texture; }
  void setTexture(std::shared_ptr<Texture> texture);
  void setPart(const Area& part);  // of the texture, 0..1 from its lower left corner; beyond that it repeats
  const Area& part() const { return m_Part; }
  Vector2 nativeSize() const;
  void setNativeSize();

  float amount() const { return m_Amount; }
  void setAmount(float amount);
  void setRadius(float radius);
  float slant() const { return m_Slant; }
  void setSlant(float slant);
  void setEdgeColor(Color color);
  void setShadowColor(Color color);
  float glint() const { return m_Glint; }
  void setGlint(float glint);  // how far a bright band has passed over the image: 0 to 1
  Area area() const override;

  void onFilled() override;
  FIELDS(m_Sprite, m_Below, m_Radius, m_Corners, m_IsCut, m_IsHollow, m_Edge, m_EdgeColor, m_Slant, m_Lip, m_Shadow,
         m_ShadowColor, m_ShadowAt, m_Pattern, m_Filling, m_Amount, m_KeepsShape, m_ReachesSides)

 protected:
  void draw(Drawing& drawing, const Plane& plane) override;
  Shape look() const;

 private:
  Area filled(const Area& whole) const;

  std::string m_Sprite;
  Color m_Below;  // tints the lower edge; the colour changes evenly towards it
  float m_Radius = 0;
  Corners m_Corners = Corners::All;  // the corners that have this radius
  bool m_IsCut = false;              // corners are straight instead of round
  bool m_IsHollow = false;           // only the edge is seen, in the image's own colour
  float m_Edge = 0;
  Color m_EdgeColor{1, 1, 1, 0.15f};
  float m_Slant = 0;   // how far the upper edge lies to the right of the lower edge, divided by the height
  float m_Lip = 0;     // height of a darker side below the image, which makes it look like a button
  float m_Shadow = 0;  // the width over which the shadow fades out; with a bright colour it is a glow
  Color m_ShadowColor{0, 0, 0, 0.5f};
  Vector2 m_ShadowAt{0, -8};
  Pattern m_Pattern = Pattern::None;
  Filling m_Filling = Filling::Whole;
  float m_Amount = 1;
  bool m_KeepsShape = true;     // a picture keeps its proportions; else it fills the rectangle
  bool m_ReachesSides = false;  // reaches the sides of the window, however narrow its page is
  float m_Glint = 0;

  const Sprite* m_Found = nullptr;
  std::shared_ptr<Texture> m_Texture;
  Area m_Part{{0, 0}, {1, 1}};
};

// Shows progress, with the look of the style `bar`.
class Bar : public Component {
 public:
  float amount() const { return m_Filled->amount(); }
  void setAmount(float amount) { m_Filled->setAmount(amount); }
  FIELDS(m_Filled)

 private:
  Ref<Image> m_Filled;
};

}  // namespace engine
