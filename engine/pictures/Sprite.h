#pragma once
// Small pictures by name. Most are drawn from shapes and icons, as content/ describes in its *.sprites files:
//
//   # A picture and its layers, from back to front; places and sizes are parts of the whole.
//   coin
//     disc  color=#ffe27a-#ffb01f edge=0.07 edgeColor=#fff3c4
//     star  color=#b86a00 size=0.6
//   dash run                   another name of a picture or icon
//   panel border=24            panel.png, whose edges of 24 pixels aren't stretched
//
// Layers are disc, plate (a rectangle with round corners), cut (its corners are cut off at a slant), band (its corners
// are plain right angles), ring, any icon of the icon typeface, or a picture that is described above; they take
// at=0,0.2 size=0.5 (or 0.5x0.3) turn=45 color=top-bottom radius edge edgeColor softness. Any PNG file of content/ and
// any icon is a sprite by its own name.

#include <string>
#include <string_view>

#include "engine/pictures/Typeface.h"

namespace engine {

struct Sprite {
  struct Layer {
    FontFile* file = nullptr;  // of an icon; none: a shape
    unsigned glyph = 0;
    Shape look;  // lengths are fractions of the sprite's size; for an icon, of the icon's size
    Vector2 at, size{1, 1};
    float turn = 0;
  };
  std::vector<Layer> layers;
  std::shared_ptr<Texture> texture;  // in place of layers
  float border = 0;                  // width of the texture's edges that aren't stretched, in its pixels
  bool isIcon = false;               // it has no colours of its own

  Vector2 size() const;  // in units; 100 x 100 without a texture

  // None if there is no such picture.
  static const Sprite* find(std::string_view name);

  void draw(Drawing& drawing, const Plane& plane, const Area& area, const Shape& look) const;
};

std::vector<std::string> iconNames();  // of the icon typeface

}  // namespace engine
