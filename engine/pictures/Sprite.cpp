/*
 * Turns the picture descriptions of the *.sprites files into sprites, finds them by name and draws
 * them. The files are read once, at the first search for a sprite, and a description becomes a
 * list of layers, another name for a picture, or a texture. A search first replaces an alias by
 * the real name, then tries the described pictures, then the answers kept from earlier searches,
 * and only then textures and icons. Drawing fits the layers into the given area from back to
 * front, or draws the texture, whose edges stay unstretched if it has a border.
 */
#include "engine/pictures/Sprite.h"

#include <stdexcept>

#include "engine/core/Content.h"
#include "engine/core/Log.h"
#include "engine/core/Tree.h"

namespace engine {
namespace {

FontFile& icons() { return Typeface::named("icons").main(); }

void readColors(const Value& from, Shape& look) {  // "#fff-#ccc": top and bottom; a single one: both
  size_t dash = from.text.find('-');
  Value top = from, bottom = from;
  if (dash != from.text.npos) {
    top.text = from.text.substr(0, dash);
    bottom.text = from.text.substr(dash + 1);
  }
  read(top, look.top);
  read(bottom, look.bottom);
}

void readSetting(const TreeNode::Word& word, Sprite::Layer& layer) {
  const Value& value = word.value;
  if (word.key == "at") read(value, layer.at);
  else if (word.key == "turn") read(value, layer.turn);
  else if (word.key == "color") readColors(value, layer.look);
  else if (word.key == "radius") read(value, layer.look.radius);
  else if (word.key == "edge") read(value, layer.look.edge);
  else if (word.key == "edgeColor") read(value, layer.look.edgeColor);
  else if (word.key == "softness") read(value, layer.look.softness);
  else if (word.key == "size" && value.text.find('x') != value.text.npos) read(value, layer.size);
  else if (word.key == "size") {
    // A single number makes a square: size=0.6 gives 0.6 by 0.6, while size=0.5x0.3 has taken the
    // branch above.
    read(value, layer.size.x);
    layer.size.y = layer.size.x;
  } else {
    // This passes through readSprite() up to drawn(), which logs it. The sprite isn't stored then,
    // so one unknown word drops the whole picture.
    throw std::runtime_error("a layer has no setting '" + word.key + "'");
  }
}

Sprite::Layer readLayer(const TreeNode& line) {
  Sprite::Layer layer;
  layer.look.corners = Shape::All;
  // The words for shapes are tested before the icons, so an icon called "ring" or "band" can't be
  // reached here. The values set here are defaults: the settings of the line are read afterwards
  // and replace them.
  if (line.name == "disc" || line.name == "ring") layer.look.radius = 1;
  else if (line.name == "cut") {
    layer.look.radius = 0.2f;
    layer.look.isCut = true;
  } else if (line.name == "plate") layer.look.radius = 0.15f;
  else if (line.name == "band") layer.look.radius = 0;
  else if (unsigned glyph = icons().named(line.name)) {
    layer.file = &icons();
    layer.glyph = glyph;
  } else throw std::runtime_error("there is no shape or icon called " + line.name);
  for (const TreeNode::Word& word : line.words) readSetting(word, layer);
  if (line.name == "ring") {
    // A ring is a shape with an edge and an empty middle. Its colour setting therefore moves to
    // the edge, replacing any edgeColor, and the filling becomes transparent. This has to come
    // after the settings are read, as it needs the final colour.
    if (layer.look.edge == 0) layer.look.edge = 0.1f;
    layer.look.edgeColor = layer.look.top;
    layer.look.top = layer.look.bottom = layer.look.top.withAlpha(0);
  }
  return layer;
}

// Adds a drawn picture as a layer of another one, at a place and with a size and tint of its own.
void add(const Sprite& part, const TreeNode& line, std::vector<Sprite::Layer>& layers) {
  Sprite::Layer place;
  for (const TreeNode::Word& word : line.words) readSetting(word, place);
  // The loop below only shifts the inner layers and scales them by one factor, which can express
  // neither a turn nor two different scales.
  if (place.size.x != place.size.y || place.turn != 0)
    throw std::runtime_error("a picture as a layer can't be turned or stretched");
  const float size = place.size.x;
  for (Sprite::Layer layer : part.layers) {
    // With at=0.1,0 and size=0.5, an inner layer at 0,0.2 of size 0.6 ends up at 0.1,0.1 with size
    // 0.3.
    layer.at = place.at + layer.at * size;
    layer.size = layer.size * size;
    // Lengths of a shape are fractions of the whole sprite and must shrink with it. Those of an
    // icon are fractions of the icon, so the smaller layer size already covers them.
    if (!layer.file) layer.look.radius *= size;
    if (!layer.file) layer.look.edge *= size;
    layer.look.top = layer.look.top * place.look.top;
    layer.look.bottom = layer.look.bottom * place.look.bottom;
    layer.look.edgeColor = layer.look.edgeColor * place.look.top;
    layers.push_back(layer);
  }
}

struct Drawn {
  std::map<std::string, Sprite, std::less<>> sprites;
  std::map<std::string, std::string, std::less<>> names;  // key: an alias of a picture; value: the picture's own name
};

void readSprite(const TreeNode& node, Drawn& all) {
  // One word without a key and no layers make an alias, as in "dash run". In "panel border=24" the
  // word has a key, so that line goes on to become a texture.
  if (node.children.empty() && node.words.size() == 1 && node.words[0].key.empty()) {
    all.names[node.name] = node.words[0].value.text;
    return;
  }
  Sprite sprite;
  for (const TreeNode::Word& word : node.words) {
    if (word.key != "border") throw std::runtime_error("a picture has no setting '" + word.key + "'");
    read(word.value, sprite.border);
  }
  for (const TreeNode& line : node.children) {
    // Pictures come before shapes and icons of the same name. Only those read so far are found, so
    // a picture must be described before it serves as a layer.
    const auto part = all.sprites.find(line.name);
    if (part != all.sprites.end()) add(part->second, line, sprite.layers);
    else sprite.layers.push_back(readLayer(line));
  }
  if (sprite.layers.empty()) sprite.texture = Content::get<Texture>(node.name);
  // If a name is described twice, the later description wins. Pictures that took the former one as
  // a layer keep their copies of its layers.
  all.sprites[node.name] = std::move(sprite);
}

const Drawn& drawn() {
  static Drawn all;
  static bool isRead = false;
  // The flag is set before the reading starts, so a call from within the reading would get what is
  // there so far instead of starting again.
  if (std::exchange(isRead, true)) return all;
  for (const std::string& file : Content::all("", ".sprites")) {
    auto mistake = [&](int line, const std::string& what) {
      logError(file + ":" + std::to_string(line) + ": " + what);
    };
    // The try block encloses a single picture: a mistake in one is logged and the next is read as
    // usual.
    for (const TreeNode& node : parseTree(Content::read(file).value_or(""), mistake)) try {
        readSprite(node, all);
      } catch (const std::runtime_error& e) {
        mistake(node.line, node.name + ": " + e.what());
      }
  }
  return all;
}

std::string_view realName(std::string_view name) {
  // Only one step is taken: an alias of an alias isn't followed further. The result points either
  // into the map, which stays unchanged after reading, or at the caller's own characters.
  auto other = drawn().names.find(name);
  return other == drawn().names.end() ? name : std::string_view(other->second);
}

// Edges keep their size, the middle is stretched.
void drawSliced(const Sprite& sprite, Drawing& drawing, const Plane& plane, const Area& area, const Shape& look) {
  Vector2 pixels{float(sprite.texture->width()), float(sprite.texture->height())};
  // On a small area the edges shrink to half of it, so that they meet and don't overlap: a border
  // of 24 on an area 30 wide becomes 15 on each side.
  Vector2 border = {std::min(sprite.border, area.size().x / 2), std::min(sprite.border, area.size().y / 2)};
  Vector2 places[4] = {area.min, area.min + border, area.max - border, area.max};
  // The same border as a fraction of the texture: 24 of 96 pixels are 0.25, so the columns are cut
  // at 0, 0.25, 0.75 and 1.
  Vector2 edge{sprite.border / pixels.x, sprite.border / pixels.y};
  Vector2 parts[4] = {{0, 0}, edge, Vector2{1, 1} - edge, {1, 1}};
  for (int x = 0; x < 3; x++)
    for (int y = 0; y < 3; y++)
      drawing.picture(plane, {{places[x].x, places[y].y}, {places[x + 1].x, places[y + 1].y}}, sprite.texture,
                      {{parts[x].x, parts[y].y}, {parts[x + 1].x, parts[y + 1].y}}, look);
}

}  // namespace

std::vector<std::string> iconNames() { return icons().glyphNames(); }

Vector2 Sprite::size() const {
  return texture ? Vector2{float(texture->width()), float(texture->height())} : Vector2{100, 100};
}

const Sprite* Sprite::find(std::string_view asked) {
  const std::string_view name = realName(asked);
  auto known = drawn().sprites.find(name);
  if (known != drawn().sprites.end()) return &known->second;
  // Failed searches are kept as well, as an empty optional, so a missing name is looked for and
  // logged only once. Entries of a map don't move when others are added, so the pointers handed
  // out stay valid.
  static std::map<std::string, std::optional<Sprite>, std::less<>> others;
  auto other = others.find(name);
  if (other == others.end()) {
    std::optional<Sprite> sprite;
    if (auto texture = Content::get<Texture>(name)) {
      sprite.emplace();
      sprite->texture = texture;
    } else if (unsigned glyph = icons().named(std::string(name))) {
      sprite.emplace();
      sprite->layers.push_back({&icons(), glyph, {}, {}, {1, 1}, 0});
      sprite->isIcon = true;
    } else if (name != asked) {
      logError(std::string(asked) + " is to be " + std::string(name) + ", but there is no such picture or icon");
    }
    other = others.emplace(name, std::move(sprite)).first;
  }
  return other->second ? &*other->second : nullptr;
}

void Sprite::draw(Drawing& drawing, const Plane& plane, const Area& area, const Shape& look) const {
  if (texture) {
    if (border > 0) drawSliced(*this, drawing, plane, area, look);
    else drawing.picture(plane, area, texture, {{0, 0}, {1, 1}}, look);
    return;
  }
  // Layers are measured by the shorter side, so a coin stays round in a wide area and stands in
  // its middle.
  float whole = std::min(area.size().x, area.size().y);
  for (const Layer& layer : layers) {
    Plane turned = plane;
    turned.origin = plane.point(area.middle() + layer.at * whole);
    if (layer.turn != 0) {
      float angle = toRadians(layer.turn), c = std::cos(angle), s = std::sin(angle);
      // Both axes turn together and stay at right angles; the origin is already at the layer's
      // middle, so the layer turns around itself.
      turned.x = plane.x * c + plane.y * s;
      turned.y = plane.y * c - plane.x * s;
    }
    Vector2 size = layer.size * whole;
    if (layer.file) {
      Drawing::Ink ink;
      ink.top = layer.look.top * look.top;
      ink.bottom = layer.look.bottom * look.bottom;
      // Not multiplied by the size, unlike the edge of a shape below, because for an icon it is a
      // fraction of the icon's own size.
      ink.outline = layer.look.edge;
      ink.outlineColor = layer.look.edgeColor * look.top;
      ink.softness = layer.look.softness;
      // An icon's square begins a little below the line on which the pen stands, by the font's descent. So the pen is
      // that much above the square's lower left corner.
      drawing.glyph(turned, size * -0.5f + Vector2{0, size.y * layer.file->descent()}, layer.file->glyph(layer.glyph),
                    size.y, ink, size.y / 2, -size.y / 2);
      continue;
    }
    Shape shape = layer.look;
    shape.top = shape.top * look.top;
    shape.bottom = shape.bottom * look.bottom;
    shape.edgeColor = shape.edgeColor * look.top;
    shape.radius *= whole;
    shape.edge *= whole;
    shape.softness *= whole;
    // These two come from the caller alone, as no setting of a layer fills them.
    shape.arc = look.arc;
    shape.glint = look.glint;
    drawing.shape(turned, {size * -0.5f, size * 0.5f}, shape);
  }
}

}  // namespace engine
